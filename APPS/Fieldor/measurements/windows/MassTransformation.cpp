// "Masowo" and "Z raportem": which points are transformed, and which are due again.
#include "APPS/Fieldor/measurements/windows/TransformingWindow.h"

#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointMoves.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskCatalogue.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/measurements/windows/DlgOpcjeTrafo.h"
#include "APPS/Fieldor/measurements/windows/ReplacingMeans.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

constexpr char kLeft[] = "left";  // points of "Masowo" that are to stay, as those of another survey

// For the running command: the user has agreed to it. The rules that leave old points as they are would leave these in
// the first system, and the one that asks would ask once more.
void ReplaceAgreedPoints(TSetup& setup, bool hasAgreedToEach) {
    const int rule = setup.kolizja;
    if (rule != kKeepOld && rule != kNumberAnew && (rule != kAsk || !hasAgreedToEach)) return;
    platform::AtCommandEnd([&setup, rule] { setup.kolizja = rule; });
    setup.kolizja = kOverwrite;
}

}  // namespace

// By which results may differ and still be the same.
double TransformingWindow::Within(const Punkt& stored) {
    return ResultKind() == CoordinateKind::Angles ? 1e-7 : Program().Points().Rounding(stored, kPartXY);
}

// Its position or height is still the one that "Masowo" has made, and would be another now.
bool TransformingWindow::IsFormer(const Punkt& made, const Punkt& stored, const PointXYH& again) {
    const double within = Within(stored);
    const Punkt now{.X = again.X, .Y = again.Y, .H = again.H.value_or(0)};
    return std::ranges::any_of(kPointParts, [&](const PointPart& part) {
        return part.IsIn(now) && part.Agree(made, stored, within) && !part.Agree(now, stored, within) &&
               !part.Agree(now, made, within);
    });
}

// What "Masowo" has stored doesn't follow when the sources or the transformation are corrected.
QString TransformingWindow::WhatElseIsDue() {
    const QStringList due = FindFormer();
    NextTransformations::Tasks next = fNext.Found();
    fNext.CorrectSources();
    for (auto [task, points] : next.asKeyValueRange()) points &= FormerOf(task);
    return (due + fNext.Name(next)).join(u'\n');
}

// Another transformation, to see what it makes of points.
std::unique_ptr<platform::Form> TransformingWindow::Unseen(std::int64_t task) {
    platform::Query type(Program().Database(), "select Type from MASTER where ID = :task");
    type.Bind("task", task).Open();
    const KnownWindow::Maker make = KnownWindow::Find(FindTaskType(type.Text(u"Type"))->window.toString());
    std::unique_ptr<platform::Form> unseen(make(Program(), nullptr));
    dynamic_cast<TransformingWindow&>(*unseen).Ms.GoTo(task);
    return unseen;
}

// What the next one would make elsewhere now.
QSet<QString> TransformingWindow::FormerOf(std::int64_t next) {
    const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
    const std::unique_ptr<platform::Form> unseen = Unseen(next);
    auto& window = dynamic_cast<TransformingWindow&>(*unseen);
    if (window.Ms.Id() != next) return {};
    window.FindFormer();
    window.ForEachRow([&] {
        if (window.IsInPlace() && !LiesWhereGiven(window.Moved(window.Source()), window.Made()))
            window.fFormer << window.Made().Nr;
    });
    return window.fFormer;
}

// A typed row keeps where it had put its point. Once others have led that on, the task notes it as after "Z raportem".
void TransformingWindow::NoteLedOn() {
    QHash<QString, Punkt> noted;  // the row may have been corrected since
    for (const MovedFrom& point : MovedPointsIn(Ms[u"State"].Text())) noted[point.now.Nr] = point.now;
    std::vector<MovedFrom> ledOn;
    const auto look = [&](const Punkt& before, const Punkt& made, std::int64_t task) {
        Punkt now;
        if (task == Ms.Id() && !LiesWhereGiven(made, noted.value(made.Nr)) &&
            Program().Points().FindPkt(made.Nr, now) && fInPlace.HasLeft({before, made, task}, now))
            ledOn.push_back({before, made});
    };
    ForEachTransformed(Program().Database(), Ms[u"Type"].Text(), look, true);
    if (!ledOn.empty()) KeepMovedPoints(Ms, ledOn);
}

