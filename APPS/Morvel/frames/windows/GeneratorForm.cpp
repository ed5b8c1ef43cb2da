#include "APPS/Morvel/frames/windows/GeneratorForm.h"

#include <QScopeGuard>
#include <QWindow>

#include "APPS/Morvel/base/HostCommand.h"
#include "COMMON/Misc/settings/windows/FormTranslation.h"

namespace morvel {

GeneratorForm::GeneratorForm() { setWindowFlag(Qt::WindowStaysOnTopHint); }

void GeneratorForm::SetStayOnTop(bool on) {
    fStaysOnTop = on;
    EnterBand(on);
}

// By the native window: the widget's own flag hides the window for a moment, which would end its modal display.
void GeneratorForm::EnterBand(bool topmost) {
    if (QWindow* window = windowHandle()) window->setFlag(Qt::WindowStaysOnTopHint, topmost);
}

void GeneratorForm::Lowered(const std::function<void()>& work) {
    EnterBand(false);
    const auto back = qScopeGuard([this] { EnterBand(fStaysOnTop); });
    work();
}

void GeneratorForm::InHost(const std::function<void()>& work) {
    QList<QObject*> controls;
    for (QWidget* control : findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        if (!control->isWindow() && control->isEnabled()) controls << control;
    misc::SetControlsEnabled(controls, false);
    fIsBusy = true;
    const auto back = qScopeGuard([&] {
        fIsBusy = false;
        misc::SetControlsEnabled(controls, true);
        raise();
        activateWindow();
    });
    Lowered([&] {
        const HostCommand command(windowTitle(), HostCommand::kPaletteStays);
        RequireModel();
        work();
    });
}

}  // namespace morvel
