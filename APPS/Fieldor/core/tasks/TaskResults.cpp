#include "APPS/Fieldor/core/tasks/TaskResults.h"

#include <ranges>

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/PointTexts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Stepping.h"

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

static void TellHeightsLeft(Session& session) {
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

constexpr QStringView kLeftOver =
    u"W bazie pozostały punkty o dawnych numerach lub z usuniętych wierszy. Usuń te, których nie ma w terenie";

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
    const QStringList told = std::exchange(session.Points().ToldGone, left);
    left.removeIf([&](const QString& nr) { return told.contains(nr); });
    session.Mesg().log(kLeftOver, left);
}

// --- when rows and tasks are deleted

// The kind of the network before each number. They stay, whatever their approximate places came from. Those on which a
// network rests, or that a traverse has adjusted by itself, have their places from tasks.
static QSet<QString> AdjustedPoints(platform::Database& job) {
    QSet<QString> points;
    platform::Query row(
        job,
        "with Seen as (select d.Nr, d.Nr1, d.Nr2, m.N1 from DETAIL d join MASTER m on m.ID = d.Master "
        "              where m.Type in ('+BK', '+KT', '+KR', '+AZ', '+GP', '+DH')) "
        "select m.Type || d.Nr as Point from DETAIL d join MASTER m on m.ID = d.Master "
        "where m.Type in ('+PT', '+PH') and coalesce(d.Type, 0) <> -1 and d.Nr in (select Nr from Seen union "
        "      select Nr1 from Seen union select Nr2 from Seen union select N1 from Seen)");
    for (row.Open(); !row.Eof(); row.Next()) points << row.Text(u"Point");
    return points;
}

// What the result has put there and no network has adjusted since. One of heights leaves X and Y as they were.
static Share OwnPartsOf(Share share, const QSet<QString>& adjusted) {
    const QString networks[] = {QStringLiteral("+PT"), QStringLiteral("+PH")};
    for (const size_t i : {kPartXY, kPartH})
        if (share.layers[i] < 0 || adjusted.contains(networks[i] + share.Nr))
            kPointParts[i].Clear(share), share.layers[i] = 0;
    return share;
}

