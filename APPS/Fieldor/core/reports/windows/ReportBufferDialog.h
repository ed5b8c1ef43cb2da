#pragma once
#include <QListWidget>
#include <QPushButton>

#include "APPS/Fieldor/core/reports/ReportBuffer.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

// "Lista raportów z bufora". An entry of the list knows its place in the file, whatever its name is.
class TBuforListDlg : public platform::Form {
    Q_OBJECT
public:
    TBuforListDlg(ReportBuffer& buffer, QWidget* owner);

    void Clear() { List->clear(); }
    void Add(const QString& name);
    bool Checked(int index) const { return List->item(index)->checkState() == Qt::Checked; }
    int Count() const { return List->count(); }
    void Fill();                             // from the file, all ticked
    void SetAction(const QString& caption);  // of the button OK
    std::vector<int> Ticked() const;         // places in the file

    // Rewrites the file in the order of the list; the list is then read again.
    void Posortuj();
    void UsunNiezaznaczone();

private:
    void Tick(bool on);
    void TickByText();
    void Move(int by);
    void Arrange(const std::vector<int>& order);

    ReportBuffer& fBuffer;
    QListWidget* List;
    QPushButton* OKBtn;
    bool sortowane = false;
};

}  // namespace fieldor
