// The main window's menus and tool bars. What their items do is registered by name: see Commands.h.
#include <QActionGroup>
#include <QComboBox>
#include <QLineEdit>
#include <QMenuBar>
#include <QToolBar>

#include "APPS/Pointra/window/Dialog.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/ui/Icons.h"

using namespace Qt::StringLiterals;

namespace pointra {
namespace {

QHash<QString, Commands::Command>& Registered() {
    static QHash<QString, Commands::Command> commands;
    return commands;
}

enum class Mark {
    None,
    Off,
    On,
    Choice,  // of those in one menu, one is checked
    Chosen,
};

const char* const kStoredMarks[] = {"MenuItemCADGetPtAutoNr",
                                    "MenuItemCADGetPtNrQuery",
                                    "MenuItemCADGetPtNoNr",
                                    "MenuItemCADGetPtNoH0",
                                    "MenuItemCADGetPtOverwrite",
                                    "MenuItemSkipDuplicateCoordinates",
                                    "MenuItemCADGetPtPlaceDesc",
                                    "MenuItemCADNoSendZeroXY",
                                    "frz3",
                                    "frz2",
                                    "frz1"};

const char* const kOnlyInPolish[] = {"MenuItemFillSheet", "MenuItemFillParcel", "MenuItemFillTerrain",
                                     "MenuItemExportCasio", "MenuItemExportPavex"};

struct ToolBar {
    const char *name, *caption;
    std::vector<const char*> items;
    bool shown = true;
};
const ToolBar kToolBars[] = {
    {"ToolbarFile", "Plik", {"MenuItemOpen", "MenuItemExportTxt"}},
    {"ToolbarEdit", "Edycja", {"MenuItemCopyCell", "MenuItemFind"}},
    {"ToolbarSzkic", "Szkic", {"MenuItemSketch"}},
    {"ToolbarCAD",
     "CAD",
     {"MenuItemFindClosestPointInTable", "MenuItemCADGetSinglePoint", "MenuItemZoomToPoint", "MenuItemSendClick"}},
    {"ToolbarSelRows", "Zaznaczanie", {"MenuItemSelectAll", "MenuItemDeselectAll", "MenuItemInvertSelection"}},
    {"ToolbarCADSelect",
     "Zaznaczanie CAD",
     {"MenuItemSelectRectOnCadDrawing", "MenuItemSelectShapeOnCadDrawing"},
     false},
};

}  // namespace

Commands::Commands(std::initializer_list<std::pair<const char*, Command>> commands) {
    for (const auto& [name, command] : commands) Registered().insert(name, command);
}

const Commands::Command* Commands::Find(const QString& name) {
    const auto found = Registered().constFind(name);
    return found == Registered().cend() ? nullptr : &*found;
}

struct TPnMain::MenuItem {
    const char* name = "";
    const char* caption = nullptr;  // none: a separator
    const char* shortcut = "";
    const char* icon = nullptr;
    Mark mark = Mark::None;
    std::vector<MenuItem> items = {};
};

std::vector<TPnMain::MenuItem> TPnMain::MenuTree() {
    const auto menu = [](const char* name, const char* caption, std::vector<MenuItem> items) {
        return MenuItem{.name = name, .caption = caption, .items = std::move(items)};
    };
    const auto marked = [](const char* name, const char* caption, Mark mark, const char* icon = nullptr) {
        return MenuItem{name, caption, "", icon, mark};
    };
    const MenuItem line;
    // clang-format off
    return {
        menu("MenuItemFile", "&Plik", {
            {"MenuItemNew", "&Nowy", "Ctrl+N", "new"},
            {"MenuItemOpen", "&Otwórz...", "Ctrl+O", "open"},
            {"MenuItemMerge", "&Doczytaj...", "", "append"},
            {"MenuItemReload", "O&dśwież", "", "refresh"},
            line,
            menu("MenuItemExport", "&Eksport", {
                {"MenuItemExportTxt", "Plik &tekstowy (*.txt)", "Ctrl+S", "save"},
                line,
                menu("MenuItemExportGsi", "Leica GSI", {
                    {"MenuItemExportGsi8", "GSI 8"},
                    {"MenuItemExportGsi16", "GSI 16"}}),
                {"MenuItemExportSdr", "Sokkia SDR"},
                line,
                {"MenuItemExportKml", "Google Earth KML"},
                {"MenuItemExportGpx", "GPX"},
                {"MenuItemExportPcx", "Garmin PCX5"},
                {"MenuItemExportWpt", "Ozi Explorer WPT"},
                {"MenuItemExportFugawi", "Fugawi"},
                {"MenuItemExportGeoJson", "GeoJSON"},
                line,
                {"MenuItemExportCasio", "Kalkulator &Casio"},
                {"MenuItemExportPavex", "&Pavex (Workabout)"},
                {"MenuItemExportGeodimeter", "Geodimetr"}}),
            {"MenuItemProperties", "&Właściwości...", "", "properties"},
            {"MenuItemReport", "&Raport...", "", "report"},
            line,
            {"MenuItemExit", "&Koniec", "", "exit"}}),
        menu("MenuItemEdit", "&Edycja", {
            {"MenuItemInsertRow", "&Wstaw wiersz", "Ctrl+W", "add"},
            {"MenuItemDeleteRow", "&Kasuj wiersz", "Ctrl+K", "remove"},
            {"MenuItemDeleteSelected", "K&asuj zaznaczone", "Ctrl+Del", "delete"},
            line,
            {"MenuItemCopyCell", "Kopiuj zaznaczoną komórkę do &schowka", "Ctrl+C", "copy"},
            {"MenuItemCopyH", "Kopiuj &H do schowka", "F4"},
            {"MenuItemCopyPoints", "K&opiuj punkty do schowka"},
            {"MenuItemPastePoints", "Wstaw pun&kty ze schowka", "", "paste"},
            line,
            {"MenuItemCopyToCloud", "Kopiuj punkty do Halvane Cloud"},
            {"MenuItemPasteFromCloud", "Wstaw punkty z Halvane Cloud"},
            line,
            marked("MenuItemAutoComplete", "Autouzupełnianie", Mark::Off),
            line,
            {"MenuItemFind", "&Znajdź punkt...", "Ctrl+F", "find"},
            {"MenuItemFindClosestPointInTable", "Znajdź &punkt najbliższy do klikniętego na rysunku", "Ctrl+Shift+F", "snap"}}),
        menu("MenuItemSelection", "&Zaznaczanie", {
            {"MenuItemToggleRow", "&Zaznacz/odznacz wiersz", "F5"},
            {"MenuItemSelectAll", "Zaz&nacz wszystkie", "Ctrl+A", "selectall"},
            {"MenuItemDeselectAll", "&Odznacz wszystkie", "", "selectnone"},
            {"MenuItemInvertSelection", "O&dwróć zaznaczenie", "Ctrl+Shift+A", "selectinvert"},
            line,
            {"MenuItemNextSelected", "&Przejdź do następnego zaznaczonego", "", "down"},
            {"MenuItemPreviousSelected", "P&rzejdź do poprzedniego zaznaczonego", "", "up"},
            line,
            menu("MenuItemSimilar", "Zaznacz podobne do bieżącego punktu", {
                {"MenuItemSimilarNr", "Ten sam Nr"},
                {"MenuItemSimilarCode", "Kod"},
                {"MenuItemSimilarXY", "X Y"},
                {"MenuItemSimilarH", "H"},
                {"MenuItemSimilarXYH", "X Y H"},
                {"MenuItemSimilarNrH", "Nr H"},
                {"MenuItemSimilarNrXYH", "Nr X Y H"},
                {"MenuItemSimilarAll", "Nr X Y H Kod"}}),
            menu("MenuItemAdvanced", "Z&aawansowane", {
                menu("MenuItemMode", "Tryb", {
                    marked("MenuItemModeSelect", "Zaznaczanie", Mark::Chosen),
                    marked("MenuItemModeDeselect", "Odznaczanie", Mark::Choice),
                    marked("MenuItemModeInvert", "Odwracanie zaznaczenia", Mark::Choice)}),
                line,
                {"MenuItemByNumbers", "Według zakresu numerów"},
                {"MenuItemByWholeNumbers", "Według zakresu numerów (tylko liczby całkowite)"},
                {"MenuItemByNumberMask", "Według maski numeru"},
                {"MenuItemByCodeMask", "Według maski kodu"},
                {"MenuItemByCoordinates", "Według zakresu współrzędnych"},
                {"MenuItemByOrdinals", "Według l.p."},
                line,
                {"MenuItemAllFromCurrent", "Zaznacz wszystkie od bieżącego"},
                {"MenuItemEverySecond", "Zaznacz co drugi punkt od bieżącego"}}),
            line,
            {"MenuItemSelectRectOnCadDrawing", "Zaznaczanie prostokątem na rysunku CAD", "", "selectrect"},
            {"MenuItemSelectShapeOnCadDrawing", "Zaznaczanie obszarem na rysunku CAD", "", "selectshape"},
            {"MenuItemSelectBySelectedCadElements", "Zaznaczanie na podstawie zaznaczonych elementów w rysunku CAD"}}),
        menu("MenuItemTools", "&Narzędzia", {
            {"MenuItemSort", "&Sortuj"},
            menu("MenuItemSwap", "&Wymień dane pomiędzy kolumnami", {
                {"MenuItemSwapXY", "&X <-> Y"},
                {"MenuItemSwapXH", "X <-> &H"},
                {"MenuItemSwapYH", "&Y <-> H"},
                {"MenuItemSwapNrCode", "Nr <-> &Kod"},
                {"MenuItemSwapNrH", "Nr <-> H"}}),
            menu("MenuItemFill", "Wypełnij kolumnę", {
                {"MenuItemFillText", "Dowolny tekst..."},
                {"MenuItemFillInterpolated", "Rzędna interpolowana"},
                {"MenuItemFillSheet", "Numer sekcji"},
                {"MenuItemFillParcel", "Identyfikator działki z Geoportalu"},
                {"MenuItemFillTerrain", "Rzędna z modelu GUGiK"}}),
            menu("MenuItemCalculations", "&Obliczenia", {
                {"MenuItemDistance", "&Odległość pozioma"},
                {"MenuItemSpatialDistance", "O&dległość przestrzenna"}}),
            line,
            {"MenuItemRenumber", "&Zmiana numerów...", "", "renumber"},
            {"MenuItemChangeCodes", "Z&miana kodów...", "", "codes"},
            {"MenuItemTranslate", "&Translacja współrzędnych...", "", "mover"},
            {"MenuItemTransform", "Transformacja współrzędnych..."},
            {"MenuItemProjections", "Zarządzanie układami współrzędnych..."},
            line,
            {"MenuItemCheckPoints", "&Kontrola punktów..."},
            {"MenuItemPointInfo", "I&nformacja o punkcie...", "", "information"},
            {"MenuItemGoogleEarth", "Pokaż punkty w Google Earth"},
            line,
            {"MenuItemImportSetup", "Ustawienia &importu pliku tekstowego..."},
            {"MenuItemExportSetup", "Ustawienia &eksportu do pliku tekstowego..."},
            {"MenuItemOptions", "O&pcje...", "", "options"}}),
        menu("MenuItemCAD", "&CAD", {
            menu("MenuItemCADPlatform", "&Użyj programu CAD", {
                marked("MenuItemHostUstn8", "&MicroStation v8/XM", Mark::Off),
                marked("MenuItemHostUstn7", "MicroStation 95/SE/v7", Mark::Off),
                marked("MenuItemHostAcad", "&AutoCAD", Mark::Off),
                marked("MenuItemHostIcad", "&IntelliCAD", Mark::Off),
                marked("MenuItemHostTcad", "TurboCAD/DoubleCAD", Mark::Off),
                marked("MenuItemHostDcad", "DesignCAD", Mark::Off),
                marked("MenuItemHostCorel", "CorelDRAW/DESIGNER", Mark::Off),
                line,
                {"MenuItemCadSetup", "Ustawienia CAD..."}}),
            line,
            menu("MenuItemCADClick", "Pobierz współrzędne przez kliknięcie", {
                {"MenuItemCADGetSinglePoint", "Pojedynczy punkt", "F6", "pick"},
                {"MenuItemCADGetPointGroup", "Grupa punktów"}}),
            menu("MenuItemCADRead", "P&obierz współrzędne zaznaczonych elementów", {
                {"MenuItemCADReadTexts", "&Teksty"},
                {"MenuItemCADReadLines", "&Linie"},
                {"MenuItemCADReadSymbols", "&Symbole (bloki)"},
                {"MenuItemCADReadPoints", "&Punkty"},
                {"MenuItemCADReadOrigins", "Dowolny zawierający origin"},
                {"MenuItemCADReadVertices", "Dowolny zawierający werteksy"}}),
            menu("MenuItemGetCoordinatesSetup", "U&stawienia pobierania", {
                menu("MenuItemGetCoordinatesSetupPointID", "&Numer punktu", {
                    marked("MenuItemCADGetPtAutoNr", "&Autonumeracja", Mark::Chosen),
                    marked("MenuItemCADGetPtNrQuery", "&Pytaj o numer", Mark::Choice),
                    marked("MenuItemCADGetPtNoNr", "&Nie wpisuj", Mark::Choice)}),
                marked("MenuItemCADGetPtNoH0", "N&ie pobieraj H jeśli równe zero", Mark::On),
                marked("MenuItemCADGetPtOverwrite", "&Zastąp punkty w tabeli", Mark::On),
                marked("MenuItemSkipDuplicateCoordinates", "Pomiń zdublowane współrzędne", Mark::Off),
                marked("MenuItemCADGetPtPlaceDesc", "&Kreśl numer pobranego punktu", Mark::Off)}),
            line,
            menu("MenuItemCADSend", "&Wyślij (kreśl)", {
                {"MenuItemCADSendNumbers", "&numery punktów"},
                {"MenuItemCADSendHeights", "&rzędne"},
                {"MenuItemCADSendCodes", "k&ody"},
                {"MenuItemCADSendPoints", "&punkty"},
                {"MenuItemCADSendSymbolsByCode", "&symbole (bloki) używając kodów"},
                {"MenuItemCADSendActiveSymbol", "&aktywny symbol (blok)"},
                {"MenuItemCADSendBlocks", "predefiniowane &bloki z atrybutami", "", nullptr, Mark::None, {line}},
                {"MenuItemCADSendClicks", "&kliknięcia"},
                {"MenuItemCADSendDiameters", "okrę&gi (średnica = H)"},
                {"MenuItemCADSendRadii", "okręg&i (promień = H)"}}),
            {"MenuItemSendClick", "W&yślij kliknięcie", "Ctrl+Shift+D", "arrow"},
            {"MenuItemClickAndDrawClosestHeight", "&Kliknij i kreśl najbliższą rzędną", "F7", "heights"},
            menu("MenuItemSendCoordinatesSetup", "Ust&awienia wysyłania (kreślenia)", {
                marked("MenuItemCADNoSendZeroXY", "Nie wysyłaj jeśli XY równe zero", Mark::On),
                marked("MenuItemCAD3D", "&Tryb 3D", Mark::Off),
                menu("MenuItemHeightFormat", "&Format rzędnych", {
                    marked("frz1", "xxx.x", Mark::Choice),
                    marked("frz2", "xxx.xx", Mark::Chosen),
                    marked("frz3", "xxx.xxx", Mark::Choice)}),
                line,
                {"MenuItemSendOptions", "Opcje...", "", "options"}}),
            line,
            {"MenuItemZoomToPoint", "&Zoom do punktu", "", "target"}}),
        menu("MenuItemView", "&Widok", {
            menu("MenuItemToolbars", "&Paski narzedzi", {line}),
            {"MenuItemViewDivider1"},
            marked("MenuItemSketch", "&Szkic", Mark::Off, "sketch"),
            marked("MenuItemStayOnTop", "&Zawsze na wierzchu", Mark::Off)}),
        menu("MenuItemHelpMenu", "P&omoc", {
            {"MenuItemHelp", "&Pomoc", "F1", "question"},
            {"MenuItemUpdates", "&Sprawdź aktualizacje..."},
            line,
            {"MenuItemAbout", "&O programie..."}}),
    };
    // clang-format on
}

void TPnMain::AddItem(QMenu& menu, const MenuItem& item) {
    QAction* action = nullptr;
    if (!item.caption) {
        action = menu.addSeparator();
    } else if (!item.items.empty()) {
        QMenu* submenu = menu.addMenu(item.caption);
        for (const MenuItem& inner : item.items) AddItem(*submenu, inner);
        action = submenu->menuAction();
    } else {
        action = menu.addAction(item.caption);
        action->setShortcut(QKeySequence(item.shortcut));
        if (item.icon) action->setIcon(platform::Icon(item.icon));
        action->setCheckable(item.mark != Mark::None);
        action->setChecked(item.mark == Mark::On || item.mark == Mark::Chosen);
        if (item.mark == Mark::Choice || item.mark == Mark::Chosen) {
            auto* group = menu.findChild<QActionGroup*>({}, Qt::FindDirectChildrenOnly);
            action->setActionGroup(group ? group : new QActionGroup(&menu));
        }
        connect(action, &QAction::triggered, this, [this, name = item.name] { RunCommand([&] { Run(name); }); });
    }
    action->setObjectName(item.name);
    fItems.insert(item.name, action);
}

void TPnMain::BuildMenus() {
    for (const MenuItem& top : MenuTree()) {
        QMenu* menu = menuBar()->addMenu(top.caption);
        menu->menuAction()->setObjectName(top.name);
        fItems.insert(top.name, menu->menuAction());
        for (const MenuItem& item : top.items) AddItem(*menu, item);
        connect(menu, &QMenu::aboutToShow, this, &TPnMain::UpdateItems);
    }
    connect(Item(u"MenuItemCAD"_s).menu(), &QMenu::aboutToShow, this, &TPnMain::ListBlocks);
    connect(Item(u"MenuItemFile"_s).menu(), &QMenu::aboutToShow, this, [this] { StringGrid1.StoreTyped(); });
    connect(StringGrid1.model(), &QAbstractItemModel::dataChanged, this,
            [this] { Item(u"MenuItemExport"_s).setEnabled(!DB.IsEmpty()); });
}

void TPnMain::BuildToolBars() {
    setIconSize({22, 22});
    QMenu& switches = *Item(u"MenuItemToolbars"_s).menu();
    for (const ToolBar& described : kToolBars) {
        QToolBar* bar = addToolBar(described.caption);
        bar->setObjectName(described.name);
        for (const char* name : described.items) bar->addAction(&Item(name));
        bar->setVisible(described.shown);
        switches.addAction(bar->toggleViewAction());
    }
    Item(u"MenuItemCADGetSinglePoint"_s).setToolTip(u"Pobierz współrzędne przez kliknięcie na rysunku"_s);
    Item(u"MenuItemSendClick"_s).setToolTip(u"Kliknij w tym punkcie"_s);
    BuildSearchBar();
}

void TPnMain::BuildSearchBar() {
    addToolBarBreak();
    QToolBar* bar = addToolBar(u"Wyszukiwarka"_s);
    bar->setObjectName(u"ToolbarSearch"_s);
    fEditFind = Named<QComboBox>("EditFind");
    fEditFind->setEditable(true);
    fEditFind->setInsertPolicy(QComboBox::NoInsert);
    fEditFind->setCompleter(nullptr);
    fEditFind->setMinimumWidth(220);
    fEditFind->lineEdit()->setPlaceholderText(Msg("msgEnterPointID", "Podaj numer punktu"));
    bar->addWidget(fEditFind);
    const auto find = [this] { RunCommand([this] { DoFindText(fEditFind->currentText()); }); };
    connect(fEditFind->lineEdit(), &QLineEdit::returnPressed, this, find);
    bar->addAction(platform::Icon("find"), u"Szukaj"_s, this, find)->setObjectName(u"ButtonFind"_s);
    bar->addAction(platform::Icon("close"), u"Zamknij"_s, this, &TPnMain::ToggleSearch)
        ->setObjectName(u"ButtonCloseSearch"_s);
}

QAction& TPnMain::Item(const QString& name) const {
    if (QAction* item = fItems.value(name)) return *item;
    throw std::logic_error("no menu item " + name.toStdString());
}

bool TPnMain::IsChecked(const QString& name) const { return Item(name).isChecked(); }

QList<QMenu*> TPnMain::MainMenus() const {
    QList<QMenu*> menus;
    for (const QAction* top : menuBar()->actions()) menus << top->menu();
    return menus;
}

void TPnMain::Run(const QString& command) {
    if (const Commands::Command* registered = Commands::Find(command)) (*registered)(*this);
}

void TPnMain::UpdateItems() {
    for (QAction* item : std::as_const(fItems))
        if (!item->menu() && !item->isCheckable()) item->setEnabled(Commands::Find(item->objectName()));
    if (!gis::LanguageIsPolish())
        for (const char* name : kOnlyInPolish) Item(name).setEnabled(false);
    Item(u"MenuItemExport"_s).setEnabled(!DB.IsEmpty());
    Item(u"MenuItemStayOnTop"_s).setChecked(fOptions.StayOnTop);
    UpdateCadItems();
}

void TPnMain::LoadLayout() {
    for (const char* name : kStoredMarks) {
        QAction& item = Item(name);
        const bool stored = misc::AppIniReadBool(u"TMenuItem"_s, name, item.isChecked());
        if (stored || !item.actionGroup()) item.setChecked(stored);
    }
    restoreState(QByteArray::fromHex(misc::AppIniReadString(u"Toolbars"_s, u"State"_s).toLatin1()));
    findChild<QToolBar*>(u"ToolbarSearch"_s)->hide();
}

void TPnMain::SaveLayout() const {
    const bool opened = misc::OpenAppIni();
    for (const char* name : kStoredMarks) misc::AppIniWriteBool(u"TMenuItem"_s, name, IsChecked(name));
    misc::AppIniWriteString(u"Toolbars"_s, u"State"_s, QString::fromLatin1(saveState().toHex()));
    if (opened) misc::CloseAppIni();
}

}  // namespace pointra
