#include "APPS/Fieldor/measurements/windows/NextTransformations.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PointMoves.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "PLATFORM/data/Query.h"

using namespace Qt::StringLiterals;

namespace fieldor {

// Not those that the next one has only taken back, nor to where they belong now: then it was the correction.
void NextTransformations::Find(const std::vector<Corrected>& points) {
    platform::Database& job = fSession.Database();
    PointGivers givers(job);
    PointMoves moves(givers);
    fPoints.clear();
    for (const auto& [before, made, again, within] : points)
        for (const size_t i : {kPartXY, kPartH}) {
            const PointPart& part = kPointParts[i];
            Punkt now;
            if (!part.IsIn(again) || part.Agree(made, again, within) || !fSession.Points().FindPkt(made.Nr, now) ||
                part.Agree(again, now, PointPart::kConfirmed) ||
                (before.Nr == made.Nr && part.IsBack(before, made, now)))
                continue;
            std::vector<PointMoves::Move> others = moves.MovesOf(now, i);
            if (others.empty()) others = moves.MovesOf(now, kPartXY);  // with the height as it was
            for (const PointMoves::Move& next : others)
                if (next.task != fFirst.Id() && part.IsAt(made, next.before, RoundingOf(job, next.before)))
                    fPoints.push_back({next.task, i, next.before, again});
        }
}

auto NextTransformations::Found() const -> Tasks {
    Tasks tasks;
    for (const LedOn& point : fPoints) tasks[point.next] << point.made.Nr;
    return tasks;
}

QStringList NextTransformations::Name(const Tasks& tasks) const {
    QStringList told;
    for (const auto& [task, points] : tasks.asKeyValueRange())
        if (!points.isEmpty())
            told << NamePoints(
                u"%1 przeniosło dalej punkty według ich dawnych współrzędnych. Otwórz je i użyj \"Oblicz\""_s.arg(
                    TaskCaption(fSession.Database(), task)),
                SortedNumbers(points.values()));
    return told;
}

void NextTransformations::CorrectSources() {
    if (fPoints.empty()) return;
    QMultiHash<QString, const LedOn*> corrected;
    for (const LedOn& point : fPoints) {
        corrected.insert(point.made.Nr, &point);
        if (PointUse* use = fSession.Points().Use) use->given << point.made.Nr;
    }
    const auto correct = [&](Punkt& place, std::optional<std::int64_t> next) {
        bool isCorrected = false;
        for (const LedOn* point : corrected.values(place.Nr)) {
            const PointPart& part = kPointParts[point->part];
            if ((next && next != point->next) || !part.Agree(point->made, place, PointPart::kConfirmed)) continue;
            part.Copy(point->again, place);
            isCorrected = true;
        }
        return isCorrected;
    };
    const auto correctNotes = [&](platform::Table& task, Punkt MovedFrom::*place, std::optional<std::int64_t> next) {
        std::vector<MovedFrom> points;
        for (MovedFrom point : MovedPointsIn(task[u"State"].Text()))
            if ((!next || point.before.Nr == point.now.Nr) && correct(point.*place, next)) points.push_back(point);
        KeepMovedPoints(task, points);
        task.PostIfModified();
    };
    correctNotes(fFirst, &MovedFrom::now, {});
    platform::Table notes(fFirst.Data(), u"MASTER"_s), rows(fFirst.Data(), u"DETAIL"_s);
    notes.Open();
    for (const std::int64_t task : Found().keys()) {
        if (!notes.GoTo(task)) continue;
        correctNotes(notes, &MovedFrom::before, task);
        rows.SetRange(u"Master"_s, task);
        rows.Open();
        for (rows.First(); !rows.Eof(); rows.Next()) {
            Punkt source{PktNrOf(rows[u"Nr"].Text())};
            const std::pair<QStringView, double Punkt::*> columns[] = {
                {u"X", &Punkt::X}, {u"Y", &Punkt::Y}, {u"H", &Punkt::H}};
            for (const auto& [column, value] : columns) source.*value = rows[column].Number().value_or(0);
            if (source.Nr != PktNrOf(rows[u"Nr1"].Text()) || !correct(source, task)) continue;
            for (const auto& [column, value] : columns)
                if (!rows[column].IsNull()) rows[column].Set(source.*value);
            rows.Post();
        }
        rows.Close();
    }
    rows.SetRange(u"Master"_s, fFirst.Id());  // they know where they have put new points
    rows.Open();
    for (rows.First(); !rows.Eof(); rows.Next()) {
        if (PktNrOf(rows[u"Nr"].Text()) == PktNrOf(rows[u"Nr1"].Text())) continue;
        bool isCorrected = false;
        const QVariantMap made = MadePoints(rows[u"State"].Text(), [&](Share point) {
            isCorrected |= correct(point, {});
            return point;
        });
        if (!isCorrected) continue;
        SetStateOf(rows, kMadePoints, made);
        rows.Post();
    }
}

}  // namespace fieldor
