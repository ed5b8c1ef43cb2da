#include "COMMON/GisCommons/application/RecentFiles.h"

#include <QMenu>

#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

constexpr int kStored = 10;
const QString kSection = u"RECENT"_s, kNone = u"-"_s;
QString KeyOf(int position) { return u"item%1"_s.arg(position + 1); }

}  // namespace

void RecentFiles::InitRecentFiles(QMenu& menu, std::function<void(const QString&)> open) {
    fMenu = &menu;
    fOpen = std::move(open);
    for (int i = 0; i < kStored; ++i) {
        const QString file = misc::AppIniReadString(kSection, KeyOf(i), kNone);
        if (file == kNone || file.isEmpty()) break;
        AddRecentFile(file, false);
    }
}

void RecentFiles::AddRecentFile(const QString& fileName, bool atTop) {
    if (fileName == kNone) return;
    fFiles.removeAll(fileName);
    fFiles.insert(atTop ? 0 : fFiles.size(), fileName);
    ShowInMenu();
}

void RecentFiles::SaveRecentFiles() const {
    for (int i = 0; i < std::min<int>(kStored, fFiles.size()); ++i)
        misc::AppIniWriteString(kSection, KeyOf(i), fFiles[i]);
}

void RecentFiles::ShowInMenu() {
    for (QAction* item : std::exchange(fItems, {})) {
        fMenu->removeAction(item);
        item->deleteLater();  // its command may be running
    }
    QAction* const end = fMenu->actions().last(2).first();
    fItems << fMenu->insertSeparator(end);
    for (const QString& file : fFiles) {
        fItems << new QAction(QString(file).replace(u'&', "&&"_L1), fMenu);
        platform::OnClick(fItems.last(), [this, file] { fOpen(file); });
        fMenu->insertAction(end, fItems.last());
    }
}

}  // namespace gis
