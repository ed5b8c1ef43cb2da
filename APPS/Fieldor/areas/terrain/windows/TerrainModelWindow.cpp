#include "APPS/Fieldor/areas/terrain/windows/TerrainModelWindow.h"

#include <QDir>
#include <QFileInfo>
#include <QKeyEvent>
#include <QLabel>
#include <QScopeGuard>

#include "APPS/Fieldor/areas/terrain/VolumeFile.h"
#include "APPS/Fieldor/areas/terrain/windows/ModelTools.h"
#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/AllPoints.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/windows/DrawingPrinter.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/sketch/model/SketchFile.h"
#include "APPS/Fieldor/sketch/tools/RectTools.h"
#include "APPS/Fieldor/sketch/windows/SketchPage.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Icons.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace fieldor {
namespace {

const QString kUnnamed = u"Beznazwy.tst"_s;
// Of the text by which a file keeps the reference level. Its name has the points that the job had, and their keys.
constexpr int kLevelLayer = 9999;

Prompts::FileQuestion ModelQuestion(const QString& title, const QString& folder, const QString& name = {}) {
    return {title, folder, name, u"Modele terenu (*.tst);;Wszystkie pliki (*)"_s, u"tst"_s};
}

const KnownWindow kThis(u"TFMasyGr"_s, [](Session& session, QWidget* owner) { return new TFMasyGr(session, owner); });

}  // namespace

struct TFMasyGr::Button {
    const char *name, *caption, *hint;
    std::function<void()> command;
    const char* icon = nullptr;  // in place of a caption
    std::optional<T_DrawingTool> tool = {};
};

TFMasyGr::TFMasyGr(Session& session, QWidget* owner)
    : Form(owner),
      Viewport(session.Setup(), logicalDpiY(), logicalDpiX()),
      Paper(new SketchPaper(ObjectList, Viewport, this)),
      fSession(session),
      Poziom(new QLineEdit(u"0"_s)),
      PopupMLine(new QMenu(this)) {
    setObjectName(u"FMasyGr"_s);
    setWindowTitle(u"Obliczanie Objętości Mas Ziemi"_s);
    Paper->setObjectName(u"Paper"_s);
    Paper->Snap = SnapLevel::Points;
    Viewport.NumeryAbove = true;
    auto* all = new QVBoxLayout(this);
    all->addLayout(MakeMainBar());
    all->addLayout(MakeToolBar());
    all->addWidget(Paper, 1);
    MakePopup();
    InitCalcForm(session, *this);

    connect(Paper, &SketchPaper::ToolDone, this, &TFMasyGr::UseArrow);
    connect(Paper, &SketchPaper::Worked, this, &TFMasyGr::ShowState);
    EnterMovesFocus = false;
    OnKeyDown = [this](QKeyEvent& event) { return FormKeyDown(event); };
    OnShow = [this] { FormShow(); };
    OnCloseQuery = [this] { return MayDrop(u"Model "_s); };
    UseArrow();
}

TFMasyGr::~TFMasyGr() { delete Paper; }  // before what it shows

void TFMasyGr::AddGroup(QBoxLayout& to, std::initializer_list<Button> buttons) {
    for (const Button& b : buttons) {
        auto* button = new platform::SpeedButton(QString::fromLatin1(b.name), QString::fromUtf8(b.caption),
                                                 QString::fromUtf8(b.hint), [this, command = b.command] {
                                                     const auto shown = qScopeGuard([this] { RedrawModel(); });
                                                     command();
                                                 });
        if (b.icon) platform::ShowIconAlone(*button, b.icon);
        button->setCheckable(b.tool.has_value());
        if (b.tool) fToolButtons.emplace_back(*b.tool, button);
        to.addWidget(button);
    }
    to.addSpacing(10);
}

QLayout* TFMasyGr::MakeMainBar() {
    auto* bar = new QHBoxLayout;
    bar->setSpacing(2);
    AddGroup(*bar, {{"OpenBtn", "", "Wczytaj model", [this] { Open(); }, "open"},
                    {"SaveBtn", "", "Zapisz model", [this] { Save(); }, "save"},
                    {"PrintBtn", "", "Drukuj", [this] { StartPrint(); }, "print", dtConstRect}});
    AddGroup(*bar, {{"AddPoints", "", "Dodaj punkty do modelu", [this] { AddPoints(); }, "add"},
                    {"RemovePoints", "", "Usuń punkty z modelu", [this] { RemovePoints(); }, "remove"}});
    AddGroup(*bar, {{"TrianBtn", "Trójkąty", "Podział obszaru na trójkąty", [this] { Calculate(Triangles::Anew); }},
                    {"SBCalc", "Oblicz", "Oblicz wszystko", [this] { Calculate(Triangles::FromConnections); }},
                    {"SBPrint", "Raport", "Raport", [this] { PrintReport(); }},
                    {"SB3d", "3D", "Szkic trójwymiarowy", [this] { Show3D(); }}});
    bar->addStretch();
    Poziom->setObjectName(u"Poziom"_s);
    Poziom->setMaximumWidth(90);
    bar->addWidget(new QLabel(u"Poziom odniesienia: "_s));
    bar->addWidget(Poziom);
    return bar;
}

