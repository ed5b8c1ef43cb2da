/*
 * Works in two stages: paragraphs and table rows are measured in twips, then Flow puts these
 * heights on pages and records where each item begins and ends. A change measures again what it
 * touched and flows the whole text anew. Lines for the screen are made later, when a rectangle or
 * a hit is asked for; they repeat the line lengths found while measuring, so a resolution never
 * alters the pages. Positions run through all pages in one coordinate, with a gap after each page,
 * and become pixels at the very end.
 */
#include "PLATFORM/document/PageLayout.h"

#include <QGuiApplication>
#include <QScreen>
#include <QTextDocument>
#include <QTextList>
#include <algorithm>
#include <numeric>

#include "PLATFORM/document/Joint.h"
#include "PLATFORM/document/TextBlocks.h"

namespace platform {
namespace {

// Added to the room of each line in units of the device being laid out for: half a twip while
// measuring, half a pixel for display.
constexpr double kSlack = 0.5;  // pixels

double Left(const QTextBlock& block) {
    // Margins are kept in pixels of 1/96 inch, indents in levels. A margin of 24 in a list of
    // indent 1 gives 24 * 15 + 360 = 720 twips.
    const QTextBlockFormat format = block.blockFormat();
    const int levels = format.indent() + (block.textList() ? block.textList()->format().indent() : 0);
    return format.leftMargin() * kTwipsPerPixel + levels * kListIndent;
}

double Right(const QTextBlock& block) { return block.blockFormat().rightMargin() * kTwipsPerPixel; }
double Indent(const QTextBlock& block) { return block.blockFormat().textIndent() * kTwipsPerPixel; }
double Above(const QTextBlock& block) { return block.blockFormat().topMargin() * kTwipsPerPixel; }
double Below(const QTextBlock& block) { return block.blockFormat().bottomMargin() * kTwipsPerPixel; }

double Spacing(const QTextBlock& block) {
    const QTextBlockFormat format = block.blockFormat();
    // A proportional height of 150 gives 1.5; other kinds of line height count as single spacing.
    return format.lineHeightType() == QTextBlockFormat::ProportionalHeight ? format.lineHeight() / 100 : 1;
}

// The width with which a line, wide enough for more, breaks behind `length` characters; as near to `room` as can be.
double WidthFor(const QTextLine& line, int length, const QTextBlock& block, double room) {
    const QString text = block.text();
    const int next = line.textStart() + length;
    // Spaces before the break may hang over the edge, so they don't count as needed width.
    int end = next;
    while (end > line.textStart() + 1 && text[end - 1] == u' ') --end;
    const double needed = line.cursorToX(end) - line.cursorToX(line.textStart());
    const double spare = line.cursorToX(block.layout()->nextCursorPosition(next)) - line.cursorToX(end);
    // Stays short of the next character, which would otherwise fit on the line too. With 100
    // needed and 9 to spare, the width may lie between 103 and 108.1: a room of 105 is kept, one
    // of 120 becomes 108.1.
    const double most = needed + spare * 0.9;
    const double least = needed + std::max(1.0, spare / 3);  // the last letter may reach beyond its width
    // With very little to spare `least` can exceed `most`, and clamp needs its bounds in order.
    return std::clamp(room, std::min(least, most), most);
}

// Letters are rounded to the pixels of a screen, so that more or fewer of them fit there than on paper. The line then
// ends where it ends on paper.
void EndLineAfter(QTextLine& line, int length, const QTextBlock& block) {
    const double room = line.width();
    // Characters behind the wanted end can be measured only while they are on the line, so it is
    // first made far too wide. If it then holds no more than `length` characters, as the last line
    // of a paragraph may, it keeps this width.
    line.setLineWidth(room * 3);
    if (line.textLength() > length) line.setLineWidth(WidthFor(line, length, block, room));
}

// A line takes its tabs in pixels of the screen and scales them to the device that it is laid out for.
double TabPixels(double twips) {
    const QScreen* screen = QGuiApplication::primaryScreen();
    return twips * (screen ? std::round(screen->logicalDotsPerInchY()) : 96) / 1440;
}

// `setWidth` sets a line's width, knowing how much room it has.
void LayLines(const QTextBlock& block, double width, double pixelsPerTwip,
              const std::function<void(QTextLine&, double room)>& setWidth) {
    QTextLayout& layout = *block.layout();
    const Qt::Alignment alignment = block.blockFormat().alignment();
    const double aside = alignment & Qt::AlignRight ? 1 : alignment & Qt::AlignHCenter ? 0.5 : 0;
    double indent = Indent(block);
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        const double left = Left(block) + indent;
        const double room = std::max(1.0, (width - left - Right(block)) * pixelsPerTwip + kSlack);
        setWidth(line, room);
        // A line can be wider than its room after EndLineAfter. The difference is then negative
        // and pulls the line back: a right-aligned line of three times the room moves left by two
        // rooms, and its text still ends at the right edge. Heights stay 0 here, as SetType sets
        // them.
        line.setPosition({left * pixelsPerTwip + (room - line.width()) * aside, 0});
        // The first line's indent doesn't apply to the lines after it.
        indent = 0;
    }
    layout.endLayout();
}

// With `lengths`, each line gets that many characters.
void BreakLines(const QTextBlock& block, double width, double pixelsPerTwip, const std::vector<int>& lengths = {}) {
    QTextLayout& layout = *block.layout();
    QTextOption option = block.document()->defaultTextOption();
    // Cells wrap their text even where the document itself is set not to wrap.
    const bool inTable = block.document()->frameAt(block.position()) != block.document()->rootFrame();
    if (inTable || option.wrapMode() != QTextOption::NoWrap)
        option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    option.setUseDesignMetrics(true);
    option.setTabStopDistance(TabPixels(kDefaultTab));
    QList<QTextOption::Tab> tabs = block.blockFormat().tabPositions();
    // Tab positions are in pixels of 1/96 inch, so they become twips first and then pixels of the
    // screen.
    for (QTextOption::Tab& tab : tabs) tab.position = TabPixels(tab.position * kTwipsPerPixel);
    option.setTabs(tabs);
    layout.setTextOption(option);

    // The widths that the first pass arrives at. The second pass sets them straight away, so that
    // its lines break at the same places without ever having held more.
    std::vector<double> widths;
    bool fits = true;
    LayLines(block, width, pixelsPerTwip, [&](QTextLine& line, double room) {
        line.setLineWidth(room);
        const auto i = std::size_t(line.lineNumber());
        // Lines beyond the given lengths break where they would by themselves.
        if (i < lengths.size() && line.textLength() != lengths[i]) {
            EndLineAfter(line, lengths[i], block);
            fits = false;
        }
        widths.push_back(line.width());
    });
    // A line stays as high as all that it held on the way: a picture, or larger letters.
    if (!fits)
        LayLines(block, width, pixelsPerTwip,
                 [&](QTextLine& line, double) { line.setLineWidth(widths[line.lineNumber()]); });

    option.setAlignment(block.blockFormat().alignment());  // only then: justified lines are measured falsely
    layout.setTextOption(option);
}

}  // namespace

