#include "APPS/Fieldor/core/reports/windows/RichTextView.h"

#include <QApplication>
#include <QMimeData>
#include <QRegularExpression>
#include <QTextDocumentFragment>
#include <QWheelEvent>

#include "PLATFORM/document/Rtf.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

// What other programs call it, the last one on Windows.
const QString kRtf[] = {u"text/rtf"_s, u"application/rtf"_s,
                        u"application/x-qt-windows-mime;value=\"Rich Text Format\""_s};

QString PlainText(const std::vector<platform::Paragraph>& paragraphs) {
    QStringList lines;
    for (const platform::Paragraph& paragraph : paragraphs)
        lines << paragraph.Text().replace(QChar::LineSeparator, u' ');
    return lines.join(u' ');
}

// Text that Qt puts into another document brings only the names of its pictures.
void BringPictures(const QTextDocument& from, QTextDocument& to) {
    for (const QTextFormat& format : from.allFormats()) {
        if (!format.isImageFormat()) continue;
        const QUrl name(format.toImageFormat().name());
        to.addResource(QTextDocument::ImageResource, name, from.resource(QTextDocument::ImageResource, name));
    }
}

std::vector<platform::TextRun> Pictures(const std::vector<platform::TextBlock>& blocks) {
    std::vector<platform::TextRun> pictures;
    for (const platform::TextBlock& block : blocks)
        if (const auto* paragraph = std::get_if<platform::Paragraph>(&block))
            std::ranges::copy_if(paragraph->runs, std::back_inserter(pictures),
                                 [](const platform::TextRun& run) { return !run.picture.isNull(); });
    return pictures;
}

// Of a page, or of the cell of a table.
double WidthAt(const QTextCursor& place, const platform::PageSetup& page) {
    const QTextTable* table = place.currentTable();
    if (!table) return platform::FromTwips(page.TextWidth());
    const QTextTableCell cell = table->cellAt(place);
    double width = 0;
    for (const QTextLength& column : table->format().columnWidthConstraints().mid(cell.column(), cell.columnSpan()))
        width += column.rawValue();
    return width - place.blockFormat().leftMargin() - place.blockFormat().rightMargin();
}

}  // namespace

QString PlainText(const std::vector<platform::TextBlock>& blocks, QStringView betweenCells) {
    QStringList lines;
    for (const platform::TextBlock& block : blocks) {
        if (const auto* paragraph = std::get_if<platform::Paragraph>(&block)) lines << PlainText({*paragraph});
        if (const auto* table = std::get_if<platform::TextTable>(&block))
            for (const platform::TableRow& row : table->rows) {
                QStringList cells;
                for (const platform::TableCell& cell : row.cells) cells << PlainText(cell.text);
                lines << cells.join(betweenCells);
            }
    }
    return lines.join(u'\n');
}

RichTextView::RichTextView(platform::RichText& text, QWidget* parent) : QTextEdit(parent), fText(text) {
    setLineWrapMode(FixedPixelWidth);  // the page decides
    QPalette colours = palette();
    colours.setColor(QPalette::Base, colours.color(QPalette::Mid));
    colours.setColor(QPalette::Text, Qt::black);
    setPalette(colours);
    fText.ShowSheets();
    SetZoom(fZoom);
    Edit(Part::Text);
}

void RichTextView::Edit(Part part) {
    fPart = part;
    QTextDocument& document = part == Part::Text     ? fText.Body()
                              : part == Part::Header ? fText.Header()
                                                     : fText.Footer();
    if (&document != this->document()) setDocument(&document);
    setFocus();
    emit ViewChanged(fZoom);
}

void RichTextView::SetZoom(int percent) {
    const int zoom = std::clamp(percent, 10, 500);
    const bool changed = zoom != std::exchange(fZoom, zoom);
    fText.SetResolution(qRound(logicalDpiY() * zoom / 100.0));
    if (!changed) return;
    ensureCursorVisible();
    emit ViewChanged(zoom);
}

void RichTextView::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return QTextEdit::wheelEvent(event);
    SetZoom(fZoom + (event->angleDelta().y() > 0 ? 10 : -10));
    event->accept();
}

RichTextView::Cells RichTextView::SelectedCells() const {
    const QTextCursor cursor = textCursor();
    Cells cells{cursor.currentTable()};
    if (!cells.table) return {};
    if (cursor.hasComplexSelection()) {
        cursor.selectedTableCells(&cells.row, &cells.rows, &cells.column, &cells.columns);
    } else {
        const QTextTableCell cell = cells.table->cellAt(cursor);
        cells = {cells.table, cell.row(), 1, cell.column(), cell.columnSpan()};
    }
    return cells;
}

