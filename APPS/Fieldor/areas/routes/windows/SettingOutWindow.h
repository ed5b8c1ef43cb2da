#pragma once
#include "APPS/Fieldor/areas/routes/windows/RouteBase.h"
#include "APPS/Fieldor/areas/routes/windows/SteppedWindow.h"

namespace fieldor {

// What the windows that set out points by chainage and offset differ in.
struct SettingOut {
    ChainageColumns chainages;
    std::optional<PointXY> (*pointAt)(const TaskValues& task, double chainage, double offset) = nullptr;
    double (*length)(const TaskValues& task) = nullptr;  // chainages beyond it get a warning
    const char* tooLong = nullptr;
    bool offsetsFromCentre = false;  // whichever way the arc turns
};

// Every row stores its point, and points beside all of them are computed at once.
class SettingOutWindow : public SteppedWindow {
public:
    SettingOutWindow(Session& session, QWidget* owner, const TaskDescription& what, const SettingOut& element);
    virtual void AddOffsetPoints();

protected:
    // Nothing: the header is not complete, or the route does not reach there.
    virtual std::optional<PointXY> PointAt(double chainage, double offset);
    TaskOutcome CalcRow(const TaskValues& header, const TaskValues& row) override;
    void DtBeforePost() override;
    QString DoubtAbout(double chainage) override;

    void AddBesideRows();
    virtual void ForEachTask(const std::function<void()>& work) { work(); }  // whose rows get points beside them

private:
    struct OffsetPoints {
        double offset;
        QString suffix;  // of their numbers
    };
    std::optional<OffsetPoints> AskForOffset();
    bool MayMove(const OffsetPoints& wanted);
    void StoreOffsetPoints(const OffsetPoints& wanted);
    void StoreOffsetPoint(const OffsetPoints& wanted);  // of the current row
    const SettingOut& fElement;
};

inline const std::vector<TaskColumn> kSettingOutRows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
                                                        {"F1", "Bieżąca"},
                                                        {"F2", "Domiar"},
                                                        {"X", "X", kDist, true, 12},
                                                        {"Y", "Y", kDist, true, 12}};
inline const TaskCommand kOffsetPoints = {"SBMas1", "Domiary...", "Masowe obliczenie punktów na domiarze",
                                          Call<&SettingOutWindow::AddOffsetPoints>};
inline const TaskResult kRoutePoint = {"Nr", "", "X", "Y"};

template <const SettingOut& element>
class SettingOutOf : public SettingOutWindow {
public:
    SettingOutOf(Session& session, QWidget* owner, const TaskDescription& what)
        : SettingOutWindow(session, owner, what, element) {}
};

}  // namespace fieldor
