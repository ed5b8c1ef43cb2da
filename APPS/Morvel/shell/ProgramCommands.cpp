// The commands of the program itself, and those of GML.
#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/exchange/ExportWindow.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "APPS/Morvel/exchange/LabelUpdate.h"
#include "APPS/Morvel/exchange/ValidatorWindow.h"
#include "APPS/Morvel/shell/AttributeWindow.h"
#include "APPS/Morvel/shell/MainWindow.h"
#include "APPS/Morvel/shell/Pages.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace morvel {
namespace {

void ImportGmlCommand() {
    Prompts::FileQuestion question{.title = u"Import GML"_s, .filter = u"GML (*.gml *.xml)"_s};
    if (const auto path = Prompts::The().OpenFile(question)) ImportGml(*path);
}

void ExportGmlCommand() {
    if (!Morvel().Grid().HasColumn(u"GML_Target"_s))
        return Prompts::The().Tell(u"Aktualna konfiguracja nie obsługuje eksportu do GML."_s, Prompts::Icon::Warning);
    TMorvelFrm::The().ExportWindow().Execute();
}

void SaveConfiguration() {
    if (const auto saved = Morvel().Config.Save(); !saved)
        Prompts::The().Tell(u"Nie można zapisać konfiguracji: "_s + saved.error(), Prompts::Icon::Error);
}

void PickForAttributes() { TMorvelFrm::The().Attributes().Pick(); }

const Commands kImport(Menu::Import, 0, {{"ImportGml", "GML", ImportGmlCommand}});
const Commands kExport(Menu::Export, 0, {{"EksportGml", "GML", ExportGmlCommand}});
const Commands kValidation(Menu::File, 10, {{"Walidacja", "Walidacja GML...", [] { TXmlValidFrmMain::Shown(); }}});
const Commands kSettings(Menu::File, 20,
                         {{"Konfiguracja", "Wczytaj konfigurację...", [] { TMorvelFrm::The().ChooseConfiguration(); }},
                          {"ZapiszKonfiguracje", "Zapisz konfigurację", SaveConfiguration},
                          {"UstawieniaCad", "Ustawienia programu CAD...", [] { cad::ShowCadSettingsDialog(true); }}});
const Commands kExit(Menu::File, 1000, {{"Wyjscie", "Wyjście", [] { TMorvelFrm::The().close(); }}});
const Commands kLabels(Menu::Labels, 0, {{"AktualizacjaOpisow", "Aktualizacja opisów", UpdateAllLabels}});
const Commands kAttributes(Menu::Editing, 0, {{"Atrybuty", "Atrybuty elementu", PickForAttributes, "Ctrl+T"}});
const Commands kPrograms(Menu::Tools, 1000,
                         {{"Pointra", "Pointra", [] { StartSuiteProgram(u"Pointra"_s); }},
                          {"Fieldor", "Fieldor", [] { StartSuiteProgram(u"Fieldor"_s); }}});
const Commands kHelp(Menu::Help, 0,
                     {{"Pomoc", "Pomoc", gis::ShowHelpContents},
                      {"Aktualizacje", "Sprawdź aktualizacje...", gis::CheckForUpdatesNow},
                      {"OProgramie", "O programie...", gis::ShowAboutBox}});
const Commands kButtons(Menu::Toolbar, 0,
                        {{"SBImportGml", "Import GML", ImportGmlCommand},
                         {"SBEksportGml", "Eksport GML", ExportGmlCommand}});
const Commands kElementButtons(Menu::Toolbar, 10, {{"SBAtrybuty", "Atrybuty", PickForAttributes}});

}  // namespace
}  // namespace morvel
