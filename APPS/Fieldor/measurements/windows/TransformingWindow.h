#pragma once
#include <QCheckBox>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/PlaneTransformation.h"
#include "APPS/Fieldor/measurements/SystemChange.h"

namespace fieldor {

// A task that makes new points of known ones by moving them into another system: in rows, which keep both, or all at
// once and without a trace. A point that can't be moved is told and stores nothing.
class TransformingWindow : public TaskWindow {
    Q_OBJECT
public:
    TransformingWindow(Session& session, QWidget* owner, const TaskDescription& what);
    void SBCalcClick() override;
    void Masowatransformacja1Click();
    void SBMas1Click();  // with rows

    static void Draw(SketchCalls& szkic, TaskWindow& window);

protected:
    virtual std::expected<PointXYH, QString> TransformPoint(const PointXYH& source) = 0;
    virtual bool FollowParameters() { return false; }          // true: the rows have to be computed with others
    virtual QString ProposedNr(const QString&) { return {}; }  // for a new row whose number is left empty
    virtual CoordinateKind ResultKind() { return CoordinateKind::Metres; }
    virtual std::vector<FitPoint> CommonPoints() { return {}; }  // by which the parameters lead from system to system
    static constexpr double kFar = 10000;                        // metres, between two systems that can't be confused
    void GridColExit() override;
    void DtBeforePost() override;
    void RowNumberChanged() override;
    void ShowColumns() override;
    void DeleteRow() override;
    QString WhatElseIsDue() override;

    // The current row's coordinates are these, whatever point of the job has its number.
    enum OwnSource {
        kNumbers = 1,  // as they stood in a file
        kReadAngles,   // brought from there into the format of the task
        kTyped         // for this number, which the job does not have
    };
    void SetOwnSource(const PointXYH& source, OwnSource kind);
    OwnSource OwnSourceOfRow();                               // 0: it has none
    void ForgetResults(const std::function<void()>& change);  // `change`: what else becomes of each row
    std::vector<Punkt> ChooseSources();
    bool HasRowsInPlace();  // whose new points have the numbers of their sources
    void LeaveNone();       // of the points of "Masowo", whatever the user has said before
    std::expected<PointXYH, QString> Transformed(const Punkt& source);
    // Tells why some can't be. Returns how many have got no new number.
    int TransformEach(const std::vector<Punkt>& sources,
                      const std::function<void(const Punkt& source, const PointXYH& moved, const QString& nr)>& take);
    void TellFailure(const QString& nr, const QString& error);

