#include "APPS/Fieldor/core/pointview/Renumbering.h"

#include <QDate>
#include <QHash>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"

namespace fieldor {
namespace {

const QString kTable = QStringLiteral("POINTS");

bool Exists(platform::Database& job, const QString& nr) {
    platform::Statement& find = job.Sql("select 1 from POINTS where NrNum = ?1 and Nr = ?2");
    const bool found = find.Bind(1, PktNrNum(nr)).Bind(2, QStringView(nr)).Step();
    find.Reset();
    return found;
}

class Planner {
public:
    Planner(platform::Database& job, std::vector<NewNumber> wanted) : fJob(job), fWanted(std::move(wanted)) {
        fWhy.resize(fWanted.size());
        for (size_t i = 0; i < fWanted.size(); ++i) fLeaving.insert(fWanted[i].from, i);
    }

    Renumbering Plan() {
        for (size_t i = 0; i < fWanted.size(); ++i) Check(i);
        Renumbering plan;
        for (size_t i = 0; i < fWanted.size(); ++i)
            if (fWhy[i].isEmpty())
                plan.changes.push_back(std::move(fWanted[i]));
            else
                plan.refused << QStringLiteral("Błąd zapisu punktu %1: %2").arg(fWanted[i].to, fWhy[i]);
        return plan;
    }

private:
    void Check(size_t i) {
        const QString& to = fWanted[i].to;
        if (to.isEmpty()) return Refuse(i, QStringLiteral("punkt musi mieć numer"));
        if (to.size() > kKeySize) return Refuse(i, QStringLiteral("numer ma więcej niż %1 znaków").arg(kKeySize));
        if (PktNrOf(to) != to) return Refuse(i, QStringLiteral("w numerze nie może być odstępu ani przecinka"));
        const auto leaving = fLeaving.constFind(to);
        const bool stays = leaving == fLeaving.constEnd() ? Exists(fJob, to) : !fWhy[*leaving].isEmpty();
        if (stays || fTaken.contains(to)) return Refuse(i, kTaken);
        fTaken.insert(to, i);
    }

    // Its old number is not free after all, which may stop the point that was to get it, and so on.
    void Refuse(size_t i, const QString& why) {
        fWhy[i] = why;
        for (auto next = fTaken.constFind(fWanted[i].from); next != fTaken.constEnd();
             next = fTaken.constFind(fWanted[i].from)) {
            i = *next;
            fTaken.erase(next);
            fWhy[i] = kTaken;
        }
    }

    const QString kTaken = QStringLiteral("punkt o tym nr już jest w bazie");
    platform::Database& fJob;
    std::vector<NewNumber> fWanted;
    std::vector<QString> fWhy;        // refused
    QHash<QString, size_t> fLeaving;  // by old number
    QHash<QString, size_t> fTaken;    // by new number
};

}  // namespace

Renumbering PlanRenumbering(platform::Database& job, std::vector<NewNumber> wanted) {
    return Planner(job, std::move(wanted)).Plan();
}

Renumbering PlanRenumbering(platform::Database& job, std::span<const ViewPoint> points,
                            const std::function<QString(const ViewPoint&)>& number) {
    std::vector<NewNumber> wanted;
    for (const ViewPoint& point : points)
        if (QString to = number(point); to != point.Nr) wanted.push_back({point.id, point.Nr, std::move(to)});
    return PlanRenumbering(job, std::move(wanted));
}

namespace {

// No two records may have the same number, not even for a moment: whoever has the number that another one gets goes
// first. In a circle one of them steps aside before. `work` gets them in that order.
void ForEachInOrder(const std::vector<NewNumber>& changes, const std::function<void(const NewNumber&)>& stepAside,
                    const std::function<void(const NewNumber&)>& work) {
    QHash<QStringView, size_t> holders;
    holders.reserve(qsizetype(changes.size()));
    for (size_t i = 0; i < changes.size(); ++i) holders.insert(changes[i].from, i);
    enum State : char { Waiting, OnTheWay, Done };
    std::vector<State> states(changes.size(), Waiting);
    std::vector<size_t> way;
    for (size_t first = 0; first < changes.size(); ++first) {
        for (size_t i = first; states[i] == Waiting;) {
            states[i] = OnTheWay;
            way.push_back(i);
            const auto holder = holders.constFind(changes[i].to);
            if (holder == holders.constEnd()) break;
            i = *holder;
            if (states[i] == OnTheWay) stepAside(changes[i]);
        }
        for (; !way.empty(); way.pop_back()) {
            work(changes[way.back()]);
            states[way.back()] = Done;
        }
    }
}

}  // namespace

void Renumber(platform::Database& job, const Renumbering& plan, bool inTasks) {
    if (plan.changes.empty()) return;
    platform::Command command(job, platform::Command::Whole);
    job.Writing();
    const QString today = QDate::currentDate().toString(Qt::ISODate);
    platform::Statement& aside = job.Sql("update POINTS set NrNum = -rowid where rowid = ?1");
    platform::Statement& update = job.Sql(
        "update POINTS set NrNum = ?2, Nr = ?3, Nr2 = ?4, DATA = coalesce(DATA, ?5), "
        "DATA_M = case when DATA is null then DATA_M else ?5 end where rowid = ?1");
    ForEachInOrder(
        plan.changes, [&](const NewNumber& change) { aside.Bind(1, change.id).Run(); },
        [&](const NewNumber& change) {
            update.Bind(1, change.id).Bind(2, PktNrNum(change.to)).Bind(3, QStringView(change.to));
            update.Bind(4, QStringView(change.from)).Bind(5, QStringView(today)).Run();
        });
    job.Changed(kTable, 0, true);
    if (inTasks) {
        NewNumbers numbers;
        for (const NewNumber& change : plan.changes) numbers.insert(PktNrOf(change.from), change.to);
        RenumberInTasks(job, numbers);
    }
    command.Commit();
}

QStringList FreeNumbers(QString nr, const std::function<QString(const QString&)>& next,
                        const std::function<bool(const QString&)>& isTaken) {
    constexpr int kSteps = 10001;
    QStringList lines;
    if (!isTaken(nr)) return lines;
    QString lastFree;
    for (int i = 0; i < kSteps; ++i) {
        const QString before = std::exchange(nr, next(nr));
        if (nr.isEmpty() || nr == before) break;  // nothing to count on
        const bool taken = isTaken(nr);
        if (taken && !lastFree.isEmpty())
            lines << QStringLiteral("Do: ") + lastFree << QStringLiteral("-------------------");
        if (!taken && lastFree.isEmpty()) lines << QStringLiteral("Od: ") + nr;
        lastFree = taken ? QString() : nr;
    }
    if (!lastFree.isEmpty()) lines << QStringLiteral("Do: ") + lastFree;
    return lines;
}

QString InCase(QString text, bool upper) {
    for (QChar& c : text)
        if (c.unicode() < 128) c = upper ? c.toUpper() : c.toLower();
    return text;
}

}  // namespace fieldor
