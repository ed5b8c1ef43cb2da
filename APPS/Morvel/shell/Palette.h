#pragma once
#include <QWidget>

class QLineEdit;
class QListWidget;
class QTreeWidget;
class QTreeWidgetItem;

namespace cad {
struct TTemplateMenuItem;
}

namespace morvel {

// The catalogue by its categories, and what was drawn last. A click on an object draws it.
class Palette : public QWidget {
    Q_OBJECT
public:
    Palette();
    void Fill();  // from the workspace's templates
    void ShowActiveTemplate();

protected:
    void changeEvent(QEvent* event) override;

private:
    void AddEntry(QTreeWidgetItem& to, const cad::TTemplateMenuItem& entry);
    void DrawFirstFound();

    QLineEdit* fSearch;
    QTreeWidget* fTree;
    QListWidget* fRecent;
};

}  // namespace morvel
