#pragma once
#include <QImage>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextFormat>
#include <variant>
#include <vector>

namespace platform {

// Of a paragraph that doesn't stand at the foot of a page while the next one begins another.
inline constexpr int kStaysWithNext = QTextFormat::UserProperty + 2;

// What a rich text holds, as plain data: reports build it, files are read into it and written from it.
struct TextRun {
    QString text;
    QTextCharFormat format;
    QImage picture = {};  // stands in place of the text
};

struct Paragraph {
    std::vector<TextRun> runs;
    QTextBlockFormat format;
    QTextCharFormat mark;  // of the paragraph's end; gives an empty line its height
    int listStyle = 0;     // a QTextListFormat::Style; 0: no list

    QString Text() const;
};

struct TableCell {
    std::vector<Paragraph> text;
    QTextTableCellFormat format;
    int width = 0;  // twips
};

struct TableRow {
    std::vector<TableCell> cells;
    bool header = false;  // repeated on every page; only the first rows of a table can be
};

// Its rows need not have the same number of cells.
struct TextTable {
    std::vector<TableRow> rows;
    int left = 0;          // twips from the margin
    bool newPage = false;  // begins one
};

using TextBlock = std::variant<Paragraph, TextTable>;

bool BeginsPage(const TextBlock& block);
void BeginPage(TextBlock& block, bool on = true);

std::vector<TextBlock> BlocksOf(const QTextDocument& document);

// Adds to the end of the text, in one step.
void AppendBlocks(QTextDocument& document, const std::vector<TextBlock>& blocks);

void InsertPicture(QTextCursor& cursor, const QImage& picture, const QTextCharFormat& size = {});

// An empty document whose first appended paragraph is really its first.
void ClearText(QTextDocument& document);

}  // namespace platform
