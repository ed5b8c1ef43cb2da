#pragma once
#include <QString>
#include <stdexcept>

struct sqlite3;

namespace platform {

// Why data could not be read or stored: `what()` is a sentence for the user (Polish, UTF-8) that names the file.
class DataError : public std::runtime_error {
public:
    enum class Reason {
        Other,
        Full,
        ReadOnly,
        Damaged,
        Locked,
        Missing,
        FormerFormat,
        NotData,
        NewerFormat,
        Duplicate
    };

    explicit DataError(const QString& sentence, Reason reason = Reason::Other)
        : std::runtime_error(sentence.toStdString()), fReason(reason) {}
    explicit DataError(const std::string& sentence) : std::runtime_error(sentence), fReason(Reason::Other) {}
    // What the last call on `db` ran into. Its file is named unless it could not even be opened.
    static DataError Last(sqlite3* db, const QString& unopened = {});
    static DataError OnlyRead();  // somebody wants to change what was opened to be read
    Reason Why() const { return fReason; }

private:
    Reason fReason;
};

}  // namespace platform
