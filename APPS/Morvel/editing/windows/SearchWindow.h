#pragma once
#include <QCheckBox>
#include <QLabel>
#include <QListWidget>

#include "APPS/Morvel/editing/Searches.h"
#include "COMMON/CAD/maptools/ToolDialog.h"

namespace morvel {

enum TFindDuplicatesSetupFrmMode { fdsfmFindDuplicates = 0, fdsfmFindSimilar = 1 };

// What the elements that are looked for must have in common.
class TFindDuplicatesSetupFrm : public cad::ToolDialog {
    Q_OBJECT
public:
    TFindDuplicatesSetupFrm();

    // The ticks of the search for duplicates stay as long as the mode does.
    void SetMode(TFindDuplicatesSetupFrmMode mode, std::vector<misc::XDataItem> attributes = {});
    void CheckAll();
    Likeness GetStdChecks() const;  // and the attributes that are ticked
    bool OnlySelected() const { return CheckBoxOnlySelected->isChecked(); }

private:
    void SetChecks(const std::function<bool(bool)>& newState);

    TFindDuplicatesSetupFrmMode FMode = fdsfmFindSimilar;
    std::vector<misc::XDataItem> fAttributes;
    QLabel* const LabelMatching = New<QLabel>("LabelMatching");
    QListWidget* const CheckListBoxProperties = New<QListWidget>("CheckListBoxProperties");
    QCheckBox* const CheckBoxOnlySelected =
        New<QCheckBox>("CheckBoxOnlySelected", "Szukaj tylko wśród zaznaczonych elementów");
};

void FindDuplicates();
void SelectSimilarObjects(const cad::ICadModelEntity& reference, const QString& attributes);

}  // namespace morvel
