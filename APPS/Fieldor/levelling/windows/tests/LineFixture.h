#pragma once
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

namespace fieldor {

// Benchmarks A and B, a point C without a height and D with one.
struct LineFixture : TaskFixture {
    LineFixture() { AddPoints({{"A", 0, 0, 100}, {"B", 0, 0, 100.306}, {"C", 1, 1}, {"D", 300, 400, 98.5}}); }

    // "F1=1500 Nr1=1 | F2=1400": types new rows.
    void FillRows(const QString& rows) {
        for (const QString& row : rows.split(QStringLiteral(" | "))) {
            platform::Driver::Cells cells;
            for (const QString& cell : row.split(u' ', Qt::SkipEmptyParts))
                cells.emplace_back(cell.section(u'=', 0, 0), cell.section(u'=', 1));
            driver.FillRow("Grid", driver.Find<platform::DataGrid>("Grid").Watched->Count(), cells);
        }
    }
    // As the grid shows it, a "|" between rows.
    std::string Column(const QString& field) {
        QStringList texts;
        platform::Table& rows = *driver.Find<platform::DataGrid>("Grid").Watched;
        for (int row = 0; row < rows.Count(); ++row) texts << driver.Cell("Grid", row, field);
        return texts.join(u'|').toStdString();
    }
    // Works with the window that the last command has opened.
    void UseNewWindow() {
        driver.Use(*owner.findChildren<TaskWindow*>(Qt::FindDirectChildrenOnly).last());
        driver.Wait();
    }
};

}  // namespace fieldor