// Those that have led on what this one would make elsewhere now.
void TransformingWindow::FindNext(std::vector<NextTransformations::Corrected> elsewhere) {
    const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
    std::map<std::int64_t, std::unique_ptr<platform::Form>> others;
    const auto transform = [&](std::int64_t task, const Punkt& source) {
        auto& other = others[task];
        if (!other) other = Unseen(task);
        return dynamic_cast<TransformingWindow&>(*other).Again(source);
    };
    for (auto& [before, made, again, within] : elsewhere) again = fInPlace.SourceOfNext(made, again, transform);
    fNext.Find(elsewhere);
    for (const QSet<QString>& points : fNext.Found()) fFormer += points;
}

QStringList TransformingWindow::FindFormer() {
    Points& points = Program().Points();
    fInPlace.ForgetOthers();
    NoteLedOn();
    QSet<QString> left = NumbersIn(State(kLeft)), former;
    QStringList withSources;
    std::vector<MovedFrom> seen;  // "Przelicz" can do no more for them
    std::vector<NextTransformations::Corrected> elsewhere;
    for (const auto& [before, made] : MovedPointsIn(Ms[u"State"].Text())) {
        Punkt source, stored;
        const bool isInPlace = before.Nr == made.Nr;
        if (!points.FindPkt(made.Nr, stored) || (isInPlace && LiesWhereGiven(before, made))) continue;
        const bool isSource = !isInPlace && points.FindPkt(before.Nr, source) && !HasGoneOver(before, made, source);
        if (!isSource) source = isInPlace ? SourceInPlace({before, made, Ms.Id()}) : before;
        if (!LiesStillWhereGiven(Program().Database(), before, source)) left.remove(made.Nr);
        const bool hasFormerCode =
            isSource && !source.kod.isEmpty() && source.kod != made.kod && stored.kod == made.kod;
        const auto again = Transformed(source);
        if (!left.contains(made.Nr) && !LiesWhereGiven(made, stored))
            if (const auto there = Again(isInPlace ? source : fInPlace.SourceOfNew(before, made, source)))
                elsewhere.push_back({before, made, *there, Within(made)});
        const bool wasLedOn = fInPlace.HasLeft({before, made, Ms.Id()}, stored);
        const bool isDue = hasFormerCode || (again && !wasLedOn && IsFormer(made, stored, *again)) ||
                           (isInPlace && !fBack.contains(made.Nr) && fInPlace.IsBack(before, made));
        if (!again || !isDue || left.contains(made.Nr)) continue;
        former << made.Nr;
        withSources << before.Nr + u'→' + made.Nr;
        if (isSource) seen.push_back({source, made});
    }
    ForEachRow([&] {  // one that was left to the user shows its former result
        const auto value = [this](QStringView column) { return Dt[column].Number().value_or(0); };
        const Punkt made = Made(), again{made.Nr, value(u"F1"), value(u"F2"), value(u"F3")};
        if (HasGoneOn()) elsewhere.push_back({Source(), made, again, Within(made)});
    });
    if (!seen.empty()) {
        KeepMovedPoints(Ms, seen);
        SetState(kLeft, QStringList(left.values()));
    }
    Ms.PostIfModified();
    NoteElsewhere(Program(), Ms.Id(), former);
    fFormer = former;
    QStringList due;
    if (!former.isEmpty())
        due << NamePoints(
            u"Nowe punkty z transformacji mają współrzędne lub kody według dawnych danych lub parametrów. "
            "Jeżeli mają być według nowych, użyj dla nich ponownie \"Masowo\", z tymi samymi numerami",
            withSources);
    FindNext(std::move(elsewhere));
    return due;
}

// The others may be those of another survey. Or its parameters were corrected, and they are still to follow.
void TransformingWindow::GoOnTo(const std::vector<MovedFrom>& made) {
    QSet<QString> left = NumbersIn(State(kLeft));
    for (const MovedFrom& point : made) left.remove(point.now.Nr);
    SetState(kLeft, QStringList(left.values()));
    const QString due = (FindFormer() + fNext.Name(fNext.Found())).join(u'\n');
    if (!due.isEmpty() && platform::Prompts::The().AskToLose(ForBox(due) + u". Czy mają pozostać bez zmian ?"_s))
        SetState(kLeft, QStringList((NumbersIn(State(kLeft)) + fFormer).values()));
    else
        fNext.CorrectSources();
}

