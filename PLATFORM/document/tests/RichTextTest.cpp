/*
 * Checks how texts are split into pages, joined under headers and printed, by asking a RichText
 * where things stand. The tests fill it with sample lines and tables, find a block by its words or
 * number and compare its rectangle with the edges of the page. Rectangles are in pixels of the
 * current resolution, which OnPage turns into twips; where a test uses 15 instead, it counts on 96
 * dots to the inch, 1440 / 96. Picture draws a part of the layout for tests that must look at
 * pixels.
 */
#include "PLATFORM/document/RichText.h"

#include <gmock/gmock.h>

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>
#include <QRegularExpression>

#include "PLATFORM/document/tests/Samples.h"

using namespace platform;
using namespace platform::samples;
using namespace Qt::StringLiterals;

namespace {

// Whole words keep 1:0 from being found inside 11:0. Text that isn't in the body gives an empty
// rectangle at 0, 0.
QRectF Place(RichText& text, const QString& of) {
    const QTextCursor found = text.Body().find(of, 0, QTextDocument::FindWholeWords);
    return found.isNull() ? QRectF() : text.Layout().blockBoundingRect(found.block());
}

// In the page's own coordinates, twips.
double OnPage(RichText& text, double y, int page) {
    // At 96 dots to the inch, 100 pixels below the top of the page give 100 * 1440 / 96 = 1500
    // twips.
    return (y - text.Layout().PageRect(page).top()) * 1440 / text.Layout().Resolution();
}

QImage Picture(RichText& text, const QRectF& part) {
    QImage image(part.size().toSize(), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.translate(-part.topLeft());
    QAbstractTextDocumentLayout::PaintContext context;
    context.clip = part;
    text.Layout().draw(&painter, context);
    return image;
}

int PagesIn(const QByteArray& pdf) {
    // The word boundary keeps the /Pages nodes of the page tree out of the count.
    return int(QString::fromLatin1(pdf).count(QRegularExpression(QStringLiteral("/Type /Page\\b(?!s)"))));
}

}  // namespace

// Row 0 is the repeated header, so the loop starts at 1. A row that begins below the foot of the
// current page must be the first of the next one, one header height under the top margin of 1440
// twips. Rows must end above the bottom margin, at 16838 - 1440 = 15398, with 10 twips to spare.
TEST(Pages, RowsStayWholeBelowTheRepeatedHeader) {
    RichText text;
    text.Append({Line(QStringLiteral("tytuł")), Table(150), Line(QStringLiteral("koniec"))});
    ASSERT_EQ(text.PageCount(), 3);
    const double header = Place(text, QStringLiteral("0:0")).height();
    int page = 0, rows = 0;
    for (int r = 1; r < 150; ++r) {
        const QRectF row = Place(text, QStringLiteral("%1:0").arg(r));
        if (row.top() > text.Layout().PageRect(page).bottom()) {
            EXPECT_NEAR(OnPage(text, row.top() - header, ++page), 1440, 20);
            // Fails if rows move to the next page while this one still has much room.
            EXPECT_GT(rows, 50);
            rows = 0;
        }
        EXPECT_GE(OnPage(text, row.top(), page), 1440);
        EXPECT_LE(OnPage(text, row.bottom(), page), 16838 - 1440 + 10);
        ++rows;
    }
    EXPECT_EQ(page, 2);
}

// Screens round letters to whole pixels; a line must still hold the same words as on paper.
TEST(Pages, LinesAndPagesAreTheSameOnEveryDevice) {
    RichText text;
    std::vector<TextBlock> blocks;
    const Qt::Alignment alignments[] = {Qt::AlignLeft, Qt::AlignRight, Qt::AlignHCenter, Qt::AlignJustify};
    // The remainders run out of step, so the lines mix one to seven sentences, four alignments,
    // two fonts, sizes of 8 to 12 points and pictures in many combinations.
    for (int i = 0; i < 120; ++i) {
        Paragraph line =
            Line(QStringLiteral("Punkty osnowy\twyrównano razem z siecią, oceną i ul. Łąki 1/2. ").repeated(i % 7 + 1),
                 alignments[i % 4]);
        line.runs[0].format.setFontFamilies(
            {i % 3 ? QStringLiteral("Liberation Serif") : QStringLiteral("Courier New")});
        line.runs[0].format.setFontPointSize(8 + i % 5);
        if (i % 6 == 0) line.runs.push_back({{}, {}, QImage(400, 40, QImage::Format_RGB32)});
        blocks.emplace_back(line);
    }
    text.Append(blocks);
    const auto lines = [&] {
        std::vector<std::pair<int, double>> all;  // letters and the line they stand on, in twips
        for (QTextBlock block = text.Body().begin(); block.isValid(); block = block.next()) {
            const QRectF rect = text.Layout().blockBoundingRect(block);
            const QTextLayout& layout = *block.layout();
            for (int i = 0; i < layout.lineCount(); ++i) {
                const QTextLine line = layout.lineAt(i);
                const double y = rect.top() + line.y() + line.ascent();
                all.emplace_back(line.textLength(), y * 1440 / text.Layout().Resolution());
            }
        }
        return all;
    };
    text.SetResolution(1440);
    const auto onPaper = lines();
    for (const int dpi : {20, 40, 48, 72, 96, 120, 150, 600, 1200}) {
        text.SetResolution(dpi);
        const auto here = lines();
        // Stops on a different number of lines, because the loop below uses one index for both
        // lists.
        ASSERT_EQ(here.size(), onPaper.size()) << dpi;
        for (std::size_t i = 0; i < here.size(); ++i) {
            EXPECT_EQ(here[i].first, onPaper[i].first) << dpi << ", line " << i;
            // The tolerance is one pixel in twips: 72 at 20 dots to the inch, 1.2 at 1200.
            EXPECT_NEAR(here[i].second, onPaper[i].second, 1440.0 / dpi) << dpi << ", line " << i;
        }
    }
}

// Slides a date, a title and a line of text over the page break by putting 30 to 79 lines before
// them. Wherever the title lands, its neighbours on both sides must be on the same page.
TEST(Pages, ATitleIsNotAloneAtTheFootOfAPage) {
    const auto page = [](RichText& text, const QTextBlock& block) {
        return text.Layout().blockBoundingRect(block).top() > text.Layout().PageRect(0).bottom();
    };
    bool wasFirst = false, wasSecond = false;
    for (int lines = 30; lines < 80; ++lines) {
        RichText text;
        std::vector<TextBlock> blocks(lines, Line(QStringLiteral("1"), Qt::AlignLeft));
        Paragraph date = Line(QStringLiteral("Data: 12-05-2026"), Qt::AlignLeft);
        date.format.setProperty(kStaysWithNext, true);
        blocks.emplace_back(date);
        blocks.emplace_back(Line(QStringLiteral("Punkty główne łuku"), Qt::AlignHCenter));
        blocks.emplace_back(Line(QStringLiteral("R = 300"), Qt::AlignLeft));
        text.Append(blocks);
        // Block numbers start at 0: after 30 lines, numbered 0 to 29, the date is 30 and the title
        // 31.
        const QTextBlock title = text.Body().findBlockByNumber(lines + 1);
        EXPECT_EQ(page(text, title), page(text, title.next())) << lines;
        EXPECT_EQ(page(text, title), page(text, title.previous())) << lines;
        (page(text, title) ? wasSecond : wasFirst) = true;
    }
    // Unless the title was seen on both pages, the loop never crossed the break and the checks
    // above prove nothing.
    EXPECT_TRUE(wasFirst && wasSecond);
}

TEST(Pages, TabsStandAtTheSamePlacesOnEveryDevice) {
    RichText text;
    text.Append({Line(QStringLiteral("X\tY\tH"))});
    for (const int dpi : {72, 96, 600, 1440}) {
        text.SetResolution(dpi);
        const QTextBlock block = text.Body().begin();
        // Called only to have the block laid out at the new resolution before its lines are read.
        text.Layout().blockBoundingRect(block);
        ASSERT_EQ(block.layout()->lineCount(), 1) << dpi;
        // Positions 2 and 4 are the Y and the H, each just after a tab, and belong at 720 and 1440
        // twips.
        for (const int tab : {1, 2})
            EXPECT_NEAR(block.layout()->lineAt(0).cursorToX(2 * tab) * 1440 / dpi, 720 * tab, 20) << dpi;
    }
}

TEST(Pages, ANumberStandsBeforeItsTextAtEveryZoom) {
    RichText text;
    Paragraph item = Line({});
    item.listStyle = QTextListFormat::ListDecimal;
    // Ten items give the last one a number of two digits. They hold no text, so the number is the
    // only ink in the picture.
    text.Append(std::vector<TextBlock>(10, item));
    for (const int dpi : {48, 96, 192}) {
        text.SetResolution(dpi);
        const QImage image = Picture(text, text.Layout().blockBoundingRect(text.Body().lastBlock()));
        const auto isBlank = [&](int x) {
            for (int y = 0; y < image.height(); ++y)
                if (image.pixelColor(x, y) != QColor(Qt::white)) return false;
            return true;
        };
        // Looks from the right for the last column with ink. At 96 dots to the inch, column 21
        // gives 21 * 72 / 96 = 15.75 points.
        int end = image.width() - 1;
        while (end > 0 && isBlank(end)) --end;
        EXPECT_NEAR(end * 72.0 / dpi, 16, 3) << dpi;  // of 18 points
    }
}

TEST(Pages, ABulletIsNoFullStop) {
    RichText text;
    Paragraph item = Line({});
    item.listStyle = QTextListFormat::ListDisc;
    text.Append({item});
    text.SetResolution(192);
    const QImage image = Picture(text, text.Layout().blockBoundingRect(text.Body().firstBlock()));
    int top = 0;
    const auto isBlank = [&](int y) {
        for (int x = 0; x < image.width(); ++x)
            if (image.pixelColor(x, y) != QColor(Qt::white)) return false;
        return true;
    };
    while (top < image.height() && isBlank(top)) ++top;
    // A full stop would have its first ink low, near the baseline. A blank picture leaves top at
    // the full height and fails too.
    EXPECT_LT(top, image.height() / 2);
}

TEST(Pages, HigherHeaderPushesTheTextDown) {
    RichText text;
    text.Append({Line(QStringLiteral("tekst"))});
    const double before = Place(text, QStringLiteral("tekst")).top();
    AppendBlocks(text.Header(), std::vector<TextBlock>(8, Line(QStringLiteral("nagłówek"))));
    const double height = 8 * Place(text, QStringLiteral("tekst")).height() * 15;
    EXPECT_NEAR(Place(text, QStringLiteral("tekst")).top() - before, (720 + height - 1440) / 15, 1);
    // Clear has to empty the header too, or the new text would still stand lower.
    text.Clear();
    text.Append({Line(QStringLiteral("tekst"))});
    EXPECT_NEAR(Place(text, QStringLiteral("tekst")).top(), before, 0.01);
}

TEST(Pages, RowHigherThanAPageLosesNoLine) {
    RichText text;
    TextTable table = Table(3);
    table.rows[0].cells[2].format.setBackground(Qt::red);
    table.rows[1].cells[1].text.assign(100, Line(QStringLiteral("linia")));
    text.Append({table, Line(QStringLiteral("koniec"))});
    double bottom = 0;
    for (QTextBlock block = text.Body().begin(); block.isValid(); block = block.next()) {
        if (block.text() != QStringLiteral("linia")) continue;
        const QRectF line = text.Layout().blockBoundingRect(block);
        // Gives 0 for a line above the start of page 1 and 1 for one below it. The middle of the
        // line is used because rounding could put its top on the wrong side of an edge.
        const int page = int(line.center().y() / text.Layout().PageRect(1).top());
        EXPECT_GE(line.top(), bottom - 0.01);
        EXPECT_GE(OnPage(text, line.top(), page), 1440);
        EXPECT_LE(OnPage(text, line.bottom(), page), 16838 - 1440);
        bottom = line.bottom();
    }
    EXPECT_GE(Place(text, QStringLiteral("2:0")).top(), bottom);
    EXPECT_EQ(text.PageCount(), 2);

    // nor does the repeated header cover one
    const auto isRedAtTheTop = [&](int page) {
        const QImage image = Picture(text, text.Layout().PageRect(page));
        // 96 pixels are the top margin, and 3 more reach into the first row of the page: the red
        // header cell on page 0, the rest of the high row on page 1.
        return image.pixelColor(image.width() / 2, 1440 / 15 + 3) == QColor(Qt::red);
    };
    EXPECT_TRUE(isRedAtTheTop(0));
    EXPECT_FALSE(isRedAtTheTop(1));
}

// A click on a letter finds that letter, in paragraphs and cells, on every page.
TEST(Pages, ClickFindsTheLetter) {
    RichText text;
    text.Append({Line(QStringLiteral("zdanie, które ma kilka linii ").repeated(9)), Table(120),
                 Line(QStringLiteral("koniec"))});
    for (int position = 0; position < text.Body().characterCount() - 1; position += 7) {
        const QTextBlock block = text.Body().findBlock(position);
        const QRectF rect = text.Layout().blockBoundingRect(block);
        const QTextLine line = block.layout()->lineForTextPosition(position - block.position());
        // A fuzzy hit goes to the nearest gap between letters, so the point is only one pixel
        // right of the letter's left edge; further right it could give the next position.
        const QPointF letter(line.cursorToX(position - block.position()) + 1, line.y() + line.height() / 2);
        const int hit = text.Layout().hitTest(rect.topLeft() + letter, Qt::FuzzyHit);
        EXPECT_EQ(hit, position) << block.text().toStdString();
    }
}

TEST(Pages, TypingInATableMovesWhatFollows) {
    RichText text;
    text.Append({Table(20), Line(QStringLiteral("koniec"))});
    const double before = Place(text, QStringLiteral("koniec")).top();
    // The match comes back selected, so the long text replaces it. Row 17 contains 7:1 as well,
    // but stands further down.
    QTextCursor cursor = text.Body().find(QStringLiteral("7:1"));
    cursor.insertText(QStringLiteral("bardzo długi opis, który nie mieści się w jednej linii komórki"));
    EXPECT_GT(Place(text, QStringLiteral("koniec")).top(), before + 10);
    text.Body().undo();
    EXPECT_NEAR(Place(text, QStringLiteral("koniec")).top(), before, 0.01);
}

// A list tells of changes in all its lines, also in those that go with the same change.
TEST(Pages, TextInPlaceOfANumberedTableLeavesTheLinesBeforeIt) {
    RichText text;
    text.Append({Line(QStringLiteral("tytuł")), Line(QStringLiteral("punkt")), Table(4), Line(QStringLiteral("punkt")),
                 Line(QStringLiteral("punkt"))});
    const QRectF title = Place(text, QStringLiteral("tytuł"));
    QTextCursor cursor = text.Body().find(QStringLiteral("punkt"));
    // Reaches to the end of the document, so the list has lines on both sides of the table.
    cursor.movePosition(QTextCursor::End, QTextCursor::KeepAnchor);
    cursor.createList(QTextListFormat::ListDecimal);
    // This selection starts in a cell and runs past the table, so one insertion replaces cells and
    // lines of the list together.
    cursor = text.Body().find(QStringLiteral("1:1"));
    cursor.movePosition(QTextCursor::End, QTextCursor::KeepAnchor);
    cursor.insertText(QStringLiteral("nowy"));
    EXPECT_EQ(Place(text, QStringLiteral("tytuł")), title);
}

// The last paragraph takes the new text and gives it back; Qt doesn't tell that it changes.
TEST(Pages, TextThatComesBackIsSetAnew) {
    RichText text;
    Paragraph item = Line(QStringLiteral("punkt"));
    item.listStyle = QTextListFormat::ListDecimal;
    text.Append({item, Table(2)});
    QTextCursor all(&text.Body());
    all.select(QTextCursor::Document);
    // Makes the removal and the insertion one step, which the single undo below takes back.
    all.beginEditBlock();
    all.removeSelectedText();
    all.insertText(QStringLiteral("nowy"));
    all.endEditBlock();
    // Lays out the four new letters first; without that there would be no old lines for the undo
    // to leave behind.
    text.Layout().blockBoundingRect(text.Body().lastBlock());
    text.Body().undo();
    const QTextBlock last = text.Body().lastBlock();
    text.Layout().blockBoundingRect(last);
    ASSERT_EQ(last.text(), QString());
    EXPECT_EQ(last.layout()->lineAt(0).textLength(), 0);
}

TEST(Joining, EachTextStandsUnderItsOwnHeader) {
    // Two reports share the first line of their header and footer and differ in the second, which
    // names the street.
    const auto report = [](const QString& street) {
        RtfText text{{},
                     {Line(u"Wykaz"_s + street)},
                     {Line(u"Firma"_s), Line(street)},
                     {Line(u"Druk"_s), Line(u"S-"_s + street)}};
        BeginPage(text.body.front());
        return text;
    };
    const RtfText plain{{16838, 11906}, {Line(u"Opis"_s)}, {}, {}};
    const struct {
        std::vector<RtfText> texts;
        QString header, body;
        int pages, width;
    } cases[] = {
        {{report(u"Lipowa"_s), report(u"Polna"_s)},
         u"Firma"_s,
         u"Lipowa\nWykazLipowa\nPolna\nWykazPolna\nS-Polna"_s,
         2,
         11906},
        {{report(u"Lipowa"_s), plain}, {}, u"Firma\nLipowa\nWykazLipowa\nOpis"_s, 1, 16838},
        {{plain, report(u"Lipowa"_s)}, {}, u"Opis\nFirma\nLipowa\nWykazLipowa"_s, 2, 16838},
    };
    // In the first case both headers open with Firma, which stays the header; the streets differ
    // and go into the body, each above its own text. Beside a text without a header nothing is
    // shared, so the report's whole header moves. The footer kept is the first report's, and
    // S-Polna follows the body it belongs to. A page break at the very start adds no page, so the
    // report counts one page when first and begins a second after Opis.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.body.toStdString());
        RichText text;
        text.Take({}, c.texts);
        EXPECT_EQ(text.Header().toPlainText(), c.header);
        EXPECT_EQ(text.Body().toPlainText(), c.body);
        EXPECT_EQ(text.Footer().toPlainText(), u"Druk\nS-Lipowa"_s);
        EXPECT_EQ(text.PageCount(), c.pages);
        EXPECT_EQ(text.Page().width, c.width) << "frames drawn with letters need the widest sheet";
    }
}

