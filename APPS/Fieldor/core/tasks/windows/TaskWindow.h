#pragma once
#include <QVariant>
#include <map>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/core/tasks/HeaderPoints.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/core/tasks/windows/TaskDescription.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Bound.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

class QGridLayout;
class QLabel;
class QToolButton;

namespace fieldor {

// The window of one calculation: its header (a row of MASTER), its rows (DETAIL) and its commands, made and worked as
// its description says:
//
//     const TaskDescription kPrzecpr = {.window = "TFPrzecpr", .code = "PPR", ...};
//     const KnownWindow kThis = Known(kPrzecpr);
//
// Others find its parts by name: Ms, Dt, Grid, SBCalc, SBPrint, SaveBtn, EditN1 ...
class TaskWindow : public platform::Form {
    Q_OBJECT
    friend class FormerTask;

public:
    TaskWindow(Session& session, QWidget* owner, const TaskDescription& what);
    // Opens the tables on a new task. It counts as untouched until something is typed, and is then stored.
    virtual void FormCreate();

    const TaskDescription& Description() const { return fWhat; }
    Session& Program() const { return fSession; }
    // Recalculated in a batch, or for the program's own use: it asks nothing.
    bool IsUnattended() const;
    platform::Table Ms, Dt;
    platform::DataGrid* Grid = nullptr;  // only with rows
    platform::Table& Rows() { return fWhat.rowsAreTasks ? Ms : Dt; }
    TaskValues HeaderValues();
    TaskValues RowValues();                       // of the current row
    bool DuringExport = false;                    // another window fills this one: rows wait
    bool IsOn(const char* name) const;            // a switch of the description
    void TurnSwitches(bool ofColumnsToo = true);  // as the task now shown was computed
    // All named check boxes and check items that are bound to no column, described or not. Each is kept with the task.
    QList<QObject*> Switches() const;
    static constexpr char kIsOption[] = "isOption";  // the property of one that shows an option of the program instead
    // Whatever else decides a task's results or report and has no column. A member of the window would be forgotten, or
    // reach the next task.
    QVariant State(const char* name);
    void SetState(const char* name, const QVariant& value);  // an invalid one: none. Edits the header
    QString ErrorMsg();                                      // why the header gives no result; empty: it does

    // The job may have moved the known points of the header since the task was computed. The user is asked once: yes
    // computes the task anew, no leaves all of it as it was. A batch doesn't ask.
    enum class Since { TaskWasStored, LastLook };
    void FollowPoints(Since since = Since::TaskWasStored);
    // The user said no: what the task has taken over from known points stays, also in its rows.
    bool KeepsPoints() { return Ms.Id() != 0 && (Ms.Id() == fKeepsPointsOf || (fWhat.rowsAreTasks && fKeepsPointsOf)); }
    bool KeepsFormerSystem();  // and they have left it since
    // A known point that is typed or chosen then: as the task still has it, or without a place where it would lie in
    // another system. Nothing: where the job has it now.
    std::optional<Punkt> AsKept(const QString& item);
    // Refuses one without a place.
    std::optional<Punkt> FindKnownAsk(const QString& item, const std::function<std::optional<Punkt>()>& inJob = {});

    void ShowStored();  // once the window stands on a stored task
    // A doubt about the task, unless the user has seen or heard of it before. Without a text there is none any more.
    void TellOnce(const char* what, const QString& text, bool isSeen = false);

    // The commands of the tool bar and the menu.
    void Calculate();
    virtual void SBCalcClick();
    virtual void SBPrintClick();
    void SBSzkicClick();
    void SBOpenClick();
    virtual void SBNowyClick();
    virtual void SBClearClick();
    void SBMas1Click();  // a row for each of the points that the user chooses

    void DrawPoints(SketchCalls& szkic);  // of the header: the given ones as known, the results as new

protected:
    virtual void MsNewRecord();
    void MsCalcFields();
    virtual void DtBeforeInsert();
    virtual void DtNewRecord();
    virtual void StartReadings() {}  // what every new row starts with, also one that is put between others
    virtual void DtBeforePost();
    virtual void DtCalcFields();  // `deriveRow`, for windows whose switches or points take part
    virtual void GridEnter();
    virtual void GridColExit();
    virtual void DeleteRow();
    virtual void ShowColumns();  // as the switches and the header want it; after each change of either
    virtual void WriteReport();
    virtual TaskOutcome ReportValues() { return {}; }  // computed header columns that only the report needs
    void ReportReadings();  // what the task's angles are, unless they are those of the options

