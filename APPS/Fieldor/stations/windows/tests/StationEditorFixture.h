#pragma once
#include <QKeyEvent>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

namespace fieldor {

// The station editor with two references at right angles.
struct Pomiary : TaskFixture {
    int rows = 0;

    Pomiary() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"1", 1000, 1000, 100}, {"2", 1100, 1000, 101}, {"3", 1000, 1100, 102}});
    }
    // One that reads its directions from the north.
    TaskWindow& Station(const char* header = "N1=1 F1=1.5") {
        TaskWindow& window = Open("TFPomiary");
        FillHeader(driver, header);
        Add({{"Nr", "2"}, {"F1", "0"}, {"F2", "100"}, {"F3", "100"}, {"F4", "0.5"}}, true);
        Add({{"Nr", "3"}, {"F1", "100"}, {"F2", "100.02"}, {"F3", "100"}, {"F4", "0.5"}}, true);
        return window;
    }
    void Add(const platform::Driver::Cells& cells, bool reference = false) {
        driver.FillRow("Grid", -1, cells);
        if (reference) MarkRow(rows);
        ++rows;
    }
    void GoTo(int row, const char* column = "Nr") {
        auto& grid = driver.Find<platform::DataGrid>("Grid");
        driver.Enter("Grid");
        grid.GoToCell(row, grid.IndexOf(QString::fromLatin1(column)));
    }
    void MarkRow(int row) {
        GoTo(row, "Type");
        QKeyEvent x(QEvent::KeyPress, Qt::Key_X, {}, "x");
        QApplication::sendEvent(&driver.Find("Grid"), &x);
    }
    std::string Mark(int row) { return driver.Cell("Grid", row, "Type").toStdString(); }
    const QStringList& Messages() { return session.Mesg().Lines; }
};

}  // namespace fieldor