PageLayout::PageLayout(QTextDocument* document) : QAbstractTextDocumentLayout(document) { MeasureFor(fResolution); }

// Letters take their size from here whenever they are set or drawn. Text widgets put their own device in.
void PageLayout::MeasureFor(const class Resolution& resolution) const {
    // Measuring is const to its callers but has to switch the device for a while. The word `class`
    // is needed because the method Resolution() hides the type of that name.
    const_cast<PageLayout*>(this)->setPaintDevice(const_cast<class Resolution*>(&resolution));
}

void PageLayout::SetPage(const PageSetup& page) {
    if (page == fPage) return;
    // Heights depend on the width of the text alone. Other changes to the page just move things,
    // for which Flow is enough. The new page is stored before measuring, which reads its width.
    const bool sameWidth = page.TextWidth() == fPage.TextWidth();
    fPage = page;
    if (!sameWidth) MeasureChange(0, document()->characterCount());
    Flow();
}

void PageLayout::SetResolution(int dpi) {
    if (dpi == Resolution()) return;
    fResolution.Dpi = dpi;
    // Items and heights are in twips and stay valid. Lines set for the old resolution don't, and
    // SetType makes new ones only for a paragraph that has none.
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) block.clearLayout();
    emit documentSizeChanged(documentSize());
    emit update();
}

