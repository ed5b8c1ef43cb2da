#pragma once
#include <QSet>
#include <functional>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/points/PointMaker.h"

namespace fieldor {

class Session;

// Control points that stay in the first system while a transformation moves others into the second one, in their place.
// The task notes where they would lie there: tasks that start from them and from others know both systems.
class ControlPointsLeft {
public:
    // The point as the transformation would store it now. Nothing: it can't be transformed.
    using Transform = std::function<std::optional<Punkt>(const Punkt& source)>;
    ControlPointsLeft(Session& session, platform::Table& task, Transform transform)
        : fSession(session), fTask(task), fTransform(std::move(transform)) {}

    void Clear() { fLeft.clear(); }
    // The user has declined these, whatever they are.
    void Add(const std::vector<Punkt>& declined) { fLeft.insert(fLeft.end(), declined.begin(), declined.end()); }
    // Asks about those among the sources. Declined ones leave them. `agreed`: nobody asks about these.
    void AskFor(std::vector<Punkt>& sources, const QSet<QString>& agreed);
    // Those that he hasn't chosen, and that lie in the first system beside the sources.
    void FindBeside(const std::vector<Punkt>& sources);
    // Names them once the others have moved, with the sources that he has refused since.
    void Tell(std::vector<Punkt> sources);

private:
    bool Moves(const Punkt& source);
    std::vector<MovedFrom> MovesOf(const std::vector<Punkt>& sources);
    void Keep(const std::vector<Punkt>& points);

    Session& fSession;
    platform::Table& fTask;
    Transform fTransform;
    std::vector<Punkt> fLeft;
};

}  // namespace fieldor
