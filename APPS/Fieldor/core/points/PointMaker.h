#pragma once
#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// What is averaged for a point lies in one layer. Who writes over the point begins a new one above, who only checks it
// a new one below. So the point is the mean of its highest layer, and becomes that of the next one when all have left
// this. Position and height lie in layers of their own. 0: an older version has stored it.
using Layers = std::array<std::int64_t, 2>;
std::int64_t NewLayer();  // above all others

// What a result has given for a point.
struct Share : Punkt {
    Layers layers{};
    bool isNews = false;     // something else than when the user settled what becomes of the point
    bool isCleared = false;  // its reading
    bool isCopied = false;   // given in another job, from which the row was copied
    bool isGone = false;     // with its row, whose place a new one takes
    bool isDeleted = false;  // with its task
    bool isEarlier = false;  // of an earlier task
};
// False: it only checks a point that others have put there.
inline bool IsPutThere(const Share& share) {
    return std::ranges::any_of(share.layers, [](std::int64_t layer) { return layer > 0; });
}

// The row of a task, or its header, whose results are being stored, and the column that numbers this one. The row keeps
// what it has given, so that this is moved and deleted with it. A copy of a task has given nothing yet, except points
// that come into another job too.
struct PointMaker {
    platform::Table* row = nullptr;
    QString result = {};
    // Most rows take over the number that their point was stored under. A field book goes on with its own.
    enum Naming { TakesNumber, KeepsNumber } naming = TakesNumber;

    platform::Table& Task() const;
    QString Kind() const;  // of the task; empty: of none
    bool IsSight() const;  // of a station
    bool IsTransformation() const;

    QString NumberOf(const QString& own) const;  // under which the point that the row calls `own` lies
    Share Given(const QString& nr) const;        // last time, if it was stored under this number
    Share GivenLast() const;                     // under whichever
    Punkt LayElsewhere() const;                  // where its point lay in the job from which the row was copied
    void Keep(const QString& own, const Punkt& given, const QString& storedAs, const Layers& layers = {},
              bool isNews = false) const;
    void Forget() const;
    void NoteCleared() const;  // the row gives nothing now
    void NoteMoved() const;    // others have moved the point since
    // The row measures a point of the job, which doesn't become its own by lying where it gives it.
    void LeaveToJob(const QString& nr) const { Keep(nr, {}, nr); }
    bool IsLeftToJob(const QString& nr) const;

private:
    QVariantList Last() const;
    void Note(int what) const;
};

// The same of points that have no rows of their own, by the numbers that they lie under. `before` may have another one.
struct MovedFrom {
    Punkt before, now;
};
void KeepMovedPoints(platform::Table& task, const std::vector<MovedFrom>& points);
std::vector<MovedFrom> MovedPointsIn(const QString& state);

// The stored point as the results of a row, or header, that keeps this state have found it: what they have made of it,
// also by averaging it with theirs, gets `before` in its place. `rounding`: see RoundingOf.
Punkt WithoutOwnResult(const QString& state, Punkt stored, const Punkt& before, double rounding = 0);

// What a row keeps beside its columns, after points have got new numbers. Where the tasks keep the former ones, only
// points without rows get them. Nothing: it stays as it is.
std::optional<QString> RenumberMadePoints(const QString& state, const QHash<QString, QString>& numbers, bool inTasks);

// The points in it, by the results that have given them.
QMap<QString, Share> PointsIn(const QString& state);
QMap<QString, Share> PointsIn(platform::Table& row);  // plots and sections make none
// The same, each as `given` has it. One of which that knows nothing was not made by the row.
QVariantMap MadePoints(const QString& state, const std::function<Punkt(const Share& now)>& given);

// What a row has made in another `job`, for its copy. That goes on with each point that lies where it lay there by the
// time when the row is computed. `copying`: a new layer, the same for all tasks that are copied together.
QVariantMap MadeElsewhere(const QString& state, platform::Database& job, std::int64_t copying);

// What a row of an older version has given. Today it gives `now`, which may be something else: other options hold, or a
// formula was wrong. Where the row shows its result, what it `showed` counts, unless an instrument has put it there:
// the point lies elsewhere then, and the row gives something else.
Punkt FormerlyGiven(const Punkt& now, const Punkt& shows, const Punkt& showed, const Punkt& stored);

bool MayBeOne(const Punkt& a, const Punkt& b);        // measured or computed twice
bool LieApart(const Punkt& a, const Punkt& b);        // hardly one point, in what both know
bool KnowsNothing(const Punkt& point);                // neither a position nor a height
bool Lacks(const Punkt& stored, const Punkt& given);  // a position or a height that was given
// In all that was given, but for `rounding` in the plan (see RoundingOf).
bool LiesWhereGiven(const Punkt& given, const Punkt& stored, double rounding = 0);
inline bool LieTogether(const Punkt& a, const Punkt& b, double rounding = 0) {
    return LiesWhereGiven(a, b, rounding) && LiesWhereGiven(b, a, rounding);
}

}  // namespace fieldor
