#include "APPS/Fieldor/areas/windows/AreasWindow.h"

#include <QCheckBox>
#include <QPointer>
#include <QVBoxLayout>

#include <QScopedValueRollback>
#include "APPS/Fieldor/areas/AreaAdjustment.h"
#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/windows/PlotBoundaryWindow.h"
#include "APPS/Fieldor/areas/windows/PlotListDialog.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/geometry/Misclosure.h"
#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using platform::Field;
using platform::Prompts;

static constexpr char kInBase[] = "inBase";      // the area that the complex had there, in square metres
static constexpr char kAdjusted[] = "adjusted";  // to the given area, since the user has computed them

TFPole::TFPole(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what), AutoSave(new QCheckBox) {
    AutoSave->setObjectName(QStringLiteral("AutoSave"));
    AutoSave->setText(QStringLiteral("Automatyczny odczyt i zapis do bazy działek"));
    AutoSave->setProperty(TaskSwitches::kIsOption, true);
    AutoSave->setChecked(session.Setup().BazaDzialek);
    connect(AutoSave, &QCheckBox::toggled, this, [&session](bool on) { session.Setup().BazaDzialek = on; });
    static_cast<QVBoxLayout*>(layout())->insertWidget(2, AutoSave);

    for (const QStringView area : {kWholeArea, kSumOfAreas})
        Ms[area].OnGetText = [this](const Field& f) { return f.IsNull() ? QString() : FormatArea(*f.Number()); };
    Dt[u"Area"].OnGetText = [this](const Field& f) { return f.IsNull() ? QString() : FormatArea(*f.Number()); };
    Ms[kAreaUnit].OnChange = [this](Field&) { ChangeUnit(); };
    Ms[kDecimals].OnChange = [this](Field&) { Ms[kSumOfAreas].Clear(); };  // it was that of the areas as shown
    Ms.DataChange = [this, before = Ms.DataChange] {
        before();
        fUnit = Scale().unit;
    };
    Ms[kComplexNr].OnValidate = [this](Field& name) {
        const auto area = AreaInBase(name.Text());
        if (area) Ms[kWholeArea].Set(*area);
        SetState(kInBase, area ? Scale().SquareMetres(*area) : QVariant());
    };
    Ms[kComplexNr].OnSetText = [this](Field& name, const QString& typed) {  // a typed area may stand beside any name
        const auto former = AreaInBase(name.Text());
        const double given = Scale().RoundArea(Ms[kWholeArea].Number().value_or(0));
        if (typed != name.Text() && given == former) Ms[kWholeArea].Clear();
        name.Set(typed);
    };
    Dt[u"Name"].OnValidate = [this](Field&) { TakeFromBase(); };
    Dt[u"Name"].OnSetText = [this](Field& name, const QString& typed) {
        const QString former = name.Text(), boundary = Dt[u"Str"].Text();
        name.Set(typed);
        if (!boundary.isEmpty() && Dt[u"Str"].Text() != boundary)
            Program().Mesg().warning(
                QStringLiteral("Działka %1 jest już w bazie: wiersz ma teraz jej obwodnicę i pole").arg(name.Text()));
        else if (AutoSave->isChecked() && former != typed && FindPlotByNumber(Program(), former))
            Program().Mesg().log(
                QStringLiteral("W bazie działek pozostała też działka %1. Usuń ją, jeżeli zmienił się tylko jej numer")
                    .arg(former));
    };
    Dt[u"Str"].OnSetText = [this](Field&, const QString& typed) { TypeBoundary(typed); };
    Dt[u"Str"].OnChange = [this](Field&) { ComputeOncePosted(); };
    Dt.AfterDelete = [this] { Ms[kSumOfAreas].Clear(); };
    Dt.AfterPost = [this] { StorePlot(); };
    Grid->OnColEnter = [this] {  // a reference isn't for typing
        if (Grid->SelectedField() == u"Str" && IsPlotReference(Dt[u"Str"].Text())) Grid->SelectField(u"Area");
    };
    Grid->OnDblClick = [this] { OpenPlot(); };
    MakeExchangeMenus();
}

void TFPole::ShowColumns() {
    TaskWindow::ShowColumns();
    for (const char* option : {"F3", "TYP1", "Nr5", "TYP2"}) ShowInput(option, IsOn("OpcjeCB"));
}

