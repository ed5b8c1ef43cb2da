#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>
#include <random>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/pointview/PointEdits.h"
#include "APPS/Fieldor/core/pointview/PointExport.h"
#include "APPS/Fieldor/core/pointview/PointFilter.h"
#include "APPS/Fieldor/core/pointview/PointReports.h"
#include "APPS/Fieldor/core/pointview/Renumbering.h"
#include "APPS/Fieldor/core/reports/testing/ReportLines.h"
#include "PLATFORM/testing/Print.h"

using namespace fieldor;

namespace {

struct PointViews : testing::Test {
    QTemporaryDir dir;
    TSetup setup;
    Formats format{setup};
    Job job{(CreateJobTables(dir.path()), dir.path())};
    Points points{job, setup};
    platform::Database& db = job.Database();
    platform::Table& table = job.TablePkt;

    PointViews() {
        setup.DecimalSeparator = u'.';
        setup.ndig = setup.ndigh = 2;
    }
    void Add(std::initializer_list<Punkt> added) {
        for (const Punkt& point : added) points.SavePkt(point);
    }
    QString Numbers() {
        QStringList numbers;
        for (const ViewPoint& point : ViewPoints(table)) numbers << point.Nr;
        return numbers.join(u' ');
    }
    // "1>2 2>3"
    Renumbering Plan(const QString& changes) {
        std::vector<NewNumber> wanted;
        for (const QString& change : changes.split(u' ')) {
            const QString from = change.section(u'>', 0, 0);
            table.FindKey({{u"Nr", from}});
            wanted.push_back({table.Id(), from, change.section(u'>', 1)});
        }
        return PlanRenumbering({db, db}, wanted);
    }
};

}  // namespace

TEST_F(PointViews, EveryFilterLetsItsPointsThrough) {
    Add({{"1", 0, 1, 1, "BUO", 1},
         {"3a", 3, 0, 2, "BUN", -1},
         {"5", 0, 5, 3},
         {"12", 12, 0, 0, "KTX", 2},
         {"A", 40, 0, 9}});
    using F = PointFilter;
    const struct {
        const char* name;
        F filter;
        QString shown;
    } cases[] = {
        {"none", {}, "A 1 3a 5 12"},
        {"ranges", {.numbers = F::Numbers{"1 5, 20 28"}}, "1 3a 5"},
        {"a pattern", {.numbers = F::Numbers{"", "*a"}}, "3a"},
        {"both", {.numbers = F::Numbers{"1 5", "1*"}}, "1"},
        {"either", {.numbers = F::Numbers{"1 3", "1*", true}}, "1 12"},
        {"either, one empty", {.numbers = F::Numbers{"", "1*", true}}, "A 1 3a 5 12"},
        {"codes", {.codes = "BUO,KTX"}, "1 12"},
        {"a pattern of codes", {.codes = "BU*"}, "1 3a"},
        {"two patterns are none", {.codes = "BU*,KT*"}, ""},
        {"no code", {.codes = " "}, "A 5"},
        {"types", {.types = "1,2,-1"}, "1 3a 12"},
        {"close", {.closeTo = F::Near{0, 0, 5}}, "1 3a 5"},
        {"a field", {.field = FieldCondition{"H", FieldOperator::AtLeast, "3"}}, "A 5"},
        {"an area", {.screening = Screening{Screening::Rectangle, 1, 0, 20, 1}}, "3a 12"},
        {"a list", {.list = "12,5,"}, "5 12"},
        {"types that are close", {.types = "1,2", .closeTo = F::Near{0, 0, 5}}, "1"},
    };
    const auto check = [&] {
        for (const auto& c : cases) {
            c.filter.SetOn(table, setup);
            EXPECT_EQ(Numbers().section(" 1000", 0, 0), c.shown) << c.name;
        }
    };
    check();
    // Of a large table only the fields that a filter names are read.
    db.Execute(
        "with recursive n(i) as (select 10000 union all select i + 1 from n where i < 11000) "
        "insert into POINTS (NrNum, Nr, X, Code) select i, i, 999, 'INNY' from n");
    check();
}

