#pragma once
#include <QDateTime>
#include <QStringList>

#include "COMMON/Misc/projections/ProjectionsFile.h"

namespace misc {

// The coordinate systems that the programs offer. Each user has a file of his own; until then the one that came with
// the programs serves. Systems are looked up in the file. The list is a copy for those who change it, read when it is
// first needed; changes count from WriteDatabase() on. A file that can't be read or written is a std::runtime_error.
class TProjectionsManager {
public:
    static TProjectionsManager& The();

    // Whether there is any file; says so if there is none.
    bool CheckProjectionFiles(bool ShowWarnings = false) const;
    bool HasPersonalizedProjections() const;
    // Gives the user his own file, with the systems of the country whose language the program speaks. One that he has
    // stays, unless `Overwrite` is set. False, and the user was told why, when that fails.
    bool PersonalizeProjections(bool Overwrite);
    QString ProjectionsDatabasePath() const;  // the file in use; empty: none
    QString GetGridShiftFilesPath() const;

    // Empty records when there is no such system.
    TProjectionData GetProjectionDataByName(const QString& name);
    TProjectionData GetProjectionDataByEPSG(int code);
    TProjectionData GetProjectionDataByProjectedNE(double N, double E);  // the first enabled one that is used there
    std::vector<TProjectionData> EnabledProjections();

    void ReadDatabase();
    void WriteDatabase();
    bool WasChangedOutside() const;  // since the list was read or written
    int Count() { return int(List().size()); }
    TProjectionData& operator[](int i) { return List()[i].Data; }
    void Exchange(int i, int k) { std::swap(List()[i], List()[k]); }
    void AddProjection(const TProjectionData& data) { List().push_back({data, {}}); }

    QStringList CreateNamesList(bool EnabledOnly = false);
    QStringList CreateEPSGList();
    QStringList CreateCountriesList();  // each once, sorted
    bool HasCountries() { return !CreateCountriesList().isEmpty(); }
    bool HasEnabledProjections();
    // False when no system belongs to the country.
    bool EnableProjectionsByCountry(const QString& country, bool SaveOtherEnabledProjections);
    void DisableAll();

    // False when the system needs a grid that isn't there and doesn't come; the user was told.
    bool DownloadGridFromServerIfNeeded(const TProjectionData& data);

private:
    std::vector<ProjectionsFile::Entry>& List();
    const std::vector<ProjectionsFile::Entry>& Stored();
    template <class Fits>
    TProjectionData Find(const Fits& fits);
    bool InstallPersonalCopy();

    struct Stamp {
        QString path;
        QDateTime time;
        qint64 size = 0;
        bool operator==(const Stamp&) const = default;
    };
    Stamp StampNow() const;

    std::optional<ProjectionsFile> fList, fStored;
    Stamp fListStamp, fStoredStamp;
};

// For texts; empty when there is no such system. EPSG code 900913 is "Google Projection".
QString FindProjectionNameByNE(double N, double E);
QString ProjectionNameFromEPSG(const QString& code);
QString EPSGFromProjectionName(const QString& name);  // "0" for a system without a code and an unknown one

}  // namespace misc
