/*
 * Reads and writes the grid as CSV files, with or without a dialog for the path. Reading sizes the
 * table to the file, writes the lines straight into the model's rows and tells the view at the
 * end; writing collects the stored texts, not the shown ones. Errors come back as texts, which the
 * dialog versions display.
 */
#include <algorithm>

#include "COMMON/Misc/controls/NvGridModel.h"
#include "COMMON/Misc/text/GridCsv.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace misc {
namespace {
const QString kCsvFilter = u"Pliki tekstowe CSV (*.csv);;Wszystkie pliki (*.*)"_s;
}

std::expected<void, QString> TNvGrid::ReadCSV2(const QString& path, bool replaceHeader, bool replaceExistData) {
    auto lines = ReadCsvFile(path);
    if (!lines) return std::unexpected(lines.error());
    // A column of row numbers holds nothing, so the file's fields begin at column 1.
    const int before = fRowIndex ? 1 : 0;
    // A full replacement counts from 1, so the table can also become narrower: lines of three
    // fields with row numbers give four columns. Otherwise no column is lost.
    int columns = replaceHeader && replaceExistData && !lines->empty() ? 1 : ColCount();
    for (const QStringList& line : *lines) columns = std::max(columns, int(line.size()) + before);
    SetColCount(columns);

    if (replaceExistData) ClearGrid();
    // ClearGrid leaves no used row, so data that replaces data under a kept header starts at row
    // 1; added data follows the last used row.
    int row = replaceExistData && replaceHeader ? 0 : LastUsedRow() + 1;
    SetRowCount(std::max(row + int(lines->size()), RowCount()));
    for (QStringList& line : *lines) {
        if (row == 0) std::ranges::transform(line, line.begin(), WithFormat);
        fModel->rows[row++].SetTexts(before, line);
    }
    // Cuts off empty rows behind the last line read.
    SetRowCount(row);
    fModel->AllChanged();
    return {};
}

std::expected<void, QString> TNvGrid::WriteCSV(const QString& path, bool addHeader, bool addFmtInfo) const {
    const int before = fRowIndex ? 1 : 0;
    if (ColCount() == before) return {};
    std::vector<QStringList> lines;
    for (int row = addHeader ? 0 : 1; row < RowCount(); ++row) {
        lines.push_back(fModel->Cells(row).mid(before));
        // Only the header has a prefix to remove, and as row 0 it is the first line collected.
        if (row == 0 && !addFmtInfo)
            for (QString& title : lines[0]) title.remove(0, kFormat);
    }
    return WriteCsvFile(path, lines);
}

void TNvGrid::ImportDlg2(bool replaceHeader, bool replaceExistData) {
    Prompts::FileQuestion question{.title = u"Otwórz"_s, .filter = kCsvFilter};
    const auto path = Prompts::The().OpenFile(question);
    if (!path) return;
    if (const auto read = ReadCSV2(*path, replaceHeader, replaceExistData); !read)
        Prompts::The().Tell(read.error(), Prompts::Icon::Error);
}

void TNvGrid::ExportDlg(bool addHeader, bool addFmtInfo) {
    Prompts::FileQuestion question{.title = u"Zapisz jako"_s, .filter = kCsvFilter, .extension = u"csv"_s};
    const auto path = Prompts::The().SaveFile(question);
    if (!path) return;
    if (const auto written = WriteCSV(*path, addHeader, addFmtInfo); !written)
        Prompts::The().Tell(written.error(), Prompts::Icon::Error);
}

}  // namespace misc
