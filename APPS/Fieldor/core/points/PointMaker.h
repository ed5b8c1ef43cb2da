#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// The row of a task, or its header, whose results are being stored, and the column that numbers this one. The row keeps
// what it has given, so that this is moved and deleted with it. A copy of a task has given nothing yet.
struct PointMaker {
    platform::Table* row = nullptr;
    QString result = {};
    // Most rows take over the number that their point was stored under. A field book goes on with its own.
    enum Naming { TakesNumber, KeepsNumber } naming = TakesNumber;

    QString NumberOf(const QString& own) const;  // under which the point that the row calls `own` lies
    Punkt Given(const QString& nr) const;        // last time, if it was stored under this number
    Punkt GivenLast() const;                     // under whichever
    // `hasMade`: there was no such point before. Others are never deleted with the row.
    void Keep(const QString& own, const Punkt& given, const QString& storedAs, bool hasMade = false) const;
    bool HasMade(const QString& nr) const;
    // The row measures a point of the job, which doesn't become its own by lying where it gives it.
    void LeaveToJob(const QString& nr) const { Keep(nr, {}, nr); }
    bool IsLeftToJob(const QString& nr) const;
    // What the user has let it overwrite, or average, under that number. Where other rows gave that, `original` is what
    // lay there before them.
    void KeepReplaced(const Punkt& point, const Punkt& original) const;
    Punkt Replaced() const;
    Punkt Original() const;

private:
    QVariantList Last() const;
};

// The same of points that have no rows of their own, by the numbers that they lie under.
struct MovedFrom {
    Punkt before, now;
};
void KeepMovedPoints(platform::Table& task, const std::vector<MovedFrom>& points);
// Where those lay before, with the numbers that they have got.
std::vector<Punkt> BeforeMove(const QString& state);

// The stored point as the results of a row, or header, that keeps this state have found it: without what they have made
// of it, which gets `before` in its place.
Punkt WithoutOwnResult(const QString& state, Punkt stored, const Punkt& before);

// What a row keeps beside its columns, after points have got new numbers. Where the tasks keep the former ones, only
// points without rows get them. Nothing: it stays as it is.
std::optional<QString> RenumberMadePoints(const QString& state, const QHash<QString, QString>& numbers, bool inTasks);

// What lay where a result has put its point, before any gave that number: a point that knows nothing if there was none.
// Nothing: the result has only checked it, or doesn't know.
std::optional<Punkt> OriginalIn(const QString& state, const QString& result);

// The points in it, by the results that have given them.
QMap<QString, Punkt> PointsIn(const QString& state);
// The same, each as `given` has it. One of which that knows nothing was not made by the row.
QVariantMap MadePoints(const QString& state, const std::function<Punkt(const Punkt& now)>& given);

// What a row of an older version has given. Today it gives `now`, which may be something else: other options hold, or a
// formula was wrong. Where the row shows its result, what it `showed` counts, unless an instrument has put it there:
// the point lies elsewhere then, and the row gives something else.
Punkt FormerlyGiven(const Punkt& now, const Punkt& shows, const Punkt& showed, const Punkt& stored);

bool MayBeOne(const Punkt& a, const Punkt& b);                 // measured or computed twice
bool KnowsNothing(const Punkt& point);                         // neither a position nor a height
bool Lacks(const Punkt& stored, const Punkt& given);           // a position or a height that was given
bool LiesWhereGiven(const Punkt& given, const Punkt& stored);  // in all that was given
inline bool LieTogether(const Punkt& a, const Punkt& b) { return LiesWhereGiven(a, b) && LiesWhereGiven(b, a); }

// What becomes of the stored point `old` when a row that has given `before` gives `now`: what still lies as the row has
// put it follows, what others have changed stays. Position and height are looked at by themselves.
struct Renewal {
    Punkt point;             // with only what may replace the stored values
    bool isOwn = false;      // some of it is as the row has put it
    bool isChanged = false;  // some of it others have changed, or averaged
    bool isNews = false;     // and there the row gives something else than before
    bool isApart = false;    // and the two are hardly one point
};
// Where the point is a mean that the row has fed, it becomes `mean`.
Renewal Renew(const Punkt& before, const Punkt& old, const Punkt& now, const Punkt& mean = {});

// The stored point, where it is the mean of what a row has given `before` and of what others give: that mean with `now`
// in the place of `before`. Elsewhere nothing is known. Some of the others may only have checked the point.
Punkt MeanAnew(const Punkt& stored, const Punkt& before, const Punkt& now, const std::vector<Punkt>& others);

}  // namespace fieldor