std::vector<Punkt> TransformingWindow::ChooseSources() {
    if (FollowParameters()) SBCalcClick();
    Ms.PostIfModified();
    if (Refused()) return {};
    std::vector<Punkt> points = Program().The<TDlgListPkt>().Choose();
    if (points.empty() || !Program().The<TDlgOpcjeTrafo>().Ask()) return {};
    fAgreed.clear();
    fRaisedOn.clear();
    fInPlace.Read();
    using Move = TransformedInPlace::Move;
    LeaveOutOwn(points, [this](const Move& moved, const Punkt& now) { return fInPlace.HasLeft(moved, now); });
    OfferFormerPlaces(points);
    LeaveOutOwn(points, [this](const Move& moved, const Punkt& now) {
        return fInPlace.LiesWhereMoved(moved.before, moved.made, now, Within(now)) && fInPlace.HasMoved(moved, now);
    });
    LeaveOutTransformed(points);
    return points;
}

// Points that this task has moved in their place go on from there in another one only: nothing would lead from their
// measurements to them.
void TransformingWindow::LeaveOutOwn(
    std::vector<Punkt>& sources,
    const std::function<bool(const TransformedInPlace::Move& moved, const Punkt& now)>& isOwn) {
    QHash<QString, Punkt> chosen;
    for (const Punkt& source : sources)
        if (!fAgreed.contains(source.Nr)) chosen[source.Nr] = source;
    QSet<QString> own;
    const auto look = [&](const Punkt& before, const Punkt& made, std::int64_t task) {
        const auto now = chosen.constFind(made.Nr);
        if (task == Ms.Id() && now != chosen.constEnd() && isOwn({before, made, task}, *now)) own << now->Nr;
    };
    {
        const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
        ForEachTransformed(Program().Database(), Ms[u"Type"].Text(), look, true);
    }
    std::erase_if(sources, [&](const Punkt& source) { return own.contains(source.Nr); });
    Program().Mesg().warning(
        u"Te punkty przeniosło już to zadanie i pozostają bez zmian. Jeżeli mają przejść dalej, użyj nowego zadania",
        SortedNumbers(own.values()));
}

// Who corrects the parameters and transforms points once more that have kept their numbers means where they lay before.
void TransformingWindow::OfferFormerPlaces(std::vector<Punkt>& sources) {
    QHash<QString, Punkt*> chosen;
    for (Punkt& source : sources) chosen[source.Nr] = &source;
    std::map<Punkt*, Punkt> former, others;  // the others would stay where they are
    bool isAnother = false;                  // a new task may correct the former one, or go on from there
    PointGivers givers(Program().Database());
    PointMoves moves(givers);
    const auto look = [&](const Punkt& before, const Punkt& made, std::int64_t task) {
        Punkt* now = chosen.value(before.Nr);
        const TransformedInPlace::Move moved{before, made, task};
        if (!now || !fInPlace.LiesWhereMoved(before, made, *now, Within(*now)) || !fInPlace.HasMoved(moved, *now))
            return;
        Punkt source = SourceInPlace(moved);
        // Another one may have raised a typed height since. One in the plan leaves it so, and one of heights the place.
        if (kPointParts[kPartH].Agree(before, made) && now->HasHeight() &&
            !Program().Points().IsComputed(now->Nr, kPartH))
            source.H = now->H;
        if (kPointParts[kPartXY].Agree(before, made)) kPointParts[kPartXY].Copy(*now, source);
        const auto hasRaisedOn = [&](const PointMoves::Move& next) {
            return next.task != task && kPointParts[kPartH].Agree(next.before, made);
        };
        if (!kPointParts[kPartH].Agree(before, made) && !kPointParts[kPartH].Agree(made, *now) &&
            std::ranges::any_of(moves.MovesOf(*now, kPartH), hasRaisedOn))
            fRaisedOn[now->Nr] = made.H;
        const auto again = Transformed(source);
        if (again) (IsFormer(made, *now, *again) ? former : others)[now] = source;
        isAnother |= task != Ms.Id();
    };
    {
        const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
        ForEachTransformed(Program().Database(), Ms[u"Type"].Text(), look, true);
    }
    const auto raisedOn = std::exchange(fRaisedOn, {});
    if (former.empty()) return;
    QStringList named;
    for (const auto& [source, before] : former) named << source->Nr;
    const QString question =
        ForBox(NamePoints(u"Transformacja przeniosła już według innych danych lub parametrów punkty", named)) +
        u". Przeliczyć je z dawnych współrzędnych ?"_s;
    platform::Prompts& user = platform::Prompts::The();
    if (!(isAnother ? user.AskToLose(question) : user.AskYesNo(question))) return;
    fAgreed += QSet(named.begin(), named.end());
    fRaisedOn = raisedOn;
    former.merge(others);
    for (const auto& [source, before] : former)
        for (const PointPart& part : kPointParts) part.Copy(before, *source);
}

