#pragma once
#include <QLineEdit>

#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

namespace fieldor {

inline constexpr QStringView kResult = u"F1";  // of each task

// A grid of tasks whose results are added up by "Oblicz wszystko". The sum goes as soon as one of them changes.
class SummingWindow : public TaskWindow {
    Q_OBJECT
public:
    void SBCalcClick() override;

protected:
    SummingWindow(Session& session, QWidget* owner, const TaskDescription& what, const QString& caption);
    double Sum();
    virtual double Summand(double f1) = 0;  // of the current row
    virtual QString Shown(double sum) const = 0;

    QHBoxLayout* fBelow;  // what stands below the grid
    QLineEdit* SumaOdl;
};

}  // namespace fieldor
