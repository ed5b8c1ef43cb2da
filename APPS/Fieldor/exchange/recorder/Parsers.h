#pragma once
#include <QFileDevice>

#include "APPS/Fieldor/exchange/recorder/FieldImport.h"
#include "APPS/Fieldor/exchange/recorder/Instruments.h"
#include "PLATFORM/data/DataError.h"

namespace fieldor {

Parser FindParser(QByteArrayView name);  // nullptr: nobody knows that name

enum class DataKind { Observations, Coordinates };

// Reads a file of the instrument into the open job and tells what it held. Throws DataError when it can't be read. The
// first instrument is an unknown one: its file is only renamed, as the user wishes.
void ReadInstrumentFile(Session& session, const InstrumentRecord& instrument, DataKind kind, const QString& file);

QByteArray ReadWholeFile(const QString& path);           // throws DataError
platform::DataError FileError(const QFileDevice& file);  // its name and the system's word

}  // namespace fieldor
