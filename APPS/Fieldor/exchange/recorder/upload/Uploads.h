#pragma once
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

// "~export.out" in the folder of the job; it stays there after it was sent.
QString UploadFileOf(Session& session);

// Asks what the format needs and writes the file, which is returned. Nothing: the user has cancelled. Throws DataError.
std::optional<QString> WriteUploadFile(Session& session, const UploadFormat& format, std::span<const Punkt> points);

// Warns of points that a format could not hold.
void TellLeftOut(TMesg& mesg, const QStringList& numbers);

}  // namespace fieldor
