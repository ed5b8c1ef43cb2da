#pragma once
#include <QString>
#include <functional>
#include <optional>

// Texts that are heights, as "123,45", are shifted, rounded or brought up to date.
namespace cad {

struct ElevationChange {
    std::optional<double> Shift;  // none: the height comes from the coordinate tables
    std::optional<std::pair<double, double>> Range;
    std::optional<int> Decimals;  // none: as many as the text has
};

struct Elevation {
    QString Text;  // with the separator that it had
    double Height = 0;
};

// None for a text that is no number with one to three decimals or lies outside the range, and where the tables have no
// height within 100 m of its own.
std::optional<Elevation> ChangedElevation(const QString& text, const ElevationChange& change,
                                          const std::function<std::optional<double>()>& heightInTables);

// As TMorvelService::TranslateSingleH.
using TranslateHeight = std::function<bool(double x, double y, double z, QString& text, double& newZ)>;

// For the texts that are selected in the host. With `moveToHeight` they go to their new heights; it is cleared in a
// model that has none. What is done when the user stops it stays. The undo step begins once the selection is read,
// which that may end, and is the caller's to end.
void ChangeSelectedElevations(const TranslateHeight& translate, bool needsPlace, bool& moveToHeight,
                              const std::function<void()>& beginUndoStep);

}  // namespace cad
