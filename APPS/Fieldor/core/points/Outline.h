#pragma once
#include <QStringList>

// The boundary of a plot as it is typed and stored: point numbers between commas or blanks.
namespace fieldor {

// Reads "1,2 5,-8": 1, 2 and 5 to 8. A range steps towards its end and keeps the letters before its digits: P10,-P13.
// Returns what is wrong, as a word for the user; `numbers` then holds what came before it.
QString ReadPointList(const QString& list, QStringList& numbers);

}  // namespace fieldor
