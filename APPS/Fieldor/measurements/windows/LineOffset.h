#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

namespace fieldor {

// A window with one or two lines, from N1 to N2 and from N3 to N4, that may be shifted by F1 and F3 and turned by F2
// and F4. "Przez punkt..." shifts one so that it passes through a point of the job that the user names. It does so
// wherever the job has that point later, until another shift is typed or another line.
class ShiftedLines : public TaskWindow {
public:
    using TaskWindow::TaskWindow;
    template <int line>
    void PassThrough() {
        AskForPoint(line);
    }
    void SBCalcClick() override;

protected:
    void MsNewRecord() override;

private:
    void AskForPoint(int line);
    void Shift(int line, const Punkt& through);
    void LeadThroughPoints();
    QVariant fLast;  // the next task may begin with the same lines
};

}  // namespace fieldor
