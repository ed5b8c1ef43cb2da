#include "APPS/Fieldor/areas/terrain/windows/VolumeWindow.h"

#include <QLabel>
#include <QMdiSubWindow>

#include "APPS/Fieldor/areas/Boundary.h"
#include "APPS/Fieldor/areas/terrain/VolumeFile.h"
#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"
#include "APPS/Fieldor/areas/windows/PlotListDialog.h"
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/AllPoints.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Icons.h"

using namespace Qt::StringLiterals;
using platform::Prompts;
using platform::SpeedButton;
using platform::TwoLists;

namespace fieldor {
namespace {

// Proposed again for as long as the program runs.
struct LastVolumeChoices {
    explicit LastVolumeChoices(Session&) {}
    QString ranges, pattern, code, type = u"0"_s;
};

using PointTest = std::function<bool(const Punkt&)>;

PointTest LikePattern(const QString& text) {
    return [text](const Punkt& p) { return MatchPattern(p.Nr, text); };
}
PointTest WithCode(const QString& text) {
    return [text](const Punkt& p) { return p.kod == text; };
}
PointTest OfType(const QString& text) {
    const auto type = platform::ReadInt(text);
    if (!type) throw std::runtime_error(u"\"%1\" nie jest liczbą całkowitą"_s.arg(text).toStdString());
    return [type](const Punkt& p) { return p.typ == *type; };
}

const KnownWindow kThis(u"TFMasy"_s, [](Session& session, QWidget* owner) { return new TFMasy(session, owner); });

}  // namespace

TFMasy::TFMasy(Session& session, QWidget* owner)
    : Form(owner),
      fSession(session),
      RBTypObliczen(
          new platform::RadioGroup(u"Obliczenia:"_s, {u"Do poziomu odniesienia"_s, u"Różnica poziomów"_s}, 2)),
      Obwodnica(new QLineEdit),
      Poziom(new QLineEdit(u"0"_s)),
      fLevel(new QWidget),
      TabWyborListy(new QTabBar),
      fLists(new TwoLists({.source = "Lista punktów:", .chosen = "Wybrane punkty:", .sourceKeepsOrder = true})) {
    setObjectName(u"FMasy"_s);
    setWindowTitle(u"Obliczanie Objętości Mas Ziemi"_s);
    TabWyborListy->setObjectName(u"TabWyborListy"_s);
    TabWyborListy->addTab(u"Punkty górne"_s);
    TabWyborListy->addTab(u"Punkty dolne"_s);
    auto* all = new QVBoxLayout(this);
    all->addLayout(MakeButtons());
    all->addLayout(MakeInputs());
    all->addWidget(TabWyborListy);
    all->addWidget(fLists, 1);
    AddChoosers();
    InitCalcForm(session, *this);

    connect(RBTypObliczen, &platform::RadioGroup::Chosen, this, &TFMasy::ShowMode);
    connect(TabWyborListy, &QTabBar::currentChanged, this, [this](int tab) { ShowList(Which(tab)); });
    ShowMode();
    FillSourceList();
    OnShow = [this] {
        Obwodnica->setFocus();
        if (!Frame()) return;
        connect(Frame(), &QMdiSubWindow::aboutToActivate, this,
                [this] { platform::Guard([this] { FillSourceList(); }); });
    };
}

QLayout* TFMasy::MakeButtons() {
    auto* row = new QHBoxLayout;
    const auto add = [row](const QString& name, const QString& caption, const QString& hint, auto command) {
        auto* button = new SpeedButton(name, caption, hint, command);
        row->addWidget(button);
        return button;
    };
    add(u"OpenBtn"_s, u"Otwórz"_s, u"Odczyt zadania z pliku"_s, [this] { Open(); });
    add(u"SaveBtn"_s, u"Zachowaj"_s, u"Zapisz zadanie do pliku"_s, [this] { Save(); });
    add(u"SBCalc"_s, u"Oblicz"_s, u"Oblicz wszystko"_s, [this] { Calculate(); });
    add(u"SBPrint"_s, u"Raport"_s, u"Raport"_s, [this] { PrintReport(); });
    add(u"SBSzkic"_s, u"Szkic"_s, u"Szkic"_s, [this] { ShowSketch(); });
    add(u"SB3d"_s, u"3D"_s, u"Szkic trójwymiarowy"_s, [this] { Show3D(); });
    row->addStretch();
    row->addWidget(platform::ClosingButton(*this));
    return row;
}

QLayout* TFMasy::MakeInputs() {
    RBTypObliczen->setObjectName(u"RBTypObliczen"_s);
    RBTypObliczen->SetItemIndex(0);
    Obwodnica->setObjectName(u"Obwodnica"_s);
    Poziom->setObjectName(u"Poziom"_s);
    Poziom->setMaximumWidth(90);
    auto* plots = new SpeedButton(u"SBArea"_s, {}, u"Baza działek|Dodanie działki z bazy"_s, [this] { TakePlot(); });
    platform::ShowIconAlone(*plots, "table");

    auto* boundary = new QHBoxLayout;
    boundary->addWidget(new QLabel(u"Obrys obszaru (1,2,3,4...):"_s));
    boundary->addWidget(Obwodnica, 1);
    boundary->addWidget(plots);
    auto* level = new QHBoxLayout(fLevel);
    level->setContentsMargins({});
    level->addWidget(new QLabel(u"Poziom odniesienia:"_s));
    level->addWidget(Poziom);
    level->addStretch();

    auto* inputs = new QVBoxLayout;
    inputs->addWidget(RBTypObliczen);
    inputs->addLayout(boundary);
    inputs->addWidget(fLevel);
    return inputs;
}

void TFMasy::AddChoosers() {
    auto& last = fSession.The<LastVolumeChoices>();
    const auto by = [this](QString& remembered, const QString& title, const QString& prompt, auto test) {
        return [this, &remembered, title, prompt, test] { ChooseBy(remembered, title, prompt, test); };
    };
    const auto inRanges = [this](const QString& text) {
        return [ranges = PktRanges(text, IsAmong(fPoints))](const Punkt& p) { return ranges.Contains(p.Nr); };
    };
    fLists->AddButtons(
        {{"PrzedzialBtn", "1-7 ", "Wybór przedziałem",
          by(last.ranges, u"Wybór punktów od do"_s, u"Podaj przedział np: 1 10,30 60 lub 2,7,35"_s, inRanges)},
         {"WzorzecBtn", "12*", "Wybór wg. wzorca",
          by(last.pattern, u"Wybór punktów wg. wzorca"_s, u"Podaj wzorzec np: 12* lub *a"_s, LikePattern)},
         {"KodBtn", "kod", "Wybór wg. kodu punktu",
          by(last.code, u"Wybór punktów wg. kodu punktu"_s, u"Podaj kod"_s, WithCode)},
         {"SpeedButton3", "typ", "Wybór wg. typu punktu",
          by(last.type, u"Wybór punktów wg. typu punktu"_s, u"Podaj typ (0,1,2,..)"_s, OfType)}});
}

// --- the lists

void TFMasy::ShowMode() {
    TabWyborListy->setVisible(IsDifferenceMode());
    fLevel->setVisible(!IsDifferenceMode());
    if (!IsDifferenceMode()) TabWyborListy->setCurrentIndex(kUpper);
}

void TFMasy::ShowList(Which which) {
    if (std::exchange(fShown, which) == which) return;
    const QStringList numbers = std::exchange(fHidden, fLists->Texts(TwoLists::Chosen));
    fLists->MoveAll(TwoLists::Chosen);
    fLists->Choose(numbers);
}

QStringList TFMasy::Chosen(Which which) const { return which == fShown ? fLists->Texts(TwoLists::Chosen) : fHidden; }

// No volume could count the others, such as corners of plots and benchmarks.
QStringList TFMasy::Possible(QStringList numbers, const std::vector<Punkt>& points) const {
    QSet<QString> others;
    for (const Punkt& point : points)
        if (!point.HasHeight() || !fSession.Points().IsPlaced(point)) others << point.Nr;
    numbers.removeIf([&](const QString& nr) { return others.contains(nr); });
    return numbers;
}

// Marks and the place in the lists stay as long as the job has the same numbers.
void TFMasy::FillSourceList() {
    if (!fSession.HasJob()) return;
    const std::vector<Punkt> points = std::exchange(fPoints, AllPoints(fSession.Database()));
    QStringList before = NumbersOf(points), chosen = fLists->Texts(TwoLists::Chosen);
    const QStringList now = NumbersOf(fPoints);
    const PointKeys keys = std::exchange(fKeys, KeysOfPoints(fSession.Database()));
    if (fKeys == keys) return;
    const NewNumbers numbers = terrain::NewNumbersOf({points, keys}, {fPoints, fKeys}, before);
    for (QStringList* list : {&before, &chosen, &fHidden}) terrain::Renumber(*list, numbers);
    if (QString boundary = Obwodnica->text(); RenumberInPointList(boundary, numbers) > 0) Obwodnica->setText(boundary);
    QStringList gone = chosen + fHidden;
    // Of two surfaces, one may still have to be chosen.
    const bool isChosen = !IsDifferenceMode() || (!fHidden.isEmpty() && gone.size() > fHidden.size());
    const QStringList later = isChosen ? terrain::LaterBeside(gone, before, now) : QStringList();
    fLists->Offer({});
    fLists->Offer(now);
    fLists->Choose(chosen);
    const QSet known(now.begin(), now.end());
    gone.removeIf([&](const QString& nr) { return known.contains(nr); });
    gone.removeDuplicates();
    fHidden.removeIf([&](const QString& nr) { return !known.contains(nr); });
    fSession.Mesg().log(u"Wybranych punktów nie ma już w bazie i nie liczą się do objętości", Possible(gone, points));
    TellNotChosen(later);
}

void TFMasy::TellNotChosen(const QStringList& later) {
    fSession.Mesg().log(u"Nowych punktów nie wybrano i nie liczą się do objętości", Possible(later, fPoints));
}

void TFMasy::ChooseBy(QString& remembered, const QString& title, const QString& prompt,
                      const std::function<PointTest(const QString&)>& test) {
    const auto answer = Prompts::The().Input(title, prompt, remembered);
    if (!answer || answer->isEmpty()) return;
    remembered = *answer;
    const PointTest wanted = test(*answer);
    fLists->ChooseIf([&](int entry) { return wanted(fPoints[entry]); });
}

void TFMasy::TakePlot() {
    const std::vector<TDzialka> plots = TDlgArea(fSession).Choose();
    if (plots.empty()) return;
    const TDzialka& dz = plots.front();
    if (!dz.all)
        fSession.Mesg().error(u"Działka %1 ma za długą obwodnicę, będzie przedstawiona symbolicznie"_s.arg(dz.nr));
    Obwodnica->setText(dz.all ? dz.obwodnica : dz.nr + u": *****"_s);
}

// --- the file

void TFMasy::Save() {
    terrain::VolumeFile file{IsDifferenceMode(), terrain::NumberIn(Poziom->text()), Obwodnica->text()};
    file.known = Possible(NumbersOf(fPoints), fPoints);
    const auto path = AskFileToSave(fSession);
    if (!path) return;
    if (!ParseBoundaryDescription(fSession, file.description, file.boundary)) file.boundary.clear();
    for (const Which which : {kUpper, kLower})
        for (const QString& nr : Chosen(which))
            if (Punkt p; fSession.Points().FindPkt(nr, p)) (which == kUpper ? file.upper : file.lower).push_back(p);
    file.keys = terrain::LinesOf(fKeys, fSession.Job().Folder());
    terrain::OrFail(terrain::WriteVolumeFile(*path, file, fSession.Setup()));
}

// Returns the number under which the job has it now.
QString TFMasy::StoreFromFile(const Punkt& point) {
    Points& points = fSession.Points();
    if (Punkt own; points.FindPkt(point.Nr, own) && terrain::LieWithinACentimetre(own, point)) return point.Nr;
    if (const QString why = points.WhatIsWrongWith(point); !why.isEmpty()) {
        fSession.Mesg().error(u"Punkt %1: %2"_s.arg(point.Nr, why));
        return point.Nr;
    }
    const QString nr = points.SavePkt(point);
    return nr.isEmpty() ? point.Nr : nr;
}

static void Renumber(terrain::VolumeFile& file, const NewNumbers& numbers) {
    for (auto* points : {&file.boundary, &file.upper, &file.lower})
        for (Punkt& point : *points) point.Nr = numbers.value(point.Nr, point.Nr);
    RenumberInPointList(file.description, numbers);
}

static void TakeNewNumbers(terrain::VolumeFile& file, Session& session) {
    platform::Database& job = session.Database();
    const PointKeys keys = terrain::KeysIn(file.keys, session.Job().Folder());
    const NewNumbers numbers =
        terrain::NewNumbersOf({file.Points(), keys}, {AllPoints(job), KeysOfPoints(job)}, file.known);
    Renumber(file, numbers);
    terrain::Renumber(file.known, numbers);
}

// A corner that was saved without one doesn't lie elsewhere now.
static void TakeNewHeights(terrain::VolumeFile& file, Points& job) {
    for (auto* points : {&file.boundary, &file.upper, &file.lower})
        for (Punkt& point : *points)
            if (Punkt own; !point.HasHeight() && job.FindPkt(point.Nr, own) &&
                           terrain::LieWithinACentimetre(own, {.X = point.X, .Y = point.Y, .H = own.H}))
                point.H = own.H;
}

// The job may have other points under the same numbers, or have corrected these since the file was written. Those of
// the file then stay out, or go by new numbers. So do those that it has deleted since.
void TFMasy::StorePointsFromFile(terrain::VolumeFile& file) {
    const auto liesElsewhere = [this](const QString& nr, const Punkt& point) {
        Punkt own;
        return fSession.Points().FindPkt(nr, own) && !terrain::LieWithinACentimetre(own, point);
    };
    const auto isGone = [this](const Punkt& point) {
        Punkt own;
        return !fSession.Points().FindPkt(point.Nr, own);
    };
    QStringList known, gone;
    for (const auto* points : {&file.boundary, &file.upper, &file.lower})
        for (const Punkt& point : *points) {
            if (isGone(point)) gone << point.Nr;
            if (liesElsewhere(point.Nr, point)) known << point.Nr;
        }
    known.removeDuplicates();
    gone.removeDuplicates();
    const bool keepsOld = fSession.Setup().kolizja == kKeepOld;
    const bool leavesOut = !keepsOld && !known.isEmpty() &&
                           !Prompts::The().AskToLose(ForBox(NamePoints(
                               u"Punkty leżą w obiekcie gdzie indziej niż w pliku. Wczytać je z pliku? Jeżeli nie, "
                               "objętość będzie liczona z punktów obiektu",
                               known)));
    const bool leavesGone = !fPoints.empty() && !gone.isEmpty() &&
                            !Prompts::The().AskToLose(
                                ForBox(NamePoints(u"Punktów z pliku nie ma w obiekcie. Wczytać je? Jeżeli je usunięto, "
                                                  "odpowiedz \"Nie\"",
                                                  gone)));

    NewNumbers numbers;
    QStringList elsewhere;
    for (const auto* points : {&file.boundary, &file.upper, &file.lower})
        for (const Punkt& point : platform::Stepping(u"Zapis punktów"_s, *points)) {
            if (numbers.contains(point.Nr)) continue;
            numbers[point.Nr] = point.Nr;
            if ((leavesOut && liesElsewhere(point.Nr, point)) || (leavesGone && isGone(point))) continue;
            const QString nr = numbers[point.Nr] = StoreFromFile(point);
            if (liesElsewhere(nr, point)) elsewhere << nr;
        }
    Renumber(file, numbers);
    fSession.Mesg().warning(u"Objętość będzie liczona z punktów obiektu, które leżą gdzie indziej niż w pliku",
                            elsewhere);
}

// A plot that has this boundary already keeps its area.
void TFMasy::StorePlotFromFile(const QString& nr, const std::vector<Punkt>& boundary) {
    if (!SavePlotBoundary(fSession, nr, boundary, 0)) return;
    if (const auto plot = FindPlotByNumber(fSession, nr); plot && plot->pole == 0)
        SavePlotBoundary(fSession, nr, boundary, BoundaryArea(fSession.Setup(), boundary));
}

void TFMasy::Open() {
    const auto path = AskFileToOpen(fSession);
    if (!path) return;
    terrain::VolumeFile file = terrain::OrFail(terrain::ReadVolumeFile(*path));
    TakeNewNumbers(file, fSession);
    TakeNewHeights(file, fSession.Points());
    StorePointsFromFile(file);
    if (IsPlotReference(file.description) && !file.boundary.empty())
        StorePlotFromFile(ReferencedPlot(file.description), file.boundary);

    fResult.reset();
    RBTypObliczen->SetItemIndex(file.difference);
    ShowMode();
    Poziom->setText(fSession.Format().FloatToStrExact(fSession.Setup().ndigh, file.level));
    Obwodnica->setText(file.description);
    TabWyborListy->setCurrentIndex(kUpper);
    fLists->MoveAll(TwoLists::Chosen);
    FillSourceList();
    fLists->Choose(NumbersOf(file.upper));
    fHidden = NumbersOf(file.lower);
    if (Prompts::The().AskYesNo(u"Przeliczyć te dane?"_s)) Calculate();
    const QStringList counted = NumbersOf(file.upper) + NumbersOf(file.lower);
    if (!file.known.isEmpty()) TellNotChosen(terrain::LaterBeside(counted, file.known + counted, NumbersOf(fPoints)));
}

}  // namespace fieldor
