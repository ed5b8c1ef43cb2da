/*
 * Puts unusual input into levelling and traverse windows: a line without end numbers, a new
 * traverse after a misclosure, and numbers typed in the wrong form. Points A and B are shared,
 * while the tests open their own windows and read the outcome from messages, the database, the
 * report or the field itself.
 */
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/DataError.h"

using namespace fieldor;
using platform::Prompts;

struct UnusualBooks : TaskFixture {
    UnusualBooks() { AddPoints({{"A", 100, 100, 10}, {"B", 300, 100, 11}}); }
};

TEST_F(UnusualBooks, ALineWithoutNumbersReadInItsSecondSeriesIsExportedWhole) {
    TaskWindow& line = Open("TFNiwelPrec");
    FillHeader(driver, "N1=A");
    line.Ms[u"TYP1"].Set(4);
    driver.Press("Wyrownania1");
    EXPECT_EQ(driver.Told(), QStringList("Za mało danych"));
    // 600 from this row (1600 - 1000) and 400 from the next (1400 - 1000) make the 1000 expected
    // of the export.
    driver.FillRow("Grid", -1, {{"F3", "1600"}, {"F5", "1000"}});
    driver.FillRow("Grid", -1, {{"F1", "1400"}, {"F2", "1000"}});
    driver.Reply("całe przęsło", Prompts::Answer::Yes);
    driver.Press("Wyrownania1");
    EXPECT_EQ(driver.Told(), QStringList("Pusty numer punktu"));
    FillHeader(driver, "N2=B");
    driver.Reply("całe przęsło", Prompts::Answer::No);
    driver.Press("Wyrownania1");
    EXPECT_EQ(Count("select round(1000 * F3) from DETAIL where Nr = 'A' and Nr1 = 'B'"), 1000);
}

TEST_F(UnusualBooks, ACompassTraverseReportsOnlyItsOwnMisclosure) {
    TaskWindow& traverse = Open("TFBusol");
    driver.Fill("N1", "A");
    traverse.Ms[u"Typ2"].Set(1);
    // B lies 200 m from A along X, so a leg of 200.5 misses it by 0.5 m.
    driver.FillRow("Grid", -1, {{"Nr", "B"}, {"F1", "0"}, {"F2", "200.5"}});
    driver.Reply("rozrzucić", Prompts::Answer::No);
    driver.Press("SBCalc");
    driver.Press("SBNowy");
    driver.Fill("N1", "B");
    // Nothing has been computed since SBNowy, so a misclosure printed here could only be left over
    // from the traverse before.
    driver.Press("SBPrint");
    EXPECT_FALSE(ReportText().join(' ').contains("fl="));
}

TEST_F(UnusualBooks, ANumberInAnotherUnitOrWithoutItsCommaIsRefused) {
    // Each entry is typed into each of the case's columns. The text counts, not just the value:
    // TFNiwelTech takes 2 but refuses 2,000.
    const struct {
        const char* window;
        std::vector<const char*> columns, taken, refused;
    } cases[] = {
        {"TFNiwelTech", {"F1", "F2", "F3"}, {"1711", "1711,5", "8,5", "0,0", "2", "-9"}, {"1,711", "2,000", "-0.5"}},
        {"TFNiwelPrec", {"F1", "F2", "F3", "F5", "F6", "X"}, {"171123", "171123.5", "7"}, {"1,711", "2.0"}},
        {"TFNiwelRozpr", {"F2", "F3", "F4"}, {"1711", "8"}, {"1,711", "2,000"}},
        {"TFNiwelKod", {"F1"}, {"1711", "8"}, {"1,711", "2,000"}},
        {"TFNiwelTryg", {"F1"}, {"399,9999", "401"}, {"985432"}},
        {"TFNiwelTryg", {"F3", "F5"}, {"1,6", "-25"}, {"160", "1600"}},
        {"TFBusol", {"NR1", "NR2"}, {"1.6"}, {"160"}},
    };
    for (const auto& c : cases) {
        platform::Table& rows = Open(c.window).Dt;
        rows.Append();
        for (const char* column : c.columns) {
            SCOPED_TRACE(std::string(c.window) + ' ' + column);
            platform::Field& field = rows[QString::fromLatin1(column)];
            for (const char* typed : c.taken) field.TakeTyped(QString::fromLatin1(typed));
            for (const char* typed : c.refused)
                EXPECT_THROW(field.TakeTyped(QString::fromLatin1(typed)), platform::DataError) << typed;
            // A refused entry must leave the last accepted one in place, which for TFNiwelTech is
            // -9.
            EXPECT_EQ(field.Number(), QString(c.taken.back()).replace(',', '.').toDouble());
        }
    }
}
