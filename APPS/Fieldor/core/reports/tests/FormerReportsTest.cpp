/*
 * Puts three questions to a report filed earlier: does it say the same as one written now, does it
 * show points that have changed or gone, and does it hold readings that were corrected since. A
 * case gives its report as one string, which a real ReportWriter turns into the text blocks to be
 * judged, so the answers also depend on how the writer lays out lines. What is true now comes from
 * a second report or from a lambda. Each case runs as tables and as drawn text and must get the
 * same answer in both.
 */
#include "APPS/Fieldor/core/reports/FormerReports.h"

#include <gtest/gtest.h>

#include "APPS/Fieldor/core/reports/ReportWriter.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

namespace {

struct FormerReports : testing::Test {
    TSetup setup;
    Formats formats{setup};

    // A slash ends a line, so no case can have one inside its text. The blocks are returned as a
    // copy, since the writer that owns them ends here.
    std::vector<platform::TextBlock> Written(const char* lines) {
        ReportWriter report(setup, formats);
        report.ReportBegin();
        for (const QString& line : QString::fromUtf8(lines).split(u'/')) report.ReportLine(line);
        report.ReportEnd();
        return report.Text().body;
    }
};

TEST_F(FormerReports, DifferInWhatTheyShowNotInHowTheyShowIt) {
    const char* now = "Wykaz pól (D1)/Pole: 7.50/|Nr|X|/|1|10.25|/|2|20.00|";
    // An empty answer is distinct from false, so a test for plain falsehood would not do here.
    // Without a line for the unit the area is in square metres: 7.50 equals 0.075 ares, as one are
    // has 100, while 0.085 ares would be 8.50.
    const struct {
        const char *what, *filed;
        std::optional<bool> same;
    } cases[] = {
        {"the same", now, true},
        {"other decimals", "Wykaz pól (D1)/Pole: 7.5/|Nr|X|/|1|10.252|/|2|20.0|", true},
        {"other decimals of a length", "Wykaz pól (D1)/Pole: 7.50/|Nr|X|/|1|10.232|/|2|20.000|", true},
        {"a note of the user's", "Wykaz pól (D1)/Pole: 7.50/Pomiar 3 maja/|Nr|X|/|1|10.25|/|2|20.00|", true},
        {"another value", "Wykaz pól (D1)/Pole: 7.50/|Nr|X|/|1|10.26|/|2|20.00|", false},
        {"another number in the title", "Wykaz pól (D2)/Pole: 7.50/|Nr|X|/|1|10.25|/|2|20.00|", false},
        {"a row less", "Wykaz pól (D1)/Pole: 7.50/|Nr|X|/|1|10.25|", false},
        {"a row more", "Wykaz pól (D1)/Pole: 7.50/|Nr|X|/|1|10.25|/|2|20.00|/|3|30.00|", false},
        {"a column more", "Wykaz pól (D1)/Hi: 1.50/|Nr|V|X|/|1|99.1|10.25|/|2|98.5|20.00|", true},
        {"a column more and another value", "Wykaz pól (D1)/|Nr|V|X|/|1|99.1|10.25|/|2|98.5|20.01|", false},
        {"a height more", "Wykaz pól (D1)/Pole: 7.50/|Nr|X|H|/|1|10.25|3.10|/|2|20.00|3.20|", {}},
        {"another unit", "Wykaz pól (D1)/Jednostka powierzchni: Ary/Pole: 0.075/|Nr|X|/|1|10.25|/|2|20.00|", true},
        {"another area", "Wykaz pól (D1)/Jednostka powierzchni: Ary/Pole: 0.085/|Nr|X|/|1|10.25|/|2|20.00|", false},
        {"another kind", "Wykaz punktów (D1)/|Nr|X|/|1|10.26|/|2|20.00|", {}},
    };
    for (const auto& c : cases)
        for (const bool isDrawn : {false, true}) {
            // The writer holds a reference to the setup, so this has to be set before Written
            // runs. With false the rows stay lines of text with their bars.
            setup.RTFOutput = !isDrawn;
            EXPECT_EQ(SaysTheSame(Written(c.filed), Written(now)), c.same) << c.what << (isDrawn ? ", drawn" : "");
        }
}

// 1 has no height, 2 was measured twice, and 3 is gone.
TEST_F(FormerReports, HavePointsThatLieElsewhereNow) {
    // Plays the points of the job; an empty list means that there is no point of that number. Of
    // the two records of 2 the second counts in a log but not in a list: 20.02 is former under
    // Wykaz and not under Dziennik.
    const auto now = [&](const QString& nr) {
        std::vector<ReportedPoint> known;
        if (nr == u"1") known = {{formats, {.Nr = nr, .X = 10.25, .Y = 5}}};
        if (nr == u"2")
            known = {{formats, {.Nr = nr, .X = 20, .Y = 5, .H = 7, .kod = u"DRZ"_s}},
                     {formats, {.Nr = nr, .X = 20.02, .Y = 5}}};
        if (nr == u"5") known = {{formats, {.Nr = nr, .X = 30, .Y = 5, .H = 7, .kod = u"OGR"_s}}};
        return known;
    };
    // Blank cells count too: a blank height is former for 5, which has one now, but not for 1,
    // which has none. Where a number comes twice, one matching row is enough, hence 99.00 for
    // point 1 passes beside 10.25. Without frames X and Y may come in either order, as 2 5.00
    // 20.00 shows.
    const struct {
        const char *what, *report;
        bool isFormer;
    } cases[] = {
        {"as they lie", "Wykaz/|Nr|X|Y|H|/|1|10.25|5.00| |/|2|20.00|5.00|7.000|", false},
        {"as measured", "Dziennik/Stanowisko: 1/|Nr|X|Y|/|2|20.02|5.00|", false},
        {"not computed yet", "Dziennik/Stanowisko: 1/|Nr|Kierunek|X|Y|/|2|10.25| | |", false},
        {"as measured, in a list", "Wykaz/|Nr|X|Y|/|2|20.02|5.00|", true},
        {"moved", "Wykaz/|Nr|X|Y|/|1|10.20|5.00|", true},
        {"with a height since", "Wykaz/|Nr|X|H|/|5|30.00| |", true},
        {"in two columns", "Wykaz/|Nr|X|Nr|X|/|1|10.25|2|19.00|", true},
        {"deleted", "Wykaz/|Lp.|NR PUNKTU|WSP. X|/|1|3|10.25|", true},
        {"of another system beside it", "Porównanie/|Nr|X|/|1|10.25|/|1|99.00|", false},
        {"numbers of columns", "Wykaz/|punktu|X|/|4|5|/|1|10.25|", false},
        {"the station", "Dziennik/Stanowisko: 1 Hi: 1.5/X = 10.20  Y = 5.00", true},
        {"no points", "Wykaz/|Nr|Kierunek|/|3|10.25|", false},
        {"titles of a chosen format", "Wykaz/|  N  |  X  |  K  |/|2|20.00|DRZ|", false},
        {"titles of a chosen format, moved", "Wykaz/|  N  |  X  |/|1|10.20|", true},
        {"with its code", "Wykaz/|Nr|Kod|X|/|2|DRZ|20.00|", false},
        {"with a former code", "Wykaz/|Nr|Kod|X|/|2|OGR|20.00|", true},
        {"without frames", "Wykaz współrzędnych/  5 30.00 5.00 OGR/Arkusz: 7.125.30/  2 5.00 20.00 DRZ", false},
        {"without frames and codes", "Wykaz współrzędnych/  5 30.00 5.00/  2 5.00 20.00", false},
        {"without frames, with a former code", "Wykaz współrzędnych/5 30.00 5.00 OGR/2 20.00 5.00 OGR", true},
        {"without frames, with errors and dates", "Wykaz współrzędnych/2 20.00 5.00 0.02 30.12.2026", false},
        {"without frames, moved", "Wykaz współrzędnych/1,10.25,5.00, /2,20.00,5.00,8.000 DRZ", true},
        {"without frames, deleted", "Wykaz współrzędnych/1 10.25 5.00/3 10.25 5.00", true},
        {"without frames, with a note", "Wykaz współrzędnych/1 10.25 5.00/Reper 2 7.125 m", false},
        {"without frames, codes first", "Wykaz współrzędnych/DRZ 2 20.00 5.00/1 10.25 5.00", false},
        {"without frames, moved, with semicolons", "Wykaz współrzędnych/1;10.20;5.00", true},
        {"without frames, longer numbers", "Wykaz współrzędnych/11111 10.25 5.00 80 T", false},
    };
    for (const auto& c : cases)
        for (const bool isDrawn : {false, true}) {
            setup.RTFOutput = !isDrawn;
            EXPECT_EQ(HasFormerPoints(Written(c.report), now), c.isFormer) << c.what << (isDrawn ? ", drawn" : "");
        }
}

TEST_F(FormerReports, HaveReadingsThatWereCorrected) {
    // Joins the three parts into one key, so a reading holds only with its own station and target:
    // 2, B and 20.50 make 2B20.50, which was not read.
    const auto wasRead = [](const QString& station, const QString& target, const QString& reading) {
        return (station + target + reading) == u"1A10.25" || (station + target + reading) == u"1B20.50";
    };
    // A blank station means the one above, so B in the first two cases belongs to 1; the station
    // may also stand in a line over the table. The last case has the columns of the third and a
    // reading nobody took, but its title is not that of a log.
    const struct {
        const char *what, *report;
        bool isFormer;
    } cases[] = {
        {"as read", "Dziennik pomiaru/|Nr Stanow.|Nr Punktu|Koło I|Kąt|/|1|A|10.25| |/| |B|20.50|10.25|", false},
        {"corrected", "Dziennik pomiaru/|Nr Stanow.|Nr Punktu|Koło I|Kąt|/|1|A|10.25| |/| |B|20.60|10.35|", true},
        {"of another station", "Dziennik pomiarów/|Stanowisko|Pikieta|Hz|/|1|A|10.25|/|2|B|20.50|", true},
        {"below its station", "Dziennik/Stanowisko: 1/|Nr Punktu|Kierunek|/|A|10.25|/|B|20.60|", true},
        {"no readings", "Wykaz/|Stanowisko|Pikieta|Hz|/|1|A|10.35|", false},
    };
    for (const auto& c : cases)
        for (const bool isDrawn : {false, true}) {
            setup.RTFOutput = !isDrawn;
            EXPECT_EQ(HasFormerReadings(Written(c.report), wasRead), c.isFormer)
                << c.what << (isDrawn ? ", drawn" : "");
        }
}

}  // namespace
