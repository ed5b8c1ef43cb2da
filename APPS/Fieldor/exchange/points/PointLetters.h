#pragma once
#include <QDate>
#include <QString>
#include <expected>
#include <span>

// What the fields of a point line hold is told by one letter each: "nxyhk".
namespace fieldor {

struct PointLetter {
    enum class Value { Text, Coordinate, Height, Integer, Date, SpdWords, IsdWords, DecimalDegrees, Dms };
    char16_t letter;
    const char* column;  // of the table POINTS
    Value value;
    const char* heading;            // in printed lists, 13 characters
    const char* caption = nullptr;  // for the user who looks for a letter; without one it isn't offered

    bool IsPosition() const { return (column[0] == 'X' || column[0] == 'Y') && column[1] == 0; }
};

std::span<const PointLetter> PointLetters();
const PointLetter* FindPointLetter(QChar letter);  // nullptr: there is no such letter

inline const QString kReadableLetters = QStringLiteral("*2cdhkmnopqrstuwxyz");  // "*": a field that is passed over

// The error names the first letter that can't be used. Nothing is read by no letter at all.
std::expected<void, QString> CheckReadable(QStringView columns);
std::expected<void, QString> CheckWritable(QStringView columns);

bool HoldsPosition(QStringView columns);  // X or Y, in any form

// Dates as the system writes them in short, always with four digits for the year. Where that has blanks, which would
// make several fields of it: 2024-05-31, which is read everywhere.
QString ShortDate(QDate date);
QDate ReadShortDate(const QString& text);  // invalid: it is none

}  // namespace fieldor
