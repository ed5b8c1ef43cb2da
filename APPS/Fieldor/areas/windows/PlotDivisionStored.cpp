// The points and plots that the job gets of a design of TFProjdz.
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/areas/windows/PlotDivisionWindow.h"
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
    QVariantMap former = known.toMap(), now;
    QStringList again, computed;
    const auto shownArea = [this](const TDzialka& plot) { return AreaText(Scale().InUnit(plot.pole)); };
    for (const DesignedPlot& plot : plots) {
        const auto before = FindPlotByNumber(Program(), plot.nr);
        const bool wasStored = known.isValid() ? former.contains(plot.nr) : isBatch;
        const bool wasRemoved = wasStored && !before;  // or has got another number there
        const QVariant own = former.take(plot.nr);
        if (!wasRemoved || !isBatch) StorePlot(plot, storedAs, own.toString());
        const auto after = FindPlotByNumber(Program(), plot.nr);
        if (wasRemoved && after) again << plot.nr;
        if (wasRemoved || after) now[plot.nr] = after ? after->obwodnica : own;
        if (before && before->given && shownArea(*before) != shownArea(*after)) computed << plot.nr;
    }
    SetState(kStoredPlots, now);
    Ms.PostIfModified();
    Program().Mesg().warning(u"Zapisano ponownie działki, które w bazie usunięto albo mają tam już inny numer", again);
    Program().Mesg().log(kNoLongerAdjusted, computed);
    QStringList left = former.keys();
    left.removeIf([&](const QString& nr) { return !FindPlotByNumber(Program(), nr); });
    Program().Mesg().warning(u"W bazie pozostały działki z poprzedniego podziału. Usuń te, których już nie ma", left);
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
void TFProjdz::StorePlot(const DesignedPlot& plot, const QHash<QString, QString>& storedAs, const QString& own) {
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
    SavePlotBoundary(Program(), plot.nr, boundary, BoundaryArea(Program().Setup(), boundary), CurrentRun(), own);
}

}  // namespace fieldor
