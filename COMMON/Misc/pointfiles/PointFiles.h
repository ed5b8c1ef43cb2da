#pragma once
#include <QString>
#include <expected>
#include <functional>
#include <string_view>

namespace misc {

// How point files are read; the user may change it for the rest of the run.
struct TextImportSetup {
    bool automatic = true;                      // the layout is found, as PLATFORM/text/PointReader.h says
    QString columns = QStringLiteral("NXYHK");  // of the manual mode: number, X, Y, H, K code, P passed over
    QString separator = QStringLiteral(" ");
    bool joinSeparators = true;  // several in a row count as one
};
TextImportSetup& ImportTxtSetup();

constexpr double kEmptyCoordinate = 1e20;

struct BasePoint {
    QString number, code;
    double X = kEmptyCoordinate, Y = kEmptyCoordinate, H = kEmptyCoordinate;
};

// Gives each point of a file to `add`, in the file's order. Lines before the first point are its heading; after it,
// a line that is no point is an error that names it, and then no point is given at all.
std::expected<void, QString> ImportPointBase(const QString& path, const std::function<void(const BasePoint&)>& add);

// The same for files of any length, without a copy of each point: `add` sees the points while they are read, and takes
// them back when an error follows. Shows its progress; throws Progress::Stopped.
struct PointRecord {
    std::string_view number, code;  // UTF-8, good during the call
    double X = kEmptyCoordinate, Y = kEmptyCoordinate, H = kEmptyCoordinate;
    int decimals = 0;  // of X and Y in a text
};
using AddPointRecord = std::function<void(const PointRecord&)>;
std::expected<void, QString> ReadPointFile(const QString& path, const AddPointRecord& add);
// The bytes of a text file. Errors begin with `source`.
std::expected<void, QString> ReadPointText(const QByteArray& bytes, const QString& source, const TextImportSetup& setup,
                                           const AddPointRecord& add);
bool IsGeographicFile(const QString& path);  // GPX or GeoJSON: X is the latitude, Y the longitude

// The filter of a file dialog for such files.
QString GetPointBaseFilter();

}  // namespace misc