void PageLayout::ShowSheets(bool on) { fSheets = on; }

void PageLayout::ShowGridLines(bool on) {
    fGridLines = on;
    emit update();
}

double PageLayout::Bottom(int page) const {
    // A strip never ends, so Fit leaves everything on it where it is. With the default page, page
    // 0 ends at 16838 - 1440 = 15398 twips.
    return fPage.height ? page * Step() + fPage.height - fPage.bottom : std::numeric_limits<double>::max();
}

// Where something stands that has to stay whole: at `y`, or at the top of the next page.
double PageLayout::Fit(double y, double height) const {
    const int page = PageAt(y);
    // What already stands at the top of a page stays there even if it is too high; moving it on
    // wouldn't help. On default pages, 500 twips at 15000 would end at 15500, past 15398, and go
    // to 17078 + 1440 = 18518.
    return y + height <= Bottom(page) || y <= Top(page) ? y : Top(page + 1);
}

// Where something begins that may ask for a new page: `y`, or the top of the next page.
double PageLayout::Begin(const QTextFormat& format, double y) const {
    const bool newPage = format.intProperty(QTextFormat::PageBreakPolicy) & QTextFormat::PageBreak_AlwaysBefore;
    // At the top of a page the wish is already met, and another break would leave an empty page.
    return newPage && fPage.height && y > Top(PageAt(y)) ? Top(PageAt(y) + 1) : y;
}

// A title, which is centred, needs room for a few lines below it; so do the lines above it that stay with it.
double PageLayout::Begin(const QTextBlock& block, double y) const {
    constexpr double kWithTitle = 1500;
    y = Begin(block.blockFormat(), y);
    // A chain that takes up half a page or more isn't kept together, since moving it would leave
    // too much of the page blank.
    const double most = (Bottom(0) - Top(0)) / 2;
    double above = 0;
    QTextBlock title = block;
    // Adds up the paragraphs that stay with the next one and stops at the first that doesn't. That
    // one decides too: if it is centred, the room is asked for even without a chain.
    for (; above < most && title.blockFormat().boolProperty(kStaysWithNext); title = title.next())
        if (const auto lines = fParagraphs.find(title.fragmentIndex()); lines != fParagraphs.end())
            above += Above(title) + lines->second.height + Below(title);
    const bool staysWithNext = title != block || title.blockFormat().alignment() == Qt::AlignHCenter;
    return staysWithNext && above < most ? Fit(y, above + kWithTitle) : y;
}

QTextTable* PageLayout::TableAt(int position) const { return qobject_cast<QTextTable*>(document()->frameAt(position)); }

PageLayout::Frame PageLayout::FrameOf(const QTextTableCell& cell) {
    return {cell.columnSpan(), cell.format().doubleProperty(QTextFormat::TableCellBottomBorder) * kTwipsPerPixel};
}

PageLayout::Lines PageLayout::Measure(const QTextBlock& block, double width) const {
    // Old lines must go, or SetType would take them for current ones. The copy is a handle to the
    // same paragraph and allows the call on a const block.
    QTextBlock(block).clearLayout();
    const double room = width - Left(block) - Right(block) - Indent(block);
    auto it = block.begin();
    if (it.atEnd())
        return {.height = fMeasure.LineHeight(block.charFormat(), block.charFormatIndex()) * Spacing(block),
                .length = block.length()};
    const QTextFragment fragment = it.fragment();
    if ((++it).atEnd()) {
        const QTextCharFormat format = fragment.charFormat();
        // The short way: text in a single format that clearly fits on one line needs no layout,
        // just the height of its letters. The 1% kept back sends close cases, like those without a
        // known width, to the full layout below.
        const auto needed = fMeasure.Width(fragment.text(), format, fragment.charFormatIndex());
        if (needed && *needed < room * 0.99)
            return {.height = fMeasure.LineHeight(format, fragment.charFormatIndex()) * Spacing(block),
                    .length = block.length()};
    }

    // On a device of 1440 dots per inch a pixel is a twip, hence the scale of 1.
    MeasureFor(fTwips);
    BreakLines(block, width, 1);
    Lines lines{.length = block.length()};
    const QTextLayout& layout = *block.layout();
    for (int i = 0; i < layout.lineCount(); ++i) {
        lines.each.push_back(float(layout.lineAt(i).height() * Spacing(block)));
        lines.lengths.push_back(layout.lineAt(i).textLength());
    }
    lines.height = std::accumulate(lines.each.begin(), lines.each.end(), 0.0);
    // These lines were broken for twips and mustn't be mistaken for lines of the screen.
    // Afterwards the device is put back as well.
    QTextBlock(block).clearLayout();
    MeasureFor(fResolution);
    return lines;
}

