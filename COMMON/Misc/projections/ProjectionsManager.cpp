#include "COMMON/Misc/projections/ProjectionsManager.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>
#include <stdexcept>

#include "COMMON/Misc/projections/Countries.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace misc {
namespace {

const QString kFile = u"Projections.csv"_s, kGoogle = u"Google Projection"_s, kGoogleCode = u"900913"_s;

QString UsersFolder() { return platform::PathOf(platform::SpecialFolder::UserData) + u"/Halvane/Projections"_s; }
QString PersonalFile() { return UsersFolder() + u'/' + kFile; }
QString OlderPersonalFile() {
    return platform::PathOf(platform::SpecialFolder::UserData) + u"/Norvik/Common/Transf/proj.txt"_s;
}
QString CommonFile() { return CommonDataFile(u"Projections"_s, kFile); }

void TellMissing() {
    Prompts::The().Tell(
        GetTranslatedMessage(u"ProjectionsMsg2"_s,
                             u"Nie znaleziono definicji układów współrzędnych. Prawdopodobnie aplikacja nie została "
                             u"prawidłowo zainstalowana."_s),
        Prompts::Icon::Error);
}

[[noreturn]] void Throw(const QString& path, const QString& what) {
    throw std::runtime_error((path + u": "_s + what).toStdString());
}

ProjectionsFile ReadOrThrow(const QString& path) {
    if (path.isEmpty()) return {};
    auto file = ProjectionsFile::Read(path);
    if (!file) Throw(path, file.error());
    return std::move(*file);
}

}  // namespace

TProjectionsManager& TProjectionsManager::The() {
    static TProjectionsManager manager;
    return manager;
}

QString TProjectionsManager::ProjectionsDatabasePath() const {
    for (const QString& file : {PersonalFile(), OlderPersonalFile(), CommonFile()})
        if (QFileInfo::exists(file)) return file;
    return {};
}

QString TProjectionsManager::GetGridShiftFilesPath() const {
    const QString file = ProjectionsDatabasePath();
    return (file.isEmpty() ? UsersFolder() : QFileInfo(file).path()) + u"/Grids"_s;
}

bool TProjectionsManager::CheckProjectionFiles(bool ShowWarnings) const {
    const bool found = !ProjectionsDatabasePath().isEmpty();
    if (!found && ShowWarnings) TellMissing();
    return found;
}

bool TProjectionsManager::HasPersonalizedProjections() const {
    return QFileInfo::exists(PersonalFile()) || QFileInfo::exists(OlderPersonalFile());
}

bool TProjectionsManager::PersonalizeProjections(bool Overwrite) {
    if (!Overwrite && HasPersonalizedProjections()) return true;
    if (QFileInfo::exists(CommonFile())) return InstallPersonalCopy();
    if (Overwrite) TellMissing();
    return false;
}

bool TProjectionsManager::InstallPersonalCopy() {
    QDir().mkpath(UsersFolder() + u"/Grids"_s);
    if (const auto copied = platform::CopyFileWithDate(CommonFile(), PersonalFile()); !copied) {
        Prompts::The().Tell(PersonalFile() + u": "_s + copied.error(), Prompts::Icon::Error);
        return false;
    }
    platform::ClearReadOnly(PersonalFile());
    fList.reset();
    const QString country = CountryForLanguage(InterfaceLanguage());
    if (country.isEmpty()) return true;
    EnableProjectionsByCountry(country, false);
    WriteDatabase();
    return true;
}

TProjectionsManager::Stamp TProjectionsManager::StampNow() const {
    const QString path = ProjectionsDatabasePath();
    if (path.isEmpty()) return {};
    const QFileInfo file(path);
    return {path, file.lastModified(), file.size()};
}

bool TProjectionsManager::WasChangedOutside() const { return fList && StampNow() != fListStamp; }

void TProjectionsManager::ReadDatabase() {
    fList.reset();
    fListStamp = StampNow();
    fList = ReadOrThrow(fListStamp.path);
}

void TProjectionsManager::WriteDatabase() {
    List();
    QString path = ProjectionsDatabasePath();
    if (!HasPersonalizedProjections()) {
        QDir().mkpath(UsersFolder());
        path = PersonalFile();  // the common one belongs to all users
    }
    if (const auto written = fList->Write(path); !written) Throw(path, written.error());
    fListStamp = StampNow();
    fStored.reset();
}

