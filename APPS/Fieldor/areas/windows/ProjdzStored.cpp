// The points and plots that the job gets of a design of TFProjdz.
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/areas/windows/TFProjdz.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"

namespace fieldor {

using namespace Qt::StringLiterals;

static QString NumberAndPlace(const Punkt& point) {
    return u"%1 %2 %3"_s.arg(point.Nr).arg(point.X, 0, 'f', 3).arg(point.Y, 0, 'f', 3);
}

double TFProjdz::Rounding() { return std::pow(10.0, -Program().Setup().ndig); }

// Who has nothing new stored still has the design stored.
bool TFProjdz::WantsToStore() {
    const bool isStored = State(kStored).toBool();
    if (Program().Setup().RefreshPoints) {
        if (const QStringList elsewhere = EndsElsewhere(); !isStored && !elsewhere.isEmpty())
            Program().Mesg().warning(kEndsElsewhere, elsewhere);
        return isStored;
    }
    const bool stores = platform::Prompts::The().AskYesNo(u"Czy zapisać zaprojektowane dane do bazy ?"_s);
    QStringList refused;
    ForEachCutEnd([&](const PointMaker& maker, const Punkt& end) {
        if (!IsThere(maker, end)) refused << NumberAndPlace(end);
    });
    SetState(kStored, stores || (isStored && refused.isEmpty()) ? QVariant(true) : refused);
    Ms.PostIfModified();
    return stores;
}

void TFProjdz::ForEachCutEnd(const std::function<void(const PointMaker& maker, const Punkt& end)>& work) {
    ForEachRow([&] {
        for (const auto& [nr, x, y] : {std::tuple(u"Nr1"_s, u"X", u"Y"), std::tuple(u"Nr2"_s, u"F3", u"F4")}) {
            const QString item = Dt[nr].Text();
            const Punkt end{PktNrOf(item), Dt[x].Number().value_or(0), Dt[y].Number().value_or(0), 0, PktKodOf(item)};
            if (!Dt[x].IsNull() && !end.Nr.isEmpty()) work({&Dt, nr, PointMaker::KeepsNumber}, end);
        }
    });
}

// Whether the job has it where it was designed.
bool TFProjdz::IsThere(const PointMaker& maker, const Punkt& end) {
    const auto stored = Program().Points().FindPlaced(maker.NumberOf(end.Nr));
    return stored && DistPkt(*stored, end) <= Rounding();
}

// The user has not had this design stored.
QStringList TFProjdz::EndsElsewhere() {
    QStringList elsewhere;
    ForEachCutEnd([&](const PointMaker& maker, const Punkt& end) {
        const auto stored = Program().Points().FindPlaced(maker.NumberOf(end.Nr));
        if (stored && !IsThere(maker, end)) elsewhere << stored->Nr;
    });
    return elsewhere;
}

void TFProjdz::Store(const std::vector<Punkt>& whole, const std::vector<DesignedPlot>& plots) {
    const QHash<QString, QString> storedAs = StoreCutEnds();
    const bool isBatch = Program().Setup().RefreshPoints;
    const QVariant known = State(kStoredPlots);  // older versions have no record of them
    QStringList former = known.toStringList(), now, again, computed;
    for (const DesignedPlot& plot : plots) {
        const auto inBase = [&] { return FindPlotByNumber(Program(), plot.nr); };
        const auto isThere = [&] { return inBase().has_value(); };
        const auto shownArea = [&] { return AreaText(Scale().InUnit(inBase()->pole)); };
        const QString adjusted = isThere() && inBase()->given ? shownArea() : QString();
        const bool wasStored = known.isValid() ? former.contains(plot.nr) : isBatch;
        const bool wasRemoved = wasStored && !isThere();  // or has got another number there
        if (!wasRemoved || !isBatch) StorePlot(plot, storedAs);
        if (wasRemoved && isThere()) again << plot.nr;
        if (wasRemoved || isThere()) now << plot.nr;
        if (!adjusted.isEmpty() && shownArea() != adjusted) computed << plot.nr;
    }
    SetState(kStoredPlots, now);
    Ms.PostIfModified();
    Program().Mesg().warning(u"Zapisano ponownie działki, które w bazie usunięto albo mają tam już inny numer", again);
    Program().Mesg().log(kNoLongerAdjusted, computed);
    former.removeIf([&](const QString& nr) { return now.contains(nr); });
    NameFormerPlots(whole, former);
}

// Returns the numbers that they have got.
QHash<QString, QString> TFProjdz::StoreCutEnds() {
    Points& points = Program().Points();
    QHash<QString, QString> storedAs;
    {  // an end in a corner that the job has is that corner
        const QScopedValueRollback isNoCollision(Program().Setup().IgnoreEqualXY, true);
        ForEachCutEnd([&](const PointMaker& maker, const Punkt& end) {
            const QString stored = storedAs[end.Nr] = points.SaveResult(maker, end);
            platform::Field& nr = Dt[maker.result];
            if (!stored.isEmpty() && stored != end.Nr) nr.Set(PktItem(stored, PktKodOf(nr.Text())));
            Dt.PostIfModified();  // who breaks off at the next one keeps this one
        });
    }
    return storedAs;
}

// Only if the job has all its corners where they were designed. Its area is that which they have once they are rounded,
// as in any report of it.
void TFProjdz::StorePlot(const DesignedPlot& plot, const QHash<QString, QString>& storedAs) {
    if (plot.nr.isEmpty()) return;
    std::vector<Punkt> boundary;
    for (const Punkt& corner : plot.part.polygon)
        if (const auto stored = Program().Points().FindPlaced(storedAs.value(corner.Nr, corner.Nr));
            stored && DistPkt(*stored, corner) <= Rounding())
            boundary.push_back(*stored);
    if (boundary.size() < plot.part.polygon.size())
        return Program().Mesg().warning(
            u"Nie zapisano działki %1: jej nowe punkty nie mają numerów albo leżą w bazie "
            "w innym miejscu"_s.arg(plot.nr));
    boundary.push_back(boundary.front());
    SavePlotBoundary(Program(), plot.nr, boundary, BoundaryArea(Program().Setup(), boundary));
}

// A part that got another number, or exists no more, lies under the new ones. Those of another plot, which was divided
// in this window before, don't.
void TFProjdz::NameFormerPlots(const std::vector<Punkt>& whole, const QStringList& former) {
    QStringList under;
    for (const QString& nr : former) {
        const auto part = FindBoundary(Program(), PlotReferenceText(nr));
        if (!part || part->empty()) continue;
        std::vector<Punkt> both = whole;  // with the part as an enclave, if it lies there
        both.push_back(whole.front());
        both.insert(both.end(), part->begin(), part->end());
        both.push_back(part->front());
        if (EnclosedArea(both) < EnclosedArea(whole)) under << nr;
    }
    Program().Mesg().warning(u"W bazie pozostały działki z poprzedniego podziału. Usuń te, których już nie ma", under);
}

}  // namespace fieldor
