#include "APPS/Fieldor/measurements/SystemChange.h"

namespace fieldor {
namespace {
// In Poland the two ellipsoids are 27 to 41 m apart. A correction as near as this to that is meant to bridge it.
constexpr double kNearDistance = 15;

std::expected<PointXYH, QString> Convert(CoordSystem from, CoordSystem to, const PointXYH& point,
                                         const CoordOptions& options) {
    const auto result = ConvertCoords(from, to, {point.X, point.Y, point.H.value_or(0)}, options);
    if (!result) return std::unexpected(result.error());
    return PointXYH{result->X, result->Y, result->H};
}
}  // namespace

QString Objection(const SystemChange& change) {
    const bool hasZones = change.from == CoordSystem::Uklad65 || change.from == CoordSystem::Uklad2000;
    if (change.from != change.to || hasZones) return {};
    return QStringLiteral("Transfomacja między tymi samymi układami nie ma sensu");
}

bool GoesOn(const SystemChange& first, const SystemChange& second) {
    const auto place = [](CoordSystem system, int zone) {
        return std::pair(system, system == CoordSystem::Uklad65 ? zone : 0);
    };
    const auto begin = place(first.from, first.options.Zone65From), end = place(first.to, first.options.Zone65To);
    return begin != end && end == place(second.from, second.options.Zone65From);
}

std::expected<PointXYH, QString> ChangeSystem(const SystemChange& change, const PointXYH& point) {
    const bool isFromXyz = change.from == CoordSystem::Xyz84, isToXyz = change.to == CoordSystem::Xyz84;
    if (!point.H && isFromXyz) return std::unexpected(QStringLiteral("brak współrzędnej Z"));
    if (!point.H && isToXyz) return std::unexpected(QStringLiteral("brak wysokości"));
    if (isFromXyz || isToXyz) {
        SystemChange beside = change;
        (isFromXyz ? beside.from : beside.to) = CoordSystem::Blh84;
        beside.keepHeights = false;
        const auto before = isFromXyz ? Convert(change.from, beside.from, point, change.options) : point;
        auto changed = before ? ChangeSystem(beside, *before) : before;
        if (!changed) return changed;
        const double converted = *changed->H - *before->H - change.dH;
        if (change.keepHeights && std::abs(converted - change.dH) < kNearDistance) *changed->H -= converted;
        return isFromXyz ? changed : Convert(beside.to, change.to, *changed, change.options);
    }
    auto changed = Convert(change.from, change.to, point, change.options);
    if (!changed) return changed;
    if (!point.H || change.keepHeights) changed->H = point.H;
    if (changed->H) *changed->H += change.dH;
    return changed;
}

double PackedDegrees(bool decimalDegrees, double degrees) {
    return decimalDegrees ? degrees : RadToBLAngle(false, platform::Angle::FromDegrees(degrees));
}

}  // namespace fieldor
