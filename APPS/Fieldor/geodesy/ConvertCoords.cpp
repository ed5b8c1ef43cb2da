#include "APPS/Fieldor/geodesy/ConvertCoords.h"

#include <algorithm>
#include <span>

#include "APPS/Fieldor/geodesy/LocalSystems.h"

using namespace Qt::StringLiterals;
using gis::Datum, gis::Real, platform::Angle;

namespace fieldor {
namespace {

using enum CoordSystem;

constexpr Real kDegreesPerRadian = 57.29577951308L;
const QString kUnknownSystem = u"Nieznany układ współrzędnych"_s;

struct Packed {
    Real degrees, minutes, seconds;
};
Packed Unpack(double value) {
    const Real all = std::round(std::abs(Real(value)) * 1e10L);  // so that 52.12 is never 52°11′99.99″
    return {std::trunc(all / 1e10L), std::trunc(std::fmod(all, 1e10L) / 1e8L), std::fmod(all, 1e8L) / 1e6L};
}

// By the number of the system.
const struct {
    Datum datum;
    QString description;
} kSystems[] = {
    {Datum::Wgs84, u"Układ WGS 84, współrzędne eliptyczne BLH"_s},
    {Datum::Wgs84, u"Układ WGS 84, współrzędne geocentryczne XYZ"_s},
    {Datum::Pulkovo1942, u"Układ 42, współrzędne eliptyczne BLH"_s},
    {Datum::Pulkovo1942, u"Układ 42, współrzędne płaskie XYH"_s},
    {Datum::Pulkovo1942, u"Układ 65, współrzędne płaskie XYH"_s},
    {Datum::Wgs84, u"Układ 92, współrzędne płaskie XYH"_s},
    {Datum::Wgs84, u"Układ 2000, współrzędne płaskie XYH"_s},
    {Datum::Pulkovo1942, u"Układ Krakowski, współrzędne płaskie XYH"_s},
    {Datum::Pulkovo1942, u"Układ Warszawa 75, (wg. formuł WBTiN)"_s},
    {Datum::Pulkovo1942, u"Układ Warszawa 25, (wg. formuł WBTiN)"_s},
};

bool IsKnown(CoordSystem system) { return int(system) >= 0 && int(system) < int(std::size(kSystems)); }
bool IsGeographic(CoordSystem system) { return system == Blh84 || system == Blh42; }
bool IsMap(CoordSystem system) { return !IsGeographic(system) && system != Xyz84; }

// Where all ways meet: a geographic place on one of the two datums.
struct Hub {
    Datum datum;
    Geodetic place;
};

Converted<Hub> On(Datum datum, const Converted<Geodetic>& place, double H) {
    if (!place) return std::unexpected(place.error());
    return Hub{datum, {place->latitude, place->longitude, H}};
}

Converted<Geodetic> ReadPlace(const Coords& p, bool decimalDegrees) {
    const auto possible = [&](double value, double limit) {
        const Packed packed = Unpack(value);
        return std::abs(value) <= limit && (decimalDegrees || (packed.minutes < 60 && packed.seconds < 60.001L));
    };
    if (!possible(p.X, 90) || !possible(p.Y, 360))
        return std::unexpected(u"Błędna szerokość lub długość geograficzna"_s);
    return Geodetic{BLAngleToRad(decimalDegrees, p.X).Radians(), BLAngleToRad(decimalDegrees, p.Y).Radians()};
}

Converted<Hub> ToHub(CoordSystem from, const Coords& p, const CoordOptions& options) {
    const PlaneXY map{p.X, p.Y};
    const auto through65 = [&](const Converted<PlaneXY>& point, int zone) {
        return point ? Zone65ToBLH42(zone, *point, options.Correct65) : std::unexpected(point.error());
    };
    switch (from) {
        case Blh84:
            return On(Datum::Wgs84, ReadPlace(p, options.DecimalDegrees), p.H);
        case Xyz84: {
            const auto place = XYZToBLH84({p.X, p.Y, p.H});
            return On(Datum::Wgs84, place, place ? double(place->height) : 0);
        }
        case Blh42:
            return On(Datum::Pulkovo1942, ReadPlace(p, options.DecimalDegrees), p.H);
        case Gk42:
            return On(Datum::Pulkovo1942, GK42ToBLH42(options.Meridian42, map), p.H);
        case Uklad65:
            return On(Datum::Pulkovo1942, through65(map, options.Zone65From), p.H);
        case Uklad92:
            return On(Datum::Wgs84, PL1992ToBLH84(map), p.H);
        case Uklad2000:
            return On(Datum::Wgs84, PL2000ToBLH84(map), p.H);
        case Krakow:
            return On(Datum::Pulkovo1942, through65(KrakowToZone65(map), 1), p.H);
        case Warszawa75:
            return On(Datum::Pulkovo1942, through65(Warszawa75ToZone65(map), 2), p.H);
        case Warszawa25:
            return On(Datum::Pulkovo1942, through65(Warszawa25ToZone65(map), 2), p.H);
    }
    return std::unexpected(kUnknownSystem);
}

// The hub on the other datum. A height that means something there moves along with the point.
Converted<Hub> ChangeDatum(const Hub& hub, bool heightMoves) {
    const bool to42 = hub.datum == Datum::Wgs84;
    const Datum datum = to42 ? Datum::Pulkovo1942 : Datum::Wgs84;
    if (heightMoves) {
        const auto place = to42 ? XYZToBLH42(BLH84ToXYZ42(hub.place)) : XYZToBLH84(BLH42ToXYZ84(hub.place));
        return On(datum, place, place ? double(place->height) : 0);
    }
    constexpr double kLeastHeight = 50;  // lower ones are taken for unknown: millimetres in the plane
    const Real height = hub.place.height < kLeastHeight ? 150 : hub.place.height;
    return On(datum, Explained(gis::ChangeDatumOfMap(hub.place, hub.datum, datum, height)), double(hub.place.height));
}

Converted<PlaneXY> MapOf(CoordSystem system, const Geodetic& place, const CoordOptions& options) {
    const auto through65 = [&](int zone, auto step) {
        const auto point = BLH42ToZone65(zone, place, options.Correct65);
        return point ? step(*point) : point;
    };
    switch (system) {
        case Gk42:
            return BLH42ToGK42(options.Meridian42, place);
        case Uklad65:
            return BLH42ToZone65(options.Zone65To, place, options.Correct65);
        case Uklad92:
            return BLH84ToPL1992(place);
        case Uklad2000:
            return BLH84ToPL2000(place, options.Meridian2000);
        case Krakow:
            return through65(1, Zone65ToKrakow);
        case Warszawa75:
            return through65(2, Zone65ToWarszawa75);
        case Warszawa25:
            return through65(2, Zone65ToWarszawa25);
        default:
            return std::unexpected(kUnknownSystem);
    }
}

Converted<Coords> FromHub(CoordSystem to, const Hub& hub, const CoordOptions& options) {
    const Geodetic& place = hub.place;
    if (to == Xyz84) {
        const auto [x, y, z] = hub.datum == Datum::Wgs84 ? ToGeocentric(gis::kWgs84, place) : BLH42ToXYZ84(place);
        return Coords{double(x), double(y), double(z)};
    }
    if (IsGeographic(to)) {
        const auto shown = [&](Real angle) {
            return RadToBLAngle(options.DecimalDegrees, Angle::FromRadians(double(angle)));
        };
        return Coords{shown(place.latitude), shown(place.longitude), double(place.height)};
    }
    const auto point = MapOf(to, place, options);
    if (!point) return std::unexpected(point.error());
    return Coords{double(point->X), double(point->Y), double(place.height)};
}

// Ways between two maps that don't lead through a geographic place.
struct Shortcut {
    CoordSystem from, to;
    Converted<PlaneXY> (*step)(const PlaneXY&);
};
template <auto First, auto Second>
Converted<PlaneXY> Then(const PlaneXY& point) {
    const auto between = First(point);
    return between ? Second(*between) : between;
}
template <TransWawaMode Mode>
Converted<PlaneXY> ByTransWawa(const PlaneXY& point) {
    return TransWawaConvert(Mode, point);
}
constexpr Shortcut kShortcuts[] = {
    {Uklad2000, Krakow, PL2000ToKrakow},
    {Krakow, Uklad2000, KrakowToPL2000},
    {Uklad65, Krakow, Zone65ToKrakow},
    {Uklad65, Warszawa75, Zone65ToWarszawa75},
    {Uklad65, Warszawa25, Zone65ToWarszawa25},
    {Krakow, Uklad65, KrakowToZone65},
    {Warszawa75, Uklad65, Warszawa75ToZone65},
    {Warszawa25, Uklad65, Warszawa25ToZone65},
    {Warszawa75, Warszawa25, Then<Warszawa75ToZone65, Zone65ToWarszawa25>},
    {Warszawa25, Warszawa75, Then<Warszawa25ToZone65, Zone65ToWarszawa75>},
};
constexpr Shortcut kTransWawaShortcuts[] = {
    {Warszawa25, Uklad2000, ByTransWawa<TransWawaMode::Warszawa25To2000>},
    {Warszawa75, Uklad2000, ByTransWawa<TransWawaMode::Warszawa75To2000>},
    {Uklad2000, Warszawa25, ByTransWawa<TransWawaMode::From2000ToWarszawa25>},
    {Uklad2000, Warszawa75, ByTransWawa<TransWawaMode::From2000ToWarszawa75>},
};

const Shortcut* Find(std::span<const Shortcut> shortcuts, CoordSystem from, CoordSystem to) {
    const auto found = std::ranges::find_if(shortcuts, [&](const Shortcut& s) { return s.from == from && s.to == to; });
    return found == shortcuts.end() ? nullptr : &*found;
}
// The system of a city joins one zone of 1965; into another one the way leads through a geographic place.
bool MissesZone(CoordSystem from, CoordSystem to, const CoordOptions& options) {
    if (from != Uklad65 && to != Uklad65) return false;
    const int chosen = from == Uklad65 ? options.Zone65From : options.Zone65To;
    return chosen != 0 && chosen != ((from == Uklad65 ? to : from) == Krakow ? 1 : 2);
}
const Shortcut* FindShortcut(CoordSystem from, CoordSystem to, const CoordOptions& options) {
    if (MissesZone(from, to, options)) return nullptr;
    const Shortcut* library = Find(kTransWawaShortcuts, from, to);
    return library && LoadTransWawa() ? library : Find(kShortcuts, from, to);
}

}  // namespace

QString CoordSystemDescription(CoordSystem system) {
    return IsKnown(system) ? kSystems[int(system)].description : QString();
}

ColumnCaptions CoordSystemColumnCaptions(CoordSystem system, bool DecimalDegrees) {
    if (IsGeographic(system))
        return DecimalDegrees ? ColumnCaptions{u"B (DD.DDDD)"_s, u"L (DD.DDDD)"_s, u"H (m)"_s, true}
                              : ColumnCaptions{u"B (DD.MMSS)"_s, u"L (DD.MMSS)"_s, u"H (m)"_s, true};
    return {u"X (m)"_s, u"Y (m)"_s, system == Xyz84 ? u"Z (m)"_s : u"H (m)"_s, false};
}

Angle BLAngleToRad(bool DecimalDegrees, double Value) {
    if (DecimalDegrees) return Angle::FromRadians(double(Value / kDegreesPerRadian));
    const auto [degrees, minutes, seconds] = Unpack(Value);
    const Real all = degrees + minutes / 60 + seconds / 3600;
    return Angle::FromRadians(double(std::copysign(all, Real(Value)) / kDegreesPerRadian));
}

double RadToBLAngle(bool DecimalDegrees, Angle Value) {
    const Real degrees = Value.Radians() * kDegreesPerRadian;
    if (DecimalDegrees) return double(degrees);
    constexpr qint64 kSecond = 1'000'000, kMinute = 60 * kSecond;
    const qint64 all = std::llround(std::abs(degrees) * 60 * kMinute), minutes = all / kMinute;
    const Real packed = Real(minutes / 60) + Real(minutes % 60) / 100 + Real(all % kMinute) / (1e4L * kSecond);
    return double(std::copysign(packed, degrees));
}

std::expected<Coords, QString> ConvertCoords(CoordSystem From, CoordSystem To, const Coords& point,
                                             const CoordOptions& options) {
    if (!IsKnown(From) || !IsKnown(To)) return std::unexpected(kUnknownSystem);
    if (!std::isfinite(point.H)) return std::unexpected(kOutsideZone);
    if (const Shortcut* shortcut = FindShortcut(From, To, options)) {
        const auto result = shortcut->step({point.X, point.Y});
        if (!result) return std::unexpected(result.error());
        return Coords{double(result->X), double(result->Y), point.H};
    }
    CoordOptions used = options;
    if (From == To) used.Correct65 = false;  // from zone to zone by the formulas alone
    auto hub = ToHub(From, point, used);
    if (!hub) return std::unexpected(hub.error());
    const bool hasZones = From == Uklad65 || From == Uklad2000;
    if (From == To && !hasZones && !IsGeographic(From)) return point;

    if (To != Xyz84 && hub->datum != kSystems[int(To)].datum) {
        const bool heightKnown = From == Xyz84 || point.H != 0;
        hub = ChangeDatum(*hub, heightKnown && !(IsMap(From) && IsMap(To)));
        if (!hub) return std::unexpected(hub.error());
    }
    return FromHub(To, *hub, used);
}

}  // namespace fieldor
