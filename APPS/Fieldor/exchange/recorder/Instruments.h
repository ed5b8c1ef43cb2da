#pragma once
#include <span>

#include "PLATFORM/system/SerialLink.h"

namespace fieldor {

// An instrument, recorder or field program with which data are exchanged. Its routines are named.
struct InstrumentRecord {
    const char* Name;
    const char* Line;               // as set in the instrument: "9600 8N1 XON/XOFF"
    const char* ReceiveRoutine;     // serial/Transfer.h; empty: only files from disk
    const char* Parser;             // Parsers.h
    const char* ColumnSpec = "";    // of its coordinate files (PointLetters.h); empty: a parser reads them
    const char* UploadWriter = "";  // upload/Uploads.h; empty: it takes no points
    const char* SecondParser = "";  // of coordinate files, where another one than `Parser`

    platform::SerialSettings Settings() const;
};

// Their order is fixed: the options keep the place of the chosen one.
std::span<const InstrumentRecord> Instruments();

}  // namespace fieldor
