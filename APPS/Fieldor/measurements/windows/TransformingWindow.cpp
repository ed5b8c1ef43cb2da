#include "APPS/Fieldor/measurements/windows/TransformingWindow.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/measurements/windows/DlgOpcjeTrafo.h"
#include "APPS/Fieldor/measurements/windows/ReplacingMeans.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {
constexpr QStringView kOwnSource = u"F4";
constexpr char kFollows[] = "follows";  // the source is the new point of another row

double Apart(const Punkt& a, const Punkt& b) { return std::hypot(a.X - b.X, a.Y - b.Y, a.H - b.H); }

// The control points of the other system, say, were read over the own ones: a source lies far nearer now to what was
// made of it than that to where it lay.
bool HasGoneThere(const Punkt& before, const Punkt& made, const Punkt& now) {
    return DistXY(made.X, made.Y, now.X, now.Y) < 0.01 * DistXY(made.X, made.Y, before.X, before.Y);
}

}  // namespace

TransformingWindow::TransformingWindow(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what),
      fAbove(&AddLineAboveGrid()),
      H_on(new QCheckBox(QStringLiteral("H"))),
      fInPlace(
          session, Ms, [this](const Punkt& source) { return Again(source); }, [this] { return CommonPoints(); }),
      fNext(session, Ms),
      fLeft(session, Ms, [this](const Punkt& source) {
          const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
          return Again(source);
      }) {
    H_on->setObjectName(QStringLiteral("H_on"));
    connect(H_on, &QCheckBox::toggled, this, &TransformingWindow::ShowColumns);
    fAbove->addStretch();
    fAbove->addWidget(H_on);
    Dt.Stored(kOwnSource.toString());
    Dt.AfterEdit = [this] { fRowNr = fSourceNr = PktNrOf(Dt[u"Nr"].Text()); };
    Dt[u"Nr"].OnValidate = [this](platform::Field&) {
        if (PktNrOf(Dt[u"Nr"].Text()) != fSourceNr) return;
        if (OwnSourceOfRow() == kTyped)
            ForgetSource();  // to be typed anew
        else if (MovedSource())
            BeginAgain();
    };
}

// What the former one has left in the row is not this one's, unless it came from a file. A new number that was formed
// of the former one would give that point a false place.
void TransformingWindow::RowNumberChanged() {
    const bool hasMoved = MovedSource().has_value();
    if (OwnSourceOfRow() == 0 || OwnSourceOfRow() == kTyped) ForgetSource();
    const QString nr = PktNrOf(Dt[u"Nr"].Text()), item = Dt[u"Nr1"].Text(), made = PktNrOf(item);
    if (nr.isEmpty()) return;  // the next one follows the former
    const QString now = Program().The<TDlgOpcjeTrafo>().MadeOfOther(made, std::exchange(fSourceNr, nr), nr);
    if (now != made)
        Dt[u"Nr1"].Set(PktItem(now, PktKodOf(item)));
    else if (hasMoved)
        BeginAgain();
}

void TransformingWindow::ForgetSource() {
    ForgetRowPoint();
    Dt[kOwnSource].Clear();
}

// As if the row had never been computed: its source lies in the first system.
void TransformingWindow::BeginAgain() {
    ForgetSource();
    PointMaker{&Dt, u"Nr1"_s}.LeaveToJob(PktNrOf(Dt[u"Nr1"].Text()));
}

// Only the row knows where a point that keeps its number has come from. The task remembers it when the point stays.
void TransformingWindow::DeleteRow() {
    const Punkt made = Made(), source = Source(), rest = Program().Points().WithoutResult({&Dt, u"Nr1"_s});
    const bool wouldGoBack = IsInPlace() && !KnowsNothing(rest) && fInPlace.IsInFirst(rest, source, made);
    const bool stays = wouldGoBack && !platform::Prompts::The().AskToLose(
                                          u"Punkt %1 leży tam, gdzie przeniosła go transformacja. Przywrócić mu dawne "
                                          "współrzędne ?"_s.arg(made.Nr));
    if (!stays) return TaskWindow::DeleteRow();
    KeepMovedPoints(Ms, {{source, made}});
    Ms.PostIfModified();
    Dt.Delete();
}

void TransformingWindow::ShowColumns() {
    (*Grid)[u"H"].visible = (*Grid)[u"F3"].visible = H_on->isChecked();
    Grid->Redraw();
}

