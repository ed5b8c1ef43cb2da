#include "APPS/Morvel/base/CoordinateTables.h"

#include <QFileInfo>

#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/Misc/pointfiles/PointFiles.h"

using gis::TGeoPoint;

namespace morvel {
namespace {

std::expected<std::unique_ptr<gis::TGeoTable>, QString> ReadTable(const QString& path) {
    if (misc::IsGeographicFile(path))
        return std::unexpected(
            u"Plik %1 ma współrzędne geograficzne. Przelicz je najpierw na układ rysunku w programie Pointra."_qs.arg(
                path));
    auto table = gis::CreateMemoryGeoTable();
    const auto add = [&](const misc::BasePoint& p) {
        const double height = p.H == 0 ? misc::kEmptyCoordinate : p.H;  // many files have 0 where none is known
        table->AddPoint({p.number, p.code, p.X, p.Y, height});
    };
    if (const auto read = misc::ImportPointBase(path, add); !read) return std::unexpected(read.error());
    if (table->IsEmpty()) return std::unexpected(u"Plik %1 nie zawiera punktów."_qs.arg(path));
    table->FilePath = path;
    return table;
}

}  // namespace

std::expected<void, QString> CoordinateTables::Attach(const QString& path) {
    const QDateTime changedAt = QFileInfo(path).lastModified();
    auto table = ReadTable(path);
    if (!table) return std::unexpected(table.error());
    std::erase_if(fTables, [&](const auto& earlier) { return earlier->FilePath == path; });
    fTables.push_back(std::move(*table));
    fChangedAt[path] = changedAt;
    return {};
}

QStringList CoordinateTables::ReadChangedFiles() {
    QStringList errors;
    for (auto& table : fTables) {
        const QFileInfo file(table->FilePath);
        if (!file.isFile() || fChangedAt[table->FilePath] == file.lastModified()) continue;
        auto changed = ReadTable(table->FilePath);
        fChangedAt[table->FilePath] = file.lastModified();
        if (changed)
            table = std::move(*changed);
        else
            errors << changed.error();
    }
    return errors;
}

void CoordinateTables::Detach(int i) { fTables.erase(fTables.begin() + i); }

gis::TGeoTable& CoordinateTables::OfNewPoints() {
    const auto isOfNone = [](const auto& table) { return table->FilePath.isEmpty(); };
    if (const auto known = std::ranges::find_if(fTables, isOfNone); known != fTables.end()) return **known;
    return *fTables.emplace_back(gis::CreateMemoryGeoTable());
}

// The first table from this one on that has a point.
bool CoordinateTables::Enter(int table, int step) {
    for (fAt = table; IsOnTable(); fAt += step)
        if (step > 0 ? At(fAt).First() : At(fAt).Last()) return true;
    return false;
}

bool CoordinateTables::First() { return Enter(0, 1); }
bool CoordinateTables::Last() { return Enter(Count() - 1, -1); }
bool CoordinateTables::Next() { return IsOnTable() && (At(fAt).Next() || Enter(fAt + 1, 1)); }
bool CoordinateTables::Prior() { return IsOnTable() && (At(fAt).Prior() || Enter(fAt - 1, -1)); }

void CoordinateTables::Delete() {
    if (IsOnTable()) At(fAt).Delete();
}

std::optional<TGeoPoint> CoordinateTables::GetPoint() const { return IsOnTable() ? At(fAt).GetPoint() : std::nullopt; }

std::optional<TGeoPoint> CoordinateTables::GetPointByName(const QString& name) {
    for (const auto& table : fTables)
        if (const auto point = table->GetPointByName(name)) return point;
    return std::nullopt;
}

std::optional<TGeoPoint> CoordinateTables::Nearest(const gis::NearestQuery& query) {
    const auto distance = [&](const TGeoPoint& p) { return std::hypot(p.X - query.X, p.Y - query.Y); };
    std::optional<TGeoPoint> nearest;
    for (const auto& table : fTables)
        if (const auto point = table->Nearest(query); point && (!nearest || distance(*point) < distance(*nearest)))
            nearest = point;
    return nearest;
}

void MergeCoordsListCodes(std::vector<TGeoPoint>& destination, const std::vector<TGeoPoint>& source) {
    const auto coded = gis::CreateMemoryGeoTable();
    for (const TGeoPoint& point : source)
        if (!point.code.isEmpty()) coded->AddPoint(point);
    for (TGeoPoint& point : destination)
        if (const auto twin = gis::FindNearestGeoPoint(*coded, {point.X, point.Y}, kMappedWithin))
            point.code = twin->code;
}

}  // namespace morvel