void PageLayout::MeasureRow(Box& box, int row) {
    double height = 0;
    for (int c = 0; c < box.table->columns();) {
        const QTextTableCell cell = box.table->cellAt(row, c);
        // Reading a cell's format is saved for cells that share one: the span and the line below
        // are kept by format index.
        const auto [frame, isNew] = fFrames.try_emplace(cell.tableCellFormatIndex());
        if (isNew) frame->second = FrameOf(cell);
        const int next = c + frame->second.span, last = cell.lastPosition();
        double inCell = frame->second.line;
        // The row becomes as high as its highest cell. A cell's paragraphs are measured to the
        // width of all columns it spans; one at column 1 with a span of 2 reaches from edge 1 to
        // edge 3, and the loop goes on at column 3.
        for (QTextBlock block = document()->findBlock(cell.firstPosition());
             block.isValid() && block.position() <= last; block = block.next())
            inCell += Above(block) + Measure(block, box.edges[next] - box.edges[c]).height + Below(block);
        height = std::max(height, inCell);
        c = next;
    }
    box.height[row] = height;
}

void PageLayout::MeasureTable(QTextTable* table) {
    Box& box = fBoxes[table];
    // Replaces the contents but not the box itself, so pointers to it stay good. There is one edge
    // more than columns, and the first is the table's left margin.
    box = {table, {table->format().leftMargin() * kTwipsPerPixel}};
    const QList<QTextLength> widths = table->format().columnWidthConstraints();
    for (int c = 0; c < table->columns(); ++c) {
        const bool known = c < widths.size() && widths[c].type() == QTextLength::FixedLength;
        const double width =
            known ? widths[c].rawValue() * kTwipsPerPixel : fPage.TextWidth() / double(table->columns());
        box.edges.push_back(box.edges.back() + width);
    }
    box.height.resize(table->rows());
    // Tops and bottoms get their values in FlowTable.
    box.top.resize(table->rows());
    box.bottom.resize(table->rows());
    for (int r = 0; r < table->rows(); ++r) MeasureRow(box, r);
}

// Measures the paragraphs and tables that hold one of these positions.
void PageLayout::MeasureChange(int from, int to) {
    for (QTextBlock block = document()->findBlock(from); block.isValid() && block.position() <= to;) {
        QTextTable* table = TableAt(block.position());
        if (!table) {
            fParagraphs[block.fragmentIndex()] = Measure(block, fPage.TextWidth());
            block = block.next();
            continue;
        }
        const auto known = fBoxes.find(table);
        const QTextTableCell cell = table->cellAt(from);
        // While someone types within one cell, just its row is measured, which keeps large tables
        // quick. A changed number of paragraphs, a change reaching beyond the cell, or other
        // numbers of rows or columns mean measuring the whole table.
        const bool typing = known != fBoxes.end() && document()->blockCount() == fBlocks && cell.isValid() &&
                            to <= cell.lastPosition() && known->second.Fits(*table);
        if (typing)
            MeasureRow(known->second, cell.row());
        else
            MeasureTable(table);
        // Goes on behind the table, whose paragraphs have all been dealt with.
        block = document()->findBlock(table->lastPosition() + 1);
    }
    fBlocks = document()->blockCount();
}

void PageLayout::documentChanged(int from, int, int added) {
    // The whole text is new, so everything remembered by format, paragraph or table is dropped.
    // This also happens with the first letter in an empty document: one character added, and a
    // count of 2.
    if (added >= document()->characterCount() - 1) {
        fMeasure.Forget();
        fFrames.clear();
        fParagraphs.clear();
        fBoxes.clear();
    }
    MeasureChange(from, from + added);
    Flow();
}

