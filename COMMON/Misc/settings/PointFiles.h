#pragma once
#include <QString>
#include <expected>
#include <functional>

namespace misc {

// How point files are read; the user may change it for the rest of the run.
struct TextImportSetup {
    bool automatic = true;                      // number, X, Y, height if there is one, code; the separator is found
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

// The filter of a file dialog for such files.
QString GetPointBaseFilter();

}  // namespace misc