// This transformation has moved them, in whatever task, or they were measured from such points, or they lie among the
// control points of the other system. Who chooses all points means the others.
void TransformingWindow::LeaveOutTransformed(std::vector<Punkt>& sources) {
    QHash<QString, Punkt> chosen;
    for (const Punkt& source : sources)
        if (!fAgreed.contains(source.Nr)) chosen[source.Nr] = source;
    QSet<QString> transformed;
    const auto look = [&](const Punkt& before, const Punkt& made, std::int64_t task) {
        const auto now = chosen.constFind(made.Nr);
        if (now != chosen.constEnd() && fInPlace.HasMoved({before, made, task}, *now)) transformed << now->Nr;
    };
    {
        const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
        ForEachTransformed(Program().Database(), Ms[u"Type"].Text(), look);
        transformed += fInPlace.MeasuredThere(chosen);
    }
    const auto leadsNowhere = [this](const Punkt& source) {  // it would lie in neither system
        const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
        const auto again = Again(source);
        return !again || DistXY(source.X, source.Y, again->X, again->Y) > TransformedInPlace::kFar;
    };
    const std::vector<FitPoint> common = CommonPoints();
    QStringList named;
    QSet<QString> left;
    for (const Punkt& source : sources) {
        const bool isControlPoint = std::ranges::any_of(common, [&](const FitPoint& point) {
            const auto& [from, to] = point;  // corrected there, and not in the job, it lies a little apart
            const double apart = DistXY(from.X, from.Y, to.X, to.Y);
            const double within = apart > TransformedInPlace::kFar
                                      ? 0.1 * DistXY(from.X, from.Y, source.X, source.Y)
                                      : std::max(0.01 * std::min(1.0, apart), 0.001 * apart);
            return DistXY(to.X, to.Y, source.X, source.Y) < within;
        });
        if (isControlPoint) transformed << source.Nr;
        if (!transformed.contains(source.Nr)) continue;
        if (leadsNowhere(source))
            left << source.Nr;
        else
            named << source.Nr;
    }
    std::erase_if(sources, [&](const Punkt& source) { return left.contains(source.Nr); });
    transformed -= left;
    Program().Mesg().warning(u"Pominięto punkty, które leżą już w układzie wtórnym"_s, SortedNumbers(left.values()));
    if (named.isEmpty()) return;
    const QString told = ForBox(NamePoints(u"Należą już do układu wtórnego punkty", named));
    if (platform::Prompts::The().AskToLose(told + QStringLiteral(". Przeliczyć je stamtąd jeszcze raz ?")))
        fAgreed += transformed;
    else
        std::erase_if(sources, [&](const Punkt& source) { return transformed.contains(source.Nr); });
}

// As this transformation would store it. What can't be transformed stays.
Punkt TransformingWindow::Moved(const Punkt& source) {
    const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
    return Again(source).value_or(source);
}

