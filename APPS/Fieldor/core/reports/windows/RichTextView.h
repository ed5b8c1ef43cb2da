#pragma once
#include <QTextEdit>
#include <QTextTable>

#include "PLATFORM/document/RichText.h"

namespace fieldor {

// Edits a rich text on its pages, as they will be printed.
class RichTextView : public QTextEdit {
    Q_OBJECT
public:
    explicit RichTextView(platform::RichText& text, QWidget* parent = nullptr);

    enum class Part { Text, Header, Footer };
    void Edit(Part part);
    Part Edited() const { return fPart; }

    int Zoom() const { return fZoom; }
    void SetZoom(int percent);

    // In the letters of the place. Its further lines begin no new page, also where the paragraph itself does.
    void InsertText(const QString& text);
    // Takes the place of the selection. Inside a table, all comes as plain lines, with the pictures behind them.
    void Insert(const std::vector<platform::TextBlock>& blocks);
    // Smaller where the page or the cell of a table has no room for it.
    void InsertPicture(const QImage& picture, const QTextImageFormat& size = {});

    // With the table or the paragraph at the cursor.
    void BeginPage(bool on);

    // The cells that are selected, or the one with the cursor.
    struct Cells {
        QTextTable* table = nullptr;
        int row = 0, rows = 0, column = 0, columns = 0;
    };
    Cells SelectedCells() const;

signals:
    void ViewChanged(int zoom);  // or the part that is edited

protected:
    QMimeData* createMimeDataFromSelection() const override;
    bool canInsertFromMimeData(const QMimeData* source) const override;
    void insertFromMimeData(const QMimeData* source) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    void SelectPage(int pages);
    void Mark(int start, int end, const QPoint& clicked);
    bool IsBehindPageBreak() const;
    double WidthBefore(QTextCursor place) const;

    platform::RichText& fText;
    Part fPart = Part::Text;
    int fZoom = 100;
    std::optional<QPoint> fMarkedAt;  // where the last click marked something
};

// Lines as a text file has them: one for each paragraph and each row of a table.
QString PlainText(const std::vector<platform::TextBlock>& blocks, QStringView betweenCells);

}  // namespace fieldor
