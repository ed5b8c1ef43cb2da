#pragma once
#include <QLabel>
#include <QTabWidget>

#include "APPS/Fieldor/core/services/windows/OptionControls.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;

// "Opcje". Nothing is stored while one control holds something that can't be: the dialog then stays open there.
class TDlgOpcje : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgOpcje(Session& session);

    // The report editor's own dialog for margins and page size, which leaves them in the options; and its new font.
    std::function<void()> PageProperties, EditorFontChanged;

private:
    QWidget* ProgramPage();
    QWidget* UnitsPage();
    QWidget* ReportsPage();
    QWidget* SketchesPage();
    QWidget* AdjustmentPage();
    QWidget* KeysPage();

    void ShowOptions();
    void FormActivate();
    void OKBtnClick();
    void Button1Click();
    void WyrTypBledowClick();
    void RysujElipsyClick();
    void TypRamekClick();
    void kolizjaClick();
    void jkClick();
    void BitBtn1Click();

    void Save(bool inProgramFolder);

    Session& fSession;
    OptionControls fOptions;
    QTabWidget* fPages;
    platform::RadioGroup *kolizja, *jk, *Ramki, *TypRamek, *WyrTypBledow;
    QCheckBox *IgnoreEqualXY, *DottedFrames, *RysujElipsy;
    QWidget *fConstantErrors, *fComputedErrors, *fEllipseScale, *BitBtn2;
    QLabel* fAngleUnit;
};

}  // namespace fieldor
