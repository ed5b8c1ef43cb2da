/*
 * Converts whole arrays of points in blocks of eight, with polynomials fitted anew at the start of
 * each call in place of the exact formulas. Run copies a block in, lets the caller's fast function
 * overwrite it, and sends each point whose flag is set through the exact path for single points.
 * The steps of a fast function share these flags and only ever raise them, so each can add its own
 * doubts. Reach has to be checked while the block still holds coordinates of the system concerned,
 * hence the order of the steps.
 */
#include "COMMON/GisCommons/kernel/Bulk.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace gis {
namespace {

constexpr int kBlock = 8;  // so many points go through each step side by side, in the processor's wide registers

struct Block {
    double x[kBlock], y[kBlock];
    double bad[kBlock];  // 0 or 1: as wide as the coordinates, or the loops would not be done side by side
};

// An analytic function as the polynomial that equals it within a circle. Its coefficients follow from its values on
// that circle by a discrete Fourier transform.
class Taylor {
public:
    // Keeps powers 0 to 15 out of 32 samples. Power k + 32 has the same values at the sample
    // points as power k and leaks into its coefficient, which stays negligible only if the
    // function is analytic well beyond the circle.
    template <class Function>
    Taylor(Function function, Complex centre, Real radius)
        : fX(double(centre.real())), fY(double(centre.imag())), fScale(double(1 / radius)) {
        constexpr int kSamples = 32;
        // j * k grows to 31 · 15 = 465. The remainder, here 17, gives the same root without the
        // rounding error of a large angle.
        const auto root = [](int k) {
            return std::polar<Real>(1, 2 * std::numbers::pi_v<Real> * (k % kSamples) / kSamples);
        };
        Complex values[kSamples];
        // Samples with the centre and scale already rounded to double, because Apply uses those.
        // With the unrounded ones the polynomial would be slightly displaced.
        for (int j = 0; j < kSamples; ++j) values[j] = function(Complex(fX, fY) + root(j) / Real(fScale));
        for (int k = 0; k < kSamples / 2; ++k) {
            Complex sum = 0;
            for (int j = 0; j < kSamples; ++j) sum += values[j] * std::conj(root(j * k));
            fC.emplace_back(sum / Real(kSamples));
        }
        while (fC.size() > 1 && std::abs(fC.back()) < 1e-15 * std::abs(fC[0])) fC.pop_back();
    }

    // Replaces x + iy by the value of the function there. Points outside the circle are computed
    // all the same and only flagged, so that the loops have no branches.
    void Apply(Block& b) const {
        double re[kBlock] = {}, im[kBlock] = {};
        for (int i = 0; i < kBlock; ++i) {
            b.x[i] = (b.x[i] - fX) * fScale;
            b.y[i] = (b.y[i] - fY) * fScale;
            // With a radius of 520 km, a point 260 km north of the centre has x = 0.5 and passes.
            // NaN fails the comparison and is flagged as well.
            b.bad[i] = b.x[i] * b.x[i] + b.y[i] * b.y[i] <= 1 ? b.bad[i] : 1;
        }
        for (std::size_t k = fC.size(); k-- > 0;)
            for (int i = 0; i < kBlock; ++i) {
                // Horner's step in complex numbers. The new real part waits in `sum` because the
                // next line still needs the old one.
                const double sum = re[i] * b.x[i] - im[i] * b.y[i] + fC[k].real();
                im[i] = re[i] * b.y[i] + im[i] * b.x[i] + fC[k].imag();
                re[i] = sum;
            }
        std::copy_n(re, kBlock, b.x);
        std::copy_n(im, kBlock, b.y);
    }

