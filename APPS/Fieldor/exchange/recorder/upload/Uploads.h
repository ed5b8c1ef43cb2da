#pragma once
#include <functional>

#include "APPS/Fieldor/exchange/recorder/serial/Sending.h"
#include "APPS/Fieldor/exchange/recorder/upload/PointWriters.h"

// Points to an instrument: what is asked, what is written, and how it is sent.
namespace fieldor {

struct UploadQuestion {
    QStringView title = {}, prompt = {};            // without a prompt nothing is asked
    std::optional<std::pair<int, int>> range = {};  // the answer is a number in it; nothing: any text
};

struct UploadFormat {
    QByteArrayView name;                     // in the table of instruments
    QString (*write)(const Upload& upload);  // nullptr: the user picks a file that is sent as it is
    SendRoutine send;                        // nullptr: the user names a file, which he carries over himself
    UploadQuestion question = {};
};
const UploadFormat* FindUploadFormat(QByteArrayView name);  // nullptr: nobody knows that name

// "~export.out" in the folder of the job, or among the temporary files when that is only read; it stays there after it
// was sent.
QString UploadFileOf(Session& session);

// Asks what the format needs and writes the file, which is returned. Nothing: the user has cancelled. Throws DataError.
std::optional<QString> WriteUploadFile(Session& session, const UploadFormat& format, std::span<const Punkt> points);

// Writes the file and warns of the points that did not fit its format, which are returned. Throws DataError.
Misfits WriteInstrumentFile(Session& session, const QString& file, const std::function<QString(const Upload&)>& write,
                            std::span<const Punkt> points, const QString& answer = {});

// One warning for all of them; none when there are none.
void TellMisfits(TMesg& mesg, const Misfits& misfits);

}  // namespace fieldor
