#include "APPS/Fieldor/measurements/windows/ControlPointsLeft.h"

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace fieldor {

bool ControlPointsLeft::Moves(const Punkt& source) {
    return Points::ControlPointMoves(source, fTransform(source).value_or(source));
}

std::vector<MovedFrom> ControlPointsLeft::MovesOf(const std::vector<Punkt>& sources) {
    std::vector<MovedFrom> moves;
    for (const Punkt& source : sources)
        if (const auto moved = fTransform(source)) moves.push_back({source, *moved});
    return moves;
}

void ControlPointsLeft::Keep(const std::vector<Punkt>& points) {
    KeepMovedPoints(fTask, MovesOf(points));
    fTask.PostIfModified();
}

// All at once, before any point is moved: those that are left in the first system would lie beside pickets of the
// other.
void ControlPointsLeft::AskFor(std::vector<Punkt>& sources, const QSet<QString>& agreed) {
    const auto moves = [&](const Punkt& source) { return !agreed.contains(source.Nr) && Moves(source); };
    std::vector<Punkt> toMove;
    std::ranges::copy_if(sources, std::back_inserter(toMove), moves);
    const QString question = ForBox(NamePoints(u"Przeliczyć także punkty osnowy", NumbersOf(toMove))) + u" ?"_s;
    if (toMove.empty() || platform::Prompts::The().AskYesNo(question)) return;
    std::erase_if(sources, moves);
    Keep(toMove);
    fLeft = std::move(toMove);
}

void ControlPointsLeft::FindBeside(const std::vector<Punkt>& sources) {
    constexpr double kOtherSystem = 100;  // times as far from where the others go as from them
    const std::vector<MovedFrom> moves = MovesOf(sources);
    if (moves.empty()) return;
    QSet<QString> chosen;
    for (const std::vector<Punkt>* points : {&sources, &std::as_const(fLeft)})
        for (const Punkt& point : *points) chosen << point.Nr;
    std::vector<Punkt> left;
    platform::Query known(fSession.Database(), "select Nr from POINTS where Type in (1, 3)");
    for (known.Open(); !known.Eof(); known.Next()) {
        Punkt point;
        const auto isLeftBy = [&](const MovedFrom& move) {
            return kOtherSystem * DistXY(point.X, point.Y, move.before.X, move.before.Y) <
                   DistXY(point.X, point.Y, move.now.X, move.now.Y);
        };
        const QString nr = known.Text(u"Nr");
        if (!chosen.contains(nr) && fSession.Points().FindPkt(nr, point) && std::ranges::all_of(moves, isLeftBy))
            left.push_back(point);
    }
    Keep(left);
    Add(left);
}

// What is measured from there would lie in the first system.
void ControlPointsLeft::Tell(std::vector<Punkt> sources) {
    std::ranges::copy(fLeft, std::back_inserter(sources));
    QStringList left;
    for (const Punkt& source : sources) {
        Punkt now;
        const bool isLeft = fSession.Points().FindPkt(source.Nr, now) && LiesWhereGiven(source, now);
        if (isLeft && Moves(now)) left << now.Nr;
    }
    fSession.Mesg().warning(
        u"Punkty osnowy pozostały bez zmian. Jeżeli leżą w układzie pierwotnym, użyj \"Masowo\" także dla nich", left);
}

}  // namespace fieldor
