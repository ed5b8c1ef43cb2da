#include "COMMON/Misc/settings/AppIni.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <optional>
#include <stdexcept>

#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/text/IniFile.h"

using namespace Qt::StringLiterals;
using platform::IniFile;

namespace misc {
namespace {

QString chosenExecutable;
std::optional<IniFile> openIni;

[[noreturn]] void Fail(const QString& what) { throw std::runtime_error(what.toStdString()); }

void CopyEarlierSettings(const QStringList& candidates, const QString& to) {
    for (const QString& from : candidates) {
        if (!QFileInfo::exists(from)) continue;
        if (const auto copied = platform::CopyFileWithDate(from, to); !copied) Fail(from + u": "_s + copied.error());
        platform::ClearReadOnly(to);
        return;
    }
}

// Runs `access` on the open file, or on one opened for it alone.
template <typename Access>
auto WithIni(const Access& access) {
    if (openIni) return access(*openIni);
    IniFile ini(GetAppIniFileName());
    return access(ini);
}

void Save(IniFile& ini) {
    if (const auto saved = ini.Save(); !saved) Fail(ini.Path() + u": "_s + saved.error());
}

template <typename Change>
void ChangeIni(const Change& change) {
    WithIni([&](IniFile& ini) {
        change(ini);
        if (!openIni) Save(ini);
    });
}

QString Named(const QString& section) { return section.isEmpty() ? u"Other"_s : section; }

}  // namespace

QString ExecutablePath() {
    return chosenExecutable.isEmpty() ? QCoreApplication::applicationFilePath() : chosenExecutable;
}

void SetExecutablePath(const QString& path) { chosenExecutable = path; }

QString GetProgramDataFolder() {
    return platform::PathOf(platform::SpecialFolder::CommonData) + u"/Halvane/"_s +
           QFileInfo(ExecutablePath()).completeBaseName();
}

QString GetAppIniFileName() {
    const QFileInfo program(ExecutablePath());
    const QString name = program.completeBaseName() + u".ini"_s;
    const QString beside = platform::ExistingPath(program.dir().filePath(name));
    if (QFileInfo(beside).isWritable()) return beside;

    const QString data = platform::PathOf(platform::SpecialFolder::LocalUserData);
    const QString folder = data + u"/Halvane/"_s;
    if (data.isEmpty() || !QDir().mkpath(folder)) return beside;
    const QString file = folder + name;
    if (!QFileInfo::exists(file))
        CopyEarlierSettings({beside, data + u"/Norvik/Halvane/"_s + name, data + u"/Norvik/"_s + name}, file);
    return file;
}

bool OpenAppIni() {
    if (openIni) return false;
    openIni.emplace(GetAppIniFileName());
    return true;
}

void CloseAppIni() {
    if (!openIni) return;
    IniFile ini = std::move(*openIni);
    openIni.reset();
    Save(ini);
}

QString AppIniReadString(const QString& section, const QString& key, const QString& ifMissing) {
    return WithIni([&](const IniFile& ini) { return ini.ReadString(Named(section), key, ifMissing); });
}

bool AppIniReadBool(const QString& section, const QString& key, bool ifMissing) {
    return WithIni([&](const IniFile& ini) { return ini.ReadBool(Named(section), key, ifMissing); });
}

int AppIniReadInteger(const QString& section, const QString& key, int ifMissing) {
    return WithIni([&](const IniFile& ini) { return ini.ReadInteger(Named(section), key, ifMissing); });
}

double AppIniReadFloat(const QString& section, const QString& key, double ifMissing) {
    return WithIni([&](const IniFile& ini) { return ini.ReadFloat(Named(section), key, ifMissing); });
}

void AppIniWriteString(const QString& section, const QString& key, const QString& value) {
    ChangeIni([&](IniFile& ini) { ini.WriteString(Named(section), key, value); });
}

void AppIniWriteBool(const QString& section, const QString& key, bool value) {
    ChangeIni([&](IniFile& ini) { ini.WriteBool(Named(section), key, value); });
}

void AppIniWriteInteger(const QString& section, const QString& key, int value) {
    ChangeIni([&](IniFile& ini) { ini.WriteInteger(Named(section), key, value); });
}

void AppIniWriteFloat(const QString& section, const QString& key, double value) {
    ChangeIni([&](IniFile& ini) { ini.WriteFloat(Named(section), key, value); });
}

}  // namespace misc
