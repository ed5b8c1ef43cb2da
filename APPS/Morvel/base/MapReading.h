#pragma once
#include "COMMON/CAD/dxf/SkippedElements.h"
#include "COMMON/CAD/model/ICadModel.h"

namespace morvel {

struct MapReading {
    cad::Ref<cad::ICadModelEntities> Entities;  // never null
    // Of what can't be read, that which belongs to the map: it has attributes, or lies on the layer of a template's
    // objects or labels. Hatches, dimensions and pictures on other layers are no loss.
    cad::SkippedElements Lost;
};

// The host's drawing, or its selection.
MapReading ReadMapFromHost(bool onlySelected = false);

}  // namespace morvel
