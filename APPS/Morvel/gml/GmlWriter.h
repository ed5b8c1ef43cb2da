#pragma once
#include <expected>

#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/RulesProcessor.h"

namespace morvel {

// Writes the entities by the settings of GmlSettings.h and tells how many objects the file has. What is new, changed or
// left out goes into the ExchangeReport. The entities are a copy of the drawing: they are changed.
//
// `source`, unless it is null, makes a difference file; it is what ImportBaseMapGml() gave for an old file, and needs
// no further preparation. `targetSystem` is a GmlProducer, `families` as ",EGiB,GESUT,". `srsNameOf`
// is given the objects that have a place; what it gives, unless that is empty, goes into the file with each geometry.
// `showPhase` gets lines for the host's prompt.
//
// With an error, also when there is nothing to write, and when platform::Progress::Stopped is thrown, an older file
// stays as it was.
using SrsNameOfObjects = std::function<QString(const std::vector<cad::Ref<cad::ICadModelEntity>>&)>;
std::expected<int, QString> WriteGmlFile(const QString& path, const cad::Ref<cad::ICadModelEntities>& entities,
                                         const cad::Ref<cad::ICadModelEntities>& source, int targetSystem,
                                         const QString& scaleDenominator, const QString& families,
                                         const SrsNameOfObjects& srsNameOf, const GmlRuleList& rules,
                                         const std::function<void(const QString&)>& showPhase = {});

}  // namespace morvel
