#pragma once
#include "APPS/Fieldor/areas/routes/windows/RouteBase.h"
#include "APPS/Fieldor/areas/routes/windows/SteppedWindow.h"

namespace fieldor {

// What the windows that set out points by chainage and offset differ in.
struct SettingOut {
    ChainageColumns chainages;
    // Nothing: the header is not complete, or the route does not reach there.
    std::optional<PointXY> (*pointAt)(const TaskValues& task, double chainage, double offset);
    double (*length)(const TaskValues& task) = nullptr;  // chainages beyond it get a warning
    const char* tooLong = nullptr;
    bool offsetsFromCentre = false;  // whichever way the arc turns
    bool mayBeginAtFarEnd = false;   // chainages fall along it then, whichever way the user types them
};

// Every row stores its point, and points beside all of them are computed at once.
class SettingOutWindow : public SteppedWindow {
public:
    SettingOutWindow(Session& session, QWidget* owner, const TaskDescription& what, const SettingOut& element);
    virtual void AddOffsetPoints();

protected:
    TaskOutcome CalcRow(const TaskValues& header, const TaskValues& row) override;
    void DtBeforePost() override;
    QString DoubtAbout(double chainage) override;

    struct OffsetPoints {
        double offset;
        QString suffix;  // of their numbers
    };
    bool HasRows();  // otherwise the user is told to enter some
    std::optional<OffsetPoints> AskForOffset();
    virtual QSet<QString> NumbersOnAxis();  // which points beside it never take
    // Of the current task's points with this suffix, if they lie at another offset.
    std::optional<double> OtherOffset(const OffsetPoints& wanted);
    bool MayMove(const OffsetPoints& wanted, std::optional<double> from);
    virtual void StoreOffsetPoints(const OffsetPoints& wanted);  // of the current task
    QStringList NumbersBeside();                                 // of the current row's points beside the axis
    // Positive where chainages grow along the element, 0 where nobody knows.
    virtual double Direction();

    static constexpr double kSameHeight = 0.1;  // metres along a slope
    bool LiesApart(const Punkt& place, const QString& nr);
    void TellFormerHeights(QStringList moved);

private:
    bool HasPointBeside(const QString& suffix);         // the current row, and it hasn't been deleted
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