AreaScale TFPole::Scale() {
    const TSetup& setup = Program().Setup();
    return {int(Ms[kAreaUnit].Integer(setup.jedn_pol)),
            int(std::clamp<std::int64_t>(Ms[kDecimals].Integer(setup.ndigpl), 0, 8))};
}

// As it is shown: what nobody sees would be a misclosure of the plots.
std::optional<double> TFPole::AreaInBase(const QString& nr) {
    const auto plot = AutoSave->isChecked() ? FindPlotByNumber(Program(), nr) : std::nullopt;
    if (!plot || plot->pole <= 0) return {};
    return Scale().RoundArea(Scale().InUnit(plot->pole));
}

// Of the complex. One that is that of the plot base follows it.
double TFPole::GivenTotal() {
    const double given = Ms[kWholeArea].Number().value_or(0);
    const auto now = AreaInBase(Ms[kComplexNr].Text());
    if (!now) return given;
    const bool wasThere = std::abs(Scale().SquareMetres(given) - State(kInBase).toDouble()) < 0.001;
    SetState(kInBase, Scale().SquareMetres(*now));
    if (given <= 0 || *now == given || !wasThere) return given;
    Ms[kWholeArea].Set(*now);
    Program().Mesg().log(QStringLiteral("Pole kompleksu %1 wzięto ponownie z bazy działek: %2, a było %3")
                             .arg(Ms[kComplexNr].Text(), FormatArea(*now), FormatArea(given)));
    return *now;
}

QString TFPole::FormatArea(double area) { return Program().Format().FloatToStrRound(Scale().decimals, area); }

// The areas are stored as they are shown, so a task keeps the unit that the options had when it got them.
void TFPole::KeepUnit() {
    const AreaScale scale = Scale();
    const QScopedValueRollback unchanged(Ms[kAreaUnit].OnChange, {});
    if (Ms[kAreaUnit].IsNull()) Ms[kAreaUnit].Set(scale.unit);
    if (Ms[kDecimals].IsNull()) Ms[kDecimals].Set(scale.decimals);
    fUnit = scale.unit;
}

void TFPole::MsNewRecord() {
    TaskWindow::MsNewRecord();
    KeepUnit();
}

void TFPole::ChangeUnit() {
    const AreaScale before{fUnit}, now = Scale();
    {  // a row that is being typed belongs to the unit before
        const QScopedValueRollback unchanged(Ms[kAreaUnit].OnChange, {});
        Ms[kAreaUnit].Set(before.unit);
        Dt.PostIfModified();
        Ms[kAreaUnit].Set(now.unit);
    }
    const auto convert = [&](Field& area) {
        if (!area.IsNull()) area.Set(now.InUnit(before.SquareMetres(*area.Number())));
    };
    try {
        const QScopedValueRollback baseStays(Dt.AfterPost, {});
        ForEachRow([&] {
            for (const QStringView area : kAreas) convert(Dt[area]);
            Dt.PostIfModified();
        });
    } catch (...) {  // the rows are taken back, and keep their meaning only in the old unit
        const QScopedValueRollback unchanged(Ms[kAreaUnit].OnChange, {});
        Ms[kAreaUnit].Set(fUnit = before.unit);
        throw;
    }
    fUnit = now.unit;
    const QScopedValueRollback unchanged(Ms[kDecimals].OnChange, {});
    Ms[kDecimals].Set(2 * now.unit);
    convert(Ms[kWholeArea]);
    convert(Ms[kSumOfAreas]);
}

double TFPole::Sum(const std::vector<double>& areas) {
    double sum = 0;
    for (const double area : areas) sum += Scale().RoundArea(area);
    return Scale().RoundArea(sum);
}

std::vector<double> TFPole::Areas() {
    std::vector<double> areas;
    ForEachRow([&] { areas.push_back(Dt[u"Area"].Number().value_or(0)); });
    return areas;
}

std::vector<double> TFPole::AreasToAdjust() {
    std::vector<double> areas;
    ForEachRow([&] { areas.push_back(AreaToAdjust().value_or(0)); });
    return areas;
}

std::optional<double> TFPole::GivenArea() {
    const auto given = Dt[u"AreaGiven"].Number();
    return given || !Dt[u"AreaCalc"].IsNull() ? given : Dt[u"Area"].Number();
}

std::optional<double> TFPole::AreaToAdjust() {
    const auto given = GivenArea();
    return given ? given : Dt[u"AreaCalc"].Number();
}