TEST(Joining, ATableDrawnWithLettersIsNotBroken) {
    // A frame of 75 letters fits the narrow sheet, one of 76 makes it take the wider one. Lines
    // that start with | or +- count as frames; one that starts with 1 may wrap and leaves the
    // sheet alone.
    for (const auto& [start, letters, width] :
         {std::tuple(u"|"_s, 75, 11906), {u"|"_s, 76, 16838}, {u"+-"_s, 76, 16838}, {u"1"_s, 76, 11906}}) {
        RichText text;
        text.MakeRoomFor({{16838, 11906}, {Line(start.leftJustified(letters, u'-'))}, {}, {}});
        EXPECT_EQ(text.Page().width, width) << start.toStdString() << letters;
    }
    // Where none has room, smaller margins stay as they were asked for.
    RichText text;
    text.SetPage({.left = 500, .right = 500});
    text.MakeRoomFor({{}, {Line(u"|"_s.leftJustified(100, u'-'))}, {}, {}});
    EXPECT_EQ(text.Page().left, 500);
}

TEST(Printing, AllOddOrEvenPages) {
    RichText text;
    text.Append({Table(250)});
    ASSERT_EQ(text.PageCount(), 5);
    // Here 0 as the last page means up to the end. Of five pages 1, 3 and 5 are odd, 2 and 4 even.
    const struct {
        RichText::Pages pages;
        int from, to, printed;
    } cases[] = {{RichText::Pages::All, 1, 0, 5},
                 {RichText::Pages::Odd, 1, 0, 3},
                 {RichText::Pages::Even, 1, 0, 2},
                 {RichText::Pages::All, 2, 3, 2}};
    for (const auto& c : cases) {
        QBuffer pdf;
        pdf.open(QIODevice::WriteOnly);
        {
            QPdfWriter writer(&pdf);
            EXPECT_TRUE(text.Print(writer, c.pages, c.from, c.to));
        }
        EXPECT_EQ(PagesIn(pdf.data()), c.printed);
    }
    // The folder doesn't exist, so the file can't be opened and Print has to report it.
    QPdfWriter nowhere(QStringLiteral("/nie/ma/takiego/folderu.pdf"));
    EXPECT_FALSE(text.Print(nowhere));
}
