#pragma once
#include <QString>

namespace platform {

// Takes the next field off `rest`, by the rules of Tokenizer::NextToken. Nothing is copied.
QStringView TakeField(QStringView& rest, QStringView delimiters);

// Commas in numbers that stand between other delimiters become points. Cut at its commas, "12 512,12 734,34" would be a
// point at 512, 12 with the height 734.
QString WithDecimalPoints(QString line);

}  // namespace platform
