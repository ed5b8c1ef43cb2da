#include "APPS/Fieldor/core/reports/ReportTable.h"

#include <QRegularExpression>
#include <algorithm>
#include <numeric>

#include "APPS/Fieldor/core/reports/ReportMarks.h"
#include "PLATFORM/document/Page.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr int kFullLine = 65;  // characters that fill the width of a page
constexpr int kCellMargin = 60, kFormMargin = 30;
constexpr double kSmallestLetters = 6;  // points
constexpr double kLetterWidth = 12.2;   // twips for each point: that of Courier, which no digit of another font exceeds

QTextTableCellFormat FrameOf(const TSetup& setup, bool first, bool header, bool last) {
    const bool grid = setup.Ramki == 2, columns = setup.Ramki == 1 || grid;
    QTextTableCellFormat format;
    format.setVerticalAlignment(QTextCharFormat::AlignMiddle);
    const auto style = setup.DottedFrames ? QTextFrameFormat::BorderStyle_Dotted : QTextFrameFormat::BorderStyle_Solid;
    const double width = platform::FromTwips(5);
    if (columns) format.setRightBorder(width), format.setRightBorderStyle(style);
    if (columns && first) format.setLeftBorder(width), format.setLeftBorderStyle(style);
    if (columns && header) format.setTopBorder(width), format.setTopBorderStyle(style);
    if (columns && (grid || header || last)) format.setBottomBorder(width), format.setBottomBorderStyle(style);
    return format;
}

// A short text, such as "W przód", counts as one.
int LongestWord(const platform::TableCell& cell) {
    constexpr qsizetype kShort = 8;
    if (cell.text.front().runs.empty()) return 0;
    const QStringView text = cell.text.front().runs.front().text;
    if (text.size() <= kShort) return int(text.size());
    qsizetype longest = 0;
    for (const QStringView word : text.tokenize(u' ')) longest = std::max(longest, word.size());
    return int(longest);
}

// The largest size, in half points, at which so many letters fit into the width.
double SizeFor(int letters, int width) { return std::floor(2 * width / (kLetterWidth * std::max(1, letters))) / 2; }

int Sum(const std::vector<int>& values) { return std::accumulate(values.begin(), values.end(), 0); }

// Its rows are divided in different ways, so its cells have to stay as wide as they are.
bool IsForm(const platform::TextTable& table) {
    return std::ranges::any_of(table.rows,
                               [&](const auto& row) { return row.cells.size() != table.rows[0].cells.size(); });
}

void SetMargins(platform::TextTable& table, int margin) {
    for (platform::TableRow& row : table.rows)
        for (platform::TableCell& cell : row.cells) {
            cell.text.front().format.setLeftMargin(platform::FromTwips(margin));
            cell.text.front().format.setRightMargin(platform::FromTwips(margin));
        }
}

// Such as a coordinate. One that goes on in the next line can be misread.
bool IsNumber(const QString& text) { return platform::ReadNumber(text, platform::DecimalMark::Either).has_value(); }

// Such as "10123a" or "123/4", the number of a point or a plot. It can be misread, too, but a date can't.
bool HoldsNumber(const QString& text) {
    static const QRegularExpression date(QStringLiteral(R"(^\d+([-.])\d+\1\d+$)"));
    return !text.contains(u' ') && std::ranges::any_of(text, [](QChar letter) { return letter.isDigit(); }) &&
           !date.match(text).hasMatch();
}

// They take what the page has to spare, and then what the other columns have.
void WidenNarrowColumns(platform::TextTable& table, double letterSize, int usableWidth) {
    const std::vector<platform::TableCell>& titles = table.rows.front().cells;
    std::vector<int> letters(titles.size()), numbers(titles.size()), places(titles.size()), least, widths;
    for (const platform::TableRow& row : table.rows)
        for (std::size_t i = 0; i < titles.size(); ++i) {
            const int longest = LongestWord(row.cells[i]);
            letters[i] = std::max(letters[i], longest);
            const QString text = row.cells[i].text.front().Text();
            if (IsNumber(text)) numbers[i] = std::max(numbers[i], longest);
            if (HoldsNumber(text)) places[i] = std::max(places[i], longest);
        }
    const auto fitting = [&] {
        return SizeFor(Sum(letters), usableWidth - int(titles.size()) * (2 * kCellMargin + 1));
    };
    const std::vector<int> all = letters;
    for (const std::vector<int>& whole : {places, numbers})  // other words break
        for (int most = std::ranges::max(all); fitting() < kSmallestLetters && most > 0; --most)
            for (std::size_t i = 0; i < titles.size(); ++i) letters[i] = std::max(whole[i], std::min(all[i], most));
    const double size = std::min(letterSize, fitting());
    if (size < kSmallestLetters) return;
    for (std::size_t i = 0; i < titles.size(); ++i) {
        least.push_back(int(letters[i] * size * kLetterWidth) + 2 * kCellMargin + 1);
        widths.push_back(std::max(least[i], titles[i].width));
    }
    if (const int wanted = Sum(widths), needed = Sum(least); wanted > usableWidth)
        for (std::size_t i = 0; i < titles.size(); ++i)
            widths[i] = least[i] + (widths[i] - least[i]) * (usableWidth - needed) / (wanted - needed);
    for (platform::TableRow& row : table.rows)
        for (std::size_t i = 0; i < titles.size(); ++i) row.cells[i].width = widths[i];
}

