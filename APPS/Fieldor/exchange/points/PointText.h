#pragma once
#include <QString>
#include <QStringList>
#include <expected>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/text/Format.h"

namespace platform {
class Database;
}

namespace fieldor {

struct TSetup;

// How points are written as text.
struct PointFormat {
    QString line;     // a "%s" for each letter; those that it lacks are added behind it
    QString columns;  // letters (PointLetters.h)
    QString header = {}, trailer = {};
    // Whole numbers, and heights that others follow between mere blanks: in a file an empty field would shift them.
    bool zeroForEmpty = false;
    QString (*asData)(QString text) = nullptr;  // for a text that goes elsewhere than into a file
};

// A text as this field of a line: with full stops for what parts the fields. Between mere blanks an empty one is "-".
QString TextInLine(const PointFormat& format, QString text, qsizetype field);

// Whether a file in this format has 0 for an unknown height.
bool HasZeroHeights(const PointFormat& format);

// One line for each of these points that the job has; what isn't known of a point leaves its place empty. The error is
// a word for the user.
std::expected<QStringList, QString> FormatPoints(platform::Database& job, const TSetup& setup,
                                                 const std::vector<Punkt>& points, const PointFormat& format,
                                                 platform::NumberStyle style = {});

// The same as the text of a file, with header and trailer, and 0 for an empty whole number.
std::expected<QString, QString> PointFileText(platform::Database& job, const TSetup& setup,
                                              const std::vector<Punkt>& points, const PointFormat& format,
                                              platform::NumberStyle style = {});

// A geographic coordinate, packed as degrees, minutes and seconds (52.123456): in decimal degrees, or as 52°12'34.56.
enum class AngleText { DecimalDegrees, Dms };
QString FormatAngleText(AngleText kind, double packed, int decimals, platform::NumberStyle style = {});

// Three decimals and at most so many digits before the point, as instruments take them: higher ones are left out.
QString FormatFixedDecimals(int integerDigits, double value);

}  // namespace fieldor