TEST_F(PointViews, AKnownCodeWithABlankIsNoRangeOfCodes) {
    Add({{"1", 1}, {"2", 2}, {"3", 3}});
    for (const auto& [nr, code] : {std::pair(u"1", "dąb 20"), {u"2", "grab 20"}, {u"3", "BUO"}})
        points.SetPktField(nr, u"Code", code);
    PointFilter{.codes = "dąb 20,BUO"}.SetOn(table, setup);
    EXPECT_EQ(Numbers(), "1 3");
}

TEST_F(PointViews, NumbersChangeAllAtOnce) {
    const struct {
        const char* name;
        QString changes, numbers;
        int refused = 0;
    } cases[] = {
        {"a chain", "1>2 2>3 3>4", "2 3 4 7"},
        {"a swap", "1>2 2>1", "1 2 3 7"},
        {"one keeps its own", "1>1 2>5", "1 3 5 7"},
        {"a circle", "1>2 2>3 3>1", "1 2 3 7"},
        {"taken by a point that stays", "1>7", "1 2 3 7", 1},
        {"and so is the number behind it", "1>2 2>3 3>7", "1 2 3 7", 3},
        {"two want the same", "1>9 2>9", "2 3 7 9", 1},
        {"too long", "1>123456789012345678901", "1 2 3 7", 1},
        {"no number for tasks", "1>1,5", "1 2 3 7", 1},
        {"none at all", "1>", "1 2 3 7", 1},
    };
    for (const auto& c : cases) {
        db.Execute("delete from POINTS");
        Add({{"1", 1, 10, 100, "K", 3}, {"2", 2}, {"3", 3}, {"7", 7}});
        points.SetPktField(u"1", u"COMMENT", "znak");
        const Renumbering plan = Plan(c.changes);
        Renumber({db, db}, plan, false);
        EXPECT_EQ(Numbers(), c.numbers) << c.name;
        EXPECT_EQ(plan.refused.size(), c.refused) << c.name;
        for (const NewNumber& change : plan.changes) {  // each record is the one it was
            Punkt point;
            EXPECT_TRUE(points.FindPkt(change.to, point));
            EXPECT_EQ(QString::number(point.X), change.from);
            EXPECT_EQ(points.GetPktField(change.to, u"NR2"), change.from);
            EXPECT_EQ(points.GetPktField(change.to, u"COMMENT"), change.from == "1" ? "znak" : "");
        }
    }
}

TEST_F(PointViews, TheRadiusOfTheWindowKnowsNoMeanHeight) {
    setup.RedukcjaNPM = true;
    setup.Hsrednie = 1000;
    Screening circle{.area = Screening::Circle, .r = 1000.1};
    EXPECT_FALSE(circle.przesiane(setup, {"1", 1000, 0}));
    circle.atSeaLevel = true;
    EXPECT_TRUE(circle.przesiane(setup, {"1", 1000, 0}));
}

TEST_F(PointViews, FreeNumbersAreListedAsRanges) {
    Add({{"10", 1}, {"11", 1}, {"14", 1}});
    Punkt found;
    const auto list = [&](const QString& start) {
        return FreeNumbers(
            start, [&](const QString& nr) { return points.NextPktNr(nr); },
            [&](const QString& nr) { return points.FindPkt(nr, found); });
    };
    EXPECT_EQ(list("10"), QStringList({"Od: 12", "Do: 13", "-------------------", "Od: 15", "Do: 10011"}));
    EXPECT_EQ(list("12"), QStringList());
    setup.autonr = 3;
    EXPECT_EQ(list("10"), QStringList());
}

