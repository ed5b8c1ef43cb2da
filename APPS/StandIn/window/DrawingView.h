#pragma once
#include <QThreadPool>
#include <QWidget>

#include "APPS/StandIn/window/Scene.h"
#include "COMMON/CAD/standin/core/StandIn.h"

namespace cad::standin {

// Shows the host's drawing and hands it the clicks. The left button clicks, or drags a selection; the right one resets;
// the middle one pans and the wheel zooms. The view itself is kept in the drawing's variables, where other programs
// move it too. Pictures are painted by another thread, and the last one is stretched to fit until the next is there.
class DrawingView : public QWidget {
    Q_OBJECT
public:
    explicit DrawingView(StandIn& host);
    ~DrawingView() override;

    void FollowDrawing();  // looks through all of it for changes
    void FollowView();
    void ZoomAll();
    void PaintNow();  // the picture is up to date on return
    Viewport Shown() const;

signals:
    void Acted(const Input& input);
    void Hovered(const Point& point);

protected:
    void paintEvent(QPaintEvent*) override;
    void resizeEvent(QResizeEvent*) override;
    void wheelEvent(QWheelEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    struct Picture {
        QImage image;
        Viewport viewport;
        std::shared_ptr<const Scene> scene;
    };

    Point WorldAt(const QPointF& screen) const;
    void Show(const Viewport& viewport);
    void Select(const QPointF& from, const QPointF& to, bool adds);
    void PaintPointer(QPainter& painter) const;

    StandIn& fHost;
    std::shared_ptr<const Scene> fScene = std::make_shared<Scene>();
    Picture fPicture;
    bool fIsPainting = false;
    QThreadPool fPainter;
    QPointF fMouse;
    std::optional<QPointF> fSelectingFrom;
    QPolygonF fClicks;  // of the running command, in the drawing's coordinates
};

}  // namespace cad::standin
