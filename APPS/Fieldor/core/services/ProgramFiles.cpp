#include "APPS/Fieldor/core/services/ProgramFiles.h"

#include <QDir>
#include <QFileInfo>

#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"

using namespace Qt::StringLiterals;

namespace fieldor {

QString ProgramDirFile(const QString& name) { return platform::ProgramFile(name); }

QString ProgramDirFileToWrite(const QString& name) { return platform::ProgramFileToWrite(name); }

QString StartDirFile(const QString& name) {
    static const QDir start = QDir::current();
    return platform::ExistingPath(start.filePath(name));
}

bool ClearFolderAttributes(const QString& folder) {
    bool all = true;
    for (const QString& file : platform::FilesIn(folder)) all &= platform::ClearReadOnly(file).has_value();
    return all;
}

std::expected<void, QString> BackupToBak(const QString& file) {
    const QFileInfo info(file);
    if (!info.exists()) return {};
    // A copy, not another name: the file itself stays whole until its new state is complete.
    return platform::CopyFileWithDate(file,
                                      platform::ExistingPath(info.dir().filePath(info.completeBaseName() + u".BAK"_s)));
}

}  // namespace fieldor
