// Points that a transformation has moved in their place, and another one from there on. Once the first one is
// corrected, the next one finds them elsewhere. So it is due, and can move them anew from there.
#include "APPS/Fieldor/core/points/PointMoves.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskCatalogue.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "APPS/Fieldor/measurements/windows/TransformingWindow.h"

using namespace Qt::StringLiterals;

namespace fieldor {

// Not those that the next one has only taken back, nor to where they belong now: then it was the correction.
void TransformingWindow::FindLedOn(const std::vector<Corrected>& points) {
    platform::Database& job = Program().Database();
    PointGivers givers(job);
    PointMoves moves(givers);
    fLedOn.clear();
    for (const auto& [before, made, again] : points)
        for (const size_t i : {kPartXY, kPartH}) {
            const PointPart& part = kPointParts[i];
            Punkt now;
            if (!part.IsIn(again) || part.Agree(made, again, Within(made)) ||
                !Program().Points().FindPkt(made.Nr, now) || part.Agree(again, now, PointPart::kConfirmed) ||
                part.Agree(before, now, PointPart::kApart))
                continue;
            for (const PointMoves::Move& next : moves.MovesOf(now, i))
                if (next.task != Ms.Id() && part.IsAt(made, next.before, RoundingOf(job, next.before)))
                    fLedOn.push_back({next.task, i, next.before, again});
        }
}

auto TransformingWindow::NextOnes() const -> NextTasks {
    NextTasks tasks;
    for (const LedOn& point : fLedOn) tasks[point.next] << point.made.Nr;
    return tasks;
}

QStringList TransformingWindow::NameNext(const NextTasks& tasks) {
    QStringList told;
    for (const auto& [task, points] : tasks.asKeyValueRange())
        if (!points.isEmpty())
            told << NamePoints(
                u"%1 przeniosło dalej punkty według ich dawnych współrzędnych. Otwórz je i użyj \"Oblicz\""_s.arg(
                    TaskCaption(Program().Database(), task)),
                SortedNumbers(points.values()));
    return told;
}

// What the next one would make elsewhere now.
QSet<QString> TransformingWindow::FormerOf(std::int64_t next) {
    const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
    platform::Query type(Program().Database(), "select Type from MASTER where ID = :task");
    type.Bind("task", next).Open();
    const KnownWindow::Maker make = KnownWindow::Find(FindTaskType(type.Text(u"Type"))->window.toString());
    const std::unique_ptr<platform::Form> unseen(make(Program(), nullptr));
    auto& window = dynamic_cast<TransformingWindow&>(*unseen);
    if (window.Ms.GoTo(next)) window.FindFormer();
    return window.fFormer;
}

// In its notes and rows, and in the notes of this one: it moves them from where this one puts them now.
void TransformingWindow::CorrectSourcesOf(const NextTasks& tasks) {
    if (tasks.isEmpty()) return;
    QMultiHash<QString, const LedOn*> corrected;
    for (const LedOn& point : fLedOn) {
        corrected.insert(point.made.Nr, &point);
        if (PointUse* use = Program().Points().Use) use->given << point.made.Nr;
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
            if (point.before.Nr == point.now.Nr && correct(point.*place, next)) points.push_back(point);
        KeepMovedPoints(task, points);
        task.PostIfModified();
    };
    correctNotes(Ms, &MovedFrom::now, {});
    platform::Table notes(Ms.Data(), u"MASTER"_s), rows(Ms.Data(), u"DETAIL"_s);
    notes.Open();
    for (const std::int64_t task : tasks.keys()) {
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
}

}  // namespace fieldor
