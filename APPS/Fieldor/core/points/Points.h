#pragma once
#include <functional>
#include <optional>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/core/services/Setup.h"
#include "PLATFORM/data/Database.h"

namespace fieldor {

class Job;
class Formats;

// What the user made of a collision of point numbers.
struct CollisionAnswer {
    Punkt point;          // as settled: another number, averaged values, or an empty number: nothing is stored
    bool insert = false;  // as a new record instead of over the old one
};

// The questions that storing and looking up may ask. The windows answer them, a test too.
struct PointQuestions {
    std::function<CollisionAnswer(const Punkt& old, const Punkt& now)> Collision;         // throws Abort on "Przerwij"
    std::function<std::optional<Punkt>(const QString& nr, const QString& kod)> NewPoint;  // "Nowy punkt"
};

enum class Heights { FromPoint, KeepOld };  // KeepOld: the caller has no height of its own

// The one door to the points of the open job.
class Points {
public:
    Points(Job& job, TSetup& setup, const Formats& formats);

    PointQuestions Questions;

    // `item` may be a number, or number,code,type. `point.Nr` always receives the plain number; the rest only when
    // found.
    bool FindPkt(QStringView item, Punkt& point);
    bool FindPktAsk(QStringView item, Punkt& point);
    // Stores a point under the user's collision rule. Returns the number under which it now lies; empty when the user
    // refused the change of a control point. Throws Abort when the user breaks off.
    QString SavePkt(Punkt point, Heights heights = Heights::FromPoint);
    QString LastSavedPktNr;
};

}  // namespace fieldor