TEST_F(PointViews, StatisticsOfWhatIsShown) {
    EXPECT_EQ(PointStatistics(setup, {}, format), QStringList("Widać 0 punktów"));
    // The last one is a benchmark.
    const std::vector<ViewPoint> view = {{{"1", 1, 10, 5}}, {{"2", 3, 10, 0}}, {{"Rp1", 0, 0, 8}}};
    EXPECT_EQ(PointStatistics(setup, view, format),
              QStringList({"Widać 3 punkty", "Min X = 1.00  Max X = 3.00", "Min Y = 10.00  Max Y = 10.00",
                           "Min H = 5.00  Max H = 8.00", "Wartości średnie:  X = 2.00 Y = 10.00 H = 6.50",
                           "Odchylenia standardowe:  X = 1.41 Y = 0.00 H = 2.12"}));
    EXPECT_EQ(PointStatistics(setup, std::span(view).last(1), format)[1], "Min X =   Max X = ");
    EXPECT_EQ(PointStatistics(setup, std::span(view).first(1), format).size(), 5);
}

// Against a comparison of every point with every other.
TEST_F(PointViews, ClosePointsAreAllFound) {
    std::mt19937 random(1);
    std::vector<ViewPoint> view;
    for (int i = 0; i < 300; ++i)
        view.push_back({{QString::number(i), -50.0 + int(random() % 100), 7.5e6 + int(random() % 100),
                         100 + int(random() % 1000) / 100.0}});
    for (const char* nr : {"Rp1", "Rp2"}) view.push_back({{nr, 0, 0, 500}});
    for (const char* nr : {"a", "b"}) view.push_back({{nr, 5000, 7.6e6, 0}});
    const auto slowly = [&](const auto& isClose) {
        QStringList lines;
        for (size_t i = 0; i < view.size(); ++i) {
            bool first = true;
            for (size_t j = i + 1; j < view.size(); ++j)
                if (isClose(view[i], view[j])) {
                    if (std::exchange(first, false)) lines << "Punkty bliskie do: " + view[i].Nr;
                    lines << view[j].Nr;
                }
        }
        return lines;
    };
    for (double r : {0.0, 1.0, 5.0, 1000.0})
        EXPECT_EQ(ClosePoints(setup, view, r), slowly([&](auto& a, auto& b) { return a.Y != 0 && DistPkt(a, b) <= r; }))
            << r;
    const QStringList heights = CloseHeights(view, 0.01);
    EXPECT_EQ(heights,
              slowly([](auto& a, auto& b) { return a.H != 0 && std::abs(std::round((a.H - b.H) * 100)) <= 1; }));
    EXPECT_FALSE(heights.isEmpty());
    EXPECT_EQ(ClosePoints(setup, view, 1000, 10).size(), 12);  // with its heading and a word that there are more
}

