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

double TFProjdz::Rounding() { return std::pow(10.0, -Program().Setup().ndig); }

// Who refuses a design that the job has already still has it stored.
bool TFProjdz::WantsToStore() {
    const bool isStored = State(kStored).toBool();
    if (IsUnattended()) {
        if (!isStored) Program().Mesg().warning(kEndsElsewhere, EndsElsewhere());
        return isStored;
    }
    const bool stores = platform::Prompts::The().AskYesNo(u"Czy zapisać zaprojektowane dane do bazy ?"_s);
    SetState(kStored, stores || (isStored && EndsElsewhere().isEmpty()));
    Ms.PostIfModified();
    return stores;
}

void TFProjdz::ForEachCutEnd(const std::function<void(const PointMaker& maker, const Punkt& end)>& work) {
    ForEachRow([&] {
        for (const auto& [nr, x, y] : kCutEnds) {
            const QString item = Dt[nr].Text();
            const Punkt end{PktNrOf(item), Dt[x].Number().value_or(0), Dt[y].Number().value_or(0), 0, PktKodOf(item)};
            if (!Dt[x].IsNull() && !end.Nr.isEmpty()) work({&Dt, nr.toString(), PointMaker::KeepsNumber}, end);
        }
    });
}

// The user has not had this design stored.
QStringList TFProjdz::EndsElsewhere() {
    QStringList elsewhere;
    ForEachCutEnd([&](const PointMaker& maker, const Punkt& end) {
        const auto stored = Program().Points().FindPlaced(maker.NumberOf(end.Nr));
        if (stored && DistPkt(*stored, end) > Rounding()) elsewhere << stored->Nr;
    });
    return elsewhere;
}

void TFProjdz::Store(const std::vector<DesignedPlot>& plots) {
    const QHash<QString, QString> storedAs = StoreCutEnds();
    const bool isBatch = IsUnattended();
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
    former.removeIf([&](const QString& nr) { return now.contains(nr) || !FindPlotByNumber(Program(), nr); });
    Program().Mesg().warning(u"W bazie pozostały działki z poprzedniego podziału. Usuń te, których już nie ma", former);
}

// Returns the numbers that they have got.
QHash<QString, QString> TFProjdz::StoreCutEnds() {
    Points& points = Program().Points();
    QHash<QString, QString> storedAs;
    ForEachCutEnd([&](const PointMaker& maker, const Punkt& end) {
        const QString stored = storedAs[end.Nr] = points.SaveResult(maker, end, {.run = CurrentRun()});
        platform::Field& nr = Dt[maker.result];
        if (!stored.isEmpty() && stored != end.Nr) nr.Set(PktItem(stored, PktKodOf(nr.Text())));
        Dt.PostIfModified();  // who breaks off at the next one keeps this one
    });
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
    SavePlotBoundary(Program(), plot.nr, boundary, BoundaryArea(Program().Setup(), boundary), CurrentRun());
}

}  // namespace fieldor