    QBoxLayout* fAbove;  // what stands above the grid
    QCheckBox* H_on;
    bool fStoring = true;  // off: rows are computed and kept, but make no points

private:
    static constexpr double kCorrection = PointPart::kCorrection;
    static QSet<QString> NumbersIn(const QVariant& list);
    void CheckTyped(const Punkt& source);
    struct MovedHere {  // in its place, by this task
        Punkt before, made;
        std::int64_t task;
    };
    enum class System { First, Second, Neither };
    static System SystemOf(const Punkt& now, const Punkt& before, const Punkt& made);
    System SystemOfMeasured(const Punkt& now, const Punkt& before, const Punkt& made);
    bool LiesWhereMoved(const Punkt& before, const Punkt& made, const Punkt& now);
    void ReadMeasured();
    Punkt SourceInPlace(const MovedHere& moved);
    bool IsBack(const Punkt& before, const Punkt& made);
    bool IsRaiseTakenBack();
    bool IsFollowed(const QString& nr, std::int64_t task);
    bool AwaitsOthers(const QString& nr);
    QSet<QString> Measured();  // points that have kept their numbers, and whose measurements are known
    void SetMeasured(const QSet<QString>& numbers);
    struct MovedNow {
        std::int64_t point;   // its key
        Punkt source, found;  // where it lay in the first system, and where until now
    };
    void KeepMeasured(const std::vector<MovedNow>& points);
    bool TakeSource();
    void ForgetSource();
    void BeginAgain();
    Punkt Made();
    bool IsInPlace();
    Punkt Source();
    bool LiesAtSource(const Punkt& point);
    std::optional<Punkt> MovedSource();
    void LeaveToUser(const Punkt& now);
    std::vector<Punkt> ChooseSourcesToStore();
    bool AgreesToReplace(std::vector<Punkt>& points);
    Punkt Moved(const Punkt& source);
    std::vector<MovedFrom> MovesOf(const std::vector<Punkt>& sources);
    void AskForControlPoints(std::vector<Punkt>& sources);
    bool IsThisOne(std::int64_t task);
    bool HasMoved(const MovedHere& moved, const Punkt& now);
    QSet<QString> MeasuredThere(const QHash<QString, Punkt>& points);
    Punkt BeforeInPlace(const Punkt& now);
    void OfferFormerPlaces(std::vector<Punkt>& sources);
    void LeaveOutTransformed(std::vector<Punkt>& sources);
    void LeaveControlPointsAmong(const std::vector<Punkt>& sources);
    void KeepSources(const std::vector<Punkt>& sources);
    void TellControlPointsLeft(std::vector<Punkt> sources);
    std::vector<Punkt> ToRaise(const std::vector<Punkt>& sources);
    void TellHeightsLeft(const std::vector<Punkt>& sources, std::vector<Punkt> raised);
    void TellOfMoveInPlace(const std::vector<Punkt>& sources, const std::vector<Punkt>& toRaise);
    bool IsReplacedUnasked(const Punkt& source);
    void DropRowsLeftToUser(const std::vector<Punkt>& sources);
    bool IsPlaced(const Punkt& source);
    void TakeCoordinates(const Punkt& source);
    void ReadResults();
    bool IsFormer(const Punkt& made, const Punkt& stored, const PointXYH& again);
    QStringList FindFormer();
    struct Corrected {  // it had `made` the point so, and would make it `again` so
        Punkt before, made, again;
    };
    struct LedOn {  // for the next one, that is its source
        std::int64_t next;
        size_t part;
        Punkt made, again;
    };
    void FindLedOn(const std::vector<Corrected>& points);
    using NextTasks = QMap<std::int64_t, QSet<QString>>;
    NextTasks NextOnes() const;  // with their points
    QStringList NameNext(const NextTasks& tasks);
    void CorrectSourcesOf(const NextTasks& tasks);
    QSet<QString> FormerOf(std::int64_t next);
    double Within(const Punkt& stored);
    void GoOnTo(const std::vector<MovedFrom>& made);
    bool IsResult(const Punkt& source);
    bool IsReplaced(const Punkt& source);
    bool HasGoneOver(const Punkt& before, const Punkt& made, const Punkt& now);
    bool HasGoneOn(const Punkt& now);
    bool WasLedOn(const Punkt& now);
    QString ComputeRow();
    struct InPlace {
        bool replacesSource = false, keepsHeight = false;
    };
    InPlace StoringInPlace(const Punkt& made);  // of a point that gets the number of its source
    void StoreRow();
    void TellOfSystem(const Punkt& source, const QString& nr);  // of a point that was moved in its place

    QSet<QString> fAgreed;                            // points that the user has just said to compute once more
    std::vector<Punkt> fLeft;                         // control points that he has just left in the first system
    QSet<QString> fFormer;                            // those of "Masowo" that were due when they were looked at last
    std::vector<LedOn> fLedOn;                        // the same of those that another one has moved on since
    QString fRowNr, fSourceNr;                        // of the row that is being typed: as it was, and its last one
    std::optional<QHash<QString, PointXY>> fResults;  // of all rows, by their numbers; read when they are needed
    QMultiHash<QString, MovedHere> fMovedInPlace;     // of all transformations; read with them
    std::optional<QMultiHash<QString, std::pair<Punkt, System>>> fMeasuredIn;  // by earlier tasks; read when needed
    std::optional<QSet<QString>> fMeasured;                                    // of those that "Masowo" has moved
    std::optional<QSet<QString>> fAwaiting;                                    // see AwaitsOthers; read when needed
    std::optional<bool> fIsTakenBack;                                          // see IsRaiseTakenBack; read when needed
    std::optional<QHash<std::int64_t, int>> fAlike;                            // see IsThisOne; read when needed
    QSet<QString> fBack;               // points of rows that a batch leaves in the first system
    QHash<QString, double> fRaisedOn;  // the heights that it had given those which another one has raised since
};

// What the tasks of a type have transformed: the source as it lay before, and the new point.
// `onlyInPlace`: what has kept its number.
void ForEachTransformed(platform::Database& job, const QString& type,
                        const std::function<void(const Punkt& before, const Punkt& made, std::int64_t task)>& look,
                        bool onlyInPlace = false);

}  // namespace fieldor
