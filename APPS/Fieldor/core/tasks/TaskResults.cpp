#include "APPS/Fieldor/core/tasks/TaskResults.h"

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/PointTexts.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/AdjustedPoints.h"
#include "APPS/Fieldor/core/tasks/BroughtPoints.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

static std::vector<Share> SharesIn(platform::Query& states) {
    std::vector<Share> shares;
    for (states.Open(); !states.Eof(); states.Next())
        std::ranges::copy(PointsIn(states.Text(u"State")), std::back_inserter(shares));
    return shares;
}

std::vector<Share> SharesOf(platform::Database& job, std::int64_t task) {
    platform::Query rows(
        job, "select State from MASTER where ID = :id union all select State from DETAIL where Master = :id");
    return SharesIn(rows.Bind("id", task));
}

QSet<QString> PointsOf(platform::Database& job, std::int64_t task) {
    QSet<QString> numbers;
    for (const Share& made : SharesOf(job, task)) numbers << made.Nr;
    return numbers;
}

QStringList LackingIn(platform::Database& job, QStringList numbers) {
    numbers.removeIf([&](const QString& nr) {
        Punkt point{.Nr = nr};
        return nr.isEmpty() || Points::FindIn(job, point);
    });
    return numbers;
}

// --- what becomes of them when tasks are computed

static void LogOnce(Session& session, QStringView what, QStringList points) {
    points.removeDuplicates();
    session.Mesg().log(what, points);
}

void TellHeightsLeft(Session& session) {
    LogOnce(session,
            u"Punkty mają nadal wysokości ze skasowanych pomiarów lub z dawnego miejsca. Jeżeli są błędne, "
            u"oblicz je na nowo z H",
            std::exchange(session.Points().HeightsLeft, {}));
}

QString WithCoordinates(Session& session, const Punkt& point, const QString& remark) {
    const PointTexts texts(session.Format(), point);
    return QStringLiteral("%1 (%2%3)")
        .arg(PktItem(point.Nr, point.kod), QStringList{texts.X, texts.Y, texts.H}.join(u' ').trimmed(), remark);
}

// They would be exported with the others, though nobody has measured them. A point that is used stays.
static void DropFormerPoints(Session& session) {
    Points& points = session.Points();
    std::vector<FormerPoint> former = std::exchange(points.Former, {});
    std::erase_if(former, [&](const FormerPoint& point) { return !points.HasNoTask(point.before.Nr); });
    if (former.empty()) return;
    const PktNrUsedInTasks used(session.Database());
    QStringList renumbered, deleted, left;
    NewNumbers numbers;
    QSet<QString> formerNumbers;
    for (const FormerPoint& point : former) {
        const Punkt& before = point.before;
        if (!points.HasNoTask(before.Nr) || left.contains(before.Nr)) continue;  // it stands here twice
        if (KnowsNothing(before) && used(before.Nr)) continue;                   // others mean it
        if (!point.now.Nr.isEmpty()) formerNumbers << before.Nr;
        if (used(before.Nr) || !points.Drop(point))
            left << before.Nr;
        else if (point.now.Nr.isEmpty()) {
            deleted << WithCoordinates(session, before);
            if (points.Questions.Moved) points.Questions.Moved(before);
        } else {
            renumbered << before.Nr + u'→' + point.now.Nr;
            numbers[before.Nr] = point.now.Nr;
        }
    }
    RenumberFormerStarts(session.Database(), numbers);
    session.Mesg().log(u"Punkty dostały poprawione numery", renumbered);
    session.Mesg().log(u"Z wierszem usunięto punkty", deleted);
    session.Mesg().log(kLeftOver, left);
    points.ToldGone += left;
    TellWhoStartsFrom(session, formerNumbers, 0);
}

bool LooksAsGiven(Session& session, const Punkt& given, const Punkt& now) {
    const Formats& format = session.Format();
    return PointTexts(format, Completed(session.Setup(), given, now)) == PointTexts(format, now);
}

void TellWrittenOver(Session& session) {
    session.Points().SettleSights();
    std::vector<Punkt> places = std::exchange(session.Points().WrittenOver, {});
    // Of those of one point, where it no longer is: it may have been elsewhere only for a while.
    std::ranges::stable_partition(places, [&](const Punkt& old) {
        Punkt now;
        return session.Points().FindPkt(old.Nr, now) && !MayBeOne(old, now);
    });
    QSet<QString> told;
    QStringList writtenOver;
    for (const Punkt& old : places) {
        Punkt now;
        const bool isThere = session.Points().FindPkt(old.Nr, now);
        if (told.contains(old.Nr) || (isThere && LooksAsGiven(session, old, now))) continue;
        told << old.Nr;
        const bool hasCodeOfOther = isThere && !old.kod.isEmpty() && now.kod == old.kod && !MayBeOne(old, now);
        writtenOver << WithCoordinates(session, old, hasCodeOfOther ? QStringLiteral(", kod pozostał") : QString());
    }
    session.Mesg().log(
        u"Zapisano w nowym miejscu lub na nowej wysokości znane albo odległe punkty. Jeżeli to pomyłka, wpisz dawne "
        u"współrzędne",
        writtenOver);
}

