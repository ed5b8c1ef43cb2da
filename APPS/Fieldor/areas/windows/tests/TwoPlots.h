#pragma once
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {

using platform::Prompts;

// A block of 20 by 10 m and its two halves, west (1 2 3 4) and east (2 5 6 3).
struct Pole : TaskFixture {
    Pole() { AddPoints({{"1", 0, 0}, {"2", 0, 10}, {"3", 10, 10}, {"4", 10, 0}, {"5", 0, 20}, {"6", 10, 20}}); }
    void AddPlot(const QString& name, const QString& boundary) {
        driver.FillRow("Grid", -1, {{"Name", name}, {"Str", boundary}});
    }
    void Adjust(const char* total) {
        driver.Fill("F1", total);
        driver.Reply("rozrzucić?", Prompts::Answer::Yes);
        driver.Press("SBWyr");
    }
    // Of the first row.
    static QWidget& OpenPlot(TaskWindow& pole) {
        pole.Dt.GoToRow(0);
        pole.Grid->OnDblClick();
        for (QWidget* w : QApplication::allWidgets())
            if (w->objectName() == "Fpole1" && w->isVisible()) return *w;
        throw std::runtime_error("no window of the plot");
    }
    QString Areas() {
        QStringList areas;
        for (int row = 0; row < driver.Rows("Grid"); ++row) areas << driver.Cell("Grid", row, "Area");
        return areas.join(' ').trimmed();  // without the row that waits for the next plot
    }
};

}  // namespace fieldor
