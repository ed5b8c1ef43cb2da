#include "APPS/Pointra/core/Systems.h"

#include "APPS/Pointra/core/Messages.h"
#include "APPS/Pointra/core/Precision.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;

namespace pointra {

QString RecognisedSystem(const gis::GeoTableStatistics& extent, AcrossSystems across) {
    if (extent.N.count == 0 || extent.E.count == 0) return {};
    const QString lower = misc::FindProjectionNameByNE(extent.N.min, extent.E.min);
    if (lower.isEmpty() || lower == misc::FindProjectionNameByNE(extent.N.max, extent.E.max)) return lower;
    return across == AcrossSystems::OfMeanPoint ? misc::FindProjectionNameByNE(extent.N.mean, extent.E.mean)
                                                : QString();
}

std::expected<gis::Transformation, QString> TransformationBetween(const QString& source, const QString& target) {
    if (auto way = gis::Transformation::Between(source, target)) return std::move(*way);
    return std::unexpected(Msg("msgIncorrectProjectionsSetup", "Nieprawidłowe określenie układów"));
}

PlacedRows::PlacedRows(TableRows table, const RowNumbers& which) {
    for (const int row : which) {
        const gis::MapPoint point{gis::CoordinateOf(table[row], kColX), gis::CoordinateOf(table[row], kColY)};
        if (point.X == kEmptyCoordinate || point.Y == kEmptyCoordinate) continue;
        rows.push_back(row);
        points.push_back(point);
    }
}

std::expected<Transformed, QString> TransformRows(TableRows rows, const RowNumbers& which, const QString& source,
                                                  const QString& target, int decimals) {
    const auto way = TransformationBetween(source, target);
    if (!way) return std::unexpected(way.error());
    decimals = DecimalsIn(target, decimals);

    constexpr std::size_t kAtOnce = 20'000;
    platform::Progress progress(u"Transformacja współrzędnych"_s, which.size() / kAtOnce + 1);
    Transformed result;
    result.changes.reserve(which.size());
    for (std::size_t done = 0; done < which.size(); done += kAtOnce) {
        progress.Step();
        const RowNumbers some(which.begin() + done, which.begin() + std::min(done + kAtOnce, which.size()));
        PlacedRows placed(rows, some);
        std::vector<gis::GeoPoint> places(placed.points.size());
        way->SourceToGeographic(placed.points, places);
        way->GeographicToTarget(places, placed.points);

        std::size_t next = 0;
        for (const int row : some) {
            const bool isPlaced = next < placed.rows.size() && placed.rows[next] == row;
            const gis::MapPoint point = isPlaced ? placed.points[next++] : gis::MapPoint{NAN, NAN};
            if (std::isfinite(point.X + point.Y)) {
                GridRow& changed = result.changes.emplace_back(row, rows[row]).second;
                gis::SetCoordinate(changed, kColX, point.X, decimals);
                gis::SetCoordinate(changed, kColY, point.Y, decimals);
            } else if (!rows[row].Utf8(kColX).empty() || !rows[row].Utf8(kColY).empty()) {
                result.failed.push_back(row);
            }
        }
    }
    return result;
}

QString NamesOf(TableRows rows, const RowNumbers& which) {
    constexpr std::size_t kNamed = 30;
    QStringList names;
    for (const int row : std::span(which).first(std::min(kNamed, which.size()))) {
        const QString name = rows[row].Text(kColNr);
        names << (name.isEmpty() ? Msg("msgOrdShort", "l.p.") + u'=' + QString::number(row) : name);
    }
    if (which.size() > kNamed) names << u"... (+%1)"_s.arg(which.size() - kNamed);
    return names.join(", "_L1);
}

}  // namespace pointra
