#include "APPS/StandIn/window/DrawingView.h"

namespace cad::standin {
namespace {

constexpr double kAperturePixels = 5, kZoomPerNotch = 1.3;
constexpr double kFinestPixel = 1e-5, kCoarsestPixel = 1e5;  // metres

}  // namespace

DrawingView::DrawingView(StandIn& host) : fHost(host) {
    setObjectName("View");
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMouseTracking(true);
    setCursor(Qt::CrossCursor);
    setContextMenuPolicy(Qt::PreventContextMenu);
    setMinimumSize(200, 150);
}

DrawingView::~DrawingView() { fPainter.waitForDone(); }

Viewport DrawingView::Shown() const {
    const auto& variables = std::as_const(fHost.drawing.variables);
    const double metresPerPixel = variables["VIEWSIZE"].Number() / height();
    return {PointOf(variables["VIEWCTR"]), std::clamp(metresPerPixel, kFinestPixel, kCoarsestPixel), size()};
}

void DrawingView::Show(const Viewport& viewport) {
    fHost.drawing.variables["VIEWCTR"] = ValueOf(viewport.centre);
    fHost.drawing.variables["VIEWSIZE"] = viewport.metresPerPixel * height();
    FollowView();
}

void DrawingView::FollowDrawing() {
    auto scene = std::make_shared<Scene>(fHost.drawing, fHost.product.family, *fScene);
    if (!scene->LooksLike(*fScene)) {
        fScene = std::move(scene);
        if (fClicks.size() > 1) fClicks = {fClicks.back()};  // what the others gave is in the drawing now
    }
    if (!fHost.AsksUser()) fClicks.clear();
    update();
    FollowView();
}

void DrawingView::FollowView() {
    const Viewport viewport = Shown();
    fHost.drawing.variables["SCREENSIZE"] = HostArray{double(width()), double(height())};
    fHost.drawing.aperture = kAperturePixels * viewport.metresPerPixel;
    if (fPicture.viewport == viewport && fPicture.scene == fScene) return;
    update();
    if (std::exchange(fIsPainting, true)) return;
    fPainter.start([this, viewport, scene = fScene, ratio = devicePixelRatioF()] {
        const Picture picture{scene->Painted(viewport, ratio), viewport, scene};
        const auto take = [this, picture] {
            fPicture = picture;
            fIsPainting = false;
            update();
            FollowView();
        };
        QMetaObject::invokeMethod(this, take, Qt::QueuedConnection);
    });
}

void DrawingView::PaintNow() {
    FollowDrawing();
    fPicture = {fScene->Painted(Shown(), devicePixelRatioF()), Shown(), fScene};
}

void DrawingView::ZoomAll() {
    FollowDrawing();
    const std::optional<Box> extent = fScene->Extent();
    if (!extent) return;
    const auto& [min, max] = *extent;
    const double fitting = 1.06 * std::max((max.x - min.x) / width(), (max.y - min.y) / height());
    Show({{(min.x + max.x) / 2, (min.y + max.y) / 2}, fitting > 0 ? fitting : Shown().metresPerPixel});
}

Point DrawingView::WorldAt(const QPointF& screen) const {
    const QPointF world = Shown().ToWorld(screen);
    return {world.x(), world.y()};
}

void DrawingView::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), QColor(Scene::kBackground));
    const Viewport now = Shown();
    const Box then = fPicture.viewport.World();
    const QRectF place(now.ToScreen({then.min.x, then.max.y}), now.ToScreen({then.max.x, then.min.y}));
    if (place.width() < 50 * width() && place.intersects(rect())) painter.drawImage(place, fPicture.image);
    PaintPointer(painter);
}

void DrawingView::PaintPointer(QPainter& painter) const {
    painter.setPen(QPen(Qt::lightGray, 0, Qt::DashLine));
    if (fSelectingFrom) painter.drawRect(QRectF(*fSelectingFrom, fMouse));
    QPolygonF trail;
    for (const QPointF& click : fClicks) trail << Shown().ToScreen(click);
    if (!trail.isEmpty()) painter.drawPolyline(trail << fMouse);
}

void DrawingView::resizeEvent(QResizeEvent*) { FollowView(); }

void DrawingView::wheelEvent(QWheelEvent* event) {
    Viewport viewport = Shown();
    const Point fixed = WorldAt(event->position());
    const double wanted = viewport.metresPerPixel * std::pow(kZoomPerNotch, -event->angleDelta().y() / 120.0);
    const double factor = std::clamp(wanted, kFinestPixel, kCoarsestPixel) / viewport.metresPerPixel;
    Show({Affine::Scale(fixed, factor, factor)(viewport.centre), viewport.metresPerPixel * factor});
}

void DrawingView::mousePressEvent(QMouseEvent* event) {
    fMouse = event->position();
    if (event->button() == Qt::RightButton) {
        fClicks.clear();
        emit Acted({Input::Reset});
    } else if (event->button() == Qt::LeftButton && fHost.AsksUser()) {
        fClicks << Shown().ToWorld(fMouse);
        emit Acted({Input::Click, WorldAt(fMouse)});
    } else if (event->button() == Qt::LeftButton) {
        fSelectingFrom = fMouse;
    }
}

void DrawingView::mouseMoveEvent(QMouseEvent* event) {
    const QPointF moved = event->position() - std::exchange(fMouse, event->position());
    if (event->buttons() & Qt::MiddleButton) Show({WorldAt(QRectF(rect()).center() - moved), Shown().metresPerPixel});
    if (fSelectingFrom || !fClicks.isEmpty()) update();
    emit Hovered(WorldAt(fMouse));
}

void DrawingView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton || !fSelectingFrom) return;
    const bool adds = event->modifiers() & (Qt::ControlModifier | Qt::ShiftModifier);
    Select(*std::exchange(fSelectingFrom, std::nullopt), event->position(), adds);
    FollowDrawing();
}

void DrawingView::Select(const QPointF& from, const QPointF& to, bool adds) {
    Drawing& drawing = fHost.drawing;
    std::vector<qint64> handles;
    if ((to - from).manhattanLength() > kAperturePixels)
        handles = fScene->HandlesIn(BoxOf(WorldAt(from), WorldAt(to)));
    else if (const Ref hit = platform::TryOr(Ref(), [&] { return drawing.At(WorldAt(to)); }))
        handles = {hit->handle};
    if (!adds) drawing.selection.clear();
    QSet<qint64> before;
    for (const Ref& entity : drawing.selection) before << entity->handle;
    for (const qint64 handle : handles)
        if (const Ref entity = drawing.ByHandle(handle); entity && !before.contains(handle))
            drawing.selection.push_back(entity);
}

}  // namespace cad::standin
