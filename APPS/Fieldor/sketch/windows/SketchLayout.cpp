#include <QBoxLayout>
#include <QLineEdit>
#include <QMenu>
#include <QMouseEvent>
#include <QScopeGuard>

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"
#include "APPS/Fieldor/sketch/windows/StyleLists.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Icons.h"

using namespace Qt::StringLiterals;
using platform::SpeedButton;

namespace fieldor {
namespace {

QWidget* Bar(const char* name, QBoxLayout::Direction direction = QBoxLayout::LeftToRight) {
    auto* bar = new QWidget;
    bar->setObjectName(QLatin1String(name));
    auto* layout = new QBoxLayout(direction, bar);
    layout->setContentsMargins(2, 2, 2, 2);
    layout->setSpacing(0);
    return bar;
}

QBoxLayout& RowOf(QWidget* bar) { return static_cast<QBoxLayout&>(*bar->layout()); }

SpeedButton* WithCaption(SpeedButton* button, const QString& caption) {
    button->setText(caption);
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    return button;
}

// Its four quarters move what is selected, each to its side.
class MoverButton : public SpeedButton {
public:
    explicit MoverButton(std::function<void(const QPoint& pixels)> move)
        : SpeedButton(u"MoverBtn"_s, {}, u"Przesuwanie zaznaczonego elementu"_s) {
        platform::OnClick(this, [this, move = std::move(move)] {
            constexpr int kStep = 5;
            const int x = fAt.x(), y = fAt.y(), w = width(), h = height();
            const bool upper = x * h > y * w, left = (w - x) * h > y * w;
            move(upper && left ? QPoint(0, -kStep)
                 : upper       ? QPoint(kStep, 0)
                 : left        ? QPoint(-kStep, 0)
                               : QPoint(0, kStep));
        });
    }

protected:
    void mousePressEvent(QMouseEvent* event) override {
        fAt = event->position().toPoint();
        SpeedButton::mousePressEvent(event);
    }

private:
    QPoint fAt;
};

}  // namespace

std::function<void()> TFSzkic::Command(Run run) {
    return [this, run] {
        const auto failedOrNot = qScopeGuard([this] { ShowState(); });
        (this->*run)();
    };
}

SpeedButton* TFSzkic::Button(QBoxLayout& to, const char* name, const char* icon, const char* hint, Run run,
                             Needs needs) {
    auto* button = new SpeedButton(QLatin1String(name), {}, QString::fromUtf8(hint), Command(run));
    button->setIcon(platform::Icon(icon));
    button->setIconSize({20, 20});
    button->setAutoRaise(true);
    to.addWidget(button);
    fCommands.emplace_back(button, needs);
    return button;
}

SpeedButton* TFSzkic::Toggle(QBoxLayout& to, const char* name, const char* icon, const char* hint, Run run) {
    SpeedButton* button = Button(to, name, icon, hint, run);
    button->setCheckable(true);
    return button;
}

SpeedButton* TFSzkic::ToolOf(QBoxLayout& to, const char* name, const char* icon, const char* hint, Run use) {
    SpeedButton* button = Toggle(to, name, icon, hint, use);
    fToolBtns.push_back(button);
    return button;
}

QWidget* TFSzkic::MakeSpeedPanel() {
    using F = TFSzkic;
    QWidget* bar = Bar("SpeedPanel");
    QBoxLayout& row = RowOf(bar);
    Button(row, "SaveBtn", "save", "Zapisz mapę", &F::SaveMap);
    Button(row, "PrintBtn", "print", "Drukuj", &F::StartPrintPage);
    Button(row, "RefreshBtn", "refresh", "Przerysuj|Odświeża rysunek", &F::ValidateObjects);
    Button(row, "ExitBtn", "exit", "Wyjście", &F::Leave);
    row.addSpacing(8);
    ZoomWndBtn = ToolOf(row, "ZoomWndBtn", "zoomwindow",
                        "Zbliżenie okna|Zbliżenie fragmentu rysunku zaznaczonego prostokątem", &F::UseZoom);
    Button(row, "ZoomOutBtn", "zoomout", "Oddalenie|Dwukrotne pomniejszenie", &F::ZoomOut);
    Button(row, "ZoomAllObjectsBtn", "zoomall", "Pokaż wszystko|Pokazuje całą mapę na ekranie", &F::ZoomAllObjects);
    Button(row, "Zoom1Btn", "zoom1", "Rozmiar naturalny|Pokazanie rysunku w skali 1:1 na monitorze", &F::Zoom1);
    row.addSpacing(8);
    GridBtn = Toggle(row, "GridBtn", "grid", "Siatka kwadratów", &F::ValidateObjects);
    Grid65Btn = Toggle(row, "Grid65Btn", "sheets", "Siatka arkuszy", &F::ValidateObjects);
    row.addSpacing(8);
    const auto layer = [&](const char* name, const QString& caption) {
        auto* box = new QCheckBox(caption);
        box->setObjectName(QLatin1String(name));
        box->setFocusPolicy(Qt::NoFocus);
        platform::OnClick(box, Command(&F::ValidateObjects));
        row.addWidget(box);
        row.addSpacing(6);
        return box;
    };
    NumeryCB = layer("NumeryCB", u"Numery"_s);
    NumeryCB->setChecked(true);
    OpisyCB = layer("OpisyCB", u"Opisy"_s);
    EdycjaBtn = WithCaption(Toggle(row, "EdycjaBtn", "edit", "Edycja", &F::EdycjaBtnClick), u"Edycja"_s);
    Button(row, "ExportTSBtn", "cad", "Wyślij do CAD", &F::ExportHalvane, Needs::CadHost);
    WithCaption(Button(row, "ExportBtn", "filter", "Tabela wybranych puktów", &F::ShowInPointTable, Needs::PointTable),
                u"Filtr"_s);
    row.addStretch();
    return bar;
}

QWidget* TFSzkic::MakeLayerPanel() {
    using F = TFSzkic;
    LayerPanel = Bar("LayerPanel");
    LayerPanel->hide();
    QBoxLayout& row = RowOf(LayerPanel);
    const auto list = [&](const char* name, const char* hint) {
        auto* made = new QComboBox;
        made->setObjectName(QLatin1String(name));
        made->setFocusPolicy(Qt::NoFocus);  // the keys belong to the drawing
        platform::SetHint(made, QString::fromUtf8(hint));
        row.addWidget(made);
        row.addSpacing(6);
        return made;
    };
    ColorCb = list("ColorCb", "Kolor linii");
    FillColors(*ColorCb);
    row.addWidget(new QLabel(u"Linia: "_s));
    LineCb = list("LineCb", "Styl linii");
    FillLineCodes(*LineCb);
    WidthCb = list("WidthCb", "Grubość linii");
    FillWidths(*WidthCb, fSession.Format().Style());
    SketchStyle& style = Paper->Style;
    connect(ColorCb, &QComboBox::activated, this, [&](int i) { style.ActiveColor = SketchColors[i].value; });
    connect(LineCb, &QComboBox::activated, this, [&](int i) { style.ActiveLine = i; });
    connect(WidthCb, &QComboBox::activated, this, [&](int i) { style.ActiveWidth = SketchLineWidths[i]; });

    Button(row, "EditBtn", "properties", "Edycja obiektu", &F::EditSelection, Needs::Selection);
    Button(row, "DeleteBtn", "delete", "Skasuj obiekt", &F::DeleteSelection, Needs::Selection);
    Button(row, "UndoButton", "undo", "Cofnij|Odwołuje ostatnią operację", &F::Undo, Needs::Undo);
    Button(row, "RedoButton", "redo", "Ponów|Przywraca odwołaną operację", &F::Redo, Needs::Redo);
    row.addSpacing(8);
    SnapBtn = Toggle(row, "SnapBtn", "snap", "Przyciąganie do punktu", &F::SnapBtnClick);
    SnapLineBtn = Toggle(row, "SnapLineBtn", "snapline", "Przyciąganie do linii", &F::SnapLineBtnClick);
    row.addSpacing(8);

    auto* more = new SpeedButton(u"MoreBtn"_s, u"+"_s, u"Dodatkowe funkcje"_s);
    auto* menu = new QMenu(this);
    AddItems(*menu, {{"DodajPunkty", "&Dodaj punkty", "", &F::AddPointsOfJob},
                     {"UsunPunkty", "&Usuń punkty", "", &F::RemovePointsByNumber},
                     {"DodajRzedne", "Dodaj rzędne &H", "", &F::AddHeightLabels},
                     {"DodajXY", "Dodaj &XY", "", &F::AddXYLabels},
                     {"WrysujSiatke", "Wrysuj &siatkę", "", &F::AddGrid},
                     {"RozbijLinie", "Rozbij linie", "", &F::Explode},
                     {"Czcionka", "&Czcionka...", "", &F::ChooseSketchFont}});
    more->setMenu(menu);
    more->setPopupMode(QToolButton::InstantPopup);
    row.addWidget(more);
    row.addStretch();
    return LayerPanel;
}

QWidget* TFSzkic::MakeToolBar() {
    using F = TFSzkic;
    ToolBar = Bar("ToolBar", QBoxLayout::TopToBottom);
    ToolBar->hide();
    QBoxLayout& column = RowOf(ToolBar);
    ArrowBtn = ToolOf(column, "ArrowBtn", "arrow", "Wskaźnik|Zaznacza, umożliwia edycję, przesuwanie i kasowanie",
                      &F::UseArrow);
    MarkBtn = ToolOf(column, "MarkBtn", "mark",
                     "Zaznaczanie prostokątem|Zaznacza wszystkie obiekty wewnątrz prostokąta", &F::UseMark);
    LineBtn = ToolOf(column, "LineBtn", "line", "Linia|Kreślenie linii", &F::UseLine);
    NumLineBtn = ToolOf(column, "NumLineBtn", "numline",
                        "Według numerów|Kreślenie linii o wierzchołkach podawanych z klawiatury", &F::UseNumLine);
    ArcBtn = ToolOf(column, "ArcBtn", "arc", "Łuk|Kreślenie łuków i kół", &F::UseArc);
    CircleBtn = ToolOf(column, "CircleBtn", "circle", "Okrąg|Kreślenie okręgu", &F::UseCircle);
    TextBtn = ToolOf(column, "TextBtn", "text", "Tekst|Umieszczanie tekstów na rysunku", &F::UseText);
    MeasBtn = ToolOf(column, "MeasBtn", "measure", "Pomiar odległości", &F::UseMeasure);
    MeasBtn->setText(u"-d-"_s);
    column.addStretch();
    return ToolBar;
}

QWidget* TFSzkic::MakeStatusBar() {
    using F = TFSzkic;
    QWidget* bar = Bar("StatusBar");
    QBoxLayout& row = RowOf(bar);
    Button(row, "LeftBtn", "left", "Przesuń mapę w lewo", &F::MoveLeft);
    Button(row, "RightBtn", "right", "Przesuń mapę w prawo", &F::MoveRight);
    Button(row, "UpBtn", "up", "Przesuń mapę w górę", &F::MoveUp);
    Button(row, "DownBtn", "down", "Przesuń mapę w dół", &F::MoveDown);
    PanBtn = ToolOf(row, "PanBtn", "pan", "Przesuw mapy o wektor", &F::UsePan);
    StatusPanel = new QLabel;
    StatusPanel->setObjectName(u"StatusPanel"_s);
    StatusPanel->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);  // long numbers don't widen the window
    row.addWidget(StatusPanel, 1);
    row.addWidget(new QLabel(u"1:"_s));
    ScaleCB = new QComboBox;
    ScaleCB->setObjectName(u"ScaleCB"_s);
    ScaleCB->setEditable(true);
    ScaleCB->setInsertPolicy(QComboBox::NoInsert);
    ScaleCB->addItems({u"100"_s, u"200"_s, u"500"_s, u"1000"_s, u"5000"_s});
    ScaleCB->setCompleter(nullptr);  // it would make 500 of 50
    ScaleCB->setMinimumContentsLength(6);
    ScaleCB->setFocusPolicy(Qt::ClickFocus);
    connect(ScaleCB, &QComboBox::editTextChanged, this, &TFSzkic::ScaleCBChange);
    connect(ScaleCB, &QComboBox::activated, Paper, qOverload<>(&QWidget::setFocus));
    connect(ScaleCB->lineEdit(), &QLineEdit::editingFinished, this, &TFSzkic::ShowScale);
    row.addWidget(ScaleCB);
    return bar;
}

