#pragma once
#include <QCheckBox>

#include "APPS/Fieldor/core/pointview/Renumbering.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

namespace fieldor {

class PointFilterBar;
class Session;

// "Punkty": the points of the job in a grid. Its commands (PunktyCommands.h) work on the view: the points that pass the
// filters, in the order of their numbers.
class TFPunkty : public platform::Form {
    Q_OBJECT
public:
    TFPunkty(Session& session, QWidget* owner);

    void AddPoint();                             // the user types it
    void ShowOnly(const QString& FiltrListaNr);  // numbers, each followed by a comma
    QSize sizeHint() const override { return {940, 560}; }

    Session& Program() const { return fSession; }
    platform::Table& Ms() const { return *fPoints; }
    platform::DataGrid& Grid() const { return *fGrid; }
    PointFilterBar& Filters() const { return *fFilters; }
    bool HeightsShown() const { return H->isChecked(); }

    // The view as it is stored now.
    std::vector<ViewPoint> View();
    // Lets `change` loose on each point in view and stores them all or, when that fails or is stopped, none.
    // `stampsAll`: a point that it leaves as it is gets the date of today too.
    void EditPoints(const std::function<void()>& change, bool stampsAll = true);
    // Before a command that changes points asks anything: throws DataError when their file is read only.
    void NeedModifiable() const { fPoints->NeedModifiable(); }
    PointFiles Files() const;
    // Whether these numbers, changed in place, change in the tasks too. Asked once.
    bool TasksFollow(const NewNumbers& numbers);
    // Before the tasks follow: their rows may mean two points that share such a number. Throws Abort.
    // These points have got other numbers, but not in the tasks: they and plots may find others there, also in an
    // auxiliary base.
    // Into the message window, in place of what stood there.
    void List(const QStringList& lines);

    // Columns (PunktyColumns.cpp)
    void ChooseColumns();
    void HideColumn();
    void ShowLegend();

private:
    QString ShownNumber(const platform::Field& field) const;
    void MakePoints(platform::Database& db);
    void MakeToolBar(QBoxLayout& to);
    void MakeViewBar(QBoxLayout& to);
    void MakeMenus();
    void TableBtnClick();
    void ApplyFilter();

    // Events of the points
    void MsBeforeInsert();
    void MsBeforePost();
    void MsAfterPost();
    void CheckNumber(const QString& now) const;
    void CheckPosition() const;
    void AskAboutAnother(const QString& now) const;

    std::vector<bool> RememberedColumns() const;
    QCheckBox* BoxOf(size_t field) const;
    void ShowField(size_t field, bool on);
    void ShowColumns();
    void SwitchColumns(const QCheckBox* box);

    Session& fSession;
    std::unique_ptr<platform::Database> fBase;  // the auxiliary one, while its points are shown
    std::unique_ptr<platform::Table> fPoints;
    platform::DataGrid* fGrid = nullptr;
    QVBoxLayout* fPlace;  // of the grid
    PointFilterBar* fFilters;
    platform::SpeedButton* TableBtn;
    QCheckBox *Kod, *XY, *H, *Typ, *Inne;

    QString nr;           // of the last point, before a new one
    Punkt fOld;           // the point being edited, before
    QString OldMsNr;      // its number
    QString fBeforeLast;  // the number that it had before that one
    // Its X and Y as stored: an empty one is no 0.
    std::pair<platform::Value, platform::Value> fOldXY;
    QHash<QString, platform::Value> fOldErrors;
    int fWritesBefore = 0;  // tasks may start from a point that is corrected here
    bool fEditsMany = false;
    bool AskRenum = true, GBRenum = false;
};

}  // namespace fieldor