// The rule that asks about existing numbers does so for each of them, but not again where parameters were corrected.
// Points without heights stay where only these change.
bool TransformingWindow::AgreesToReplace(std::vector<Punkt>& points) {
    QStringList others;
    for (const Punkt& source : points)
        if (!fAgreed.contains(source.Nr) && !LiesWhereGiven(source, Moved(source))) others << source.Nr;
    TSetup& setup = Program().Setup();
    const bool asksForEach = setup.kolizja == kAsk && fAgreed.isEmpty();
    if (asksForEach)
        fLeft.AskFor(points, fAgreed);
    else if (!others.isEmpty() && !AskToLoseChosen(u"Zastąpić współrzędne punktów", others)) {
        if (fAgreed.isEmpty()) return false;
        const auto isAgreed = [&](const Punkt& source) { return fAgreed.contains(source.Nr); };
        const auto declined = std::ranges::stable_partition(points, isAgreed);
        fLeft.Add({declined.begin(), declined.end()});
        points.erase(declined.begin(), declined.end());
    }
    ReplaceAgreedPoints(setup, !asksForEach || others.isEmpty());
    const QStringList agreed = NumbersOf(points);
    QSet<QString>& toMove = Program().Points().ToMove = QSet(agreed.begin(), agreed.end());
    platform::AtCommandEnd([&toMove] { toMove.clear(); });
    return true;
}

bool TransformingWindow::IsReplacedUnasked(const Punkt& source) {
    return Program().The<TDlgOpcjeTrafo>().KeepsNumbers() && fAgreed.contains(source.Nr);
}

std::vector<Punkt> TransformingWindow::ChooseSourcesToStore() {
    fLeft.Clear();
    std::vector<Punkt> points = ChooseSources();
    if (points.empty()) return {};
    const bool inPlace = Program().The<TDlgOpcjeTrafo>().KeepsNumbers();
    if (inPlace && !AgreesToReplace(points)) return {};
    if (inPlace) {
        NoteWhatIsDue(Program());
        fLeft.FindBeside(points);
    }
    // At a question about one of the others the user may break off.
    std::ranges::stable_partition(points, [this](const Punkt& source) { return IsReplacedUnasked(source); });
    DropRowsLeftToUser(points);
    if (inPlace) {
        KeepSources(points);
        // The list keeps what was chosen. Points that go to the other system aren't to go there once more with the
        // next.
        Program().The<TDlgListPkt>().ClearSelection();
    }
    return points;
}

// Their points are transformed anew. The rows know only what those were before. Where a measurement was corrected
// since, it is to lie beneath the new row, not what the former one has made of it. Under new numbers, they are others.
void TransformingWindow::DropRowsLeftToUser(const std::vector<Punkt>& sources) {
    if (!Program().The<TDlgOpcjeTrafo>().KeepsNumbers()) return;
    QSet<QString> chosen;
    for (const Punkt& source : sources) chosen << source.Nr;
    std::vector<std::int64_t> left;
    ForEachRow([&] {
        const QString nr = PktNrOf(Dt[u"Nr"].Text());
        if (chosen.contains(nr) && IsInPlace() && (fAgreed.contains(nr) || MovedSource())) left.push_back(Dt.Id());
    });
    const platform::KeptRow here(Dt);
    QSet<QString> dropped;
    for (const std::int64_t id : left) {
        if (!Dt.GoTo(id)) continue;
        dropped << Made().Nr;
        if (fAgreed.contains(Made().Nr)) Program().Points().GiveUp({&Dt, u"Nr1"_s}, {});
        Dt.Delete();
    }
    // Who breaks off hears of those that are left in the first system.
    fInPlace.SetMeasured(fInPlace.Measured() + dropped);
}

void TransformingWindow::LeaveNone() { SetState(kLeft, {}); }

std::vector<MovedFrom> TransformingWindow::MovesOf(const std::vector<Punkt>& sources) {
    const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
    std::vector<MovedFrom> points;
    for (const Punkt& source : sources)
        if (const auto moved = Transformed(source))
            points.push_back(
                {source, {source.Nr, moved->X, moved->Y, fRaisedOn.value(source.Nr, moved->H.value_or(0))}});
    return points;
}

// For the next time, whatever becomes of the rows. A question about one of the points stores those before it, and the
// user may break off there.
void TransformingWindow::KeepSources(const std::vector<Punkt>& sources) {
    KeepMovedPoints(Ms, MovesOf(sources));
    Ms.PostIfModified();
}

