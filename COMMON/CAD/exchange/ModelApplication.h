#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "PLATFORM/system/Prompts.h"

// The connected host behind the interfaces of the model, in the model's axes: x east, y north.
//
// Its document reads the drawing at the first need and never again. What sets something in it does nothing, but for the
// viewport and the three imports; these throw std::runtime_error, with a text for the user, when they fail.
namespace cad {

enum TtdCadApplicationPurpose {
    capAutomatic,       // the model space is read alone
    capDocumentReading  // with the drawing's tables
};

// True when the host is connected; `App` may be set without that. A connection that this call opened lasts as long as
// `App`.
bool CreateCadModelApplication(Ref<ICadModelApplication>& App, TtdCadApplicationPurpose Purpose);

Ref<ICadModelLayers> CadReadLayers();  // or levels; null when none could be read

// What the running program does for the commands that it shares with others.
class ICadClientApplication {
public:
    virtual ~ICadClientApplication() = default;
    // Without `buttons` the box has only OK.
    virtual platform::Prompts::Answer MessageDlg(const QString& text, platform::Prompts::Icon icon,
                                                 std::optional<platform::Prompts::Buttons> buttons,
                                                 int helpContext) = 0;
    virtual void AppBringToFront(bool focus) = 0;
    virtual void AppSendToBack(bool focusToHost) = 0;
};

void SetCadClientApplication(Ref<ICadClientApplication> App);  // null when its window goes
Ref<ICadClientApplication> GetCadClientApplication();

}  // namespace cad
