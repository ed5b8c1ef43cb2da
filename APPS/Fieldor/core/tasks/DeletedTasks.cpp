#include "APPS/Fieldor/core/tasks/DeletedTasks.h"

#include <ranges>

#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/PointTexts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/AdjustedPoints.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/core/tasks/TakenPoints.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {

// Of a point that others have placed.
static void NoteHeightLeft(Points& points, const Share& deleted) {
    Punkt point;
    const bool isThere = deleted.layers[kPartH] > 0 && points.FindPkt(deleted.Nr, point) && point.HasHeight() &&
                         kPointParts[kPartH].Agree(point, deleted);
    if (isThere && !points.IsComputed(deleted.Nr, kPartH)) points.HeightsLeft << deleted.Nr;
}

// Others still give its height.
static bool IsPlaceLeft(Session& session, const Share& deleted, const AdjustedPoints& adjusted) {
    Points& points = session.Points();
    Punkt point;
    return deleted.layers[kPartXY] > 0 && !adjusted.Has(deleted.Nr, kPartXY) && points.FindPkt(deleted.Nr, point) &&
           LiesStillWhereGiven(session.Database(), {.X = deleted.X, .Y = deleted.Y}, point) &&
           !points.IsComputed(deleted.Nr, kPartXY);
}

static void TellPlacesLeft(Session& session, QStringList places) {
    places.removeDuplicates();
    session.Mesg().log(u"Punkty mają nadal położenie ze skasowanych pomiarów. Jeżeli jest błędne, wyznacz je na nowo",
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
    const AdjustedPoints adjusted(session.Database());
    QStringList left, places;
    QSet<QString> elsewhere;
    for (const Share& share : deleted | std::views::reverse)
        if (!points.HasNoTask(share.Nr)) {
            NoteHeightLeft(points, share);
            if (IsPlaceLeft(session, share, adjusted)) places << share.Nr;
        } else if (IsPutThere(adjusted.OwnPartsOf(share))) {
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

void LeaveAdjusted(Session& session, std::int64_t results, const QStringList& nowFixed) {
    // An analysis (3) has moved nothing.
    const QByteArray these = "Type in ('+PT', '+PH') and Typ1 is not 3 and ID = " + QByteArray::number(qint64(results));
    // Points that stood fixed have corrections only if a former run had adjusted them, from the observations in F3 and
    // F4. A traverse that was adjusted by itself has its own: before it, there are none (0).
    platform::Query adjusted(
        session.Database(),
        "select d.Nr as Nr, iif(m.Type = '+PT', d.X + d.F1, null) as X, iif(m.Type = '+PT', d.Y + d.F2, null) as Y, "
        "iif(m.Type = '+PH', d.Y + d.F2, null) as H, iif(m.F4 = 1, 0, iif(d.Type < 0, d.F3, m.First)) as Before, "
        "iif(d.Type < 0, d.F4, m.F2) as State from DETAIL d "
        "join (select *, (select min(ID) from DETAIL where Master = MASTER.ID) as First from MASTER where " +
            these + ") m on m.ID = d.Master where d.F2 is not null and (m.F4 is not 1 or d.Type is not -1)");
    adjusted.Open();
    if (adjusted.Eof()) return;
    PointStarts starts;
    for (TakenPoints fixed(session.Database(), TakenPoints::Corrected, these); !fixed.Eof(); fixed.Next())
        if (fixed.KnowsPlace()) starts.Add(PointInRow(fixed, fixed.Nr()));
    for (; !adjusted.Eof(); adjusted.Next()) {
        const QString nr = adjusted.Text(u"Nr");
        if (nowFixed.contains(nr)) continue;
        const Layers observations{adjusted.Integer(u"Before"), adjusted.Integer(u"State")};
        session.Points().NoteDeletedRows({PointInRow(adjusted, nr), observations}, starts.Of(nr),
                                         PointNotes::kAdjusted);
    }
}

void DeleteTasks(Session& session, const TaskIds& tasks, const std::function<void()>& erase) {
    Points& points = session.Points();
    for (const std::int64_t id : tasks) LeaveAdjusted(session, id);
    DeletedPoints deleted = PointsOfTasks(session, tasks);
    QSet<QString> elsewhere;
    for (auto& [nr, shares] : deleted) {
        for (const Share& share : shares) points.NoteRecoded(share);
        if (!points.LiesElsewhere(nr)) continue;
        elsewhere << nr;
        std::erase_if(shares, &Share::isCopied);  // they have put it there in another job
    }
    DeleteHandedOver(session, tasks, erase);
    const AdjustedPoints adjusted(session.Database());
    QStringList left, places, mixed;
    for (const auto& [nr, shares] : deleted) {
        const bool isLeft =
            std::ranges::any_of(shares, [&](const Share& share) { return IsPutThere(adjusted.OwnPartsOf(share)); });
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

}  // namespace fieldor
