#include "APPS/Fieldor/core/points/PointMaker.h"

#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/core/data/KeptState.h"

namespace fieldor {
namespace {

// Behind the numbers stands the code of a row's point, and whether the row has made it, or where one without a row lay
// before.
enum Place { kX, kY, kH, kOwnNr, kStoredAs, kCode, kHasMade, kBefore = kCode };
bool HasRow(const QVariantList& made) { return made.size() <= kHasMade + 1; }

constexpr double kSame = 1e-6, kApart = 0.09;  // metres: a decimetre misread on a staff is more
constexpr double kOnePoint = 1;                // an adjustment moves it less
constexpr char kReplaced[] = "replaced";

// A position, or a height.
struct Part {
    double Punkt::*first, Punkt::*second;

    bool IsIn(const Punkt& p) const { return p.*first != 0 || p.*second != 0; }
    bool Agree(const Punkt& a, const Punkt& b, double within = kSame) const {
        return std::abs(a.*first - b.*first) < within && std::abs(a.*second - b.*second) < within;
    }
    void Copy(const Punkt& from, Punkt& to) const { to.*first = from.*first, to.*second = from.*second; }
    // Of those points that know it. Nothing else of the mean counts.
    Punkt MeanOf(std::vector<Punkt> points) const {
        std::erase_if(points, [this](const Punkt& p) { return !IsIn(p); });
        Punkt mean;
        for (const Punkt& p : points) {
            mean.X += p.X / double(points.size());
            mean.Y += p.Y / double(points.size());
            mean.H += p.H / double(points.size());
        }
        return mean;
    }
};
constexpr Part kParts[] = {{&Punkt::X, &Punkt::Y}, {&Punkt::H, &Punkt::H}};

Punkt PointIn(const QVariantList& made) {
    return {{}, made.value(kX).toDouble(), made.value(kY).toDouble(), made.value(kH).toDouble()};
}

Punkt NumberedPointIn(const QVariantList& made) {
    Punkt point = PointIn(made);
    point.Nr = made.value(kStoredAs).toString();
    return point;
}

constexpr int kCoded = 4;
QVariantList Coded(const Punkt& point) { return {point.X, point.Y, point.H, point.kod}; }

Punkt CodedPointIn(const QVariantList& kept) {
    Punkt point = PointIn(kept);
    point.kod = kept.value(kCoded - 1).toString();
    return point;
}

// An older version has kept only what was replaced.
Punkt OriginalOf(const QVariantList& replaced) {
    return CodedPointIn(replaced.size() > kCoded ? replaced.mid(kCoded) : replaced);
}

}  // namespace

QVariantList PointMaker::Last() const { return StateOf(*row, kMadePoints).toMap().value(result).toList(); }

QString PointMaker::NumberOf(const QString& own) const {
    const QVariantList last = Last();
    return naming == KeepsNumber && last.value(kOwnNr) == own ? last.value(kStoredAs).toString() : own;
}

Punkt PointMaker::Given(const QString& nr) const {
    const QVariantList last = Last();
    if (last.value(kStoredAs) != nr) return {};
    Punkt given = PointIn(last);
    given.kod = last.value(kCode).toString();
    return given;
}

Punkt PointMaker::GivenLast() const {
    const QString nr = Last().value(kStoredAs).toString();
    Punkt given = Given(nr);
    given.Nr = nr;
    return given;
}

bool PointMaker::HasMade(const QString& nr) const {
    const QVariantList last = Last();
    return last.value(kStoredAs) == nr && last.value(kHasMade).toBool();
}

void PointMaker::Keep(const QString& own, const Punkt& given, const QString& storedAs, bool hasMade) const {
    QVariantMap points = StateOf(*row, kMadePoints).toMap();
    QVariantList made{given.X, given.Y, given.H, own, storedAs, given.kod};
    if (hasMade) made << true;
    points[result] = made;
    SetStateOf(*row, kMadePoints, points);
}

void PointMaker::KeepReplaced(const Punkt& point, const Punkt& original) const {
    QVariantMap points = StateOf(*row, kReplaced).toMap();
    if (points.remove(result) == 0 && KnowsNothing(point)) return;
    if (!KnowsNothing(point)) points[result] = Coded(point) + Coded(original);
    SetStateOf(*row, kReplaced, points.isEmpty() ? QVariant() : points);
}

Punkt PointMaker::Replaced() const { return CodedPointIn(StateOf(*row, kReplaced).toMap().value(result).toList()); }

Punkt PointMaker::Original() const { return OriginalOf(StateOf(*row, kReplaced).toMap().value(result).toList()); }

std::optional<Punkt> OriginalIn(const QString& state, const QString& result) {
    if (StateIn(state, kMadePoints).toMap().value(result).toList().value(kHasMade).toBool()) return Punkt();
    const QVariantList replaced = StateIn(state, kReplaced).toMap().value(result).toList();
    return replaced.isEmpty() ? std::nullopt : std::optional(OriginalOf(replaced));
}

void KeepMovedPoints(platform::Table& task, const std::vector<MovedFrom>& points) {
    QVariantMap made = StateOf(task, kMadePoints).toMap();
    for (const auto& [before, now] : points)
        made[now.Nr] = QVariantList{now.X, now.Y, now.H, now.Nr, now.Nr, before.X, before.Y, before.H};
    SetStateOf(task, kMadePoints, made);
}

std::vector<Punkt> BeforeMove(const QString& state) {
    std::vector<Punkt> points;
    for (const QVariant& result : StateIn(state, kMadePoints).toMap()) {
        const QVariantList made = result.toList();
        if (HasRow(made)) continue;
        points.push_back(PointIn(made.mid(kBefore)));
        points.back().Nr = made[kStoredAs].toString();
    }
    return points;
}

bool PointMaker::IsLeftToJob(const QString& nr) const {
    return Last().value(kStoredAs) == nr && KnowsNothing(Given(nr));
}

Punkt WithoutOwnResult(const QString& state, Punkt stored, const Punkt& before) {
    const Punkt now = stored;
    for (const QVariant& result : StateIn(state, kMadePoints).toMap()) {
        const QVariantList made = result.toList();
        if (made.value(kStoredAs) != stored.Nr) continue;
        const Punkt given = PointIn(made);
        for (const Part& part : kParts)
            if (part.IsIn(given) && part.Agree(given, now))
                stored.*part.first = before.*part.first, stored.*part.second = before.*part.second;
    }
    return stored;
}

std::optional<QString> RenumberMadePoints(const QString& state, const QHash<QString, QString>& numbers, bool inTasks) {
    const QVariantMap points = StateIn(state, kMadePoints).toMap();
    QVariantMap renumbered;
    for (auto result = points.begin(); result != points.end(); ++result) {
        QVariantList made = result->toList();
        const bool hasRow = HasRow(made);
        for (const Place place : {kOwnNr, kStoredAs})
            if (const auto now = numbers.constFind(made.value(place).toString());
                now != numbers.constEnd() && (inTasks || !hasRow))
                made[place] = *now;
        renumbered[hasRow ? result.key() : made[kStoredAs].toString()] = made;
    }
    return renumbered != points ? std::optional(StateWith(state, kMadePoints, renumbered)) : std::nullopt;
}

QMap<QString, Punkt> PointsIn(const QString& state) {
    QMap<QString, Punkt> points;
    for (const auto& [result, made] : StateIn(state, kMadePoints).toMap().asKeyValueRange())
        points[result] = NumberedPointIn(made.toList());
    return points;
}

QVariantMap MadePoints(const QString& state, const std::function<Punkt(const Punkt& now)>& given) {
    QVariantMap made;
    const QVariantMap points = StateIn(state, kMadePoints).toMap();
    for (auto result = points.begin(); result != points.end(); ++result) {
        QVariantList last = result->toList();
        const Punkt point = given(NumberedPointIn(last));
        if (KnowsNothing(point)) continue;
        last[kX] = point.X, last[kY] = point.Y, last[kH] = point.H;
        made[result.key()] = last;
    }
    return made;
}

Punkt FormerlyGiven(const Punkt& now, const Punkt& shows, const Punkt& showed, const Punkt& stored) {
    Punkt given;
    for (const Part& part : kParts) {
        const bool isShown = part.IsIn(now) && part.Agree(now, shows);
        const Punkt& last = isShown ? showed : now;
        if (!part.Agree(last, stored) && !(isShown && part.Agree(last, now))) continue;
        given.*part.first = last.*part.first;
        given.*part.second = last.*part.second;
    }
    return given;
}

bool MayBeOne(const Punkt& a, const Punkt& b) {
    const auto haveBoth = [&](const Part& part) { return part.IsIn(a) && part.IsIn(b); };
    return std::ranges::any_of(kParts, haveBoth) &&
           std::ranges::all_of(kParts, [&](const Part& p) { return !haveBoth(p) || p.Agree(a, b, kOnePoint); });
}

bool KnowsNothing(const Punkt& point) {
    return std::ranges::none_of(kParts, [&](const Part& part) { return part.IsIn(point); });
}

bool Lacks(const Punkt& stored, const Punkt& given) {
    return std::ranges::any_of(kParts, [&](const Part& part) { return part.IsIn(given) && !part.IsIn(stored); });
}

bool LiesWhereGiven(const Punkt& given, const Punkt& stored) {
    return std::ranges::all_of(kParts, [&](const Part& p) { return !p.IsIn(given) || p.Agree(given, stored); });
}

Renewal Renew(const Punkt& before, const Punkt& old, const Punkt& now, const Punkt& mean) {
    Renewal renewal{now};
    for (const Part& part : kParts) {
        const bool isOfMean = part.IsIn(before) && part.IsIn(mean);  // others still give it
        if (!part.IsIn(now) && !isOfMean) continue;
        if (isOfMean) {
            renewal.isOwn = true;
            part.Copy(mean, renewal.point);
        } else if (part.IsIn(before) && (part.Agree(before, old) || !part.IsIn(old))) {
            renewal.isOwn = true;
        } else if (part.IsIn(old) && !part.Agree(old, now)) {
            renewal.isChanged = true;
            renewal.isNews |= !part.Agree(before, now);
            renewal.isApart |= !part.Agree(old, now, kApart);
            renewal.point.*part.first = renewal.point.*part.second = 0;
        }
    }
    return renewal;
}

Punkt MeanAnew(const Punkt& stored, const Punkt& before, const Punkt& now, const std::vector<Punkt>& others) {
    const size_t mayCheck = std::min<size_t>(others.size(), 5);  // each more doubles the ways to try
    Punkt anew = now;
    for (const Part& part : kParts) {
        part.Copy({}, anew);
        if (!part.IsIn(before) && !part.IsIn(now)) continue;
        for (unsigned checks = 0; checks < 1u << mayCheck; ++checks) {
            std::vector<Punkt> feeding{before};
            for (size_t i = 0; i < others.size(); ++i)
                if (i >= mayCheck || !(checks >> i & 1)) feeding.push_back(others[i]);
            const bool isMean = part.Agree(part.MeanOf(feeding), stored);
            feeding[0] = isMean ? now : Punkt();
            const Punkt mean = part.MeanOf(feeding);
            if (isMean) part.Copy(mean, anew);
            if (isMean || part.Agree(mean, stored)) break;  // or the row has only checked it
        }
    }
    return anew;
}

}  // namespace fieldor
