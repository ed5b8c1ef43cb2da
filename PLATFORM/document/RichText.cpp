/*
 * Keeps body, header and footer as three documents, each with its own PageLayout, and fits them to
 * one page. Whenever the header or footer changes, FitPage measures both and gives the body's
 * layout margins that leave room for them. Texts come in through Take, which clears, sets the page
 * and then appends, and go out through Content. On the screen the body's layout calls DrawHeaders
 * for the sheets that it paints; Print calls it itself, since it draws without sheets.
 */
#include "PLATFORM/document/RichText.h"

#include <QPageLayout>
#include <QPainter>
#include <algorithm>

namespace platform {
namespace {

// The cast is unchecked: it relies on the constructor having given the document a PageLayout.
PageLayout& LayoutOf(QTextDocument& document) { return *static_cast<PageLayout*>(document.documentLayout()); }

int HeightOf(QTextDocument& document) {
    // An empty document still has the height of one line; 0 tells FitPage to leave the margin
    // alone.
    return document.isEmpty() ? 0 : int(std::ceil(LayoutOf(document).TextHeight()));
}

void DrawAt(QPainter& painter, QTextDocument& document, const QPointF& place) {
    if (document.isEmpty()) return;
    painter.save();
    painter.translate(place);
    LayoutOf(document).draw(&painter, {});
    painter.restore();
}

bool Wanted(int page, RichText::Pages pages) {
    // Pages count from 1. Page 3 with Even compares true with false and is left out.
    return pages == RichText::Pages::All || (page % 2 == 1) == (pages == RichText::Pages::Odd);
}

// The same sheet, lying when it is wider than high; the printer then knows it as "A4".
QPageLayout SheetOf(const PageSetup& page) {
    const bool lying = page.width > page.height;
    // Twips to points, the short side first, since the orientation turns the sheet: 16838 by 11906
    // becomes 595.3 by 841.9, Landscape. FuzzyMatch forgives the fractions.
    const QSizeF points(std::min(page.width, page.height) / 20.0, std::max(page.width, page.height) / 20.0);
    QPageLayout sheet(QPageSize(points, QPageSize::Point, {}, QPageSize::FuzzyMatch),
                      lying ? QPageLayout::Landscape : QPageLayout::Portrait, {});
    // The margins are already in the layout; in this mode the painter starts at the corner of the
    // sheet and adds none.
    sheet.setMode(QPageLayout::FullPageMode);
    return sheet;
}

QString TextOf(const TextBlock& line) {
    if (const auto* paragraph = std::get_if<Paragraph>(&line)) return paragraph->Text();
    QString text;
    for (const TableRow& row : std::get<TextTable>(line).rows)
        for (const TableCell& cell : row.cells)
            for (const Paragraph& paragraph : cell.text) text += paragraph.Text() + u'\t';
    return text;
}

bool HasLine(const std::vector<TextBlock>& header, const TextBlock& line) {
    // Lines are the same when their text is; format doesn't count.
    return std::ranges::find(header, TextOf(line), TextOf) != header.end();
}

// The lines that stand in the header of each.
std::vector<TextBlock> SharedHeader(const std::vector<RtfText>& texts) {
    if (texts.empty()) return {};
    // Order and format are those of the first text. The headers A, B and B, C leave B; one text
    // without a header leaves nothing.
    std::vector<TextBlock> shared = texts.front().header;
    for (const RtfText& text : texts)
        std::erase_if(shared, [&](const TextBlock& line) { return !HasLine(text.header, line); });
    return shared;
}

// Of a row of a table that is drawn with letters, in twips. Other lines may be broken.
double LengthOfFrame(const TextBlock& block) {
    // A letter is 0.6 of the font size wide, and a point is 20 twips. So 80 letters at 10 points
    // take 80 * 10 * 12 = 9600 twips.
    constexpr int kLetterWidth = 12;  // for each point, in Courier
    const auto* line = std::get_if<Paragraph>(&block);
    if (!line || !(line->Text().startsWith(u'|') || line->Text().startsWith(u"+-"))) return 0;
    double length = 0;
    for (const TextRun& run : line->runs) length += double(run.text.size()) * run.format.fontPointSize() * kLetterWidth;
    return length;
}

// Of a table or the widest picture, in twips.
int WidthOf(const TextBlock& block) {
    int widest = 0;
    if (const auto* paragraph = std::get_if<Paragraph>(&block)) {
        for (const TextRun& run : paragraph->runs)
            if (!run.picture.isNull())
                widest = std::max(widest, qRound(run.format.toImageFormat().width() * kTwipsPerPixel));
        return widest;
    }
    const auto& table = std::get<TextTable>(block);
    for (const TableRow& row : table.rows) {
        int width = table.left;
        for (const TableCell& cell : row.cells) width += cell.width;
        widest = std::max(widest, width);
    }
    return widest;
}

}  // namespace

RichText::RichText() {
    for (QTextDocument* document : {&fBody, &fHeader, &fFooter}) {
        document->setDefaultFont(QFont(QStringLiteral("Courier New"), 10));  // as files have it
        ClearText(*document);
        document->setDocumentLayout(new PageLayout(document));
    }
    Layout().DrawMargins = [this](QPainter& painter, int page) { DrawHeaders(painter, page); };
    for (QTextDocument* document : {&fHeader, &fFooter})
        connect(document, &QTextDocument::contentsChanged, this, &RichText::FitPage);
    FitPage();
}

RichText::~RichText() {
    // The documents are members and die before QObject drops its connections; a last signal would
    // call FitPage on an object half gone.
    for (QTextDocument* document : {&fHeader, &fFooter}) document->disconnect(this);
}

void RichText::SetPage(const PageSetup& page) {
    fPage = page;
    FitPage();
}

void RichText::SetResolution(int dpi) {
    for (QTextDocument* document : {&fBody, &fHeader, &fFooter}) LayoutOf(*document).SetResolution(dpi);
}

void RichText::ShowSheets(bool on) {
    fSheets = on;
    for (QTextDocument* document : {&fBody, &fHeader, &fFooter}) LayoutOf(*document).ShowSheets(on);
}

// A header that is higher than its margin pushes the text down.
void RichText::FitPage() {
    // The header and footer need their width first: their lines break by it, and the heights below
    // follow from the lines.
    for (QTextDocument* document : {&fHeader, &fFooter})
        LayoutOf(*document).SetPage({fPage.TextWidth(), 0, 0, 0, 0, 0});
    // Margins grow in a copy. fPage keeps those asked for, so they come back when the header gets
    // shorter, and Content() doesn't save the wider ones.
    PageSetup page = fPage;
    if (const int height = HeightOf(fHeader)) page.top = std::max(page.top, HeaderDistance(page.top) + height);
    if (const int height = HeightOf(fFooter)) page.bottom = std::max(page.bottom, HeaderDistance(page.bottom) + height);
    Layout().SetPage(page);
}

void RichText::DrawHeaders(QPainter& painter, int page) {
    const QRectF sheet = Layout().PageRect(page);
    const double twip = Layout().Resolution() / 1440.0;
    const double left = sheet.left() + fPage.left * twip;
    DrawAt(painter, fHeader, {left, sheet.top() + HeaderDistance(fPage.top) * twip});
    // The footer's height is added to its distance from the lower edge, so a longer footer grows
    // upwards.
    DrawAt(painter, fFooter, {left, sheet.bottom() - (HeaderDistance(fPage.bottom) + HeightOf(fFooter)) * twip});
}

void RichText::Clear() {
    for (QTextDocument* document : {&fBody, &fHeader, &fFooter}) ClearText(*document);
}

QByteArray RichText::ToRtf() const { return WriteRtf(Content()); }

RtfText RichText::Content() const {
    const auto blocks = [](const QTextDocument& document) {
        return document.isEmpty() ? std::vector<TextBlock>() : BlocksOf(document);
    };
    return {fPage, BlocksOf(fBody), blocks(fHeader), blocks(fFooter)};
}

std::expected<void, QString> RichText::FromRtf(const QByteArray& rtf) {
    // The text is read to its end before Take clears anything.
    const auto text = ReadRtf(rtf);
    if (!text) return std::unexpected(text.error());
    Take(*text);
    return {};
}

void RichText::Take(const PageSetup& page, const std::vector<RtfText>& texts) {
    Clear();
    SetPage(page);
    const std::vector<TextBlock> shared = SharedHeader(texts);
    AppendBlocks(fHeader, shared);
    std::vector<TextBlock> footer;
    for (RtfText text : texts) {
        std::erase_if(text.header, [&](const TextBlock& line) { return HasLine(shared, line); });
        if (!text.header.empty() && !text.body.empty() && BeginsPage(text.body.front())) {
            // The page break moves from the body to the first of the lines put above it; otherwise
            // they would stay behind on the page before.
            BeginPage(text.header.front());
            BeginPage(text.body.front(), false);
        }
        Append(text.header);
        Append(text.body);
        // The first footer that isn't empty wins. After footers of nothing, P, and P with Q, the
        // pages have P, and Q stands below the third text.
        if (footer.empty()) AppendBlocks(fFooter, footer = text.footer);
        std::erase_if(text.footer, [&](const TextBlock& line) { return HasLine(footer, line); });
        Append(text.footer);
        if (text.page.width > fPage.width) SetPage(text.page);  // frames drawn with letters are as wide as their sheet
        MakeRoomFor(text);
    }
}

void RichText::MakeRoomFor(const RtfText& text) {
    const auto runsOff = [this](const TextBlock& block) {
        // Tables and pictures may use the right margin but not leave the sheet: with a left margin
        // of 1440 on 11906, a width of 10000 fits and 11000 doesn't. Lines drawn with letters
        // break at the text width already.
        return fPage.left + WidthOf(block) > fPage.width || LengthOfFrame(block) > fPage.TextWidth();
    };
    const bool hasRoom = text.page.width >= fPage.width && text.page.TextWidth() > fPage.TextWidth();
    if (hasRoom && std::ranges::any_of(text.body, runsOff)) SetPage(text.page);
}

bool RichText::IsModified() const { return fBody.isModified() || fHeader.isModified() || fFooter.isModified(); }

void RichText::SetModified(bool modified) {
    for (QTextDocument* document : {&fBody, &fHeader, &fFooter}) document->setModified(modified);
}

bool RichText::Print(QPagedPaintDevice& device, Pages pages, int from, int to) {
    device.setPageLayout(SheetOf(fPage));
    QPainter painter;
    if (!painter.begin(&device)) return false;
    const int screen = Layout().Resolution();
    const bool sheets = fSheets;
    // From here to the end there is no early return, so the screen's resolution and sheets come
    // back even when a page fails.
    SetResolution(device.logicalDpiY());
    ShowSheets(false);
    bool first = true, printed = true;
    const int last = to > 0 ? std::min(to, PageCount()) : PageCount();
    for (int page = std::max(1, from); page <= last && printed; ++page) {
        if (!Wanted(page, pages)) continue;
        // begin() has already opened the first page. When even pages are printed, page 2 goes
        // there, and newPage() is first called for page 4.
        printed = first || device.newPage();
        first = false;
        QAbstractTextDocumentLayout::PaintContext context;
        context.palette.setColor(QPalette::Text, Qt::black);
        // PageRect counts from 0. The clip picks what draw() paints, and its corner is then moved
        // to that of the sheet.
        context.clip = Layout().PageRect(page - 1);
        painter.save();
        painter.translate(-context.clip.topLeft());
        DrawHeaders(painter, page - 1);
        Layout().draw(&painter, context);
        painter.restore();
    }
    SetResolution(screen);
    ShowSheets(sheets);
    // end() stands first so that it runs after a failed page too.
    return painter.end() && printed;
}

}  // namespace platform
