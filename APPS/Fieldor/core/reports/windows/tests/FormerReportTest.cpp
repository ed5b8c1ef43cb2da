/*
 * Checks when a report counts as differing from an earlier printed one. Both texts go through the
 * same writer, so a case differs from the first only in its lines.
 */
#include <gtest/gtest.h>

#include "APPS/Fieldor/core/reports/windows/FormerReport.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

namespace {

// Writes a whole report, with a title line before the given lines, which are separated by line
// breaks.
ReportText Printed(const QString& lines) {
    TSetup setup;
    setup.RTFOutput = true;
    const Formats formats(setup);
    ReportWriter report(setup, formats);
    report.ReportBegin();
    report.ReportLine(u"Wykaz"_s);
    for (const QString& line : lines.split(u'\n')) report.ReportLine(line);
    report.ReportEnd();
    return report.Text();
}

}  // namespace

TEST(FormerReport, HasOtherDataButNotOnlyOtherColumnsOrDigits) {
    // The value 5.25 is the one to watch: 5.2461 rounds to it and is no change, while 5.2641
    // rounds to 5.26 and is one.
    const QString printed = u"Na: 7\n|Nr 1|X 1 |\n|1   |5.25 |"_s;
    const struct {
        const char* name;
        QString now;
        bool isFormer;
    } cases[] = {
        {"nothing", printed, false},
        {"another value", u"Na: 7\n|Nr 1|X 1 |\n|1   |5.26 |"_s, true},
        {"another row", printed + u"\n|2   |6.00 |"_s, true},
        {"another line", u"Na: 8\n|Nr 1|X 1 |\n|1   |5.25 |"_s, true},
        {"a column more", u"Wys: 1.5\nNa: 7\n|Nr 1|V    |X 1 |\n|1   |99.1 |5.25 |"_s, false},
        {"a column more and another value", u"Na: 7\n|Nr 1|V    |X 1 |\n|1   |99.1 |5.35 |"_s, true},
        {"more digits", u"Na: 7\n|Nr 1|X 1 |\n|1   |5.2461|"_s, false},
        {"more digits of another value", u"Na: 7\n|Nr 1|X 1 |\n|1   |5.2641|"_s, true},
    };
    for (const auto& c : cases) EXPECT_EQ(IsFormerOf(Printed(c.now), Printed(printed).body), c.isFormer) << c.name;
}
