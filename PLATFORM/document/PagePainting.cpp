/*
 * Paints a text that is already laid out, and measures and paints the pictures in its lines.
 * draw() turns the clip into layout units, finds the first item that reaches into it and goes down
 * from there, to DrawTable or DrawParagraph. Tables go on by rows and cells until their
 * paragraphs, too, end in DrawParagraph. Positions stay in layout units until Pixels() turns them
 * into those of the device. What is painted later covers what is there, so sheets come first, then
 * backgrounds, frames and text.
 */
#include <QPainter>
#include <QTextDocument>
#include <QTextList>
#include <QUrl>
#include <algorithm>

#include "PLATFORM/document/PageLayout.h"

namespace platform {
namespace {

struct Side {
    double width;
    QTextFrameFormat::BorderStyle style;
    QBrush brush;
    QLineF line;

    bool Shown() const { return width > 0 && style != QTextFrameFormat::BorderStyle_None; }
};

QPen PenOf(const Side& side, double pixelsPerPoint) {
    // The pen is at least one pixel wide: with 2 pixels for a unit, a width of 2 gives 4, and a
    // width of 0.25 gives 0.5, which is raised to 1.
    QPen pen(side.brush.style() == Qt::NoBrush ? QBrush(Qt::black) : side.brush,
             std::max(1.0, side.width * pixelsPerPoint));
    // Qt's square caps would lengthen dots and dashes by half the pen's width at both ends and eat
    // into the gaps. The patterns count in pen widths: with a pen of 2 pixels, dots of 2 stand 4
    // apart.
    pen.setCapStyle(Qt::FlatCap);
    if (side.style == QTextFrameFormat::BorderStyle_Dotted) pen.setDashPattern({1, 2});
    if (side.style == QTextFrameFormat::BorderStyle_Dashed) pen.setDashPattern({4, 3});
    return pen;
}

// What is selected of one paragraph.
QList<QTextLayout::FormatRange> Selected(const QTextBlock& block,
                                         const QAbstractTextDocumentLayout::PaintContext& context) {
    QList<QTextLayout::FormatRange> ranges;
    for (const auto& selection : context.selections) {
        // Counted from the start of the paragraph: in one at position 10 with length 6, a
        // selection from 12 to 30 gives 2 and 6, a range of 4. A selection that lies elsewhere has
        // from >= to and is dropped.
        const int from = std::max(0, selection.cursor.selectionStart() - block.position());
        const int to = std::min(block.length(), selection.cursor.selectionEnd() - block.position());
        if (from < to) ranges.append({from, to - from, selection.format});
    }
    return ranges;
}

// What stands before an item of a list. Qt has a text for numbers only: of a bullet it gives the full stop behind it.
QString MarkOf(const QTextBlock& item) {
    const QString number = item.textList()->itemText(item);
    return number == QStringLiteral(".") ? QStringLiteral("•") : number;
}

// Cells are selected whole; other text from position to position.
QAbstractTextDocumentLayout::PaintContext ForCell(QAbstractTextDocumentLayout::PaintContext context,
                                                  const QTextTable* table, const QTextTableCell& cell) {
    for (auto& selection : context.selections) {
        if (selection.cursor.currentTable() != table || !selection.cursor.hasComplexSelection()) continue;
        int row, rows, column, columns;
        selection.cursor.selectedTableCells(&row, &rows, &column, &columns);
        const bool inside =
            cell.row() >= row && cell.row() < row + rows && cell.column() >= column && cell.column() < column + columns;
        // Moving without KeepAnchor empties the selection, so a cell outside the rectangle shows
        // none; inside, the second move stretches it over the cell. The context is a copy, so the
        // caller's cursors stay where they are.
        selection.cursor.setPosition(cell.firstPosition());
        if (inside) selection.cursor.setPosition(cell.lastPosition(), QTextCursor::KeepAnchor);
    }
    return context;
}

}  // namespace

void PageLayout::draw(QPainter* painter, const PaintContext& context) {
    const bool all = !context.clip.isValid();
    const double from = all ? 0 : context.clip.top() / Pixels(1);
    const double to = all ? fBottom : context.clip.bottom() / Pixels(1);
    painter->save();
    if (fSheets) DrawSheets(*painter, from, to);
    // A search by halves, which needs the items ordered by their bottoms.
    auto item = std::ranges::partition_point(fItems, [&](const Item& i) { return i.bottom < from; });
    for (; item != fItems.end() && item->top <= to; ++item) {
        if (item->box)
            DrawTable(*painter, context, *item->box, from, to);
        else
            DrawParagraph(*painter, context, PlaceItem(*item));
    }
    painter->restore();
}

void PageLayout::DrawSheets(QPainter& painter, double from, double to) const {
    if (!fPage.height) painter.fillRect(QRectF({0, 0}, documentSize()), Qt::white);
    // The clip may reach below the last sheet, hence the limit. Without a page height the text is
    // one endless sheet and this loop doesn't run.
    for (int page = PageAt(from); fPage.height && page <= std::min(PageAt(to), pageCount() - 1); ++page) {
        painter.setPen(Qt::gray);
        painter.setBrush(Qt::white);
        // An outline one pixel wide adds that pixel at the right and the bottom; without the -1 it
        // would leave the page.
        painter.drawRect(PageRect(page).adjusted(0, 0, -1, -1));
        if (DrawMargins) DrawMargins(painter, page);
    }
}

void PageLayout::DrawTable(QPainter& painter, const PaintContext& context, const Box& box, double from,
                           double to) const {
    const int rows = int(box.top.size());
    const auto first = std::ranges::partition_point(box.bottom, [&](double bottom) { return bottom < from; });
    for (int r = int(first - box.bottom.begin()); r < rows && box.top[r] <= to; ++r)
        DrawRow(painter, context, box, r, box.top[r], box.bottom[r]);

    // The header is repeated from the page after the one where the table begins. So the first row
    // starts above y, and there is a row before `above`.
    const int firstPage = std::max(PageAt(box.top.front()) + 1, PageAt(from));
    for (int page = firstPage; page <= std::min(PageAt(to), PageAt(box.bottom.back())) && box.headers > 0; ++page) {
        double y = Top(page);
        const auto above = std::ranges::partition_point(box.top, [&](double top) { return top < y; });
        // With rows that start at 100, 700 and 1300 and y at 1000, `above` is the third; if the
        // second ends at 1200, it is torn and the page gets no header.
        if (box.bottom[above - box.top.begin() - 1] > y) continue;  // a torn row goes on there
        // The step runs after ++r, so r - 1 is the row just drawn, and y moves on by its height.
        for (int r = 0; r < box.headers; ++r, y += box.height[r - 1]) {
            painter.save();
            // DrawRow paints at the row's own place, so the painter moves by the difference: a row
            // at 1000 wanted at 16000 is shifted by 15000.
            painter.translate(0, Pixels(y - box.top[r]));
            // An empty context: the repeated header shows neither selection nor cursor, which
            // belong to the real row.
            DrawRow(painter, PaintContext(), box, r, box.top[r], box.bottom[r]);
            painter.restore();
        }
    }
}

void PageLayout::DrawRow(QPainter& painter, const PaintContext& context, const Box& box, int row, double top,
                         double bottom) const {
    for (int c = 0; c < box.table->columns();) {
        const QTextTableCell cell = box.table->cellAt(row, c);
        const QTextTableCellFormat format = cell.format().toTableCellFormat();
        const int next = c + cell.columnSpan();
        // A torn row gets a closed frame on both pages. If it runs from 700 to 1300 and the text
        // area ends at 900 and begins again at 1000, the pieces are 700 to 900 and 1000 to 1300.
        for (int page = PageAt(top); page <= PageAt(bottom); ++page) {
            const double upper = std::max(top, Top(page));
            const double lower = std::min(bottom, Bottom(page));
            if (lower <= upper) continue;
            // `next` can equal the number of columns, so `edges` needs one entry more than there
            // are columns.
            const QRectF area(QPointF(Pixels(fPage.left + box.edges[c]), Pixels(upper)),
                              QPointF(Pixels(fPage.left + box.edges[next]), Pixels(lower)));
            if (format.background().style() != Qt::NoBrush) painter.fillRect(area, format.background());
            DrawFrame(painter, format, area);
        }
        const PaintContext inCell = ForCell(context, box.table, cell);
        for (const Placed& placed : PlaceCell(box, row, cell, top)) DrawParagraph(painter, inCell, placed);
        c = next;
    }
}

void PageLayout::DrawFrame(QPainter& painter, const QTextTableCellFormat& format, const QRectF& cell) const {
    const Side sides[] = {
        {format.topBorder(), format.topBorderStyle(), format.topBorderBrush(), {cell.topLeft(), cell.topRight()}},
        {format.bottomBorder(),
         format.bottomBorderStyle(),
         format.bottomBorderBrush(),
         {cell.bottomLeft(), cell.bottomRight()}},
        {format.leftBorder(), format.leftBorderStyle(), format.leftBorderBrush(), {cell.topLeft(), cell.bottomLeft()}},
        {format.rightBorder(),
         format.rightBorderStyle(),
         format.rightBorderBrush(),
         {cell.topRight(), cell.bottomRight()}},
    };
    for (const Side& side : sides) {
        // Grid lines need the sheets as well; RichText::Print turns those off, so paper gets real
        // frames only.
        if (!side.Shown() && !(fGridLines && fSheets)) continue;
        painter.setPen(side.Shown() ? PenOf(side, fResolution.Dpi / 96) : QPen(Qt::lightGray, 1, Qt::DotLine));
        // The neighbour's frame may stand on the same line.
        painter.setCompositionMode(side.Shown() ? QPainter::CompositionMode_SourceOver
                                                : QPainter::CompositionMode_Darken);
        // Darken keeps the darker colour, so a light grey grid line leaves a black frame beneath
        // it black.
        painter.drawLine(side.line);
        painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    }
}

// The painter moves to the paragraph: letters can't be placed exactly at the foot of a text of thousands of pages.
void PageLayout::DrawParagraph(QPainter& painter, const PaintContext& context, const Placed& placed) const {
    const QTextLayout& layout = *placed.block.layout();
    painter.save();
    painter.translate(Pixels(fPage.left + placed.left), Pixels(placed.top));
    painter.setPen(context.palette.color(QPalette::Text));
    layout.draw(&painter, {0, 0}, Selected(placed.block, context));
    if (placed.block.textList()) {
        const QTextLine line = layout.lineAt(0);
        const QString mark = MarkOf(placed.block);
        QFont font = placed.block.charFormat().font();  // the painter measures it for its own device
        // A font of 10 points laid out for 192 dpi, on a device of 96, is set to 20 points and
        // comes out in the same pixels.
        font.setPointSizeF(font.pointSizeF() * fResolution.Dpi / painter.device()->logicalDpiY());
        painter.setFont(font);
        // A number wider than the usual distance starts further left instead of running into the
        // text.
        const double before =
            std::max(Pixels(kListIndent) * 0.8, double(painter.fontMetrics().horizontalAdvance(mark)));
        painter.drawText(QPointF(line.x() - before, line.y() + line.ascent()), mark);
    }
    // The length counts the paragraph's end mark: a paragraph at 10 with length 6 owns the
    // positions 10 to 15, and 16 is the next one's.
    const int cursor = context.cursorPosition - placed.block.position();
    if (context.cursorPosition >= 0 && cursor >= 0 && cursor < placed.block.length())
        layout.drawCursor(&painter, {0, 0}, cursor);
    painter.restore();
}

void PageLayout::resizeInlineObject(QTextInlineObject item, int, const QTextFormat& format) {
    const QTextImageFormat picture = format.toImageFormat();
    const QImage image = document()->resource(QTextDocument::ImageResource, QUrl(picture.name())).value<QImage>();
    // Sizes count 96 pixels to the inch: a width of 200 on a device of 192 dpi takes 400. A size
    // that the format lacks comes from the image itself.
    const double scale = paintDevice()->logicalDpiX() / 96.0;
    item.setWidth((picture.width() > 0 ? picture.width() : image.width()) * scale);
    item.setAscent((picture.height() > 0 ? picture.height() : image.height()) * scale);
    item.setDescent(0);
}

void PageLayout::drawInlineObject(QPainter* painter, const QRectF& rect, QTextInlineObject, int,
                                  const QTextFormat& format) {
    const QUrl name(format.toImageFormat().name());
    painter->drawImage(rect, document()->resource(QTextDocument::ImageResource, name).value<QImage>());
}

}  // namespace platform
