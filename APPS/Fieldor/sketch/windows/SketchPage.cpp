#include "APPS/Fieldor/sketch/windows/SketchPage.h"

#include <QPrintDialog>
#include <stdexcept>

#include "PLATFORM/ui/ModalGuard.h"

using namespace Qt::StringLiterals;

namespace fieldor {

T_Viewport ViewOfPage(const TSetup& setup, const QPageLayout& page, int dotsPerInch) {
    const bool portrait = page.orientation() == QPageLayout::Portrait;
    const double across = portrait ? setup.PrinterCalibX : setup.PrinterCalibY;
    const double down = portrait ? setup.PrinterCalibY : setup.PrinterCalibX;
    T_Viewport view(setup, dotsPerInch * down, dotsPerInch * across);
    view.Resize(page.paintRectPixels(dotsPerInch).size());
    view.SelectionOn = false;
    return view;
}

bool ChoosePrinter(QPrinter& printer, QWidget* over) {
    const platform::Waiting waiting;
    QPrintDialog dialog(&printer, over);
    dialog.setOptions(QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintShowPageSize);
    return dialog.exec() == QDialog::Accepted;
}

void PrintPage(QPrinter& printer, const SketchPaper& paper, TSetup& setup, const PointXY& corner) {
    for (double* factor : {&setup.PrinterCalibX, &setup.PrinterCalibY})
        if (!(*factor > 0)) *factor = 1;
    T_Viewport view = ViewOfPage(setup, printer.pageLayout(), printer.resolution());
    view.SetScale(paper.Viewport.Scale());
    view.NumeryOn = paper.Viewport.NumeryOn;
    view.OpisyOn = paper.Viewport.OpisyOn;
    view.NumeryAbove = paper.Viewport.NumeryAbove;
    view.SetWindow(corner.X, corner.Y, 1);

    constexpr char kFailed[] = "Drukowanie nie powiodło się";
    const platform::BusyCursor busy;
    printer.setDocName(u"Tachyra"_s);
    QPainter canvas;
    if (!canvas.begin(&printer)) throw std::runtime_error(kFailed);
    canvas.setWorldTransform({});  // Qt's PDF writer would go on with that of the last text of the former print
    canvas.setClipRect(QRect(QPoint(), view.Canvas()));
    paper.Draw(canvas, view);
    if (!canvas.end() || printer.printerState() == QPrinter::Error) throw std::runtime_error(kFailed);
}

}  // namespace fieldor
