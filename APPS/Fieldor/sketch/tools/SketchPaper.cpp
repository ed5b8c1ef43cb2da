#include "APPS/Fieldor/sketch/tools/SketchPaper.h"

#include <QElapsedTimer>
#include <QMouseEvent>

#include "APPS/Fieldor/sketch/tools/Snapping.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

// What takes longer to draw would make the picture stick to the mouse.
constexpr int kSmooth = 25, kRest = 60;  // milliseconds

}  // namespace

SketchPaper::SketchPaper(T_Object_List& objects, T_Viewport& view, QWidget* parent)
    : QWidget(parent), ObjectList(objects), Viewport(view), fTool(std::make_unique<SketchTool>(*this)) {
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_OpaquePaintEvent);
    fDrawLater.setSingleShot(true);
    fDrawLater.setInterval(kRest);
    connect(&fDrawLater, &QTimer::timeout, this, qOverload<>(&QWidget::update));
}

SketchPaper::~SketchPaper() = default;

// --- the picture

void SketchPaper::ValidateObjects() {
    fOutdated = true;
    if (fTimeToDraw > kSmooth) fDrawLater.start();
    update();
}

const QPixmap& SketchPaper::Picture() {
    if (fOutdated) DrawPicture();
    return fPicture;
}

void SketchPaper::DrawPicture() {
    QElapsedTimer time;
    time.start();
    const qreal ratio = devicePixelRatioF();
    if (fPicture.size() != size() * ratio) fPicture = QPixmap(size() * ratio);
    fPicture.setDevicePixelRatio(ratio);
    fPicture.fill(Qt::white);
    fShown = {QPointF(Viewport.v2ty(0), Viewport.v2tx(0)), QPointF(Viewport.v2ty(width()), Viewport.v2tx(height()))};
    QPainter canvas(&fPicture);
    ObjectList.DrawObjects(canvas, Viewport);
    if (DrawGrids) DrawGrids(canvas);
    fOutdated = false;
    fTimeToDraw = time.elapsed();
}

// While the view moves, the picture of a large drawing moves along; it is drawn anew when the view rests.
void SketchPaper::paintEvent(QPaintEvent*) {
    if (fOutdated && (!fDrawLater.isActive() || fPicture.isNull())) DrawPicture();
    QPainter canvas(this);
    if (fOutdated) {
        canvas.fillRect(rect(), Qt::white);
        const QRectF place(Viewport.ToCanvas(fShown.top(), fShown.left()),
                           Viewport.ToCanvas(fShown.bottom(), fShown.right()));
        canvas.drawPixmap(place, fPicture, fPicture.rect());
    } else {
        canvas.drawPixmap(0, 0, fPicture);
    }
    canvas.setRenderHint(QPainter::Antialiasing);
    canvas.setPen(QPen(Qt::blue, 1));
    fTool->DrawRubber(canvas);
}

void SketchPaper::resizeEvent(QResizeEvent*) {
    Viewport.Resize(size());
    ValidateObjects();
}

void SketchPaper::MovePicture(double right, double down) {
    const TerrainRect now = Viewport.Window();
    Viewport.SetWindow(now.minx - (Viewport.v2tx(down) - Viewport.v2tx(0)),
                       now.miny - (Viewport.v2ty(right) - Viewport.v2ty(0)), Viewport.Enlargement());
    ValidateObjects();
}

// --- the mouse

void SketchPaper::Take(std::unique_ptr<SketchTool> tool) {
    fTool->Finish();
    fFormer = std::exchange(fTool, std::move(tool));  // it may be at work right now
    setCursor(fTool->Cursor());
    update();
}

SketchTool::Mouse SketchPaper::MouseOf(const QMouseEvent& event) const {
    const QPointF at = event.position();
    return {.at = at,
            .X = Viewport.v2tx(at.y()),
            .Y = Viewport.v2ty(at.x()),
            .button = event.button(),
            .held = event.buttons(),
            .adds = bool(event.modifiers() & (Qt::ShiftModifier | Qt::ControlModifier)),
            .twice = event.type() == QEvent::MouseButtonDblClick};
}

void SketchPaper::Work(void (SketchTool::*what)(const SketchTool::Mouse&), const QMouseEvent& event) {
    const SketchTool::Mouse mouse = MouseOf(event);
    platform::Guard([&] { (*fTool.*what)(mouse); });
    if (fTool->IsDone()) emit ToolDone();
    update();
}

void SketchPaper::mousePressEvent(QMouseEvent* event) {
    Work(&SketchTool::Press, *event);
    fPressed = {Viewport.v2tx(event->position().y()), Viewport.v2ty(event->position().x())};
    BeginImagePan(*event);
    emit Worked();
}

void SketchPaper::mouseMoveEvent(QMouseEvent* event) {
    const QPointF at = event->position();
    if (fPan) MoveImagePan(at);
    Work(&SketchTool::Move, *event);
    const double X = Viewport.v2tx(at.y()), Y = Viewport.v2ty(at.x());
    emit Moved(X, Y, DistXY(fPressed.X, fPressed.Y, X, Y));
}

void SketchPaper::mouseReleaseEvent(QMouseEvent* event) {
    if (fPan && !(event->buttons() & (Qt::RightButton | Qt::MiddleButton))) EndImagePan();
    Work(&SketchTool::Release, *event);
    emit Worked();
}

void SketchPaper::BeginImagePan(const QMouseEvent& event) {
    if (event.button() != Qt::RightButton && event.button() != Qt::MiddleButton) return;
    fPan = {event.position(), Viewport.Window()};
}

void SketchPaper::MoveImagePan(QPointF to) {
    setCursor(Qt::ClosedHandCursor);
    Viewport.SetWindow(fPan->window.minx, fPan->window.miny, Viewport.Enlargement());
    MovePicture(to.x() - fPan->from.x(), to.y() - fPan->from.y());
}

void SketchPaper::EndImagePan() {
    fPan.reset();
    setCursor(fTool->Cursor());
}

void SketchPaper::wheelEvent(QWheelEvent* event) {
    constexpr double kNotch = 0.24, kMost = 0.48;
    const double turned = std::clamp(event->angleDelta().y() / 120.0 * kNotch, -kMost, kMost);
    const QPointF at = event->position();
    platform::Guard([&] {
        Viewport.ZoomAt(1 + (Viewport.Setup().ZoomDirection ? -turned : turned), Viewport.v2tx(at.y()),
                        Viewport.v2ty(at.x()));
        ValidateObjects();
    });
    event->accept();
}

std::optional<PointXY> SketchPaper::PointAt(const SketchTool::Mouse& mouse, const T_Line* own) const {
    if (Snap == SnapLevel::Off) return PointXY{mouse.X, mouse.Y};
    if (const T_Free_Point* point = ObjectList.Snap_Free_Point(Viewport, mouse.at)) return PointXY{point->X, point->Y};
    std::vector<const T_Line*> lines;
    for (const T_Line* line : ObjectList.All<T_Line>()) lines.push_back(line);
    if (own) lines.push_back(own);
    return Snap_Line_Point(lines, Viewport, mouse.at, Snap == SnapLevel::PointsAndLines);
}

}  // namespace fieldor
