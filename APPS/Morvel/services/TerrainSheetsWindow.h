#pragma once
#include "APPS/Morvel/services/Geoportal.h"
#include "PLATFORM/ui/Form.h"

class QTreeWidget;

namespace morvel {

// Offers the sheets of the terrain model that cover a place; Ok means that one is wanted.
class TTerrainSheetsFrm : public platform::Form {
    Q_OBJECT
public:
    explicit TTerrainSheetsFrm(const std::vector<TNumerycznyModelTerenu>& sheets, QWidget* parent = nullptr);
    int Chosen() const;

private:
    QTreeWidget* const fList;
};

// The user picks a place, chooses one of its sheets and names a file for it.
void ChooseTerrainSheet();

}  // namespace morvel