TransformingWindow::OwnSource TransformingWindow::OwnSourceOfRow() { return OwnSource(Dt[kOwnSource].Integer()); }

void TransformingWindow::SetOwnSource(const PointXYH& source, OwnSource kind) {
    Dt[u"X"].Set(source.X);
    Dt[u"Y"].Set(source.Y);
    Dt[u"H"].Set(source.H == 0.0 ? std::nullopt : source.H);  // unknown, as in the job
    Dt[kOwnSource].Set(int(kind));
}

// The corner of a drawing at (0, 0) is one also in a national job, and goes on being one when a job is no longer local.
bool TransformingWindow::IsPlaced(const Punkt& source) {
    return Program().Points().IsPlaced(source) || OwnSourceOfRow() == kTyped ||
           (Dt[u"X"].Number() == source.X && Dt[u"Y"].Number() == source.Y);
}

void TransformingWindow::TakeCoordinates(const Punkt& source) {
    const std::optional<double> none;
    const bool placed = IsPlaced(source);
    Dt[u"X"].Set(placed ? source.X : none);
    Dt[u"Y"].Set(placed ? source.Y : none);
    Dt[u"H"].Set(source.HasHeight() ? source.H : none);
}

QSet<QString> TransformingWindow::NumbersIn(const QVariant& list) {
    const QStringList numbers = list.toStringList();
    return {numbers.begin(), numbers.end()};
}

bool TransformingWindow::IsInPlace() { return PktNrOf(Dt[u"Nr"].Text()) == PktNrOf(Dt[u"Nr1"].Text()); }

bool TransformingWindow::HasRowsInPlace() {
    bool has = false;
    ForEachRow([&] { has |= IsInPlace(); });
    return has;
}

// Where the row has put its new point. Nothing: it is new, or an older version has stored it.
Punkt TransformingWindow::Made() { return PointMaker{&Dt, u"Nr1"_s}.Given(PktNrOf(Dt[u"Nr1"].Text())); }

// As the row has taken it.
Punkt TransformingWindow::Source() {
    const auto value = [this](QStringView column) { return Dt[column].Number().value_or(0); };
    return {PktNrOf(Dt[u"Nr"].Text()), value(u"X"), value(u"Y"), value(u"H")};
}

bool TransformingWindow::LiesAtSource(const Punkt& point) {
    const Punkt source = Source();
    return LiesStillWhereGiven(Program().Database(), {.X = source.X, .Y = source.Y}, point);
}

// The new point of another row may have the number of this row's source, and has taken its place. The row goes on from
// what it was, unless that was the other's result already.
bool TransformingWindow::IsReplaced(const Punkt& source) {
    return !LiesAtSource(source) && fInPlace.IsResult(source) && !StateOf(Dt, kFollows).toBool();
}

// Not where the transformation leads from there to what it had made before. Its fit points have come there, too: they
// were in a wrong system.
bool TransformingWindow::HasGoneOver(const Punkt& before, const Punkt& made, const Punkt& now) {
    if (!HasGoneThere(before, made, now)) return false;
    const auto again = Transformed(now);
    return !again || !HasGoneThere(before, made, {.X = again->X, .Y = again->Y});
}

Punkt TransformingWindow::SourceInPlace(const TransformedInPlace::Move& moved) {
    return KeepsPoints() ? moved.before : fInPlace.SourceOf(moved);
}

// Who types a point that this transformation has moved in its place means where it lay before.
Punkt TransformingWindow::BeforeInPlace(const Punkt& now) {
    const auto moved = fInPlace.MoveTo(now);
    return moved ? SourceInPlace(*moved) : now;
}

// The source as others have moved it between the systems: they have changed it after it had been transformed in its
// place, or it has come where the row has put another point, or farther.
std::optional<Punkt> TransformingWindow::MovedSource() {
    const Punkt made = Made();
    Punkt now;
    const bool hasMade = Dt[kOwnSource].IsNull() && (made.X != 0 || made.Y != 0);
    if (!hasMade || !Program().Points().FindPkt(Dt[u"Nr"].Text(), now)) return {};
    if (!IsInPlace()) now = fInPlace.SourceOfNew(Source(), made, now);
    const bool hasMoved = IsInPlace() ? !LiesStillWhereGiven(Program().Database(), {.X = made.X, .Y = made.Y}, now)
                                      : HasGoneOver(Source(), made, now) || fInPlace.HasGoneOn(Source(), now);
    return hasMoved ? std::optional(now) : std::nullopt;
}

