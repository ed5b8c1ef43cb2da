#pragma once
#include <QImage>
#include <QLineEdit>

#include "APPS/Fieldor/areas/terrain/Triangulation.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;

// "Trójwymiarowy model terenu": a surface in parallel projection, at first from the south, to be turned and printed.
class TDlg3D : public platform::Form {
    Q_OBJECT
public:
    TDlg3D(Session& session, terrain::TTriangulation surface);
    QImage Picture() const;  // one bit for each pixel, as large as it is shown

private:
    QWidget* MakeTurning();
    QWidget* MakeScale();
    void Redraw();
    void Print();
    void Save();
    QPolygonF Projected() const;
    bool eventFilter(QObject* watched, QEvent* event) override;

    Session& fSession;
    const terrain::TTriangulation Triangulation;
    std::vector<terrain::Trojkat> fRising;  // by mean height: what is higher hides what is lower
    int fTurn = 0, fTilt = 0;               // steps from the first view
    double skalaH = 10;
    QLineEdit* SkalaHEd;
    QWidget* PrintImg;
};

}  // namespace fieldor