void RichTextView::InsertText(const QString& text) {
    QTextCursor cursor = textCursor();
    cursor.beginEditBlock();
    cursor.removeSelectedText();
    const int first = cursor.blockNumber();
    cursor.insertText(text);
    if (cursor.blockNumber() > first) {
        QTextCursor added(document()->findBlockByNumber(first + 1));
        added.setPosition(cursor.position(), QTextCursor::KeepAnchor);
        QTextBlockFormat format;
        format.setPageBreakPolicy(QTextFormat::PageBreak_Auto);
        added.mergeBlockFormat(format);
    }
    cursor.endEditBlock();
    ensureCursorVisible();
}

// Qt goes line by line, for ever in a table where a cell has several lines.
void RichTextView::SelectPage(int pages) {
    QTextCursor cursor = textCursor();
    const QPoint end = cursorRect().center() + QPoint(0, pages * viewport()->height());
    cursor.setPosition(cursorForPosition(end).position(), QTextCursor::KeepAnchor);
    setTextCursor(cursor);
    ensureCursorVisible();
}

// Before what is marked, and not before each of its paragraphs.
void RichTextView::BeginPage(bool on) {
    const auto policy = on ? QTextFormat::PageBreak_AlwaysBefore : QTextFormat::PageBreak_Auto;
    QTextCursor cursor = textCursor();
    cursor.setPosition(cursor.selectionStart());
    if (QTextTable* table = cursor.currentTable()) {
        QTextTableFormat format = table->format();
        format.setPageBreakPolicy(policy);
        table->setFormat(format);
        return;
    }
    QTextBlockFormat format;
    format.setPageBreakPolicy(policy);
    cursor.mergeBlockFormat(format);
}

bool RichTextView::IsBehindPageBreak() const {
    const QTextCursor cursor = textCursor();
    const QTextTable* table = cursor.currentTable();
    const bool first = table ? cursor.position() == table->firstPosition() : cursor.atBlockStart();
    const auto policy = table ? table->format().pageBreakPolicy() : cursor.blockFormat().pageBreakPolicy();
    return first && !cursor.hasSelection() && policy & QTextFormat::PageBreak_AlwaysBefore;
}

// Backspace takes a page break away like a letter.
// Deleting words stops at the ends of the paragraph, where Qt goes on into the next cell or over a whole table.
// Enter begins a paragraph like this one; in an empty item it ends the list.
void RichTextView::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::SelectNextPage)) return SelectPage(1);
    if (event->matches(QKeySequence::SelectPreviousPage)) return SelectPage(-1);
    if (event->key() == Qt::Key_Backspace && IsBehindPageBreak()) return BeginPage(false);
    QTextCursor cursor = textCursor();
    if (event->matches(QKeySequence::DeleteStartOfWord) && cursor.atBlockStart()) return cursor.deletePreviousChar();
    if (event->matches(QKeySequence::DeleteEndOfWord) && cursor.atBlockEnd()) return cursor.deleteChar();
    if (!event->matches(QKeySequence::InsertParagraphSeparator)) return QTextEdit::keyPressEvent(event);
    if (cursor.currentList() && cursor.block().length() == 1)
        cursor.setBlockFormat({});
    else
        InsertText(u"\n"_s);
    event->accept();
}

// A double click marks a whole number without its unit, where Qt takes the decimal point for the end of a word.
void RichTextView::mouseDoubleClickEvent(QMouseEvent* event) {
    QTextEdit::mouseDoubleClickEvent(event);
    static const QRegularExpression number(u"\\d+([.,]\\d+)+"_s);
    const QTextCursor word = textCursor();
    const int line = word.block().position();
    for (const QRegularExpressionMatch& found : number.globalMatch(word.block().text())) {
        const int start = line + int(found.capturedStart()), end = line + int(found.capturedEnd());
        if (word.selectionStart() < end && word.selectionEnd() > start) return Mark(start, end, event->pos());
    }
}

// A third click marks a paragraph, where Qt adds what begins behind it: the next cell, or a whole table.
void RichTextView::mousePressEvent(QMouseEvent* event) {
    fMarkedAt.reset();
    const QTextCursor before = textCursor();
    QTextEdit::mousePressEvent(event);
    const QTextCursor marked = textCursor();
    if (!marked.hasSelection() || marked == before || event->modifiers() & Qt::ShiftModifier) return;
    const QTextBlock paragraph = document()->findBlock(marked.anchor());
    Mark(paragraph.position(), paragraph.position() + paragraph.length() - 1, event->pos());
}

void RichTextView::Mark(int start, int end, const QPoint& clicked) {
    QTextCursor cursor = textCursor();
    cursor.setPosition(start);
    cursor.setPosition(end, QTextCursor::KeepAnchor);
    setTextCursor(cursor);
    fMarkedAt = clicked;
}

