#include "APPS/Fieldor/levelling/adjustment/NetworkRun.h"

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/levelling/adjustment/AdjustedPlaces.h"
#include "APPS/Fieldor/levelling/adjustment/ApproxNetwork.h"
#include "PLATFORM/text/Format.h"

namespace fieldor {
namespace {

using platform::Database;

const QString kMatrixFile = QStringLiteral("~mat_r.dat");
const QString kDetail = QStringLiteral("DETAIL");
constexpr double kGrossErrors = 10;  // for m0
constexpr double kSame = 0.0005;     // metres

// --- the results task

std::int64_t FindResults(Database& job, NetworkKind kind) {
    auto& find = job.Sql("select min(ID) from MASTER where Type = ?1");
    find.Bind(1, QStringView(ResultsTask(kind))).Step();
    const std::int64_t id = find.Integer(0);
    find.Reset();
    return id;
}

std::int64_t EmptyResults(Database& job, NetworkKind kind) {
    if (const std::int64_t id = FindResults(job, kind)) {
        job.Writing();
        job.Sql("delete from DETAIL where Master = ?1").Bind(1, id).Run();
        job.Changed(kDetail, 0, true);
        return id;
    }
    platform::Table tasks(job, QStringLiteral("MASTER"));
    tasks.Open();
    tasks.Append();
    tasks[u"Type"].Set(ResultsTask(kind));
    StampDate(tasks);
    tasks.Post();
    return tasks.Id();
}

void WriteRunSummary(Database& job, std::int64_t task, const RunSummary& run) {
    job.Writing();
    auto& header =
        job.Sql("update MASTER set Typ1 = ?2, F1 = ?3, Typ2 = ?4, Typ3 = ?5, F2 = ?6, F3 = ?7 where ID = ?1");
    header.Bind(1, task).Bind(2, std::int64_t(run.kind)).Bind(3, run.m0);
    header.Bind(4, std::int64_t(run.equations)).Bind(5, std::int64_t(run.unknowns)).Bind(6, run.observations);
    header.Bind(7, run.mapKilometre).Run();
    job.Changed(u"MASTER", task, false);
    auto& row = job.Sql("insert into DETAIL (Master, Type, Nr, X, Y) values (?1, ?2, ?3, ?4, ?5)");
    row.Bind(1, task).Bind(2, std::int64_t(kFixedPointRow));
    for (const Punkt& point : run.TOsnowaWyr)
        row.Bind(3, QStringView(point.Nr)).Bind(4, point.X).Bind(5, point.Y).Run();
}

// `approximate`: the points that the corrections refer to, by their numbers.
void WriteAdjustmentResults(Session& session, NetworkKind kind, const std::vector<Network::Point>& adjusted,
                            const NetworkPoints& approximate, const RunSummary& run) {
    Database& job = session.Database();
    platform::Command command(job);
    const std::int64_t task = EmptyResults(job, kind);
    auto& insert =
        job.Sql("insert into DETAIL (Master, Nr, Nr1, X, Y, F1, F2, Type) values (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8)");
    for (const Network::Point& point : adjusted) {
        const Punkt before = approximate[point.at.Nr];
        const QString key = QString::number(PktNrNum(point.at.Nr));
        job.Writing();
        insert.Bind(1, task)
            .Bind(2, QStringView(point.at.Nr))
            .Bind(3, QStringView(key))
            .Bind(8, std::int64_t(point.yi));
        if (kind == NetworkKind::Plane)
            insert.Bind(4, before.X).Bind(5, before.Y).Bind(6, point.at.X - before.X).Bind(7, point.at.Y - before.Y);
        else
            insert.Bind(4, platform::Value())
                .Bind(5, before.H)
                .Bind(6, platform::Value())
                .Bind(7, point.at.H - before.H);
        insert.Run();
    }
    WriteRunSummary(job, task, run);
    // The directions that the sets were compared with were computed from former places.
    if (kind == NetworkKind::Plane)
        job.Sql("update DETAIL set F3 = null where Master in (select ID from MASTER where Type = '+KR')").Run();
    job.Changed(kDetail, 0, true);
    command.Commit();
}

void ComputeAccuracyCharacteristics(Session& session, NetworkKind kind, const FactorMatrix& factor, double m0) {
    TMesg& mesg = session.Mesg();
    TSetup& setup = session.Setup();
    mesg.msg(QStringLiteral("CHARAKTERYSTYKA DOKŁADNOŚCI"));
    mesg.msg(QStringLiteral("Przygotowanie danych"));
    if (!(setup.pr_elips > 0)) setup.pr_elips = 1;

    Database& job = session.Database();
    std::vector<std::pair<std::int64_t, int>> rows;
    auto& read = job.Sql("select ID, Type from DETAIL where Master = ?1 and Type is not null");
    read.Bind(1, FindResults(job, kind));
    while (read.Step()) rows.emplace_back(read.Integer(0), int(read.Integer(1)));

    mesg.msg(QStringLiteral("Zapis wyników"));
    platform::Command command(job);
    auto& write = job.Sql("update DETAIL set F3 = ?2, F4 = ?3, F5 = ?4, F6 = ?5, H = ?6 where ID = ?1");
    for (const auto& [id, unknown] : rows) {
        if (unknown >= factor.Size() || unknown < int(kind == NetworkKind::Plane)) continue;
        job.Writing();
        write.Bind(1, id);
        if (kind == NetworkKind::Plane) {
            const PointAccuracy accuracy = AccuracyOf(factor.OfPair(unknown), m0, setup.pr_elips);
            write.Bind(2, accuracy.mx).Bind(3, accuracy.my).Bind(4, accuracy.A).Bind(5, accuracy.B);
            write.Bind(6, RadToAngle(OwnSetup::UnitOfJob(setup), accuracy.phi));
        } else {
            write.Bind(3, m0 * std::sqrt(factor.Of(unknown)));
            for (int column : {2, 4, 5, 6}) write.Bind(column, platform::Value());
        }
        write.Run();
    }
    job.Changed(kDetail, 0, true);
    command.Commit();
}

// --- a run

double MapKilometre(const TSetup& setup, const RunSummary& run) {
    return run.TOsnowaWyr.empty() ? 0 : GroundToGridDist(setup, 1000, run.TOsnowaWyr[0].X, run.TOsnowaWyr[0].Y);
}

void TellUnsolvable(TMesg& mesg, const QString& error, const LoosePoints& loose) {
    constexpr int kShown = 30;
    mesg.error(error);
    if (loose.isEmpty()) return;
    QString names = loose.mid(0, kShown).join(QStringLiteral(", "));
    if (loose.size() > kShown) names += QStringLiteral(" i %1 innych").arg(loose.size() - kShown);
    mesg.error(QStringLiteral("Punkty, których położenia nie wyznaczają pomiary: ") + names);
}

const QString kUnsolvable = QStringLiteral("Układ równań niemożliwy do rozwiązania - sprawdź dane i szkic sieci");
const QString kTooFew = QStringLiteral("Zadanie nierozwiązywalne - za mało równań");

class NetworkRun {
public:
    NetworkRun(Session& session, NetworkKind kind, const NetworkPoints& points, std::expected<Network, QString> network,
               double observations)
        : fSession(session),
          fMesg(session.Mesg()),
          fKind(kind),
          fPoints(points),
          fNetwork(std::move(network)),
          fObservations(observations) {
        if (!fNetwork) return;
        for (const QString& warning : fNetwork->Warnings()) fMesg.warning(warning);
    }