TEST_F(PointViews, EditsChangeTheirFieldsOnly) {
    const struct {
        const char *edit, *answer;
        QString before, after;  // Code Type X Y H H2 MP ZRD BPP; "-": empty
        int system = 0;
    } cases[] = {
        {"SBKod", "123456789012345", "A 1 1 2 3 - - - -", "123456789012 1 1 2 3 - - - -"},
        {"SBKod", "", "A 1 1 2 3 - - - -", "- 1 1 2 3 - - - -"},
        {"ZmianaTypuBtn", "-1", "A 1 1 2 3 - - - -", "A -1 1 2 3 - - - -"},
        {"Dodaniedx1", "-0,5", "A 1 - 2 3 - - - -", "A 1 -0.5 2 3 - - - -"},
        {"Dodaniedx1", "0.5", "A 0 - - 3 - - - -", "A 0 - - 3 - - - -"},
        {"Dodaniedx1", "0.5", "A 1 5788000 - 3 - - - -", "A 1 5788000 - 3 - - - -", 7},
        {"Wprowadzeniedy1", "1", "A 1 1 2 3 - - - -", "A 1 1 3 3 - - - -"},
        {"Wprowadizeniedh1", "7", "A 1 1 2 - - - - -", "A 1 1 2 - - - - -"},
        {"Wprowadizeniedh1", "7", "A 1 1 2 3 - - - -", "A 1 1 2 10 - - - -"},
        {"Wprowadizeniedh2", "7", "A 1 1 2 3 1 - - -", "A 1 1 2 3 8 - - -"},
        {"dHXdH21", "0.5", "A 1 1 2 12 - - - -", "A 1 1 2 12 12.5 - - -"},
        {"ZmianaznakuX2", "", "A 1 1 2 3 - - - -", "A 1 -1 2 3 - - - -"},
        {"ZmianaznakuX1", "", "A 1 1 - 3 - - - -", "A 1 1 - 3 - - - -"},
        {"ZaokrglenieXY1", "", "A 1 2.465 - 3 - - - -", "A 1 2.46 - 3 - - - -"},
        {"ZaokrglenieXY1", "", "A 1 - 2.465 3 - - - -", "A 1 - 2.465 3 - - - -"},
        {"WyczypolaH01", "", "A 1 1 2 0 0 - - -", "A 1 1 2 - 0 - - -"},
        {"ZamianaH1iH21", "", "A 1 1 2 5 - - - -", "A 1 1 2 0 5 - - -"},
        {"Dodajkomentachomp1", "", "A 1 1 2 5 - 0 - -", "A 1 1 2 5 - 0.02 - -"},
        {"Dodajkomentachomp1", "", "A 1 1 2 5 - 0.1 - -", "A 1 1 2 5 - 0.1 - -"},
        {"RozbicietypunaatrybG51", "", "A 1200 1 2 3 - - - -", "A 1200 1 2 3 - - 1 2"},
        {"RozbicietypunaatrybG51", "", "A 12 1 2 3 - - - -", "A 12 1 2 3 - - - -"},
        {"PoczenieatrybG5wTyp1", "", "A 0 1 2 3 - - 1 2", "A 12 1 2 3 - - 1 2"},
        {"PoczenieatrybG5wTyp1", "", "A 7 1 2 3 - - - -", "A 7 1 2 3 - - - -"},
    };
    const QStringList fields{"Code", "Type", "X", "Y", "H", "H2", "MP", "ZRD", "BPP"};
    Add({{"1", 1}});
    for (const auto& c : cases) {
        for (int i = 0; i < fields.size(); ++i)
            table[fields[i]].SetDisplayText(c.before.split(u' ')[i].replace(QRegularExpression("^-$"), ""));
        const PointEdit& edit = FindPointEdit(QString(c.edit));
        setup.nr_strefy = c.system;
        ApplyEdit(edit, setup, table, ReadAnswer(edit, c.answer, 2));
        QStringList after;
        for (const QString& field : fields) after << (table[field].IsNull() ? "-" : table[field].Text());
        EXPECT_EQ(after.join(u' '), c.after) << c.edit;
    }
    EXPECT_THROW(ReadAnswer(FindPointEdit(u"Dodaniedx1"), "pół", 2), platform::DataError);
    EXPECT_THROW(ReadAnswer(FindPointEdit(u"ZmianaTypuBtn"), "1.5", 2), platform::DataError);
}

TEST_F(PointViews, ColumnsKeepTheirDigitsAndTexts) {
    Add({{"1", 1.2345, 2, 3.456789, "KOD"}});
    table[u"COMMENT"].Set(QString("dłuższy niż kod"));
    for (const char* number : {"X", "H"})
        table[QString(number)].OnGetText = [&](const platform::Field& f) { return format.FieldToStrMask(f); };
    CopyColumn(table[u"X"], table[u"COMMENT"], false);
    EXPECT_EQ(table[u"COMMENT"].Text(), "1.23");  // as it is shown
    CopyColumn(table[u"X"], table[u"H"], true);
    EXPECT_EQ(table[u"X"].Number(), 3.456789);
    EXPECT_EQ(table[u"H"].Number(), 1.2345);
    table[u"COMMENT"].Set(QString("dłuższy niż kod"));
    EXPECT_THROW(CopyColumn(table[u"Code"], table[u"COMMENT"], true), platform::DataError);
    table[u"COMMENT"].Set(QString("dłuższy niż kod"));
    CopyColumn(table[u"COMMENT"], table[u"Code"], false);
    EXPECT_EQ(table[u"Code"].Text(), "dłuższy niż ");  // the whole text stays in its own column
    EXPECT_THROW(CopyColumn(table[u"Code"], table[u"Y"], false), platform::DataError);
    table.Cancel();
}

