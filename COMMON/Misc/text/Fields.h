#pragma once
#include <QStringList>

namespace misc {

// What separates the fields of a line: always control characters and "|"; a pair of double quotes protects them and is
// dropped. Options add up.
enum SplitOption {
    KeepBlanks = 1,        // blanks belong to fields
    LettersSeparate = 2,   // and so do all characters above "|", Polish letters included
    CountEmptyFields = 4,  // else a run of separators is one
    QuotesDontProtect = 8,
};

// At most `maxIndex` + 1 fields; the rest of the line is ignored then. An empty field at the end never counts.
QStringList SplitFields(QStringView line, int options, int maxIndex = 1000);

QString GetField(QStringView line, int options, int index);  // counted from 1; empty when there are fewer
int CountFields(QStringView line, int options);

}  // namespace misc
