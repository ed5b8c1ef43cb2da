#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

namespace cad {
namespace {

void Report(const char* text) { CadShowCommandPrompt({}, text); }

void WidenIfFlat(double& min, double& max) {
    constexpr double kMargin = 2;
    if (min != max) return;
    min -= kMargin;
    max += kMargin;
}

void ShowElement(const HostValue& element, bool zoom, bool highlight, bool select) {
    TCadPoint3D min, max;
    if (CadGetElementRange(element, min, max) != 1) return;
    WidenIfFlat(min.X, max.X);
    WidenIfFlat(min.Y, max.Y);
    if (zoom && CadZoomWindow(min.Y, min.X, max.Y, max.X) == 1) {
        Report("Wykonany zoom do obiektu.");
        PauseForHost(500);
    }
    if (highlight) CadHighlightElement(element);
    if (select) {
        CadClearSelection();
        CadAddToSelection(element);
    }
}

}  // namespace

void CadZoomToElement(const QString& link, bool zoom, bool highlight, bool select) {
    if (link.isEmpty()) return Report("Pusty link. Nie można określić zlinkowanego obiektu.");
    if (!misc::IsIntOrHexText(link)) return Report("Nieobsługiwany link. Nie można określić zlinkowanego obiektu.");
    const Connection connection;
    const HostValue element = CadGetElementByHandle(link);
    if (element.IsEmpty() || !Try([&] { ShowElement(element, zoom, highlight, select); }))
        Report("Obiekt nie istnieje. Link do obiektu nie będzie uwzglęniony podczas eksportu.");
}

void CadZoomToElementAndSelect(const QString& link) { CadZoomToElement(link, true, true, true); }

}  // namespace cad