// It need not lie in the system of the job when its transformation leads there. Otherwise a digit may be wrong.
void TransformingWindow::CheckTyped(const Punkt& source) {
    const Points& points = Program().Points();
    const QString why = points.WhatIsWrongWith(source);
    const auto made = TransformPoint({source.X, source.Y, {}});
    if (!why.isEmpty() && !(made && points.WhatIsWrongWith({source.Nr, made->X, made->Y}).isEmpty()))
        Program().Mesg().warning(u"Punkt %1: %2"_s.arg(source.Nr, why));
}

// False: there is nothing to transform yet.
bool TransformingWindow::TakeSource() {
    const QString nr = Dt[u"Nr"].Text(), plain = PktNrOf(nr);
    const bool known = !Dt[u"X"].IsNull() && !Dt[u"Y"].IsNull();
    if (!Dt[kOwnSource].IsNull() || (known && KeepsPoints())) return known;
    // A new point with the number of its source has taken its place: transformed once more it would be wrong.
    if (plain.isEmpty()) return known;
    if (known && IsInPlace()) {
        if (const Punkt before = Source(), now = SourceInPlace({before, Made(), Ms.Id()}); Apart(before, now) > 0)
            TakeCoordinates(now);
        return true;
    }
    Punkt point;
    Points& points = Program().Points();
    if (!points.FindPkt(nr, point)) {
        if (known || Program().Setup().RefreshPoints) return known;
        if (!points.FindPktAsk(nr, point, Wanted::Source)) {
            const bool hadAnother = Dt.Id() != 0 && plain != fRowNr;
            Dt[u"Nr"].Set(hadAnother ? fRowNr : QString());
            return hadAnother && TakeSource();
        }
        if (Punkt stored; !points.FindPkt(nr, stored)) {
            Dt[kOwnSource].Set(int(kTyped));
            CheckTyped(point);
        }
    }
    if (known && !IsInPlace()) point = fInPlace.SourceOfNew(Source(), Made(), point);
    if (known && IsReplaced(point)) return true;
    // The row itself has put it there, and had another number before.
    if (IsInPlace() && !KnowsNothing(Made()))
        point = points.WithoutResult({&Dt, u"Nr1"_s});
    else if (const Punkt before = BeforeInPlace(point); !known || Apart(before, Source()) < Apart(point, Source()))
        point = before;
    TakeCoordinates(point);
    if (const bool follows = fInPlace.IsResult(point); follows != StateOf(Dt, kFollows).toBool())
        SetStateOf(Dt, kFollows, follows ? QVariant(true) : QVariant());
    return !Dt[u"X"].IsNull();
}

// Returns why the row has no result, if that is to be told.
QString TransformingWindow::ComputeRow() {
    std::optional<PointXYH> result;
    QString error;
    if (TakeSource()) {
        const auto moved = TransformPoint({*Dt[u"X"].Number(), *Dt[u"Y"].Number(), Dt[u"H"].Number()});
        if (moved)
            result = *moved;
        else
            error = moved.error();
    } else if (!PktNrOf(Dt[u"Nr"].Text()).isEmpty()) {
        error = QStringLiteral("brak współrzędnych");
    }
    if (const bool isNew = Dt.Id() == 0; isNew && result && Dt[u"Nr1"].Text().isEmpty())
        if (const QString made = ProposedNr(Dt[u"Nr"].Text()); !made.isEmpty()) Dt[u"Nr1"].Set(made);
    const std::optional<double> none;
    Dt[u"F1"].Set(result ? result->X : none);
    Dt[u"F2"].Set(result ? result->Y : none);
    Dt[u"F3"].Set(result ? result->H : none);
    return error;
}

void TransformingWindow::GridColExit() {
    fInPlace.Forget();
    if (Grid->SelectedField() != u"Nr1" && Dt.Modified()) ComputeRow();
}

void TransformingWindow::ForgetResults(const std::function<void()>& change) {
    const QScopedValueRollback waiting(DuringExport, true);
    ForEachRow([&] {
        for (const QStringView column : {u"F1", u"F2", u"F3"}) Dt[column].Clear();
        change();
        Dt.PostIfModified();
    });
}