void SetLetters(platform::Paragraph& paragraph, const QTextCharFormat& letters) {
    paragraph.mark = letters;
    for (platform::TextRun& run : paragraph.runs) run.format = letters;
}

// In twips.
double LengthOf(const QString& line, double letterSize) {
    double length = 0;
    for (const QChar letter : line)
        length = letter == u'\t' ? (std::floor(length / platform::kDefaultTab) + 1) * platform::kDefaultTab
                                 : length + letterSize * kLetterWidth;
    return length;
}

}  // namespace

void KeepLinesWhole(std::span<platform::Paragraph* const> lines, const TSetup& setup) {
    const int usableWidth = setup.EdPageWidth - setup.MargL - setup.MargR;
    const double smallest = std::max(kSmallestLetters, 0.7 * setup.EdytorFont.size);
    double size = setup.EdytorFont.size;
    for (const platform::Paragraph* line : lines) {
        const QString text = line->Text();
        if (LengthOf(text, smallest) > usableWidth) continue;
        while (LengthOf(text, size) > usableWidth) size -= 0.5;
    }
    if (size == setup.EdytorFont.size) return;
    for (platform::Paragraph* line : lines) {
        QTextCharFormat letters = line->mark;
        letters.setFontPointSize(size);
        SetLetters(*line, letters);
    }
}

QTextCharFormat LettersOf(const FontSetup& font, bool bold) {
    QTextCharFormat format;
    format.setFontFamilies({font.name});
    format.setFontPointSize(font.size);
    if (font.bold || bold) format.setFontWeight(QFont::Bold);
    if (font.italic) format.setFontItalic(true);
    if (font.underline) format.setFontUnderline(true);
    if (font.strikeout) format.setFontStrikeOut(true);
    if (font.color) format.setForeground(QColor(font.color & 0xff, font.color >> 8 & 0xff, font.color >> 16 & 0xff));
    return format;
}

ReportTable::ReportTable(const TSetup& setup, QChar decimalSeparator)
    : fUsableWidth(setup.EdPageWidth - setup.MargL - setup.MargR),
      fDecimalSeparator(decimalSeparator),
      fLetters(LettersOf(setup.EdytorFont)) {
    for (int i = 0; i < int(fFrames.size()); ++i) fFrames[i] = FrameOf(setup, i & kFirst, i & kHeader, i & kLast);
}

int ReportTable::WidthFor(int characters) const {
    if (characters >= kFullLine) return fUsableWidth;
    return fUsableWidth - qRound((kFullLine - characters) / double(kFullLine) * fUsableWidth);
}

// What stands before the first separator is no cell, and a cell without even a blank ends the row.
std::vector<ReportTable::Piece> ReportTable::Cut(const QString& line) {
    std::vector<Piece> pieces;
    const auto next = [&](int from) {
        while (from < line.size() && line[from] != u'|' && line[from] != u'¦') ++from;
        return from;
    };
    for (int from = next(0), to; from < line.size(); from = to) {
        to = next(from + 1);
        if (to == from + 1) break;
        pieces.push_back({line.mid(from + 1, to - from - 1), from, to});
    }
    return pieces;
}

// Where a separator at this place of the line stands in the table, seen from those of the first row.
int ReportTable::EdgeAt(int character) const {
    int edge = 0;
    for (std::size_t i = 0; i < fFirstPieces.size(); ++i) {
        const Piece& piece = fFirstPieces[i];
        if (character <= piece.to)
            return edge + qRound(fWidths[i] * std::max(0, character - piece.from) / double(piece.to - piece.from));
        edge += fWidths[i];
    }
    return edge;
}

