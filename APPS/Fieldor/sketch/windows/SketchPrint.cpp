#include <QPrintDialog>
#include <stdexcept>

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/model/Grids.h"
#include "APPS/Fieldor/sketch/tools/RectTools.h"
#include "APPS/Fieldor/sketch/windows/SketchPage.h"
#include "APPS/Fieldor/sketch/windows/TFSzkic.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

bool ChoosePrinter(QPrinter& printer, QWidget* over) {
    platform::Prompts::BeforeShowing();
    const platform::Recess recess;
    const platform::PlainCursor cursor;
    QPrintDialog dialog(&printer, over);
    dialog.setOptions(QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintShowPageSize);
    return dialog.exec() == QDialog::Accepted;
}

}  // namespace

T_Viewport ViewOfPage(const TSetup& setup, const QPageLayout& page, int dotsPerInch) {
    const bool portrait = page.orientation() == QPageLayout::Portrait;
    const double across = portrait ? setup.PrinterCalibX : setup.PrinterCalibY;
    const double down = portrait ? setup.PrinterCalibY : setup.PrinterCalibX;
    T_Viewport view(setup, dotsPerInch * down, dotsPerInch * across);
    view.Resize(page.paintRectPixels(dotsPerInch).size());
    view.SelectionOn = false;
    return view;
}

QPrinter& TFSzkic::Printer() {
    if (!fPrinter) fPrinter = std::make_unique<QPrinter>(QPrinter::HighResolution);
    return *fPrinter;
}

// A frame of the page's size follows the mouse until it is laid over the sketch.
void TFSzkic::StartPrintPage() {
    const QSizeF page = Printer().pageLayout().paintRect(QPageLayout::Millimeter).size();
    Paper->Use<ConstRectTool>(Viewport.mm2t(page.height()), Viewport.mm2t(page.width()),
                              std::bind_front(&TFSzkic::PrintPageAction, this));
}

void TFSzkic::PrintPageAction(double Lewy_g_x, double Lewy_g_y, double Prawy_d_x, double Prawy_d_y) {
    QPrinter& printer = Printer();
    if (!ChoosePrinter(printer, this)) return;

    TSetup& setup = fSession.Setup();
    for (double* factor : {&setup.PrinterCalibX, &setup.PrinterCalibY})
        if (!(*factor > 0)) *factor = 1;
    T_Viewport view = ViewOfPage(setup, printer.pageLayout(), printer.resolution());
    view.SetScale(Viewport.Scale());
    view.NumeryOn = Viewport.NumeryOn;
    view.OpisyOn = Viewport.OpisyOn;
    view.SetWindow(std::min(Lewy_g_x, Prawy_d_x), std::min(Lewy_g_y, Prawy_d_y), 1);

    const platform::BusyCursor busy;
    printer.setDocName(u"Tachyra"_s);
    QPainter canvas;
    if (!canvas.begin(&printer)) throw std::runtime_error("Drukowanie nie powiodło się");
    ObjectList.DrawObjects(canvas, view);
    if (GridBtn->isChecked()) DrawGrid(canvas, view);
    if (Grid65Btn->isChecked()) DrawGrid65(canvas, view);
    if (!canvas.end() || printer.printerState() == QPrinter::Error)
        throw std::runtime_error("Drukowanie nie powiodło się");
}

}  // namespace fieldor