QLayout* TFMasyGr::MakeToolBar() {
    auto* bar = new QHBoxLayout;
    bar->setSpacing(2);
    bar->addWidget(new QLabel(u"Połączenia: "_s));
    AddGroup(*bar, {{"ConnectBtn", "", "Tworzenie połączeń", [this] { UseConnectionTool(); }, "measure", dtOdcinek},
                    {"NumLineBtn", "", "Według numerów", [this] { ConnectByNumbers(); }, "numline"},
                    {"DelBtn", "", "Kasowanie połaczeń", [this] { Paper->Use<terrain::DeleteConnectionTool>(); },
                     "delete", dtDelOdc}});
    bar->addWidget(new QLabel(u"Obwodnica: "_s));
    AddGroup(*bar, {{"LineBtn", "", "Tworzenie obwodnicy", [this] { UseBoundaryTool(); }, "line", dtLine},
                    {"SBArea", "", "Baza działek|Dodanie działki z bazy", [this] { BoundaryFromPlot(); }, "table"},
                    {"DelObw", "X", "Usuń obwodnicę", [this] { ObjectList.RemoveWhere(terrain::IsBoundaryLine); }}});
    AddGroup(*bar, {{"UndoButton", "", "Cofnij|Odwołuje ostatnią operację", [this] { ObjectList.Undo(); }, "undo"},
                    {"RedoButton", "", "Ponów|Przywraca cofniętą operację", [this] { ObjectList.Redo(); }, "redo"}});
    AddGroup(*bar, {{"ZoomWndBtn", "", "Zbliżenie okna|Zbliżenie fragmentu rysunku zaznaczonego prostokątem",
                     [this] { Paper->Use<ZoomTool>(); }, "zoomwindow", dtZoom},
                    {"ZoomOutBtn", "", "Oddalenie|Dwukrotne pomniejszenie", [this] { Viewport.Zoom(2); }, "zoomout"},
                    {"ZoomAllObjectsBtn", "", "Pokaż wszystko|Pokazuje całą mapę na ekranie", [this] { ShowAll(); },
                     "zoomall"},
                    {"RefreshBtn", "", "Przerysuj|Odświeża rysunek", [this] { RedrawModel(); }, "refresh"}});
    bar->addStretch();
    const auto addLayer = [&](const QString& name, const QString& caption, bool& shown) {
        auto* box = new QCheckBox(caption);
        box->setObjectName(name);
        box->setChecked(shown);
        box->setFocusPolicy(Qt::NoFocus);
        connect(box, &QCheckBox::toggled, this, [this, &shown](bool on) {
            shown = on;
            RedrawModel();
        });
        bar->addWidget(box);
    };
    addLayer(u"NumeryCB"_s, u"Numery"_s, Viewport.NumeryOn);
    addLayer(u"OpisyCB"_s, u"Opisy"_s, Viewport.OpisyOn);
    return bar;
}

// The keys are those of FormKeyDown.
void TFMasyGr::MakePopup() {
    PopupMLine->setObjectName(u"PopupMLine"_s);
    platform::AddItem(*PopupMLine, u"Zakoncz1"_s, u"Zakończ\tEnter"_s, {}, [this] { UseArrow(); });
    platform::AddItem(*PopupMLine, u"Rezygnuj1"_s, u"Rezygnuj\tEsc"_s, {}, [this] {
        Paper->CancelTool();
        UseArrow();
    });
    platform::AddItem(*PopupMLine, u"Domknij1"_s, u"Domknij\tEnd"_s, {}, [this] { UseArrow(); });
}

void TFMasyGr::FormShow() {
    Paper->setFocus();
    QTimer::singleShot(0, this, [this] {
        platform::Guard([this] {
            if (IsOpen() && ObjectList.Count() == 0 && !AllPoints(fSession.Database()).empty()) AddPoints();
        });
    });
}

bool TFMasyGr::FormKeyDown(QKeyEvent& event) {
    if (focusWidget() == Poziom) return false;
    const auto shift = [this](int north, int east) {
        const TerrainRect now = Viewport.Window();
        Viewport.SetWindow(now.minx + north * now.Height() / 5, now.miny + east * now.Width() / 5,
                           Viewport.Enlargement());
        RedrawModel();
        return true;
    };
    switch (event.key()) {
        case Qt::Key_Up:
            return shift(-1, 0);
        case Qt::Key_Down:
            return shift(1, 0);
        case Qt::Key_Left:
            return shift(0, 1);
        case Qt::Key_Right:
            return shift(0, -1);
        case Qt::Key_Escape:
            Paper->CancelTool();
            [[fallthrough]];
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_End:
            UseArrow();
            return true;
    }
    return false;
}

// --- the view

void TFMasyGr::RedrawModel() {
    Paper->ValidateObjects();
    ShowState();
}

