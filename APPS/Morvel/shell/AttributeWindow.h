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

    // It comes when a running command has ended, and leaves the keyboard to the host until the user clicks in it.
    void ShowElement();
    void Pick();
    // If anything was typed: before any command, and before the window closes. What can't be saved throws, and stays.
    void OfferToSave();
    void Save();  // only what the user changed; all else stays as the element has it

protected:
    void changeEvent(QEvent* event) override;

private:
    struct Row {
        QString key, qualifier;
        QString shown;  // at the start
        std::function<QString()> value;
    };
    void Fill();
    void Present();
    bool IsChanged() const;

    QLabel* fTitle;
    QScrollArea* fArea;
    QWidget* fActions;
    cad::Ref<cad::ICadModelEntity> fElement;
    std::vector<Row> fRows;
    QWidget* fFirstEditor = nullptr;
    bool fAwaitsEndOfCommand = false, fIsPlaced = false;
};

}  // namespace morvel
