#pragma once
#include <QTimer>

#include "APPS/Morvel/gml/ExchangeReport.h"
#include "PLATFORM/ui/Form.h"

class QLabel;
class QPushButton;
class QTreeView;

namespace morvel {

// Shows the ExchangeReport and follows its changes. A program has one; it is not modal: Show().
class TEntityErrorListFrm : public platform::Form {
    Q_OBJECT
public:
    explicit TEntityErrorListFrm(QWidget* parent = nullptr);
    ~TEntityErrorListFrm() override;

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    class Lines;

    void CreateList();
    void CreateMenu();
    void Refresh();
    void EnableCommands();
    const TEntityError* Selected() const;
    void Select(int row);
    void ShowSelected();
    void FindPicked();
    void CopyId();
    void CopyAll();
    void Sort();
    void Say(const QString& message);

    Lines* fLines;
    QTreeView* fList;
    QPushButton* fShow;
    QAction* fCopyId;
    QLabel* fMessage;
    QTimer fMessageTimer, fRefreshTimer;
};

}  // namespace morvel
