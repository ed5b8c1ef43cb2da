#include "APPS/Fieldor/sketch/tools/SketchPaper.h"

#include <QElapsedTimer>
#include <QMouseEvent>

#include "APPS/Fieldor/sketch/tools/Cursors.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

// What takes longer to draw would make the picture stick to the mouse.
constexpr int kSmooth = 16, kRest = 120;  // milliseconds

constexpr Qt::MouseButtons kPanButtons = Qt::RightButton | Qt::MiddleButton;

}  // namespace

SketchPaper::SketchPaper(T_Object_List& objects, T_Viewport& view, QWidget* parent)
    : QWidget(parent), ObjectList(objects), Viewport(view), fTool(std::make_shared<SketchTool>(*this, dtText)) {
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_OpaquePaintEvent);
    fDrawLater.setSingleShot(true);
    fDrawLater.setInterval(kRest);
    connect(&fDrawLater, &QTimer::timeout, this, qOverload<>(&QWidget::update));
}

SketchPaper::~SketchPaper() = default;

// --- the picture

void SketchPaper::Draw(QPainter& canvas, const T_Viewport& view) const {
    ObjectList.DrawObjects(canvas, view);
    if (DrawGrids) DrawGrids(canvas, view);
}

void SketchPaper::ValidateObjects() {
    fOutdated = true;
    fDrawLater.stop();
    update();
}

void SketchPaper::ViewMoved() {
    ValidateObjects();
    if (fTimeToDraw > kSmooth) fDrawLater.start();
}

const QPixmap& SketchPaper::Picture() {
    if (fOutdated) DrawPicture();
    return fPicture;
}

void SketchPaper::DrawPicture() {
    if (size().isEmpty()) return;
    QElapsedTimer time;
    time.start();
    const qreal ratio = devicePixelRatioF();
    if (fPicture.size() != size() * ratio) fPicture = QPixmap(size() * ratio);
    fPicture.setDevicePixelRatio(ratio);
    fPicture.fill(Qt::white);
    fShown = {QPointF(Viewport.v2ty(0), Viewport.v2tx(0)), QPointF(Viewport.v2ty(width()), Viewport.v2tx(height()))};
    QPainter canvas(&fPicture);
    Draw(canvas, Viewport);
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
    ViewMoved();
}

void SketchPaper::MovePicture(double right, double down) {
    const TerrainRect now = Viewport.Window();
    Viewport.SetWindow(now.minx - (Viewport.v2tx(down) - Viewport.v2tx(0)),
                       now.miny - (Viewport.v2ty(right) - Viewport.v2ty(0)), Viewport.Enlargement());
    ViewMoved();
}

void SketchPaper::ZoomPicture(double factor, QPointF about) {
    Viewport.ZoomAt(factor, Viewport.v2tx(about.y()), Viewport.v2ty(about.x()));
    ViewMoved();
}

// --- the mouse

void SketchPaper::Take(std::shared_ptr<SketchTool> tool) {
    fTool->Finish();
    fTool = std::move(tool);
    setCursor(CursorOf(DrawingTool()));
    update();
}

void SketchPaper::CancelTool() {
    fTool->Cancel();
    if (fTool->IsDone()) emit ToolDone();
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
            .twice = event.type() == QEvent::MouseButtonDblClick,
            .time = std::chrono::milliseconds(event.timestamp())};
}

void SketchPaper::Work(void (SketchTool::*what)(const SketchTool::Mouse&), const QMouseEvent& event) {
    const SketchTool::Mouse mouse = MouseOf(event);
    const std::shared_ptr<SketchTool> working = fTool;
    platform::Guard([&] { (*working.*what)(mouse); });
    if (fTool->IsDone()) emit ToolDone();
    update();
}

void SketchPaper::mousePressEvent(QMouseEvent* event) {
    fPressed = {Viewport.v2tx(event->position().y()), Viewport.v2ty(event->position().x())};
    Work(&SketchTool::Press, *event);
    BeginImagePan(*event);
    emit Worked();
}

void SketchPaper::mouseMoveEvent(QMouseEvent* event) {
    EndImagePan(*event);  // whose release went to another window
    if (fPan)
        MoveImagePan(event->position());  // the same terrain stays under the mouse
    else
        Work(&SketchTool::Move, *event);
    const SketchTool::Mouse mouse = MouseOf(*event);
    emit Moved(mouse.X, mouse.Y, fPressed ? DistXY(fPressed->X, fPressed->Y, mouse.X, mouse.Y) : 0);
}

void SketchPaper::mouseReleaseEvent(QMouseEvent* event) {
    EndImagePan(*event);
    Work(&SketchTool::Release, *event);
    emit Worked();
}

void SketchPaper::wheelEvent(QWheelEvent* event) {
    constexpr double kMost = 0.48;  // two notches: five at once would turn the picture inside out
    const double turned = std::clamp(event->angleDelta().y() / 500.0, -kMost, kMost);
    const double factor = Viewport.Setup().ZoomDirection ? 1 - turned : 1 + turned;
    platform::Guard([&] { ZoomPicture(factor, event->position()); });
}

// --- panning

void SketchPaper::BeginImagePan(const QMouseEvent& event) {
    if (!(event.button() & kPanButtons)) return;
    fPan = event.position();
    setCursor(Qt::ClosedHandCursor);
}

void SketchPaper::MoveImagePan(QPointF to) {
    const QPointF by = to - *std::exchange(fPan, to);
    MovePicture(by.x(), by.y());
}

void SketchPaper::EndImagePan(const QMouseEvent& event) {
    if (!(event.buttons() & kPanButtons)) FinishImagePan();
}

void SketchPaper::FinishImagePan() {
    if (std::exchange(fPan, std::nullopt)) setCursor(CursorOf(DrawingTool()));
}

}  // namespace fieldor
