#pragma once
#include <QStringList>
#include <span>

// The names (emblems) of the base map's sheets in the systems 2000 and 1965 and in the local ones of Warszawa, Gromnik
// and Szczecin. X points north, Y east; a scale of 1:500 is 500.
namespace gis {

struct MapSheet {
    double X = 0, Y = 0;    // the lower-left corner
    double DX = 0, DY = 0;  // to the north and to the east
    int Scale = 0;          // 0: the emblem was not recognised

    bool operator==(const MapSheet&) const = default;
};

// The system in which the last emblem was read ("2000", "1965", "lokalny Gromnik") or made ("2000/6", "1965/3").
QString& SheetSystemName();

// The system follows from the form: "6.115.27.12", "5N1O1", "112a", "7-01 II b", "343.434.051". A plain number up to
// 1800 is a sheet of Gromnik.
MapSheet ParseMapSheetName(const QString& emblem);

// The system follows from the coordinates. Empty outside 2000, 1965 and Gromnik, and for a scale without sheets there.
QString MapSheetNameAtPoint(int scale, double X, double Y);

// Of all sheets that cover the rectangle, from the south-west row by row, with "," between them. Those that only touch
// it do not count. Shows its progress, and throws when the user stops it.
QString MapSheetNamesInRectangle(int scale, double X1, double Y1, double X2, double Y2);

// "12" for "6.115.27.12" beside "6.115.27.13"; the whole emblem when they differ before its last dot.
QString StripCommonSheetPrefix(const QString& emblem, const QString& reference);

// Reads a whole number for each "%d" of the pattern, whose other characters are looked for in the text. Gives how many
// it stored. Throws std::invalid_argument for signs and digits that make no number.
int ScanEmblemNumbers(QStringView text, QStringView pattern, std::span<int> numbers);

}  // namespace gis
