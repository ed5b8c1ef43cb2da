/*
 * Checks what ReportWriter makes of the lines, grids and page breaks a calculation sends it
 * between ReportBegin and ReportEnd: paragraphs and tables with their widths, letter sizes,
 * frames, headers and footers. The fixture keeps one setup, which the writer refers to, so a test
 * changes an option and simply writes again with the same writer. Content is compared as plain
 * lines through ReportLines, layout by looking into the blocks. Grids come from a small database,
 * and a desk that only notes its calls stands in for the editor.
 */
#include "APPS/Fieldor/core/reports/ReportWriter.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "APPS/Fieldor/core/reports/testing/ReportLines.h"
#include "PLATFORM/data/Script.h"
#include "PLATFORM/document/Page.h"
#include "PLATFORM/system/Abort.h"

namespace fieldor {
namespace {

using platform::Paragraph;
using platform::TextTable;
using testing::ElementsAre;

// The order of the members matters: formats refers to setup, and report to both, so they have to
// be built in this order.
struct ReportTest : testing::Test {
    TSetup setup;
    Formats formats{setup};
    ReportWriter report{setup, formats};

    // 2 leaves the header out, so that the other tests see only their own lines; the separator is
    // fixed because numbers are compared as text.
    ReportTest() {
        setup.naglowek = 2;
        setup.DecimalSeparator = u'.';
    }
    void Write(const QStringList& lines, std::optional<AngleUnit> angles = {}) {
        report.ReportBegin(angles);
        for (const QString& line : lines) report.ReportLine(line);
        report.ReportEnd();
    }
    std::string Seen() const { return ReportLines(report).join(u'\n').toStdString(); }
    // Counts only the tables, from 0, and passes over paragraphs without using up nr. The
    // reference points into the report's own text, so it should not be kept over the next Write.
    const TextTable& Table(int nr = 0) const {
        for (const auto& block : report.Text().body)
            if (const auto* table = std::get_if<TextTable>(&block); table && nr-- == 0) return *table;
        throw std::runtime_error("no such table");
    }
    std::vector<int> Widths(int row = 0) const {
        std::vector<int> widths;
        for (const auto& cell : Table().rows.at(row).cells) widths.push_back(cell.width);
        return widths;
    }
};

TEST_F(ReportTest, LinesWithBarsAreTables) {
    // Frame lines vanish, as does the line that begins with ¦. What stands before the first bar is
    // dropped, so x is lost, and a last cell needs no closing bar. A row of dashes alone is a
    // frame, but beside a value the dashes are an empty cell, hence ||-4|.
    Write({{},
           QStringLiteral("Wykaz"),
           QStringLiteral("a$b"),
           QStringLiteral("+------+"),
           QStringLiteral("|  Nr | X |"),
           QStringLiteral("+------+"),
           QStringLiteral("x|  1 |  2.50 |"),
           QStringLiteral("¦| po dwu kreskach |"),
           QStringLiteral("| | 3"),
           QStringLiteral("|------|------|"),
           QStringLiteral("|------| -4 |"),
           QStringLiteral("koniec"),
           QStringLiteral("|Nr|")});
    EXPECT_EQ(Seen(), "\n\nWykaz\na\tb\n|Nr|X|\n|1|2.50|\n||3|\n||-4|\nkoniec\n|Nr|\n");
    EXPECT_EQ(report.Text().title, QStringLiteral("Wykaz"));
    EXPECT_TRUE(Table().rows[0].header);
    EXPECT_FALSE(Table().rows[1].header);
    EXPECT_TRUE(Table(1).rows[0].header);
    const auto aligned = [&](int row, int cell) { return Table().rows[row].cells[cell].text[0].format.alignment(); };
    EXPECT_EQ(aligned(0, 1), Qt::AlignHCenter);
    EXPECT_EQ(aligned(1, 0), Qt::AlignLeft);
    EXPECT_EQ(aligned(1, 1), Qt::AlignRight);
    // Block 0 is the empty line the report opens with and block 1 the empty line that was sent, so
    // the title is block 2. The empty line must not be parted from the title by a page end.
    const auto& title = std::get<Paragraph>(report.Text().body[2]);
    EXPECT_EQ(title.format.alignment(), Qt::AlignHCenter);
    EXPECT_EQ(title.runs[0].format.fontWeight(), QFont::Bold);
    EXPECT_TRUE(std::get<Paragraph>(report.Text().body[1]).format.boolProperty(platform::kStaysWithNext));
    EXPECT_FALSE(std::get<Paragraph>(report.Text().body[3]).format.boolProperty(platform::kStaysWithNext));
}

TEST_F(ReportTest, MarksInDataAreLetters) {
    // Holds every mark that means something in a line: a tab, a bar, the ¦ and dashes. Passed as
    // an argument or through AsData it has to come out as it is, while the $ in the format itself
    // still becomes a tab.
    const QString nr = QStringLiteral("$5|a¦-----");
    report.Where = [&] { return ReportWriter::Place{.folder = nr, .task = {}, .descriptionFile = {}}; };
    for (const bool tables : {true, false}) {
        setup.RTFOutput = tables;
        setup.naglowek = 0;
        setup.rap_date = false;
        report.ReportBegin();
        report.ReportLineFmt(u"Punkt %s$H", {nr});
        report.ReportLine(AsData(nr));
        // The value has 10 letters, so %12s puts two spaces before it; these are seen in drawn
        // text only, since ReportLines trims cells.
        report.ReportLineFmt(u"|%12s|%3d|", {nr, qint64(7)});
        report.ReportEnd();
        EXPECT_EQ(Seen(), "Obiekt $5|a¦----- []\n\nPunkt $5|a¦-----\tH\n$5|a¦-----\n" +
                              std::string(tables ? "|$5|a¦-----|7|\n" : "|  $5|a¦-----|  7|\n"));
        EXPECT_EQ(report.Text().title, QStringLiteral("Punkt $5|a¦-----\tH"));
    }
}

TEST_F(ReportTest, HeadersAndFootersKeepTheirWords) {
    setup.naglowek = 0;
    setup.rap_date = setup.rap_obiekt = false;
    // A bar inside a header line does not make it a table row when the line begins with a word,
    // and the dashes for a signature in the footer are no frame.
    setup.RapNaglowek = {"+-------+", "|Firma|Adres|", "+-------+", "Geo | tel. 12"};
    setup.RapStopka = {"Sprawdził:$----------"};
    Write({"Wykaz"});
    EXPECT_EQ(Seen(), "|Firma|Adres|\nGeo | tel. 12\n\nWykaz\nSprawdził:\t----------\n");
}

// The usable width is 9026 twips; a line of 65 letters fills it.
TEST_F(ReportTest, WidthsFollowTheFirstRow) {
    // A column gets its share of 9026 twips by its letters, counted against the length of the
    // first row but at least 65: 13 letters give 13 × 9026 / 65 = 1805, and 49 of 100 give 4423.
    // In the last case the row has 80 letters, so 9 give 1015. The second row divides these same
    // nine places into two cells of 508 and 507, so the outer edges of both rows still meet.
    const struct {
        const char* name;
        QString first, second;
        std::vector<int> widths, secondWidths;
    } cases[] = {
        {"43 letters",
         QStringLiteral("|      Nr     |       X     |      Y      |"),
         QStringLiteral("|1|2|3|"),
         {1805, 1805, 1805},
         {1805, 1805, 1805}},
        {"100 letters",
         u'|' + QString(49, u'a') + u'|' + QString(48, u'b') + u'|',
         QStringLiteral("|1|"),
         {4423, 4332},
         {4423}},
        {"lines divided in another way",
         QStringLiteral("|aaaaaaaaa|bbbb|") + QString(64, u' '),
         QStringLiteral("|aaaa|aaaa|bbbb|") + QString(64, u' '),
         {1015, 451, 7221},
         {508, 507, 451, 7221}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Write({QStringLiteral("Tytuł"), c.first, c.second});
        EXPECT_EQ(Widths(0), c.widths);
        EXPECT_EQ(Widths(1), c.secondWidths);
    }
}

// A number that goes on in the next line can be misread.
TEST_F(ReportTest, NumbersStayWholeInNarrowColumns) {
    // At 10 points 100.000 needs 7 × 120 = 840 twips and 120 more for the cell, so the 3 letters
    // of its title, worth 417, are too few and the column is widened. Eleven such columns would
    // take 10560 of 9026 twips, at 8.5 points still 9174, and at 8 points 8712, which fits. In the
    // last three cases not everything fits even at 6 points, and the first column must stay whole
    // all the same.
    const struct {
        const char* name;
        QString titles, row;
        double size;
    } cases[] = {
        {"the page has room", "|Kąt|Nr|", "|100.000|1|", 10},
        {"another column has room", "|Kąt|" + QString(70, u' ') + u'|', "|100.000|1|", 10},
        {"none has", u'|' + QStringLiteral("Kąt Hz |").repeated(11), u'|' + QStringLiteral("100.000|").repeated(11), 8},
        {"a long number has to be broken", "|Kąt|" + QStringLiteral("Kąt Hz |").repeated(11) + "Numer punktu|",
         u'|' + QStringLiteral("100.000|").repeated(12) + "141201_1.0001.123456|", 6},
        {"words have to be broken",
         "|Numer|" + QStringLiteral("Kąt Hz |").repeated(11) + QStringLiteral("a|").repeated(4),
         "|1000123|" + QStringLiteral("100.00|").repeated(11) + QStringLiteral("Spełnia|").repeated(4), 6},
        {"words have to be broken, but no plots",
         "|Numer|" + QStringLiteral("Kąt Hz |").repeated(11) + QStringLiteral("a|").repeated(4),
         "|1023/4a|" + QStringLiteral("100.00|").repeated(11) + QStringLiteral("2026-12-28|").repeated(4), 6},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Write({QStringLiteral("Tytuł"), c.titles, c.row});
        const std::vector<int> widths = Widths(1);
        EXPECT_EQ(Table().rows[1].cells[0].text[0].runs[0].format.fontPointSize(), c.size);
        EXPECT_LT(7 * 12 * c.size, widths[0] - 120);  // a letter of Courier has 12 twips for each point
        EXPECT_LE(std::reduce(widths.begin(), widths.end()), 9026);
        // Both rows have to share the widened columns, or the titles would no longer stand over
        // their values.
        EXPECT_EQ(widths, Widths(0));
    }
}

// 75 letters of 10 points fill the page.
TEST_F(ReportTest, LinesStayWhole) {
    // A letter takes 12 twips for each point: 76 letters need 9120 at 10 points but 8664 at 9.5.
    // For 90 letters 8.5 points are still too much (9180) and 8 will do (8640). A line of 200
    // letters would need less than 4 points, so it is left to wrap at full size.
    const struct {
        const char* name;
        QString title, line;
        double titleSize, lineSize;
    } cases[] = {
        {"both fit", "Tytuł", QString(70, u'a'), 10, 10},     {"a long title", QString(76, u'a'), "a", 9.5, 10},
        {"a long line", "Tytuł", QString(90, u'a'), 10, 8},   {"tabs count", "Tytuł", "$$$" + QString(70, u'a'), 10, 8},
        {"prose wraps", "Tytuł", QString(200, u'a'), 10, 10},
    };
    const auto size = [&](int line) {
        return std::get<platform::Paragraph>(report.Text().body.at(line)).runs.at(0).format.fontPointSize();
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Write({c.title, c.line, QStringLiteral("koniec")});
        // Block 0 is the empty line before the title. The title has a size of its own, while the
        // other lines share one, so a long line makes the short last one smaller too.
        EXPECT_EQ(size(1), c.titleSize);
        EXPECT_EQ(size(2), c.lineSize);
        EXPECT_EQ(size(3), c.lineSize);
    }
}

TEST_F(ReportTest, FramesAsTheOptionsWantThem) {
    // A cell that is not the first has no left line, because the right line of its neighbour
    // serves for both. With 1 the rows between the title and the last have no line below them; 7,
    // a value without a meaning of its own, gives no frames.
    const struct {
        int ramki;
        bool dotted;
        const char* frames;  // left, top, right, bottom of each cell; rows: first, middle, last
    } cases[] = {
        {0, false, ".... .... / .... .... / .... ...."},
        {1, false, "LTRB .TRB / L.R. ..R. / L.RB ..RB"},
        {2, true, "LTRB .TRB / L.RB ..RB / L.RB ..RB"},
        {7, false, ".... .... / .... .... / .... ...."},
    };
    for (const auto& c : cases) {
        setup.Ramki = c.ramki;
        setup.DottedFrames = c.dotted;
        report.ReportBegin();
        report.ReportLine(QStringLiteral("Tytuł"));
        // The writer learns only from this flag which row closes the frame at the bottom.
        for (int row = 0; row < 3; ++row) report.ReportLine(QStringLiteral("| a | b |"), row == 2);
        report.ReportEnd();
        QStringList rows;
        for (const auto& row : Table().rows) {
            QStringList cells;
            for (const auto& cell : row.cells) {
                const auto& f = cell.format;
                cells << QString(f.leftBorder() > 0 ? u'L' : u'.') + QChar(f.topBorder() > 0 ? u'T' : u'.') +
                             QChar(f.rightBorder() > 0 ? u'R' : u'.') + QChar(f.bottomBorder() > 0 ? u'B' : u'.');
                if (f.rightBorder() == 0) continue;
                EXPECT_EQ(f.rightBorderStyle() == QTextFrameFormat::BorderStyle_Dotted, c.dotted);
            }
            rows << cells.join(u' ');
        }
        EXPECT_EQ(rows.join(QStringLiteral(" / ")).toStdString(), c.frames);
    }
}

TEST_F(ReportTest, HeaderAlwaysOnceNeverOrOnEveryPage) {
    QTemporaryDir job;
    QFile description(job.filePath(QStringLiteral("Tachyra.dsc")));
    ASSERT_TRUE(description.open(QIODevice::WriteOnly));
    // The literal is split because b is a hexadecimal digit and would otherwise be read as part of
    // the escape before it. The file is in a one-byte encoding and comes out as Obręb, without its
    // line end.
    description.write(
        "Obr\xea"
        "b 12\r\n");
    // Without closing, the bytes could still wait in the buffer of QFile when the writer reads the
    // file.
    description.close();
    report.Where = [&] {
        return ReportWriter::Place{QStringLiteral("/prace/Łąki"), QStringLiteral("17"), description.fileName()};
    };
    setup.rap_date = false;
    setup.rap_opis = true;
    setup.RapNaglowek = {QStringLiteral("Firma")};
    setup.nr_strefy = 3;
    setup.jk = 0;
    const std::string header =
        "Obiekt /prace/Łąki [17]\nObręb 12\nFirma\nStrefa układu 65: 3\nJednostka kąta: stopnie\n";
    const struct {
        int naglowek;
        std::string first, second, onPages;
    } cases[] = {{1, header, "", ""}, {0, header, header, ""}, {2, "", "", ""}, {3, "", "", header}};
    // Each case writes twice, since once and always differ only in the second report. One writer
    // serves them all, so 1 has to come first, while no header has been written yet. With 3 the
    // header goes to pageHeader and the body stays without it.
    for (const auto& c : cases) {
        setup.naglowek = c.naglowek;
        Write({QStringLiteral("Tytuł")});
        EXPECT_EQ(Seen(), c.first + "\nTytuł\n") << c.naglowek;
        Write({QStringLiteral("Tytuł")});
        EXPECT_EQ(Seen(), c.second + "\nTytuł\n") << c.naglowek;
        const QStringList onPages = ReportLines(report.Text().pageHeader);
        EXPECT_EQ(onPages.isEmpty() ? "" : onPages.join(u'\n').toStdString() + "\n", c.onPages) << c.naglowek;
    }
    setup.naglowek = 0;
    // A unit given to ReportBegin goes before the one in the setup, which would print stopnie
    // here. Gon gets no line at all.
    for (const auto& [unit, line] :
         {std::pair(AngleUnit::Gon, ""), {AngleUnit::Degrees, "Jednostka kąta: stopnie dziesiętne\n"}}) {
        Write({QStringLiteral("Tytuł")}, unit);
        EXPECT_EQ(Seen(),
                  "Obiekt /prace/Łąki [17]\nObręb 12\nFirma\nStrefa układu 65: 3\n" + std::string(line) + "\nTytuł\n");
    }
}

TEST_F(ReportTest, PageBreaksBeginTextAndTables) {
    setup.RapStopka = {QStringLiteral("stopka")};
    report.ReportBegin();
    // A break before the first line and one after the last do nothing: no empty page comes first,
    // and the footer stays on the page of the last line.
    report.ReportPageBreak();
    for (const char* line : {"Tytuł", "", "| a |"}) report.ReportLine(QString::fromUtf8(line));
    report.ReportPageBreak();
    report.ReportLine(QStringLiteral("| b |"));
    report.ReportPageBreak();
    report.ReportLine(QStringLiteral("c"));
    report.ReportPageBreak();
    report.ReportEnd();
    std::string pages;
    for (const auto& block : report.Text().body) {
        const auto* table = std::get_if<TextTable>(&block);
        // A table carries the break itself, as it has no paragraph format; a policy of 0 means
        // that Qt places the text freely.
        const bool begins = table ? table->newPage : std::get<Paragraph>(block).format.pageBreakPolicy() != 0;
        pages += begins ? '1' : '0';
    }
    EXPECT_EQ(pages, "00001100");  // two for the title, an empty line, table, table, c, footer, empty line
}

// Members end in reverse order: the table closes before its database, and that before its folder
// is removed. The columns point to fields of the table, so they are of use only while it lives.
struct GridTest : ReportTest {
    QTemporaryDir dir;
    platform::Database db{dir.filePath(QStringLiteral("POINTS.DB"))};
    std::unique_ptr<platform::Table> table;
    std::vector<platform::GridColumn> columns;

    GridTest() {
        platform::RunScript(db,
                            "create table POINTS (ID integer primary key autoincrement, Nr text(30), X real, Kod "
                            "text(9), Type int)\n;\n");
        table = std::make_unique<platform::Table>(db, QStringLiteral("POINTS"));
        table->Open();
        // A Type of -1 marks a deleted record, which reports leave out. One lies in the middle and
        // one at the end, so the last row written is not the last record. What follows the comma
        // in Nr is not shown, and the empty X has to give an empty cell.
        Add(QStringLiteral("1234567890123456789012,kod"), 12.345, QStringLiteral("a"), 0);
        Add(QStringLiteral("usunięty"), 1.0, QStringLiteral("b"), -1);
        Add(QStringLiteral("7"), {}, QStringLiteral("c|d"), 0);
        Add(QStringLiteral("ostatni, też usunięty"), 1.0, {}, -1);
        (*table)[u"X"].DisplayFormat = QStringLiteral("0.00");
        for (const auto& [field, title, width] :
             {std::tuple{"Nr", "Nr", 8}, {"X", "X [m]", 7}, {"Kod", "Kod", 5}, {"Type", "Typ", 3}})
            columns.push_back(
                {&(*table)[QString::fromUtf8(field)], QString::fromUtf8(title), width, std::string(field) != "Type"});
    }
    void Add(const QString& nr, std::optional<double> x, const QString& kod, int type) {
        table->Append();
        (*table)[u"Nr"].Set(nr);
        (*table)[u"X"].Set(x);
        (*table)[u"Kod"].Set(kod);
        (*table)[u"Type"].Set(type);
        table->Post();
    }
};

TEST_F(GridTest, WritesTheShownColumnsOfEveryRecord) {
    // Put on a row in the middle to see that the report, which walks through all records, comes
    // back to it.
    table->GoToRow(1);
    setup.Ramki = 1;
    report.ReportBegin();
    report.ReportGrid(*table, columns);
    report.ReportEnd();
    EXPECT_EQ(Seen(), "\n|Nr|X [m]|Kod|\n|1234567890123456789012|12.34|a|\n|7||c|d|\n\n");
    // 22 digits at 10 points need 2640 twips and 120 for the cell, far more than the 1111 that 8
    // of 65 letters would give.
    EXPECT_EQ(Widths(), (std::vector{2805, 972, 694}));  // the long number; 7 and 5 of 65 letters
    // The record after it is deleted, so the writer has to look ahead to know that this row closes
    // the frame.
    EXPECT_GT(Table().rows.back().cells[0].format.bottomBorder(), 0);
    EXPECT_EQ(Table().rows[1].cells[1].text[0].format.alignment(), Qt::AlignRight);
    EXPECT_EQ(table->Row(), 1);
}

TEST_F(GridTest, WritesNoTableWithoutColumns) {
    for (platform::GridColumn& column : columns) column.visible = false;
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Tytuł"));
    report.ReportGrid(*table, columns);
    report.ReportEnd();
    EXPECT_EQ(Seen(), "\nTytuł\n");
}

TEST_F(GridTest, WritesTextTables) {
    setup.RTFOutput = false;
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Tytuł"));
    report.ReportGrid(*table, columns);
    // Gives two lines for each record: the first holds only the fields named here, the second the
    // rest. In drawn text a number longer than its column is written whole and pushes the bars to
    // the right, rather than being cut.
    report.ReportGridRows(*table, columns, {columns[2].field});
    report.ReportEnd();
    EXPECT_EQ(Seen(), R"(
Tytuł

+--------+-------+-----+
|Nr      |X [m]  |Kod  |
+--------+-------+-----+
|1234567890123456789012|  12.34|    a|
|       7|       |  c|d|
+--------+-------+-----+


+--------+-------+-----+
|Nr      |X [m]  |Kod  |
+--------+-------+-----+
|        |       |    a|
|1234567890123456789012|  12.34|     |
|        |       |  c|d|
|       7|       |     |
+--------+-------+-----+

)");
}

struct Desk : ReportDesk {
    bool keep = false;
    QStringList got;
    void ClearText() override {
        if (keep) throw platform::Abort();
    }
    void ShowReport(const ReportText& report) override { got << QStringLiteral("shown ") + report.title; }
    void FileReport(const ReportText& report) override { got << QStringLiteral("filed ") + report.title; }
};

TEST_F(ReportTest, EndsInTheEditorOrTheBuffer) {
    Desk desk;
    report.Desk = [&] { return &desk; };
    Write({QStringLiteral("A")});
    setup.DrukDoBufora = true;
    Write({QStringLiteral("B")});
    desk.keep = true;
    // The buffer option is still on, so the desk is asked to clear its text even when a report is
    // to be filed. The exception gets through to the caller, and C is neither shown nor filed.
    EXPECT_THROW(Write({QStringLiteral("C")}), platform::Abort);
    EXPECT_EQ(desk.got, (QStringList{QStringLiteral("shown A"), QStringLiteral("filed B")}));
}

// Numbers outside 0 to 2 give a question mark on either side, so a bad setting does not read past
// the names.
TEST(AreaUnits, HaveNames) {
    const char* names[] = {"Metry kw.", "Ary", "Hektary", "?"};
    for (int unit = 0; unit < 4; ++unit) EXPECT_EQ(AreaUnitName(unit).toStdString(), names[unit]);
    EXPECT_EQ(AreaUnitName(-1), QStringLiteral("?"));
}

}  // namespace
}  // namespace fieldor
