#pragma once
#include "PLATFORM/document/Page.h"
#include "PLATFORM/document/TextBlocks.h"

namespace platform::samples {

inline QTextCharFormat Letters(bool bold = false) {
    QTextCharFormat format;
    format.setFontFamilies({QStringLiteral("Courier New")});
    format.setFontPointSize(10);
    if (bold) format.setFontWeight(QFont::Bold);
    return format;
}

inline Paragraph Line(const QString& text, Qt::Alignment alignment = Qt::AlignLeft) {
    Paragraph paragraph{{}, {}, Letters()};
    if (!text.isEmpty()) paragraph.runs = {{text, Letters()}};
    paragraph.format.setAlignment(alignment);
    return paragraph;
}

inline TableCell Cell(const QString& text, int width) {
    TableCell cell{{Line(text)}, {}, width};
    cell.format.setBorder(FromTwips(5));
    cell.format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
    return cell;
}

// Its first row is repeated; cell texts are "row:column".
inline TextTable Table(int rows, int columns = 3) {
    TextTable table;
    for (int r = 0; r < rows; ++r) {
        table.rows.push_back({{}, r == 0});
        for (int c = 0; c < columns; ++c)
            table.rows.back().cells.push_back(Cell(QStringLiteral("%1:%2").arg(r).arg(c), 2000));
    }
    return table;
}

}  // namespace platform::samples
