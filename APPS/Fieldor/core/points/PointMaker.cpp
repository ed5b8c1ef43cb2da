#include "APPS/Fieldor/core/points/PointMaker.h"

#include <QDateTime>
#include <algorithm>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Points.h"

namespace fieldor {
namespace {

// In State, each point of a row is a list: X, Y, H, the number in the row, the one that it lies under, its code, and
// its layers. One that a task has transformed without a row has its former X, Y and H in their place, whether that was
// in another job, from which the task was copied, the code, and whether the task has moved it in its place before, from
// elsewhere. Queries know these places, too.
enum Place {
    kX,
    kY,
    kH,
    kOwnNr,
    kStoredAs,
    kCode,
    kLayers,
    kBefore = kCode,
    kMovedElsewhere = kBefore + 3,
    kMovedCode,
    kMovedAnew
};
bool HasRow(const QVariantList& made) { return made.size() <= kLayers + 1; }
enum { kCorrected = 1, kTypedBack };    // moved anew; the last one with the digits that the user was shown
enum { kNews = 1, kCleared, kOfCopy };  // behind the layers; the last one goes with X, Y and H in the other job

constexpr double kOnePoint = 1;  // metres: an adjustment moves it less

Punkt PointIn(const QVariantList& made) {
    return {{}, made.value(kX).toDouble(), made.value(kY).toDouble(), made.value(kH).toDouble()};
}

Share ShareIn(const QVariantList& made) {
    Share share{PointIn(made)};
    share.Nr = made.value(kStoredAs).toString();
    if (!HasRow(made)) return share;
    share.kod = made.value(kCode).toString();
    const QVariantList layers = made.value(kLayers).toList();
    share.layers = {layers.value(0).toLongLong(), layers.value(1).toLongLong()};
    share.isNews = layers.value(2).toInt() == kNews;
    share.isCleared = layers.value(2).toInt() == kCleared;
    share.isCopied = layers.value(2).toInt() == kOfCopy;
    return share;
}

Punkt LayElsewhereIn(const QVariantList& made) { return PointIn(made.value(kLayers).toList().mid(3)); }

}  // namespace

std::int64_t NewLayer() {
    static std::int64_t last = 0;
    return last = std::max<std::int64_t>(last + 1, QDateTime::currentMSecsSinceEpoch());
}

platform::Table& PointMaker::Task() const {
    platform::Table* task = row->Master();
    return task ? *task : *row;
}

QString PointMaker::Kind() const {
    const platform::Field* type = Task().Find(u"Type");
    return type ? type->Text() : QString();
}

bool PointMaker::IsSight() const { return QStringList({"STN", "TAH"}).contains(Kind()); }
bool PointMaker::IsTransformation() const { return QStringList({"TRF", "TRU"}).contains(Kind()); }

QVariantList PointMaker::Last() const { return StateOf(*row, kMadePoints).toMap().value(result).toList(); }

QString PointMaker::NumberOf(const QString& own) const {
    const QVariantList last = Last();
    return naming == KeepsNumber && last.value(kOwnNr) == own ? last.value(kStoredAs).toString() : own;
}

Share PointMaker::Given(const QString& nr) const {
    const Share last = GivenLast();
    return last.Nr == nr ? last : Share();
}

Share PointMaker::GivenLast() const { return ShareIn(Last()); }

Punkt PointMaker::LayElsewhere() const { return LayElsewhereIn(Last()); }

void PointMaker::Keep(const QString& own, const Punkt& given, const QString& storedAs, const Layers& layers,
                      bool isNews) const {
    QVariantMap points = StateOf(*row, kMadePoints).toMap();
    QVariantList made{given.X, given.Y, given.H, own, storedAs, given.kod};
    if (layers != Layers()) made.push_back(QVariantList{qint64(layers[0]), qint64(layers[1])});
    if (isNews) made.back() = made.back().toList() << kNews;
    points[result] = made;
    SetStateOf(*row, kMadePoints, points);
}

void PointMaker::Forget() const {
    QVariantMap points = StateOf(*row, kMadePoints).toMap();
    points.remove(result);
    SetStateOf(*row, kMadePoints, points);
}

void PointMaker::NoteCleared() const { Note(kCleared); }
void PointMaker::NoteMoved() const { Note(kNews); }

void PointMaker::Note(int what) const {
    QVariantMap points = StateOf(*row, kMadePoints).toMap();
    QVariantList made = points[result].toList();
    if (made.size() <= kLayers) return;
    made[kLayers] = made[kLayers].toList().mid(0, 2) << what;
    points[result] = made;
    SetStateOf(*row, kMadePoints, points);
}

void KeepMovedPoints(platform::Table& task, const std::vector<MovedFrom>& points) {
    QVariantMap made = StateOf(task, kMadePoints).toMap();
    for (const auto& [before, now] : points) {
        const QVariantList last = made.value(now.Nr).toList();
        const bool isAgain = !HasRow(last) && before.Nr == now.Nr && last[kOwnNr] == now.Nr;
        const auto isApart = [&](double within) {
            return isAgain && !kPointParts[kPartXY].Agree(PointIn(last.mid(kBefore)), before, within);
        };
        int anew = isAgain ? last.value(kMovedAnew).toInt() : 0;
        if (isApart(PointPart::kConfirmed))
            anew = kCorrected;
        else if (anew == 0 && isApart(PointPart::kSame))
            anew = kTypedBack;
        made[now.Nr] =
            QVariantList{now.X, now.Y, now.H, before.Nr, now.Nr, before.X, before.Y, before.H, false, now.kod};
        if (anew != 0) made[now.Nr] = made[now.Nr].toList() << anew;
    }
    SetStateOf(task, kMadePoints, made);
}

std::vector<MovedFrom> MovedPointsIn(const QString& state) {
    std::vector<MovedFrom> points;
    for (const QVariant& result : StateIn(state, kMadePoints).toMap()) {
        const QVariantList made = result.toList();
        if (HasRow(made)) continue;
        auto& [before, now] = points.emplace_back(PointIn(made.mid(kBefore)), PointIn(made));
        before.Nr = made[kOwnNr].toString();
        now.Nr = made[kStoredAs].toString();
        now.kod = made.value(kMovedCode).toString();
    }
    return points;
}

bool PointMaker::IsLeftToJob(const QString& nr) const {
    return Last().value(kStoredAs) == nr && KnowsNothing(Given(nr));
}

Punkt WithoutOwnResult(const QString& state, Punkt stored, const Punkt& before, double rounding) {
    const Punkt now = stored;
    for (const QVariant& result : StateIn(state, kMadePoints).toMap()) {
        const QVariantList made = result.toList();
        if (made.value(kStoredAs) != stored.Nr) continue;
        const Punkt given = PointIn(made);
        const Punkt mean{{}, (before.X + given.X) / 2, (before.Y + given.Y) / 2, (before.H + given.H) / 2};
        for (const PointPart& part : kPointParts)
            if (part.IsIn(given) &&
                (part.IsAt(given, now, rounding) || (part.IsIn(before) && part.IsAt(mean, now, rounding))))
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

// A task that has made thousands of points is asked for each of them.
QMap<QString, Share> PointsIn(const QString& state) {
    thread_local QString last;
    thread_local QMap<QString, Share> points;
    if (last == state) return points;
    points.clear();
    for (const auto& [result, made] : StateIn(state, kMadePoints).toMap().asKeyValueRange())
        if (const QVariantList point = made.toList(); !point.value(kMovedElsewhere).toBool())
            points[result] = ShareIn(point);
    last = state;
    return points;
}

QMap<QString, Share> PointsIn(platform::Table& row) {
    const platform::Field* state = row.Find(u"State");
    return PointsIn(state ? state->Text() : QString());
}

QVariantMap MadePoints(const QString& state, const std::function<Punkt(const Share& now)>& given) {
    QVariantMap made;
    const QVariantMap points = StateIn(state, kMadePoints).toMap();
    for (auto result = points.begin(); result != points.end(); ++result) {
        QVariantList last = result->toList();
        const Punkt point = given(ShareIn(last));
        if (KnowsNothing(point)) continue;
        last[kX] = point.X, last[kY] = point.Y, last[kH] = point.H;
        made[result.key()] = last;
    }
    return made;
}

// A copied row lies years below those that it meets in the new job, and a later copy below an earlier one. Rows that
// are copied together keep their order. Those that are copied on go down again.
static qint64 LayerOfCopy(std::int64_t original, std::int64_t copying) {
    constexpr int kTimes = 10;  // until they reach the ground
    return original > 0 ? original - copying / kTimes : original;
}

QVariantMap MadeElsewhere(const QString& state, platform::Database& job, std::int64_t copying) {
    QVariantMap points;
    for (const auto& [result, point] : StateIn(state, kMadePoints).toMap().asKeyValueRange()) {
        QVariantList made = point.toList();
        if (HasRow(made)) {
            const Share there = ShareIn(made);
            Punkt lay = LayElsewhereIn(made);  // of a row that is copied on before it was computed
            lay.Nr = there.Nr;
            if (!there.isCopied && !Points::FindIn(job, lay)) continue;
            made.resize(kLayers);
            made.push_back(QVariantList{LayerOfCopy(there.layers[0], copying), LayerOfCopy(there.layers[1], copying),
                                        kOfCopy, lay.X, lay.Y, lay.H});
        } else {
            made.resize(std::max<qsizetype>(made.size(), kMovedElsewhere + 1));
            made[kMovedElsewhere] = true;
        }
        points[result] = made;
    }
    return points;
}

Punkt FormerlyGiven(const Punkt& now, const Punkt& shows, const Punkt& showed, const Punkt& stored) {
    Punkt given;
    for (const PointPart& part : kPointParts) {
        const bool isShown = part.IsIn(now) && part.Agree(now, shows);
        const Punkt& last = isShown ? showed : now;
        if (!part.Agree(last, stored) && !(isShown && part.Agree(last, now))) continue;
        given.*part.first = last.*part.first;
        given.*part.second = last.*part.second;
    }
    return given;
}

bool MayBeOne(const Punkt& a, const Punkt& b) {
    const auto haveBoth = [&](const PointPart& part) { return part.IsIn(a) && part.IsIn(b); };
    return std::ranges::any_of(kPointParts, haveBoth) && std::ranges::all_of(kPointParts, [&](const PointPart& p) {
               return !haveBoth(p) || p.Agree(a, b, kOnePoint);
           });
}

bool LieApart(const Punkt& a, const Punkt& b) {
    return std::ranges::any_of(
        kPointParts, [&](const PointPart& p) { return p.IsIn(a) && p.IsIn(b) && !p.Agree(a, b, PointPart::kApart); });
}

bool KnowsNothing(const Punkt& point) {
    return std::ranges::none_of(kPointParts, [&](const PointPart& part) { return part.IsIn(point); });
}

bool Lacks(const Punkt& stored, const Punkt& given) {
    return std::ranges::any_of(kPointParts,
                               [&](const PointPart& part) { return part.IsIn(given) && !part.IsIn(stored); });
}

bool LiesWhereGiven(const Punkt& given, const Punkt& stored, double rounding) {
    return std::ranges::all_of(kPointParts,
                               [&](const PointPart& p) { return !p.IsIn(given) || p.IsAt(given, stored, rounding); });
}

}  // namespace fieldor