// Qt would mark its own choice again when the hand trembles during the click.
void RichTextView::mouseMoveEvent(QMouseEvent* event) {
    if (fMarkedAt && (event->pos() - *fMarkedAt).manhattanLength() < QApplication::startDragDistance()) return;
    QTextEdit::mouseMoveEvent(event);
}

void RichTextView::Insert(const std::vector<platform::TextBlock>& blocks) {
    QTextCursor cursor = textCursor();
    if (cursor.currentTable()) {
        InsertText(PlainText(blocks, u"\t"));
        for (const platform::TextRun& run : Pictures(blocks)) InsertPicture(run.picture, run.format.toImageFormat());
        return;
    }
    QTextDocument document;
    platform::ClearText(document);
    platform::AppendBlocks(document, blocks);
    const QTextCharFormat letters = cursor.charFormat();
    BringPictures(document, *this->document());
    cursor.insertFragment(QTextDocumentFragment(&document));
    if (cursor.charFormat().hasProperty(QTextFormat::FontPointSize)) return;
    cursor.joinPreviousEditBlock();
    cursor.setBlockCharFormat(letters);  // behind a table, typing goes on as before it
    cursor.endEditBlock();
    setTextCursor(cursor);
    setCurrentCharFormat(letters);
}

// Of the text that a line has before the selection, in pixels of the page.
double RichTextView::WidthBefore(QTextCursor place) const {
    place.setPosition(place.selectionStart());
    const int end = cursorRect(place).left();
    place.movePosition(QTextCursor::StartOfLine);
    return (end - cursorRect(place).left()) * 96.0 / fText.Layout().Resolution();
}

// A line in which a picture has no room would still be as high as the picture: it ends before.
void RichTextView::InsertPicture(const QImage& picture, const QTextImageFormat& shown) {
    QTextCursor cursor = textCursor();
    QSizeF size = shown.width() > 0 && shown.height() > 0 ? QSizeF(shown.width(), shown.height()) : picture.size();
    const platform::PageSetup& page = fText.Layout().Page();
    const QSizeF room(WidthAt(cursor, page), platform::FromTwips(page.TextHeight()));
    if (size.width() > room.width() || size.height() > room.height()) size.scale(room, Qt::KeepAspectRatio);
    QTextImageFormat format;
    format.merge(currentCharFormat());  // for what is typed behind it
    format.setWidth(size.width());
    format.setHeight(size.height());
    const bool below = WidthBefore(cursor) + size.width() > room.width();
    cursor.beginEditBlock();
    if (below) cursor.insertText(QString(QChar::LineSeparator));
    platform::InsertPicture(cursor, picture, format);
    cursor.endEditBlock();
    setTextCursor(cursor);  // marks nothing: letters would replace a marked picture
}

QMimeData* RichTextView::createMimeDataFromSelection() const {
    QTextDocument document;
    platform::ClearText(document);
    BringPictures(*this->document(), document);
    QTextCursor(&document).insertFragment(textCursor().selection());
    if (auto* copy = qobject_cast<QTextTable*>(document.rootFrame()->childFrames().value(0));
        copy && textCursor().hasComplexSelection()) {  // Qt copies some cells of a table without their widths
        const Cells cells = SelectedCells();
        QTextTableFormat format = copy->format();
        format.setColumnWidthConstraints(
            cells.table->format().columnWidthConstraints().mid(cells.column, cells.columns));
        copy->setFormat(format);
    }
    const std::vector<platform::TextBlock> blocks = platform::BlocksOf(document);
    auto* data = new QMimeData;
    data->setText(PlainText(blocks, u"\t"));
    const QByteArray rtf = platform::WriteRtf({fText.Page(), blocks, {}, {}});
    for (const QString& format : kRtf) data->setData(format, rtf);
    return data;
}

bool RichTextView::canInsertFromMimeData(const QMimeData* source) const {
    return source->hasText() || source->hasImage() ||
           std::ranges::any_of(kRtf, [&](const QString& format) { return source->hasFormat(format); });
}

// Copied text comes with its letters and tables when the other program offers RTF.
void RichTextView::insertFromMimeData(const QMimeData* source) {
    for (const QString& format : kRtf) {
        const auto text = platform::ReadRtf(source->data(format));
        if (!text) continue;
        fText.MakeRoomFor(*text);
        return Insert(text->body);
    }
    if (source->hasText()) return InsertText(source->text());
    const auto picture = qvariant_cast<QImage>(source->imageData());
    if (!picture.isNull()) InsertPicture(picture);
}

}  // namespace fieldor
