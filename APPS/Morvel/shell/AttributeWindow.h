#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "PLATFORM/ui/Form.h"

class QLabel;
class QScrollArea;

namespace morvel {

// The attributes of the workspace's ShownElement: those of its template, and whatever else it has.
class TAtrybutyFrm : public platform::Form {
    Q_OBJECT
public:
    explicit TAtrybutyFrm(QWidget* parent);

    void ShowElement();  // first offers to save what was typed for the one before
    void Pick();
    void Save();  // only what the user changed; all else stays as the element has it

private:
    struct Row {
        QString key, qualifier;
        QString shown;  // at the start
        std::function<QString()> value;
    };
    void Fill();
    bool IsChanged() const;
    void OfferToSave();

    QLabel* fTitle;
    QScrollArea* fArea;
    QWidget* fActions;
    cad::Ref<cad::ICadModelEntity> fElement;
    std::vector<Row> fRows;
};

}  // namespace morvel
