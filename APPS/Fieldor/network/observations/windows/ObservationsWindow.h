#pragma once
#include "APPS/Fieldor/network/observations/Repeated.h"
#include "APPS/Fieldor/network/observations/files/ObservationFiles.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

class QCheckBox;

namespace fieldor {

class Session;
struct EditMode;

// "Edycja pomiarów": the observations of one kind, as the adjustment takes them, against the points' coordinates.
class TFEditWyr : public platform::Form {
    Q_OBJECT
public:
    TFEditWyr(Session& session, QWidget* owner, const EditMode& mode);

private:
    // Its parts
    void DeclareFields();
    void MakeButtons(QBoxLayout& to);
    void MakeGrid(QBoxLayout& to);
    void MakeMenus();
    void SeekTaskOfType();
    void ShowMisfits(bool on);
    void CalcFields();
    void CheckError(platform::Field& field);
    void DrawCell(platform::GridCell& cell);

    // Its commands
    void Print();
    void DeleteRow();
    void LeaveOut();
    void Search();
    void ListDuplicates();
    void Average();
    void ExportText();
    void PickPoint();

    // What fills it from elsewhere (EditWyrImports.cpp)
    void MakeImports(ObservationKind kind, QMenu& menu);
    void ImportStations();
    void ImportLevellings();
    void ImportFile(ObservationFile (*read)(platform::TextReader&));
    void AddUncertainPoints();
    void OfferVector();
    void Add(const std::vector<ObservationRow>& observations);

    ObservationRow Row();
    std::vector<RepeatedRow> Rows();
    void ForEachRow(const std::function<void()>& work);
    void AddMean(const MeanOfRows& mean);
    void MergeHeightDiffs(double tolerance);

    Session& fSession;
    const EditMode& fMode;
    AdjustedPlaces fPlaces;
    platform::Table Ms, Dt;
    platform::Table fPoints;  // tells when they change, and with them the residuals
    platform::DataGrid* Grid = nullptr;
};

}  // namespace fieldor