    enum class Errors { AskFor, Compute };
    RunEnd Adjust(Errors errors = Errors::AskFor) {
        if (!fNetwork) return Fail(fNetwork.error());
        const int n = fNetwork->Equations(), u = fNetwork->Unknowns();
        if (n < 1 || n < u || AllAreFixed()) return TellTooFew();
        TSetup& setup = fSession.Setup();
        TellSolving();
        const auto result = AdjustNetwork(*fNetwork);
        if (!result) return TellUnsolvable(fMesg, kUnsolvable, result.error()), RunEnd::Failed;
        WriteAdjustmentResults(fSession, fKind, result->points, fPoints,
                               Summary(result->converged ? RunSummary::AtRest : RunSummary::NotAtRest, result->m0));
        setup.rows = n;
        setup.cols = u;
        setup.m0 = result->m0;
        if (const auto saved = result->factor.SaveFactorMatrix(MatrixFile()); !saved) fMesg.error(saved.error());
        TellUnitError(*result);
        if (errors == Errors::Compute ||
            platform::Prompts::The().AskYesNo(QStringLiteral("Wykonać obliczenia charakterystyk dokładności ?")))
            ComputeAccuracyCharacteristics(fSession, fKind, result->factor, result->m0);
        fMesg.msg(QStringLiteral("Koniec"));
        return RunEnd::Done;
    }

