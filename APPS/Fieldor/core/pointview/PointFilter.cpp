#include "APPS/Fieldor/core/pointview/PointFilter.h"

#include <algorithm>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/pointview/PointView.h"
#include "APPS/Fieldor/core/pointview/Renumbering.h"
#include "PLATFORM/data/FieldFilter.h"

namespace fieldor {
namespace {

using Test = std::function<bool()>;
using platform::Field;

Test TestNumbers(const PointFilter::Numbers& wanted, const Field& nr) {
    const auto isPoint = [&](const QString& number) { return HasPoint(nr.Owner().Data(), number); };
    return [ranges = PktRanges(wanted.ranges, isPoint), pattern = wanted.pattern, either = wanted.either, &nr] {
        const QString text = nr.Text();
        const bool inRanges = ranges.Contains(text);
        return inRanges == either ? inRanges : MatchPattern(text, pattern);
    };
}

// "dąb 20" is a range only where no point has that code.
Test TestCodes(platform::Database& job, const QString& codes, const Field& code) {
    const bool none = !codes.isEmpty() && codes.trimmed().isEmpty();
    QStringList whole, others;
    for (const QString& item : codes.split(u',')) {
        platform::Statement& find = job.Sql("select 1 from POINTS where Code = ?1");
        (find.Bind(1, QStringView(item)).Step() ? whole : others) << item;
        find.Reset();
    }
    return [none, codes, whole, listed = PktRanges(others.join(u',') + u','), &code] {
        const QString text = code.Text();
        return (none && text.trimmed().isEmpty()) || whole.contains(text) || listed.Contains(text) ||
               MatchPattern(text, codes);
    };
}

}  // namespace

void PointFilter::SetOn(platform::Table& points, const TSetup& setup) const {
    const Field &nr = points[u"Nr"], &x = points[u"X"], &y = points[u"Y"], &h = points[u"H"], &code = points[u"Code"],
                &type = points[u"Type"];
    std::vector<Test> tests;
    QStringList reads;
    const auto add = [&](const std::vector<const Field*>& fields, Test test) {
        for (const Field* read : fields) reads << read->Name();
        tests.push_back(std::move(test));
    };
    if (numbers && !(numbers->ranges + numbers->pattern).isEmpty()) add({&nr}, TestNumbers(*numbers, nr));
    if (codes && !codes->isEmpty()) add({&code}, TestCodes(points.Data(), *codes, code));
    if (types && !types->isEmpty())
        add({&type}, [listed = PktRanges(*types), &type] { return listed.Contains(QString::number(type.Integer())); });
    if (closeTo)
        add({&x, &y, &h, &type}, [near = *closeTo, &setup, &points] {
            const Punkt point = CurrentPoint(points);
            return IsPlaced(setup, point) && DistXY(near.x, near.y, point.X, point.Y) <= near.r;
        });
    if (field) add({&points[field->field]}, field->FieldMatch(points));
    if (screening)
        add({&nr, &x, &y, &h, &code, &type},
            [screening = *screening, &setup, &points] { return screening.przesiane(setup, CurrentPoint(points)); });
    if (!list.isEmpty()) add({&nr}, [listed = PktRanges(list), &nr] { return listed.Contains(nr.Text()); });
    if (tests.empty()) return points.SetFilter({});
    points.SetFilter(platform::FieldFilter{reads, [tests = std::move(tests)] {
                                               return std::ranges::all_of(tests,
                                                                          [](const Test& test) { return test(); });
                                           }});
}

}  // namespace fieldor
