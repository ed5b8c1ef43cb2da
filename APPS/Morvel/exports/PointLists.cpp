#include "APPS/Morvel/exports/PointLists.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/DrawingPoints.h"
#include "APPS/Morvel/exports/MapExport.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"

using namespace Qt::StringLiterals;
using gis::TGeoPoint;
using platform::Prompts;

namespace morvel {
namespace {

const QString kTitle = u"Wykaz punktów"_s;

void RemoveMapped(std::vector<TGeoPoint>& points, const std::vector<TGeoPoint>& drawn) {
    const auto map = gis::CreateMemoryGeoTable();
    for (const TGeoPoint& point : drawn) map->AddPoint(point);
    std::erase_if(points, [&](const TGeoPoint& p) {
        return gis::FindNearestGeoPoint(*map, {p.X, p.Y}, kMappedWithin).has_value();
    });
}

std::vector<TGeoPoint> PointsOf(PointList list) {
    const std::vector<TGeoPoint> drawn =
        CollectPointsFromDrawing(nullptr, u"kod"_s, Morvel().Config.AttributeMode, list == PointList::OfDrawing);
    if (list == PointList::OfDrawing) return drawn;

    std::vector<TGeoPoint> surveyed = gis::GetGeoPointList(Morvel().Tables);
    if (list == PointList::Unmapped)
        RemoveMapped(surveyed, drawn);
    else
        MergeCoordsListCodes(surveyed, drawn);
    return surveyed;
}

QString LineOf(const TGeoPoint& point) {
    const auto number = [](double value) {
        return value == gis::kEmptyCoordinate ? QString() : misc::FloatToStrRoundedInv(value, 3);
    };
    return QStringList{exports::OneLine(point.name), number(point.X), number(point.Y), number(point.H),
                       exports::OneLine(point.code)}
        .join(u'\t');
}

}  // namespace

void SavePointList(PointList list, const QString& path) {
    const HostCommand command(kTitle, HostCommand::kPaletteStays);
    const std::vector<TGeoPoint> points = PointsOf(list);
    if (points.empty())
        return Prompts::The().Tell(list == PointList::Unmapped ? u"Wszystkie punkty są skartowane."_s
                                                               : u"Brak punktów do zapisania."_s);
    QStringList lines;
    for (const TGeoPoint& point : platform::Stepping(kTitle, points)) lines << LineOf(point);
    exports::WriteMapFile(path, lines);
    Prompts::The().Tell(u"Zapisano punktów: %1."_s.arg(points.size()));
}

}  // namespace morvel