void TFMasyGr::ShowState() {
    for (const auto& [tool, button] : fToolButtons) button->setChecked(tool == Paper->DrawingTool());
    findChild<QWidget*>(u"UndoButton"_s)->setEnabled(ObjectList.CanUndo());
    findChild<QWidget*>(u"RedoButton"_s)->setEnabled(ObjectList.CanRedo());
}

void TFMasyGr::ShowAll() {
    Viewport.SetAllObjects(ObjectList);
    RedrawModel();
}

// Finishes a boundary that is being drawn.
void TFMasyGr::UseArrow() {
    Paper->Use<SketchTool>(dtArrow);
    ShowState();
}

// A file may have brought them.
static bool ShowsVolumes(const T_Object_List& model) {
    const terrain::ModelPoints points(model);  // which have their heights there
    return std::ranges::any_of(model.All<T_Text>(), [&](const T_Text* text) {
        return text->LayerNumber == kDescriptions && !points.At({text->X, text->Y});
    });
}

void TFMasyGr::StartPrint() {
    if (!ShowsVolumes(ObjectList))
        RefreshPointsFromTable();
    else if (!BringUpToDate())
        return;
    QPrinter& printer = fSession.The<DrawingPrinter>();
    const QSizeF page = printer.pageLayout().paintRect(QPageLayout::Millimeter).size();
    const auto print = [this, &printer](double x1, double y1, double x2, double y2) {
        if (ChoosePrinter(printer, this))
            PrintPage(printer, *Paper, fSession.Setup(), {std::min(x1, x2), std::min(y1, y2)});
    };
    Paper->Use<ConstRectTool>(print, Viewport.mm2t(page.height()), Viewport.mm2t(page.width()));
}

// --- files

void TFMasyGr::TakeName(const QString& file) {
    MapName = file;
    setWindowTitle(QFileInfo(file).fileName());
}

bool TFMasyGr::Save() {
    UseArrow();
    Prompts::FileQuestion question = ModelQuestion(u"Zapisz model"_s, fSession.Job().Folder(), kUnnamed);
    const auto file = MapName.isEmpty() ? Prompts::The().SaveFile(question) : MapName;
    if (!file) return false;

    const platform::BusyCursor busy;
    T_Object_List::Nodes nodes;
    for (const auto& node : ObjectList) nodes.push_back(node->Duplicate());
    nodes.push_back(std::make_unique<T_Text>(0, 0, Angle::FromGon(0), T_Text::Background::Plain,
                                             fSession.Setup().SzkicFont, Poziom->text(), kLevelLayer, 0));
    nodes.back()->Name =
        (QStringList(fKnown.join(u' ')) + terrain::LinesOf(fKeys, fSession.Job().Folder())).join(u'\t');
    T_Object_List withLevel;
    withLevel.RemoveList(std::move(nodes));
    terrain::OrFail(WriteSketchFile(*file, withLevel, Viewport));
    ObjectList.Modified = false;
    TakeName(*file);
    return true;
}

bool TFMasyGr::MayDrop(const QString& prefix) {
    UseArrow();
    if (!ObjectList.Modified) return true;
    const QString name = MapName.isEmpty() ? kUnnamed : QDir::toNativeSeparators(MapName);
    const auto answer =
        Prompts::The().Ask(prefix + name + u" zmienił się. Czy zapisać zmiany ?"_s, Prompts::Buttons::YesNoCancel);
    return answer == Prompts::Answer::No || (answer == Prompts::Answer::Yes && Save());
}

// A file that can't be read leaves the model as it is.
void TFMasyGr::Open() {
    if (!MayDrop({})) return;
    Prompts::FileQuestion question = ModelQuestion(u"Wczytaj model"_s, fSession.Job().Folder());
    const auto file = Prompts::The().OpenFile(question);
    if (!file) return;
    const platform::BusyCursor busy;
    terrain::OrFail(ReadSketchFile(*file, ObjectList, Viewport));
    fKnown.clear();
    fKeys.clear();
    TakeLevelText();
    TakeName(*file);
    terrain::FindDrawn(ObjectList);
    ObjectList.Modified = false;
    RefreshPointsFromTable();
    ShowAll();
}

void TFMasyGr::TakeLevelText() {
    const UndoOff unrecorded(ObjectList);
    const std::vector<T_Text*> texts = ObjectList.All<T_Text>();
    const auto level = std::ranges::find(texts, kLevelLayer, &T_Text::LayerNumber);
    if (level == texts.end()) return Poziom->clear();
    Poziom->setText(fSession.Format().FloatToStrExact(fSession.Setup().ndigh, StrToFloatBlank((*level)->Text)));
    const QStringList known = (*level)->Name.split(u'\t');
    fKnown = known[0].split(u' ', Qt::SkipEmptyParts);
    fKeys = terrain::KeysIn(known.mid(1), fSession.Job().Folder());
    ObjectList.Remove(**level);
}

}  // namespace fieldor
