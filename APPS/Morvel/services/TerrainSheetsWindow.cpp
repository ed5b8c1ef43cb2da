#include "APPS/Morvel/services/TerrainSheetsWindow.h"

#include <QTreeWidget>

#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/services/DrawingSystem.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace morvel {

TTerrainSheetsFrm::TTerrainSheetsFrm(const std::vector<TNumerycznyModelTerenu>& sheets, QWidget* parent)
    : Form(parent), fList(new QTreeWidget) {
    setWindowTitle(u"Numeryczny Model Terenu"_s);
    fList->setObjectName(u"Sheets"_s);
    fList->setRootIsDecorated(false);
    fList->setHeaderLabels({u"Godło"_s, u"Aktualność"_s, u"Format"_s, u"Siatka"_s, u"Błąd średni"_s, u"Układ"_s,
                            u"Układ wysokości"_s, u"Cały arkusz"_s});
    fList->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    for (const TNumerycznyModelTerenu& sheet : sheets)
        new QTreeWidgetItem(
            fList, {sheet.Godlo, sheet.Aktualnosc.toString(Qt::ISODate), sheet.Format,
                    sheet.CharakterystykaPrzestrzenna, sheet.BladSredniWysokosci, sheet.UkladWspolrzednychPoziomych,
                    sheet.UkladWspolrzednychPionowych, sheet.CalyArkuszWypelnionyTrescia ? u"tak"_s : u"nie"_s});
    fList->setCurrentItem(fList->topLevelItem(0));
    connect(fList, &QTreeWidget::itemDoubleClicked, this, [this] { SetResult(ModalResult::Ok); });

    auto* column = new QVBoxLayout(this);
    column->addWidget(fList);
    AddButtons(*column, {{u"Pobierz..."_s, ModalResult::Ok}, {u"Anuluj"_s, ModalResult::Cancel}});
    resize(820, 260);
}

int TTerrainSheetsFrm::Chosen() const { return fList->currentIndex().row(); }

void ChooseTerrainSheet() {
    std::vector<TNumerycznyModelTerenu> sheets;
    if (TMrvGeoportal::NumerycznyModelTerenuInfo(sheets) != gis::kServiceOk) return;
    TTerrainSheetsFrm window(sheets, Morvel().Window().Widget());
    if (window.ShowModal() != ModalResult::Ok) return;
    TNumerycznyModelTerenu& sheet = sheets.at(window.Chosen());
    platform::Prompts::FileQuestion question{.title = u"Zapisz arkusz NMT"_s,
                                             .name = sheet.Url2FileName().section(u'\\', -1),
                                             .filter = u"Wszystkie pliki (*)"_s};
    const auto file = platform::Prompts::The().SaveFile(question);
    if (!file) return;
    // By way of the cache, so that the next drawing on this sheet needs no download.
    if (TMrvGeoportal::NumerycznyModelTerenuDownload(sheet) != 0 ||
        TMrvGeoportal::NumerycznyModelTerenuDownload(sheet, *file) != 0)
        WarnOfService(u"Pobieranie nie powiodło się."_s);
}

}  // namespace morvel
