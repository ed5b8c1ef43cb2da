#pragma once
#include <array>
#include <vector>

#include "COMMON/GisCommons/kernel/PlaneSystem.h"
#include "PLATFORM/text/TextReader.h"

// Coordinates kept in the system 1965 differ from what its formulas give by up to half a metre. An official polynomial
// for each zone and direction leads from one to the other.
namespace gis {

enum class Direction1965 { FormulaToStored = 1, StoredToFormula = 2 };

class Corrections1965 {
public:
    Corrections1965() = default;  // leaves every point where it is

    // The coefficients are the user's to provide: a text file with one line for each term u^i·v^j, "direction zone i j
    // A B", sorted by these four numbers; i + j goes up to 16 in the zones 1 to 4 and to 12 in zone 5. Two directions
    // that don't undo each other are refused.
    static std::expected<Corrections1965, platform::ReadError> Read(const QString& path);

    // Fails for a zone outside 1 to 5 and for a point outside the zone's area.
    std::expected<PlaneXY, GeoError> Correct1965Coordinates(const PlaneXY& point, int Zone,
                                                            Direction1965 direction) const;

private:
    std::array<std::vector<PlaneXY>, 10> fTerms;
};

// With the coefficients in the program's file "kor1965.txt". Without that file the point stays as it is, and the user
// is told so the first time.
std::expected<PlaneXY, GeoError> Apply1965Correction(const PlaneXY& point, int Zone, Direction1965 direction);

// After the file was changed.
void Reload1965Corrections();

}  // namespace gis
