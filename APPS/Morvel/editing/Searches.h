#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/tools/DuplicateEntities.h"
#include "COMMON/Misc/attributes/XData.h"

// Commands that find elements and select them in the host.
namespace morvel {

// What two elements must have in common.
struct Likeness {
    bool Type = false;
    cad::DuplicateRules Look;
    std::vector<misc::XDataItem> Attributes;  // a missing key counts as an empty value
};

bool IsSimilar(const cad::ICadModelEntity& entity, const cad::ICadModelEntity& reference, const Likeness& likeness);

void SelectDuplicates(const cad::DuplicateRules& rules, bool onlySelected);
void SelectSimilar(const cad::ICadModelEntity& reference, const Likeness& likeness, bool onlySelected);
void SelectChildObjects(const QString& handle);  // its labels, their leaders, its holes and height points
void SelectSurfacesWithoutLabels();

void ClearSelectedElementsAttributes();

}  // namespace morvel
