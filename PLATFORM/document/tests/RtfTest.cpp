/*
 * Checks that rich text survives being written as RTF and read back, and that foreign or damaged
 * RTF is handled. RoundTrip builds each text of kCases, sends it through two RichText objects and
 * compares descriptions made by the Seen functions, so a difference shows up as readable text. The
 * other tests feed in RTF written by hand, cut short or filled with huge numbers, or tables with
 * odd cells, and look at the blocks that come out.
 */
#include "PLATFORM/document/Rtf.h"

#include <gmock/gmock.h>

#include "PLATFORM/document/RichText.h"
#include "PLATFORM/document/tests/Samples.h"

using namespace platform;
using namespace platform::samples;

namespace {

// Everything that a reader of the page could see, one line for each paragraph and row.
QString Seen(const std::vector<Paragraph>& text) {
    // Only what is put into this string is compared: a new property of paragraphs or letters has
    // to be added here before the round trip can notice its loss. Lengths are multiplied by 15 and
    // rounded to whole twips, so that tiny differences in floating point don't count.
    QStringList parts;
    for (const Paragraph& paragraph : text) {
        const QTextBlockFormat& f = paragraph.format;
        QString part = QStringLiteral("%1 %2/%3/%4/%5 ")
                           .arg(int(f.alignment()))
                           .arg(qRound(f.leftMargin() * 15))
                           .arg(qRound(f.textIndent() * 15))
                           .arg(qRound(f.topMargin() * 15))
                           .arg(f.lineHeight());
        if (f.pageBreakPolicy()) part += QStringLiteral("[new page]");
        if (f.boolProperty(kStaysWithNext)) part += QStringLiteral("[with the next]");
        if (paragraph.listStyle) part += QStringLiteral("[list %1]").arg(paragraph.listStyle);
        for (const TextRun& run : paragraph.runs) {
            const QTextCharFormat& l = run.format;
            part += QStringLiteral("<%1 %2 %3%4%5 %6 %7>")
                        .arg(l.fontFamilies().toStringList().value(0))
                        .arg(l.fontPointSize())
                        .arg(l.fontWeight())
                        .arg(l.fontItalic())
                        .arg(l.fontUnderline())
                        .arg(l.verticalAlignment())
                        .arg(l.foreground().color().name());
            // One pixel stands for the whole picture, which is enough for pictures of a single
            // colour.
            part += run.picture.isNull() ? run.text
                                         : QStringLiteral("[picture %1]").arg(run.picture.pixelColor(0, 0).name());
        }
        parts.append(part);
    }
    return parts.join(u'¶');
}

std::string Seen(const std::vector<TextBlock>& blocks) {
    QStringList lines;
    for (const TextBlock& block : blocks) {
        if (const auto* paragraph = std::get_if<Paragraph>(&block)) {
            lines.append(Seen(std::vector{*paragraph}));
            continue;
        }
        const auto& table = std::get<TextTable>(block);
        lines.append(QStringLiteral("table at %1%2")
                         .arg(table.left)
                         .arg(table.newPage ? QStringLiteral(", new page") : QString()));
        for (const TableRow& row : table.rows) {
            QString line = row.header ? QStringLiteral("header") : QStringLiteral("row");
            for (const TableCell& cell : row.cells) {
                // A side without width can't be seen, so its style counts as 0 and may change on
                // the way without failing the test.
                const auto side = [](double width, QTextFrameFormat::BorderStyle style) {
                    return QStringLiteral("%1*%2 ").arg(qRound(width * 15)).arg(width > 0 ? style : 0);
                };
                line += QStringLiteral(" | %1 ").arg(cell.width) +
                        side(cell.format.leftBorder(), cell.format.leftBorderStyle()) +
                        side(cell.format.topBorder(), cell.format.topBorderStyle()) + Seen(cell.text);
            }
            lines.append(line);
        }
    }
    return lines.join(u'\n').toStdString();
}

struct Case {
    // A function, so that the text is built when its test runs and not while kCases is
    // initialized.
    const char* name;
    std::function<std::vector<TextBlock>()> text;
};

class RoundTrip : public testing::TestWithParam<Case> {};

Paragraph Special() {
    // Backslash and braces are signs of RTF itself and must be escaped, the clef takes two UTF-16
    // units, and the space at the end must not be trimmed. U+2028 in the next run is a line break
    // inside the paragraph.
    Paragraph paragraph = Line(QStringLiteral("Żółć \\{ł}\t½ 𝄞 "));
    QTextCharFormat other = Letters(true);
    other.setFontFamilies({QStringLiteral("Próba")});
    other.setFontItalic(true);
    other.setFontUnderline(true);
    other.setForeground(QColor(200, 10, 20));
    other.setVerticalAlignment(QTextCharFormat::AlignSuperScript);
    paragraph.runs.push_back({QStringLiteral("2a\u2028b"), other});
    return paragraph;
}

Paragraph Placed() {
    Paragraph paragraph = Line(QStringLiteral("12 tekst"), Qt::AlignJustify);
    paragraph.format.setLeftMargin(FromTwips(300));
    // Takes the first line back to the margin, 300 - 300 = 0. With the number at the start the
    // paragraph looks like an item of a list, but must not come back as one.
    paragraph.format.setTextIndent(FromTwips(-300));
    paragraph.format.setTopMargin(FromTwips(20));
    paragraph.format.setLineHeight(150, QTextBlockFormat::ProportionalHeight);
    paragraph.format.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
    paragraph.format.setProperty(kStaysWithNext, true);
    return paragraph;
}

Paragraph Picture() {
    QImage image(4, 3, QImage::Format_RGB32);
    image.fill(QColor(10, 20, 30));
    Paragraph paragraph = Line(QStringLiteral("x"));
    paragraph.runs.push_back({{}, Letters(), image});
    return paragraph;
}

Paragraph Listed(int style) {
    Paragraph paragraph = Line(QStringLiteral("pozycja"));
    paragraph.listStyle = style;
    return paragraph;
}

// It is placed like an item of a list.
Paragraph Hanging() {
    Paragraph paragraph = Line(QStringLiteral("wcięty"));
    paragraph.format.setLeftMargin(FromTwips(360));
    paragraph.format.setTextIndent(FromTwips(-360));
    return paragraph;
}

// Two rows whose cells don't stand below each other, one that ends early, and a cell of two paragraphs.
TextTable Uneven() {
    TextTable table = Table(4);
    // These edges lie at 4000 and 6000 twips, those of the next row at 1000 and 2000.
    table.rows[1].cells = {Cell(QStringLiteral("a"), 4000), Cell(QStringLiteral("b"), 2000)};
    table.rows[2].cells = {Cell(QStringLiteral("c"), 1000), Cell(QStringLiteral("d"), 1000)};
    table.rows[3].cells[1].text.push_back(Line(QStringLiteral("druga")));
    table.rows[3].cells[2].format.setLeftBorderStyle(QTextFrameFormat::BorderStyle_Dotted);
    table.rows[3].cells[2].format.setTopBorder(0);
    return table;
}

TextTable OnNewPage() {
    TextTable table = Table(2);
    table.newPage = true;
    return table;
}

const Case kCases[] = {
    {"letters", [] { return std::vector<TextBlock>{Special()}; }},
    {"emptyLines",
     [] {
         // Empty lines at both ends show whether a paragraph is lost or added where a document
         // begins or ends.
         return std::vector<TextBlock>{Line({}), Line({}), Line(QStringLiteral("a")), Line({})};
     }},
    {"paragraph",
     [] {
         return std::vector<TextBlock>{Line({}), Placed()};
     }},
    {"picture", [] { return std::vector<TextBlock>{Picture()}; }},
    {"lists",
     [] {
         // The hanging paragraph comes right after real items and must not join their list.
         return std::vector<TextBlock>{Listed(QTextListFormat::ListDisc), Listed(QTextListFormat::ListDecimal),
                                       Hanging(), Line({})};
     }},
    {"tableAlone", [] { return std::vector<TextBlock>{Table(3)}; }},
    {"tableBetweenEmptyLines",
     [] {
         // Qt keeps a paragraph after a table in any case. Here the empty line is part of the text
         // and must come back, while tableAlone expects no paragraph at all.
         return std::vector<TextBlock>{Line({}), Table(3), Line({})};
     }},
    {"tablesThatTouch",
     [] {
         // Tables that touch must come back as two, neither merged nor parted by an empty line.
         return std::vector<TextBlock>{Table(2), Table(2), Line(QStringLiteral("a"))};
     }},
    {"unevenRows",
     [] {
         return std::vector<TextBlock>{Line(QStringLiteral("a")), Uneven()};
     }},
    {"tableOnNewPage",
     [] {
         return std::vector<TextBlock>{Line(QStringLiteral("a")), OnNewPage()};
     }},
};

}  // namespace

