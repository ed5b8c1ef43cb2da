// The controls and menus of the frame generator.
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QHeaderView>
#include <QLabel>
#include <QMenu>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>
#include <QToolButton>

#include "APPS/Morvel/frames/windows/FrameGeneratorWindow.h"
#include "APPS/Morvel/strokes/tools/Symbols.h"
#include "COMMON/Misc/controls/NvGrid.h"
#include "COMMON/Misc/controls/ValEdit.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/ui/Commands.h"

using namespace platform;
using misc::TNvGrid, misc::TValEdit;

namespace morvel {
namespace {

constexpr int kNumberWidth = 90, kNameWidth = 220;

QPushButton* Button(const char* name, const QString& caption, std::function<void()> command) {
    auto* button = new QPushButton(caption);
    button->setObjectName(name);
    OnClick(button, std::move(command));
    return button;
}

QCheckBox* CheckBox(const QString& name, const QString& caption, bool on) {
    auto* box = new QCheckBox(caption);
    box->setObjectName(name);
    box->setChecked(on);
    return box;
}

QHBoxLayout* RowOfButtons(std::initializer_list<QPushButton*> buttons) {
    auto* row = new QHBoxLayout;
    row->addStretch();
    for (QPushButton* button : buttons) row->addWidget(button);
    return row;
}

}  // namespace

TGeRaMainFrm::TGeRaMainFrm() : GeRaTemplatesFolder(ProgramFolder() + "/Cfg/Ramki") {
    setObjectName("GeRaMainFrm");
    auto* pages = Named("PageControl", new QTabWidget);
    pages->addTab(MakeSheetsPage(), "Lista arkuszy");
    pages->addTab(MakeTextsPage(), "Napisy");
    NvGridLines = MakeGrid("NvGridLines",
                           {"f1  rx1 [mm]", "f1  ry1 [mm]", "f1  rx2 [mm]", "f1  ry2 [mm]", "s   lWarstwa",
                            "s   lGrubość", "s   lKolor", "s   lStyl"},
                           {});
    pages->addTab(NvGridLines, "Linie");
    pages->addTab(MakeExtrasPage(), "Elementy dodatkowe");
    pages->addTab(MakeReferencesPage(), "Pliki odn.");
    pages->addTab(MakeOptionsPage(), "Opcje");
    pages->addTab(MakeConstantsPage(), "Stałe tekstowe");

    auto* close = Named("BtnClose", new QPushButton("&Zamknij"));
    SetResultOf(close, ModalResult::Cancel);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(pages);
    auto* buttons = RowOfButtons({Button("BitBtn1", "Start", [this] { BitBtn1Click(); }), close});
    buttons->insertWidget(0, fDone = Named("LabelDone", new QLabel));
    layout->addLayout(buttons);
    MakeMenus();
    resize(1250, 560);

    Setactivefilepath({});
    LoadDefaultConstants();
    OnCloseQuery = [this] { return !IsBusy() && SaveProject(); };
    MLG->setFocus();
}

void TGeRaMainFrm::MakeMenus() {
    const auto add = [this](const QString& caption, const MenuRows& rows) {
        QMenu& menu = AddMenu(caption);
        for (const auto& [item, command] : rows) AddItem(menu, {}, item, {}, command);
    };
    add("Plik", {{"Nowy...", [this] { NewProject(); }},
                 {"Otwórz...", [this] { OpenProject(); }},
                 {"Zapisz", [this] { Save(); }},
                 {"Zapisz jako...", [this] { SaveAs(); }},
                 {"Wczytaj szablon...", [this] { Wczytajszablon1Click(); }}});
    AddItem(
        *Menus().last(), {}, "Koniec", {}, [this] { Close(); }, platform::RunAnyway);
    add("Dodaj arkusz",
        {{"Dodaj sekcję przez kliknięcie punktu", [this] { AddSheetAtPoint(); }},
         {"Dodaj kilka sekcji przez kliknięcie obszaru", [this] { AddSheetsInArea(); }},
         {"Dodaj arkusz jednostkowy o standardowych wymiarach przez kliknięcie punktu", [this] { PickCorner(true); }},
         {"Dodaj arkusz jednostkowy przez kliknięcie obszaru", [this] { PickArea(true, true); }},
         {"Dodaj arkusz jednostkowy przez kliknięcie obszaru (ustalona wysokość)", [this] { PickArea(true, false); }}});
    add("Narzędzia", {{"Kreśl współrzędne punktu siatki", [this] { InHost(LabelGridCrossCoordinates); }}});

    QAction* onTop = AddMenu("Widok").addAction("Zawsze na wierzchu");
    onTop->setCheckable(true);
    onTop->setChecked(true);
    connect(onTop, &QAction::toggled, this, &TGeRaMainFrm::SetStayOnTop);
}

TNvGrid* TGeRaMainFrm::MakeGrid(const QString& name, const QStringList& header, const MenuRows& commands) {
    auto* grid = Named(name, new TNvGrid);
    grid->SetNaglowek(header);
    grid->SetFixedColumn(false);
    grid->RowCountChanging = true;
    fHeaders.append({grid, header});
    for (int column = 0; column < header.size(); ++column)
        grid->SetColWidth(column, std::max(70, fontMetrics().horizontalAdvance(header[column].sliced(5)) + 16));

    auto* menu = new QMenu(grid);
    AddItem(*menu, name + "InsRow", "Wstaw wiersz", "Ctrl+W", [grid] { grid->InsRow(); });
    AddItem(*menu, name + "DelRow", "Kasuj wiersz", "Ctrl+K", [grid] { grid->DelRow(); });
    for (const auto& [caption, command] : commands) AddItem(*menu, {}, caption, {}, command);
    AddItem(*menu, name + "Import", "Import CSV", {}, [this, grid] {
        Lowered([grid] { grid->ImportDlg(); });
        GiveGridsTheirHeaders();
    });
    AddItem(*menu, name + "Export", "Eksport CSV", {},
            [this, grid] { Lowered([grid] { grid->ExportDlg(true, true); }); });
    for (QAction* item : menu->actions()) item->setShortcutContext(Qt::WidgetWithChildrenShortcut);
    grid->addActions(menu->actions());
    grid->setContextMenuPolicy(Qt::ActionsContextMenu);
    return grid;
}

QLayout* TGeRaMainFrm::WithBrowseButton(QLineEdit* edit, std::function<void()> browse) {
    auto* button = Named(edit->objectName() + "Browse", new QToolButton);
    button->setText("...");
    OnClick(button, [this, browse] { Lowered(browse); });
    auto* row = new QHBoxLayout;
    row->addWidget(edit);
    row->addWidget(button);
    return row;
}

QWidget* TGeRaMainFrm::MakeSheetsPage() {
    MLG = MakeGrid("MLG",
                   {"s   rL.p.", "s   lNr sekcji lub \"nazwa\"", "X2  rX dolny obszaru", "Y2  rY lewy obszaru",
                    "f0  rWysokość", "f0  rSzerokość", "f0  rLewy odstęp", "f0  rPrawy odstęp", "f0  rDolny odstęp",
                    "f0  rGórny odstęp", "f0  rSkala 1:", "s   lPlik", "s   lStałe tekstowe"},
                   {{"Ustaw XY przez kliknięcie na mapie", [this] { PickCorner(false); }},
                    {"Ustaw obszar przez kliknięcie na mapie", [this] { PickArea(false, false); }}});
    MLG->SetFixedColumn(true);
    MLG->SetRowIndexDisplay(true);
    MLG->SetColWidth(0, 36);

    ComboBoxScale = Named("ComboBoxScale", new QComboBox);
    ComboBoxScale->setEditable(true);
    ComboBoxScale->setCompleter(nullptr);  // a typed 200 would become 2000
    ComboBoxScale->addItems({"500", "1000", "2000", "5000", "10000"});
    ComboBoxScale->setCurrentText("1000");
    auto* scale = new QHBoxLayout;
    scale->addWidget(new QLabel("1:"));
    scale->addWidget(ComboBoxScale);
    scale->addStretch();

    EditWorkFolder = Named("EditWorkFolder", new QLineEdit);
    auto* form = new QFormLayout;
    form->addRow("Folder roboczy:", WithBrowseButton(EditWorkFolder, [this] { BrowseWorkFolder(); }));
    form->addRow("Domyślna skala mapy: ", scale);
    auto* below = new QHBoxLayout;
    below->addLayout(form, 1);
    below->addWidget(MakeFilesBox(), 1);

    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->addWidget(MLG, 1);
    layout->addLayout(below);
    return page;
}

QWidget* TGeRaMainFrm::MakeFilesBox() {
    RadioButtonActiveFile = Named("RadioButtonActiveFile", new QRadioButton("Kreśl na bieżącym rysunku"));
    RadioButtonMultiFiles =
        Named("RadioButtonMultiFiles", new QRadioButton("Twórz nowe pliki, osobno dla każdego arkusza"));
    EditSeedFile = Named("EditSeedFile", new QLineEdit);
    auto* seed = new QWidget;
    auto* seedForm = new QFormLayout(seed);
    seedForm->setContentsMargins({});
    seedForm->addRow("Plik prototypowy:", WithBrowseButton(EditSeedFile, [this] { BrowseSeed(); }));
    seed->setEnabled(false);
    connect(RadioButtonMultiFiles, &QRadioButton::toggled, seed, &QWidget::setEnabled);

    auto* box = new QGroupBox("Obsługa wielu plików");
    auto* layout = new QVBoxLayout(box);
    layout->addWidget(RadioButtonActiveFile);
    layout->addWidget(RadioButtonMultiFiles);
    layout->addWidget(seed);
    RadioButtonActiveFile->setChecked(true);
    return box;
}

QWidget* TGeRaMainFrm::MakeTextsPage() {
    NvGridFixTxt =
        MakeGrid("NvGridFixTxt",
                 {"s   lTekst", "f1  rx [mm]", "f1  ry [mm]", "s   cWzględem", "f1  rWys. [mm]", "f1  rSzer. [mm]",
                  "s   cWyrównanie", "f4  rObrót", "s   lWarstwa", "s   lGrubość", "s   lKolor", "s   lCzcionka"},
                 {{"Dodaj tekst przez wskazanie", [this] { AddPickedText(); }},
                  {"Ustaw XY na podstawie dwóch kliknięć na mapie", [this] { PickTextOffset(); }}});
    NvGridFixTxt->SetColWidth(frames::TextColumn::Text, 260);
    return NvGridFixTxt;
}

QWidget* TGeRaMainFrm::MakeReferencesPage() {
    NvGridDwgIns = MakeGrid("NvGridDwgIns",
                            {"s   lPlik", "s   rSkala", "s   rX przesunięcie", "s   rY przesunięcie",
                             "s   cPrzytnij (T/N)", "s   cPołącz (T/N)"},
                            {{"Dodaj pliki...", [this] { AddReferenceFiles(); }},
                             {"Dodaj bieżący rysunek", [this] { AddCurrentDrawing(); }},
                             {"Zamień na ścieżki względne", [this] { MoveReferencesTo({}); }},
                             {"Zamień na ścieżki bezwzględne", [this] { MoveReferencesTo(EditWorkFolder->text()); }}});
    NvGridDwgIns->SetColWidth(frames::ReferenceColumn::File, 480);
    return NvGridDwgIns;
}

// `editNames` has "%1" in the place of "Layer", "Weight", "Color" and "Style".
QGroupBox* TGeRaMainFrm::MakePenBox(PenControls& pen, const QString& title, const QString& part,
                                    const QString& editNames, bool on) {
    constexpr std::pair<const char*, const char*> kEdits[] = {
        {"Layer", "Warstwa:"}, {"Weight", "Grubość:"}, {"Color", "Kolor:"}, {"Style", "Styl:"}};
    auto* box = new QGroupBox(title);
    auto* form = new QFormLayout(box);
    form->addRow(pen.draw = CheckBox("CheckBox" + part, "Kreśl", on));
    for (std::size_t i = 0; i < pen.edits.size(); ++i) {
        pen.edits[i] = Named(editNames.arg(kEdits[i].first), new QLineEdit(i == 0 ? "" : "0"));
        pen.edits[i]->setMaximumWidth(kNameWidth);
        form->addRow(kEdits[i].second, pen.edits[i]);
    }
    return box;
}

TValEdit* TGeRaMainFrm::AddMillimetres(QFormLayout& form, const QString& label, const QString& name, int value) {
    auto* edit = Named(name, new TValEdit);
    edit->SetPrecision(0);
    edit->SetValue(value);
    edit->setMaximumWidth(kNumberWidth);
    form.addRow(label, edit);
    return edit;
}

QWidget* TGeRaMainFrm::MakeExtrasPage() {
    QGroupBox* sketch = MakePenBox(fSketch, "Szkic układu sekcji", "SzUS", "EditSzUS%1", true);
    auto& form = *static_cast<QFormLayout*>(sketch->layout());
    form.addRow(new QLabel("Położenie względem lewego dolnego rogu obszaru mapy:"));
    ValEditXSzUS = AddMillimetres(form, "x [mm]:", "ValEditXSzUS", -20);
    ValEditYSzUS = AddMillimetres(form, "y [mm]:", "ValEditYSzUS", 400);

    auto* page = new QWidget;
    auto* layout = new QGridLayout(page);
    layout->addWidget(sketch, 0, 0);
    layout->addWidget(MakePenBox(fGrid, "Siatka krzyży", "PlaceGrid", "Edit%1Grid", false), 0, 1);
    layout->addWidget(MakePenBox(fMapRect, "Ramka obszaru mapy", "MapRect", "Edit%1MapRect", true), 1, 0);
    layout->addWidget(MakePenBox(fSheetRect, "Ramka arkusza", "SheetRect", "Edit%1SheetRect", true), 1, 1);
    for (const int column : {0, 1}) layout->setColumnStretch(column, 1);
    layout->setRowStretch(2, 1);
    return page;
}

QWidget* TGeRaMainFrm::MakeOptionsPage() {
    auto* area = new QGroupBox("Obszar mapy [mm]");
    auto& size = *new QFormLayout(area);
    ValEditWAH = AddMillimetres(size, "Wysokość:", "ValEditWAH", 500);
    ValEditWAW = AddMillimetres(size, "Szerokość:", "ValEditWAW", 800);

    auto* margins = new QGroupBox("Odstępy między obszarem mapy a brzegiem arkusza [mm]");
    auto* around = new QGridLayout(margins);
    const auto margin = [&](int row, int column, const QString& label, const QString& name, int value) {
        auto* form = new QFormLayout;
        form->setHorizontalSpacing(6);
        form->setFormAlignment(Qt::AlignCenter);
        around->addLayout(form, row, column, Qt::AlignCenter);
        return AddMillimetres(*form, label, name, value);
    };
    ValEditXTOfs = margin(0, 1, "Górny:", "ValEditXTOfs", 29);
    ValEditYLOfs = margin(1, 0, "Lewy:", "ValEditYLOfs", 20);
    ValEditYROfs = margin(1, 2, "Prawy:", "ValEditYROfs", 21);
    ValEditXBOfs = margin(2, 1, "Dolny:", "ValEditXBOfs", 65);
    auto* map = new QLabel("Obszar mapy");
    map->setFrameShape(QFrame::Box);
    map->setAlignment(Qt::AlignCenter);
    map->setMinimumSize(240, 150);
    around->addWidget(map, 1, 1);

    auto* advanced = new QGroupBox("Zaawansowane");
    auto* switches = new QVBoxLayout(advanced);
    switches->addWidget(CheckBoxDraw = CheckBox("CheckBoxDraw", "Kreśl", true));
    switches->addWidget(CheckBoxAttachRef = CheckBox("CheckBoxAttachRef", "Podłączaj pliki odniesienia", true));
    switches->addWidget(CheckBoxCeateNewFiles = CheckBox("CheckBoxCeateNewFiles", "Twórz nowe pliki", true));

    auto* page = new QWidget;
    auto* layout = new QGridLayout(page);
    layout->addWidget(new QLabel("Poniższe ustawienia są domyślne dla nowych map, dodawanych do listy."), 0, 0, 1, 2);
    layout->addWidget(area, 1, 0);
    layout->addWidget(margins, 1, 1);
    layout->addWidget(advanced, 2, 0, 1, 2);
    layout->setRowStretch(3, 1);
    return page;
}

QWidget* TGeRaMainFrm::MakeConstantsPage() {
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->addWidget(MemoTxtConst = Named("MemoTxtConst", new QPlainTextEdit));
    layout->addLayout(
        RowOfButtons({Button("BtnSaveConstants", "Zapisz jako domyślne", [this] { SaveDefaultConstants(); }),
                      Button("BtnLoadConstants", "Wczytaj domyślne", [this] { LoadDefaultConstants(); })}));
    return page;
}

}  // namespace morvel
