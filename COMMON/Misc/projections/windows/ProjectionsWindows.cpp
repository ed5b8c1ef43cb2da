#include "COMMON/Misc/projections/windows/ProjectionsWindows.h"

#include "COMMON/Misc/projections/Countries.h"
#include "COMMON/Misc/projections/windows/CountriesWindow.h"
#include "COMMON/Misc/projections/windows/ProjectionListWindow.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Help.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace misc {

bool ShowProjectionsWindow(bool EnabledOnly) {
    TProjectionsManager& manager = TProjectionsManager::The();
    if (!manager.CheckProjectionFiles(true) || !manager.PersonalizeProjections(false)) return false;
    TProjectionsFrm window(EnabledOnly ? u"#"_s : QString());
    window.ShowModal();
    return window.Changed;
}

bool EditProjections() { return ShowProjectionsWindow(false); }

bool SelectProjectionsByCountry() {
    TProjectionsManager& manager = TProjectionsManager::The();
    if (!manager.CheckProjectionFiles(true) || !manager.HasCountries()) return false;
    TCountriesListFrm window(manager.CreateCountriesList());
    if (window.ShowModal() != platform::ModalResult::Ok || !manager.PersonalizeProjections(false)) return false;

    const QString question =
        GetTranslatedMessage(u"CountriesMsg1"_s, u"Czy chcesz pozostawić zaznaczone wcześniej układy?"_s);
    if (manager.HasEnabledProjections() && !Prompts::The().AskYesNo(question)) manager.DisableAll();
    for (const QString& country : window.SelectedCountries()) manager.EnableProjectionsByCountry(country, true);
    return true;
}

void EnsureProjectionsSelected(const QString& message, int helpContext) {
    TProjectionsManager& manager = TProjectionsManager::The();
    if (manager.HasPersonalizedProjections() || !manager.PersonalizeProjections(true)) return;
    if (!CountryForLanguage(InterfaceLanguage()).isEmpty()) return;
    if (!message.isEmpty()) {
        const platform::Help::Offer help(helpContext);
        Prompts::The().Tell(message);
    }
    manager.DisableAll();
    const bool selected = SelectProjectionsByCountry();
    selected ? manager.WriteDatabase() : manager.ReadDatabase();
    ShowProjectionsWindow(selected);
}

}  // namespace misc
