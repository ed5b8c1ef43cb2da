#pragma once
#include <QStringList>
#include <functional>

class QAction;
class QMenu;

namespace gis {

// The files that were opened last, in a menu above its last two items: a separator and the exit.
class RecentFiles {
public:
    // Loads the stored ones. `open` runs in the command guard.
    void InitRecentFiles(QMenu& menu, std::function<void(const QString&)> open);
    void AddRecentFile(const QString& fileName, bool atTop);
    void SaveRecentFiles() const;  // the first ten

private:
    void ShowInMenu();

    QMenu* fMenu = nullptr;
    std::function<void(const QString&)> fOpen;
    QStringList fFiles;
    QList<QAction*> fItems;
};

}  // namespace gis
