#pragma once
#include "APPS/Fieldor/sketch/tools/SketchPaper.h"

namespace fieldor {

// What arcs and circles have in common: the right button drops what was begun.
class RoundTool : public SketchTool {
public:
    QCursor Cursor() const override { return Qt::CrossCursor; }
    void Press(const Mouse& mouse) override;
    void Move(const Mouse& mouse) override;
    void Finish() override { fPoints.clear(); }
    void DrawRubber(QPainter& canvas) const override;

protected:
    RoundTool(SketchPaper& paper, size_t points) : SketchTool(paper), fNeeded(points) {}

private:
    // Nothing: there is no such figure.
    virtual std::unique_ptr<T_Arc> Figure(const std::vector<PointXY>& points) const = 0;
    const size_t fNeeded;
    std::vector<PointXY> fPoints;
    PointXY MovePt;
};

// Start, end, and a third point on the arc.
class ArcTool : public RoundTool {
public:
    explicit ArcTool(SketchPaper& paper) : RoundTool(paper, 3) {}

private:
    std::unique_ptr<T_Arc> Figure(const std::vector<PointXY>& points) const override;
};

// The centre and a point on the circle.
class CircleTool : public RoundTool {
public:
    explicit CircleTool(SketchPaper& paper) : RoundTool(paper, 2) {}

private:
    std::unique_ptr<T_Arc> Figure(const std::vector<PointXY>& points) const override;
};

}  // namespace fieldor
