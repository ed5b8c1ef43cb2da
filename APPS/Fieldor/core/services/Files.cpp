#include "APPS/Fieldor/core/services/Files.h"

#include <QDir>
#include <QFileInfo>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"

using namespace Qt::StringLiterals;

namespace fieldor {

QString ExeDir() { return platform::ProgramFolder(); }

QString ProgramDirFile(const QString& name) { return platform::ProgramFile(name); }

QString ProgramDirFileToWrite(const QString& name) { return platform::ProgramFileToWrite(name); }

QString StartDirFile(const QString& name) {
    static const QDir start = QDir::current();
    return platform::ExistingPath(start.filePath(name));
}

QString FileNameOf(const QString& path) {
    return path.mid(std::max(path.lastIndexOf(u'\\'), path.lastIndexOf(u'/')) + 1);
}

bool CopyFileKeepDate(const QString& source, const QString& target) {
    return platform::CopyFileWithDate(source, target).has_value();
}

bool CopyFolderFiles(const QString& source, const QString& target, TMesg& mesg) {
    bool all = true;
    for (const QString& file : platform::FilesIn(source)) {
        const QString name = FileNameOf(file);
        if (CopyFileKeepDate(file, platform::ExistingPath(target + u'/' + name))) continue;
        mesg.error(u"Nie mogę skopiować pliku: "_s + name);
        all = false;
    }
    return all;
}

bool ClearFolderAttributes(const QString& folder) {
    bool all = true;
    for (const QString& file : platform::FilesIn(folder)) all &= platform::ClearReadOnly(file).has_value();
    return all;
}

bool DeleteToRecycleBin(const QString& path) { return platform::MoveToTrash(path).has_value(); }

bool BackupToBak(const QString& file) {
    const QFileInfo info(file);
    if (!info.exists()) return true;
    // A copy, not another name: the file itself stays whole until its new state is complete.
    return CopyFileKeepDate(file, platform::ExistingPath(info.dir().filePath(info.completeBaseName() + u".BAK"_s)));
}

}  // namespace fieldor
