#pragma once
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>

#include "APPS/Fieldor/sketch/model/SketchDrawing.h"
#include "APPS/Fieldor/sketch/tools/LineTool.h"
#include "APPS/Fieldor/sketch/tools/SketchEdits.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;
class TNumLineDlg;

// What was copied in one sketch, for all of them.
class SketchClipboard : public QObject {
    Q_OBJECT
public:
    explicit SketchClipboard(Session&) {}
    bool ClipIsEmpty() const { return fObjects.empty(); }
    const T_Object_List::Nodes& Objects() const { return fObjects; }
    void Take(T_Object_List::Nodes objects);

signals:
    void Changed();

private:
    T_Object_List::Nodes fObjects;
};

// The routine that shows the points of a list of numbers, "1,2,", in a table.
inline const QString kPointTable = QStringLiteral("ShowPointTable");

// "Szkic": shows, edits, prints and keeps the sketch of a calculation or of the user.
class TFSzkic : public platform::Form {
    Q_OBJECT
public:
    TFSzkic(Session& session, QWidget* owner);
    ~TFSzkic() override;

    T_Viewport Viewport;
    T_Object_List ObjectList;
    SketchPaper* Paper;
    SketchCalls& Calls() { return fDrawing; }
    LineTool& Line();  // takes the line tool when another one is in use
    void SetSnapLevel(SnapLevel level);
    void ShowState();  // enables what is possible now

protected:
    bool event(QEvent* event) override;

private:
    using Run = void (TFSzkic::*)();
    enum class Needs {
        Nothing,
        Selection,
        Undo,
        Redo,
        Clipboard,
        LineTool,
        Line,
        LineOf2,
        LineOf3,
        PointTable,
        CadHost
    };
    struct Item {
        const char* name;
        const char* caption;
        const char* shortcut;
        Run run;
        Needs needs = Needs::Nothing;
    };

    // SketchLayout.cpp
    std::function<void()> Command(Run run);
    platform::SpeedButton* Button(QBoxLayout& to, const char* name, const char* icon, const char* hint, Run run,
                                  Needs needs = Needs::Nothing);
    platform::SpeedButton* ToolOf(QBoxLayout& to, const char* name, const char* icon, const char* hint, Run use);
    platform::SpeedButton* Toggle(QBoxLayout& to, const char* name, const char* icon, const char* hint, Run run);
    void AddItems(QMenu& menu, const std::vector<Item>& items);
    QWidget* MakeSpeedPanel();
    QWidget* MakeLayerPanel();
    QWidget* MakeToolBar();
    QWidget* MakeStatusBar();
    void MakeCornerButtons();
    void MakeMenus();
    void MakeLineMenu();

    // TFSzkic.cpp
    void InitSketch();
    const LineTool* LineInUse() const { return dynamic_cast<const LineTool*>(&Paper->Tool()); }
    bool IsPossible(Needs needs, bool SthSelected) const;
    QAction* LineItemFor(const QKeyEvent& key) const;
    void FormShow();
    void FormClose();
    bool FormKeyDown(const QKeyEvent& key);
    void ShowMouse(double X, double Y, double D);
    void ValidateObjects();
    void ShowAddedSince(int count);
    void Zoom(double factor);
    void ZoomOut() { Zoom(2); }
    void Zoom1();
    void ZoomAllObjects();
    void Move(double right, double down);  // the picture, by so many of its widths and heights
    void MoveLeft() { Move(-0.2, 0); }
    void MoveRight() { Move(0.2, 0); }
    void MoveUp() { Move(0, -0.2); }
    void MoveDown() { Move(0, 0.2); }
    void ShowScale();
    void ScaleCBChange(const QString& text);
    void EdycjaBtnClick();
    void SnapBtnClick();
    void SnapLineBtnClick();

