/*
 * Turns paragraphs, tables and pictures into the bytes of an RTF file. Header, footer and body are
 * written into one buffer first, because fonts and colours get their numbers as they are met; the
 * tables that list them are built afterwards and put in front. Control words for paragraphs and
 * letters stay in force in RTF, so the writer remembers the last ones and writes them again only
 * on a change. Formats already translated are found by comparison and not translated twice.
 */
#include <QBuffer>
#include <QTextListFormat>
#include <unordered_map>

#include "PLATFORM/document/Rtf.h"
#include "PLATFORM/text/CodePage.h"

namespace platform {
namespace {

int Twips(double pixels) { return qRound(pixels * kTwipsPerPixel); }

class Writer {
public:
    QByteArray Write(const RtfText& text) {
        if (!text.header.empty()) Group("{\\header ", text.header);
        if (!text.footer.empty()) Group("{\\footer ", text.footer);
        Blocks(text.body);
        return "{\\rtf1\\ansi\\ansicpg1250\\uc1\\deff0" + Fonts() + Colors() + Subject(text.subject) + Page(text.page) +
               fOut + "}";
    }

private:
    struct CellStyle {
        QTextTableCellFormat format;
        QByteArray words;
    };
    struct LetterStyle {
        QTextCharFormat format;
        QByteArray words;
    };

    void Word(const char* word) { fOut += word; }
    void Word(const char* word, int value) { fOut.append(word).append(QByteArray::number(value)); }

    // Closing the group makes a reader drop the formats set inside it, so the remembered words are
    // cleared too. Otherwise a body paragraph formatted like the last one of the header would get
    // no words of its own.
    void Group(const char* start, const std::vector<TextBlock>& blocks) {
        Word(start);
        Blocks(blocks);
        Word("}\n");
        fParagraph.clear();
        fLetters.clear();
    }

    void Blocks(const std::vector<TextBlock>& blocks) {
        bool afterTable = false;
        for (const TextBlock& block : blocks) {
            const auto* table = std::get_if<TextTable>(&block);
            if (table && afterTable) Word("{\\*\\tableend}");  // two tables that touch stay two for us
            if (table)
                Table(*table);
            else
                Text(std::get<Paragraph>(block), false, false), Word("\\par\n");
            afterTable = table;
        }
    }

    void Table(const TextTable& table) {
        bool newPage = table.newPage;
        for (const TableRow& row : table.rows) {
            Word("\\trowd\\trgaph0\\trkeep\\trleft", table.left);
            if (row.header) Word("\\trhdr");
            int right = table.left;
            // RTF wants the definitions of all cells in a row before their text, and the words of
            // a cell before the \cellx that ends its definition; hence two passes.
            for (const TableCell& cell : row.cells) {
                fOut += CellWords(cell.format);
                // \cellx takes the right edge, not the width: with left 100 and widths 2000 and
                // 3000 it is 2100, then 5100.
                Word("\\cellx", right += cell.width);
            }
            Word("\n");
            for (const TableCell& cell : row.cells) {
                for (std::size_t i = 0; i < cell.text.size(); ++i) {
                    // \par only separates paragraphs here, as \cell ends the last one; one more
                    // would add an empty line to the cell.
                    if (i > 0) Word("\\par\n");
                    Text(cell.text[i], true, newPage);
                    // The break belongs to the first paragraph written for the table; left on, it
                    // would be asked for again in each later one.
                    newPage = false;
                }
                Word("\\cell ");
            }
            Word("\\row\n");
        }
    }

