#pragma once
#include <QCheckBox>

#include "APPS/Fieldor/core/data/PointBase.h"
#include "APPS/Fieldor/core/pointview/PointView.h"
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

    void ShowOnly(const QString& FiltrListaNr);  // numbers, each followed by a comma
    QSize sizeHint() const override { return {940, 560}; }

    Session& Program() const { return fSession; }
    platform::Table& Ms() const { return *fPoints; }
    platform::DataGrid& Grid() const { return *fGrid; }
    PointFilterBar& Filters() const { return *fFilters; }
    bool HeightsShown() const { return H->isChecked(); }

    // The view as it is stored now.
    std::vector<ViewPoint> View();
    // Lets `change` loose on each point in view and stores it. `stampsAll`: one that it leaves as it is, too.
    void EditPoints(const std::function<void()>& change, bool stampsAll = false);
    // With all points in view, whatever the filters say.
    void WithAllPoints(const std::function<void()>& work);
    // Throws DataError while the window shows the points of another job, which can't be changed.
    void NeedOwnPoints() const;

    // Columns (PunktyColumns.cpp)
    void ChooseColumns();
    void HideColumn();
    void ShowLegend();

private:
    void MakePoints(platform::Database& db);
    void MakeToolBar(QBoxLayout& to);
    void MakeMenus();
    void TableBtnClick();
    void ApplyFilter();

    // Events of the points
    void MsBeforeInsert();
    void MsBeforePost();
    void MsAfterPost();
    void CheckNumber(const QString& now);

    std::vector<bool> RememberedColumns() const;
    QCheckBox* BoxOf(size_t field) const;
    void ShowField(size_t field, bool on);
    void ShowColumns();
    void SwitchColumns(const QCheckBox* box);

    Session& fSession;
    std::unique_ptr<PointBase> fBase;  // while its points are shown
    std::unique_ptr<platform::Table> fPoints;
    platform::DataGrid* fGrid = nullptr;
    QVBoxLayout* fPlace;  // of the grid
    PointFilterBar* fFilters;
    platform::SpeedButton* TableBtn;
    QCheckBox *Kod, *XY, *H, *Typ, *Inne;

    QString nr;                             // of the last point, before a new one
    QString OldMsNr;                        // of the point being edited, before
    bool AskRenum = true, GBRenum = false;  // whether changed numbers change in the tasks too; asked once
};

}  // namespace fieldor
