#include "COMMON/Misc/settings/DebugLog.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QLocale>

#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/text/WindowsFiles.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/text/CodePage.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

QString logPath;  // empty: no log is kept

void AppendLine(const QString& line) {
    QFile file(logPath);
    if (file.open(QIODevice::Append)) file.write(platform::EncodeReplacing(line) + "\r\n");
}

}  // namespace

void StartDebugLog() {
    logPath.clear();
    if (!AppIniReadBool(u"DEBUG"_s, u"log"_s)) return;
    logPath = RemoveFileExt(GetAppIniFileName()) + u".log"_s;
    if (!QFile::exists(logPath)) AppendLine(QCoreApplication::applicationName() + u"  logfile"_s);
    WriteDebugLog(QString(19, u'*'));
    WriteDebugLog(u"Running App "_s + ExecutablePath());
}

void WriteDebugLog(const QString& text) {
    if (logPath.isEmpty()) return;
    AppendLine(QLocale::system().toString(platform::Clock::The().Now(), QLocale::ShortFormat) + u' ' + text);
}

}  // namespace misc
