#pragma once
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"

// The points that tasks have made. They stay in the job when rows are renumbered or deleted, can't be computed any
// more, or give something else than others have made of them. The user hears of these.
namespace fieldor {

class Session;
class TMesg;

std::vector<Share> SharesOf(platform::Database& job, std::int64_t task);  // what it has given for its points
QSet<QString> PointsOf(platform::Database& job, std::int64_t task);       // their numbers
QStringList LackingIn(platform::Database& job, QStringList numbers);      // of points that were deleted or never stored

QString WithCoordinates(Session& session, const Punkt& point, const QString& remark = {});  // as they are shown
// Whether the stored point has the digits that the user sees of what was given.
bool LooksAsGiven(Session& session, const Punkt& given, const Punkt& now);

// Names the points that did not just follow their tasks since results were stored.
void TellWhatBecameOfPoints(Session& session);
// Of these, the ones that the user has not thought of when he answered for all, and where they lay.
void TellWrittenOver(Session& session);
inline constexpr QStringView kLeftAlone = u"Zadanie nie zmieniło punktów, które mają w bazie inne wartości: ";
inline constexpr QStringView kAdjusted = u" (wyrównany)";  // behind the number of such a point
void TellHeightsLeft(Session& session);                    // noted in Points::HeightsLeft

// Points that the reports of these tasks show as measured there, while the job has them otherwise since. The user was
// `told` of some.
struct CorrectedResults {
    QStringList byUser, measuredAnew;
    bool IsEmpty() const { return byUser.isEmpty() && measuredAnew.isEmpty(); }
};
CorrectedResults FindCorrectedResults(Session& session, const TaskIds& tasks, const QSet<QString>& told = {});
void TellCorrectedResults(Session& session, const TaskIds& tasks, const QSet<QString>& told = {});

// These points got other heights, but not their second ones, which may as well lie in another system. Told once a
// command.
void TellSecondHeights(Session& session, QStringList raised);
// All heights were raised, but not those that no point has, such as the level above which earth is counted.
void TellTypedHeights(Session& session);

// Names the points that only an instrument has computed, and whose rows have got other numbers since, or are gone.
void TellLeftOfInstruments(Session& session);
bool HasNewlyLeftOfInstruments(Session& session);  // which the user has yet to hear of
inline constexpr QStringView kLeftOver =
    u"W bazie pozostały punkty o dawnych numerach lub z usuniętych wierszy. Usuń te, których nie ma w terenie";

// Points that these tasks have made and the user has only deleted from the list. They come back with their rows.
class DeletedResults {
public:
    DeletedResults(Session& session, const TaskIds& tasks);
    const QStringList& Numbers() const { return fNumbers; }
    static constexpr QStringView kAreGone =
        u"Wyniki zawierają punkty, które usunięto z bazy. Jeżeli są zbędne, usuń je też z zadania";
    QStringList WhichAreBack() const;
    void TellWhichAreBack() const;

private:
    platform::Database& fJob;
    TMesg& fMesg;
    QStringList fNumbers;
    std::int64_t fLastPoint;
};

// Of points that were computed before the user chose the reductions of today.
void TellOfFormerReductions(Session& session);

}  // namespace fieldor
