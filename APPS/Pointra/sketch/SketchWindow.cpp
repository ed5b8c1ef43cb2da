#include "APPS/Pointra/sketch/SketchWindow.h"

#include <QLabel>
#include <QPainter>
#include <QStatusBar>
#include <QToolBar>

#include "COMMON/Misc/settings/windows/FormTranslation.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Icons.h"

using namespace Qt::StringLiterals;
using gis::CoordinateOf, gis::kColX, gis::kColY, gis::kEmptyCoordinate;

namespace pointra {
namespace {

constexpr double kZoomOut = 0.75, kZoomIn = 1 / kZoomOut, kPanStep = 0.2, kFilled = 0.8;
constexpr double kLeastScale = 1e-9, kGreatestScale = 1e12;

// With more points than this in sight their texts would be a white blot: only one in each patch is written then.
constexpr std::size_t kAllLabelled = 3000;
constexpr QSize kLabelPatch(64, 28);

QRgb ColourOf(const misc::GridRow& row) { return row.selected ? qRgb(255, 0, 255) : qRgb(255, 255, 255); }

struct Extent {
    double min = INFINITY, max = -INFINITY;
    void Include(double value) { min = std::min(min, value), max = std::max(max, value); }
    double ScaleFor(int pixels) const { return max > min ? kFilled * pixels / (max - min) : INFINITY; }
};

}  // namespace

TSzkicF::TSzkicF(gis::TStringGridGeoTable& table, QWidget* parent)
    : Form(parent), fTable(table), fPaintBox(new QWidget), fX(new QLabel), fY(new QLabel) {
    setWindowTitle(u"Szkic"_s);
    fPaintBox->setObjectName(u"PaintBox"_s);
    fPaintBox->setCursor(Qt::CrossCursor);
    fPaintBox->setMouseTracking(true);
    fPaintBox->setFocusPolicy(Qt::StrongFocus);
    fPaintBox->setAttribute(Qt::WA_OpaquePaintEvent);
    fPaintBox->setMinimumSize(100, 100);
    fPaintBox->installEventFilter(this);
    auto* bar = new QToolBar;
    bar->setIconSize({20, 20});
    AddButtons(*bar);
    auto* status = new QStatusBar;
    for (QLabel* panel : {fX, fY}) {
        panel->setMinimumWidth(130);
        status->addWidget(panel);
    }
    fX->setObjectName(u"PanelX"_s);
    fY->setObjectName(u"PanelY"_s);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(bar);
    column->addWidget(fPaintBox, 1);
    column->addWidget(status);
    resize(700, 560);

    OnShow = [this] { misc::Translate(misc::TLanguage::The(), this, u"SzkicF"_s); };
    OnKeyDown = [this](QKeyEvent& key) { return OnKey(key); };
    const QAbstractItemModel* const model = table.Grid.model();
    connect(model, &QAbstractItemModel::dataChanged, this, &TSzkicF::Redraw);
    connect(model, &QAbstractItemModel::rowsRemoved, this, &TSzkicF::Redraw);
    connect(table.Grid.selectionModel(), &QItemSelectionModel::currentChanged, this, &TSzkicF::Trace);
}

void TSzkicF::AddButtons(QToolBar& bar) {
    const auto add = [&](const char* name, const char* caption, const char* icon, std::function<void()> command) {
        QAction* button = bar.addAction(platform::Icon(icon), caption);
        button->setObjectName(name);
        platform::OnClick(button, std::move(command));
        return button;
    };
    const auto addZoom = [&](const char* name, const char* caption, const char* icon, double factor) {
        add(name, caption, icon, [=, this] { fClickZooms = true, Zoom(factor); });
    };
    const auto addPan = [&](const char* name, const char* caption, const char* icon, int north, int east) {
        add(name, caption, icon, [=, this] { fClickZooms = false, Pan(north, east); });
    };
    const auto addSwitch = [&](const char* name, const char* caption, const char* icon, bool& flag) {
        QAction* button = add(name, caption, icon, [this, &flag] { flag = !flag, Redraw(); });
        button->setCheckable(true);
        button->setChecked(flag);
    };
    addZoom("ButtonZoomIn", "Powiększ", "zoomin", kZoomIn);
    addZoom("ButtonZoomOut", "Pomniejsz", "zoomout", kZoomOut);
    add("ButtonZoomAll", "Pokaż wszystko", "zoomall", [this] { ZoomAll(); });
    bar.addSeparator();
    addPan("ButtonUp", "Idź do góry", "up", 1, 0);
    addPan("ButtonDown", "Idź w dół", "down", -1, 0);
    addPan("ButtonLeft", "Idź w lewo", "left", 0, -1);
    addPan("ButtonRight", "Idź w prawo", "right", 0, 1);
    bar.addSeparator();
    addSwitch("ButtonNumbers", "Wyświetlanie numerów", "numbers", SketchShowNumbers);
    addSwitch("ButtonHeights", "Wyświetlanie rzędnych", "heights", SketchShowHeights);
    addSwitch("ButtonTrace", "Śledzenie punktów", "target", SketchTracePoints);
}

// -------------------------------------------------------------------------------------------------------- the view

QPointF TSzkicF::PixelOf(double x, double y) const {
    return {(y - ymin0) * sc + fPaintBox->width() / 2.0, (xmin0 - x) * sc + fPaintBox->height() / 2.0};
}
double TSzkicF::XAt(QPointF pixel) const { return xmin0 - (pixel.y() - fPaintBox->height() / 2.0) / sc; }
double TSzkicF::YAt(QPointF pixel) const { return ymin0 + (pixel.x() - fPaintBox->width() / 2.0) / sc; }

void TSzkicF::Redraw() { fPaintBox->update(); }

void TSzkicF::ZoomCenter(double x, double y) {
    xmin0 = x;
    ymin0 = y;
    Redraw();
}

void TSzkicF::Zoom(double factor) {
    sc = std::clamp(sc * factor, kLeastScale, kGreatestScale);
    Redraw();
}

void TSzkicF::Pan(int north, int east) {
    ZoomCenter(xmin0 + north * kPanStep * fPaintBox->height() / sc, ymin0 + east * kPanStep * fPaintBox->width() / sc);
}

void TSzkicF::ZoomAll() {
    Extent north, east;
    for (const misc::GridRow& row : fTable.Grid.Rows().subspan(1)) {
        const double x = CoordinateOf(row, kColX), y = CoordinateOf(row, kColY);
        if (x != kEmptyCoordinate && y != kEmptyCoordinate) north.Include(x), east.Include(y);
    }
    if (north.min > north.max) return;
    const QSize box = fPaintBox->size();
    const double scale = std::min(north.ScaleFor(box.height()), east.ScaleFor(box.width()));
    sc = std::isinf(scale) ? 1 : scale;
    if (std::isinf(scale)) return;
    ZoomCenter(north.min + kFilled / 2 * box.height() / sc, east.min + kFilled / 2 * box.width() / sc);
}

void TSzkicF::Trace() {
    if (!SketchTracePoints || !isVisible() || fTable.Grid.Row() < 1) return;
    const gis::TGeoPoint point = gis::PointOf(fTable.Grid.Rows()[fTable.Grid.Row()]);
    if (point.IsPlaced()) ZoomCenter(point.X, point.Y);
}

// --------------------------------------------------------------------------------------------------------- drawing

// Straight into the pixels: a painter would need a second for a million squares. Selected ones stay on top.
void TSzkicF::DrawPoints(QImage& picture, std::vector<std::pair<QPoint, const misc::GridRow*>>& labelled) const {
    const QRectF inside = QRectF(picture.rect()).adjusted(1, 1, -2, -2);
    auto* const pixels = reinterpret_cast<QRgb*>(picture.bits());
    const int width = picture.width(), patchesAcross = width / kLabelPatch.width() + 1;
    std::vector<bool> patchHasLabel(patchesAcross * (picture.height() / kLabelPatch.height() + 1));
    std::vector<std::pair<QPoint, const misc::GridRow*>> all;
    for (const misc::GridRow& row : fTable.Grid.Rows().subspan(1)) {
        const QPointF exact = PixelOf(CoordinateOf(row, kColX), CoordinateOf(row, kColY));
        if (!inside.contains(exact)) continue;  // nor is a point without coordinates inside
        const QPoint at(int(std::nearbyint(exact.x())), int(std::nearbyint(exact.y())));
        for (int y = at.y() - 1; y <= at.y() + 1; ++y)
            for (QRgb& pixel : std::span(pixels + y * width + at.x() - 1, 3))
                if (row.selected || pixel == qRgb(0, 0, 0)) pixel = ColourOf(row);

        if (all.size() <= kAllLabelled) all.emplace_back(at, &row);
        auto hasLabel = patchHasLabel[at.y() / kLabelPatch.height() * patchesAcross + at.x() / kLabelPatch.width()];
        if (!hasLabel) labelled.emplace_back(at, &row);
        hasLabel = true;
    }
    if (all.size() <= kAllLabelled) labelled = std::move(all);
}

void TSzkicF::RedrawProc() {
    QImage picture(fPaintBox->size(), QImage::Format_RGB32);
    picture.fill(Qt::black);
    std::vector<std::pair<QPoint, const misc::GridRow*>> labelled;
    DrawPoints(picture, labelled);

    QPainter painter(fPaintBox);
    painter.drawImage(0, 0, picture);
    const int ascent = painter.fontMetrics().ascent();
    for (const auto& [at, row] : labelled) {
        painter.setPen(ColourOf(*row));
        if (SketchShowNumbers) painter.drawText(at + QPoint(4, ascent - 12), row->Text(gis::kColNr));
        if (SketchShowHeights) painter.drawText(at + QPoint(4, ascent), row->Text(gis::kColH));
    }
}

// -------------------------------------------------------------------------------------------------- mouse and keys

bool TSzkicF::eventFilter(QObject*, QEvent* event) {
    switch (event->type()) {
        case QEvent::Paint:
            RedrawProc();
            return true;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            OnClick(*static_cast<QMouseEvent*>(event));
            return true;
        case QEvent::Wheel:
            OnWheel(*static_cast<QWheelEvent*>(event));
            return true;
        case QEvent::MouseMove: {
            const QPointF at = static_cast<QMouseEvent*>(event)->position();
            fX->setText(u"X="_s + misc::FloatToStrDec(XAt(at), fTable.decimals.XY));
            fY->setText(u"Y="_s + misc::FloatToStrDec(YAt(at), fTable.decimals.XY));
            return true;
        }
        default:
            return false;
    }
}

void TSzkicF::OnClick(const QMouseEvent& click) {
    ZoomCenter(XAt(click.position()), YAt(click.position()));
    if (fClickZooms && click.button() == Qt::LeftButton) Zoom(kZoomIn);
    if (fClickZooms && click.button() == Qt::RightButton) Zoom(kZoomOut);
}

void TSzkicF::OnWheel(const QWheelEvent& wheel) {
    const QPointF at = wheel.position();
    const double x = XAt(at), y = YAt(at);
    Zoom(wheel.angleDelta().y() > 0 ? kZoomIn : kZoomOut);
    ZoomCenter(xmin0 + x - XAt(at), ymin0 + y - YAt(at));
}

bool TSzkicF::OnKey(const QKeyEvent& key) {
    const int code = key.key();
    const int north = (code == Qt::Key_Up) - (code == Qt::Key_Down),
              east = (code == Qt::Key_Right) - (code == Qt::Key_Left);
    const bool zooms = code == Qt::Key_Plus || code == Qt::Key_Minus;
    if (north || east) Pan(north, east);
    if (zooms) Zoom(code == Qt::Key_Plus ? kZoomIn : kZoomOut);
    return north || east || zooms;
}

}  // namespace pointra