void TFSzkic::MakeCornerButtons() {
    auto* next = new SpeedButton(u"SelectNextBtn"_s, {}, u"Szukaj głębiej"_s, Command(&TFSzkic::SelectNext));
    next->setIcon(platform::Icon("deeper"));
    auto* mover = new MoverButton([this](const QPoint& pixels) { MoveSelection(pixels); });
    mover->setIcon(platform::Icon("mover"));
    int x = 4;
    for (SpeedButton* button : {next, static_cast<SpeedButton*>(mover)}) {
        button->setParent(Paper);
        button->setIconSize({24, 24});
        button->setGeometry(x, 4, 30, 30);
        button->hide();
        x += 32;
    }
    SelectNextBtn = next;
    MoverBtn = mover;
}

// --- menus

void TFSzkic::AddItems(QMenu& menu, const std::vector<Item>& items) {
    for (const Item& item : items)
        fCommands.emplace_back(platform::AddItem(menu, QLatin1String(item.name), QString::fromUtf8(item.caption),
                                                 QLatin1String(item.shortcut), Command(item.run)),
                               item.needs);
}

void TFSzkic::MakeMenus() {
    using F = TFSzkic;
    AddItems(AddMenu(u"&Szkic"_s), {{"Nowy", "&Nowy...", "", &F::NewMap},
                                    {"Otworz", "&Otwórz...", "Ctrl+O", &F::OpenMap},
                                    {"Zapisz", "&Zapisz...", "Ctrl+S", &F::SaveMap},
                                    {"ZapiszJako", "Z&apisz jako...", "", &F::SaveMapAs},
                                    {"BMPDoSchowka", "BMP &do schowka", "Ctrl+B", &F::BmpToClipboard},
                                    {"Drukuj", "&Drukuj", "Ctrl+P", &F::StartPrintPage},
                                    {"Wyjscie", "&Wyjście", "Alt+X", &F::Leave}});
    AddItems(AddMenu(u"&Edycja"_s), {{"Cofnij", "&Cofnij ", "Ctrl+Z", &F::Undo, Needs::Undo},
                                     {"Ponow", "&Ponów", "Ctrl+Y", &F::Redo, Needs::Redo},
                                     {"Edytuj", "&Edytuj", "Ctrl+D", &F::EditSelection, Needs::Selection},
                                     {"Kopiuj", "&Kopiuj", "Ctrl+C", &F::Copy, Needs::Selection},
                                     {"Wytnij", "Wy&tnij", "Ctrl+X", &F::Cut, Needs::Selection},
                                     {"Kasuj", "K&asuj", "Del", &F::DeleteSelection, Needs::Selection},
                                     {"Wstaw", "&Wstaw", "Ctrl+V", &F::Paste, Needs::Clipboard},
                                     {"ZaznaczWszystko", "&Zaznacz wszystko", "Ctrl+A", &F::SelectAll},
                                     {"ZaznaczLinia", "Zanaczanie linią", "", &F::SelectInsideLine},
                                     {"ZaznaczPozaLinia", "Zaznaczanie na zewnątrz linii", "", &F::SelectOutsideLine},
                                     {"InfoODzialce", "Info o działce", "Ctrl+I", &F::PlotInfo},
                                     {"ZnajdzPunkt", "Znajdź pu&nkt", "Ctrl+F", &F::FindPoint}});
}

