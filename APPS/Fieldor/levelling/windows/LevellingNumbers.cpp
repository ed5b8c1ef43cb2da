// The numbers of a line's points: which are proposed, and whose they are.
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/levelling/windows/LevellingWindow.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

bool LevellingWindow::IsTaken(const QString& nr) {
    if (nr.isEmpty()) return false;
    if (IsInLine(nr) || nr == PktNrOf(Ms[u"N2"].Text())) return true;
    if (Punkt known; Program().Points().FindPkt(nr, known)) return true;
    auto& sights = Program().Database().Sql(
        "select 1 from DETAIL where Nr1 = ?1 and Master in (select ID from MASTER where Type like 'NW%')");
    const bool isSeen = sights.Bind(1, QStringView(nr)).Step();
    sights.Reset();
    return isSeen;
}

bool LevellingWindow::IsInLine(const QString& nr) {
    if (nr == fLastNr || nr == PktNrOf(Ms[u"N1"].Text())) return true;
    auto& rows = Program().Database().Sql("select 1 from DETAIL where Master = ?1 and Nr1 = ?2");
    const bool isInRow = rows.Bind(1, Ms.Id()).Bind(2, QStringView(nr)).Step();
    rows.Reset();
    return isInRow;
}

// After a typed number come the next points of a series, but not on the way back, where the line has been to them.
// Those beside it may be read again. Turning points that nobody has numbered are none of the job's points, which would
// get their heights, and none of another line's, with which the adjustment would join them.
void LevellingWindow::DtNewRecord() {
    TaskWindow::DtNewRecord();
    const QString nr = Dt[u"Nr1"].Text();
    const bool isNext = !fLastNr.isEmpty() && !fIsAfterFree && (fIsAfterSide ? nr != fLastNr : !IsInLine(nr));
    isNext ? SetStateOf(Dt, kProposedNr, false) : ProposeFreeNumber();
}

void LevellingWindow::RowNumberChanged() { SetStateOf(Dt, kProposedNr, {}); }

void LevellingWindow::ProposeFreeNumber() {
    platform::Field& nr = Dt[u"Nr1"];
    while (IsTaken(nr.Text())) nr.Set(Program().Points().NextInSeries(nr.Text()));
    SetStateOf(Dt, kProposedNr, true);
}

void LevellingWindow::DtBeforeInsert() {
    TaskWindow::DtBeforeInsert();
    fIsAfterSide = fIsAfterFree = false;
    if (Dt.Count() == 0) return;
    Dt.Peek(Dt.Count() - 1, [this] {
        fIsAfterSide = Dt[u"F1"].IsNull() && Dt[u"F2"].IsNull();
        fIsAfterFree = StateOf(Dt, kProposedNr).toBool();
    });
}

// Manholes 5 and 6 beside the line are followed by manhole 7, but the staff's next turning point is none of them.
void LevellingWindow::ForwardSightTyped() {
    const bool isNew = Dt.state() == platform::Table::State::Insert && Grid->Editor();
    if (isNew && fIsAfterSide && StateOf(Dt, kProposedNr) == false) ProposeFreeNumber();
}

bool IsProposed(const TaskValues& row) {
    const QString state = row.Text("State");
    return StateIn(state, kProposedNr).isValid() && StateIn(state, kMadePoints).toMap().isEmpty();
}

void LevellingWindow::SettleNumbers(const LevelSights& sights) {
    const auto start = Ms[u"H1"].Number(), end = Ms[u"H2"].Number();
    const bool isClosed = start && end && std::abs(*end - *start - LineDifference(sights)) <= Allowed().value_or(0);
    NameEnds({.sights = sights, .stations = CountStations(sights), .isClosed = isClosed});
    ConfirmNumbers(sights);
}