std::vector<std::vector<Punkt>> TFPole::Boundaries() {
    std::vector<std::vector<Punkt>> all;
    ForEachRow([&] {
        if (auto boundary = FindBoundary(Program(), Dt[u"Str"].Text())) all.push_back(std::move(*boundary));
    });
    return all;
}

// The current row's, in the plane reduced to the ground. A boundary that can't be read leaves the area as it is: that
// may come from a register.
void TFPole::ComputeAreas() {
    fTyped = false;
    if (Dt[u"Str"].IsNull()) return Dt[u"Area"].Set(AreaToAdjust());
    std::vector<Punkt> boundary;
    if (!ParseBoundaryDescription(Program(), Dt[u"Str"].Text(), boundary, CurrentRun()) || boundary.size() < 3) return;
    const double area = Scale().InUnit(BoundaryArea(Program().Setup(), boundary));
    const auto before = AreaToAdjust();
    const bool isOther = before && Scale().RoundArea(*before) != Scale().RoundArea(area);
    if (isOther && GoesOnBehindAGap(Dt[u"Str"].Text()))
        Program().Mesg().warning(
            QStringLiteral("Pole działki %1 było inne (%2)").arg(ThisPlot().nr, FormatArea(*before)) +
            kCountsBehindGap);
    else if (isOther && Dt[u"AreaCalc"].IsNull())
        Program().Mesg().log(fTold = NoLongerGiven(ThisPlot().nr, FormatArea(*before)));
    Dt[u"Area"].Set(area);
    Dt[u"AreaCalc"].Set(area);
    Dt[u"AreaGiven"].Clear();
    WarnOfPartialPlot(Program(), ThisPlot().nr);
    WarnOfCrossingSides(Program(), ThisPlot().nr, boundary);
    TellLackOfCorrection(Program(), Scale(), boundary, CurrentRun());
}

std::optional<double> TFPole::AreaNow() {
    const auto boundary = FindBoundary(Program(), Dt[u"Str"].Text());
    if (!boundary || boundary->size() < 3) return {};
    return Scale().InUnit(BoundaryArea(Program().Setup(), *boundary));
}

// Corners or reductions have changed since the current row's was computed.
bool TFPole::IsOutdated() {
    const auto computed = Dt[u"AreaCalc"].Number(), now = computed ? AreaNow() : std::nullopt;
    return now && Scale().RoundArea(*computed) != Scale().RoundArea(*now);
}

QStringList TFPole::MovedInRows() {
    QStringList plots;
    for (int row = 0; row < Dt.Count(); ++row)
        Dt.Peek(row, [&] {
            if (IsOutdated()) plots << Dt[u"Name"].Text();
        });
    return plots;
}

QString TFPole::MovedQuestion(const QStringList& plots) {
    return QStringLiteral("Pola działek są inne niż z obecnych punktów i opcji (%1), odświeżyć ?")
        .arg(ListPoints(plots));
}

bool TFPole::IsAdjusted() {
    const auto computed = Dt[u"AreaCalc"].Number(), before = computed ? computed : Dt[u"AreaGiven"].Number();
    return before && ShownArea(before) != ShownArea(Dt[u"Area"].Number());
}

// It has all corners of the other one, and perhaps more on its sides, or nearly there.
static bool LiesAlong(const std::vector<Punkt>& boundary, const std::vector<Punkt>& other) {
    constexpr double kBeside = 0.5;
    const auto isCorner = [&](const Punkt& p) { return std::ranges::count(boundary, p.Nr, &Punkt::Nr) > 0; };
    const auto isBeside = [&](const Punkt& p) {
        for (size_t i = 0; i < other.size(); ++i) {
            const Punkt &from = other[i], &to = other[(i + 1) % other.size()];
            if (SnapToSegment(p.X, p.Y, from.X, from.Y, to.X, to.Y, kBeside)) return true;
        }
        return false;
    };
    return std::ranges::all_of(other, isCorner) && std::ranges::all_of(boundary, isBeside);
}