static bool IsStillThere(const Share& share, const QSet<QString>& adjusted) {
    return IsPutThere(OwnPartsOf(share, adjusted));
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
    const QSet<QString> adjusted = AdjustedPoints(session.Database());
    CorrectedResults found;
    Punkt now;
    for (const std::int64_t id : tasks)
        for (const Share& made : PrintedBy(session.Database(), id)) {
            const Share own = OwnPartsOf(made, adjusted);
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

// Of a point that others have placed.
static void NoteHeightLeft(Points& points, const Share& deleted) {
    Punkt point;
    const bool isThere = deleted.layers[kPartH] > 0 && points.FindPkt(deleted.Nr, point) && point.HasHeight() &&
                         kPointParts[kPartH].Agree(point, deleted);
    if (isThere && !points.IsComputed(deleted.Nr, kPartH)) points.HeightsLeft << deleted.Nr;
}

// Others still give its height.
static bool IsPlaceLeft(Session& session, const Share& deleted, const QSet<QString>& adjusted) {
    Points& points = session.Points();
    Punkt point;
    return deleted.layers[kPartXY] > 0 && !adjusted.contains(QStringLiteral("+PT") + deleted.Nr) &&
           points.FindPkt(deleted.Nr, point) &&
           LiesStillWhereGiven(session.Database(), {.X = deleted.X, .Y = deleted.Y}, point) &&
           !points.IsComputed(deleted.Nr, kPartXY);
}

static void TellPlacesLeft(Session& session, const QStringList& places) {
    LogOnce(session, u"Punkty mają nadal położenie ze skasowanych pomiarów. Jeżeli jest błędne, wyznacz je na nowo",
            places);
}

// Nobody has to delete known points that the deleted measurements have moved, unless others have put them `elsewhere`
// since. The rest stays among what is `left`.
static void TellKnownPointsLeft(Session& session, QStringList& left, const QSet<QString>& elsewhere) {
    Points& points = session.Points();
    QStringList known;
    left.removeIf([&](const QString& nr) {
        Punkt before = points.KnownBefore(nr), now;
        if (elsewhere.contains(nr) || !points.FindPkt(nr, now) || LiesWhereGiven(before, now)) return false;
        for (const PointPart& part : kPointParts)
            if (part.Agree(before, now)) part.Clear(now);
        points.NoteDeletedRows({now}, {});  // a mean with them is no known place either
        before.Nr = nr;
        known << WithCoordinates(session, before);
        return true;
    });
    session.Mesg().log(u"Znane punkty mają nadal współrzędne ze skasowanych pomiarów. Jeżeli są błędne, wpisz dawne",
                       known);
}

void TellPointsOfDeletedRows(Session& session, const std::vector<Share>& deleted) {
    Points& points = session.Points();
    const QSet<QString> adjusted = AdjustedPoints(session.Database());
    QStringList left, places;
    QSet<QString> elsewhere;
    for (const Share& share : deleted | std::views::reverse)
        if (!points.HasNoTask(share.Nr)) {
            NoteHeightLeft(points, share);
            if (IsPlaceLeft(session, share, adjusted)) places << share.Nr;
        } else if (IsStillThere(share, adjusted)) {
            left << share.Nr;
            if (Punkt now; points.FindPkt(share.Nr, now) && !LiesWhereGiven(share, now)) elsewhere << share.Nr;
        }
    left.removeDuplicates();
    TellKnownPointsLeft(session, left, elsewhere);
    session.Mesg().log(kLeftOver, left);
    TellPlacesLeft(session, places);
    TellHeightsLeft(session);
    TellLeftOfInstruments(session);
}

void DeleteRows(Session& session, platform::Table& rows, const std::vector<std::int64_t>& ids) {
    const platform::ControlsDisabled still(rows);
    const platform::KeptRow here(rows);
    if (ids.empty() || !rows.GoTo(ids.front())) return;
    const PointStarts starts = session.Points().StartsOf(rows[u"Master"].Integer());
    std::vector<Share> deleted;
    for (const std::int64_t id : platform::Stepping(QStringLiteral("Kasowanie"), ids)) {
        if (!rows.GoTo(id)) continue;
        std::ranges::copy(session.Points().KeepPointsOf(rows, starts), std::back_inserter(deleted));
        rows.Delete();
    }
    TellPointsOfDeletedRows(session, deleted);
}

namespace {
struct DeletedShare : Share {
    QString starts;  // of its task
};
using DeletedPoints = std::map<QString, std::vector<DeletedShare>>;  // by number
}  // namespace

static DeletedPoints PointsOfTasks(Session& session, const TaskIds& tasks) {
    DeletedPoints points;
    for (const std::int64_t id : tasks) {
        const PointStarts starts = session.Points().StartsOf(id);
        for (const Share& share : SharesOf(session.Database(), id))
            points[share.Nr].push_back({share, starts.Of(share.Nr)});
    }
    return points;
}

// The user's rule for numbers that exist may bring them together with what is measured there later. But new stations
// rest on those that stations have placed.
static void TellPointsOfDeletedTasks(Session& session, const QStringList& left) {
    const int rule = session.Setup().kolizja;
    QStringList replaced, stay;
    for (const QString& nr : left) {
        Punkt point;
        const bool isReplaced =
            rule != kKeepOld && rule != kAverage && !(session.Points().FindPkt(nr, point) && point.typ > 0);
        (isReplaced ? replaced : stay) << nr;
    }
    session.Mesg().log(u"Punkty skasowanych zadań pozostały w bazie. Usuń te, których nie ma w terenie", replaced);
    TellLeftOfInstruments(session);
    TellHeightsLeft(session);
    session.Mesg().log(
        rule == kAverage
            ? u"Punkty skasowanych zadań pozostały w bazie i będą uśredniane z nowymi pomiarami. Usuń błędne"
            : u"Punkty skasowanych zadań pozostały w bazie i nowe pomiary ich nie zmienią. Usuń błędne",
        stay);
}

// Who measures such a point again goes on with it, or hears later that what it was measured from has moved.
static void NoteDeletedShares(Points& points, const std::vector<DeletedShare>& shares, bool isLeft) {
    for (const DeletedShare& share : shares)
        if (isLeft)
            points.NoteDeletedRows(share, share.starts);
        else if (share.layers == Layers() && !share.starts.isEmpty())
            points.NoteDeletedRows(share, share.starts, PointNotes::kMoved);
}

static void LeaveOutOfPoint(Points& points, const std::vector<DeletedShare>& shares) {
    for (const Share& share : shares) {
        points.LeavePlaceOf(share);
        points.TakeCodeBack(share);
    }
}

void DeleteTasks(Session& session, const TaskIds& tasks, const std::function<void()>& erase) {
    Points& points = session.Points();
    DeletedPoints deleted = PointsOfTasks(session, tasks);
    QSet<QString> elsewhere;
    for (auto& [nr, shares] : deleted) {
        for (const Share& share : shares) points.NoteRecoded(share);
        if (!points.LiesElsewhere(nr)) continue;
        elsewhere << nr;
        std::erase_if(shares, &Share::isCopied);  // they have put it there in another job
    }
    DeleteHandedOver(session, tasks, erase);
    const QSet<QString> adjusted = AdjustedPoints(session.Database());
    QStringList left, places, mixed;
    for (const auto& [nr, shares] : deleted) {
        const bool isLeft =
            std::ranges::any_of(shares, [&](const Share& share) { return IsStillThere(share, adjusted); });
        const bool isMixed = !elsewhere.contains(nr) && points.LiesElsewhere(nr);
        NoteDeletedShares(points, shares, isLeft);
        if (isLeft && points.HasNoTask(nr))
            left << nr;
        else if (!isMixed)
            for (const Share& share : shares) {
                NoteHeightLeft(points, share);
                if (IsPlaceLeft(session, share, adjusted)) places << nr;
            }
        if (!isMixed) continue;
        LeaveOutOfPoint(points, shares);
        mixed << nr;
    }
    TellKnownPointsLeft(session, left, elsewhere);
    TellPointsOfDeletedTasks(session, left);
    TellPlacesLeft(session, places);
    if (!mixed.isEmpty())
        session.Mesg().warning(
            NamePoints(u"Punkty zawierają jeszcze pomiary skasowanych zadań, a pozostałe zadania dają inne wartości",
                       mixed) +
            u'\n' + HowToComputeAll(session));
}

// --- once others are computed

// One within the system, as by a small shift, reduces nothing.
static void ForEachBrought(Session& session, double within,
                           const std::function<void(const QString& from, const QString& to)>& take) {
    const PointPart& position = kPointParts[kPartXY];
    const auto add = [&](const Punkt& before, const Punkt& made) {
        Punkt now;
        if (!position.Agree(before, made, PointPart::kCorrection) && session.Points().FindPkt(made.Nr, now) &&
            position.Agree(made, now, within))
            take(before.Nr, made.Nr);
    };
    platform::Query tasks(session.Database(), "select State from MASTER where Type in ('TRF', 'TRU')");
    for (tasks.Open(); !tasks.Eof(); tasks.Next())
        for (const auto& [before, made] : MovedPointsIn(tasks.Text(u"State"))) add(before, made);
    platform::Query rows(session.Database(),
                         "select Nr, X, Y, H, Nr1, F1, F2 from DETAIL where F1 + F2 is not null and Master in "
                         "(select ID from MASTER where Type in ('TRF', 'TRU'))");
    for (rows.Open(); !rows.Eof(); rows.Next())
        add(PointInRow(rows, PktNrOf(rows.Text(u"Nr"))),
            {PktNrOf(rows.Text(u"Nr1")), *rows.Number(u"F1"), *rows.Number(u"F2")});
}

QSet<QString> BroughtFromOtherSystem(Session& session, double within) {
    QSet<QString> numbers;
    ForEachBrought(session, within, [&](const QString& from, const QString& to) {
        if (from == to) numbers << to;
    });
    return numbers;
}

QSet<QString> BroughtUnderNewNumbers(Session& session) {
    QSet<QString> numbers;
    ForEachBrought(session, PointPart::kCorrection, [&](const QString& from, const QString& to) {
        if (from != to) numbers << from;
    });
    return numbers;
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
    fMesg.log(u"Te punkty usunięto z bazy, a zadania wyznaczyły je ponownie. Jeżeli są zbędne, usuń ich wiersze",
              WhichAreBack());
}

}  // namespace fieldor