int TransformingWindow::TransformEach(
    const std::vector<Punkt>& sources,
    const std::function<void(const Punkt& source, const PointXYH& moved, const QString& nr)>& take) {
    int unnumbered = 0;
    for (const Punkt& source : platform::Stepping(windowTitle(), sources)) {
        const auto moved = Transformed(source);
        if (!moved) {
            TellFailure(source.Nr, moved.error());
            continue;
        }
        const QString nr = Program().The<TDlgOpcjeTrafo>().MakeNr(source.Nr);
        unnumbered += nr.isEmpty();
        take(source, *moved, nr);
    }
    return unnumbered;
}

// By the height that this transformation gives them. One that was only corrected in the plan raises nobody again.
std::vector<Punkt> TransformingWindow::ToRaise(const std::vector<Punkt>& sources) {
    std::vector<Punkt> points;
    for (const auto& [before, made] : MovesOf(sources)) {
        Punkt now;
        if (Program().Points().FindPkt(made.Nr, now) && !kPointParts[kPartH].Agree(now, made)) points.push_back(made);
    }
    return points;
}

// Second ones may be those of the bottoms of manholes, or lie in another system. Benchmarks have no place that could be
// transformed, and some tasks have heights that belong to no point. Who raises only pickets keeps to their system.
void TransformingWindow::TellHeightsLeft(const std::vector<Punkt>& sources, std::vector<Punkt> raised) {
    Points& points = Program().Points();
    std::erase_if(raised, [&](const Punkt& made) {
        Punkt now;
        return !points.FindPkt(made.Nr, now) || !kPointParts[kPartH].Agree(now, made);
    });
    if (raised.empty()) return;
    QStringList benchmarks;
    for (const Punkt& source : sources)
        if (!points.IsPlaced(source) && source.HasHeight()) benchmarks << source.Nr;
    TellSecondHeights(Program(), NumbersOf(raised));
    Program().Mesg().log(u"Transformacja nie zmienia wysokości punktów bez współrzędnych X, Y. Sprawdź ją w punktach",
                         benchmarks);
    const auto isGiven = [&](const Punkt& made) { return !points.IsComputed(made.Nr, kPartH); };
    if (std::ranges::any_of(raised, isGiven)) TellTypedHeights(Program());
}

// The user may have left these at first. The others, which were moved then, are up to date, unless he has corrected
// these since.
static std::vector<Punkt> WithMovedBefore(std::vector<Punkt> sources, platform::Table& task) {
    PointGivers givers(task.Data());
    PointMoves moves(givers);
    const auto isCorrected = [&](const Punkt& source) { return moves.HasMovedAnew(source.Nr, task.Id()); };
    if (std::ranges::any_of(sources, isCorrected)) return sources;
    const auto add = [&](const Punkt& before, const Punkt&, std::int64_t id) {
        if (id == task.Id()) sources.push_back(before);
    };
    ForEachTransformed(task.Data(), task[u"Type"].Text(), add, true);
    return sources;
}

void TransformingWindow::TellOfMoveInPlace(const std::vector<Punkt>& sources, const std::vector<Punkt>& toRaise) {
    NoteTransformed(Program(), MovesOf(WithMovedBefore(sources, Ms)));
    if (Ms[u"Type"].Text() == u"TRF")
        NamedAsDue(Program(), Ms[u"F3"].Integer());  // its fit points, which it has moved with the others
    fLeft.Tell(sources);
    TellHeightsLeft(sources, toRaise);
}