// A new division may have given them another boundary there. One that has no corner in common is a plot of another
// district, and land uses of many plots have one name.
void TFPole::TellOtherInBase() {
    if (PlotWord() != u"Działka") return;
    const auto shownArea = [&](const std::vector<Punkt>& boundary) {
        return Scale().RoundArea(Scale().InUnit(BoundaryArea(Program().Setup(), boundary)));
    };
    QStringList plots;
    ForEachRow([&] {
        const QString nr = Dt[u"Name"].Text();
        const auto here = FindBoundary(Program(), Dt[u"Str"].Text());
        const auto inBase = FindBoundary(Program(), PlotReferenceText(nr));
        if (here && inBase && std::ranges::find_first_of(*here, *inBase, {}, &Punkt::Nr, &Punkt::Nr) != here->end() &&
            (shownArea(*here) != shownArea(*inBase) || !LiesAlong(*here, *inBase)))
            plots << nr;
    });
    Program().Mesg().warning(
        u"Działki mają w bazie inną obwodnicę. Jeżeli właściwą, skasuj ich wiersze i dodaj działki ponownie z bazy. "
        u"Jeżeli nie, popraw je w bazie",
        plots);
}

// One that was divided, renamed or turned round may also be in the base as it was.
void TFPole::TellCountedTwice() {
    QStringList plots, twice;
    std::vector<std::vector<Punkt>> boundaries;
    ForEachRow([&] {
        const auto boundary = FindBoundary(Program(), Dt[u"Str"].Text());
        if (!boundary || PolygonAreaPkt(*boundary) == 0) return;
        plots << Dt[u"Name"].Text();
        boundaries.push_back(*boundary);
    });
    for (const auto& [plot, other] : FindOverlaps(boundaries)) twice << plots[plot] << plots[other];
    twice.removeDuplicates();
    Program().Mesg().warning(u"Działki leżą na sobie i liczą się podwójnie", twice);
}

// They were adjusted to another area, or before a plot was added.
void TFPole::TellOtherSum() {
    const double sum = Sum(Areas()), given = Scale().RoundArea(Ms[kWholeArea].Number().value_or(0));
    if (given > 0 && sum != given && sum != Sum(AreasToAdjust()))
        Program().Mesg().warning(
            QStringLiteral("Suma pól działek (%1) nie jest podanym polem kompleksu (%2): wyrównaj je ponownie")
                .arg(FormatArea(sum), FormatArea(given)));
}

void TFPole::SBPrintClick() {
    ComputeIfChanged();
    TellOtherInBase();  // first, so that the report stands in front
    TaskWindow::SBPrintClick();
    TellCountedTwice();
    TellOtherSum();
}

void TFPole::ComputeOncePosted() {
    fTyped = true;
    Ms[kSumOfAreas].Clear();  // the sum was that of other plots
}

void TFPole::ComputeTyped() {
    if (fTyped && !Dt[u"Str"].IsNull()) ComputeAreas();
}

void TFPole::GridColExit() { ComputeTyped(); }

void TFPole::DtBeforePost() {
    ComputeTyped();
    StoreUnderNewNumber();
}

// Of a row that refers to its boundary in the base. The user may delete the plot that has the former number there.
void TFPole::StoreUnderNewNumber() {
    const TDzialka plot = ThisPlot();
    const auto isInBase = [&](const QString& nr) { return FindPlotByNumber(Program(), nr).has_value(); };
    if (!AutoSave->isChecked() || IsUnattended() || !IsPlotReference(plot.obwodnica)) return;
    if (isInBase(plot.nr) || !isInBase(ReferencedPlot(plot.obwodnica)) ||
        !SavePlotRecord(Program(), plot, CurrentRun()))
        return;
    const QScopedValueRollback sameBoundary(Dt[u"Str"].OnChange, {});
    Dt[u"Str"].Set(PlotReferenceText(plot.nr));
}

