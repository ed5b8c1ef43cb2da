// The commands that concern the program and its windows, not the points.
#include "APPS/Pointra/window/MainWindow.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/GisCommons/application/HalvaneApplication.h"

namespace pointra {
namespace {

Commands::Command Toggle(bool Settings::*option) {
    return [option](TPnMain& main) {
        Settings options = main.Options();
        options.*option ^= true;
        main.SetOptions(options);
    };
}

void ZoomToPoint(TPnMain& main) {
    const gis::TGeoPoint point = main.CurrentPoint();
    if (!point.IsPlaced()) return;
    cad::CadZoomToPoint(Msg("msgPanToPoint", "Kliknij aby przesunąć widok do wybranego punktu"), point.X, point.Y,
                        point.HasZ() ? point.H : 0);
}

const Commands kCommands{
    {"MenuItemExit", &TPnMain::close},
    {"MenuItemSketch", &TPnMain::ToggleSketch},
    {"MenuItemStayOnTop", Toggle(&Settings::StayOnTop)},
    {"MenuItemCAD3D", Toggle(&Settings::CAD3D)},
    {"MenuItemZoomToPoint", ZoomToPoint},
    {"MenuItemHelp", [](TPnMain&) { gis::ShowHelpContents(); }},
    {"MenuItemUpdates", [](TPnMain&) { gis::CheckForUpdatesNow(); }},
    {"MenuItemAbout", [](TPnMain&) { gis::ShowAboutBox(); }},
};

}  // namespace
}  // namespace pointra