void LevellingWindow::NameEnds(const Line& line) {
    ForEachRow([&] {
        const auto& sight = line.sights[Dt.Row()];
        if (Dt.Row() == 0 && !sight) NameStart();
        if (sight && sight->ahead && sight->station + 1 == line.stations) NameEnd(line.isClosed);
        Dt.PostIfModified();
    });
    if (const QString end = PktNrOf(Ms[u"N2"].Text()); !end.isEmpty()) SetState(kLastEnd, end);
    Ms.PostIfModified();
}

// The row of the first back sight.
void LevellingWindow::NameStart() {
    if (!StateOf(Dt, kProposedNr).isValid()) return;
    Dt[u"Nr1"].Set(PktNrOf(Ms[u"N1"].Text()));
    SetStateOf(Dt, kProposedNr, true);  // it follows a corrected one
}

// The last sight of a closed line is one to its benchmark. One that was to N2 still is when that was corrected.
void LevellingWindow::NameEnd(bool isClosed) {
    const QString end = PktNrOf(Ms[u"N2"].Text()), nr = PktNrOf(Dt[u"Nr1"].Text());
    const bool wasEnd = !nr.isEmpty() && State(kLastEnd) == nr, isProposed = StateOf(Dt, kProposedNr).isValid();
    if (end.isEmpty() || !(wasEnd || (isProposed && (isClosed || HasReached(end))))) return;
    Dt[u"Nr1"].Set(end);
    SetStateOf(Dt, kProposedNr, {});
}

// An open line may be computed before it gets there.
bool LevellingWindow::HasReached(const QString& end) {
    if (!Ms[u"H2"].IsNull() || IsUnattended()) return false;
    return platform::Prompts::The().AskToLose(
        QStringLiteral("Czy ostatni odczyt w przód wykonano na punkt %1 ?").arg(end));
}

// The staff may have stood on the ground, and not on the point that has the proposed number, or has got it since.
// `numbers`: of all rows.
bool LevellingWindow::IsInDoubt(const std::optional<LevelSight>& sight, const QStringList& numbers) {
    const QString nr = PktNrOf(Dt[u"Nr1"].Text());
    if (!sight || !sight->ahead || !StateOf(Dt, kProposedNr).isValid() || nr.isEmpty()) return false;
    if (numbers.count(nr) > 1) return true;
    Punkt other;
    if (!Program().Points().FindPkt(nr, other) || KnowsNothing(WithoutOwnResults(Ms, other))) return false;
    const Punkt given = PointMaker{&Dt, QStringLiteral("Nr1")}.GivenLast();
    return KnowsNothing(given) ||
           (!IsUnattended() && !kPointParts[kPartH].Agree(given, other, PointPart::kConfirmed));
}

// Where the user has given the same number to another row, that one is the point.
void LevellingWindow::ConfirmNumbers(const LevelSights& sights) {
    QStringList numbers{PktNrOf(Ms[u"N1"].Text()), PktNrOf(Ms[u"N2"].Text())}, typed, doubtful;
    ForEachRow([&] {
        if (!sights[Dt.Row()]) return;  // a back sight alone, to the point of a row before
        numbers << PktNrOf(Dt[u"Nr1"].Text());
        if (!StateOf(Dt, kProposedNr).isValid()) typed << numbers.back();
    });
    const auto isTyped = [&] { return typed.contains(PktNrOf(Dt[u"Nr1"].Text())); };
    ForEachRow([&] {
        if (IsInDoubt(sights[Dt.Row()], numbers) && !isTyped()) doubtful << Dt[u"Nr1"].Text();
    });
    const QString text = NamePoints(u"Numery zaproponował program, a są już takie punkty", doubtful);
    const bool areThose =
        !doubtful.isEmpty() &&
        platform::Prompts::The().AskToLose(
            text + QStringLiteral(".\r\nCzy odczyty w przód wykonano na te punkty ? Jeżeli nie, dostaną wolne numery"));
    ForEachRow([&] {
        if (IsInDoubt(sights[Dt.Row()], numbers))
            areThose && !isTyped() ? SetStateOf(Dt, kProposedNr, {}) : ProposeFreeNumber();
        Dt.PostIfModified();
    });
}

}  // namespace fieldor
