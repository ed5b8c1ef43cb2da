#pragma once
#include "APPS/Fieldor/areas/routes/windows/SteppedWindow.h"

namespace fieldor {

// Heights along a route: the step of chainages is in F4, their start in F5. A row with a number gives that point its
// height.
class VerticalWindow : public SteppedWindow {
public:
    VerticalWindow(Session& session, QWidget* owner, const TaskDescription& what)
        : SteppedWindow(session, owner, what, {"F4", "F5"}) {}

protected:
    void DtBeforePost() override;

private:
    void DoubtNumber();
};

std::vector<TaskColumn> HeightRows(const char* caption);
// Heights upwards and chainages to the right, the start first.
void DrawProfile(SketchCalls& szkic, TaskWindow& window);

}  // namespace fieldor