std::vector<ProjectionsFile::Entry>& TProjectionsManager::List() {
    if (!fList || fList->Entries.empty()) ReadDatabase();
    return fList->Entries;
}

// Windows ask for the system of every point: the file is read anew only after a change.
const std::vector<ProjectionsFile::Entry>& TProjectionsManager::Stored() {
    if (const Stamp now = StampNow(); !fStored || now != fStoredStamp) {
        fStored.reset();
        fStored = ReadOrThrow(now.path);
        fStoredStamp = now;
    }
    return fStored->Entries;
}

template <class Fits>
TProjectionData TProjectionsManager::Find(const Fits& fits) {
    const auto& systems = Stored();
    const auto found = std::ranges::find_if(systems, fits, &ProjectionsFile::Entry::Data);
    return found == systems.end() ? TProjectionData() : found->Data;
}

TProjectionData TProjectionsManager::GetProjectionDataByName(const QString& name) {
    const TProjectionData found = Find([&](const TProjectionData& data) { return data.Name == name; });
    if (!found.Name.isEmpty() || name != kGoogle) return found;
    return {.Name = kGoogle,
            .Proj4definition =
                u"+proj=merc +a=6378137 +b=6378137 +lat_ts=0.0 +lon_0=0.0 +x_0=0.0 +y_0=0.0 +k=1.0 "
                u"+units=m +nadgrids=@null +wktext +no_defs"_s};
}

TProjectionData TProjectionsManager::GetProjectionDataByEPSG(int code) {
    return Find([&](const TProjectionData& data) { return code != 0 && data.EPSGcode == code; });
}

TProjectionData TProjectionsManager::GetProjectionDataByProjectedNE(double N, double E) {
    return Find([&](const TProjectionData& data) { return data.Enabled && data.Contains(N, E); });
}

QStringList TProjectionsManager::CreateNamesList(bool EnabledOnly) {
    QStringList names;
    for (const auto& [data, lines] : List())
        if (data.Enabled || !EnabledOnly) names += data.Name;
    return names;
}

QStringList TProjectionsManager::CreateEPSGList() {
    QStringList codes;
    for (const auto& [data, lines] : List())
        if (data.EPSGcode > 0) codes += QString::number(data.EPSGcode);
    return codes;
}

QStringList TProjectionsManager::CreateCountriesList() {
    QStringList countries;
    for (const auto& [data, lines] : List())
        for (const QString& country : data.CountryNames())
            if (!countries.contains(country, Qt::CaseInsensitive)) countries += country;
    countries.sort(Qt::CaseInsensitive);
    return countries;
}

bool TProjectionsManager::HasEnabledProjections() {
    return std::ranges::any_of(List(), [](const auto& entry) { return entry.Data.Enabled; });
}

bool TProjectionsManager::EnableProjectionsByCountry(const QString& country, bool SaveOtherEnabledProjections) {
    bool found = false;
    for (auto& [data, lines] : List()) {
        const bool belongs = data.BelongsTo(country);
        data.Enabled = belongs || (SaveOtherEnabledProjections && data.Enabled);
        found |= belongs;
    }
    return found;
}

std::vector<TProjectionData> TProjectionsManager::EnabledProjections() {
    std::vector<TProjectionData> enabled;
    for (const auto& [data, lines] : Stored())
        if (data.Enabled) enabled.push_back(data);
    return enabled;
}

void TProjectionsManager::DisableAll() {
    for (auto& entry : List()) entry.Data.Enabled = false;
}

QString FindProjectionNameByNE(double N, double E) {
    return TProjectionsManager::The().GetProjectionDataByProjectedNE(N, E).Name;
}

QString ProjectionNameFromEPSG(const QString& code) {
    if (code == kGoogleCode) return kGoogle;
    return TProjectionsManager::The().GetProjectionDataByEPSG(platform::ReadInt(code).value_or(-1)).Name;
}

QString EPSGFromProjectionName(const QString& name) {
    if (name.isEmpty()) return {};
    if (name == kGoogle) return kGoogleCode;
    return QString::number(TProjectionsManager::The().GetProjectionDataByName(name).EPSGcode);
}

}  // namespace misc