    // The reference points into fCells and holds only until another format is added, as the vector
    // may then move. Table copies the words at once.
    const QByteArray& CellWords(const QTextTableCellFormat& format) {
        for (const CellStyle& style : fCells)
            if (style.format == format) return style.words;
        QByteArray words;
        const auto side = [&](const char* name, double width, QTextFrameFormat::BorderStyle style,
                              const QBrush& brush) {
            if (width <= 0 || style == QTextFrameFormat::BorderStyle_None) return;
            // Dotted and dashed lines have their own words; other visible styles, double for
            // instance, become a single line.
            const char* line = style == QTextFrameFormat::BorderStyle_Dotted   ? "\\brdrdot"
                               : style == QTextFrameFormat::BorderStyle_Dashed ? "\\brdrdash"
                                                                               : "\\brdrs";
            words.append(name).append(line).append("\\brdrw").append(QByteArray::number(Twips(width)));
            if (brush.style() != Qt::NoBrush) words.append("\\brdrcf").append(QByteArray::number(Color(brush)));
        };
        if (format.verticalAlignment() == QTextCharFormat::AlignMiddle) words += "\\clvertalc";
        if (format.verticalAlignment() == QTextCharFormat::AlignBottom) words += "\\clvertalb";
        side("\\clbrdrt", format.topBorder(), format.topBorderStyle(), format.topBorderBrush());
        side("\\clbrdrl", format.leftBorder(), format.leftBorderStyle(), format.leftBorderBrush());
        side("\\clbrdrb", format.bottomBorder(), format.bottomBorderStyle(), format.bottomBorderBrush());
        side("\\clbrdrr", format.rightBorder(), format.rightBorderStyle(), format.rightBorderBrush());
        if (format.background().style() != Qt::NoBrush)
            words.append("\\clcbpat").append(QByteArray::number(Color(format.background())));
        return fCells.emplace_back(format, words).words;
    }

    // Its words are written when they differ from the paragraph's before: files of long tables stay half as large.
    void Text(const Paragraph& paragraph, bool inTable, bool newPage) {
        QByteArray words = ParagraphWords(paragraph, inTable);
        if (newPage) words += "\\pagebb";
        // A bulleted and a numbered paragraph can have equal words, since both are indented alike,
        // so the list style is compared as well.
        if (words != fParagraph || paragraph.listStyle != fList) fOut += words + ' ';
        fParagraph = words;
        fList = paragraph.listStyle;
        if (fList) ListWords(fList);
        // An empty paragraph has no run to set its letters, so its mark does; otherwise its line
        // would take its height from the text before.
        if (paragraph.runs.empty()) Letters(paragraph.mark);
        for (const TextRun& run : paragraph.runs) {
            Letters(run.format);
            if (run.picture.isNull())
                Letters(run.text);
            else
                Picture(run);
        }
    }

    static QByteArray ParagraphWords(const Paragraph& paragraph, bool inTable) {
        const QTextBlockFormat& format = paragraph.format;
        QByteArray words = inTable ? "\\pard\\intbl" : "\\pard";
        // Zero can be left out because \pard, which starts the words, has just reset these values.
        const auto number = [&](const char* word, int value) {
            if (value != 0) words.append(word).append(QByteArray::number(value));
        };
        const Qt::Alignment alignment = format.alignment();
        words += alignment & Qt::AlignHCenter   ? "\\qc"
                 : alignment & Qt::AlignRight   ? "\\qr"
                 : alignment & Qt::AlignJustify ? "\\qj"
                                                : "\\ql";
        // The whole list paragraph moves in by kListIndent and its first line back by as much, so
        // the bullet or number hangs in front of the text.
        const int list = paragraph.listStyle ? kListIndent : 0;
        number("\\li", Twips(format.leftMargin()) + format.indent() * kListIndent + list);
        number("\\ri", Twips(format.rightMargin()));
        number("\\fi", Twips(format.textIndent()) - list);
        number("\\sb", Twips(format.topMargin()));
        number("\\sa", Twips(format.bottomMargin()));
        // With \slmult1, \sl counts 240 as single spacing: 150 percent gives 150 * 2.4 = 360.
        if (format.lineHeightType() == QTextBlockFormat::ProportionalHeight && format.lineHeight() != 100)
            number("\\slmult1\\sl", qRound(format.lineHeight() * 2.4));
        for (const QTextOption::Tab& tab : format.tabPositions()) number("\\tx", Twips(tab.position));
        // In a table the break comes from the newPage argument of Text instead.
        if (!inTable && format.pageBreakPolicy() & QTextFormat::PageBreak_AlwaysBefore) words += "\\pagebb";
        if (format.boolProperty(kStaysWithNext)) words += "\\keepn";
        return words;
    }

