#include "APPS/Fieldor/areas/Plots.h"

#include <QRegularExpression>
#include <QSet>
#include <map>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Guard.h"

namespace fieldor {

using platform::Database;
using platform::Statement;
using platform::Table;

namespace {

constexpr int kLongestList = 253;
const QString kReference = QStringLiteral(": *****");
constexpr char kComputed[] = "computed";  // what an adjusted area was before, in square metres

struct StoredPlot {
    std::int64_t id;
    QString nr;
    double area;
    bool hasGivenArea;
    double computed;
};

// Plots of unknown unit come from elsewhere: they count in that of the options.
double SquareMetres(const TSetup& setup, double area, const platform::Value& unit) {
    return AreaScale{int(platform::ToNumber(unit).value_or(setup.jedn_pol))}.SquareMetres(area);
}

std::optional<StoredPlot> Read(const TSetup& setup, Statement& plot) {
    if (!plot.Step()) return {};
    StoredPlot found{plot.Integer(0), plot.Text(1), SquareMetres(setup, plot.Number(2), plot.Column(3)),
                     plot.Number(4) == 1, StateIn(plot.Text(5), kComputed).toDouble()};
    plot.Reset();
    return found;
}

// The words are those of the index of plots.
std::optional<StoredPlot> FindPlot(Session& session, const QString& nr) {
    return Read(session.Setup(),
                session.Database()
                    .Sql("select ID, N1, F1, Typ2, F3, State from MASTER where Type = 'PL1' and N1 = ?1 "
                         "order by ID limit 1")
                    .Bind(1, QStringView(nr)));
}

QStringList NumbersOf(Database& job, std::int64_t plot) {
    QStringList numbers;
    Statement& rows = job.Sql("select Nr from DETAIL where Master = ?1 order by ID").Bind(1, plot);
    while (rows.Step()) numbers << PktNrOf(rows.Text(0));
    return numbers;
}

QSet<QString> Distinct(const QStringList& numbers) { return {numbers.begin(), numbers.end()}; }

TDzialka Described(Database& job, const StoredPlot& plot) {
    TDzialka dz{.nr = plot.nr, .pole = plot.area, .given = plot.hasGivenArea, .computed = plot.computed};
    for (const QString& nr : NumbersOf(job, plot.id)) {
        const bool readsAsRange = nr.startsWith(u'-') && !dz.obwodnica.isEmpty();
        if (readsAsRange || nr.isEmpty() || dz.obwodnica.size() + nr.size() > kLongestList) {
            dz.all = false;
            break;
        }
        if (!dz.obwodnica.isEmpty()) dz.obwodnica += u' ';
        dz.obwodnica += nr;
    }
    return dz;
}

// A batch asks nothing, and leaves the plot as it is.
bool MayReplace(Session& session, const QString& nr, const RunMode& run) {
    const bool isBatch = !run.asks;
    const QString question = QStringLiteral("Działka %1 już jest w bazie, zamienić ?").arg(nr);
    if (!isBatch && platform::Prompts::The().AskToLose(question)) return true;
    const QString kept = QStringLiteral("Działka %1 ma w bazie inną obwodnicę i pozostała tam bez zmian").arg(nr);
    isBatch ? session.Mesg().warning(kept + QStringLiteral(": użyj \"Oblicz\"")) : session.Mesg().log(kept);
    return false;
}

void WriteRow(Session& session, Table& row, const Punkt& point, const Punkt* before, std::optional<double> measured) {
    // A point that the job lacks stands in a boundary as its number alone.
    const auto placed = [&](const Punkt& p) {
        return HasPosition(session.Setup(), p) || session.Points().FindPlaced(p.Nr);
    };
    const std::optional<double> none;
    row[u"Nr"].Set(point.Nr);
    row[u"X"].Set(placed(point) ? point.X : none);
    row[u"Y"].Set(placed(point) ? point.Y : none);
    row[u"H"].Set(point.HasHeight() ? point.H : none);
    const bool hasLength = before && placed(*before) && placed(point);
    const auto length = hasLength ? GroundDistPkt(session.Setup(), *before, point) : none;
    row[kSideLength].Set(length);
    row[kMeasuredSide].Set(measured);
    row[kSideDifference].Set(length && measured ? *length - *measured : none);
}

void WriteRows(Session& session, Table& rows, std::span<const Punkt> boundary, const MeasuredFrontages& measured) {
    rows.First();
    for (size_t i = 0; i < boundary.size(); ++i) {
        if (rows.Eof()) rows.Append();
        const Punkt& before = boundary[i > 0 ? i - 1 : boundary.size() - 1];
        WriteRow(session, rows, boundary[i], i > 0 ? &before : nullptr,
                 measured.FindMeasuredFrontage(before.Nr, boundary[i].Nr));
        rows.Post();
        rows.Next();
    }
    while (rows.Count() > int(boundary.size())) {
        rows.Last();
        rows.Delete();
    }
}

std::int64_t AddPlot(Database& job, const QString& nr) {
    job.Writing();
    job.Sql("insert into MASTER (Type, N1) values ('PL1', ?1)").Bind(1, QStringView(nr)).Run();
    const std::int64_t id = job.LastId();
    job.Changed(QStringLiteral("MASTER"), id, true);
    return id;
}

bool Store(Session& session, const TDzialka& plot, std::span<const Punkt> boundary, const RunMode& run,
           const QString& own = {}) {
    const QString& nr = plot.nr;
    if (nr.isEmpty()) return false;
    if (nr.size() > kKeySize) {  // cut, it could be another plot's
        session.Mesg().error(QStringLiteral("Numer działki %1 jest za długi dla bazy działek (najwięcej %2 znaków)")
                                 .arg(nr, QString::number(kKeySize)));
        return false;
    }
    const TSetup& setup = session.Setup();
    Database& job = session.Database();
    const auto stored = FindPlot(session, nr);
    const bool same =
        stored && std::ranges::equal(NumbersOf(job, stored->id), boundary, {}, {}, [](const Punkt& p) { return p.Nr; });
    const auto isOwn = [&] { return !own.isEmpty() && Described(job, *stored).obwodnica == own; };
    if (stored && !same && !isOwn() && !MayReplace(session, nr, run)) return false;

    platform::Command command(job, platform::Command::Whole);
    Table plots(job, QStringLiteral("MASTER")), rows(job, QStringLiteral("DETAIL"));
    plots.BeforePost = [&] { StampDate(plots); };
    plots.SetRange(QStringLiteral("ID"), stored ? stored->id : AddPlot(job, nr));  // the others are never read
    plots.Open();
    const bool keepsGiven = same && stored->hasGivenArea && !plot.given && !run.asks;  // until the user computes
    if ((plot.pole > 0 && !keepsGiven) || !same) {
        const bool isGiven = plot.given && plot.pole > 0;
        plots[kPlotArea].Set(plot.pole > 0 ? std::optional(AreaInUnit(setup, plot.pole)) : std::nullopt);
        plots[kPlotUnit].Set(setup.jedn_pol);
        plots[kHasGivenArea].Set(isGiven ? std::optional(1.0) : std::nullopt);
        SetStateOf(plots, kComputed, isGiven && plot.computed > 0 ? QVariant(plot.computed) : QVariant());
    }
    plots.PostIfModified();
    rows.SetMaster(plots, QStringLiteral("Master"));
    rows.Open();
    WriteRows(session, rows, boundary, MeasuredFrontages(job, plots.Id()));
    command.Commit();
    return true;
}

// Returns what is wrong with the description; empty: nothing.
QString ReadBoundary(Session& session, const QString& description, QStringList& numbers) {
    numbers.clear();
    if (!IsPlotReference(description)) return ReadPointList(description, numbers);
    const QString nr = ReferencedPlot(description);
    const auto plot = FindPlot(session, nr);
    if (!plot) return QStringLiteral("Brak działki %1 w bazie").arg(nr);
    numbers = NumbersOf(session.Database(), plot->id);
    return {};
}

bool FindCorner(Points& points, const QString& nr, Punkt& corner) {
    static const QRegularExpression place(QStringLiteral("^\\?(\\d+)/(\\d+)$"));
    if (points.FindPkt(nr, corner)) return true;
    const auto at = place.match(nr);
    if (at.hasMatch()) corner = {nr, at.captured(1).toDouble() / 100, at.captured(2).toDouble() / 100};
    return at.hasMatch();
}

bool TakePoints(Session& session, const QStringList& numbers, std::vector<Punkt>& boundary, const RunMode& run) {
    Points& points = session.Points();
    boundary.clear();
    for (const QString& nr : numbers) {
        Punkt point;
        if (!FindCorner(points, nr, point) && !(run.asks && points.FindPktAsk(nr, point))) {
            if (!run.asks) session.Mesg().error(QStringLiteral("Brak punktu ") + nr);
            return false;
        }
        if (!points.IsPlaced(point)) {
            session.Mesg().error(NoPosition(session.Setup(), point.Nr));
            return false;
        }
        boundary.push_back(point);
    }
    return true;
}

}  // namespace

std::optional<TDzialka> FindPlotByNumber(Session& session, const QString& nr) {
    const auto plot = FindPlot(session, nr);
    return plot ? std::optional(Described(session.Database(), *plot)) : std::nullopt;
}

std::optional<TDzialka> FindPlotById(Session& session, std::int64_t id) {
    Database& job = session.Database();
    const auto plot =
        Read(session.Setup(),
             job.Sql("select ID, N1, F1, Typ2, F3, State from MASTER where Type = 'PL1' and ID = ?1").Bind(1, id));
    return plot ? std::optional(Described(job, *plot)) : std::nullopt;
}

bool IsAdjustedFromOther(Session& session, const TDzialka& plot) {
    if (!plot.given || plot.computed == 0) return false;
    const auto boundary = FindBoundary(session, plot.all ? plot.obwodnica : PlotReferenceText(plot.nr));
    const auto shown = [&](double area) { return session.Format().FloatToStrArea(AreaInUnit(session.Setup(), area)); };
    return boundary && shown(BoundaryArea(session.Setup(), *boundary)) != shown(plot.computed);
}

void ShowPlotAreas(Session& session, Table& plots) {
    plots[kPlotArea].OnGetText = [&session, &plots](const platform::Field& area) {
        const TSetup& setup = session.Setup();
        if (area.IsNull()) return QString();
        return session.Format().FloatToStrArea(
            AreaInUnit(setup, SquareMetres(setup, *area.Number(), plots[kPlotUnit].Get())));
    };
}

bool SavePlotRecord(Session& session, const TDzialka& plot, const RunMode& run) {
    QStringList numbers;
    if (plot.nr.isEmpty() || !ParseBoundaryNumbers(session, plot.obwodnica, numbers) || numbers.isEmpty()) return false;
    std::vector<Punkt> boundary;
    for (const QString& nr : numbers) session.Points().FindPkt(nr, boundary.emplace_back());
    return Store(session, plot, boundary, run);
}

bool SavePlotBoundary(Session& session, const QString& nr, std::span<const Punkt> boundary, double area,
                      const RunMode& run, const QString& own) {
    return Store(session, {.nr = nr, .pole = area}, boundary, run, own);
}

// A list knows its plots by number and corners, long ones by the number alone. Where another plot has the same, it may
// mean that one.
void FollowPlotNumber(Session& session, std::int64_t plot, const QString& nr) {
    Database& job = session.Database();
    const auto stored = FindPlotById(session, plot);
    if (!stored || stored->nr.isEmpty() || nr.isEmpty() || stored->nr == nr) return;
    session.Mesg().log(QStringLiteral("Działka %1 ma teraz numer %2").arg(stored->nr, nr));  // maybe by a slip
    std::vector<std::int64_t> others;  // with one of the two numbers
    Statement& plots = job.Sql("select ID from MASTER where Type = 'PL1' and N1 in (?1, ?2) and ID <> ?3")
                           .Bind(1, QStringView(stored->nr))
                           .Bind(2, QStringView(nr))
                           .Bind(3, plot);
    while (plots.Step()) others.push_back(plots.Integer(0));
    const QSet<QString> corners = Distinct(NumbersOf(job, plot));
    const auto hasSameCorners = [&](std::int64_t other) { return Distinct(NumbersOf(job, other)) == corners; };
    if (corners.isEmpty() || std::ranges::any_of(others, hasSameCorners)) return;

    const auto isThisPlot = [&](const QString& name, const QString& boundary) {
        if (IsPlotReference(boundary)) return others.empty() && ReferencedPlot(boundary) == stored->nr;
        QStringList numbers;
        return name == stored->nr && ReadPointList(boundary, numbers).isEmpty() && Distinct(numbers) == corners;
    };
    Table lists(job, QStringLiteral("AREA"));
    lists.Open();
    for (lists.First(); !lists.Eof(); lists.Next()) {
        const QString name = lists[u"Name"].Text(), boundary = lists[u"Str"].Text();
        if (!isThisPlot(name, boundary)) continue;
        if (name == stored->nr) lists[u"Name"].Set(nr);
        if (IsPlotReference(boundary)) lists[u"Str"].Set(PlotReferenceText(nr));
        lists.Post();
    }
}

QString PlotReferenceText(const QString& nr) {
    return nr + kReference + QStringLiteral(" Obwodnica nie miesci sie w tabeli (dwuklik rozwija formularz) ****");
}

bool IsPlotReference(const QString& description) { return description.contains(u"*****"); }
QString ReferencedPlot(const QString& description) { return description.section(kReference, 0, 0).trimmed(); }

QString NumberOfPlace(const Punkt& corner) {
    return platform::Format(u"?%0.0f/%0.0f", {corner.X * 100, corner.Y * 100});
}

bool ParseBoundaryNumbers(Session& session, const QString& description, QStringList& numbers) {
    const QString error = ReadBoundary(session, description, numbers);
    if (!error.isEmpty()) session.Mesg().error(error);
    return error.isEmpty();
}

std::expected<std::vector<Punkt>, QString> FindBoundary(Session& session, const QString& description) {
    QStringList numbers;
    if (const QString error = ReadBoundary(session, description, numbers); !error.isEmpty())
        return std::unexpected(error);
    std::vector<Punkt> boundary;
    for (const QString& nr : numbers) {
        Punkt& corner = boundary.emplace_back();
        if (!FindCorner(session.Points(), nr, corner)) return std::unexpected(QStringLiteral("Brak punktu ") + nr);
        if (!session.Points().IsPlaced(corner)) return std::unexpected(NoPosition(session.Setup(), nr));
    }
    return boundary;
}

bool ParseBoundaryDescription(Session& session, const QString& description, std::vector<Punkt>& boundary,
                              const RunMode& run) {
    QStringList numbers;
    const bool whole = ParseBoundaryNumbers(session, description, numbers);
    return TakePoints(session, numbers, boundary, run) && whole;
}

bool LoadPlotBoundaryPoints(Session& session, const QString& nr, std::vector<Punkt>& boundary) {
    const auto plot = FindPlot(session, nr);
    return plot && TakePoints(session, NumbersOf(session.Database(), plot->id), boundary, {});
}

bool GoesOnBehindAGap(const QString& description) {
    static const QRegularExpression gap(QStringLiteral(",\\s*,[\\s,]*[^\\s,]"));
    return description.contains(gap);
}

void WarnOfMissingCorners(Session& session, const QString& description, double matters) {
    const auto boundary = FindBoundary(session, description);
    if (!boundary || boundary->empty()) return;
    const QSet<QString> known = Distinct(fieldor::NumbersOf(*boundary));
    std::map<QString, QSet<QString>> plots;
    Statement& rows =
        session.Database().Sql("select m.N1, d.Nr from MASTER m join DETAIL d on d.Master = m.ID where m.Type = 'PL1'");
    while (rows.Step()) plots[rows.Text(0)] << PktNrOf(rows.Text(1));
    const double area = BoundaryArea(session.Setup(), *boundary);
    QStringList others;
    for (const auto& [nr, corners] : plots) {
        if (corners == known) return;
        if (!corners.contains(known)) continue;
        const auto plot = FindBoundary(session, PlotReferenceText(nr));
        const double apart = plot ? std::abs(BoundaryArea(session.Setup(), *plot) / area - 1) : 0;
        if (apart > matters && apart < 0.25) others << nr;  // more is a part on purpose
    }
    session.Mesg().warning(
        u"Działka ma w bazie więcej punktów niż obrys. Jeżeli ma się liczyć cała, dodaj ją ponownie z bazy", others);
}

void WarnOfCrossingSides(Session& session, const QString& nr, std::vector<Punkt> boundary) {
    RoundVertices(boundary, session.Setup().ndig);
    if (PlotSelfIntersects(boundary))
        session.Mesg().warning(QStringLiteral("Boki w obwodnicy przecinają się. Działka ") + nr);
}

namespace {
struct LackTold {
    explicit LackTold(Session&) {}
    int ofJob = 0;
};
}  // namespace

void TellLackOfCorrection(Session& session, const AreaScale& scale, std::span<const Punkt> boundary,
                          const RunMode& run) {
    if (boundary.empty()) return;
    const TSetup& setup = session.Setup();
    const double area = BoundaryArea(setup, boundary), X = boundary[0].X, Y = boundary[0].Y;
    const double corrected = area - AreaCorr2000(area, X, Y);
    const bool isElsewhere = !WhatIsWrongWithPosition(setup, X, Y).isEmpty();
    const bool lacksAny =
        setup.nr_strefy == kNoSystem && scale.RoundArea(scale.InUnit(area)) != scale.RoundArea(scale.InUnit(corrected));
    if (!isElsewhere && !lacksAny) return;
    const auto tell = [&session, isElsewhere] {
        if (!session.HasJob()) return;
        if (const int job = session.JobNumber(); std::exchange(session.The<LackTold>().ofJob, job) != job)
            session.Mesg().warning(
                isElsewhere
                    ? QStringLiteral("Działki nie leżą w układzie obiektu, dlatego ich pola mają fałszywą poprawkę. "
                                     "Wybierz właściwy w polu \"Układ\" i użyj \"Oblicz\"")
                    : QStringLiteral("Pola działek nie mają poprawki na układ 2000. Wybierz go w polu \"Układ\" i "
                                     "użyj \"Oblicz\""));
    };
    run.asks ? tell() : platform::AtCommandEnd(tell);  // a report tells one doubt at most
}

QString NoLongerGiven(const QString& plot, const QString& area) {
    return QStringLiteral("Działka %1 ma teraz pole obliczone z punktów, a miała podane (%2)").arg(plot, area);
}

MeasuredFrontages::MeasuredFrontages(Database& job) {
    std::vector<std::int64_t> plots;
    Statement& all = job.Sql("select ID from MASTER where Type = 'PL1' order by ID");
    while (all.Step()) plots.push_back(all.Integer(0));
    for (const std::int64_t plot : plots) Read(job, plot);
}

MeasuredFrontages::MeasuredFrontages(Database& job, std::int64_t plot) { Read(job, plot); }

MeasuredFrontages::MeasuredFrontages(Session& session, const QString& plot) {
    if (const auto stored = FindPlot(session, plot)) Read(session.Database(), stored->id);
}

// Each row has the side that ends at its point, the first one the side that closes the ring.
void MeasuredFrontages::Read(Database& job, std::int64_t plot) {
    struct Row {
        QString nr;
        double measured;
    };
    std::vector<Row> ring;
    Statement& rows = job.Sql("select Nr, F2 from DETAIL where Master = ?1 order by ID").Bind(1, plot);
    while (rows.Step()) ring.push_back({PktNrOf(rows.Text(0)), rows.Number(1)});
    for (size_t i = 0; i < ring.size(); ++i) {
        const BoundarySide side = SideOf(ring[(i + ring.size() - 1) % ring.size()].nr, ring[i].nr);
        if (ring[i].measured > 0 && !fSides.contains(side)) fSides[side] = ring[i].measured;
    }
}

std::optional<double> MeasuredFrontages::FindMeasuredFrontage(const QString& a, const QString& b) const {
    const auto side = fSides.find(SideOf(a, b));
    return side == fSides.end() ? std::nullopt : std::optional(*side);
}

}  // namespace fieldor