// Puts everything on pages, from the measured heights.
void PageLayout::Flow() {
    fItems.clear();
    // Boxes that the walk below doesn't meet belong to tables that are gone, and are erased after
    // it.
    for (auto& [table, box] : fBoxes) box.used = false;
    double y = Top(0);
    for (auto it = document()->rootFrame()->begin(); !it.atEnd(); ++it) {
        Item item{it.currentBlock(), nullptr, y, y};
        if (auto* table = qobject_cast<QTextTable*>(it.currentFrame())) {
            item.box = &fBoxes[table];
            if (!item.box->Fits(*table)) MeasureTable(table);  // its first rows were removed: a change before it
            item.box->used = true;
            y = FlowTable(*item.box, y);
            // The table may have moved to a new page, so its top is read from the first row. A
            // paragraph's item keeps the position before any such move, and PlaceItem works it out
            // again.
            item.top = item.box->top.front();
        } else {
            y = FlowParagraph(item.block, y);
        }
        item.bottom = y;
        fItems.push_back(item);
    }
    std::erase_if(fBoxes, [](const auto& entry) { return !entry.second.used; });
    fBottom = y;
    emit documentSizeChanged(documentSize());
    emit update();
}

double PageLayout::FlowParagraph(const QTextBlock& block, double y) {
    Lines& lines = fParagraphs[block.fragmentIndex()];
    // What an undo brings back may reach further than Qt tells, when there are lists in it.
    if (lines.length != block.length()) lines = Measure(block, fPage.TextWidth());
    y = Begin(block, y);
    // An empty joint begins with the mark of the table that follows and takes no height. Once
    // something is typed, its first character is another and it is placed like any paragraph.
    if (IsJoint(block) && document()->characterAt(block.position()) == kStartOfTable) return y;
    return PlaceLines(lines, y + Above(block), true) + Below(block);
}

// Puts lines below each other from `y`, and on the next page where this one ends. Tells where the last one ends.
double PageLayout::PlaceLines(const Lines& lines, double y, bool breaks, std::vector<double>* tops) const {
    // On default pages, two lines of 300 twips from 15000 part: the first ends at 15300, the
    // second moves to 18518 and ends at 18818.
    const auto place = [&](double height) {
        if (breaks) y = Fit(y, height);
        if (tops) tops->push_back(y);
        y += height;
    };
    if (lines.each.empty())
        place(lines.height);
    else
        for (const float height : lines.each) place(height);
    return y;
}

// Only a row that is higher than a page is torn.
bool PageLayout::Breaks(const Box& box, int row) const {
    // Relies on the header values that FlowTable sets first. With 500 twips of headers, a default
    // page leaves 13958 - 500 = 13458 for a row.
    return fPage.height && row >= box.headers && box.height[row] > Bottom(0) - Top(0) - box.headerHeight;
}

double PageLayout::FlowTable(Box& box, double y) {
    const int rows = int(box.height.size());
    const auto sum = [&](int to) { return std::accumulate(box.height.begin(), box.height.begin() + to, 0.0); };
    box.headers = std::clamp(box.table->format().headerRowCount(), 0, rows);
    box.headerHeight = sum(box.headers);
    // Headers aren't repeated if there is nothing below them or if they would fill more than half
    // of each page.
    if (box.headers == rows || box.headerHeight > (Bottom(0) - Top(0)) / 2) box.headers = 0, box.headerHeight = 0;
    y = Begin(box.table->format(), y);
    if (box.headers > 0) y = Fit(y, sum(box.headers + 1));  // a header is not left alone at the foot of a page

    for (int r = 0; r < rows; ++r) {
        const int page = PageAt(y);
        // A row to be torn asks for no room and begins where it is; other rows move as a whole.
        const double start = Fit(y, Breaks(box, r) ? 0 : box.height[r]);
        // On a new page the repeated headers come first. With 300 twips of headers, a row of 400
        // at 15200 moves to 18518 and begins at 18818.
        y = PageAt(start) == page ? start : start + box.headerHeight;
        box.top[r] = y;
        box.bottom[r] = y + box.height[r];
        if (Breaks(box, r))
            for (int c = 0; c < box.table->columns(); ++c)
                for (const Placed& text : PlaceCell(box, r, box.table->cellAt(r, c), y))
                    box.bottom[r] = std::max(box.bottom[r], text.bottom);
        y = box.bottom[r];
    }
    return y;
}

