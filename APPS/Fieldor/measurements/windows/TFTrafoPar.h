#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/PlaneTransformation.h"

namespace fieldor {

class Formats;

// What both the task that finds the parameters and those that use them keep in the same header columns.
std::optional<SimilarityParams> SimilarityOf(const TaskValues& task);
std::optional<AffineParams> AffineOf(const TaskValues& task);
inline constexpr QStringView kParameterColumns[] = {u"X1", u"Y1", u"X2", u"Y2", u"F1", u"F2",
                                                    u"X3", u"Y3", u"H1", u"H2", u"H3", u"H4"};
inline constexpr char kFitted[] = "fitted";  // in the state of a transformation: these, as fit points gave them

// The fit points that take part in a task's parameters: what stands in its rows. Nothing: there is no such task.
std::optional<std::vector<FitPoint>> FitPointsOf(Session& session, std::int64_t task);
// The job may have fit points elsewhere now than where the rows took them from it. The user is told how far, and may
// let the rows follow. A point that he leaves is asked about again by "Oblicz" and reports, or when it has moved once
// more. A batch only names the points. True: the rows follow now.
enum class MovedFitPoints { AskAgain, Ask, AskForReport, Name, NameForReport };
bool FollowJob(Session& session, std::int64_t task, MovedFitPoints how);
// Writes the parameters that fit them into a task. False: there are none.
bool FitParameters(platform::Table& task, const std::vector<FitPoint>& points, bool isAffine);
// False also where they have none.
bool AreFittedBy(const std::vector<FitPoint>& points, const std::optional<SimilarityParams>& known);

// The rows as a file of fit points, from Nr, X and Y to Nr1, F1 and F2. Excluded ones stay out.
QString CalibrationText(const Formats& format, platform::Table& rows, bool affine);
void SaveCalibration(Session& session, const QString& text);  // asks for the file

// "Parametry transformacji": the parameters between two plane systems from points that are known in both.
class TFTrafoPar : public TaskWindow {
    Q_OBJECT
public:
    TFTrafoPar(Session& session, QWidget* owner, const TaskDescription& what);

    void FormCreate() override;

    std::optional<bool> rodzaj;                  // whoever asked wants an affine transformation, or not
    std::function<void(TFTrafoPar&)> CopyParam;  // called when there are new parameters; whoever asked may be gone

    void ShowTask(std::int64_t id);  // a new one, if there is no such task
    void SBCalcClick() override;
    void SBPrintClick() override;
    void OkBtnClick();
    void CancelClick();
    void SBMasClick();
    void FitOtherJob();
    void SaveFile();
    void ReadFile();

protected:
    void GridEnter() override { Ms.PostIfModified(); }
    void WriteReport() override;

private:
    void ForgetParameters();
    bool IsAffine() { return State("affine").toBool(); }  // as it was fitted last
    bool FitsAffine() { return rodzaj.value_or(IsAffine()); }
    bool IsExcluded() { return Dt[u"TYPE"].Integer() == -1; }
    std::optional<FitPoint> RowPoints();
    std::vector<FitPoint> ActivePoints();
    double ComputeResiduals();
    bool HasTransformedPoints();
    void TakeFitPoints(MovedFitPoints how);
    void Fit();
    bool TellOfCorrections();                                     // true: whatever the user is about to do goes on
    using RowCoordinates = std::array<std::optional<double>, 4>;  // X, Y, F1, F2; in place of those of the job
    void AddRow(const QString& nr, const QString& nr1, const RowCoordinates& given = {});

    bool fIsCorrected = false;  // since the user was told
};

}  // namespace fieldor