TEST_P(RoundTrip, LosesNothing) {
    const std::vector<TextBlock> text = GetParam().text();
    RichText first, second;
    // Six different numbers, so that two sides that change places are noticed.
    first.SetPage({.width = 16838, .height = 11906, .left = 700, .top = 800, .right = 900, .bottom = 1000});
    first.Append(text);
    AppendBlocks(first.Header(), text);
    // Compares before RTF is involved: if this fails, the loss is in AppendBlocks or BlocksOf and
    // not in the writing or reading.
    EXPECT_EQ(Seen(BlocksOf(first.Body())), Seen(text));

    ASSERT_TRUE(second.FromRtf(first.ToRtf()));
    EXPECT_EQ(Seen(BlocksOf(second.Body())), Seen(text));
    EXPECT_EQ(Seen(BlocksOf(second.Header())), Seen(text));
    EXPECT_TRUE(second.Footer().isEmpty());
    EXPECT_EQ(second.Page(), first.Page());
    // Writing what was read must give the same bytes, which also catches differences that Seen
    // doesn't describe.
    EXPECT_EQ(second.ToRtf(), first.ToRtf());
}

// The names become part of the test names, so they must be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Rtf, RoundTrip, testing::ValuesIn(kCases), [](const auto& info) { return info.param.name; });

