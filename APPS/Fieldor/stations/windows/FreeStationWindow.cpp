#include "APPS/Fieldor/stations/windows/FreeStationWindow.h"

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

namespace columns = free_station;

FreeStationWindow::FreeStationWindow(Session& session, QWidget* owner, const TaskDescription& what, const char* m0)
    : TaskWindow(session, owner, what), fM0(QString::fromLatin1(m0)) {
    Ms.Stored(fM0);
    PaintExcluded(*Grid);
}

bool FreeStationWindow::AskAbout(const char* answer, const QString& question, const PointXY& position) {
    const QVariant before = State(answer);
    if (IsUnattended() && before.isValid()) return before.toBool();
    const bool agreed = platform::Prompts::The().AskYesNo(
        question + platform::Format(u"(%0.2f,%0.2f) ?", {position.X, position.Y}, Program().Format().Style()));
    SetState(answer, agreed);
    return agreed;
}

// The errors go on from row to row; the first one has those of the options.
void FreeStationWindow::StartReadings() {
    const TSetup setup = TaskSetup();
    if (Dt[columns::kDirectionError].IsNull())
        Dt[columns::kDirectionError].Set(RadToAngle(setup, Angle::FromRadians(setup.mk)));
    if (Dt[columns::kDistanceError].IsNull()) Dt[columns::kDistanceError].Set(setup.md);
}

// Nothing when a row has no point.
std::optional<StationReferences> FreeStationWindow::References() {
    const TSetup setup = TaskSetup();
    const platform::ControlsDisabled still(Dt);
    const platform::KeptRow kept(Dt);
    StationReferences refs;
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        if (IsExcluded(Dt)) continue;
        if (PktNrOf(Dt[u"Nr"].Text()).isEmpty()) {
            Program().Mesg().error(QStringLiteral("Pusta nazwa punktu wcinanego"));
            return {};
        }
        Dt.Edit();
        Dt.Post();  // brings the point
        const TaskValues row(Dt, setup);
        const auto at = row.Point();
        if (!at) {
            if (const QString nr = PktNrOf(row.Text("Nr")); !nr.isEmpty())
                Program().Mesg().error(NoPosition(setup, nr));
            return {};
        }
        StationReference ref{at->X, at->Y, row.Positive(columns::kDistance).value_or(0)};  // 0: not measured
        ref.Dir = row.AngleOf(columns::kDirection);
        ref.Mk = row.AngleOf(columns::kDirectionError).value_or(Angle::FromRadians(setup.mk));
        ref.Md = row.Number(columns::kDistanceError).value_or(setup.md);
        refs.push_back(ref);
    }
    return refs;
}

std::optional<PointXY> FreeStationWindow::AskForEntered() {
    const auto entered = HeaderValues().Point(1);
    const QString question = QStringLiteral("Za mało danych aby obliczyć współrzędne przybliżone");
    if (!entered) {
        Program().Mesg().error(question);
        return {};
    }
    const bool use = AskAbout("entered", question + QStringLiteral("\nUżyć współrzędnych wprowadzonych "), *entered);
    return use ? entered : std::nullopt;
}

std::optional<PointXY> FreeStationWindow::Approximate(StationReferences& refs) {
    if (const auto position = ComputeStationByHelmert(Program().Setup(), refs)) return position;
    if (const auto position = ComputeStationByResection(refs)) return position;
    if (const auto position = EstimateByDistances(refs)) return position;
    return AskForEntered();
}

void FreeStationWindow::SBCalcClick() {
    if (!MayCompute()) return;
    Ms.PostIfModified();
    auto refs = References();
    if (!refs) return;
    TMesg& mesg = Program().Mesg();
    if (refs->size() < 2) return mesg.error(QStringLiteral("Za mało danych"));
    const auto approximate = Approximate(*refs);
    if (!approximate) return;
    const auto station = AdjustOrTell(Program(), *refs, *approximate);
    if (!station) return;

    Ms[columns::kX].Set(station->X);
    Ms[columns::kY].Set(station->Y);
    Ms[columns::kPositionError].Set(station->mp);
    Ms[fM0].Set(station->m0);
    if (ComputeHeight()) {
        if (PktNrOf(Ms[columns::kStation].Text()).isEmpty())
            mesg.error(QStringLiteral("Pusta nazwa punktu wcinanego"));
        else
            StorePoint(Ms, Result());
    }
    Ms.PostIfModified();
}

void FreeStationWindow::Draw(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    const auto station = window.HeaderValues().Point(1);
    TaskSketch(szkic, window.Ms).Point(1, 0);
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const auto X = rows[u"X"].Number(), Y = rows[u"Y"].Number();
        if (!X || !Y) continue;
        szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 1);
        if (!station) continue;
        const bool measured = rows[columns::kDistance].Number().value_or(0) != 0;
        szkic.Line(*X, *Y, station->X, station->Y, measured ? rows[columns::kDistance].DisplayText() : QString());
        if (!rows[columns::kDirection].IsNull())
            szkic.OpisKierunku(station->X, station->Y, *X, *Y, rows[columns::kDirection].DisplayText(),
                               UnitOfAngles(window.TaskSetup()));
    }
}

}  // namespace fieldor
