#include "COMMON/Misc/settings/TempFiles.h"

#include <QCoreApplication>
#include <QFile>

#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Process.h"
#include "PLATFORM/text/IniFile.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

const QString kNew = u"NewTmpFiles"_s, kOld = u"OldTmpFiles"_s;

// A key is the number of the process and one of its own: "4711.1". Older versions wrote only the second.
bool OfAnotherRunningProcess(const QString& key) {
    const qint64 process = key.contains(u'.') ? key.section(u'.', 0, 0).toLongLong() : 0;
    return process > 0 && process != QCoreApplication::applicationPid() && platform::IsRunning(process);
}

void Purge(const QStringList& sections) {
    platform::IniFile ini(GetAppIniFileName());
    for (const QString& section : sections) {
        for (const QString& key : ini.Keys(section)) {
            if (OfAnotherRunningProcess(key)) continue;
            const QString file = ini.ReadString(section, key);
            if (!QFile::exists(file) || QFile::remove(file)) ini.DeleteKey(section, key);
        }
    }
    static_cast<void>(ini.Save());  // what stays written down is looked for once more
}

}  // namespace

void RegisterTempFile(const QString& path, TempFileKind kind) {
    static int last = 0;
    const QString& section = kind == TempFileKind::New ? kNew : kOld;
    QString key;  // a library in the same process counts for itself
    do key = u"%1.%2"_s.arg(QCoreApplication::applicationPid()).arg(++last);
    while (!AppIniReadString(section, key).isEmpty());
    AppIniWriteString(section, key, path);
}

void PurgeRegisteredTempFiles() { Purge({kOld, kNew}); }

void PurgeNewTempFiles() { Purge({kNew}); }

}  // namespace misc
