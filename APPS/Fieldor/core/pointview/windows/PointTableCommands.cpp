// The menus and the tool bar of the window of points.
#include "APPS/Fieldor/core/pointview/windows/PointTableCommands.h"

#include <QLabel>
#include <algorithm>

#include "APPS/Fieldor/core/pointview/PointEdits.h"
#include "APPS/Fieldor/core/pointview/windows/PointFilterBar.h"
#include "APPS/Fieldor/core/pointview/windows/PointTableWindow.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/SketchCalls.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

using platform::SpeedButton;

bool HasSketch() { return bool(KnownSketchEditor::Now()); }

// All but the edits of PointEdits() and kNumberEdits.
const PointCommand kCommands[] = {
    {"Raport1", "&Raport", "Ctrl+R", PrintGrid},
    {"Szkic1", "&Szkic", "Ctrl+S", DrawSketch, HasSketch},
    {"Wyczy1", "&Wyczyść", "Ctrl+W", ClearPoints},
    {"Import1", "Import", "", ImportPoints},
    {"Eksport1", "&Eksport", "", ExportView},
    {"Znajdwolnynumer1", "&Znajdż wolny numer", "", ListFreeNumbers},
    {"Usunieuywanepunkty1", "Usuń nieużywane punkty", "", DeleteUnused},
    {"Wysrukw2kolumnach1", "Wydruk w &2 kolumnach", "", PrintTwoColumns},
    {"Formularz1", "&Formularz", "", PrintBoundaryForm},
    {"RznicaHiH21", "Różnica H i H2", "", PrintHeightDifferences},
    {"Eksportzpodziaemnabazy1", "Eksport z podziałem na bazy", "", ExportByDatabases},
    {"Raportpunktwbliskich1", "&Raport punktów bliskich", "", ListClosePoints},
    {"RaportpunktwbliskichH1", "&Raport punktów bliskich H", "", ListCloseHeights},
    {"Duelitery1", "-> &Duże litery", "", [](TFPunkty& w) { ChangeCase(w, true); }},
    {"Maelitery1", "-> Małe litery", "", [](TFPunkty& w) { ChangeCase(w, false); }},
    {"Zmianakoduwgplikuprzekodowa1", "Zmiana &kodu wg. pliku przekodowań", "", Recode},
    {"Kopiujnumerydokodw1", "Kopiuj jedną kolumnę do drugiej", "", CopyColumns},
    {"Przenumerowaniezwyborem1", "Przenumerowanie z wyborem", "", RenumberChosen},
    {"XYHdoschowka1", "XYH do schowka", "Ctrl+Shift+C", CopyXYH},
    {"XYHzeschowka1", "XYH ze schowka", "Ctrl+Shift+V", PasteXYH},
    {"Znajdpunktnr1", "Znajdż punkt nr...", "Ctrl+F", FindByNumber},
    {"Zmianadowolnegopola1", "Zmiana dowolnego pola", "", SetAnyField},
    {"SBNum", "Przenumerowanie", "", RenumberView},
    {"StatisticBtn", "Statystyka", "", ShowStatistics},
    {"FindAnyBtn", "Szukaj po dowolnej kolumnie...", "", FindByField},
    {"InsertBtn", "Dodaj", "", [](TFPunkty& w) { w.AddPoint(); }},
    {"DeleteBtn", "Kasuj", "", [](TFPunkty& w) { w.Grid().DeleteRow([&w] { w.Ms().Delete(); }); }},
    {"CancelBtn", "Anuluj zmiany", "", [](TFPunkty& w) { w.Grid().CancelRow(); }},
    {"RefreshBtn", "Odśwież", "", [](TFPunkty& w) { w.Ms().Refresh(); }},
};

