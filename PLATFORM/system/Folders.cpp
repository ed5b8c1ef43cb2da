#include "PLATFORM/system/Folders.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <QTemporaryFile>

#include "PLATFORM/system/Files.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

// Some folders have a variable on Windows and a fixed place elsewhere.
struct SystemPlace {
    SpecialFolder folder;
    const char* variable;
    QStringView elsewhere;
};
constexpr SystemPlace kSystemPlaces[] = {
    {SpecialFolder::CommonData, "ProgramData", u"/usr/share"},
    {SpecialFolder::System, "SystemRoot", u"/usr"},
    {SpecialFolder::SystemPrograms, "SystemRoot", u"/usr/bin"},
    {SpecialFolder::Programs, "ProgramFiles", u"/opt"},
    {SpecialFolder::CommonPrograms, "CommonProgramFiles", u"/usr/lib"},
};

QString PathOf(const SystemPlace& place) {
#ifdef Q_OS_WIN
    const QString path = QDir::fromNativeSeparators(qEnvironmentVariable(place.variable));
    return place.folder == SpecialFolder::SystemPrograms ? path + u"/System32"_s : path;
#else
    // Tests move the data of all users, the machine's registry among them, by the same variable.
    const bool moved = place.folder == SpecialFolder::CommonData && !qEnvironmentVariableIsEmpty(place.variable);
    return moved ? qEnvironmentVariable(place.variable) : place.elsewhere.toString();
#endif
}

// Rights alone don't tell: a disk may be read-only as a whole.
bool CanWriteTo(const QString& folder) { return QTemporaryFile(folder + u"/XXXXXX"_s).open(); }

QString& ChosenProgramFolder() {
    static QString folder;
    return folder;
}

}  // namespace

QString PathOf(SpecialFolder folder) {
    switch (folder) {
        case SpecialFolder::Documents:
            return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
        case SpecialFolder::UserData:
            return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation);
        case SpecialFolder::LocalUserData:
            return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
        case SpecialFolder::CommonDocuments:
#ifdef Q_OS_WIN
            return QDir::fromNativeSeparators(qEnvironmentVariable("PUBLIC")) + u"/Documents"_s;
#else
            return PathOf(SpecialFolder::Documents);  // there is no folder that all users can write to
#endif
        default:
            break;
    }
    for (const SystemPlace& place : kSystemPlaces)
        if (place.folder == folder) return PathOf(place);
    return {};
}

QString ProgramFolder() {
    const QString& chosen = ChosenProgramFolder();
    return chosen.isEmpty() ? QCoreApplication::applicationDirPath() : chosen;
}

void SetProgramFolder(const QString& folder) { ChosenProgramFolder() = folder; }

QString WritableProgramFolder() {
    const QString own = ProgramFolder();
    static std::pair<QString, bool> known;
    if (known.first != own) known = {own, CanWriteTo(own)};
    if (known.second) return own;
    const QString program = QFileInfo(QCoreApplication::applicationFilePath()).completeBaseName();
    const QString users = PathOf(SpecialFolder::LocalUserData) + u"/Halvane/"_s + program;
    QDir().mkpath(users);
    return users;
}

QString ProgramFile(const QString& name) {
    const QString users = ExistingPath(WritableProgramFolder() + u'/' + name);
    if (QFileInfo::exists(users)) return users;
    const QString shipped = ExistingPath(ProgramFolder() + u'/' + name);
    return QFileInfo::exists(shipped) ? shipped : users;
}

QString ProgramFileToWrite(const QString& name) {
    const QString file = ProgramFile(name);
    const QString users = ExistingPath(WritableProgramFolder() + u'/' + name);
    if (file != users && CopyFileWithDate(file, users)) ClearReadOnly(users);
    return users;
}

}  // namespace platform
