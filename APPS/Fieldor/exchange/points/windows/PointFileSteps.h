#pragma once
#include <QString>
#include <optional>

#include "APPS/Fieldor/exchange/points/PointText.h"
#include "APPS/Fieldor/exchange/points/PointTextImport.h"
#include "PLATFORM/data/DataError.h"

namespace fieldor {

class Session;

// The scale of the map by whose sheets points are split. Nothing: the user cancelled.
std::optional<int> AskSheetScale(const QString& title);

// The user chooses points; they are written into the file, which is replaced only when the new one is complete.
void WritePointsBySpec(Session& session, const QString& file, const PointFormat& format, QChar decimalSeparator = u'.');
// And the file before that.
void SaveFormattedPointFile(Session& session, const PointFormat& format);

// Begins before anything is stored.
class PointImportReport {
public:
    explicit PointImportReport(Session& session);
    // How many points an import has stored, and what is to be known of single lines.
    void Tell(StoredPoints stored) const;

private:
    QString FormerNumbers() const;

    Session& fSession;
    std::int64_t fLastBefore = 0;
};

// What went wrong is told to the user and ends the command.
template <class T, class Error>
T OrTell(std::expected<T, Error> result) {
    if (!result) throw platform::DataError(result.error());
    if constexpr (!std::is_void_v<T>) return std::move(*result);
}

}  // namespace fieldor
