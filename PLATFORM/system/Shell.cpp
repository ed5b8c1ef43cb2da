#include "PLATFORM/system/Shell.h"

#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QUrl>

#include "PLATFORM/system/Folders.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

bool StartDetached(const QString& program, const QStringList& arguments) {
    return QProcess::startDetached(program, arguments);
}

Launcher& InUse() {
    static Launcher launcher = StartDetached;
    return launcher;
}

bool OpenByDesktop(const QString& what) {
#ifdef Q_OS_WIN
    return InUse()(PathOf(SpecialFolder::System) + u"/explorer.exe"_s, {QDir::toNativeSeparators(what)});
#else
    return InUse()(PathOf(SpecialFolder::SystemPrograms) + u"/xdg-open"_s, {what});
#endif
}

}  // namespace

void UseLauncher(Launcher launcher) { InUse() = launcher ? std::move(launcher) : StartDetached; }

bool OpenFile(const QString& path) {
    const QFileInfo file(path);
    return file.exists() && OpenByDesktop(file.absoluteFilePath());
}

bool ShowInFolder(const QString& path) {
    const QFileInfo file(path);
    if (!file.exists()) return false;
#ifdef Q_OS_WIN
    return InUse()(PathOf(SpecialFolder::System) + u"/explorer.exe"_s,
                   {u"/select,"_s + QDir::toNativeSeparators(file.absoluteFilePath())});
#else
    return OpenByDesktop(file.absolutePath());
#endif
}

bool OpenAddress(const QString& address) {
    const QUrl url(address);
    // Without a scheme the desktop would take it for a file or an option.
    if (!url.isValid() || url.scheme().isEmpty() || url.isLocalFile()) return false;
#ifdef Q_OS_WIN
    return InUse()(PathOf(SpecialFolder::SystemPrograms) + u"/rundll32.exe"_s,
                   {u"url.dll,FileProtocolHandler"_s, QString::fromLatin1(url.toEncoded())});
#else
    return OpenByDesktop(QString::fromLatin1(url.toEncoded()));
#endif
}

bool StartProgram(const QString& absolutePath, const QStringList& arguments) {
    const QFileInfo program(absolutePath);
    return program.isAbsolute() && program.isFile() && InUse()(absolutePath, arguments);
}

}  // namespace platform