    // Of a function that is real on the real axis.
    void ApplyToX(Block& b) const {
        // Leaves b.y as it is, so a longitude can wait there while the latitude beside it is
        // converted.
        double sum[kBlock] = {};
        for (int i = 0; i < kBlock; ++i) {
            b.x[i] = (b.x[i] - fX) * fScale;
            b.bad[i] = std::abs(b.x[i]) <= 1 ? b.bad[i] : 1;
        }
        for (std::size_t k = fC.size(); k-- > 0;)
            for (int i = 0; i < kBlock; ++i) sum[i] = sum[i] * b.x[i] + fC[k].real();
        std::copy_n(sum, kBlock, b.x);
    }

private:
    double fX, fY, fScale;
    std::vector<std::complex<double>> fC;
};

// The middle of Poland, and a circle that holds the whole country.
constexpr Geodetic kMiddle{FromDegrees(52), FromDegrees(19.2L)};
constexpr Real kRadius = 520000;
constexpr Real kDegrees = ToDegrees(1);
Complex Middle(const PlaneSystem& system) {
    return MapOfIsometric(system, ToIsometric(EllipsoidOf(system.datum), kMiddle));
}

// The limit of InReach, but in map metres: for 2000/5 the easting must lie within 499961.5 of
// 5500000. The limit near the pole is left out, since the circle of the polynomial ends long
// before it.
void CheckReach(const PlaneSystem& system, Block& b) {
    const double X0 = double(system.falseNorthing), Y0 = double(system.falseEasting);
    const double alongAxis = system.sphere ? 1 : 0, reach = double(kReach * system.scale);
    for (int i = 0; i < kBlock; ++i) {
        const double x = alongAxis * (b.x[i] - X0), y = b.y[i] - Y0;
        b.bad[i] = x * x + y * y <= reach * reach ? b.bad[i] : 1;
    }
}

void Distrust(Block& b) { std::ranges::fill(b.bad, 1); }

std::expected<MapPoint, GeoError> Rounded(const std::expected<PlaneXY, GeoError>& point) {
    if (!point) return std::unexpected(point.error());
    return MapPoint{double(point->X), double(point->Y)};
}

// `fast` converts a block; a point that it calls bad goes through `exact`.
template <class From, class To, class Fast, class Exact>
std::size_t Run(std::span<const From> points, std::span<To> results, Fast fast, Exact exact) {
    constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
    std::size_t failed = 0;
    for (std::size_t start = 0; start < points.size(); start += kBlock) {
        const std::size_t count = std::min<std::size_t>(kBlock, points.size() - start);
        // The zeros fill up a last block that is not full: of ten points, two go into the second
        // block, and its other six places are computed but never written out.
        Block b{};
        for (std::size_t i = 0; i < count; ++i) {
            const auto [x, y] = points[start + i];
            b.x[i] = x, b.y[i] = y;
        }
        fast(b);
        for (std::size_t i = 0; i < count; ++i) {
            // The exact path reads the point from `points`, as `fast` has overwritten the block.
            // That also works in place, because only results of earlier points have been written
            // by then.
            if (!b.bad[i]) {
                results[start + i] = {b.x[i], b.y[i]};
            } else if (const std::expected<To, GeoError> result = exact(points[start + i])) {
                results[start + i] = *result;
            } else {
                results[start + i] = {kNone, kNone};
                ++failed;
            }
        }
    }
    return failed;
}

}  // namespace

std::size_t ConvertMap(const PlaneSystem& from, const PlaneSystem& to, std::span<const MapPoint> points,
                       std::span<MapPoint> results) {
    // Back from one map and on to the other is a single analytic function, so one polynomial
    // covers both steps.
    const Taylor map([&](Complex p) { return MapOfIsometric(to, IsometricOfMap(from, p)); }, Middle(from), kRadius);
    return Run(
        points, results,
        [&](Block& b) {
            // A change of datum moves points in space and is not part of the polynomial, so the
            // whole block takes the exact path.
            if (from.datum != to.datum) return Distrust(b);
            CheckReach(from, b);
            map.Apply(b);
            CheckReach(to, b);
        },
        [&](const MapPoint& p) {
            return Rounded(Convert(from, to, {p.X, p.Y}));
        });
}

std::size_t MapToWgs84(const PlaneSystem& from, std::span<const MapPoint> points, std::span<GeoPoint> results) {
    const Ellipsoid& ellipsoid = EllipsoidOf(from.datum);
    const Taylor place([&](Complex p) { return kDegrees * IsometricOfMap(from, p); }, Middle(from), kRadius);
    // `place` leaves the isometric latitude in x, and this turns it into the geodetic one. Centre
    // and radius are therefore in degrees of isometric latitude.
    const Taylor latitude([&](Complex v) { return kDegrees * GeodeticLatitude(ellipsoid, v / kDegrees); },
                          kDegrees * ToIsometric(ellipsoid, kMiddle).real(), 8.2L);
    return Run(
        points, results,
        [&](Block& b) {
            if (from.datum != Datum::Wgs84) return Distrust(b);
            CheckReach(from, b);
            place.Apply(b);
            latitude.ApplyToX(b);
        },
        [&](const MapPoint& p) -> std::expected<GeoPoint, GeoError> {
            const auto there = FromPlane(from, {p.X, p.Y});
            if (!there) return std::unexpected(there.error());
            const auto moved = ChangeDatumOfMap(*there, from.datum, Datum::Wgs84);
            if (!moved) return std::unexpected(moved.error());
            return GeoPoint{double(ToDegrees(moved->latitude)), double(ToDegrees(moved->longitude))};
        });
}

std::size_t Wgs84ToMap(const PlaneSystem& to, std::span<const GeoPoint> points, std::span<MapPoint> results) {
    const Ellipsoid& ellipsoid = EllipsoidOf(to.datum);
    // Covers latitudes 47.3° to 56.7°. Its result is the real part of what `map` takes, so it has
    // to run first.
    const Taylor isometric([&](Complex v) { return kDegrees * IsometricLatitude(ellipsoid, v / kDegrees); },
                           kDegrees * kMiddle.latitude, 4.7L);
    const Taylor map([&](Complex p) { return MapOfIsometric(to, p / kDegrees); },
                     kDegrees * ToIsometric(ellipsoid, kMiddle), 7.2L);
    return Run(
        points, results,
        [&](Block& b) {
            if (to.datum != Datum::Wgs84) return Distrust(b);
            isometric.ApplyToX(b);
            map.Apply(b);
            CheckReach(to, b);
        },
        [&](const GeoPoint& p) -> std::expected<MapPoint, GeoError> {
            const auto moved =
                ChangeDatumOfMap({FromDegrees(p.latitude), FromDegrees(p.longitude)}, Datum::Wgs84, to.datum);
            if (!moved) return std::unexpected(moved.error());
            return Rounded(ToPlane(to, *moved));
        });
}

}  // namespace gis
