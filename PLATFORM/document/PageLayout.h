#pragma once
#include <QAbstractTextDocumentLayout>
#include <QTextTable>
#include <functional>
#include <map>
#include <unordered_map>
#include <vector>

#include "PLATFORM/document/Page.h"
#include "PLATFORM/document/TextMeasure.h"

namespace platform {

// Lays a text out on pages, one below the other: the same lines and pages on every screen and printer. A table's
// rows stay whole, and its header rows are repeated on each page. Only what is looked at is really set in type, so a
// table of many thousand rows can be shown and edited.
class PageLayout : public QAbstractTextDocumentLayout {
    Q_OBJECT
public:
    explicit PageLayout(QTextDocument* document);

    // A page without a height is an endless strip, as page headers and footers are.
    void SetPage(const PageSetup& page);
    const PageSetup& Page() const { return fPage; }
    void SetResolution(int dpi);
    int Resolution() const { return qRound(fResolution.Dpi); }
    void ShowSheets(bool on);  // paper and the gaps between, for the screen
    bool ShowsGridLines() const { return fGridLines; }
    void ShowGridLines(bool on);  // there, also where a table has no frames

    std::function<void(QPainter&, int page)> DrawMargins;  // with the sheets, under the text

    double TextHeight() const { return fBottom; }  // of a strip, twips
    QRectF PageRect(int page) const;               // in pixels of the resolution

    void draw(QPainter* painter, const PaintContext& context) override;
    int hitTest(const QPointF& point, Qt::HitTestAccuracy accuracy) const override;
    int pageCount() const override;
    QSizeF documentSize() const override;
    QRectF frameBoundingRect(QTextFrame* frame) const override;
    QRectF blockBoundingRect(const QTextBlock& block) const override;

protected:
    void documentChanged(int from, int charsRemoved, int charsAdded) override;
    void resizeInlineObject(QTextInlineObject item, int position, const QTextFormat& format) override;
    void positionInlineObject(QTextInlineObject, int, const QTextFormat&) override {}
    void drawInlineObject(QPainter* painter, const QRectF& rect, QTextInlineObject item, int position,
                          const QTextFormat& format) override;

private:
    // All lengths are twips. Heights of lines; a paragraph of one line has just `height`.
    struct Lines {
        double height = 0;
        std::vector<float> each = {};
        std::vector<int> lengths = {};  // characters in each
        int length = 0;                 // of the paragraph
        double First() const { return each.empty() ? height : each.front(); }
    };
    struct Box {
        QTextTable* table = nullptr;
        std::vector<double> edges = {};  // of the columns
        std::vector<double> height = {}, top = {}, bottom = {};
        int headers = 0;  // rows repeated on each page
        double headerHeight = 0;
        bool used = true;
        bool Fits(const QTextTable& t) const {
            return int(height.size()) == t.rows() && int(edges.size()) == t.columns() + 1;
        }
    };
    struct Frame {
        int span = 1;  // columns
        double line = 0;
    };
    struct Item {
        QTextBlock block;
        Box* box;  // or none
        double top, bottom;
    };
    struct Placed {
        QTextBlock block;
        double left, top, width, bottom;
    };

    // PageLayout.cpp: where everything stands
    double Pixels(double twips) const { return twips * fResolution.Dpi / 1440; }
    double Step() const { return fPage.height + kGap; }
    int PageAt(double y) const { return fPage.height ? int(y / Step()) : 0; }
    double Top(int page) const { return page * Step() + fPage.top; }
    double Bottom(int page) const;
    double Fit(double y, double height) const;
    double Begin(const QTextFormat& format, double y) const;
    double Begin(const QTextBlock& block, double y) const;
    QTextTable* TableAt(int position) const;
    void MeasureFor(const class Resolution& resolution) const;
    static Frame FrameOf(const QTextTableCell& cell);
    Lines Measure(const QTextBlock& block, double width) const;
    void MeasureTable(QTextTable* table);
    void MeasureRow(Box& box, int row);
    void MeasureChange(int from, int to);
    void Flow();
    double FlowParagraph(const QTextBlock& block, double y);
    double FlowTable(Box& box, double y);
    double PlaceLines(const Lines& lines, double y, bool breaks, std::vector<double>* tops = nullptr) const;
    void SetType(const QTextBlock& block, double width, const Lines& lines, double y, bool breaks) const;
    std::vector<Placed> PlaceCell(const Box& box, int row, const QTextTableCell& cell, double top) const;
    bool Breaks(const Box& box, int row) const;
    Placed PlaceItem(const Item& item) const;
    const Item* ItemOf(const QTextBlock& block) const;

    // PagePainting.cpp: how it looks
    void DrawSheets(QPainter& painter, double from, double to) const;
    void DrawTable(QPainter& painter, const PaintContext& context, const Box& box, double from, double to) const;
    void DrawRow(QPainter& painter, const PaintContext& context, const Box& box, int row, double top,
                 double bottom) const;
    void DrawFrame(QPainter& painter, const QTextTableCellFormat& format, const QRectF& cell) const;
    void DrawParagraph(QPainter& painter, const PaintContext& context, const Placed& placed) const;

    static constexpr double kGap = 240;  // between pages

    PageSetup fPage;
    class Resolution fResolution {
        96
    }, fTwips{1440};
    TextMeasure fMeasure;
    std::unordered_map<int, Lines> fParagraphs;  // by the index that the document gives a block
    std::map<QTextTable*, Box> fBoxes;
    std::unordered_map<int, Frame> fFrames;  // by the index of the cell's format
    std::vector<Item> fItems;
    double fBottom = 0;
    int fBlocks = 0;
    bool fSheets = false, fGridLines = false;
};

}  // namespace platform
