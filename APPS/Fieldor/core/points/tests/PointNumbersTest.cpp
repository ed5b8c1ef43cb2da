#include "APPS/Fieldor/core/points/PointNumbers.h"

#include <gtest/gtest.h>

using namespace fieldor;

TEST(PointNumbers, OrderKeyIsTheLeadingNumber) {
    const struct {
        const QString nr;
        std::int64_t key;
    } cases[] = {{"0012", 12},
                 {"A1", 0},
                 {"12a", 12},
                 {"", 0},
                 {"2147483647", 2147483647},
                 {"2147483648", 214748364},
                 {"12345678901", 1234567890},
                 {"98765432101", 987654321}};
    for (const auto& c : cases) EXPECT_EQ(PktNrNum(c.nr), c.key) << c.nr.toStdString();
    EXPECT_EQ(ComparePktNr(u"9", u"10"), -1);
    EXPECT_EQ(ComparePktNr(u"12b", u"12a"), 1);
    EXPECT_EQ(ComparePktNr(u"12a", u"12a"), 0);
}

TEST(PointNumbers, ItemsAreTakenApart) {
    const struct {
        const QString item, nr, kod, type;
    } cases[] = {{" 12 ,K", "12", "K", ""},
                 {"12", "12", "", ""},
                 {"12,,3", "12", "", "3"},
                 {"  1234567890 1234567890 99,abcdefghijklmnop,1", "1234567890123456789099", "abcdefghijkl", "1"}};
    for (const auto& c : cases) {
        EXPECT_EQ(PktNrOf(c.item), c.nr);
        EXPECT_EQ(PktKodOf(c.item), c.kod);
        EXPECT_EQ(PktTypeOf(c.item), c.type);
    }
}

TEST(PointNumbers, NextAndPrevious) {
    const struct {
        const QString nr, next, previous;
    } cases[] = {{"A007", "A008", "A006"},
                 {"12a", "13a", "11a"},
                 {"p9", "p10", "p8"},
                 {"b", "c", "a"},
                 {"a", "b", "a"},
                 {"A009", "A0010", "A008"},
                 {"12,K7", "12,K7", "12,K7"},
                 {"A00", "A01", "A0-1"},
                 {"99999999999", "100000000000", "99999999998"},
                 {"2147483647", "2147483648", "2147483646"},
                 {"", "", ""}};
    for (const auto& c : cases) {
        EXPECT_EQ(StepPktNr(c.nr, Step::Forward), c.next);
        EXPECT_EQ(StepPktNr(c.nr, Step::Back), c.previous);
    }
}

TEST(PointNumbers, Ranges) {
    const struct {
        const QString nr, ranges;
        bool inside;
    } cases[] = {{"15", "1 10,15", true},
                 {"11", "1 10,15", false},
                 {"10", "1 10,15", true},
                 {"10a", "1 10,15", false},
                 {"7", "", true},
                 {"15", "1 10, 15 ,20", true},
                 {"5", "1  10", true},
                 {"A5", "1 10,A1 A9", true},
                 {"9", "5 9 12", true},
                 {"7", "5 9 12", false},
                 {"7", "5 - 9", true},
                 {"h3", "h1 h26", true},
                 {"h100", "h1 h26", false},
                 {"1/9", "1/2 1/10", true},
                 {"h3", "h12 h15", false},
                 {"6.3", "5.1 6.20", true},
                 {"5.10", "5.2 6.20", true},
                 {"001", "1 120", true},
                 {"A5", "0 100", false}};
    for (const auto& c : cases) EXPECT_EQ(PktNrInRanges(c.nr, c.ranges), c.inside) << c.nr.toStdString();
}

TEST(PointNumbers, Patterns) {
    const struct {
        const QString text, pattern;
        bool fits;
    } cases[] = {{"1203", "12*", true}, {"12", "12*", true},  {"1203", "12?", false},  {"a1b1c", "a*1c", true},
                 {"x", "", true},       {"", "*", true},      {"", "?", false},        {"Ab", "ab", false},
                 {"ab", "a*b*", true},  {"aab", "*ab", true}, {"abcabd", "*a?d", true}};
    for (const auto& c : cases) EXPECT_EQ(MatchPattern(c.text, c.pattern), c.fits) << c.pattern.toStdString();
}

TEST(PointNumbers, ANumberMadeAnewFitsTheField) {
    EXPECT_EQ(NumberedAnew("12", 1), "12^1");
    EXPECT_EQ(NumberedAnew("12345678901234567890", 7), "123456789012345678^7");
}
