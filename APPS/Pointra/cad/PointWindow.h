#pragma once
#include <QString>
#include <optional>
#include <vector>

namespace misc {
class TNvGrid;
}

namespace pointra {

// All that the commands for the host follow.
struct CadOptions {
    int XYprec = 2, Zprec = 2, CadHeightDecimals = 2;
    bool CadIsAllowed = true, CAD3D = true;

    // What drawn elements get; without a value they take the host's active setting.
    std::optional<QString> Layer;
    std::optional<int> Color, TextJustification;
    std::optional<double> TextHeight, TextRotation;
    double CADdx = 0, CADdy = 0;  // of texts from their points: north, east

    enum class Numbering { Automatic, AskEach, None } Numbers = Numbering::Automatic;
    bool SkipZeroHeight = true, Overwrite = true, SkipDuplicateCoordinates = false, PlaceNumber = false;
    bool SkipZeroXY = true;

    QString BlocksFolder, CurrentBlockName;
};

// What those commands need of the main window.
class PointWindow {
public:
    virtual ~PointWindow() = default;
    virtual misc::TNvGrid& Grid() = 0;
    virtual CadOptions Options() const = 0;
    virtual void ShowStatus(const QString& text) = 0;
    virtual void ApplySelectionMode(const std::vector<int>& rows) = 0;
    virtual void SetTableModified() {}
    virtual void AppMinimize_() {}
    virtual void AppRestore() {}
};

}  // namespace pointra
