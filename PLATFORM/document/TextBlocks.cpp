/*
 * Carries text between a QTextDocument and a plain list of paragraphs and tables, in both
 * directions: BlocksOf reads the document, AppendBlocks writes at its end. Qt needs a paragraph
 * before, between and after tables even where the text has none; such an empty one is marked as a
 * joint, skipped in reading and reused by the next paragraph in writing. Cells are held as widths
 * in twips, so reading turns columns and spans into widths, and writing looks for a grid of
 * columns that suits all rows.
 */
#include "PLATFORM/document/TextBlocks.h"

#include <QTextCursor>
#include <QTextList>
#include <QTextTable>
#include <QUrl>
#include <algorithm>
#include <numeric>
#include <unordered_map>

#include "PLATFORM/document/Joint.h"
#include "PLATFORM/document/Page.h"

namespace platform {
namespace {

constexpr int kAbsentCell = QTextFormat::UserProperty + 2;  // fills a short row up to the table's width
constexpr int kSameEdge = 20;                               // twips: cells of two rows meet in one line of the grid
constexpr int kThinnest = kSameEdge + 1;                    // so that every cell has a place in the grid

// If the document has no image under that name, the picture is null and the run counts as empty
// text.
TextRun PictureRun(const QTextDocument& document, const QTextCharFormat& format) {
    const auto picture = document.resource(QTextDocument::ImageResource, QUrl(format.toImageFormat().name()));
    return {{}, format, picture.value<QImage>()};
}

Paragraph ParagraphOf(const QTextDocument& document, const QTextBlock& block) {
    Paragraph result{{}, block.blockFormat(), block.charFormat()};
    // Neither property means anything outside this place: the joint mark would outlive its table,
    // and the object index names a list of this document only. The list is carried by its style
    // instead.
    result.format.clearProperty(kJoint);
    result.format.clearProperty(QTextFormat::ObjectIndex);
    if (const QTextList* list = block.textList()) result.listStyle = list->format().style();
    for (auto it = block.begin(); !it.atEnd(); ++it) {
        const QTextFragment fragment = it.fragment();
        const QTextCharFormat format = fragment.charFormat();
        if (!format.isImageFormat())
            result.runs.push_back({fragment.text(), format});
        else
            result.runs.insert(result.runs.end(), fragment.length(), PictureRun(document, format));
    }
    return result;
}

std::vector<int> Edges(const QTextTable& table) {
    std::vector<int> edges{0};
    double right = 0;
    for (const QTextLength& width : table.format().columnWidthConstraints()) {
        // Rounding the running sum keeps errors from adding up: three columns of 100.4 twips end
        // at 100, 201 and 301, not at 100, 200 and 300.
        right += width.rawValue() * kTwipsPerPixel;
        edges.push_back(qRound(right));
    }
    // Columns without a width of their own get the last edge again and so count as 0 wide; the
    // edge after the last column must exist because TableOf reads edges[next].
    edges.resize(table.columns() + 1, edges.back());
    return edges;
}

// Qt keeps the frames of a cell and the letters of its first paragraph's end in one format.
struct CellStyle {
    QTextTableCellFormat cell;
    QTextCharFormat mark;
    QTextCharFormat both = {};
};

// The range covers spans, paddings and borders. Vertical alignment and background could also
// describe letters, but in the joined format they are given to the cell, so the mark loses them.
bool BelongsToCell(int property) {
    return (property >= QTextFormat::TableCellRowSpan && property < QTextFormat::ImageName) ||
           property == QTextFormat::TextVerticalAlignment || property == QTextFormat::BackgroundBrush;
}

CellStyle Split(const QTextCharFormat& both) {
    CellStyle style;
    const auto properties = both.properties();
    for (auto it = properties.begin(); it != properties.end(); ++it) {
        // The object properties tie the format to this table, and spans are worked out anew from
        // the widths when the cell is written. Left in, they would also make otherwise equal
        // styles differ.
        if (it.key() == QTextFormat::ObjectIndex || it.key() == QTextFormat::ObjectType) continue;
        if (it.key() == QTextFormat::TableCellColumnSpan || it.key() == QTextFormat::TableCellRowSpan) continue;
        if (BelongsToCell(it.key()))
            style.cell.setProperty(it.key(), it.value());
        else
            style.mark.setProperty(it.key(), it.value());
    }
    return style;
}

TextTable TableOf(const QTextDocument& document, const QTextTable& table) {
    TextTable result{{}, qRound(table.format().leftMargin() * kTwipsPerPixel)};
    result.newPage = table.format().pageBreakPolicy() & QTextFormat::PageBreak_AlwaysBefore;
    result.rows.resize(table.rows());
    const std::vector<int> edges = Edges(table);
    std::unordered_map<int, CellStyle> styles;  // by the index that the document gives a format
    for (int r = 0; r < table.rows(); ++r) {
        TableRow& row = result.rows[r];
        row.header = r < table.format().headerRowCount();
        for (int c = 0; c < table.columns();) {
            const QTextTableCell cell = table.cellAt(r, c);
            const int next = c + cell.columnSpan();
            // Cells with the same format index share one Split, which saves walking the properties
            // for each cell of a long table.
            const auto [style, isNew] = styles.try_emplace(cell.tableCellFormatIndex());
            if (isNew) style->second = Split(cell.format());
            // Filler cells are passed over, so a short row comes back as short as it was.
            if (!style->second.mark.boolProperty(kAbsentCell)) {
                // A cell over several columns takes the distance between its outer edges: with
                // edges 0, 1000 and 3000, one that spans both columns is 3000 wide.
                row.cells.push_back({{}, style->second.cell, edges[next] - edges[c]});
                std::vector<Paragraph>& text = row.cells.back().text;
                const int last = cell.lastPosition();
                for (QTextBlock block = document.findBlock(cell.firstPosition());
                     block.isValid() && block.position() <= last; block = block.next())
                    text.push_back(ParagraphOf(document, block));
                // ParagraphOf took the joined format as the mark of the first paragraph; this puts
                // back the part that belongs to the letters.
                text.front().mark = style->second.mark;
            }
            c = next;
        }
    }
    return result;
}

void InsertRun(QTextCursor& cursor, const TextRun& run) {
    if (run.picture.isNull())
        cursor.insertText(run.text, run.format);
    else
        InsertPicture(cursor, run.picture, run.format);
}

// Fills the empty paragraph at the cursor.
void FillParagraph(QTextCursor& cursor, const Paragraph& paragraph) {
    // Joins the list of the paragraph before if the style is the same, so that numbering goes on;
    // otherwise a new list starts at 1.
    const QTextBlock before = cursor.block().previous();
    cursor.setBlockFormat(paragraph.format);
    for (const TextRun& run : paragraph.runs) InsertRun(cursor, run);
    if (!paragraph.listStyle) return;
    QTextList* list = before.isValid() ? before.textList() : nullptr;
    if (list && list->format().style() == paragraph.listStyle)
        list->add(cursor.block());
    else
        cursor.createList(QTextListFormat::Style(paragraph.listStyle));
}

void AppendParagraph(QTextDocument& document, const Paragraph& paragraph) {
    QTextCursor cursor(&document);
    cursor.movePosition(QTextCursor::End);
    // A joint at the end is filled instead of followed, or an empty line would show after each
    // table and at the start of the text. Its mark goes when FillParagraph sets the block format.
    // A new block gets empty formats so as not to inherit the list of the one before.
    if (!IsJoint(cursor.block())) cursor.insertBlock(QTextBlockFormat(), QTextCharFormat());
    cursor.setBlockCharFormat(paragraph.mark);
    FillParagraph(cursor, paragraph);
}

std::vector<int> Edges(const TableRow& row) {
    std::vector<int> edges{0};
    // Cells narrower than 21 twips are widened, because Grid drops an edge that lies within 20 of
    // the one before.
    for (const TableCell& cell : row.cells) edges.push_back(edges.back() + std::max(kThinnest, cell.width));
    return edges;
}

// The lines of a grid in which the cells of all rows fit.
std::vector<int> Grid(const TextTable& table) {
    // Needs at least one row. When all rows have the edges of the first, they are the grid as they
    // stand and nothing is sorted.
    std::vector<int> grid = Edges(table.rows.front()), all;
    for (const TableRow& row : table.rows) {
        const std::vector<int> edges = Edges(row);
        if (edges != grid) all.insert(all.end(), edges.begin(), edges.end());
    }
    if (all.empty()) return grid;
    all.insert(all.end(), grid.begin(), grid.end());
    std::ranges::sort(all);
    grid = {0};
    // Edges 0, 1000, 2000 and 0, 1010, 1500, 2000 give 0, 1000, 1500, 2000: 1010 is only 10 past
    // 1000 and falls away.
    for (const int edge : all)
        if (edge - grid.back() > kSameEdge) grid.push_back(edge);
    return grid;
}

// Reports have thousands of cells and few styles.
const QTextCharFormat& Join(const QTextTableCellFormat& cell, const QTextCharFormat& mark,
                            std::vector<CellStyle>& styles) {
    for (const CellStyle& style : styles)
        if (style.cell == cell && style.mark == mark) return style.both;
    // The reverse of Split: the cell is merged over the mark, so its values win where both have
    // one. The reference holds until the next new style, as the vector may move.
    CellStyle& style = styles.emplace_back(cell, mark, mark);
    style.both.merge(cell);
    style.both.setObjectType(QTextFormat::TableCellObject);
    return style.both;
}

void FillCell(const QTextTableCell& cell, int span, const TableCell& content, std::vector<CellStyle>& styles) {
    const QTextCharFormat mark = content.text.empty() ? QTextCharFormat() : content.text.front().mark;
    QTextCharFormat format = Join(content.format, mark, styles);
    // Setting the block's format below replaces the one in which mergeCells noted the span, so the
    // span is put in again. It goes into a copy, as the joined style is shared by cells of other
    // spans.
    if (span > 1) format.setTableCellColumnSpan(span);
    QTextCursor cursor = cell.firstCursorPosition();
    cursor.setBlockCharFormat(format);
    for (std::size_t i = 0; i < content.text.size(); ++i) {
        // The first paragraph uses the block that the cell already has; only the later ones need a
        // new one.
        if (i > 0) cursor.insertBlock(QTextBlockFormat(), content.text[i].mark);
        FillParagraph(cursor, content.text[i]);
    }
}

void FillRow(QTextTable& table, int r, const TableRow& row, const std::vector<int>& grid,
             std::vector<CellStyle>& styles) {
    const int columns = table.columns();
    int column = 0, right = 0;
    for (const TableCell& cell : row.cells) {
        right += std::max(kThinnest, cell.width);
        // Takes columns until the grid reaches the cell's right edge, give or take 20 twips. In
        // the grid 0, 1000, 1500, 2000, cells of 1010 and 990 end at 1010 and 2000: the first
        // takes one column, the second two.
        int next = column + 1;
        while (next < columns && grid[next] + kSameEdge < right) ++next;
        if (next - column > 1) table.mergeCells(r, column, 1, next - column);
        FillCell(table.cellAt(r, column), next - column, cell, styles);
        column = next;
    }
    if (column >= columns) return;
    if (columns - column > 1) table.mergeCells(r, column, 1, columns - column);
    // What is left of a short row becomes one marked cell. Its format is read after the merge, so
    // it includes the span.
    QTextCharFormat absent = table.cellAt(r, column).format();
    absent.setProperty(kAbsentCell, true);
    table.cellAt(r, column).setFormat(absent);
}

QTextTableFormat FormatOf(const TextTable& table, const std::vector<int>& grid) {
    QTextTableFormat format;
    format.setBorder(0);
    format.setCellPadding(0);
    format.setCellSpacing(0);
    format.setBorderCollapse(true);
    format.setLeftMargin(FromTwips(table.left));
    // Counts the header rows at the top only: header, header, plain, header gives 2.
    format.setHeaderRowCount(int(std::ranges::find(table.rows, false, &TableRow::header) - table.rows.begin()));
    if (table.newPage) format.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
    QList<QTextLength> widths;
    for (std::size_t i = 1; i < grid.size(); ++i)
        widths.append(QTextLength(QTextLength::FixedLength, FromTwips(grid[i] - grid[i - 1])));
    format.setColumnWidthConstraints(widths);
    return format;
}

void MakeJoint(QTextCursor& cursor) {
    QTextBlockFormat format;
    format.setProperty(kJoint, true);
    cursor.setBlockFormat(format);
}

void AppendTable(QTextDocument& document, const TextTable& table) {
    // Grid reads the first row, and Qt wants at least one row and one column, hence also the max
    // below.
    if (table.rows.empty()) return;
    const std::vector<int> grid = Grid(table);
    QTextCursor cursor(&document);
    cursor.movePosition(QTextCursor::End);
    QTextTable* target =
        cursor.insertTable(int(table.rows.size()), std::max(1, int(grid.size()) - 1), FormatOf(table, grid));
    // insertTable leaves the cursor inside the table, so it has to go to the end again to reach
    // the paragraph behind it.
    cursor.movePosition(QTextCursor::End);
    MakeJoint(cursor);
    std::vector<CellStyle> styles;
    for (int r = 0; r < target->rows(); ++r) FillRow(*target, r, table.rows[r], grid, styles);
}

}  // namespace

// The mark alone is not enough, since Enter copies it to a new paragraph. A joint is also empty
// and touches a table or the document's edge on both sides; once split in two, neither half does,
// and both count as paragraphs.
bool IsJoint(const QTextBlock& block) {
    if (block.length() > 1 || !block.blockFormat().boolProperty(kJoint)) return false;
    const QTextDocument& document = *block.document();
    const int position = block.position();
    const bool opens = position == 0 || document.characterAt(position - 1) == kEndOfTable;
    const bool closes = position + 1 == document.characterCount() || document.characterAt(position) == kStartOfTable;
    return opens && closes;
}

// Pictures add nothing, as their runs have no text.
QString Paragraph::Text() const {
    return std::accumulate(runs.begin(), runs.end(), QString(),
                           [](const QString& text, const TextRun& run) { return text + run.text; });
}

std::vector<TextBlock> BlocksOf(const QTextDocument& document) {
    std::vector<TextBlock> blocks;
    // Frames that are not tables have neither a table nor a valid block here and are passed over.
    for (auto it = document.rootFrame()->begin(); !it.atEnd(); ++it) {
        if (const auto* table = qobject_cast<QTextTable*>(it.currentFrame()))
            blocks.push_back(TableOf(document, *table));
        else if (const QTextBlock block = it.currentBlock(); block.isValid() && !IsJoint(block))
            blocks.push_back(ParagraphOf(document, block));
    }
    return blocks;
}

bool BeginsPage(const TextBlock& block) {
    if (const auto* table = std::get_if<TextTable>(&block)) return table->newPage;
    return std::get<Paragraph>(block).format.pageBreakPolicy() & QTextFormat::PageBreak_AlwaysBefore;
}

void BeginPage(TextBlock& block, bool on) {
    if (auto* table = std::get_if<TextTable>(&block))
        table->newPage = on;
    else
        std::get<Paragraph>(block).format.setPageBreakPolicy(on ? QTextFormat::PageBreak_AlwaysBefore
                                                                : QTextFormat::PageBreak_Auto);
}

void AppendBlocks(QTextDocument& document, const std::vector<TextBlock>& blocks) {
    QTextCursor step(&document);
    // Makes the whole append one step for undo.
    step.beginEditBlock();
    for (const TextBlock& block : blocks) {
        if (const auto* table = std::get_if<TextTable>(&block))
            AppendTable(document, *table);
        else
            AppendParagraph(document, std::get<Paragraph>(block));
    }
    step.endEditBlock();
}

void InsertPicture(QTextCursor& cursor, const QImage& picture, const QTextCharFormat& size) {
    QTextImageFormat format;
    format.merge(size);
    format.setObjectType(QTextFormat::ImageObject);
    // The name is set after the merge, which would otherwise bring back the name from the
    // picture's former document. Built from the cache key, it lets copies of one image share a
    // resource.
    format.setName(QStringLiteral("picture:%1").arg(picture.cacheKey()));
    cursor.document()->addResource(QTextDocument::ImageResource, QUrl(format.name()), picture);
    cursor.insertImage(format);
}

void ClearText(QTextDocument& document) {
    document.clear();
    QTextCursor cursor(&document);
    // The one paragraph left after clearing becomes a joint, so an empty document reads as no
    // blocks and the first paragraph appended fills it.
    MakeJoint(cursor);
}

}  // namespace platform
