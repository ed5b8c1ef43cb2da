#pragma once
#include "APPS/Fieldor/areas/routes/windows/RoutePickets.h"
#include "APPS/Fieldor/areas/routes/windows/SteppedWindow.h"

namespace fieldor {

inline constexpr QStringView kPicketHeight = u"F2";  // of a row

// Heights along a route: the step of chainages is in F4, their start in F5. A row with a number gives that point its
// height.
class VerticalWindow : public SteppedWindow {
public:
    VerticalWindow(Session& session, QWidget* owner, const TaskDescription& what);

    struct ChainagePoint {
        QString nr;
        double chainage = 0;  // of its row
        std::optional<RoutePlace> onRoute;
    };

protected:
    void DtNewRecord() override;
    void DtBeforePost() override;
    void RowNumberChanged() override;
    static constexpr double kSameHeight = 0.001;

private:
    ChainagePoint LastOnRoute();  // before the current row
    QString FirstPicket();        // of a slope or a curve
    void ProposePicket();         // for the new row
    void ProposeChainage();       // that of its picket
    void DoubtNumber();
};

std::vector<TaskColumn> HeightRows(const char* caption);
// Heights upwards and chainages to the right, the start first.
void DrawProfile(SketchCalls& szkic, TaskWindow& window);

}  // namespace fieldor