// Pages don't show it either.
TEST(Rtf, AParagraphOfACellBeginsNoPage) {
    TextTable table = Table(3);
    table.rows[2].cells[0].text[0].format.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
    RichText first, second;
    first.Append({table});
    ASSERT_TRUE(second.FromRtf(first.ToRtf()));
    // The expected table is built without the page break, so the break has to be dropped on the
    // way and the rest kept.
    EXPECT_EQ(Seen(BlocksOf(second.Body())), Seen({Table(3)}));
}

TEST(Rtf, ReadsWhatOtherProgramsWrite) {
    const struct {
        const char* name;
        QByteArray rtf;
        QStringList text;
    } cases[] = {
        {"code page 1250", "{\\rtf1\\ansi\\ansicpg1250 \\'9c\\'b9 \\'bf\\par}", {QStringLiteral("śą ż")}},
        {"code page of the font",
         "{\\rtf1\\ansi\\ansicpg1250{\\fonttbl{\\f0\\fcharset0 A;}{\\f1\\fcharset238 B;}}m\\'b2\\f1 \\'b3\\par}",
         {QStringLiteral("m²ł")}},
        {"fallbacks of two characters", "{\\rtf1\\uc2 a\\u322 l/b{\\uc0\\u322}c}", {QStringLiteral("ałbłc")}},
        {"what is not text",
         "{\\rtf1{\\stylesheet{\\s1 Styl;}}{\\info{\\author X}}{\\*\\unknown y}a{\\field{\\*\\fldinst PAGE}{\\fldrslt "
         "7}}\\bin3 {}}b}",
         {QStringLiteral("a7b")}},
        {"row described twice",
         "{\\rtf1\\trowd\\cellx900\\cellx1900\\pard\\intbl a\\cell b\\cell{\\trowd\\cellx900\\cellx1900\\row}\\pard "
         "c\\par}",
         {QStringLiteral("a|b"), QStringLiteral("c")}},
        {"nested table",
         "{\\rtf1\\trowd\\cellx900\\pard\\intbl\\itap2 "
         "in\\nestcell{\\*\\nesttableprops\\trowd\\cellx9\\nestrow}\\itap1 out\\cell\\row}",
         {QStringLiteral("in¶out")}},
    };
    // A row whose description is repeated before \row must still come out once. The text of a
    // nested table becomes a paragraph of the cell around it, hence in¶out.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto text = ReadRtf(c.rtf);
        ASSERT_TRUE(text);
        QStringList lines;
        for (const TextBlock& block : text->body) {
            if (const auto* paragraph = std::get_if<Paragraph>(&block)) lines.append(paragraph->Text());
            if (const auto* table = std::get_if<TextTable>(&block))
                for (const TableRow& row : table->rows) {
                    QStringList cells;
                    for (const TableCell& cell : row.cells) {
                        QStringList parts;
                        for (const Paragraph& paragraph : cell.text) parts.append(paragraph.Text());
                        cells.append(parts.join(u'¶'));
                    }
                    lines.append(cells.join(u'|'));
                }
        }
        EXPECT_EQ(lines.join(u'\n').toStdString(), c.text.join(u'\n').toStdString());
    }
}