    // `computeRow`, for windows whose options take part.
    virtual TaskOutcome CalcRow(const TaskValues& header, const TaskValues& row);
    // What a row knows of its point belongs to the number that it had.
    virtual void RowNumberChanged();
    virtual bool TakeRowPoint();                               // `rowsKnown`
    virtual std::vector<MovedPoint> PointsMoved(Since since);  // those of the header
    // Rows since they have `taken` their known points over.
    struct MovedRow {
        std::int64_t task;
        Punkt taken, now;
    };
    virtual std::vector<MovedRow> MovedRows();
    virtual void TellFormerPoints();                  // deleted ones, from which the task still goes on
    void TellDeletedStarts(const QByteArray& which);  // see DeletedStarts
    // Whoever types another start over the former one may have forgotten "Nowy".
    bool WantsNext(const QString& start, const QString& former);
    void BeginNext(const platform::Field& start);
    void ForgetRowPoint();
    // For a number that may have been typed wrongly in the field: its point has come with the file, and is named.
    void LeaveNumber(const platform::Field& nr, const QString& typed);
    bool ComputeRow();  // false: it can't be yet
    void ComputeAllRows();
    virtual bool IsLeftToUser() const { return false; }  // a batch doesn't compute it, and says when it is due
    virtual QString WhatIsDue();                         // what it says then; empty: nothing
    virtual QString WhatElseIsDue() { return {}; }       // once its own points are computed
    // Its results are lengths between known points, which the user takes from the screen into the field.
    virtual bool GivesLengths() const { return fWhat.rowsKnown && fWhat.computeRow; }
    virtual std::vector<TaskResult> HeaderResults() { return fWhat.results; }  // those that are computed
    // Points that matter to who corrects the task, beside those that it `hasGiven`.
    virtual QSet<QString> PointsToGive(bool /*hasGiven*/) { return {}; }
    virtual QStringList ResultsInSight();  // numbers under which the task shows computed points, stored or not
    // All that "Oblicz" computes, for a report, which asks nothing and stores no point that isn't there yet.
    virtual void Recompute();
    bool IsForReport() const { return fShowing; }  // while it is computed so
    // Reports and sketches show the task as its data make it now. That changes neither the task nor the job.
    void ShowComputed(const std::function<void()>& show);
    virtual QString WhatIsFormer() { return {}; }  // which results in the window, if it can name them
    // So do files and other windows that take results over.
    void HandOver(const std::function<void()>& take);
    void HandOverToFile(const std::function<void()>& take);  // names points of its rows that are due (see TellOutdated)
    // Computes it for `show` and takes that back. Returns why the job still holds something else; empty: it doesn't.
    // `doubt`: what the calculation itself warns of.
    QString ComputeAside(const std::function<void()>& show, QString* doubt = nullptr);
    // A stored row for each point, with its number in Nr; `more` fills in the rest.
    void AddRows(const std::vector<Punkt>& points, const std::function<void(const Punkt&)>& more = {});
    void ForEachRow(const std::function<void()>& work);  // as the current one; the grid stands still meanwhile
    template <class Row>
    std::vector<Row> ReadRows(Row (*read)(const TaskValues& row)) {
        std::vector<Row> rows;
        ForEachRow([&] { rows.push_back(read(RowValues())); });
        return rows;
    }
    void RenumberRows(const std::function<void()>& renumber);         // tells of other tasks that start from them
    bool StorePoint(platform::Table& row, const TaskResult& result);  // false: the user refused it
    bool KeepGivenPoint(platform::Table& row, const TaskResult& result);
    // Notes the points that a command is about to move, where a transformation may have moved them since.
    void NoteCorrection();
    // For commands: once, of the points that didn't just follow their task. Refuses where it KeepsFormerSystem.
    void StoreAndTell(const std::function<void()>& store);
    void RefuseInFormerSystem();
    bool IsApart();  // from its known points: the row that is being posted gets no place. Says so
    // As a command that a derived window adds by itself must run: by the options that the task was typed by.
    std::function<void()> WithOwnSetup(std::function<void()> work);
    void FocusFirst();
    bool Refused();  // shows ErrorMsg, if there is one, and returns to the first edit

    // Controls beyond what a description tells. Those of the header go by their column, with their caption.
    QWidget& Input(const char* column);
    void ShowInput(const char* column, bool show);
    void SetCaption(const char* column, const QString& caption);
    QBoxLayout& AddLineAboveGrid();

    const TaskDescription& fWhat;
    QString fLastNr;       // of the row before a new one
    bool fIsLeft = false;  // the user has answered that his results be stored, and wants no further task

private:
    // Parts (TaskLayout.cpp)
    void DeclareHeader();
    void WatchHeader();
    void FollowMovedTask();
    void DeclareRows();
    void WatchRows();
    bool IsInNewRow() const;
    void BeginRowAgain();
    void MakeButtons(QBoxLayout& to);
    void MakeHeader(QBoxLayout& to);
    void MakeGroup(QGridLayout& to, const TaskGroup& group);
    void MakeResults(QGridLayout& to);
    void MakeGrid(QBoxLayout& to);
    void MakeMenus();
    QWidget* MakeInput(const TaskColumn& input);
    std::function<void()> Running(const TaskCommand& command);
    void AddCommand(QMenu& menu, const TaskCommand& command, const std::function<void()>& first = {});
    QWidget* MakeButton(const TaskCommand& command);
    QLabel* CaptionOf(const QWidget& input);
    void ShowGroups();
    void Switched();