void TellWhatBecameOfPoints(Session& session) {
    if (!session.Points().Former.empty())
        platform::AtCommandEnd([&session] {
            if (session.HasJob()) platform::Guard([&] { DropFormerPoints(session); });
        });
    TellWrittenOver(session);
    QStringList numbers = std::exchange(session.Points().LeftAlone, {});
    numbers.removeDuplicates();
    const bool isInBox = session.Mesg().msgType == TMsgType::mtNormal;
    const QString all = numbers.join(u'\n');
    if (!numbers.isEmpty())
        session.Mesg().warning(
            kLeftAlone.toString() + (isInBox ? ListPoints(numbers) : numbers.join(QStringLiteral(", "))) +
            (all.contains(kWithoutHeight)
                 ? QStringLiteral(". Brakujące wysokości zapisze \"Oblicz\" przy opcji \"Kolizja numeracji: Zapisz\", "
                                  "razem z X, Y, jeżeli zadanie je wyznacza")
                 : QString()) +
            (all.contains(kAdjusted) ? QStringLiteral(". Wyrównane zmieni \"Oblicz XYH tej pikiety\" w edycji pomiarów")
                                     : QString()));
    TellHeightsLeft(session);
    LogOnce(session, u"Punkty nie mają już wysokości, bo zadanie jej nie wyznacza",
            std::exchange(session.Points().HeightsLost, {}));
    LogOnce(session,
            u"W bazie pozostały punkty, których zadanie już nie oblicza, bo brakuje danych. "
            u"Usuń te, których nie ma w terenie",
            std::exchange(session.Points().Unmeasured, {}));
}

namespace {
struct SecondHeights {
    explicit SecondHeights(Session&) {}
    QStringList left;
};
}  // namespace

void TellSecondHeights(Session& session, QStringList raised) {
    raised.removeIf([&](const QString& nr) {
        return platform::ToNumber(session.Points().GetPktField(nr, u"H2")).value_or(0) == 0;
    });
    QStringList& left = session.The<SecondHeights>().left;
    const bool isFirst = left.isEmpty() && !raised.isEmpty();
    left += raised;
    if (isFirst)
        platform::AtCommandEnd([&] {
            LogOnce(session, u"Druga wysokość (H2) pozostała bez zmian. Sprawdź ją w punktach",
                    SortedNumbers(std::exchange(left, {})));
        });
}

void TellTypedHeights(Session& session) {
    QString tasks;
    platform::Query typed(session.Database(), "select ID from MASTER where Type in ('PRZ', 'LKP', 'TKP') order by ID");
    for (typed.Open(); !typed.Eof(); typed.Next())
        tasks += u'\n' + TaskCaption(session.Database(), typed.Integer(u"ID"));
    if (!tasks.isEmpty())
        session.Mesg().log(QStringLiteral("Wysokości wpisane w zadaniach, jak poziom odniesienia, pozostały bez zmian. "
                                          "Sprawdź je:") +
                           tasks);
}

static QStringList LeftOfInstruments(Session& session) {
    QStringList left = session.Points().WithGone();
    if (left.isEmpty()) return left;
    const PktNrUsedInTasks used(session.Database());
    left.removeIf([&](const QString& nr) {
        return used(nr) || !(session.Points().AwaitsTask(nr) || session.Points().HasShownHeight(nr));
    });
    return left;
}

bool HasNewlyLeftOfInstruments(Session& session) {
    return std::ranges::any_of(LeftOfInstruments(session),
                               [&](const QString& nr) { return !session.Points().ToldGone.contains(nr); });
}

void TellLeftOfInstruments(Session& session) {
    QStringList left = LeftOfInstruments(session);
    QStringList told = std::exchange(session.Points().ToldGone, left);
    for (const FormerPoint& point : session.Points().Former) told << point.before.Nr;  // named at the end
    left.removeIf([&](const QString& nr) { return told.contains(nr); });
    session.Mesg().log(kLeftOver, left);
}

// A station shows itself and its references as the job has them.
static std::vector<Share> PrintedBy(platform::Database& job, std::int64_t task) {
    platform::Query rows(job,
                         "select State from MASTER where ID = :id and Type <> 'STN' union all "
                         "select d.State from DETAIL d join MASTER m on m.ID = d.Master "
                         "where m.ID = :id and (m.Type <> 'STN' or d.Type is not 1)");
    return SharesIn(rows.Bind("id", task));
}

CorrectedResults FindCorrectedResults(Session& session, const TaskIds& tasks, const QSet<QString>& told) {
    const AdjustedPoints adjusted(session.Database());
    CorrectedResults found;
    Punkt now;
    for (const std::int64_t id : tasks)
        for (const Share& made : PrintedBy(session.Database(), id)) {
            const Share own = adjusted.OwnPartsOf(made);
            if (told.contains(made.Nr) || !session.Points().FindPkt(made.Nr, now) || LooksAsGiven(session, own, now))
                continue;
            if (session.Points().LiesElsewhere(made.Nr))
                found.byUser << made.Nr;
            else if (!MayBeOne(own, now) && !session.Points().OverNamesake(made.Nr).empty())
                found.measuredAnew << made.Nr;
        }
    return found;
}