    // Written for each list paragraph, even when its other words are unchanged. The \pntext group
    // serves readers that don't know \pn; the others make the number or bullet themselves.
    void ListWords(int style) {
        if (style == QTextListFormat::ListDecimal)
            Word("{\\pntext -\\tab}{\\*\\pn\\pnlvlbody\\pndec\\pnstart1\\pnindent360{\\pntxta .}}");
        else
            Word("{\\pntext -\\tab}{\\*\\pn\\pnlvlblt\\pnindent360{\\pntxtb\\'95}}");
    }

    // The words start with \plain, which resets the letter attributes, so nothing has to be
    // switched off one by one. They outlast \par and \pard, hence fLetters is kept from one
    // paragraph to the next.
    void Letters(const QTextCharFormat& format) {
        const QByteArray& words = LetterWords(format);
        if (words != fLetters) fOut += words;
        fLetters = words;
    }

    const QByteArray& LetterWords(const QTextCharFormat& format) {
        for (const LetterStyle& style : fStyles)
            if (style.format == format) return style.words;
        QByteArray words = "\\plain\\f" + QByteArray::number(Font(format));
        // \fs counts half points: 10.5 pt gives 21. A format without a point size gets 20, which
        // is 10 pt.
        words += "\\fs" + QByteArray::number(format.fontPointSize() > 0 ? qRound(format.fontPointSize() * 2) : 20);
        if (format.fontWeight() >= QFont::DemiBold) words += "\\b";
        if (format.fontItalic()) words += "\\i";
        if (format.fontUnderline()) words += "\\ul";
        if (format.fontStrikeOut()) words += "\\strike";
        if (format.verticalAlignment() == QTextCharFormat::AlignSuperScript) words += "\\super";
        if (format.verticalAlignment() == QTextCharFormat::AlignSubScript) words += "\\sub";
        if (format.foreground().style() != Qt::NoBrush)
            words += "\\cf" + QByteArray::number(Color(format.foreground()));
        if (format.background().style() != Qt::NoBrush)
            words += "\\chcbpat" + QByteArray::number(Color(format.background()));
        // The space ends the last control word; without it the text "5" after \fs20 would be read
        // as \fs205.
        return fStyles.emplace_back(format, words + " ").words;
    }

    void Letters(const QString& text) {
        for (const QChar c : text) {
            switch (c.unicode()) {
                case u'\\':
                case u'{':
                case u'}':
                    fOut.append('\\').append(char(c.unicode()));
                    break;
                case u'\t':
                    Word("\\tab ");
                    break;
                case u'\n':
                case QChar::LineSeparator:
                    Word("\\line ");
                    break;
                case QChar::Nbsp:
                    Word("\\~");
                    break;
                default:
                    c.unicode() < 0x80 ? void(fOut.append(char(c.unicode()))) : void(fOut += Foreign(c));
            }
        }
    }

    // The letter itself, and what a program shows that knows no others than those of its code page.
    const QByteArray& Foreign(QChar c) {
        QByteArray& words = fForeign[c.unicode()];
        if (words.isEmpty()) {
            const QByteArray plain = c.isSurrogate() ? "?" : EncodeReplacing(QString(c));
            words = "\\u" + QByteArray::number(qint16(c.unicode())) + (plain == "?" ? plain : "\\'" + plain.toHex());
        }
        return words;
    }