    RunEnd Analyse() {
        if (!fNetwork) return Fail(fNetwork.error());
        if (fNetwork->Equations() < 1 || fNetwork->Unknowns() < 1) return Fail(kTooFew);
        TellSolving();
        const auto factor = FactorOf(*fNetwork);
        if (!factor) return TellUnsolvable(fMesg, kUnsolvable, factor.error()), RunEnd::Failed;
        WriteAdjustmentResults(fSession, fKind, fNetwork->AdjustedPoints(), fPoints, Summary(RunSummary::Analysis, 0));
        ComputeAccuracyCharacteristics(fSession, fKind, *factor, 1);
        fMesg.msg(QStringLiteral("Koniec"));
        return RunEnd::Done;
    }

private:
    QString MatrixFile() const { return fSession.Job().File(kMatrixFile); }
    RunEnd Fail(const QString& error) {
        fMesg.error(error);
        return RunEnd::Failed;
    }

    void TellSolving() {
        fMesg.msg(NamePoints(u"Punkty stałe", NumbersOf(Summary(RunSummary::Unknown, 0).TOsnowaWyr)));
        fMesg.msg(QStringLiteral("Przygotowanie układu równań"));
        fMesg.msg(QStringLiteral("Rozwiązywanie układu równań"));
    }

    // An uncertain control point is adjusted, but was given as a fixed one.
    RunSummary Summary(RunSummary::Kind kind, double m0) const {
        RunSummary run{kind, m0, fNetwork->Equations(), fNetwork->Unknowns(), fObservations};
        for (const Network::Point& point : fNetwork->Points()) {
            const Punkt given = fPoints[point.at.Nr];
            if (fKind == NetworkKind::Levelling && point.isFixed) run.TOsnowaWyr.push_back({given.Nr, 0, given.H});
            if (fKind == NetworkKind::Plane && given.typ >= 0) run.TOsnowaWyr.push_back(given);
        }
        // A traverse is reduced as its task was computed, until that is computed anew.
        if (fKind == NetworkKind::Plane && !OwnSetup::IsInUse()) run.mapKilometre = MapKilometre(fSession.Setup(), run);
        return run;
    }

    RunEnd TellTooFew() {
        const bool isEmpty = fNetwork->Equations() < 1 || fNetwork->Unknowns() < 1;
        const auto factor = isEmpty ? std::unexpected(LoosePoints()) : FactorOf(*fNetwork);
        TellUnsolvable(fMesg, kTooFew, factor ? LoosePoints() : factor.error());
        if (!fNetwork->HasMeasurements()) return Fail(QStringLiteral("Nie ma żadnych pomiarów, wprowadź jakieś"));
        const bool areLeftOut = fNetwork->Points().empty();  // for want of coordinates, which no choice of points gives
        return AllAreFixed() && !areLeftOut ? RunEnd::NothingToAdjust : RunEnd::Failed;
    }
    // Sets of directions have unknowns of their own.
    bool AllAreFixed() const { return fNetwork->AdjustedPoints().empty(); }

