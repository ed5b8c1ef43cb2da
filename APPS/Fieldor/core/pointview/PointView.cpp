#include "APPS/Fieldor/core/pointview/PointView.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <unordered_map>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/services/Counted.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "PLATFORM/system/Progress.h"

namespace fieldor {

Punkt CurrentPoint(platform::Table& points) {
    const auto number = [&](QStringView field) { return points[field].Number().value_or(0); };
    return {.Nr = points[u"Nr"].Text(),
            .X = number(u"X"),
            .Y = number(u"Y"),
            .H = number(u"H"),
            .kod = points[u"Code"].Text(),
            .typ = int(points[u"Type"].Integer())};
}

void ForgetErrors(platform::Table& points, const Punkt& before,
                  const std::function<bool(const QString& error)>& isNew) {
    const Punkt now = CurrentPoint(points);
    const std::pair<size_t, QString> errors[] = {{kPartXY, QStringLiteral("MP")}, {kPartH, QStringLiteral("MH")}};
    for (const auto& [part, error] : errors)
        if (!kPointParts[part].Agree(before, now, 0.001) && !isNew(error)) points[error].Clear();
}

std::vector<ViewPoint> ViewPoints(platform::Table& points) {
    points.PostIfModified();
    std::vector<ViewPoint> view(points.Count());
    platform::Statement& row = points.Data().Sql("select Nr, X, Y, H, Code, Type from POINTS where rowid = ?1");
    platform::Progress progress(QStringLiteral("Odczyt punktów"), std::ssize(view));
    for (int i = 0; i < int(view.size()); ++i) {
        progress.Step();
        ViewPoint& point = view[i];
        point.id = points.IdAt(i);
        if (!row.Bind(1, point.id).Step()) continue;
        point.Nr = row.Text(0);
        point.X = row.Number(1);
        point.Y = row.Number(2);
        point.H = row.Number(3);
        point.kod = row.Text(4);
        point.typ = int(row.Integer(5));
        row.Reset();
    }
    return view;
}

// The keys are taken first: a grid that is painted on the way drops the rows that no longer pass the filter.
void WalkView(platform::Table& points, const QString& title, const std::function<void()>& work) {
    const platform::ControlsDisabled still(points);
    const platform::KeptRow row(points);
    points.First();
    std::vector<std::int64_t> ids(points.Count());
    for (int i = 0; i < int(ids.size()); ++i) ids[i] = points.IdAt(i);
    platform::Progress progress(title, std::ssize(ids));
    try {
        for (const std::int64_t id : ids) {
            progress.Step();
            if (points.Id() == id || points.GoTo(id)) work();
            points.Next();
        }
    } catch (...) {
        points.Cancel();  // or going back would store half of a change
        throw;
    }
}

// --- statistics

namespace {

struct Spread {
    double min, max, mean, deviation;
};

std::optional<Spread> SpreadOf(std::span<const ViewPoint> points, double Punkt::*value) {
    if (points.empty()) return {};
    const auto of = [value](const ViewPoint& p) { return p.*value; };
    const auto [least, most] = std::ranges::minmax(points, {}, of);
    const double n = double(points.size());
    const auto sum = [&](const auto& term) {
        return std::transform_reduce(points.begin(), points.end(), 0.0, std::plus(), term);
    };
    const double mean = sum(of) / n;
    const double squares = sum([&](const ViewPoint& p) { return (mean - of(p)) * (mean - of(p)); });
    return Spread{of(least), of(most), mean, n > 1 ? std::sqrt(squares / (n - 1)) : 0};
}

}  // namespace

QStringList PointStatistics(const TSetup& setup, std::span<const ViewPoint> points, const Formats& format) {
    QStringList lines{QStringLiteral("Widać ") + Counted(qint64(points.size()), kPoints)};
    if (points.empty()) return lines;
    std::vector<ViewPoint> placed, levelled;
    for (const ViewPoint& point : points) {
        if (IsPlaced(setup, point)) placed.push_back(point);
        if (point.HasHeight()) levelled.push_back(point);
    }
    const auto x = SpreadOf(placed, &Punkt::X), y = SpreadOf(placed, &Punkt::Y), h = SpreadOf(levelled, &Punkt::H);
    const auto xy = [&](const auto& spread, double Spread::*of) {
        return spread ? format.FloatToStrXY(*spread.*of) : QString();
    };
    const auto height = [&](double Spread::*of) { return h ? format.FloatToStrH(*h.*of) : QString(); };
    const auto all = [&](const QString& title, double Spread::*of) {
        return title + QStringLiteral(":  X = %1 Y = %2 H = %3").arg(xy(x, of), xy(y, of), height(of));
    };
    lines << QStringLiteral("Min X = %1  Max X = %2").arg(xy(x, &Spread::min), xy(x, &Spread::max))
          << QStringLiteral("Min Y = %1  Max Y = %2").arg(xy(y, &Spread::min), xy(y, &Spread::max))
          << QStringLiteral("Min H = %1  Max H = %2").arg(height(&Spread::min), height(&Spread::max))
          << all(QStringLiteral("Wartości średnie"), &Spread::mean);
    if (points.size() > 1) lines << all(QStringLiteral("Odchylenia standardowe"), &Spread::deviation);
    return lines;
}

// --- close points

namespace {

constexpr double kBinary = 1e-9;  // 100.01 - 100 is a little more than 0.01

// `candidates(i, see)` calls see(j) for all that are close to i, in any order.
using See = std::function<void(int)>;
QStringList ListPairs(std::span<const ViewPoint> points, size_t most,
                      const std::function<void(int, const See&)>& candidates) {
    QStringList lines;
    std::vector<int> close;
    size_t pairs = 0;
    platform::Progress progress(QStringLiteral("Szukanie punktów bliskich"), std::ssize(points));
    for (int i = 0; i < int(points.size()); ++i) {
        progress.Step();
        close.clear();
        candidates(i, [&](int j) {
            if (j > i) close.push_back(j);
        });
        if (close.empty()) continue;
        std::ranges::sort(close);
        lines << (QStringLiteral("Punkty bliskie do: ") + points[i].Nr).left(39);
        for (int j : close) {
            if (pairs++ == most) return lines << QStringLiteral("... i dalsze: pokazano pierwsze %1 par").arg(most);
            lines << points[j].Nr;
        }
    }
    return lines;
}

}  // namespace

// A grid of cells as wide as the radius: what is close lies in the same cell or beside it.
QStringList ClosePoints(const TSetup& setup, std::span<const ViewPoint> points, double radius, size_t most) {
    const double width = std::max(radius, 0.001) + kBinary;
    const auto cell = [&](double v) { return std::int64_t(std::floor(v / width)); };
    const auto key = [](std::int64_t row, std::int64_t column) { return row * 0x9E3779B97F4A7C15 + column; };
    std::unordered_multimap<std::uint64_t, int> cells;
    cells.reserve(points.size());
    for (int i = 0; i < int(points.size()); ++i)
        if (IsPlaced(setup, points[i])) cells.emplace(key(cell(points[i].X), cell(points[i].Y)), i);
    return ListPairs(points, most, [&](int i, const See& see) {
        const ViewPoint& p = points[i];
        if (!IsPlaced(setup, p)) return;
        for (int row : {-1, 0, 1})
            for (int column : {-1, 0, 1}) {
                const auto [first, last] = cells.equal_range(key(cell(p.X) + row, cell(p.Y) + column));
                for (auto at = first; at != last; ++at)
                    if (DistPkt(p, points[at->second]) <= radius + kBinary) see(at->second);
            }
    });
}

QStringList CloseHeights(std::span<const ViewPoint> points, double tolerance, size_t most) {
    std::vector<int> byHeight;
    for (int i = 0; i < int(points.size()); ++i)
        if (points[i].HasHeight()) byHeight.push_back(i);
    const auto height = [&](int i) { return points[i].H; };
    std::ranges::sort(byHeight, {}, height);
    return ListPairs(points, most, [&](int i, const See& see) {
        if (!points[i].HasHeight()) return;
        const double from = points[i].H - tolerance - kBinary, to = points[i].H + tolerance + kBinary;
        for (auto at = std::ranges::lower_bound(byHeight, from, {}, height); at != byHeight.end() && height(*at) <= to;
             ++at)
            see(*at);
    });
}

}  // namespace fieldor
