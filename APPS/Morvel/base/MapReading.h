#pragma once
#include <QSet>
#include <optional>

#include "COMMON/CAD/dxf/SkippedElements.h"
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/objects/Identifiers.h"

namespace morvel {

struct MapReading {
    cad::Ref<cad::ICadModelEntities> Entities;  // never null
    // Of what can't be read, that which belongs to the map: it has attributes, or lies on the layer of a template's
    // objects or labels. Hatches, dimensions and pictures on other layers are no loss.
    cad::SkippedElements Lost;
};

// The host's drawing, or its selection.
MapReading ReadMapFromHost(bool onlySelected = false);

// Into the host: all that it can; false when a locked layer keeps some.
bool WriteAttributesOf(const cad::EntityList& entities);

// For a change of relations: all name each other by their handles in this drawing, and what is written back may come
// from here. So what was pasted from another drawing is rewritten in the host first.
cad::Ref<cad::ICadModelEntities> ReadMapToChange();

// In the host, what was copied with an object names the copy from then on, wherever it is moved. What lies on a locked
// layer stays as it is.
void SettleCopiesInHost();

// The map about the object, with its labels and parts: for a command on one object, which needn't wait for all others.
cad::Ref<cad::ICadModelEntities> ReadMapAround(const cad::ICadModelEntity& object);

// The element, whose attributes name others by their handles in this drawing also after it was copied or pasted. To
// look at: the host has other attributes.
cad::Ref<cad::ICadModelEntity> AsReadWithMap(const cad::Ref<cad::ICadModelEntity>& element);

// In the host the holes of an area are elements of their own that are linked to it.
cad::EntityList HolesInHost(const cad::ICadModelPolylineEntity& area);
cad::Ref<cad::ICadModelEntity> WithItsHoles(const cad::Ref<cad::ICadModelEntity>& element);  // which is given them

// Those that are neither off nor frozen; all where the host doesn't tell.
class VisibleLayers {
public:
    VisibleLayers();
    bool Has(const QString& layer) const { return !fNames || fNames->contains(layer.toUpper()); }

private:
    std::optional<QSet<QString>> fNames;
};

}  // namespace morvel
