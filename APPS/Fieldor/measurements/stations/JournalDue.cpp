#include "APPS/Fieldor/measurements/stations/JournalDue.h"

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/levelling/stations/Station.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

static QString NrOf(const JournalRow& row) { return PktNrOf(platform::ToText(row.values.at(QStringLiteral("Nr")))); }

static RowNumbers NumbersIn(const std::vector<JournalRow>& rows) {
    RowNumbers numbers;
    for (const JournalRow& row : rows) numbers[row.id] = NrOf(row);
    return numbers;
}

// Of the stations whose readings have changed, those that have given points, or whose instrument has, under numbers
// that were corrected. A code moves none, nor does a deleted picket, unless its point is one of those that others have
// `made` too.
static QStringList StationsDue(Session& session, const std::vector<JournalRow>& before,
                               const std::vector<JournalRow>& now, const QSet<QString>& made) {
    const auto readings = [](const JournalRow& row) {
        RowContents values = row.values;
        values.erase(QStringLiteral("Nr1"));
        return std::tuple(row.owner, row.station, row.stationNr, row.Hi, values);
    };
    QHash<std::int64_t, const JournalRow*> former;
    for (const JournalRow& row : before) former.insert(row.id, &row);
    QSet<std::int64_t> changed, renumbered;
    std::int64_t station = 0;
    for (const JournalRow& row : now) {
        if (row.station) station = row.station;
        const JournalRow* was = former.take(row.id);
        if (!was || readings(*was) != readings(row)) changed << station;
        if (was && NrOf(*was) != NrOf(row) && session.Points().AwaitsTask(NrOf(*was))) renumbered << station;
    }
    for (const JournalRow* deleted : std::as_const(former)) {
        const bool isReference =
            platform::ToNumber(deleted->values.at(QStringLiteral("Type"))) == StationTask::kReference;
        if (isReference || made.contains(NrOf(*deleted))) changed << deleted->owner;
    }
    const auto hasGiven = [&](std::int64_t task) {
        return renumbered.contains(task) || !PointsOf(session.Database(), task).isEmpty();
    };
    QStringList due;
    for (const JournalRow& row : now)
        if (row.station && changed.contains(row.station) && hasGiven(row.station)) due << PktNrOf(row.stationNr);
    return due;
}

void TellWhatHasChanged(Session& session, const std::vector<JournalRow>& before, const std::vector<JournalRow>& now,
                        const QSet<QString>& made) {
    TellWhoStartsFrom(session, FormerNumbers(session, NumbersIn(before), NumbersIn(now), made), 0);
    session.Mesg().log(u"W bazie są jeszcze pikiety obliczone z dawnych danych stanowisk. Użyj \"Oblicz Pikiety\"",
                       StationsDue(session, before, now, PointsMade(session)));
}

// Without those that rows have only checked: others have put them there.
QSet<QString> PointsMade(Session& session) {
    QSet<QString> numbers;
    platform::Query states(session.Database(), "select State from MASTER union all select State from DETAIL");
    for (states.Open(); !states.Eof(); states.Next())
        for (const Share& made : PointsIn(states.Text(u"State")))
            if (std::ranges::min(made.layers) >= 0 && !(made.isCopied && session.Points().LiesElsewhere(made.Nr)))
                numbers << made.Nr;
    return numbers;
}

// They would be exported, though their rows are gone.
void TellPointsLeft(Session& session, const QSet<QString>& made) {
    QStringList left = made.values();
    left.removeIf([&](const QString& nr) { return !session.Points().HasNoTask(nr); });
    left.sort();
    session.Mesg().log(u"W bazie pozostały punkty skasowanych pikiet. Usuń te, których nie ma w terenie", left);
    TellLeftOfInstruments(session);
}

}  // namespace fieldor
