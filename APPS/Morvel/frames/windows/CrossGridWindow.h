#pragma once
#include "APPS/Morvel/frames/CrossGrid.h"
#include "APPS/Morvel/frames/windows/GeneratorForm.h"

class QCheckBox;
class QComboBox;
class QLineEdit;
namespace misc {
class TValEdit;
}
namespace platform {
class RadioGroup;
}

namespace morvel {

// Fills an extent of the drawing with crosses, symbols or numbers, or with its division into sheets.
class TGenSiatkiF : public GeneratorForm {
    Q_OBJECT
public:
    explicit TGenSiatkiF(int scale);

private:
    QWidget* MakeExtent();
    QWidget* MakeStep(int scale);
    QWidget* MakeKind();

    void BtnDrawClick();
    void BtnTxtClick();
    frames::CrossGrid Grid() const;

    void ShowExtent(double Xmin, double Ymin, double Xmax, double Ymax);
    void ExtentFromHost(const std::function<bool(double&, double&, double&, double&)>& ask);
    void ExtentFromEmblem();

    misc::TValEdit *exmin, *exmax, *eymin, *eymax, *estep;
    platform::RadioGroup *RGstep, *RGout;
    QComboBox *CBsc, *AcBlk;
    QCheckBox* ChBround;
    QLineEdit* Edtprzedr;
    QString domyslnegodlo;
    int fFirstKind = 0;  // that of the first item of RGout
};

}  // namespace morvel
