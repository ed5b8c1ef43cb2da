#pragma once
#include "APPS/Morvel/frames/FrameProject.h"
#include "APPS/Morvel/frames/windows/GeneratorForm.h"

class QCheckBox;
class QComboBox;
class QFormLayout;
class QGroupBox;
class QLabel;
class QLineEdit;
class QPlainTextEdit;
class QRadioButton;
namespace misc {
class TNvGrid;
class TValEdit;
}  // namespace misc

namespace morvel {

// The frame generator: a list of sheets, the layout of one, and the text constants. They are kept as projects (".pgr"),
// of which any can serve as a template.
class TGeRaMainFrm : public GeneratorForm {
    Q_OBJECT
public:
    TGeRaMainFrm();

    void ReadFile(const QString& path);
    void ReadTemplate(const QString& path);  // all but the sheets and the constants
    void SaveFile(const QString& path);
    bool SaveProject();  // offers to save what was changed; false: the user wants to stay

    void SetSources(const QString& workFolder, const QString& seedFile, const QString& drawingsFolder, int scale);
    bool MakesNewFiles() const;
    void AddReference(const QString& file);  // clipped to the map area

private:
    // Whether something is drawn, and with what.
    struct PenControls {
        QCheckBox* draw;
        std::array<QLineEdit*, 4> edits;  // layer, weight, colour, style

        std::optional<frames::Pen> Pen() const;
    };

    // GeRaPages.cpp
    void MakeMenus();
    QWidget* MakeSheetsPage();
    QWidget* MakeFilesBox();
    QWidget* MakeTextsPage();
    QWidget* MakeReferencesPage();
    QWidget* MakeExtrasPage();
    QWidget* MakeOptionsPage();
    QWidget* MakeConstantsPage();
    QGroupBox* MakePenBox(PenControls& pen, const QString& title, const QString& part, const QString& editNames,
                          bool on);
    QLayout* WithBrowseButton(QLineEdit* edit, std::function<void()> browse);
    misc::TValEdit* AddMillimetres(QFormLayout& form, const QString& label, const QString& name, int value);
    using MenuRows = std::vector<std::pair<QString, std::function<void()>>>;
    misc::TNvGrid* MakeGrid(const QString& name, const QStringList& header, const MenuRows& commands);

    // Files
    QList<QObject*> TemplateControls() const;
    QList<QObject*> ProjectControls() const;
    void Load(const QString& path, const QList<QObject*>& controls);
    void GiveGridsTheirHeaders();
    void Setactivefilepath(const QString& path);
    void NewProject();
    void OpenProject();
    bool Save();
    bool SaveAs();
    void Wczytajszablon1Click();
    void ImportForm(const QString& path);
    void LoadDefaultConstants();
    void SaveDefaultConstants();
    void BrowseSeed();
    void BrowseWorkFolder();

    // Rows from the host
    int Scale() const;
    void AddSheetAtPoint();
    void AddSheetsInArea();
    void PickCorner(bool onNewRow);
    void PickArea(bool onNewRow, bool withHeight);
    void AddPickedText();
    void PickTextOffset();
    void AddReferenceFiles();
    void AddCurrentDrawing();
    void MoveReferencesTo(const QString& folder);

    void BitBtn1Click();
    frames::FrameProject Project() const;

    misc::TNvGrid *MLG, *NvGridFixTxt, *NvGridLines, *NvGridDwgIns;
    QList<std::pair<misc::TNvGrid*, QStringList>> fHeaders;
    QLineEdit *EditWorkFolder, *EditSeedFile;
    QComboBox* ComboBoxScale;
    QRadioButton *RadioButtonActiveFile, *RadioButtonMultiFiles;
    PenControls fMapRect, fSheetRect, fGrid, fSketch;
    QLabel* fDone = nullptr;  // what the last run did
    misc::TValEdit *ValEditXSzUS, *ValEditYSzUS, *ValEditWAH, *ValEditWAW;
    misc::TValEdit *ValEditXBOfs, *ValEditXTOfs, *ValEditYLOfs, *ValEditYROfs;
    QCheckBox *CheckBoxDraw, *CheckBoxAttachRef, *CheckBoxCeateNewFiles;
    QPlainTextEdit* MemoTxtConst;
    QString activefilepath, GeRaTemplatesFolder, GeRaDrawingsFolder;
};

inline const QString kFrameProjectFilter = QStringLiteral("Projekt generatora ramek (*.pgr)");

}  // namespace morvel