// `now`: where its source lies.
void TransformingWindow::LeaveToUser(const Punkt& now) {
    const auto wasLedOn = [&] {
        return fInPlace.WasLedOn(Source(), Made(), now) || fInPlace.HasLeft({Source(), Made(), Ms.Id()}, now);
    };
    if (IsInPlace() && (wasLedOn() || fInPlace.AwaitsOthers(now.Nr))) return;
    const QString advice =
        u"Nie przeliczono punktów, które zmieniły położenie po transformacji. "
        "Jeżeli leżą w układzie pierwotnym, użyj \"Z raportem\" albo wpisz ponownie ich numery"_s;
    TMesg& mesg = Program().Mesg();
    const bool wasMeasuredThere = IsInPlace() && fInPlace.IsInSecond(now, Source(), Made());
    if (wasMeasuredThere && Program().Points().IsComputed(now.Nr, kPartXY)) return;
    if (!wasMeasuredThere && !mesg.Lines.contains(advice)) mesg.warning(advice);
    Program().Points().LeftAlone << PktNrOf(Dt[u"Nr"].Text());
}

void TransformingWindow::DtBeforePost() {
    if (DuringExport) return;
    if (IsInPlace() && Dt[kOwnSource].IsNull() && !Dt[u"X"].IsNull() && fInPlace.IsBack(Source(), Made())) {
        if (Program().Setup().RefreshPoints) {
            fBack << Made().Nr;
            return;
        }
        if (MayLieInEither()) fTypedBetween << Made().Nr;
        BeginAgain();
    } else if (const auto source = MovedSource(); source && (IsInPlace() || !LiesAtSource(BeforeInPlace(*source)))) {
        return LeaveToUser(*source);
    }
    if (const QString error = ComputeRow(); !error.isEmpty()) return TellFailure(Dt[u"Nr"].Text(), error);
    if (fStoring && !Dt[u"F1"].IsNull() && !HasGoneOn()) StoreRow();
}

// Somebody has typed the point that the row has moved by so little. It counts as one of the first system.
bool TransformingWindow::MayLieInEither() {
    const Punkt source = Source(), made = Made();
    const size_t part = kPointParts[kPartXY].Agree(source, made) ? kPartH : kPartXY;
    Punkt now;
    return !LieInTwoSystems(source, made) && Program().Points().FindPkt(made.Nr, now) &&
           !kPointParts[part].Agree(source, now, PointPart::kConfirmed) && !Program().Points().IsComputed(now.Nr, part);
}

// Another transformation has led the new point on. It is due where the row gives something else now.
bool TransformingWindow::HasGoneOn() {
    Punkt now;
    return !IsInPlace() && Program().Points().FindPkt(Dt[u"Nr1"].Text(), now) &&
           (fInPlace.WasLedOn(Made(), now) || fInPlace.WasLedOn(Source(), Made(), now));
}

auto TransformingWindow::StoringInPlace(const Punkt& made) -> InPlace {
    Punkt now;
    if (!IsInPlace() || !Program().Points().FindPkt(made.Nr, now)) return {};
    const bool isOfJob = OwnSourceOfRow() == 0;  // others came from a file
    const Punkt source{.X = *Dt[u"X"].Number(), .Y = *Dt[u"Y"].Number()};
    const bool isBenchmark = !HasPosition(Program().Setup(), now);  // levelled before, and in neither system
    const bool isInFirstSystem = !isBenchmark && fInPlace.IsInFirst(now, source, made);
    if (!isOfJob && isInFirstSystem) return {.replacesSource = true};
    // A height that others have given to the point in this system is newer than the source's: nothing writes over it
    // unasked.
    const bool isUnasked = isOfJob || Program().Setup().kolizja == 0;
    const bool isNewer = fRaisedOn.contains(made.Nr) || !LiesWhereGiven({.H = Made().H}, now);
    return {.replacesSource = isOfJob, .keepsHeight = isUnasked && isNewer};
}

