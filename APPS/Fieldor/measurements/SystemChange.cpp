#include "APPS/Fieldor/measurements/SystemChange.h"

namespace fieldor {

QString Objection(const SystemChange& change) {
    const bool hasZones = change.from == CoordSystem::Uklad65 || change.from == CoordSystem::Uklad2000;
    if (change.from != change.to || hasZones) return {};
    return QStringLiteral("Transfomacja między tymi samymi układami nie ma sensu");
}

std::expected<PointXYH, QString> ChangeSystem(const SystemChange& change, const PointXYH& point) {
    if (!point.H && change.from == CoordSystem::Xyz84) return std::unexpected(QStringLiteral("brak współrzędnej Z"));
    if (!point.H && change.to == CoordSystem::Xyz84) return std::unexpected(QStringLiteral("brak wysokości"));
    const double before = change.to == CoordSystem::Xyz84 ? change.dH : 0;  // all three depend on the height
    const auto result =
        ConvertCoords(change.from, change.to, {point.X, point.Y, point.H.value_or(0) + before}, change.options);
    if (!result) return std::unexpected(result.error());
    PointXYH changed{result->X, result->Y, result->H};
    if (change.to == CoordSystem::Xyz84) return changed;
    if (!point.H || (change.keepHeights && change.from != CoordSystem::Xyz84)) changed.H = point.H;
    if (changed.H) *changed.H += change.dH;
    return changed;
}

double PackedDegrees(bool decimalDegrees, double degrees) {
    return decimalDegrees ? degrees : RadToBLAngle(false, platform::Angle::FromDegrees(degrees));
}

}  // namespace fieldor
