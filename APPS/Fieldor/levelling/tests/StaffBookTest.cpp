#include "APPS/Fieldor/levelling/StaffBook.h"

#include <gtest/gtest.h>

#include <random>

using namespace fieldor;

namespace {

// "b1500 s1600:x f1200:P b1400": a word for a row; "f1200b1400:P" is a turning point in one row.
std::vector<StaffRow> Book(const QString& text) {
    std::vector<StaffRow> rows;
    for (const QString& word : text.split(u' ', Qt::SkipEmptyParts)) {
        StaffRow row{.nr = word.section(u':', 1)};
        for (QString readings = word.section(u':', 0, 0); !readings.isEmpty();) {
            auto& reading = readings[0] == u'b' ? row.back : readings[0] == u's' ? row.side : row.ahead;
            readings.remove(0, 1);
            qsizetype digits = 0;
            while (digits < readings.size() && readings[digits].isDigit()) ++digits;
            reading = readings.left(digits).toDouble();
            readings.remove(0, digits);
        }
        rows.push_back(row);
    }
    return rows;
}

// "x=100.100 P=100.300", or where it fails.
std::string Heights(const std::vector<StaffRow>& rows, double start = 100) {
    const auto sights = SightsOf(rows);
    if (!sights) return "row " + std::to_string(sights.error().row);
    const auto heights = LineHeights(start, *sights);
    QStringList texts;
    for (size_t i = 0; i < rows.size(); ++i)
        if (heights[i]) texts << rows[i].nr + u'=' + QString::number(*heights[i], 'f', 3);
    return texts.join(u' ').toStdString();
}

}  // namespace

TEST(StaffBook, HeightsComeFromTheBackSightOfTheirStation) {
    const struct {
        const char *name, *rows, *heights;
    } cases[] = {
        {"one station", "b1500 f1200:P", "P=100.300"},
        {"a point beside the line", "b1500 s1600:x f1200:P", "x=99.900 P=100.300"},
        {"written down after the forward sight", "b1500 f1200:P s1600:x b1000 f1100:Q", "P=100.300 x=99.900 Q=100.200"},
        {"turning points in one row", "b1500 f1200b1000:P s900:x f1100:Q", "P=100.300 x=100.400 Q=100.200"},
        {"the instrument was moved before the forward sight", "b1500 s1600:x b1400 f1200:P", "x=99.900 P=100.200"},
        {"an empty row", "b1500 :9 f1200:P", "P=100.300"},
        {"a reading of 0", "b0 f100:P", "P=99.900"},
        {"no back sight at the start", "f1200:P", "row 0"},
        {"none at a turning point", "b1500 f1200:P f1100:Q", "row 2"},
        {"no forward sight within the line", "b1500 f1200:P b1000 :Q b1400 f1100:R", "row 2"},
        {"none after a turning point in one row", "b1500 f1200b1000:P b1400 s1100:x", "row 1"},
        {"none yet at the end", "b1500 f1200:P b1000", "P=100.300"},
        {"a station in one row", "b1500f1200:P b1000f1100:Q", "row 1"},
    };
    for (const auto& c : cases) EXPECT_EQ(Heights(Book(c.rows)), c.heights) << c.name;
}

TEST(StaffBook, AReversedLineGivesTheSameHeights) {
    const struct {
        const char *rows, *reversed;
    } cases[] = {
        {"b1500 f1200:P b1000 f1100:Q", "P=100.300 A=100.000"},
        {"b1500 f1200b1000:P f1100:Q", "P=100.300 A=100.000"},
        {"b1500:1 f1200:P b1000:3 f1100:Q", "P=100.300 A=100.000"},  // numbers that nobody meant
        {"b1500 s1600:x f1200:P s1300:y b1000 f1100:Q", "P=100.300 y=100.200 x=99.900 A=100.000"},
        {"b1500 f1200:P b1000 f1100:Q b1234 s1134:z", "z=100.300 P=100.300 A=100.000"},
    };
    for (const auto& c : cases) EXPECT_EQ(Heights(*Reversed(Book(c.rows), "A"), 100.2), c.reversed) << c.rows;
    EXPECT_EQ(Reversed(Book("b1500 f1200b1000:P f1100:Q"), "A")->size(), 3) << "a turning point stays in one row";
}

TEST(StaffBook, ErrorsGrowFromKnownPoints) {
    const auto errors = [](int count, std::optional<int> stations) {
        std::vector<int> millimetres;
        for (int i = 0; i < count; ++i) millimetres.push_back(int(std::lround(HeightError(i, stations) * 1000)));
        return millimetres;
    };
    EXPECT_EQ(errors(4, {}), std::vector({1, 2, 3, 4}));
    EXPECT_EQ(errors(6, 6), std::vector({1, 2, 3, 2, 1, 0}));
    EXPECT_EQ(errors(6, 5), std::vector({1, 2, 2, 1, 0, 0}));  // the last point lies behind the end
}

TEST(StaffBook, MadeUpReadingsGiveTheirDifference) {
    for (double dH : {1.234, -0.5, 0.0}) {
        const StaffPair pair = ReadingsFor(dH, 700);
        EXPECT_DOUBLE_EQ((pair.back - pair.ahead) / 1000, dH);
        EXPECT_EQ(std::min(pair.back, pair.ahead), 700);
    }
}

// Equal weights: least squares put each point at the mean of what comes from both ends, weighted by the stations to
// them. Steps of a millimetre can't be farther from that than one step.
TEST(LevelLine, ASpreadMisclosureClosesTheLine) {
    std::mt19937 random(12);
    std::uniform_real_distribution<double> any(-0.03, 0.03);
    for (int stations : {1, 2, 5, 37, 700}) {
        LevelSights sights;
        double known = 0;
        for (int i = 0; i < stations; ++i) {
            const double dH = std::round(any(random) * 1e5) / 1000;
            known += dH;
            sights.push_back(LevelSight{i, true, dH});
            sights.push_back(LevelSight{i + 1, false, 0});  // at the turning point itself
        }
        for (double misclosure : {0.0, 0.00014, -0.007, 0.0123, 0.0204}) {
            SCOPED_TRACE(std::to_string(stations) + " " + std::to_string(misclosure));
            const double end = 200 + known + misclosure;
            const auto heights = LineHeights(200, sights, SpreadMisclosure(stations, misclosure, 3));
            EXPECT_NEAR(*heights[2 * stations - 2], end, 1e-9);
            double measured = 200;
            for (int i = 0; i < stations; ++i) {
                measured += sights[2 * i]->dH;
                const double adjusted = measured + misclosure * (i + 1) / stations;
                EXPECT_NEAR(*heights[2 * i], adjusted, 0.0021);
                EXPECT_EQ(heights[2 * i], heights[2 * i + 1]);
            }
        }
    }
}
