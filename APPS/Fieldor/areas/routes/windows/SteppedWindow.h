#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

namespace fieldor {

// The header columns of the distance between the chainages of new rows, and of where they begin.
struct ChainageColumns {
    const char* step;
    const char* start;
};

// Whether a task's chainages begin elsewhere than at 0, by its column F1 to F5: a condition of report lines.
template <char digit>
bool HasStartChainage(const TaskValues& task) {
    const char column[] = {'F', digit, 0};
    return task.OrZero(column) != 0;
}

inline constexpr QStringView kPicketChainage = u"F1";  // of a row

// Its rows have a chainage, which goes on by a step from row to row. Chainages rise from the start; with a
// negative step they fall. A number that is the row's chainage follows it, unless another one is typed. Enter after the
// last cell accepts a new row as it was proposed.
class SteppedWindow : public TaskWindow {
public:
    SteppedWindow(Session& session, QWidget* owner, const TaskDescription& what, const ChainageColumns& chainages);
    void SBCalcClick() override;

protected:
    void DtBeforeInsert() override;
    void DtNewRecord() override;
    void GridEnter() override;
    // What speaks against a chainage, for the user; empty: nothing. Such a one is not proposed.
    virtual QString DoubtAbout(double) { return {}; }

    static constexpr double kRounded = 0.01;  // of chainages and lengths
    bool AreFalling();
    double FromStart(double chainage);  // negative before it
    bool HasOtherChainage();            // the current row, than before it was edited
    bool HasOtherNumber();

private:
    void AcceptProposed(const QKeyEvent& event);
    void FollowChainage();
    const ChainageColumns fChainages;
    double fLastChainage = 0;
    QString fFormerNr;  // before the row was edited
    std::optional<double> fFormerChainage;
    bool fFollows = false;  // the number of a new row
    QString fFollowing;     // the number that follows the current row's chainage; empty: none does
};

}  // namespace fieldor