    // SketchTools.cpp
    template <class T, class... Arguments>
    T& Use(QAbstractButton* button, Arguments&&... arguments) {
        fToolBtn = button;
        return Paper->Use<T>(std::forward<Arguments>(arguments)...);
    }
    void CMMouseLeave() { Paper->Tool().Finish(); }  // a line that is being drawn joins the drawing
    void UseArrow();
    void UseZoom();
    void UseMark();
    void UseLine();
    void UseNumLine();
    void TakeLineTool(QAbstractButton* button);
    void ShowLineMenu();
    void UseArc();
    void UseCircle();
    void UseText();
    void UseMeasure();
    void UsePan();
    void PanAction(double x1, double y1, double x2, double y2);
    void DistMeasureAction(double x1, double y1, double x2, double y2);
    void SelectNext();
    void MoveSelection(const QPoint& pixels);
    void EndLine() { Line().EndLine(); }
    void ResignLine() { Line().ResignLine(); }
    void CloseLine() { Line().CloseLine(); }
    void ClosePerLine() { Line().ClosePerLine(); }
    void CloseCalcLine() { Line().CloseCalcLine(); }
    void DelLastVertex() { Line().DelLastVertex(); }
    void DelFirstVertex() { Line().DelFirstVertex(); }
    void ToggleSnap();

    // SketchFiles.cpp
    void TakeName(const QString& file);
    bool FormCloseQuery();
    void Write(const QString& file);
    void WriteDrawing(const QString& file);  // a DXF
    bool Save();
    bool SaveAs();
    void NewMap();
    void OpenMap();
    void SaveMap() { Save(); }
    void SaveMapAs() { SaveAs(); }
    void BmpToClipboard();
    void Leave() { Close(); }

    // SketchEditing.cpp
    void Undo();
    void Redo();
    void EditSelection();
    bool EditLook(const T_Node& first, int code, double width);
    bool EditTexts(T_Text& first);
    void Copy();
    void Cut();
    void DeleteSelection();
    void Paste();
    void SelectAll();
    void SelectInsideLine() { SelectBy(true); }
    void SelectOutsideLine() { SelectBy(false); }
    void SelectBy(bool inside);
    void PlotInfo();
    void FindPoint();
    QSet<QString> Texts() const;
    // Whether a text has the former height of the point.
    bool IsLabelledOtherwise(const T_Free_Point& point, double now, const QSet<QString>& texts) const;
    void TellOutdated(const QStringList& numbers);
    void AddPointsOfJob();
    void RemovePointsByNumber();
    void ShowInPointTable();
    void AddHeightLabels();
    void AddXYLabels();
    void AddGrid();
    void Explode();
    void ChooseSketchFont();
    LabelStyle Labels() const { return {fLabelFont, Paper->Style.ActiveLayer, Paper->Style.ActiveColor}; }

    // SketchPrint.cpp
    bool ShowsJob();
    double SamePlace() const;  // metres: so near, the sketch has a point where the job has it
    void TellMovedPoints();    // before the sketch, or an area from it, leaves the program
    void StartPrintPage();
    void PrintPageAction(double Lewy_g_x, double Lewy_g_y, double Prawy_d_x, double Prawy_d_y);

    void ExportHalvane();

    Session& fSession;
    SketchDrawing fDrawing;
    FontSetup fLabelFont{.name = QStringLiteral("Arial"), .size = 6, .italic = true};
    QString MapName;       // empty: a new sketch, which has no file yet
    double fMeasured = 0;  // the sum of the distances

    std::vector<std::pair<QObject*, Needs>> fCommands;
    std::vector<QAbstractButton*> fToolBtns;
    QAbstractButton* fToolBtn = nullptr;  // the one that is down
    QAbstractButton *ZoomWndBtn, *PanBtn, *ArrowBtn, *MarkBtn, *LineBtn, *NumLineBtn, *ArcBtn, *CircleBtn, *TextBtn,
        *MeasBtn;
    QAbstractButton *GridBtn, *Grid65Btn, *EdycjaBtn, *SnapBtn, *SnapLineBtn;
    QWidget *SelectNextBtn, *MoverBtn;
    QCheckBox *NumeryCB, *OpisyCB;
    QComboBox *ColorCb, *LineCb, *WidthCb, *ScaleCB;
    QLabel* StatusPanel;
    QWidget *LayerPanel, *ToolBar;
    QMenu* fLineMenu;
    QAction* fSnapItem;
    TNumLineDlg* Numdlg = nullptr;
};

}  // namespace fieldor