// In a batch, given areas stay: only the user puts the computed ones in their place. Adjusted ones are spread anew,
// unless the given area of the complex or its plots have changed: then they wait for the user. Without a given area,
// nothing is left to adjust plots to whose corners have moved.
void TFPole::SBCalcClick() {
    KeepUnit();
    Ms.PostIfModified();
    Dt.PostIfModified();
    if (Ms.Id() == 0) return Program().Mesg().error(QStringLiteral("Za mało danych"));
    const bool isBatch = IsUnattended();
    if (!isBatch && AutoSave->isChecked()) TellOtherInBase();  // before the user is asked which to keep there
    const double before = Ms[kWholeArea].Number().value_or(0), given = GivenTotal(), sum = Sum(Areas());
    const bool isAdjusted =
        before > 0 && sum == Scale().RoundArea(before) && (State(kAdjusted).toBool() || sum != Sum(AreasToAdjust()));
    const bool spreads = isBatch && isAdjusted && (given != before || !MovedInRows().isEmpty());
    const auto stays = [&] { return isBatch && (given > 0 || GivenArea() || !IsOutdated()); };
    QStringList adjusted;
    ForEachRow([&] {
        if (IsAdjusted() && !stays()) adjusted << ThisPlot().nr;
    });
    Program().Mesg().log(kNoLongerAdjusted, adjusted);
    ForEachRow([&] {
        if (isBatch && GivenArea()) {
            if (!isAdjusted) FollowBase();
            return;
        }
        const auto area = Dt[u"Area"].Number();
        const bool staysAdjusted = stays() && area != Dt[u"AreaCalc"].Number();
        if (adjusted.contains(ThisPlot().nr)) fTold = NoLongerGiven(ThisPlot().nr, FormatArea(*area));
        ComputeAreas();
        if (staysAdjusted) Dt[u"Area"].Set(area);
        const QScopedValueRollback base(Dt.AfterPost, staysAdjusted && !spreads ? nullptr : Dt.AfterPost);
        Dt.PostIfModified();
    });
    const double computed = Sum(AreasToAdjust());
    Ms[kSumOfAreas].Set(computed);
    if (spreads) {
        const auto [deviation, isOverLimit] = Deviation(computed - given);
        if (isOverLimit) Program().Mesg().warning(OverLimit(deviation));
        Spread(given);
    }
    if (!isBatch)
        SetState(kAdjusted, {});
    else
        TellOtherSum();
    Ms.PostIfModified();
}

std::pair<QString, bool> TFPole::Deviation(double dp) {
    const double mp = Ms[kPointError].Number().value_or(0);
    const double allowed = Scale().RoundArea(Scale().InUnit(AllowedAreaDeviation(Boundaries(), mp > 0 ? mp : 0.1)));
    return {QStringLiteral("Odchyłka pola powierzchni dp=%1\r\nOdchyłka dopuszczalna  dpmax=%2\r\n")
                .arg(FormatArea(dp), FormatArea(allowed)),
            std::abs(Scale().RoundArea(dp)) > allowed};
}

// A plot that was adjusted in another complex, say, has a misclosure of its own. The area of one that has none yet
// would go to the others.
void TFPole::TellWhatIsAdjusted() {
    QStringList asGiven, without;
    ForEachRow([&] {
        const auto given = GivenArea(), now = AreaNow();
        if (given && now && Scale().RoundArea(*given) != Scale().RoundArea(*now)) asGiven << Dt[u"Name"].Text();
        if (!AreaToAdjust()) without << Dt[u"Name"].Text();
    });
    Program().Mesg().warning(u"Wyrównane będą pola podane, a nie obliczone z punktów. Działki", asGiven);
    Program().Mesg().warning(u"Wyrównanie pominie działki, które nie mają jeszcze pola", without);
}

void TFPole::SBWyrClick() {
    Ms.PostIfModified();
    if (Ms.Id() == 0) return Program().Mesg().error(QStringLiteral("Za mało danych"));
    ComputeIfChanged();
    const double sum = Sum(AreasToAdjust());
    const double given = GivenTotal();
    Ms[kSumOfAreas].Set(sum);
    Ms.PostIfModified();
    if (given <= 0) return Program().Mesg().error(QStringLiteral("Wyrównanie możliwe po podaniu pola kompleksu"));
    if (sum == 0)
        return Program().Mesg().error(QStringLiteral(
            "Pól nie wyrównano, bo działki mają razem pole 0. Wpisz ich obwodnice albo dodaj działki z bazy działek"));
    if (IsSpread(given)) {
        ForEachRow([&] {  // in another list they may have been computed again, and stored so
            const auto plot = FindPlotByNumber(Program(), Dt[u"Name"].Text());
            if (plot && HasBoundaryOf(*plot)) StorePlot();
        });
        return KeepAdjusted();
    }
    TellWhatIsAdjusted();
    const auto [deviation, isOverLimit] = Deviation(sum - given);
    if (sum != given && !Prompts::The().AskYesNo(deviation + QStringLiteral("rozrzucić?"),
                                                 isOverLimit ? Prompts::Icon::Loss : Prompts::Icon::Information))
        return;
    Spread(given);
}

