#pragma once
#include <expected>

#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

namespace fieldor {

// "21.104+12345678": two digits that say what it is, four of information, the sign and 8 or 16 characters of data.
struct GsiWord {
    int index = 0;
    QStringView information, data;  // the data with its sign

    QString Name() const;                                   // of a point or a code: without sign and leading zeros
    std::optional<double> Length(FieldImport& book) const;  // in metres, from the unit that the information names
};

// Takes the next word off `block`. The error is a damaged piece; what follows its blank is then read on.
std::expected<GsiWord, QStringView> SplitGsiWord(QStringView& block, bool gsi16);

// The words of a line. False, with a remark: some of them are damaged.
bool EachGsiWord(QStringView block, FieldImport& book, const std::function<void(const GsiWord&)>& take);

}  // namespace fieldor
