#pragma once
#include <QString>

// The codes that the texts of DXF entities hold among their letters.
namespace cad {

// "%%176" and "%%d" become the degree sign, "%%p" plus-minus, "%%c" a "0"; switches of the lettering are dropped.
QString ResolvePercentCodes(const QString& text);

// What an MTEXT shows, on one line: without fonts, colours and braces, paragraphs parted by a blank.
QString PlainMText(QStringView text);
QString QuoteMText(QString text);  // so that it is shown as it is

// An MTEXT has no field for the width of its letters: a code before them tells it.
QString WidthCodeOfMText(double factor);  // empty for letters of the usual width
double WidthFactorOfMText(QStringView text);

}  // namespace cad
