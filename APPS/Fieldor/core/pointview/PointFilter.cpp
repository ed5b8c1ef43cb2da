#include "APPS/Fieldor/core/pointview/PointFilter.h"

#include <algorithm>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"

namespace fieldor {
namespace {

using Test = std::function<bool()>;
using platform::Field;

Test TestNumbers(const PointFilter::Numbers& wanted, const Field& nr) {
    return [ranges = PktRanges(wanted.ranges), pattern = wanted.pattern, either = wanted.either, &nr] {
        const QString text = nr.Text();
        const bool inRanges = ranges.Contains(text);
        return inRanges == either ? inRanges : MatchPattern(text, pattern);
    };
}

Test TestCodes(const QString& codes, const Field& code) {
    const bool none = !codes.isEmpty() && codes.trimmed().isEmpty();
    return [none, codes, listed = PktRanges(codes), &code] {
        const QString text = code.Text();
        return (none && text.trimmed().isEmpty()) || listed.Contains(text) || MatchPattern(text, codes);
    };
}

}  // namespace

std::function<bool()> PointFilter::On(platform::Table& points, const TSetup& setup) const {
    const Field &nr = points[u"Nr"], &x = points[u"X"], &y = points[u"Y"], &code = points[u"Code"],
                &type = points[u"Type"];
    std::vector<Test> tests;
    if (numbers) tests.push_back(TestNumbers(*numbers, nr));
    if (codes) tests.push_back(TestCodes(*codes, code));
    if (types)
        tests.push_back(
            [listed = PktRanges(*types), &type] { return listed.Contains(QString::number(type.Integer())); });
    if (closeTo)
        tests.push_back([near = *closeTo, &x, &y] {
            return DistXY(near.x, near.y, x.Number().value_or(0), y.Number().value_or(0)) <= near.r;
        });
    if (field) tests.push_back(field->FieldMatch(points));
    if (screening)
        tests.push_back([screening = *screening, &setup, &nr, &x, &y, &code] {
            return screening.przesiane(
                setup, {.Nr = nr.Text(), .X = x.Number().value_or(0), .Y = y.Number().value_or(0), .kod = code.Text()});
        });
    if (!list.isEmpty()) tests.push_back([listed = PktRanges(list), &nr] { return listed.Contains(nr.Text()); });
    if (tests.empty()) return {};
    return [tests = std::move(tests)] { return std::ranges::all_of(tests, [](const Test& test) { return test(); }); };
}

}  // namespace fieldor
