#pragma once
#include <QByteArray>
#include <QObject>
#include <QPagedPaintDevice>
#include <QTextDocument>
#include <expected>

#include "PLATFORM/document/PageLayout.h"
#include "PLATFORM/document/Rtf.h"
#include "PLATFORM/document/TextBlocks.h"

namespace platform {

// A text with tables on pages that have a header and a footer.
class RichText : public QObject {
    Q_OBJECT
public:
    RichText();
    ~RichText() override;

    QTextDocument& Body() { return fBody; }
    QTextDocument& Header() { return fHeader; }
    QTextDocument& Footer() { return fFooter; }
    const QTextDocument& Body() const { return fBody; }
    PageLayout& Layout() { return *static_cast<PageLayout*>(fBody.documentLayout()); }

    const PageSetup& Page() const { return fPage; }
    void SetPage(const PageSetup& page);
    // Takes the page of a text whose pictures or tables would run off this sheet; those drawn with letters would break.
    void MakeRoomFor(const RtfText& text);
    void SetResolution(int dpi);  // of what it is drawn on; the lines and pages stay the same

    void ShowSheets(bool on = true);  // on the screen: paper, and a gap between the pages

    void Clear();  // text, header and footer; the page stays
    void Append(const std::vector<TextBlock>& blocks) { AppendBlocks(fBody, blocks); }

    bool IsModified() const;
    void SetModified(bool modified);

    RtfText Content() const;
    // Replaces all, with the page.
    void Take(const RtfText& text) { Take(text.page, {text}); }
    // Replaces all with these texts, one behind the other, on a page that has room for each. They share its header: a
    // line that others lack in theirs stands above the text that it belongs to. The first footer is that of all pages,
    // and what others have besides stands below their text.
    void Take(const PageSetup& page, const std::vector<RtfText>& texts);

    // As a file holds it. Reading replaces all, or fails and changes nothing.
    QByteArray ToRtf() const;
    std::expected<void, QString> FromRtf(const QByteArray& rtf);

    int PageCount() { return Layout().pageCount(); }
    enum class Pages { All, Odd, Even };
    // Prints the pages `from` to `to` (0: the last one). Fails when the device refuses.
    bool Print(QPagedPaintDevice& device, Pages pages = Pages::All, int from = 1, int to = 0);

private:
    void FitPage();
    void DrawHeaders(QPainter& painter, int page);

    QTextDocument fBody, fHeader, fFooter;
    PageSetup fPage;
    bool fSheets = false;
};

}  // namespace platform
