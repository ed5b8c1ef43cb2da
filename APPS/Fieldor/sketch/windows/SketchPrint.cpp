#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/windows/DrawingPrinter.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/tools/RectTools.h"
#include "APPS/Fieldor/sketch/windows/SketchPage.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"

namespace fieldor {

// A sketch in another system, or of another job, has other points under the same numbers. Those that were measured from
// a corrected station may all have moved, but not apart from each other.
bool TFSzkic::ShowsJob() {
    constexpr double kCorrected = 1;  // metres
    if (!fSession.HasJob()) return false;
    std::optional<std::pair<PointXY, PointXY>> before;
    int together = 0, apart = 0;
    for (const T_Free_Point* point : ObjectList.All<T_Free_Point>()) {
        const auto now = fSession.Points().FindPlaced(point->Number);
        if (!now) continue;
        if (DistXY(now->X, now->Y, point->X, point->Y) <= kCorrected) return true;
        if (before) {
            const auto& [drawn, stored] = *before;
            const double moved =
                DistXY(drawn.X, drawn.Y, point->X, point->Y) - DistXY(stored.X, stored.Y, now->X, now->Y);
            ++(std::abs(moved) <= SamePlace() ? together : apart);
        }
        before = {{point->X, point->Y}, {now->X, now->Y}};
    }
    return together > apart;
}

// The job may round what a calculation has drawn.
double TFSzkic::SamePlace() const {
    constexpr double kSame = 0.01;
    const TSetup& setup = fSession.Setup();
    return setup.RoundCoordinates ? std::max(kSame, std::pow(10, -setup.ndig)) : kSame;
}

// The drawing shows the job as it was when it was made.
void TFSzkic::TellMovedPoints() {
    constexpr double kSameHeight = 0.001;  // metres
    if (!ShowsJob()) return;
    QStringList moved, otherHeight;
    QSet<QString> inPlace, atHeight;  // a transformation draws a point in both systems
    for (const T_Free_Point* point : ObjectList.All<T_Free_Point>()) {
        const auto now = fSession.Points().FindPlaced(point->Number);
        if (!now) continue;
        if (DistXY(now->X, now->Y, point->X, point->Y) > SamePlace()) {
            moved << now->Nr;
            continue;
        }
        inPlace << now->Nr;
        if (point->Height == 0 || !now->HasHeight()) continue;
        if (std::abs(now->H - point->Height) > kSameHeight)
            otherHeight << now->Nr;
        else
            atHeight << now->Nr;
    }
    const auto tell = [this](QStringView what, QStringList numbers, const QSet<QString>& right) {
        numbers.removeDuplicates();
        numbers.removeIf([&](const QString& nr) { return right.contains(nr); });
        fSession.Mesg().warning(what, numbers);
    };
    tell(u"Szkic ma inne położenie punktów niż obiekt", moved, inPlace);
    tell(u"Szkic ma inne wysokości punktów niż obiekt", otherHeight, atHeight);
}

// A frame of the page's size follows the mouse until it is laid over the sketch.
void TFSzkic::StartPrintPage() {
    TellMovedPoints();
    const QSizeF page = fSession.The<DrawingPrinter>().pageLayout().paintRect(QPageLayout::Millimeter).size();
    Use<ConstRectTool>(nullptr, std::bind_front(&TFSzkic::PrintPageAction, this), Viewport.mm2t(page.height()),
                       Viewport.mm2t(page.width()));
}

void TFSzkic::PrintPageAction(double Lewy_g_x, double Lewy_g_y, double Prawy_d_x, double Prawy_d_y) {
    QPrinter& printer = fSession.The<DrawingPrinter>();
    if (ChoosePrinter(printer, this))
        PrintPage(printer, *Paper, fSession.Setup(), {std::min(Lewy_g_x, Prawy_d_x), std::min(Lewy_g_y, Prawy_d_y)});
}

}  // namespace fieldor
