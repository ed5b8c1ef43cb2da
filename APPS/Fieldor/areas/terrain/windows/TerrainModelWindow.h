#pragma once
#include <QCheckBox>
#include <QLineEdit>

#include "APPS/Fieldor/areas/terrain/TerrainModel.h"
#include "APPS/Fieldor/core/pointlist/AllPoints.h"
#include "APPS/Fieldor/sketch/tools/SketchPaper.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;

// The editor of a terrain model (see TerrainModel.h), and its volume above a level.
class TFMasyGr : public platform::Form {
    Q_OBJECT
public:
    TFMasyGr(Session& session, QWidget* owner);
    ~TFMasyGr() override;

    T_Object_List ObjectList;
    T_Viewport Viewport;
    SketchPaper* const Paper;

private:
    // The window, its view and its files (TFMasyGr.cpp)
    struct Button;
    void AddGroup(QBoxLayout& to, std::initializer_list<Button> buttons);
    QLayout* MakeMainBar();
    QLayout* MakeToolBar();
    void MakePopup();
    void FormShow();
    bool FormKeyDown(QKeyEvent& event);
    void RedrawModel();
    void ShowState();
    void ShowAll();
    void UseArrow();
    void StartPrint();
    bool Save();  // false: cancelled
    void Open();
    bool MayDrop(const QString& prefix);
    void TakeName(const QString& file);
    void TakeLevelText();

    // Changes of the model (MasyGrEditing.cpp)
    void AddPoints();
    void RemovePoints();
    void OfferTriangulation();
    void UseConnectionTool();
    void ConnectByNumbers();
    bool MayReplaceBoundary();
    void UseBoundaryTool();
    void BoundaryFromPlot();
    void TakeNewNumbers();
    std::vector<terrain::ModelMove> PointsMoved(QStringList& gone);
    QStringList PossiblePoints();
    QStringList LaterPoints();
    void RefreshPointsFromTable();

    // Volumes (MasyGrResults.cpp)
    enum class Triangles { Anew, FromConnections };
    std::expected<terrain::ModelSurface, QString> Surface(double level, Triangles triangles);
    bool Calculate(Triangles triangles);  // false: there is no volume, and the user knows why
    bool BringUpToDate();                 // the same, where the points or the level have changed since
    void PrintReport();
    void Show3D();

    Session& fSession;
    QLineEdit* Poziom;
    QMenu* PopupMLine;
    std::vector<std::pair<T_DrawingTool, QAbstractButton*>> fToolButtons;
    QString MapName;  // empty while it has none
    struct Result : terrain::Measurement {
        int revision;   // of the model
        QString level;  // as typed
    };
    std::optional<Result> fResult;
    QString fGone;       // names the points of the model that the job lacked when it was last looked at
    QStringList fKnown;  // the possible points of the job when the model last took some
    PointKeys fKeys;     // of all points of the job when the model last took their numbers
};

}  // namespace fieldor