void TransformingWindow::StoreRow() {
    const QString item = Dt[u"Nr1"].Text(), code = PktKodOf(item);
    if (PktNrOf(item).isEmpty()) return;
    Punkt point{item, *Dt[u"F1"].Number(), *Dt[u"F2"].Number(), Dt[u"F3"].Number().value_or(0), code};
    const OwnSource own = OwnSourceOfRow();
    const bool hasSourceInJob = own == 0 || own == kReadAngles || IsInPlace();  // else that number is another point's
    if (hasSourceInJob) Program().Points().FillPktCode(point, Dt[u"Nr"].Text());
    Punkt source;
    const bool isThere = hasSourceInJob && Program().Points().FindPkt(Dt[u"Nr"].Text(), source);
    if (point.kod.isEmpty() && !isThere) point.kod = Made().kod;  // old points are deleted once the new ones are there
    const auto [replacesSource, keepsHeight] = StoringInPlace(point);
    const ReplacingMeans rule(Program(), replacesSource);
    // The user has agreed to move the control point when the row was made.
    std::optional<QScopedValueRollback<QSet<QString>>> following;
    if (IsInPlace() && isThere && source.typ > 0 && fInPlace.LiesWhereMoved(Source(), Made(), source))
        following.emplace(Program().Points().ToMove, QSet<QString>{source.Nr});
    const QString stored = Program().Points().SaveResult(
        {&Dt, u"Nr1"_s}, point, keepsHeight ? Heights::KeepOld : Heights::FromPoint, ResultKind());
    if (stored.isEmpty()) return;  // a point that the user refused keeps its number
    Dt[u"Nr1"].Set(PktItem(stored, code));
    fInPlace.AddResult(stored, {point.X, point.Y});
    if (IsInPlace()) TellOfSystem(Source(), stored);
}

// The job has them nowhere else, and would go on reducing their lengths and areas by the former system.
void TransformingWindow::TellOfSystem(const Punkt& source, const QString& nr) {
    Points& points = Program().Points();
    const auto isOfJob = [&](const Punkt& point) { return points.WhatIsWrongWith(point).isEmpty(); };
    Punkt now;
    if (ResultKind() != CoordinateKind::Metres || !isOfJob(source) || !points.FindPkt(nr, now) || isOfJob(now)) return;
    const QString advice =
        u"Punkty nie leżą już w układzie obiektu. Wybierz w opcjach ich nowy układ: według niego poprawiane są "
        "długości i pola"_s;
    TMesg& mesg = Program().Mesg();
    if (!mesg.Lines.contains(advice)) mesg.log(advice);
}

void TransformingWindow::TellFailure(const QString& nr, const QString& error) {
    Program().Mesg().error(PktNrOf(nr).isEmpty() ? error : QStringLiteral("Punkt %1: %2").arg(PktNrOf(nr), error));
}

void TransformingWindow::SBCalcClick() {
    FollowParameters();
    Ms.PostIfModified();
    if (Refused()) return;
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    fInPlace.Read();
    fBack.clear();
    fTypedBetween.clear();
    ComputeAllRows();
    Program().Mesg().warning(
        u"Przeliczono ponownie punkty, które poprawiono po transformacji, bo leżały bliżej miejsca sprzed niej. Jeżeli "
        "były już w układzie wtórnym, popraw je na liście punktów",
        SortedNumbers(fTypedBetween.values()));
    if (!fBack.isEmpty()) {
        NoteElsewhere(Program(), Ms.Id(), fBack);
        Program().Mesg().warning(u"Punkty wróciły do układu pierwotnego. Otwórz tę transformację i użyj \"Oblicz\""_s,
                                 SortedNumbers(fBack.values()));
    }
    if (const QString due = WhatElseIsDue(); !due.isEmpty()) Program().Mesg().warning(due);
}

std::expected<PointXYH, QString> TransformingWindow::Transformed(const Punkt& source) {
    if (!Program().Points().IsPlaced(source)) return std::unexpected(QStringLiteral("brak współrzędnych"));
    return TransformPoint({source.X, source.Y, source.HasHeight() ? std::optional(source.H) : std::nullopt});
}

std::optional<Punkt> TransformingWindow::Again(const Punkt& source) {
    const auto moved = Transformed(source);
    return moved ? std::optional<Punkt>({source.Nr, moved->X, moved->Y, moved->H.value_or(0)}) : std::nullopt;
}

void TransformingWindow::Draw(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 1);
        szkic.PktXY(rows[u"Nr1"], rows[u"F1"], rows[u"F2"], 0);
    }
}

}  // namespace fieldor
