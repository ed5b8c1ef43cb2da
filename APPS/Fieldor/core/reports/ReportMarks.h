#pragma once
#include <QString>
#include <vector>

#include "PLATFORM/text/Format.h"

// "$", "|" and "-----" are marks in a line of a report (see Report). Those in numbers, codes and names of the user's
// are letters like any other.
namespace fieldor {

// For a text that is joined to a line, or is one.
QString AsData(QString text);
// A line whose marks are those of the format, not those among the values.
QString ReportFormat(QStringView format, std::vector<platform::FormatArg> values, platform::NumberStyle style = {});

// For the writer, which has followed the marks: the letters as the user wrote them.
QString AsWritten(QString data);

}  // namespace fieldor