// Sets a paragraph in type if it isn't, its first line at `y`.
void PageLayout::SetType(const QTextBlock& block, double width, const Lines& lines, double y, bool breaks) const {
    MeasureFor(fResolution);
    // A paragraph without separate line heights is a single line of all its characters but the
    // closing separator.
    if (block.layout()->lineCount() == 0)
        BreakLines(block, width, Pixels(1), lines.each.empty() ? std::vector{block.length() - 1} : lines.lengths);
    std::vector<double> tops;
    // Done also for lines already set, since another `y` can move the page break within the
    // paragraph.
    PlaceLines(lines, y, breaks, &tops);
    const QTextLayout& layout = *block.layout();
    for (int i = 0; i < layout.lineCount(); ++i) {
        QTextLine line = layout.lineAt(i);
        // Should the screen need more lines than were measured, the extra ones go below the last.
        const double top = i < int(tops.size()) ? tops[i] : tops.back() + lines.height;
        line.setPosition({line.position().x(), Pixels(top - y)});
    }
}

// The paragraphs of a cell, set in type, in a row that begins at `top`.
std::vector<PageLayout::Placed> PageLayout::PlaceCell(const Box& box, int row, const QTextTableCell& cell,
                                                      double top) const {
    const bool breaks = Breaks(box, row);
    const double left = box.edges[cell.column()];
    const double width = box.edges[cell.column() + cell.columnSpan()] - left;
    std::vector<Placed> result;
    std::vector<Lines> lines;
    double height = 0;
    // All paragraphs are measured before one is placed, because vertical alignment needs their
    // total height.
    for (QTextBlock block = document()->findBlock(cell.firstPosition());
         block.isValid() && block.position() <= cell.lastPosition(); block = block.next()) {
        lines.push_back(Measure(block, width));
        result.push_back({block, left, 0, width, 0});
        height += Above(block) + lines.back().height + Below(block);
    }
    double y = top;
    const auto vertical = cell.format().toTableCellFormat().verticalAlignment();
    // In a row of 900 twips, text of 300 begins 300 lower when centred and 600 lower at the
    // bottom. A torn row is filled from its top.
    if (!breaks && vertical == QTextCharFormat::AlignMiddle) y += (box.height[row] - height) / 2;
    if (!breaks && vertical == QTextCharFormat::AlignBottom) y += box.height[row] - height;
    for (std::size_t i = 0; i < result.size(); ++i) {
        Placed& placed = result[i];
        placed.top = y + Above(placed.block);
        // The first line may not fit on this page, and the paragraph's top goes along with it.
        if (breaks) placed.top = Fit(placed.top, lines[i].First());
        SetType(placed.block, width, lines[i], placed.top, breaks);
        placed.bottom = PlaceLines(lines[i], placed.top, breaks);
        y = placed.bottom + Below(placed.block);
    }
    return result;
}

PageLayout::Placed PageLayout::PlaceItem(const Item& item) const {
    const Lines& lines = fParagraphs.at(item.block.fragmentIndex());
    const bool hidden = item.bottom == item.top;
    // Takes the same steps as FlowParagraph, from the same position, and so arrives at the same
    // place. A change to one has to be made in the other. An item without height gets no margins.
    double y = Begin(item.block, item.top);
    y = Fit(y + (hidden ? 0 : Above(item.block)), hidden ? 0 : lines.First());
    SetType(item.block, fPage.TextWidth(), lines, y, true);
    return {item.block, 0, y, double(fPage.TextWidth()), hidden ? y : item.bottom - Below(item.block)};
}