void TellCorrectedResults(Session& session, const TaskIds& tasks, const QSet<QString>& told) {
    const auto [byUser, measuredAnew] = FindCorrectedResults(session, tasks, told);
    LogOnce(session, u"Punkty mają w bazie inne wartości niż w zadaniu. Jeżeli są poprawne, popraw pomiary", byUser);
    LogOnce(session,
            u"Punkty leżą w bazie w innym miejscu, według innych pomiarów. Jeżeli te z zadania są błędne, usuń je",
            measuredAnew);
}

// Another system alone moves nothing where neither has reductions, as in local coordinates.
static bool HasFormerReductions(platform::Table& task, const TSetup& now, const QSet<QString>& transformed) {
    TSetup kept = now, former = now;
    const OwnSetup own(kept, task, OwnSetup::Reductions);
    former.nr_strefy = kept.nr_strefy;
    std::vector<Share> points = SharesOf(task.Data(), task.Id());
    std::erase_if(points, [&](const Share& point) { return transformed.contains(point.Nr); });
    if (!OtherReductions(task, former).isEmpty()) return !points.empty();
    return std::ranges::any_of(points, [&](const Punkt& p) {
        return GroundToGridDist(former, 1000, p.X, p.Y) != GroundToGridDist(now, 1000, p.X, p.Y);
    });
}

void TellOfFormerReductions(Session& session) {
    constexpr QStringView kMeasureNothing = u"TRF TRU SRD PXY";  // but move known points or average them
    const QSet<QString> transformed = BroughtFromOtherSystem(session);
    platform::Table tasks(session.Database(), QStringLiteral("MASTER"));
    for (tasks.Open(); !tasks.Eof(); tasks.Next())
        if (!kMeasureNothing.contains(tasks[u"Type"].Text()) &&
            HasFormerReductions(tasks, session.Setup(), transformed))
            return session.Mesg().warning(QStringLiteral("Obliczone dotąd punkty mają jeszcze redukcje według dawnych "
                                                         "opcji. %1")
                                              .arg(HowToComputeAll(session)));
}

// --- deleted from the list

static std::int64_t LastPoint(platform::Database& job) {
    platform::Query last(job, "select max(ID) as ID from POINTS");
    last.Open();
    return last.Integer(u"ID");
}

// New points where an instrument had others, which were deleted. The rows know nothing of those.
static QStringList BackFromInstruments(platform::Database& job, std::int64_t lastBefore) {
    QStringList back;
    if (!HasTable(job, u"LAYERS")) return back;
    const auto near = [](double X, double Y) { return std::pair(qRound64(10 * X), qRound64(10 * Y)); };  // decimetres
    QSet<std::pair<qint64, qint64>> places;
    platform::Query gone(job,
                         "select X, Y from LAYERS where Emptied = :gone and X <> 0 and "
                         "Point not in (select ID from POINTS)");
    for (gone.Bind("gone", PointNotes::kNobodys).Open(); !gone.Eof(); gone.Next())
        for (const double dX : {-0.05, 0.05})
            for (const double dY : {-0.05, 0.05}) places << near(*gone.Number(u"X") + dX, *gone.Number(u"Y") + dY);
    if (places.isEmpty()) return back;
    platform::Query points(job, "select Nr, X, Y from POINTS where ID > :last and X <> 0 order by NrNum, Nr");
    for (points.Bind("last", lastBefore).Open(); !points.Eof(); points.Next())
        if (places.contains(near(*points.Number(u"X"), *points.Number(u"Y")))) back << points.Text(u"Nr");
    return back;
}

DeletedResults::DeletedResults(Session& session, const TaskIds& tasks)
    : fJob(session.Database()), fMesg(session.Mesg()), fLastPoint(LastPoint(fJob)) {
    for (const std::int64_t id : tasks)
        for (const Share& made : SharesOf(fJob, id))
            if (!made.isCopied && !KnowsNothing(made)) fNumbers << made.Nr;
    fNumbers.removeDuplicates();
    fNumbers = LackingIn(fJob, fNumbers);
}

QStringList DeletedResults::WhichAreBack() const {
    QStringList back = fNumbers;
    const QStringList lacking = LackingIn(fJob, fNumbers);
    back.removeIf([&](const QString& nr) { return lacking.contains(nr); });
    back += BackFromInstruments(fJob, fLastPoint);
    back.removeDuplicates();
    return back;
}

void DeletedResults::TellWhichAreBack() const {
    fMesg.log(
        u"Te punkty usunięto z bazy lub przenumerowano, a zadania wyznaczyły je ponownie. Nowe numery wpisz też w "
        u"zadaniach, a jeżeli punkty są zbędne, usuń ich wiersze",
        WhichAreBack());
}

}  // namespace fieldor
