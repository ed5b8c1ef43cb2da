#pragma once
#include <QImage>
#include <QPolygonF>

#include "COMMON/CAD/standin/core/Geometry.h"
#include "COMMON/CAD/standin/core/Products.h"

namespace cad::standin {

// Which part of the drawing a window shows.
struct Viewport {
    QPointF ToScreen(const QPointF& world) const;
    QPointF ToWorld(const QPointF& screen) const;
    Box World() const;
    bool operator==(const Viewport&) const = default;

    Point centre;
    double metresPerPixel = 1;
    QSize size;
};

// The parallel lines of a hatch.
struct HatchLines {
    double radians = 0;
    QPointF through, step;
};

// Something to paint, in the drawing's coordinates.
struct Piece {
    enum Kind { Line, Dot, Area, Text } kind = Line;
    QRgb color = 0;
    int width = 1;                  // pixels
    std::vector<QPolygonF> lines;   // of an area: its loops
    QList<double> dashes;           // lengths of stroke and gap in turn, in metres; negative ones in pixels
    std::vector<HatchLines> hatch;  // none: the area is solid
    std::shared_ptr<const TextFrame> text;
    bool isMasked = false;
};

// One entity as it looks.
struct Figure {
    qint64 handle = 0;
    size_t fingerprint = 0;
    std::optional<Box> box;
    std::vector<Piece> pieces;
};

// The fingerprints of the table entries that figures were made by, by table and name; 0 for one that was missing.
using UsedEntries = QHash<std::pair<QString, QString>, size_t>;

// The drawing as it looked at one moment. It never changes, so another thread can paint it.
class Scene {
public:
    static constexpr QRgb kBackground = 0xFF1E2228;

    Scene() = default;
    Scene(const Drawing& drawing, Family family, const Scene& before);  // takes over the figures that did not change

    bool LooksLike(const Scene& other) const { return fFigures == other.fFigures && fMarked == other.fMarked; }
    std::optional<Box> Extent() const;
    std::vector<qint64> HandlesIn(const Box& box) const;
    QImage Painted(const Viewport& viewport, double pixelRatio = 1) const;

private:
    std::vector<std::shared_ptr<const Figure>> fFigures;
    QSet<qint64> fMarked;  // selected or highlighted
    UsedEntries fUsedEntries;
    double fLinetypeScale = 0;
};

}  // namespace cad::standin