    void TellUnitError(const Adjustment& result) {
        if (!result.converged) fMesg.warning(kNotAtRest);
        if (fNetwork->Equations() == fNetwork->Unknowns())
            fMesg.warning(QStringLiteral("Uwaga! nie ma nadliczbowych obserwacji"));
        const double shown = fKind == NetworkKind::Plane ? result.m0 : result.m0 * 1000;
        fMesg.msg(platform::Format(u"m0= %0.2f", {shown}, fSession.Format().Style()));
        if (shown > kGrossErrors) fMesg.msg(QStringLiteral("Uwaga! m0 ma dużą wartość - być może są błędy grube"));
    }

    Session& fSession;
    TMesg& fMesg;
    const NetworkKind fKind;
    const NetworkPoints& fPoints;
    const std::expected<Network, QString> fNetwork;
    const double fObservations;
};

NetworkRun PlaneRun(Session& session, const PlaneObservations& observations, const NetworkPoints& points,
                    double state) {
    return {session, NetworkKind::Plane, points, BuildPlaneNetworkEquations(session.Setup(), observations, points),
            state};
}

// A point that was computed stands fixed like a known one, and a station that was even gets the type of a control
// point. That is seldom meant in a network which is to settle its place, nor after an adjustment whose observations or
// benchmarks were corrected since.
QStringList ComputedPoints(Session& session, NetworkKind kind, const NetworkPoints& points) {
    const NetworkPoints adjustedAnyway = kind == NetworkKind::Plane ? FindUncertainPoints(session) : NetworkPoints();
    AdjustedPlaces places(session, kind);
    QStringList computed, adjusted;
    for (const Punkt& point : points) {
        if (point.typ < 0 || adjustedAnyway.contains(point.Nr)) continue;
        if (session.Points().IsComputed(point.Nr, PartOf(kind)))
            computed << point.Nr;
        else if (point.typ == 0 && places.Gave(point))
            adjusted << point.Nr;
    }
    Database& job = session.Database();
    if (!computed.isEmpty() || IsOutdated(session, kind, ReadRunSummary(job, FindResults(job, kind))))
        computed += adjusted;  // they rest on each other
    computed.sort();
    return computed;
}

// Whether these are to be adjusted too is the user's choice. It holds from the first run that succeeds with it.
RunEnd WithComputedPoints(Session& session, NetworkKind kind, NetworkPoints points,
                          const std::function<RunEnd(NetworkPoints& points)>& run) {
    const QStringList computed = ComputedPoints(session, kind, points);
    const bool areAdjusted = AskToLoseChosen(u"Wyrównać także punkty, które obliczono wcześniej", computed);
    if (areAdjusted)
        for (const QString& nr : computed) points[nr].typ = -1;
    const RunEnd end = run(points);
    if (!areAdjusted || end != RunEnd::Done) return end;
    NetworkRoles roles(session);
    for (const QString& nr : computed) roles.Change(nr, kind, true, [&] { return nr; });
    return end;
}

// With the observations that the job holds for it.
RunEnd RunPlaneNetwork(Session& session, RunEnd (*run)(NetworkRun&&)) {
    constexpr NetworkKind kind = NetworkKind::Plane;
    const PlaneObservations observations = ReadPlaneObservations(session);
    return WithComputedPoints(session, kind, FindPointsOf(session, observations), [&](const NetworkPoints& points) {
        const double state = StateOfObservations(session.Database(), ResultsTask(kind));
        return run(PlaneRun(session, observations, points, state));
    });
}

// A control point without a height is no benchmark: its height is adjusted, and its type stays for the plane network.
void AdjustMissingHeights(const HeightDiffs& observations, NetworkPoints& points) {
    for (const Punkt& computed : ApproxHeights(observations, points).computed)
        if (const auto point = points.find(computed.Nr); point != points.end() && point->typ > 0) *point = computed;
}

void Begin(Session& session, const QString& title) {
    session.Mesg().msg(title);
    session.Mesg().msg(QStringLiteral("Układanie równań"));
}

}  // namespace

QString ResultsTask(NetworkKind kind) {
    return kind == NetworkKind::Plane ? QStringLiteral("+PT") : QStringLiteral("+PH");
}

bool HasObservations(Database& job, NetworkKind kind, double state) {
    return FindObservations(job, ResultsTask(kind), state).has_value();
}

static RunSummary ReadRunFigures(Database& job, std::int64_t task) {
    RunSummary run;
    auto& header = job.Sql("select Typ1, F1, Typ2, Typ3, F2, F3 from MASTER where ID = ?1 and Typ1 between 1 and ?2");
    if (!header.Bind(1, task).Bind(2, std::int64_t(RunSummary::Analysis)).Step()) return run;
    run = {RunSummary::Kind(header.Integer(0)),
           header.Number(1),
           int(header.Integer(2)),
           int(header.Integer(3)),
           header.Number(4),
           header.Number(5)};
    header.Reset();
    return run;
}

static bool HaveFixedPointsMoved(Session& session, NetworkKind kind) {
    auto& fixed = session.Database().Sql(
        "select Nr, max(iif(Type = ?2, X, null)), max(iif(Type = ?2, Y, null)), max(X + F1), max(Y + F2) "
        "from DETAIL where Master = ?1 group by Nr having min(Type) = ?2");
    fixed.Bind(1, FindResults(session.Database(), kind)).Bind(2, std::int64_t(kFixedPointRow));
    const NetworkPoints uncertain = kind == NetworkKind::Plane ? FindUncertainPoints(session) : NetworkPoints();
    bool moved = false;
    while (!moved && fixed.Step()) {
        Punkt now;
        if (!session.Points().FindPkt(fixed.Text(0), now)) continue;
        const auto isAt = [&](int X, const Punkt& point) {
            const PointXY at = kind == NetworkKind::Plane ? PointXY{point.X, point.Y} : PointXY{0, point.H};
            return !fixed.IsNull(X) && DistXY(at.X, at.Y, fixed.Number(X), fixed.Number(X + 1)) <= kSame;
        };
        // An uncertain one may lie where this run has adjusted it, or a former one.
        moved = !isAt(1, now) && !isAt(3, now) && !isAt(1, uncertain.value(now.Nr, now));
    }
    fixed.Reset();
    return moved;
}

static bool HaveReductionsChanged(const TSetup& setup, const RunSummary& run) {
    return run.mapKilometre > 0 && std::abs(run.mapKilometre - MapKilometre(setup, run)) > kSame;
}

bool IsOutdated(Session& session, NetworkKind kind, const RunSummary& run) {
    const bool sameObservations = run.observations == 0 || HasObservations(session.Database(), kind, run.observations);
    return !sameObservations || HaveFixedPointsMoved(session, kind) || HaveReductionsChanged(session.Setup(), run);
}

static double Growth(double m0, int equations, int unknowns) {
    return equations > 0 && unknowns < equations ? m0 * std::sqrt(double(equations - unknowns) / equations) : 0;
}

double GrowthOfErrors(Session& session, NetworkKind kind) {
    Database& job = session.Database();
    const auto last = [&](NetworkKind of) { return ReadRunFigures(job, FindResults(job, of)); };
    const RunSummary run = last(kind);
    if (run.kind != RunSummary::Unknown) return Growth(run.m0, run.equations, run.unknowns);
    // Older jobs have the figures in their options only.
    const NetworkKind other = kind == NetworkKind::Plane ? NetworkKind::Levelling : NetworkKind::Plane;
    const TSetup& setup = session.Setup();
    return last(other).kind == RunSummary::Unknown ? Growth(setup.m0, setup.rows, setup.cols) : 0;
}

RunSummary ReadRunSummary(Database& job, std::int64_t task) {
    RunSummary run = ReadRunFigures(job, task);
    auto& rows = job.Sql("select Nr, X, Y from DETAIL where Master = ?1 and Type = ?2 order by ID");
    rows.Bind(1, task).Bind(2, std::int64_t(kFixedPointRow));
    while (rows.Step()) run.TOsnowaWyr.push_back({rows.Text(0), rows.Number(1), rows.Number(2)});
    return run;
}

RunEnd RunNetworkAdjustment(Session& session, NetworkKind kind) {
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    Begin(session, QStringLiteral("WYRÓWNANIE"));
    if (const QStringList corrected = CorrectedTasks(session, ResultsTask(kind)); !corrected.isEmpty())
        session.Mesg().warning(
            QStringLiteral("Uwaga! W tych zadaniach zmieniono pomiary, a potem nie przekazano ich do modułu "
                           "Wyrównanie. Jeżeli obserwacje nie są tam poprawione, przekaż je ponownie:\n") +
            corrected.join(u'\n'));
    if (kind == NetworkKind::Plane) return RunPlaneNetwork(session, [](NetworkRun&& run) { return run.Adjust(); });
    const HeightDiffs observations = ReadHeightDiffs(session);
    return WithComputedPoints(session, kind, FindPointsOf(session, observations), [&](NetworkPoints& points) {
        AdjustMissingHeights(observations, points);
        return NetworkRun(session, kind, points, BuildLevellingNetworkEquations(observations, points),
                          StateOfObservations(session.Database(), ResultsTask(kind)))
            .Adjust();
    });
}

RunEnd RunTraverseAdjustment(Session& session, std::int64_t task) {
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    Begin(session, QStringLiteral("WYRÓWNANIE"));
    const double state = StateOfTraverse(session.Database(), task);
    platform::Command marked(session.Database());  // its points: they stay so if the run succeeds
    const auto [observations, known] = ReadTraverse(session, task);
    NetworkPoints points = FindPointsOf(session, observations);
    for (const QString& nr : known)
        if (const auto point = points.find(nr); point != points.end()) point->typ = std::max(point->typ, 0);
    const RunEnd end = PlaneRun(session, observations, points, state).Adjust(NetworkRun::Errors::Compute);
    if (end == RunEnd::Done) marked.Commit();
    return end;
}

RunEnd RunAccuracyAnalysis(Session& session) {
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    Begin(session, QStringLiteral("ANALIZY DOKŁADNOŚCIOWE"));
    return RunPlaneNetwork(session, [](NetworkRun&& run) { return run.Analyse(); });
}

void ComputeErrorsFromSavedMatrix(Session& session) {
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    const auto factor = FactorMatrix::LoadFactorMatrix(session.Job().File(kMatrixFile));
    if (!factor) return session.Mesg().error(factor.error());
    // The matrix is that of the last run, and so are the newest results.
    auto& newest = session.Database().Sql(
        "select m.Type, max(d.ID), max(d.Type) from DETAIL d join MASTER m on d.Master = m.ID "
        "where m.Type in ('+PT', '+PH') and d.Type >= 0 group by m.ID order by 2 desc limit 1");
    const bool hasResults = newest.Step() && newest.Integer(2) < factor->Size();
    const auto kind = hasResults && newest.Text(0) == ResultsTask(NetworkKind::Levelling) ? NetworkKind::Levelling
                                                                                          : NetworkKind::Plane;
    newest.Reset();
    const RunSummary run = ReadRunSummary(session.Database(), FindResults(session.Database(), kind));
    if (!hasResults || run.kind == RunSummary::Analysis)
        return session.Mesg().error(QStringLiteral("Brak danych - wykonaj Obliczenia"));
    ComputeAccuracyCharacteristics(session, kind, *factor,
                                   run.kind == RunSummary::Unknown ? session.Setup().m0 : run.m0);
}

}  // namespace fieldor