void TFSzkic::MakeLineMenu() {
    using F = TFSzkic;
    fLineMenu = new QMenu(this);
    AddItems(*fLineMenu, {{"Zakoncz", "Zakończ", "Enter", &F::EndLine, Needs::Line},
                          {"Rezygnuj", "Rezygnuj", "Esc", &F::ResignLine, Needs::Line},
                          {"Domknij", "Domknij", "End", &F::CloseLine, Needs::LineOf3},
                          {"DomknijProstopadle", "Domknij prostopadle", "", &F::ClosePerLine, Needs::LineOf3},
                          {"DomknijWcieciem", "Domknij wcięciem", "", &F::CloseCalcLine, Needs::LineOf2},
                          {"Przyciaganie", "Przyciąganie", "Ins", &F::ToggleSnap, Needs::LineTool},
                          {"UsunOstatni", "Usuń ostatni pkt", "Del", &F::DelLastVertex, Needs::Line},
                          {"UsunPierwszy", "Usuń pierwszy pkt", "", &F::DelFirstVertex, Needs::Line}});
    for (QAction* item : fLineMenu->actions()) item->setShortcutVisibleInContextMenu(true);
    fSnapItem = fLineMenu->findChild<QAction*>(u"Przyciaganie"_s);
    fSnapItem->setCheckable(true);
}

}  // namespace fieldor