void TransformingWindow::Masowatransformacja1Click() {
    const auto forget = qScopeGuard([this] { fRaisedOn.clear(); });  // rows may be typed next
    const std::vector<Punkt> sources = ChooseSourcesToStore(), toRaise = ToRaise(sources);
    const platform::BusyCursor busy;
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    if (!sources.empty()) TellFormerPoints();
    const CoordinateKind kind = ResultKind();
    std::vector<MovedFrom> made;
    QHash<QString, MovedFrom> former;
    for (const MovedFrom& point : MovedPointsIn(Ms[u"State"].Text()))
        if (point.before.Nr != point.now.Nr) former[point.now.Nr] = point;
    std::vector<TransformedInPlace::MovedNow> inPlace;
    const int unnumbered = TransformEach(sources, [&](const Punkt& source, const PointXYH& moved, const QString& nr) {
        if (const QString why = WhatIsWrongWithNumber(StripSpaces(nr)); !nr.isEmpty() && !why.isEmpty())
            return TellFailure(nr, why);
        // What it has made of the source before feeds no mean. A height that others have given there since stays.
        const auto& [position, height] = kPointParts;
        const auto& [before, last] = former[PktNrOf(nr)];
        Punkt stored;
        const bool isAgain =
            before.Nr == source.Nr && Program().Points().FindPkt(last.Nr, stored) && position.Agree(last, stored);
        const bool isRaisedOn = source.Nr == nr && fRaisedOn.contains(nr);
        const bool keepsHeight = isRaisedOn || (isAgain && stored.HasHeight() && !height.Agree(last, stored));
        const ReplacingMeans rule(Program(), isAgain || PktNrOf(source.Nr) == PktNrOf(nr));
        std::optional<QScopedValueRollback<int>> replacing;  // its own result, whatever the rule
        if (isAgain || IsReplacedUnasked(source)) replacing.emplace(Program().Setup().kolizja, 0);
        const double H = moved.H.value_or(0);
        Punkt found;
        Program().Points().FindPkt(source.Nr, found);
        Program().Points().SavePkt({nr, moved.X, moved.Y, H, source.kod, source.typ},
                                   keepsHeight ? Heights::KeepOld : Heights::FromPoint, kind);
        if (Punkt point; Program().Points().FindPkt(Program().Points().LastSavedPktNr, point)) {
            if (keepsHeight) point.H = fRaisedOn.value(point.Nr, H);
            point.kod = source.kod;
            made.push_back({source, point});
            if (!isRaisedOn && IsFormer(point, point, moved)) made.back().before = point;  // an older one or a mean
            if (point.Nr == source.Nr) {
                TellOfSystem(source, point.Nr);
                inPlace.push_back({Program().Points().LastSavedRow(), source, found});
                KeepAdjusted(Program().Database(), inPlace.back().point, source.X, source.Y, source.H);
            }
        }
    });
    KeepMovedPoints(Ms, made);
    fInPlace.KeepMeasured(inPlace);
    if (Program().The<TDlgOpcjeTrafo>().KeepsNumbers()) TellOfMoveInPlace(sources, toRaise);
    if (!made.empty()) GoOnTo(made);
    Ms.PostIfModified();
    if (unnumbered > 0)
        Program().Mesg().warning(
            QStringLiteral("Nie zapisano punktów bez nowego numeru: %1. Wybierz sposób numeracji").arg(unnumbered));
}

void TransformingWindow::SBMas1Click() {
    const auto forget = qScopeGuard([this] { fRaisedOn.clear(); });
    const std::vector<Punkt> sources = ChooseSourcesToStore(), toRaise = ToRaise(sources);
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    if (!sources.empty()) TellFormerPoints();
    fInPlace.Read();
    const auto add = [this](auto first, auto last) {
        AddRows({first, last}, [this](const Punkt& source) {
            TakeCoordinates(source);
            Dt[u"Nr1"].Set(Program().The<TDlgOpcjeTrafo>().MakeNr(source.Nr));
        });
    };
    StoreAndTell([&] {
        const auto others = std::ranges::find_if_not(sources, [this](const Punkt& p) { return IsReplacedUnasked(p); });
        if (others != sources.begin()) {
            const QScopedValueRollback<int> replacing(Program().Setup().kolizja, kOverwrite);
            add(sources.begin(), others);
        }
        add(others, sources.end());
    });
    if (Program().The<TDlgOpcjeTrafo>().KeepsNumbers()) {
        QSet<QString> measured = fInPlace.Measured();
        for (const Punkt& source : sources) measured.remove(source.Nr);  // their rows know it
        fInPlace.SetMeasured(measured);
        TellOfMoveInPlace(sources, toRaise);
    }
}

}  // namespace fieldor