// Names of commands; "-" a line, ">" a menu that ends with "<".
const char* const kMenu[] = {"Raport1",
                             "Szkic1",
                             "Wyczy1",
                             "Import1",
                             "Eksport1",
                             "Znajdwolnynumer1",
                             "Usunieuywanepunkty1",
                             ">Raporty specjalistyczne",
                             "Wysrukw2kolumnach1",
                             "Formularz1",
                             "RznicaHiH21",
                             "Eksportzpodziaemnabazy1",
                             "Raportpunktwbliskich1",
                             "RaportpunktwbliskichH1",
                             "<",
                             "-",
                             "Duelitery1",
                             "Maelitery1",
                             "ZmianaznakuX2",
                             "ZmianaznakuX1",
                             "Zmianakoduwgplikuprzekodowa1",
                             "WyczypolaH01",
                             "ZaokrglenieXY1",
                             "Kopiujnumerydokodw1",
                             "ZamianaH1iH21",
                             "Dodajkomentachomp1",
                             "Przenumerowaniezwyborem1",
                             "-",
                             "XYHdoschowka1",
                             "XYHzeschowka1"};
const char* const kPopupMenuDXY[] = {"SBPrzedrostek",
                                     "Usunicieprzedrostkanr1",
                                     "Dodanieprzyrostka1",
                                     "Usunicieprzyrostka1",
                                     "-",
                                     "Dodaniedx1",
                                     "Wprowadzeniedy1",
                                     "Wprowadizeniedh1",
                                     "Wprowadizeniedh2",
                                     "dHXdH21",
                                     "RozbicietypunaatrybG51",
                                     "PoczenieatrybG5wTyp1",
                                     "-",
                                     "Zmianadowolnegopola1"};

struct ToolButton {
    const char *name, *caption;
    const char* command = nullptr;  // that of its own name
    bool storesTyped = true;        // first; a text that its field refuses then stops the command
};
// One without a name is a gap.
const ToolButton kButtons[] = {{"InsertBtn", "Dodaj"},
                               {.name = "DeleteBtn", .caption = "Kasuj", .storesTyped = false},
                               {.name = "CancelBtn", .caption = "Anuluj zmiany", .storesTyped = false},
                               {"RefreshBtn", "Odśwież"},
                               {},
                               {"SBPrint", "Raport", "Raport1"},
                               {"SBSzkic", "Szkic", "Szkic1"},
                               {"SBClear", "Wyczyść", "Wyczy1"},
                               {},
                               {"FindBtn", "Szukaj nr..", "Znajdpunktnr1"},
                               {"FindAnyBtn", "Szukaj po dowolnej kolumnie..."},
                               {"StatisticBtn", "Statystyka"},
                               {},
                               {"SBNum", "Przenumerowanie"},
                               {"SBKod", "Zmiana kodu"},
                               {"ZmianaTypuBtn", "Zmiana typu"}};

// It takes something away. The second half of a double click would delete the next point, unseen.
struct LosingButton : SpeedButton {
    using SpeedButton::SpeedButton;
    void mouseDoubleClickEvent(QMouseEvent*) override {}
};

PointCommand Find(QStringView name) {
    for (const PointCommand& command : kCommands)
        if (name == QLatin1String(command.name)) return command;
    for (const NumberEdit& edit : kNumberEdits)
        if (name == QLatin1String(edit.name))
            return {edit.name, edit.caption, "", [&edit](TFPunkty& w) { RenameNumbers(w, edit); }};
    const PointEdit& edit = FindPointEdit(name);
    return {edit.name, edit.caption, "", [&edit](TFPunkty& w) { RunEdit(w, edit); }};
}

bool IsPossible(const PointCommand& command) { return !command.possible || command.possible(); }

// Whoever stops a shift of a million points must know whether some of them have moved.
std::function<void()> Running(const PointCommand& command, TFPunkty& window) {
    return [run = command.run, &window] {
        try {
            run(window);
        } catch (const platform::Progress::Stopped&) {
            platform::AtCommandEnd([&mesg = window.Program().Mesg()] {
                mesg.msg(QStringLiteral("Przerwano. Punkty pozostały bez zmian."));
            });
            throw;
        }
    };
}

QAction* AddCommand(QMenu& menu, const char* name, TFPunkty& window) {
    const PointCommand command = Find(QString::fromLatin1(name));
    QAction* item = platform::AddItem(menu, QString::fromLatin1(name), QString::fromUtf8(command.caption),
                                      QString::fromLatin1(command.shortcut), Running(command, window));
    item->setEnabled(IsPossible(command));
    return item;
}

