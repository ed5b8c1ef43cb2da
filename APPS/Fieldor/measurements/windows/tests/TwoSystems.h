#pragma once
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/DueTasks.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
#include "APPS/Fieldor/geodesy/ConvertCoords.h"
#include "APPS/Fieldor/measurements/windows/TransformationParametersWindow.h"
#include "PLATFORM/system/Abort.h"

namespace fieldor {

using platform::Driver, platform::Prompts;

struct PlaneTransformation : TaskFixture {
    // The second system is turned by a quarter.
    PlaneTransformation() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"1", 500, 0, 100}, {"2", 600, 0}, {"3", 500, 50}, {"4", 600, 100}, {"9", 510, 20, 101, "KB"}});
        AddPoints({{"1w", 1000, 0}, {"2w", 1000, 100}, {"3w", 950, 0}, {"4w", 900, 101}});
    }
    // Opens the parameters of the transformation in front, and returns it.
    TaskWindow& OpenBoth(const QString& method = "Helmerta") {
        TaskWindow& transformation = Open("TFTransfo");
        driver.Choose("EditTYP1", method);
        OpenParameters();
        return transformation;
    }
    void OpenParameters() {
        driver.Press("BtnParam");
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* parameters = qobject_cast<TFTrafoPar*>(window)) driver.Use(*parameters);
    }
    // No answer: no point is left to ask about, or the user has already agreed.
    void TransformInPlace(const QString& button, const QStringList& points,
                          std::optional<Prompts::Answer> answer = Prompts::Answer::Yes) {
        session.The<TDlgListPkt>().MakeSelected(points);
        driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
        driver.OnDialog("TDlgOpcjeTrafo", [](Driver& d) {
            d.Choose("OpcjeNr", "Bez zmiany");
            d.Press("OK");
        });
        const bool asksAboutEach = session.Setup().kolizja == kAsk;
        if (answer && !asksAboutEach) driver.Reply("Zastąpić współrzędne punktów", *answer);
        driver.Press(button);
    }
    // 9w of 9.
    void MakeNewPoint(const QString& button, const QStringList& from = {"9"}) {
        session.The<TDlgListPkt>().ClearSelection();
        session.The<TDlgListPkt>().MakeSelected(from);
        driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
        driver.OnDialog("TDlgOpcjeTrafo", [](Driver& d) {
            d.Fill("Przyrostek", "w");
            d.Press("OK");
        });
        driver.Press(button);
    }
    void GoBackTo(TaskWindow& window) {
        window.Show();
        driver.Use(window);
    }
    void AddFitPoints(const std::vector<const char*>& numbers) {
        for (const QString nr : numbers) driver.FillRow("Grid", -1, {{"Nr", nr}, {"Nr1", nr + 'w'}});
    }
    void Exclude(int row) {
        dynamic_cast<TaskWindow&>(driver.Window()).Dt.GoToRow(row);
        driver.Press("SpeedButton1");
    }
};

}  // namespace fieldor
