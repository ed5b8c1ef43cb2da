#pragma once
#include <QCheckBox>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/PlaneTransformation.h"
#include "APPS/Fieldor/measurements/SystemChange.h"
#include "APPS/Fieldor/measurements/windows/ControlPointsLeft.h"
#include "APPS/Fieldor/measurements/windows/NextTransformations.h"
#include "APPS/Fieldor/measurements/windows/TransformedInPlace.h"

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
    static QSet<QString> NumbersIn(const QVariant& list);
    void CheckTyped(const Punkt& source);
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
    std::optional<Punkt> Again(const Punkt& source);  // as it would be stored now
    Punkt Moved(const Punkt& source);
    std::vector<MovedFrom> MovesOf(const std::vector<Punkt>& sources);
    Punkt SourceInPlace(const TransformedInPlace::Move& moved);
    Punkt BeforeInPlace(const Punkt& now);
    void OfferFormerPlaces(std::vector<Punkt>& sources);
    void LeaveOutOwn(std::vector<Punkt>& sources,
                     const std::function<bool(const TransformedInPlace::Move& moved, const Punkt& now)>& isOwn);
    void LeaveOutTransformed(std::vector<Punkt>& sources);
    void KeepSources(const std::vector<Punkt>& sources);
    std::vector<Punkt> ToRaise(const std::vector<Punkt>& sources);
    void TellHeightsLeft(const std::vector<Punkt>& sources, std::vector<Punkt> raised);
    void TellOfMoveInPlace(const std::vector<Punkt>& sources, const std::vector<Punkt>& toRaise);
    bool IsReplacedUnasked(const Punkt& source);
    void DropRowsLeftToUser(const std::vector<Punkt>& sources);
    bool IsPlaced(const Punkt& source);
    void TakeCoordinates(const Punkt& source);
    bool IsFormer(const Punkt& made, const Punkt& stored, const PointXYH& again);
    void NoteLedOn();
    QStringList FindFormer();
    void FindNext(std::vector<NextTransformations::Corrected> elsewhere);
    std::unique_ptr<platform::Form> Unseen(std::int64_t task);
    QSet<QString> FormerOf(std::int64_t next);
    double Within(const Punkt& stored);
    void GoOnTo(const std::vector<MovedFrom>& made);
    bool IsReplaced(const Punkt& source);
    bool HasGoneOver(const Punkt& before, const Punkt& made, const Punkt& now);
    QString ComputeRow();
    struct InPlace {
        bool replacesSource = false, keepsHeight = false;
    };
    InPlace StoringInPlace(const Punkt& made);  // of a point that gets the number of its source
    bool MayLieInEither();
    bool HasGoneOn();
    void StoreRow();
    void TellOfSystem(const Punkt& source, const QString& nr);  // of a point that was moved in its place

    QSet<QString> fAgreed;      // points that the user has just said to compute once more
    QSet<QString> fFormer;      // those of "Masowo" that were due when they were looked at last
    QString fRowNr, fSourceNr;  // of the row that is being typed: as it was, and its last one
    TransformedInPlace fInPlace;
    NextTransformations fNext;
    ControlPointsLeft fLeft;
    QSet<QString> fTypedBetween;       // see MayLieInEither
    QSet<QString> fBack;               // points of rows that a batch leaves in the first system
    QHash<QString, double> fRaisedOn;  // the heights that it had given those which another one has raised since
};

}  // namespace fieldor
