#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// GSI, the blocks and words of Leica and Wild.
namespace fieldor {

// "21.104+12345678": two digits that say what it is, four of information, the sign and 8 or 16 characters of data.
struct GsiWord {
    int index = 0;
    QString information, data;  // the data with its sign; numbers of points and codes without leading zeros

    // For lengths, which are integers in a unit that the information names: data / divisor is in metres.
    double Divisor() const;
};

// Takes the next word off `block`. The error is a damaged piece; what follows its blank is then read on.
std::expected<GsiWord, QString> SplitGsiWord(QStringView& block, bool gsi16);

// Total stations and recorders. Stations begin with the coordinates of the instrument or with a code: "OCUPAR" (88) and
// the number of the station, "RE" (77) before a reference.
FieldImport ParseLeicaGsiFile(platform::TextReader& file, const TSetup& setup);

// TCM 1100: no codes; the first sight of a station is its reference.
FieldImport ParseLeicaTcmFile(platform::TextReader& file, const TSetup& setup);

}  // namespace fieldor
