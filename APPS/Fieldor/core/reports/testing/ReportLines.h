#pragma once
#include "APPS/Fieldor/core/reports/ReportWriter.h"

namespace fieldor {

// A report as plain lines, the cells of a row between "|": what a test of a calculation compares.
inline QStringList ReportLines(const std::vector<platform::TextBlock>& blocks) {
    QStringList lines;
    for (const platform::TextBlock& block : blocks) {
        if (const auto* paragraph = std::get_if<platform::Paragraph>(&block)) lines << paragraph->Text();
        if (const auto* table = std::get_if<platform::TextTable>(&block))
            for (const platform::TableRow& row : table->rows) {
                QString line = QStringLiteral("|");
                for (const platform::TableCell& cell : row.cells) line += cell.text.front().Text().trimmed() + u'|';
                lines << line;
            }
    }
    return lines;
}

// Of a session's report that no editor has taken.
inline QStringList ReportLines(const Report& report) {
    return ReportLines(dynamic_cast<const ReportWriter&>(report).Text().body);
}

}  // namespace fieldor