TEST_F(PointViews, CodesAreTranslatedByAFile) {
    const QString file = dir.filePath("kody.txt");
    QFile text(file);
    ASSERT_TRUE(text.open(QIODevice::WriteOnly));
    text.write("buo bud\r\n  kt,  xx  reszta\r\nstary\r\nBUO inny\r\n\r\n");
    text.close();
    const RecodeTable codes = RecodeTable::LoadRecodeTable(file);
    const std::pair<const char*, const char*> cases[] = {{"buo", "BUD"}, {"BUO", "BUD"},   {"KT", "XX"},
                                                         {"stary", ""},  {"obcy", "obcy"}, {"", ""}};
    for (const auto& [before, after] : cases) EXPECT_EQ(codes.RecodeLookup(before), after) << before;
    EXPECT_THROW(RecodeTable::LoadRecodeTable(dir.filePath("brak.txt")), platform::DataError);
}

TEST_F(PointViews, ExportsHaveTheVisibleFields) {
    Add({{"12", 1.234, 2, 3, "KTX"}, {"13", 5, 6, 0, "BUD"}, {"14", 7, 8, 9, "bud"}});
    for (const auto& field : table.Fields()) field->Visible = QStringList{"Nr", "X", "H"}.contains(field->Name());
    points.SetPktField(u"13", u"H", "");
    Add({{"Rp1", 0, 0, 5, "BUD"}});
    EXPECT_EQ(ExportPoints(table, format), "12 1.23 3.00 \n13 5.00 \n14 7.00 9.00 \n");
    const auto files = ExportByCodePattern(table, format);
    ASSERT_EQ(files.size(), 5u);
    EXPECT_EQ(files[1].first, "BDOT.txt");
    EXPECT_EQ(files[1].second, "13 5.00 \n12 1.23 3.00 \n");
    EXPECT_EQ(files[0].second + files[2].second + files[3].second + files[4].second, "");
    table[u"Code"].Visible = true;  // must not become a height
    EXPECT_TRUE(ExportPoints(table, format).contains("\n13 5.00 - BUD \n"));
    points.SetPktField(u"13", u"Code", "dom 2");
    EXPECT_TRUE(ExportPoints(table, format).contains("\n13 5.00 - dom 2 \n"));
    points.SetPktField(u"13", u"Operat", "P.1");
    table[u"Operat"].Visible = true;
    EXPECT_TRUE(ExportPoints(table, format).contains("\n13 5.00 - dom.2 P.1 \n"));
}

// Which numbers stand in the rows of each page; "." is an empty row.
TEST_F(PointViews, TheBoundaryFormHasARowForEachNumber) {
    const struct {
        const char* name;
        int from, to, without;
        QString rows;
    } cases[] = {
        {"two pages", 1, 25, 0,
         "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 | 21 22 23 24 25 . . . . . . . . . . . . . . ."},
        {"a gap", 1, 5, 3, "1 2 . 4 5 . . . . . . . . . . . . . . ."},
        {"from the middle", 13, 14, 0, ". . 13 14 . . . . . . . . . . . . . . . ."},
        {"from a ten", 20, 21, 0, "20 21 . . . . . . . . . . . . . . . . . . ."},
    };
    for (const auto& c : cases) {
        std::vector<ViewPoint> view;
        for (int nr = c.from; nr <= c.to; ++nr)
            if (nr != c.without) view.push_back({{QString::number(nr), 1.5, 2.25}});
        setup.naglowek = 2;
        ReportWriter report(setup, format);
        ReportBoundaryForm(report, setup, view);
        QStringList rows;
        for (const QString& line : ReportLines(report)) {
            if (line.startsWith("Sporządził")) rows << "|";
            const bool heading = line.contains("Data wpisu");
            if (line.startsWith("||||") && !heading) rows << (line[4] == u'|' ? "." : line.section(u'|', 4, 4));
        }
        EXPECT_EQ(rows.join(u' '), c.rows + " |") << c.name;
    }
}
