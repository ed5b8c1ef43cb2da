#include "COMMON/Misc/settings/InstalledPrograms.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Registry.h"
#include "PLATFORM/text/IniFile.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

QString ProgramIn(const QString& folder, const QString& fileName) {
    for (const QString& name : {fileName, QFileInfo(fileName).completeBaseName()}) {
        const QString path = platform::ExistingPath(folder + u'/' + name);
        if (QFileInfo(path).isFile()) return path;
    }
    return {};
}

// Of two files of the same age the one that comes later in the list.
QString Newest(const QStringList& files) {
    QString newest;
    for (const QString& file : files)
        if (newest.isEmpty() || QFileInfo(file).lastModified() >= QFileInfo(newest).lastModified()) newest = file;
    return newest;
}

}  // namespace

QString FindInstalledProgram(const QString& fileName) {
    const QString key = u"Software\\Halvane\\CurrentVersion\\"_s + QFileInfo(fileName).completeBaseName();
    if (const auto folder = platform::Registry::Read(platform::Registry::Root::CurrentUser, key, u"path"_s))
        if (const QString program = ProgramIn(*folder, fileName); !program.isEmpty()) return program;

    const QDir installed(platform::PathOf(platform::SpecialFolder::Programs) + u"/Halvane"_s);
    QStringList found;
    for (const QString& folder : installed.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
        if (const QString program = ProgramIn(installed.filePath(folder), fileName); !program.isEmpty())
            found += program;
    return Newest(found);
}

void RegisterProgramPath(const QString& name) {
    const QFileInfo program(ExecutablePath());
    const QString key = name.isEmpty() ? program.completeBaseName() : name;
    for (const QString& maker : {u"Halvane\\CurrentVersion\\"_s, u"Norvik\\"_s})
        platform::Registry::Write(platform::Registry::Root::CurrentUser, u"Software\\"_s + maker + key, u"path"_s,
                                  program.path());
}

QString GetPointraExePath() {
    const QString fileName = u"Pointra.exe"_s;
    const QString beside = ProgramIn(QFileInfo(ExecutablePath()).path(), fileName);
    return beside.isEmpty() ? FindInstalledProgram(fileName) : beside;
}

QString FindRegisteredCadAppPath(const QString& shortName) {
    const QString data = platform::PathOf(platform::SpecialFolder::CommonData);
    QString newest, program;
    for (const QString& maker : {u"/Norvik"_s, u"/Halvane"_s}) {
        for (const QString& file : platform::FilesIn(data + maker + u"/Tandem/Apps"_s, u"*.ini"_s)) {
            const platform::IniFile ini(file);
            const QString path = ini.ReadString(u"App"_s, u"path"_s);
            const QString name = ini.ReadString(u"App"_s, u"shortname"_s, QFileInfo(file).completeBaseName());
            if (name.compare(shortName, Qt::CaseInsensitive) != 0 || !QFileInfo(path).isFile()) continue;
            if (!newest.isEmpty() && QFileInfo(file).lastModified() <= QFileInfo(newest).lastModified()) continue;
            newest = file;
            program = path;
        }
    }
    return program;
}

}  // namespace misc