void Fill(QMenu& menu, std::span<const char* const> names, TFPunkty& window) {
    QMenu* to = &menu;
    for (const char* name : names) switch (*name) {
            case '-':
                to->addSeparator();
                break;
            case '>':
                to = to->addMenu(QString::fromUtf8(name + 1));
                break;
            case '<':
                to = &menu;
                break;
            default:
                AddCommand(*to, name, window);
        }
}

SpeedButton* MakeButton(const ToolButton& b, TFPunkty& window) {
    const PointCommand command = Find(QString::fromLatin1(b.command ? b.command : b.name));
    const QString caption = QString::fromUtf8(b.caption);
    const QString name = QString::fromLatin1(b.name);
    auto* button = b.storesTyped ? new SpeedButton(name, caption, caption) : new LosingButton(name, caption, caption);
    platform::OnClick(button, Running(command, window), b.storesTyped ? platform::RunCommand : platform::RunAnyway);
    button->setEnabled(IsPossible(command));
    return button;
}

SpeedButton* MakeShiftsButton(TFPunkty& window) {
    auto* shifts =
        new SpeedButton(QStringLiteral("SBDXY"), QStringLiteral("d"), QStringLiteral("Przesunięcia dx, dy, dh"));
    auto* menu = new QMenu(shifts);
    menu->setObjectName(QStringLiteral("PopupMenuDXY"));
    Fill(*menu, kPopupMenuDXY, window);
    shifts->setMenu(menu);
    shifts->setPopupMode(QToolButton::InstantPopup);
    return shifts;
}

}  // namespace

void TFPunkty::MakeMenus() {
    Fill(AddMenu(QStringLiteral("&Edycja"), QStringLiteral("MainMenu1")), kMenu, *this);
    // Works by its shortcut only.
    auto* hidden = new QMenu(this);
    QAction* find = AddCommand(*hidden, "Znajdpunktnr1", *this);
    find->setShortcutContext(Qt::WidgetWithChildrenShortcut);
    addAction(find);
}

void TFPunkty::MakeToolBar(QBoxLayout& to) {
    auto* row = new QHBoxLayout;
    row->setSpacing(0);
    const auto add = [row](QToolButton* button) {
        button->setToolButtonStyle(Qt::ToolButtonIconOnly);
        row->addWidget(button);
    };
    for (const ToolButton& button : kButtons) button.name ? add(MakeButton(button, *this)) : row->addSpacing(8);
    add(MakeShiftsButton(*this));
    row->addSpacing(8);
    TableBtn =
        new SpeedButton(QStringLiteral("TableBtn"), QStringLiteral("Baza dodatkowa"), {}, [this] { TableBtnClick(); });
    TableBtn->setCheckable(true);
    row->addWidget(TableBtn);
    row->addStretch();
    row->addWidget(platform::ClosingButton(*this));
    to.addLayout(row);
}

// Which points and which of their columns are shown.
void TFPunkty::MakeViewBar(QBoxLayout& to) {
    auto* columns = new QHBoxLayout;
    columns->addWidget(fFilters);
    columns->addStretch();
    columns->addWidget(new QLabel(QStringLiteral("Kolumny:")));
    const TSetup& setup = fSession.Setup();
    const auto add = [&](const char* name, bool on) {
        auto* box = new QCheckBox(QString::fromLatin1(name));
        box->setObjectName(box->text());
        box->setChecked(on);
        box->setFocusPolicy(Qt::NoFocus);  // Enter leads from a filter to the points
        connect(box, &QCheckBox::toggled, this,
                [this, box] { platform::RunCommand([&] { SwitchColumns(box); }, box); });
        columns->addWidget(box);
        return box;
    };
    Kod = add("Kod", setup.showKod);
    XY = add("XY", setup.showXY);
    H = add("H", setup.showH);
    Typ = add("Typ", setup.showTyp);
    Inne = add("Inne", setup.showInne);
    columns->addWidget(new SpeedButton(QStringLiteral("ShowColumnsSB"), QStringLiteral("Wybierz..."),
                                       QStringLiteral("Chowanie poszczególnych kolumn"), [this] { ChooseColumns(); }));
    to.addLayout(columns);
}

}  // namespace fieldor
