#pragma once
#include <QHash>
#include <expected>
#include <optional>

#include "APPS/Fieldor/areas/AreaScale.h"
#include "APPS/Fieldor/areas/Boundary.h"
#include "APPS/Fieldor/core/points/Storing.h"

namespace platform {
class Database;
class Table;
}  // namespace platform

// The plots of a job: tasks of the type PL1, numbered in N1, with a row for each boundary point. F1 holds the area in
// the unit that Typ2 tells; whoever works with plots gets and gives square metres. F3 is 1 where that area was given.
namespace fieldor {

class Session;

// The columns of a stored plot, and those of its rows about the side that ends there.
inline constexpr QStringView kPlotNr = u"N1", kPlotArea = u"F1", kPlotUnit = u"Typ2", kHasGivenArea = u"F3";
inline constexpr QStringView kSideLength = u"F1", kMeasuredSide = u"F2", kSideDifference = u"F3";

struct TDzialka {
    QString nr;
    QString obwodnica;    // the boundary as a point list
    double pole = 0;      // square metres on the ground; 0: not known
    bool all = true;      // false: the boundary doesn't fit into a list of 254 characters
    bool given = false;   // the area is adjusted or of a register, and not computed from the corners
    double computed = 0;  // what an adjusted one was before; 0: not known
};

// Of several plots with a number, the one stored first.
std::optional<TDzialka> FindPlotByNumber(Session& session, const QString& nr);
std::optional<TDzialka> FindPlotById(Session& session, std::int64_t id);

// Whether the corners and options of now give another area than that from which the plot's was adjusted.
bool IsAdjustedFromOther(Session& session, const TDzialka& plot);

// Lets F1 of a table of plots be shown in the unit of the options, whatever unit each was stored in.
void ShowPlotAreas(Session& session, platform::Table& plots);

// Stores a plot, or puts it in place of the one with its number; asks first when that one has another boundary. Sides
// that remain keep their measured lengths. False: nothing was stored.
bool SavePlotRecord(Session& session, const TDzialka& plot, const RunMode& run = {});
// `own`: the boundary that the caller has given it last. While it has that, nobody needs to be asked.
bool SavePlotBoundary(Session& session, const QString& nr, std::span<const Punkt> boundary, double area,
                      const RunMode& run = {}, const QString& own = {});

// Before a plot gets this number: lists of plots that have it, and boundaries that refer to it, take the number too.
void FollowPlotNumber(Session& session, std::int64_t plot, const QString& nr);

// A boundary is described by a point list or by a reference to a stored plot, "7: ***** ...". False: something is wrong
// and the user knows it; the result then holds what could be read. Points that the job lacks are asked for.
QString PlotReferenceText(const QString& nr);
bool IsPlotReference(const QString& description);
QString ReferencedPlot(const QString& description);  // its number
// Of a corner for which the job has no point: its place, in centimetres. Whoever reads a boundary takes it from there.
QString NumberOfPlace(const Punkt& corner);
bool ParseBoundaryNumbers(Session& session, const QString& description, QStringList& numbers);
bool ParseBoundaryDescription(Session& session, const QString& description, std::vector<Punkt>& boundary,
                              const RunMode& run = {});
bool LoadPlotBoundaryPoints(Session& session, const QString& nr, std::vector<Punkt>& boundary);
// The same without asking. Fails with a word for the user.
std::expected<std::vector<Punkt>, QString> FindBoundary(Session& session, const QString& description);

// Between two commas, where older versions ended a description. What they have computed from it changes, and is told
// so.
bool GoesOnBehindAGap(const QString& description);
inline const QString kCountsBehindGap = QStringLiteral(": teraz liczą się też punkty za pustym miejscem w obwodnicy");

// Of a boundary that was taken from a plot and no longer tells which: it lacks corners that the plot has got since.
// `matters`: the share of its area that does.
void WarnOfMissingCorners(Session& session, const QString& description, double matters = 0.002);

// Corners that were typed in a wrong order enclose a false area.
void WarnOfCrossingSides(Session& session, const QString& nr, std::vector<Punkt> boundary);

// By the choice of "Brak redukcji" with coordinates of the system 2000, as far as `scale` shows it, or of a system in
// which the plots don't lie. Once for each job: it may be meant.
void TellLackOfCorrection(Session& session, const AreaScale& scale, std::span<const Punkt> boundary,
                          const RunMode& run = {});

// Where their numbers are told to the user.
inline constexpr QStringView kNoLongerAdjusted =
    u"Pola wyrównane zastąpiono obliczonymi z punktów. Użyj ponownie \"Wyrównanie\", jeżeli mają dać pole kompleksu. "
    u"Działki";

QString NoLongerGiven(const QString& plot, const QString& area);

// Lengths of sides measured in the field, as the plots hold them.
class MeasuredFrontages {
public:
    explicit MeasuredFrontages(platform::Database& job);  // of all plots; the one stored first counts
    MeasuredFrontages(platform::Database& job, std::int64_t plot);
    MeasuredFrontages(Session& session, const QString& plot);

    bool IsEmpty() const { return fSides.isEmpty(); }
    std::optional<double> FindMeasuredFrontage(const QString& a, const QString& b) const;

private:
    void Read(platform::Database& job, std::int64_t plot);
    QHash<BoundarySide, double> fSides;
};

}  // namespace fieldor