// The plots add up to it, and each has its share: one that was added since has none yet.
bool TFPole::IsSpread(double given) {
    const std::vector<double> adjusted = AdjustAreas(AreasToAdjust(), given, Scale());
    bool isSpread = true;
    ForEachRow([&, next = adjusted.begin()]() mutable {
        isSpread &= Scale().RoundArea(Dt[u"Area"].Number().value_or(0)) == Scale().RoundArea(*next++);
    });
    return isSpread;
}

// Their next correction is spread too, also when nothing is left to spread now.
void TFPole::KeepAdjusted() {
    SetState(kAdjusted, true);
    Ms.PostIfModified();
}

void TFPole::Spread(double given) {
    const std::vector<double> adjusted = AdjustAreas(AreasToAdjust(), given, Scale());
    ForEachRow([&, next = adjusted.begin()]() mutable {
        const double area = *next++;
        if (area == Dt[u"Area"].Number().value_or(0)) return;
        Dt[u"AreaGiven"].Set(GivenArea());
        Dt[u"Area"].Set(area);
        Dt.PostIfModified();
    });
    KeepAdjusted();
}

static QString BoundaryOf(const TDzialka& plot) { return plot.all ? plot.obwodnica : PlotReferenceText(plot.nr); }

bool TFPole::HasBoundaryOf(const TDzialka& plot) {
    QStringList now;
    ReadPointList(Dt[u"Str"].Text(), now);
    return now.join(u' ') == BoundaryOf(plot) || Dt[u"Str"].Text() == BoundaryOf(plot);
}

// The area stays when the plot has none and the boundary is the same.
void TFPole::TakePlot(const TDzialka& plot) {
    const bool isSame = HasBoundaryOf(plot);
    if (!isSame) Dt[u"Str"].Set(BoundaryOf(plot));
    if (plot.pole <= 0 && !plot.all) ComputeOncePosted();  // the same reference, but maybe to other corners
    if (plot.pole <= 0) return;
    Ms[kSumOfAreas].Clear();
    fTyped = false;
    const double area = Scale().InUnit(plot.pole);
    if (isSame && Dt[u"Area"].Number() == area) return;  // adjusted here, say
    const double computed = plot.given ? Scale().InUnit(plot.computed) : area;
    Dt[u"Area"].Set(area);
    Dt[u"AreaCalc"].Set(computed > 0 ? std::optional(computed) : std::nullopt);
    Dt[u"AreaGiven"].Set(plot.given ? std::optional(area) : std::nullopt);
}

void TFPole::TakeFromBase() {
    if (!AutoSave->isChecked()) return;
    const TDzialka typed = ThisPlot();
    const auto plot = FindPlotByNumber(Program(), typed.nr);
    if (plot && !plot->obwodnica.isEmpty()) return TakePlot(*plot);
    if (!typed.given) ComputeOncePosted();  // the base gets it as its corners lie now
}

// The row has the area that the plot had there, and may have been adjusted to another one since.
void TFPole::FollowBase() {
    const auto plot = AutoSave->isChecked() ? FindPlotByNumber(Program(), Dt[u"Name"].Text()) : std::nullopt;
    const auto given = Dt[u"AreaGiven"].Number();
    if (!plot || !given || given != Dt[u"Area"].Number() || !HasBoundaryOf(*plot)) return;
    const QScopedValueRollback baseStays(Dt.AfterPost, {});
    TakePlot(*plot);
    Dt.PostIfModified();
}

TDzialka TFPole::ThisPlot() {
    const auto area = Dt[u"Area"].Number(), computed = Dt[u"AreaCalc"].Number();
    return {.nr = Dt[u"Name"].Text(),
            .obwodnica = Dt[u"Str"].Text(),
            .pole = Scale().SquareMetres(area.value_or(0)),
            .given = GivenArea() || area != computed,
            .computed = Scale().SquareMetres(computed.value_or(0))};
}