    // What is kept with the task (TaskState.cpp)
    void UseOwnSetup();
    void ShowReadings();
    void TakeReadings();
    void ShowOldOptions();
    void KeepSwitches();
    void ComputeBySwitch(QObject& control);
    void FollowTask();
    QVariantMap SwitchesInSight() const;
    void RecordSwitches();
    void KeepingSwitches(const std::function<void()>& work);
    bool WasTurnedOver(const QObject& control);
    bool ShowsColumns(const QObject& control) const;
    QList<QObject*> SwitchesToTry();
    void TurnOver(QObject& control);

    // The known points that it starts from (TaskPoints.cpp)
    bool HasLeftSystem();
    bool HasUnmovedPoint();
    void NoteHeights();
    bool TakeMovedPoints(Since since);
    void TakePointsToCompute();
    void KeepPoints(const std::vector<MovedPoint>& inHeader, const std::vector<MovedRow>& inRows);
    QString WhyRowIsApart();
    void TakeOthersBefore(const platform::Field& nr);
    void KeepInSystem(const TaskPoint& known);
    void AskWhetherNext(platform::Field& start);
    bool IsNext(const platform::Field& start, const QString& typed);

    // All of it is computed (TaskComputing.cpp)
    void ComputeWhole(const std::function<void()>& compute);
    bool ComputeOrTell(const std::function<void()>& compute);
    bool ComputeAsBatch();
    void ComputeAndTell();
    void NameWhenDue();
    void GiveUpFormerNumbers();
    void TellAfterwards(const std::function<void()>& store);

    // What has changed since then (TaskChanges.cpp)
    void WatchChanges();
    QStringList LackingResults();
    QStringList LackingRows();
    QStringList NeverStored();
    // For the user: he may have to write over points of others, or to enter one.
    enum Former { kNone, kFormer, kForUser };
    Former FormerPoints(bool isCorrected);
    bool OfferToCompute();
    bool StoreLacking(const QStringList& numbers, const std::vector<std::int64_t>& tasks);
    std::function<void()> Leaving(void (TaskWindow::*by)());

    // Its report (TaskOutput.cpp)
    void TakeWhatWasTyped();
    bool IsReported(const TaskReportLine& line);
    QString Filled(const TaskReportLine& line);
    void ReportFramed(const TaskReportLine& table);

    void KeepingPlace(const std::function<void()>& walk);
    void CalcResults();
    void TakePointsAgain();
    void AskForNext();
    void TakeKept();
    void AcceptNumber(const QKeyEvent& event);
    void GridDblClick();
    void Write(platform::Table& row, const TaskOutcome& outcome);

    struct Switch {
        const TaskCommand& what;
        std::function<bool()> isOn;
    };

    Session& fSession;
    QWidget* fFirst = nullptr;
    std::vector<Switch> fSwitches;
    std::vector<std::pair<QObject*, bool>> fKeptSwitches;  // with how a new window has them
    std::pair<std::int64_t, QVariantList> fShown;          // the task that the user saw last, and its former keys
    std::int64_t fSwitchesOf = 0;                          // the task that they were turned for
    QSet<QString> fRenumbered;                             // numbers that rows have got since they were computed
    QMap<std::int64_t, bool> fChanged;                     // tasks, since they were computed; false: only new rows
    bool fAddsRow = false;                                 // the one that is being posted
    int fRowsBefore = 0;                                   // the new one
    std::int64_t fKeepsPointsOf = 0;                       // the task whose points stay as they were
    using TaskNumber = std::pair<std::int64_t, QString>;
    std::map<TaskNumber, Punkt> fKeptPoints;  // as it has them, where the job has moved them
    bool fHasUnmoved = false;                 // others have stayed where they were
    QHash<QString, double> fHeightsSeen;      // of the known points, when they were looked at last
    bool fTurning = false;
    bool fStores = false;                 // and tells of it afterwards
    QSet<QString> fToldOthers;            // points that were named then, as the job has something else
    QString fWhyApart;                    // see IsApart
    bool fShowing = false;                // the task is computed for a report
    QToolButton* fReadings = nullptr;     // of a task whose angles aren't in the unit of the options
    QToolButton* fOldOptions = nullptr;   // those that have changed since it was computed
    std::int64_t fHasOptionsOfToday = 0;  // the task that had them when it was looked at last
    std::vector<std::pair<const TaskGroup*, std::vector<QWidget*>>> fGroups;  // that aren't always shown
    QString fErrorMsg;
    std::vector<platform::Value> fInherited, fKept;
};

template <class W = TaskWindow>
KnownWindow Known(const TaskDescription& what) {
    return {QString::fromLatin1(what.window), [&what](Session& session, QWidget* owner) -> platform::Form* {
                auto window = std::make_unique<W>(session, owner, what);
                window->FormCreate();
                return window.release();
            }};
}

// Lets a command call a method of the window's own class: {"PunktBtn", "Przez punkt...", "", Call<&TFPrzecpr::Through>}
template <auto method>
void Call(TaskWindow& window) {
    [&]<class W, class Result>(Result (W::*run)()) { (static_cast<W&>(window).*run)(); }(method);
}

}  // namespace fieldor
