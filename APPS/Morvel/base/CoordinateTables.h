#pragma once
#include <QDateTime>
#include <QHash>

#include "COMMON/GisCommons/tables/GeoTable.h"

namespace morvel {

// The point files that are attached to the program, and a cursor over all their points. X is north.
class CoordinateTables : public gis::TAbstractGeoTable {
public:
    std::expected<void, QString> Attach(const QString& path);  // in place of an earlier reading of that file
    int Count() const { return int(fTables.size()); }
    gis::TGeoTable& At(int i) const { return *fTables.at(i); }
    void Detach(int i);
    gis::TGeoTable& OfNewPoints();  // which are in no file
    // Also takes what was corrected in the files since they were read. Where one can't be read now, its points stay as
    // they were, and the errors say so.
    QStringList ReadChangedFiles();

    bool First() override;
    bool Last() override;
    bool Next() override;
    bool Prior() override;
    void Delete() override;
    void Clear() override { fTables.clear(); }
    bool AddPoint(const gis::TGeoPoint& point) override { return OfNewPoints().AddPoint(point); }
    std::optional<gis::TGeoPoint> GetPoint() const override;
    std::optional<gis::TGeoPoint> GetPointByName(const QString& name) override;
    std::optional<gis::TGeoPoint> Nearest(const gis::NearestQuery& query) override;

private:
    bool IsOnTable() const { return fAt >= 0 && fAt < Count(); }
    bool Enter(int table, int step);

    std::vector<std::unique_ptr<gis::TGeoTable>> fTables;
    QHash<QString, QDateTime> fChangedAt;  // of each file, as it was read
    int fAt = 0;
};

inline constexpr double kListedWithin = 0.015;  // the map and the table may each be rounded to a centimetre

// Each point takes the code of the nearest source point within this distance that has one; else it keeps its own.
inline constexpr double kMappedWithin = 0.008;
void MergeCoordsListCodes(std::vector<gis::TGeoPoint>& destination, const std::vector<gis::TGeoPoint>& source);

}  // namespace morvel