void TFPole::StorePlot() {
    const QString told = std::exchange(fTold, {});
    const TDzialka plot = ThisPlot();
    QStringList numbers;
    // A long boundary is there already, and takes the area that belongs to it.
    const auto isThere = [&] {
        return ReferencedPlot(plot.obwodnica) == plot.nr && FindPlotByNumber(Program(), plot.nr) && !IsOutdated();
    };
    const bool readable =
        IsPlotReference(plot.obwodnica) ? isThere() : ReadPointList(plot.obwodnica, numbers).isEmpty();
    // A batch brings none back that was deleted or got another number.
    const auto wasRemoved = [&] { return IsUnattended() && !FindPlotByNumber(Program(), plot.nr); };
    if (!AutoSave->isChecked() || !readable || wasRemoved()) return;
    const auto former = FindPlotByNumber(Program(), plot.nr);
    if (!SavePlotRecord(Program(), plot, CurrentRun())) return;
    if (const QString lost = LostGiven(former); lost != told && !lost.isEmpty()) Program().Mesg().log(lost);
}

QString TFPole::LostGiven(const std::optional<TDzialka>& former) {
    const auto now = former && former->given ? FindPlotByNumber(Program(), former->nr) : std::nullopt;
    const auto shown = [&](const TDzialka& plot) { return FormatArea(Scale().InUnit(plot.pole)); };
    return now && !now->given && shown(*former) != shown(*now) ? NoLongerGiven(now->nr, shown(*former)) : QString();
}

// A boundary is never cut to what fits: a longer one goes into the plot base, and the row refers to it.
void TFPole::TypeBoundary(const QString& typed) {
    if (typed != Dt[u"Str"].Text()) {  // the area was that of another boundary
        if (const auto given = GivenArea(); given && Dt[u"AreaCalc"].IsNull() && !typed.isEmpty())
            Program().Mesg().log(fTold = NoLongerGiven(Dt[u"Name"].Text(), FormatArea(*given)));
        for (const QStringView area : kAreas) Dt[area].Clear();
    }
    if (typed.size() <= kLongestBoundary) return Dt[u"Str"].Set(typed);
    TDzialka plot = ThisPlot();
    if (plot.nr.isEmpty()) throw platform::DataError(QStringLiteral("Dopisz numer działki"));
    if (!Prompts::The().AskYesNo(
            QStringLiteral("Obwodnica nie mieści się w tabeli - czy przełaczyć w tryb formularza ?")))
        throw platform::Abort();
    plot.obwodnica = typed;
    plot.pole = 0;
    if (!SavePlotRecord(Program(), plot, CurrentRun())) throw platform::Abort();
    Dt[u"Str"].Set(PlotReferenceText(plot.nr));
    platform::AtCommandEnd([here = QPointer(this), nr = plot.nr] {
        if (!here) return;
        platform::RunCommand([&] {
            if (here->Dt.FindKey({{u"Name", nr}})) here->OpenPlot();
        });
    });
}

// In the window of the plot base, which gives it back when it is closed.
void TFPole::OpenPlot() {
    Dt.PostIfModified();
    TDzialka plot = ThisPlot();
    if (IsPlotReference(plot.obwodnica)) plot.nr = ReferencedPlot(plot.obwodnica);
    if (plot.nr.isEmpty()) return Program().Mesg().error(QStringLiteral("Dopisz numer działki"));
    if (!FindPlotByNumber(Program(), plot.nr)) {
        if (IsPlotReference(plot.obwodnica))
            return Program().Mesg().error(QStringLiteral("Brak działki %1 w bazie").arg(plot.nr));
        if (!SavePlotRecord(Program(), plot, CurrentRun()) && plot.nr.size() > kKeySize) return;
    }
    auto* window = dynamic_cast<TFpole1*>(OpenWindow(Program(), parentWidget(), QStringLiteral("TFpole1")));
    window->ShowDz(plot.nr, [here = QPointer(this), row = Dt.Id(), name = Dt[u"Name"].Get(),
                             nr = plot.nr](const TDzialka& changed) {
        if (!here || !here->Dt.IsOpen()) return;
        const platform::KeptRow shown(here->Dt);
        const platform::Value number = changed.nr;  // it may have followed that already
        const auto isNamed = [&, &now = here->Dt[u"Name"]] { return now.Get() == name || now.Get() == number; };
        const bool isThere = here->Dt.GoTo(row) && isNamed();
        if (!isThere && !here->Dt.FindKey({{u"Name", name}}) && !here->Dt.FindKey({{u"Name", number}}))
            return;  // a row inserted above has moved it on
        // Until then the row may call it by another number.
        if (changed.nr != nr) {
            here->Dt[u"Name"].Set(changed.nr);
            const QScopedValueRollback sameBoundary(here->Dt[u"Str"].OnChange, {});
            if (IsPlotReference(here->Dt[u"Str"].Text())) here->Dt[u"Str"].Set(PlotReferenceText(changed.nr));
        }
        if (!changed.obwodnica.isEmpty()) here->TakePlot(changed);
        here->Dt.Post();
    });
}

