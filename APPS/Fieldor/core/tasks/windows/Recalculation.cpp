#include "APPS/Fieldor/core/tasks/windows/Recalculation.h"

#include <QScopedValueRollback>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"

namespace fieldor {

QString Numbered(const TaskIds& tasks) {
    QStringList numbers;
    for (const std::int64_t id : tasks) numbers << QString::number(id);
    return numbers.join(QStringLiteral(", "));
}

Recalculation::Recalculation(Session& session, QWidget* owner, platform::Table& all, const TaskIds& tasks,
                             const TaskIds& leftOut, Answers answers)
    : fSession(session),
      fOwner(owner),
      fAll(all),
      fTasks(tasks),
      fAnswers(answers),
      fDeleted(session, tasks),
      fFailed(leftOut.begin(), leftOut.end()) {}

void Recalculation::Compute() {
    constexpr int kRounds = 10;  // a chain in the wrong order needs one for each of its tasks
    GoesOn = Walk(fTasks);
    const platform::KeptRow last(fAll);
    for (int round = 1; GoesOn; ++round) {
        const TaskIds due = Among(fOutdated + fFollowing), early = Among(fOutdated);
        if (due.empty()) return;
        HasBegunEarly |= !early.empty();
        const TaskIds& restless = early.empty() ? due : early;
        if (round % kRounds == 0) Circle = FindCircle(restless);
        if (Circle.empty() && round > std::max(kRounds, int(fTasks.size()))) Circle = restless;
        if (!Circle.empty()) return;
        GoesOn = Walk(due);
    }
}

bool Recalculation::Walk(const TaskIds& due) {
    return WalkMarked(fSession, fAll, due, QStringLiteral("Przeliczanie zadań"),
                      [this](std::int64_t id) { ComputeOne(id); });
}

void Recalculation::ComputeOne(std::int64_t id) {
    const bool isOnlyBegun = IsOnlyBegun(fAll.Data(), id);  // its header follows its points without a word
    TMesg& mesg = fSession.Mesg();
    PointUse use;
    const QScopedValueRollback watching(fSession.Points().Use, &use);
    const int errors = mesg.Errors;
    const qsizetype lines = mesg.Lines.size();
    const Answers answers = isOnlyBegun ? Answers::Refusing : fAnswers;
    const bool hasAsked = PressIn(fSession, fOwner, fAll, id, QStringLiteral("SBCalc"), answers);
    LacksAnswers |= hasAsked && answers == Answers::Agreeing;
    if (fFailed.contains(id)) fSaid[id].clear();  // what it lacked may have come meanwhile
    fSaid[id].removeIf([](const QString& line) { return line.startsWith(kLeftAlone); });  // it names them again
    if (!isOnlyBegun) fSaid[id] += mesg.Lines.mid(lines);
    if (mesg.Errors == errors || isOnlyBegun)
        fFailed.remove(id);
    else
        fFailed << id;
    fChanged[id] += use.changed;
    fApart[id] = use.apart;
    for (const QString& nr : use.changed) fOutdated += fUsersOf.value(nr);
    for (const QString& nr : use.given) fFollowing += fFollowersOf.value(nr);
    for (const QString& nr : use.lookedUp) fUsersOf[nr] << id;
    for (const QString& nr : use.followed) fFollowersOf[nr] << id;
    fOutdated.remove(id);
    fFollowing.remove(id);
}

TaskIds Recalculation::Among(const TaskSet& some) const {
    TaskIds found = fTasks;
    std::erase_if(found, [&](std::int64_t id) { return !some.contains(id); });
    return found;
}

// --- what rests on what

Recalculation::Numbers Recalculation::GivenBy(std::int64_t task) {
    const auto known = fGiven.constFind(task);
    return known != fGiven.constEnd() ? *known : *fGiven.insert(task, PointsOf(fAll.Data(), task));
}

// Control points that the user has kept where they were never move with the task.
Recalculation::Numbers Recalculation::MovedBy(std::int64_t task) {
    const auto known = fMoved.constFind(task);
    if (known != fMoved.constEnd()) return *known;
    Numbers moved = GivenBy(task);
    for (const Share& share : SharesOf(fAll.Data(), task))
        if (!IsPutThere(share) && share.layers != Layers()) moved.remove(share.Nr);
    return *fMoved.insert(task, moved);
}

std::function<Recalculation::Numbers(std::int64_t task)> Recalculation::ChangedBy() const {
    return [this](std::int64_t task) { return fChanged.value(task); };
}

// A point that a task gives too is no start of it.
bool Recalculation::StartsFrom(std::int64_t task, const QString& nr) {
    return fUsersOf.value(nr).contains(task) && !GivenBy(task).contains(nr);
}

// The tasks that start from points of these ones, or of such a task.
Recalculation::TaskSet Recalculation::RestingOn(const TaskSet& tasks,
                                                const std::function<Numbers(std::int64_t task)>& pointsOf) {
    TaskSet resting;
    for (TaskIds from(tasks.begin(), tasks.end()); !from.empty();) {
        const std::int64_t task = from.back();
        from.pop_back();
        for (const QString& nr : pointsOf(task))
            for (const std::int64_t user : fUsersOf.value(nr)) {
                if (resting.contains(user) || !StartsFrom(user, nr)) continue;
                resting << user;
                from.push_back(user);
            }
    }
    return resting;
}

TaskIds Recalculation::FindCircle(const TaskIds& due) {
    const TaskSet restless(due.begin(), due.end());
    TaskIds circle = Among(restless + RestingOn(restless, ChangedBy()));
    std::erase_if(circle, [&](std::int64_t id) { return !RestingOn({id}, ChangedBy()).contains(id); });
    return circle;
}

// More of them rest on those that come first.
TaskIds Recalculation::InOrder() {
    QHash<std::int64_t, qsizetype> resting;
    for (const std::int64_t id : fTasks) resting[id] = RestingOn({id}, ChangedBy()).size();
    TaskIds order = fTasks;
    std::ranges::stable_sort(order, std::greater(), [&](std::int64_t id) { return resting[id]; });
    return order;
}

Recalculation::Numbers Recalculation::WithThoseThatRestOn(std::int64_t task, Numbers points) {
    const auto pointsOf = [&](std::int64_t id) { return id == task ? points : MovedBy(id); };
    for (const std::int64_t id : RestingOn({task}, pointsOf)) points += MovedBy(id);
    return points;
}

// --- what the user hears

QString Recalculation::TextOfCircle() {
    QStringList points;
    for (const std::int64_t id : Circle)
        for (const QString& nr : fChanged.value(id))
            if (std::ranges::any_of(Circle, [&](std::int64_t user) { return StartsFrom(user, nr); })) points << nr;
    points.removeDuplicates();
    points.sort();
    return QStringLiteral(
               "Zadania %1 pozostały bez zmian, bo nawzajem zmieniają punkty, z których wychodzą: %2. W zadaniu, "
               "które wyznacza je ponownie (np. w pomiarze powrotnym), nadaj im inne numery i użyj ponownie "
               "\"Przelicz\"")
        .arg(Numbered(Circle), points.join(QStringLiteral(", ")));
}

void Recalculation::TellWhatWasSaid() {
    std::vector<std::pair<QStringList, QStringList>> told;  // the captions of those that say the same
    for (const std::int64_t id : fTasks) {
        QStringList said = fSaid[id];
        said.removeDuplicates();
        if (said.size() <= 1) continue;  // only its caption is left
        const QString caption = said.takeFirst();
        const auto same = std::ranges::find(told, said, [](const auto& one) { return one.second; });
        if (same != told.end())
            same->first << caption;
        else
            told.push_back({{caption}, said});
    }
    for (const auto& [captions, said] : told)
        for (const QString& line : captions + said) fSession.Mesg().log(line);
}

// `why`: with %1 for their numbers.
static void TellStillOutdated(TMesg& mesg, const QString& why, const TaskIds& tasks) {
    if (tasks.empty()) return;
    mesg.warning(
        QStringLiteral("Zadania nadal nieaktualne, bo %1 \"Przelicz\" ponownie").arg(why.arg(Numbered(tasks))));
}

void Recalculation::Tell() {
    TMesg& mesg = fSession.Mesg();
    mesg.msgoff();
    TellWhatWasSaid();
    TellStillOutdated(
        mesg,
        QStringLiteral(
            "ich punkty zmieniły potem inne zadania: %1. Sprawdź, czy nie opierają się na sobie nawzajem, i użyj"),
        Among(fOutdated + fFollowing));
    TellStillOutdated(mesg, QStringLiteral("opierają się na zadaniach z błędami: %1. Popraw błędy i użyj"),
                      Among(RestingOn(fFailed, [this](std::int64_t id) { return GivenBy(id); }) - fFailed));
    const auto inUse = [this](QStringList points) {
        points.removeIf([this](const QString& nr) { return !fUsersOf.contains(nr); });
        return points;
    };
    for (const auto& [advice, former] : PointsToAdjustAgain(fSession)) mesg.warning(advice, inUse(former));
    mesg.warning(kDeletedStarts, inUse(DeletedStarts(fSession)));
    fDeleted.TellWhichAreBack();
}

}  // namespace fieldor