// As in the first row. A form whose lines divide the same width into other cells keeps them where they stand.
std::vector<int> ReportTable::WidthsFor(const std::vector<Piece>& pieces, int lineLength) const {
    std::vector<int> widths;
    const bool divided = pieces.size() != fFirstPieces.size() && lineLength == fFirstLength;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (divided)
            widths.push_back(EdgeAt(pieces[i].to) - EdgeAt(pieces[i].from));
        else if (i < fWidths.size())
            widths.push_back(fWidths[i]);
        else
            widths.push_back(qRound(pieces[i].text.size() / double(lineLength) * WidthFor(lineLength)));
    }
    return widths;
}

platform::TableCell ReportTable::Cell(const QString& text, Qt::Alignment alignment, int width, bool first, bool last) {
    static const auto paragraph = [](Qt::Alignment alignment) {
        QTextBlockFormat format;
        format.setAlignment(alignment);
        format.setLeftMargin(platform::FromTwips(kCellMargin));
        format.setRightMargin(platform::FromTwips(kCellMargin));
        format.setTopMargin(platform::FromTwips(20));
        return format;
    };
    static const QTextBlockFormat left = paragraph(Qt::AlignLeft), centre = paragraph(Qt::AlignHCenter),
                                  right = paragraph(Qt::AlignRight);
    const int frame = (first ? kFirst : 0) | (IsEmpty() ? kHeader : 0) | (last ? kLast : 0);
    platform::Paragraph content{{},
                                alignment == Qt::AlignRight     ? right
                                : alignment == Qt::AlignHCenter ? centre
                                                                : left,
                                fLetters};
    if (!text.isEmpty()) content.runs.push_back({text, fLetters});
    platform::TableCell cell{{}, fFrames[frame], width};
    cell.text.push_back(std::move(content));
    return cell;
}

platform::TextTable ReportTable::Take() {
    if (IsEmpty()) return {};
    const bool form = IsForm(fTable);
    if (form)
        SetMargins(fTable, kFormMargin);
    else
        WidenNarrowColumns(fTable, fLetters.fontPointSize(), fUsableWidth);
    const int margins = 2 * (form ? kFormMargin : kCellMargin);
    double fitting = fLetters.fontPointSize();
    for (const platform::TableRow& row : fTable.rows)
        for (const platform::TableCell& cell : row.cells)
            fitting = std::min(fitting, SizeFor(LongestWord(cell), cell.width - margins));
    if (const double size = std::max(fitting, kSmallestLetters); size < fLetters.fontPointSize()) {
        QTextCharFormat letters = fLetters;
        letters.setFontPointSize(size);
        for (platform::TableRow& row : fTable.rows)
            for (platform::TableCell& cell : row.cells) SetLetters(cell.text.front(), letters);
    }
    return std::exchange(fTable, {});
}

void ReportTable::AddLine(const QString& line, bool last) {
    const std::vector<Piece> pieces = Cut(line);
    if (pieces.empty()) return;
    const bool header = IsEmpty();
    if (header) {
        fWidths.clear();
        const int length = int(line.size()), width = WidthFor(length);
        for (const Piece& piece : pieces) fWidths.push_back(qRound(piece.text.size() / double(length) * width));
        fFirstPieces = pieces;
        fFirstLength = length;
    }
    const std::vector<int> widths = WidthsFor(pieces, int(line.size()));
    platform::TableRow row{{}, header};
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const QString text = AsWritten(pieces[i].text.trimmed());
        const auto alignment = header                             ? Qt::AlignHCenter
                               : text.contains(fDecimalSeparator) ? Qt::AlignRight
                                                                  : Qt::AlignLeft;
        row.cells.push_back(Cell(text, alignment, widths[i], i == 0, last));
    }
    fTable.rows.push_back(std::move(row));
}

void ReportTable::AddHeader(const QStringList& titles, const std::vector<int>& characters) {
    const int all = std::max(1, Sum(characters));
    fWidths.clear();
    for (const int count : characters) fWidths.push_back(qRound(count / double(all) * WidthFor(all)));
    platform::TableRow row{{}, true};
    for (int i = 0; i < titles.size(); ++i)
        row.cells.push_back(Cell(titles[i], Qt::AlignHCenter, fWidths[i], i == 0, false));
    fTable.rows.push_back(std::move(row));
}

void ReportTable::AddRow(const std::vector<Text>& texts, bool last) {
    platform::TableRow row;
    for (std::size_t i = 0; i < texts.size(); ++i)
        row.cells.push_back(
            Cell(texts[i].text, texts[i].toTheRight ? Qt::AlignRight : Qt::AlignLeft, fWidths[i], i == 0, last));
    fTable.rows.push_back(std::move(row));
}

}  // namespace fieldor