void TFPole::SBAreaClick() {
    const std::vector<TDzialka> plots = TDlgArea(Program()).Choose();
    Ms.PostIfModified();
    const platform::KeptRow here(Dt);
    for (const TDzialka& plot : platform::Stepping(windowTitle(), plots)) {
        Dt.Append();
        Dt[u"Name"].Set(plot.nr);
        TakePlot(plot);
        Dt.Post();
    }
    TellCountedTwice();
    ComputeIfChanged();
}

void TFPole::AskScale() {
    const auto typed =
        Prompts::The().Input(QStringLiteral("Skala do obl.odchyłki dop."),
                             QStringLiteral("Podaj skalę (1000,2000,4000,5000)"), QString::number(fScale));
    if (!typed) return;
    const auto scale = platform::ReadInt(*typed);
    if (!scale) throw platform::DataError(QStringLiteral("'%1' nie jest liczbą całkowitą").arg(*typed));
    fScale = *scale;
}

namespace {

void Draw(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    for (rows.First(); !rows.Eof(); rows.Next())
        if (const auto boundary = FindBoundary(window.Program(), rows[u"Str"].Text()); boundary && !boundary->empty())
            szkic.Polygon(*boundary, rows[u"Name"].Text());
}

const TaskDescription kPole = {
    .window = "TFPole",
    .code = "PLP",
    .caption = "Pole powierzchni",
    .menu = "&Pole",
    .header =
        {{"",
          {{"Nr1", "Nazwa kompleksu:", kText},
           {"F1", "Powierzchnia:", kArea},
           {.name = "F2", .caption = "Pow.obliczona:", .kind = kArea, .readOnly = true}},
          {{"OpcjeCB", "Opcje", ""}}},
         {"",
          {{"F3", "Dokł pktów:"},
           {"TYP1", "Ile miejsc po przec.", kText},
           {.name = "Nr5", .caption = "Tytuł raportu:", .kind = kWords, .items = {"Działka", "Użytek", "Budynek"}},
           {.name = "TYP2", .caption = "Jednostka", .kind = kChoice, .items = {"metry", "ary", "hektary"}}}}},
    .defaults = {{"F3", 0.1}},
    .rowTable = "AREA",
    .rows = {{.name = "Name", .caption = "Numer działki", .kind = kText, .width = 14},
             {.name = "Str", .caption = "Ciąg punktów obwodnicy (1,2,3...)", .kind = kText, .width = 36},
             {.name = "Area", .caption = "Pole", .kind = kArea, .readOnly = true, .width = 12},
             {.name = "AreaCalc", .kind = kArea, .readOnly = true, .visible = false},
             {.name = "AreaGiven", .kind = kArea, .readOnly = true, .visible = false}},
    .list = {{"Nr1", "Nr kompleksu"}},
    .buttons = {{"SBWyr", "Wyrównanie", "Wyrównanie", Call<&TFPole::SBWyrClick>},
                {"SBArea", "Baza działek", "Baza działek|Dodanie działki z bazy", Call<&TFPole::SBAreaClick>},
                {"RxSpeedButton1", "Ex", "Eksport", [](TaskWindow&) {}},  // these two open menus
                {"RxSpeedButton2", "Im", "Import", [](TaskWindow&) {}}},
    .menuItems = {{"Skala1", "Ska&la", "", Call<&TFPole::AskScale>},
                  {"Raportpunktwgranicznych1", "Raport punktów granicznych", "", Call<&TFPole::PrintBoundaryPoints>},
                  {"RaportdziaekatrybutyG51", "Raport działek + atrybuty G5", "", Call<&TFPole::PrintWithAttributes>},
                  {"EksportEWmapa1", "Eksport EWmapa", "", Call<&TFPole::EksportEWmapa1Click>},
                  {"EksportDXF1", "Eksport D&XF", "", Call<&TFPole::EksportDXF1Click>},
                  {"ImportEWA1", "&Import EWA", "", Call<&TFPole::ImportEWA1Click>}},
    .draw = Draw,
};
const KnownWindow kThis = Known<TFPole>(kPole);

}  // namespace
}  // namespace fieldor
