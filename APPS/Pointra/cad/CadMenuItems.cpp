#include "APPS/Pointra/cad/CadCommands.h"
#include "APPS/Pointra/core/Messages.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "APPS/Pointra/window/MenuCommands.h"
#include "COMMON/CAD/bridge/Settings.h"

using namespace Qt::StringLiterals;

namespace pointra {
namespace {

template <class T>
std::optional<T> If(bool enabled, const T& value) {
    return enabled ? std::optional(value) : std::nullopt;
}

class MainPointWindow : public PointWindow {
public:
    explicit MainPointWindow(TPnMain& main) : fMain(main) {}

    misc::TNvGrid& Grid() override { return fMain.StringGrid1; }
    void ShowStatus(const QString& text) override { fMain.SetStatus(text); }
    void ApplySelectionMode(const std::vector<int>& rows) override { fMain.ApplySelectionMode(rows); }
    void SetTableModified() override { fMain.SetTableModified(); }
    void AppMinimize_() override { fMain.AppMinimize_(); }
    void AppRestore() override { fMain.AppRestore(); }

    CadOptions Options() const override {
        using enum CadOptions::Numbering;
        const Settings& s = fMain.Options();
        return {
            .XYprec = s.XYprec,
            .Zprec = s.Zprec,
            .CadHeightDecimals = fMain.CadHeightDecimals(),
            .CadIsAllowed = fMain.CadIsAllowed(),
            .CAD3D = s.CAD3D,
            .Layer = If(s.CADSetLayerEnable, s.CADSetLayerValue),
            .Color = If(s.CADSetColorEnable, s.CADSetColorValue),
            .TextJustification = If(s.CADSetTextJustEnable, s.CADSetTextJustValue),
            .TextHeight = If(s.CADSetTextHeightEnable, s.CADSetTextHeightValue),
            .TextRotation = If(s.CADSetTextRotationEnable, s.CADSetTextRotationValue),
            .CADdx = s.CADdx,
            .CADdy = s.CADdy,
            .Numbers = fMain.IsChecked(u"MenuItemCADGetPtNoNr"_s)      ? None
                       : fMain.IsChecked(u"MenuItemCADGetPtNrQuery"_s) ? AskEach
                                                                       : Automatic,
            .SkipZeroHeight = fMain.IsChecked(u"MenuItemCADGetPtNoH0"_s),
            .Overwrite = fMain.IsChecked(u"MenuItemCADGetPtOverwrite"_s),
            .SkipDuplicateCoordinates = fMain.IsChecked(u"MenuItemSkipDuplicateCoordinates"_s),
            .PlaceNumber = fMain.IsChecked(u"MenuItemCADGetPtPlaceDesc"_s),
            .SkipZeroXY = fMain.IsChecked(u"MenuItemCADNoSendZeroXY"_s),
            .BlocksFolder = fMain.BlocksFolder,
            .CurrentBlockName = fMain.CurrentBlockName,
        };
    }

private:
    TPnMain& fMain;
};

// The window takes no other command while one waits for the host.
template <class... Arguments>
Commands::Command With(void (*command)(PointWindow&, Arguments...), Arguments... arguments) {
    return [=](TPnMain& main) {
        const QPointer<QWidget> focus = main.focusWidget();
        main.setEnabled(false);
        const auto enable = qScopeGuard([&] {
            main.setEnabled(true);
            if (focus) focus->setFocus();
        });
        MainPointWindow window(main);
        command(window, arguments...);
    };
}

Commands::Command Reads(ElmType kind) { return With<ElmType>(ReadPointsFromCad, kind); }
Commands::Command Sends(SendMode mode) { return With(SendPointsToCAD, mode); }
Commands::Command Chooses(cad::TCadPlatformCode code) {
    return [code](TPnMain&) { ChooseHost(code); };
}

void WarnOfMissingNumbers(TPnMain& main) {
    if (!main.IsChecked(u"MenuItemCADGetPtPlaceDesc"_s) || !main.IsChecked(u"MenuItemCADGetPtNoNr"_s)) return;
    Warn(Msg("msgPointIDunspecifiedWarning",
             "Uwaga! Numery punktów nie będą kreślone, dopóki nie określisz w jaki sposób mają być nadawane.") +
         u"\n%1: CAD->%2->%3"_s.arg(Msg("msgSee", "Zobacz"), main.Item(u"MenuItemGetCoordinatesSetup"_s).text(),
                                    main.Item(u"MenuItemGetCoordinatesSetupPointID"_s).text()));
}

const Commands kCommands{
    {"MenuItemHostUstn7", Chooses(cad::kCadUstn7)},
    {"MenuItemHostUstn8", Chooses(cad::kCadUstn8)},
    {"MenuItemHostAcad", Chooses(cad::kCadAcad)},
    {"MenuItemHostIcad", Chooses(cad::kCadIcad)},
    {"MenuItemHostTcad", Chooses(cad::kCadTcad)},
    {"MenuItemHostDcad", Chooses(cad::kCadDcad)},
    {"MenuItemHostCorel", Chooses(cad::kCadCorel)},
    {"MenuItemCadSetup", [](TPnMain&) { cad::ShowCadSettingsDialog(true); }},

    {"MenuItemCADGetSinglePoint", With(GetPointsFromCAD, true)},
    {"MenuItemCADGetPointGroup", With(GetPointsFromCAD, false)},
    {"MenuItemCADReadTexts", Reads(ElmType::Texts)},
    {"MenuItemCADReadLines", Reads(ElmType::Lines)},
    {"MenuItemCADReadSymbols", Reads(ElmType::Symbols)},
    {"MenuItemCADReadPoints", Reads(ElmType::Points)},
    {"MenuItemCADReadOrigins", Reads(ElmType::WithOrigin)},
    {"MenuItemCADReadVertices", Reads(ElmType::WithVertices)},
    {"MenuItemCADGetPtPlaceDesc", WarnOfMissingNumbers},

    {"MenuItemCADSendNumbers", Sends(SendMode::Numbers)},
    {"MenuItemCADSendHeights", Sends(SendMode::Heights)},
    {"MenuItemCADSendCodes", Sends(SendMode::Codes)},
    {"MenuItemCADSendPoints", Sends(SendMode::Points)},
    {"MenuItemCADSendSymbolsByCode", Sends(SendMode::SymbolsByCode)},
    {"MenuItemCADSendActiveSymbol", Sends(SendMode::ActiveSymbol)},
    {"MenuItemCADSendClicks", Sends(SendMode::Clicks)},
    {"MenuItemCADSendDiameters", Sends(SendMode::Diameters)},
    {"MenuItemCADSendRadii", Sends(SendMode::Radii)},
    {"SendPredefinedBlock", Sends(SendMode::BlockWithAttributes)},
    {"MenuItemSendClick", With(SendClick)},

    {"MenuItemSelectRectOnCadDrawing", With(SelectRectOnCadDrawing)},
    {"MenuItemSelectShapeOnCadDrawing", With(SelectShapeOnCadDrawing)},
    {"MenuItemSelectBySelectedCadElements", With(SelectBySelectedCadElements)},
    {"MenuItemFindClosestPointInTable", With(FindClosestPointInTable)},
    {"MenuItemClickAndDrawClosestHeight", With(ClickAndDrawClosestHeight)},
};

}  // namespace
}  // namespace pointra
