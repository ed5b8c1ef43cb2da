#include "COMMON/GisCommons/geodesy/Corrections1965.h"

#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

struct Frame {
    int degree;
    Real scale;
    PlaneXY centre, target;
};

constexpr PlaneXY kFormula[] = {{5517488.50603L, 4598889.1111L},
                                {5796241.28401L, 4559496.86327L},
                                {5970419.49328L, 3548547.30784L},
                                {5619707.60717L, 3751470.35185L},
                                {908669.91787L, 244104.09992L}};
constexpr PlaneXY kStored[] = {{5517488.53158L, 4598889.14168L},
                               {5796241.21486L, 4559496.99075L},
                               {5970419.3611L, 3548547.29359L},
                               {5619707.74836L, 3751470.26874L},
                               {908670.18005L, 244104.06678L}};
constexpr Frame kFrames[] = {
    {16, 3.16701285208058e-6L, kFormula[0], kStored[0]}, {16, 3.66728860991941e-6L, kFormula[1], kStored[1]},
    {16, 3.76506426727652e-6L, kFormula[2], kStored[2]}, {16, 3.38504778871894e-6L, kFormula[3], kStored[3]},
    {12, 4.68604484483043e-6L, kFormula[4], kStored[4]}, {16, 3.16700906695084e-6L, kStored[0], kFormula[0]},
    {16, 3.66728281183833e-6L, kStored[1], kFormula[1]}, {16, 3.76507921820784e-6L, kStored[2], kFormula[2]},
    {16, 3.38505646756076e-6L, kStored[3], kFormula[3]}, {12, 4.6860488749539e-6L, kStored[4], kFormula[4]}};

int SetOf(int zone, Direction1965 direction) { return (int(direction) - 1) * 5 + zone - 1; }

std::expected<PlaneXY, platform::ReadError> ReadTerm(platform::TextReader& reader, const std::array<int, 4>& key) {
    for (const int expected : key) {
        const auto number = reader.ReadInteger();
        if (!number) return std::unexpected(number.error());
        if (*number != expected) {
            const QString term = u"%1 %2 %3 %4"_s.arg(key[0]).arg(key[1]).arg(key[2]).arg(key[3]);
            return std::unexpected(platform::ReadError{u"brak wyrazu "_s + term, reader.LineNumber()});
        }
    }
    const auto a = reader.ReadNumber(), b = a ? reader.ReadNumber() : a;
    if (!b) return std::unexpected(b.error());
    return PlaneXY{*a, *b};
}

// A single wrong digit among the thousands would move points unnoticed.
bool DirectionsUndoEachOther(const Corrections1965& corrections, int zone) {
    constexpr Real kAway = 50000, kAllowed = 0.002L;
    for (const Real north : {-kAway, 0.0L, kAway})
        for (const Real east : {-kAway, 0.0L, kAway}) {
            const PlaneXY start{kFormula[zone - 1].X + north, kFormula[zone - 1].Y + east};
            const auto there = corrections.Correct1965Coordinates(start, zone, Direction1965::FormulaToStored);
            const auto back =
                there ? corrections.Correct1965Coordinates(*there, zone, Direction1965::StoredToFormula) : there;
            if (!back || !(std::hypot(back->X - start.X, back->Y - start.Y) <= kAllowed)) return false;
        }
    return true;
}

}  // namespace

std::expected<Corrections1965, platform::ReadError> Corrections1965::Read(const QString& path) {
    auto reader = platform::TextReader::Open(path);
    if (!reader) return std::unexpected(reader.error());
    Corrections1965 corrections;
    for (const int direction : {1, 2})
        for (int zone = 1; zone <= 5; ++zone) {
            const int set = SetOf(zone, Direction1965(direction)), degree = kFrames[set].degree;
            for (int i = 0; i <= degree; ++i)
                for (int j = 0; i + j <= degree; ++j) {
                    const auto term = ReadTerm(*reader, {direction, zone, i, j});
                    if (!term) return std::unexpected(term.error());
                    corrections.fTerms[set].push_back(*term);
                }
        }
    for (int zone = 1; zone <= 5; ++zone)
        if (!DirectionsUndoEachOther(corrections, zone))
            return std::unexpected(
                platform::ReadError{u"poprawki strefy %1 nie znoszą się tam i z powrotem"_s.arg(zone)});
    return corrections;
}

std::expected<PlaneXY, GeoError> Corrections1965::Correct1965Coordinates(const PlaneXY& point, int Zone,
                                                                         Direction1965 direction) const {
    if (Zone < 1 || Zone > 5) return std::unexpected(GeoError::NoSystem);
    const int set = SetOf(Zone, direction);
    const Frame& frame = kFrames[set];
    const Real u = frame.scale * (point.X - frame.centre.X), v = frame.scale * (point.Y - frame.centre.Y);
    // Beyond 1 the high powers grow without bound.
    if (!(std::abs(u) <= 1 && std::abs(v) <= 1)) return std::unexpected(GeoError::OutsideArea);
    if (fTerms[set].empty()) return point;

    PlaneXY sum;
    auto term = fTerms[set].begin();
    Real powerOfU = 1;
    for (int i = 0; i <= frame.degree; ++i, powerOfU *= u) {
        Real power = powerOfU;
        for (int j = 0; i + j <= frame.degree; ++j, power *= v, ++term) {
            sum.X += term->X * power;
            sum.Y += term->Y * power;
        }
    }
    return PlaneXY{frame.target.X + sum.X, frame.target.Y + sum.Y};
}

namespace {

struct Shared {
    Corrections1965 corrections;
    std::optional<platform::ReadError> problem;  // until the user knows it

    Shared() {
        auto read = Corrections1965::Read(platform::ProgramFile(u"kor1965.txt"_s));
        if (read) corrections = std::move(*read);
        if (!read) problem = read.error();
    }
};
Shared& TheCorrections() {
    static Shared shared;
    return shared;
}

// False: the calculation runs without the user, who may have to decide on its results yet.
bool IsShown(const QString& warning) {
    bool isShown = false;
    auto& listeners = platform::Prompts::Listeners();
    const auto place = std::ssize(listeners);
    listeners.push_back([&] { isShown = true; });
    const auto remove = qScopeGuard([&] { listeners.erase(listeners.begin() + place); });
    platform::Prompts::The().Tell(warning, platform::Prompts::Icon::Warning);
    return isShown;
}

}  // namespace

void Reload1965Corrections() { TheCorrections() = {}; }

std::expected<PlaneXY, GeoError> Apply1965Correction(const PlaneXY& point, int Zone, Direction1965 direction) {
    Shared& shared = TheCorrections();
    if (auto problem = std::exchange(shared.problem, {});
        problem &&
        !IsShown(u"Współrzędne w układzie 1965 są liczone bez poprawek i mogą różnić się od obowiązujących o "
                 u"około pół metra.\n\nPlik współczynników kor1965.txt: "_s +
                 problem->Message()))
        shared.problem = std::move(problem);
    return shared.corrections.Correct1965Coordinates(point, Zone, direction);
}

}  // namespace gis
