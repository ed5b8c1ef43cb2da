#include "APPS/Morvel/exports/windows/ExportWindows.h"

#include <QFormLayout>
#include <QGroupBox>

#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/exports/EwMapa.h"
#include "APPS/Morvel/exports/PointLists.h"
#include "APPS/Morvel/exports/Tango.h"
#include "PLATFORM/system/Prompts.h"

using platform::ModalResult, platform::Prompts;

namespace morvel {
namespace {

const Commands kCommands(Menu::Export, 30,
                         {
                             {"EksportEwMapa", "EWMAPA", [] { cad::ToolDialog::Kept<TEwMapa_ExportFrm>().Execute(); }},
                             {"EksportTango", "TANGO", [] { cad::ToolDialog::Kept<TTANGO_ExportFrm>().Execute(); }},
                         });

std::optional<QString> AskFile(const QString& title, const QString& filter, const QString& extension) {
    Prompts::FileQuestion question{.title = title, .filter = filter, .extension = extension};
    return Prompts::The().SaveFile(question);
}

std::function<void()> Saving(PointList list) {
    return [list] {
        const bool needsTables = list != PointList::OfDrawing;
        if (needsTables && !Morvel().Tables.First())
            return Prompts::The().Tell("Najpierw dołącz wykaz współrzędnych.", Prompts::Icon::Warning);
        if (const auto path = AskFile("Wykaz punktów", "Pliki tekstowe (*.txt);;Wszystkie pliki (*.*)", "txt"))
            SavePointList(list, *path);
    };
}

const Commands kPointLists(
    Menu::Export, 40,
    {
        {"WykazNieskartowanych", "Generuj wykaz punktów nieskartowanych...", Saving(PointList::Unmapped)},
        {"WykazZKodami", "Generuj wykaz punktów z kodami z mapy...", Saving(PointList::WithCodesOfMap)},
        {"WykazZMapy", "Współrzędne wszystkich elementów mapy...", Saving(PointList::OfDrawing)},
    });

}  // namespace

TEwMapa_ExportFrm::TEwMapa_ExportFrm() : ToolDialog("EwMapa_ExportFrm", "Eksport do EWMAPA") {
    ComboOperat->addItems(
        {"Operat ewidencyjny", "Operat przejściowy", "Operat bazowy", "Szkic polowy", "Inny dokument", "ZUD", "KERG"});
    ComboOperat->setCurrentText("KERG");
    auto* fields = new QFormLayout;
    fColumn->addLayout(fields);
    fields->addRow("Rodzaj operatu:", ComboOperat);
    fields->addRow("Numer operatu:", EditOperat);
    AddStartAndCancel("BtnOK", "OK");
    EditOperat->setFocus();
}

void TEwMapa_ExportFrm::Execute() {
    if (ShowModal() != ModalResult::Ok) return;
    if (const auto path = AskFile(windowTitle(), "Warstwy EwMapa (*.war);;Wszystkie pliki (*.*)", "war"))
        EwMapaExport(*path, EwMapaDocument(ComboOperat->currentIndex() + 1, EditOperat->text()));
}

TTANGO_ExportFrm::TTANGO_ExportFrm() : ToolDialog("TANGO_ExportFrm", "Eksport do TANGO") {
    EditCS->setEditable(true);
    EditCS->addItems({"2000_15", "2000_18", "2000_21", "2000_24", "1992", "1965_1", "1965_2", "1965_3", "1965_4"});
    auto* fields = new QFormLayout;
    fColumn->addLayout(fields);
    fields->addRow("Numer zgłoszenia:", EditOperat);
    fields->addRow("Układ współrzędnych:", EditCS);
    fields->addRow("Metoda pozyskania danych:", EditMPD);
    auto* versions = New<QGroupBox>("GroupBoxVersion", "Wersja formatu");
    AddRow({RadioButtonGIV, RadioButtonGI6}, new QVBoxLayout(versions));
    AddRow({versions});
    AddStartAndCancel("BtnOK", "OK");
    RadioButtonGIV->setChecked(true);
    EditOperat->setFocus();
}

void TTANGO_ExportFrm::OfferVersionsOfCatalogue() {
    const bool hasV = Morvel().Grid().HasColumn(kGeoInfoVColumn), has6 = Morvel().Grid().HasColumn(kGeoInfo6Column);
    RadioButtonGIV->setEnabled(hasV);
    RadioButtonGI6->setEnabled(has6 || !hasV);
    if (!hasV || !has6) (hasV ? RadioButtonGIV : RadioButtonGI6)->setChecked(true);
}

void TTANGO_ExportFrm::Execute() {
    OfferVersionsOfCatalogue();
    if (ShowModal() != ModalResult::Ok) return;
    if (const auto path = AskFile(windowTitle(), "Tango (*.tng)", "tng"))
        TANGOExport(*path, {EditOperat->text().trimmed(), EditCS->currentText(), EditMPD->text().trimmed(),
                            RadioButtonGI6->isChecked()});
}

}  // namespace morvel
