#include "APPS/Fieldor/network/adjustment/ComputedPoints.h"

#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/network/adjustment/AdjustedPlaces.h"
#include "APPS/Fieldor/network/adjustment/NetworkResults.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {
namespace {

class ComputedPoints {
public:
    ComputedPoints(Session& session, NetworkKind kind, const NetworkPoints& points)
        : fSession(session),
          fKind(kind),
          fLast(session.Database(), kind),
          fRun(ReadRunSummary(session.Database(), FindResults(session.Database(), kind))),
          fIsOutdated(IsOutdated(session, kind, fRun)) {
        for (const Punkt& point : fRun.TOsnowaWyr) fStoodFixed << point.Nr;
        const NetworkPoints uncertain = kind == NetworkKind::Plane ? FindUncertainPoints(session) : NetworkPoints();
        for (const Punkt& point : points)
            if (point.typ >= 0 && !uncertain.contains(point.Nr)) Sort(point);
        fAreAllFixed = fInQuestion.size() + fKnown == points.size();
    }

    // Those that he wants adjusted: their types, by their numbers.
    QVariantMap Ask() {
        if (fInQuestion.isEmpty() || fKnown == 0) return fAdjustedAgain;  // something has to hold the network
        const QString question =
            ForBox(NamePoints(u"Wyrównać także punkty, które obliczono wcześniej", SortedNumbers(fInQuestion.keys()))) +
            QStringLiteral(" ?");
        // Enter adjusts them, unless the network may lack what they were computed from, and has others to adjust.
        const auto icon =
            fAreAllFixed || AreOfNetwork() ? platform::Prompts::Icon::Information : platform::Prompts::Icon::Loss;
        if (platform::Prompts::The().AskYesNo(question, icon)) fAdjustedAgain.insert(fInQuestion);
        return fAdjustedAgain;
    }

private:
    void Sort(const Punkt& point) {
        const bool isAdjusted = fLast.Gave(point);
        if (fRun.alsoAdjusted.value(point.Nr, -1).toInt() == point.typ && fLast.Met(point))
            fAdjustedAgain[point.Nr] = point.typ;
        else if (fStoodFixed.contains(point.Nr) ? isAdjusted && fIsOutdated : isAdjusted || IsOfTask(point.Nr))
            fInQuestion[point.Nr] = point.typ;
        else
            ++fKnown;
    }
    bool IsOfTask(const QString& nr) { return fSession.Points().IsComputed(nr, PartOf(fKind)); }
    bool AreOfNetwork() {
        const TaskIds tasks = TasksHandedOver(fSession.Database(), fKind);
        PointGivers givers(fSession.Database());
        const auto isOfTasks = [&](const auto& given) { return std::ranges::count(tasks, given.task) > 0; };
        return std::ranges::all_of(fInQuestion.keys(), [&](const QString& nr) {
            return (fLast.Has(nr) && !fRun.ofTraverse) || std::ranges::any_of(givers.Of(nr), isOfTasks);
        });
    }

    Session& fSession;
    const NetworkKind fKind;
    AdjustedPlaces fLast;
    const RunSummary fRun;
    const bool fIsOutdated;
    QSet<QString> fStoodFixed;
    QVariantMap fInQuestion, fAdjustedAgain;
    qsizetype fKnown = 0;
    bool fAreAllFixed = false;
};

}  // namespace

QVariantMap AskForComputedPoints(Session& session, NetworkKind kind, NetworkPoints& points) {
    const QVariantMap adjusted = ComputedPoints(session, kind, points).Ask();
    for (auto point = adjusted.begin(); point != adjusted.end(); ++point) points[point.key()].typ = -1;
    return adjusted;
}

}  // namespace fieldor