const PageLayout::Item* PageLayout::ItemOf(const QTextBlock& block) const {
    const int position = block.position();
    // Items are in the order of the text, so the last one that begins at or before the block holds
    // it. For a block in a cell that is the table.
    const auto after = std::ranges::partition_point(fItems, [&](const Item& item) {
        return (item.box ? item.box->table->firstPosition() : item.block.position()) <= position;
    });
    return after == fItems.begin() ? nullptr : &*std::prev(after);
}

QRectF PageLayout::blockBoundingRect(const QTextBlock& block) const {
    const Item* item = block.isValid() ? ItemOf(block) : nullptr;
    if (!item) return {};
    const auto rect = [&](const Placed& p) {
        return QRectF(Pixels(fPage.left + p.left), Pixels(p.top), Pixels(p.width), Pixels(p.bottom - p.top));
    };
    if (!item->box) return rect(PlaceItem(*item));
    const QTextTableCell cell = item->box->table->cellAt(block.position());
    // Sets the whole cell in type, as a paragraph's place depends on those above it.
    for (const Placed& placed : PlaceCell(*item->box, cell.row(), cell, item->box->top[cell.row()]))
        if (placed.block == block) return rect(placed);
    return {};
}

QRectF PageLayout::frameBoundingRect(QTextFrame* frame) const {
    const auto box = fBoxes.find(qobject_cast<QTextTable*>(frame));
    // Whatever isn't a measured table, such as the root frame, covers the whole document.
    if (box == fBoxes.end()) return {{0, 0}, documentSize()};
    const Box& table = box->second;
    return {Pixels(fPage.left + table.edges.front()), Pixels(table.top.front()),
            Pixels(table.edges.back() - table.edges.front()), Pixels(table.bottom.back() - table.top.front())};
}

int PageLayout::pageCount() const { return PageAt(fBottom) + 1; }

QSizeF PageLayout::documentSize() const {
    // A strip is as high as its text. Pages count with their gaps, the last one included.
    return {Pixels(fPage.width), Pixels(fPage.height ? pageCount() * Step() : fBottom)};
}

QRectF PageLayout::PageRect(int page) const {
    return {0, Pixels(page * Step()), Pixels(fPage.width), Pixels(fPage.height)};
}

int PageLayout::hitTest(const QPointF& point, Qt::HitTestAccuracy accuracy) const {
    if (fItems.empty()) return accuracy == Qt::ExactHit ? -1 : 0;
    const double x = point.x() / Pixels(1) - fPage.left, y = point.y() / Pixels(1);
    // The first item that ends below the point; a point below everything belongs to the last.
    auto item = std::ranges::partition_point(fItems, [&](const Item& i) { return i.bottom <= y; });
    if (item == fItems.end()) --item;

    std::vector<Placed> texts;
    if (item->box) {
        const Box& box = *item->box;
        const auto row = std::ranges::partition_point(box.bottom, [&](double bottom) { return bottom <= y; });
        const auto column = std::ranges::partition_point(box.edges, [&](double edge) { return edge <= x; });
        const int r = std::min(int(row - box.bottom.begin()), box.table->rows() - 1);
        // With edges at 0, 3000 and 6000, an x of 3500 has two edges to its left and lies in
        // column 1. Points beside the table count for its outer columns.
        const int c = std::clamp(int(column - box.edges.begin()) - 1, 0, box.table->columns() - 1);
        texts = PlaceCell(box, r, box.table->cellAt(r, c), box.top[r]);
    } else {
        texts = {PlaceItem(*item)};
    }
    auto text = std::ranges::partition_point(texts, [&](const Placed& p) { return p.bottom <= y; });
    if (text == texts.end()) --text;

    const QTextLayout& layout = *text->block.layout();
    const QPointF inText = point - QPointF(Pixels(fPage.left + text->left), Pixels(text->top));
    // The last line that begins at or above the point, or the first line for a point higher up.
    int line = 0;
    while (line + 1 < layout.lineCount() && layout.lineAt(line + 1).y() <= inText.y()) ++line;
    const QTextLine hit = layout.lineAt(line);
    // An exact hit must be on the text itself, not on the empty rest of a line.
    if (accuracy == Qt::ExactHit && !hit.naturalTextRect().contains(inText)) return -1;
    return text->block.position() + hit.xToCursor(inText.x());
}

}  // namespace platform