    void Picture(const TextRun& run) {
        QByteArray png;
        QBuffer buffer(&png);
        run.picture.save(&buffer, "PNG");
        // \picw and \pich count the pixels of the image, the goals give its size on paper. An
        // image 300 pixels wide with a format width of 150 is shown at half size but keeps its
        // pixels.
        const QTextImageFormat format = run.format.toImageFormat();
        Word("{\\pict\\pngblip\\picw", run.picture.width());
        Word("\\pich", run.picture.height());
        Word("\\picwgoal", Twips(format.width() > 0 ? format.width() : run.picture.width()));
        Word("\\pichgoal", Twips(format.height() > 0 ? format.height() : run.picture.height()));
        // The space keeps the hex digits from running into the number of \pichgoal.
        fOut += " " + png.toHex() + "}";
    }

    // The number is the place in fFonts, and Fonts lists the names in that order, so names may be
    // appended but not moved or removed.
    int Font(const QTextCharFormat& format) {
        const QString name = format.fontFamilies().toStringList().value(0, QStringLiteral("Courier New"));
        if (!fFonts.contains(name)) fFonts.append(name);
        return int(fFonts.indexOf(name));
    }

    // Numbers begin at 1 because Colors opens its table with an empty entry, number 0, the
    // reader's default colour. rgb() ignores transparency, so colours that differ only in alpha
    // share an entry.
    int Color(const QBrush& brush) {
        const QRgb color = brush.color().rgb();
        if (!fColors.contains(color)) fColors.append(color);
        return int(fColors.indexOf(color)) + 1;
    }

    QByteArray Subject(const QString& subject) {
        return subject.isEmpty() ? QByteArray() : "{\\info{\\subject " + Written(subject) + "}}\n";
    }

    // Uses Letters for text that goes outside the body: fOut is parked in fSpare, the escaped text
    // lands in the empty buffer, and the second swap brings the body back. fSpare must be empty on
    // entry, so the exchange empties it again.
    QByteArray Written(const QString& text) {
        fOut.swap(fSpare);
        Letters(text);
        fOut.swap(fSpare);
        return std::exchange(fSpare, {});
    }

    QByteArray Fonts() {
        // A text in which no letter format was written still needs an entry for \deff0.
        if (fFonts.isEmpty()) fFonts.append(QStringLiteral("Courier New"));
        QByteArray fonts = "{\\fonttbl";
        for (int i = 0; i < fFonts.size(); ++i)
            fonts += "{\\f" + QByteArray::number(i) + "\\fnil\\fcharset238 " + Written(fFonts[i]) + ";}";
        return fonts + "}\n";
    }

    QByteArray Colors() const {
        QByteArray colors = "{\\colortbl;";
        for (const QRgb color : fColors)
            colors += "\\red" + QByteArray::number(qRed(color)) + "\\green" + QByteArray::number(qGreen(color)) +
                      "\\blue" + QByteArray::number(qBlue(color)) + ";";
        return colors + "}\n";
    }

    // The values go out unchanged, so PageSetup has to hold twips already.
    static QByteArray Page(const PageSetup& page) {
        const std::pair<const char*, int> words[] = {{"\\paperw", page.width},
                                                     {"\\paperh", page.height},
                                                     {"\\margl", page.left},
                                                     {"\\margr", page.right},
                                                     {"\\margt", page.top},
                                                     {"\\margb", page.bottom},
                                                     {"\\headery", HeaderDistance(page.top)},
                                                     {"\\footery", HeaderDistance(page.bottom)}};
        QByteArray result = page.width > page.height ? "\\landscape" : "";
        for (const auto& [word, value] : words) result.append(word).append(QByteArray::number(value));
        return result + "\\deftab720\n";
    }

    QByteArray fOut, fSpare;
    QByteArray fParagraph, fLetters;  // the words in force
    // 0 means no list; the list styles of Qt are negative numbers.
    int fList = 0;
    QStringList fFonts;
    QList<QRgb> fColors;
    std::vector<CellStyle> fCells;
    std::vector<LetterStyle> fStyles;
    std::unordered_map<char16_t, QByteArray> fForeign;
};

}  // namespace

// Each call takes a new Writer, since Write clears neither the buffer nor the gathered fonts and
// colours.
QByteArray WriteRtf(const RtfText& text) { return Writer().Write(text); }

}  // namespace platform