TEST(Rtf, DamagedFileChangesNothing) {
    RichText text;
    text.Append({Table(30)});
    const QByteArray whole = text.ToRtf();
    // Nothing at all, text without the RTF signature, the first half of a file, a file that lacks
    // only its last character, and braces nested 5000 deep.
    for (const QByteArray& damaged : {QByteArray(), QByteArray("zwykly tekst"), whole.first(whole.size() / 2),
                                      whole.chopped(1), QByteArray("{\\rtf1") + QByteArray(5000, '{')}) {
        EXPECT_FALSE(text.FromRtf(damaged));
        // A failed read must leave the old text whole, so nothing may be replaced before the end
        // of the file is reached.
        EXPECT_EQ(text.ToRtf(), whole);
    }
}

TEST(Rtf, AbsurdNumbersDoNoHarm) {
    for (const char* word : {"margl-", "paperh", "cellx-", "li", "sb", "picwgoal"}) {
        RichText text;
        // Words that end in a minus get the negative number. 2147483647 is the largest 32-bit int,
        // so adding to it or multiplying it carelessly would overflow.
        const QByteArray absurd = QByteArray("\\") + word + "2147483647";
        EXPECT_TRUE(text.FromRtf("{\\rtf1\\trowd" + absurd + "\\cellx2000 a\\cell\\row\\pard" + absurd + " b\\par}"));
        // Counting the pages makes the layout work with these numbers too, not just the reader.
        EXPECT_GT(text.PageCount(), 0);
    }
}

// Rows whose edges nearly meet, and cells of next to no width, as other programs write them.
TEST(Rtf, ThinCellsKeepTheirText) {
    TextTable table = Table(3);
    // The right edges lie at 2010, 2013, 2013 and 2025 twips: c has no width at all, and b and d
    // are thinner than a letter.
    table.rows[1].cells = {Cell(QStringLiteral("a"), 2010), Cell(QStringLiteral("b"), 3), Cell(QStringLiteral("c"), 0),
                           Cell(QStringLiteral("d"), 12)};
    RichText text;
    text.Append({table});
    const auto blocks = BlocksOf(text.Body());
    QString row;
    for (const TableCell& cell : std::get<TextTable>(blocks[0]).rows[1].cells) row += cell.text[0].Text();
    // Checks the order as well as the letters: no cell may vanish, merge with its neighbour or
    // change places.
    EXPECT_EQ(row, QStringLiteral("abcd"));
}
