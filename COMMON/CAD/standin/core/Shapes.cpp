#include "COMMON/CAD/standin/core/Shapes.h"

#include "COMMON/CAD/codes/TextAlignment.h"

namespace cad::standin {
namespace {

int VerticalCode(const Record& text) { return text.kind == u"ATTRIB" || text.kind == u"ATTDEF" ? 74 : 73; }

}  // namespace

Groups PolylineGroups(const std::vector<Point>& vertices, bool isClosed) {
    Groups groups{{70, int(isClosed)}};
    for (const Point& vertex : vertices) groups.push_back({10, HostArray{vertex.x, vertex.y}});
    return groups;
}

Groups RectangleGroups(const Point& corner, const Point& opposite) {
    return PolylineGroups({corner, {corner.x, opposite.y}, opposite, {opposite.x, corner.y}}, true);
}

Groups MultilineGroups(const Drawing& drawing, const std::vector<Point>& vertices) {
    const auto& variables = drawing.variables;
    Groups groups{{2, variables["CMLSTYLE"]}, {40, variables["CMLSCALE"]},    {70, variables["CMLJUST"]}, {71, 1},
                  {72, int(vertices.size())}, {10, ValueOf(vertices.front())}};
    for (const Point& vertex : vertices) groups.push_back({11, ValueOf(vertex)});
    return groups;
}

void SetBulge(Record& polyline, int vertex, double bulge) {
    Groups& groups = polyline.groups;
    auto at = std::ranges::find_if(groups, [&](const Group& group) { return group.code == 10 && vertex-- == 0; });
    if (at == groups.end()) throw HostError("no such vertex");
    at = std::find_if(at + 1, groups.end(), [](const Group& group) { return group.code != 40 && group.code != 41; });
    if (at != groups.end() && at->code == 42) at = groups.erase(at);
    if (bulge != 0) groups.insert(at, {42, bulge});
}

void SetAlignment(Record& text, int code) {
    const TextAlignment* alignment = FindTextAlignment(code);
    if (!alignment) return;
    if (text.kind == u"MTEXT") return text.Set(71, alignment->AttachmentPoint);
    text.Set(72, alignment->HorizontalAlignment);
    text.Set(VerticalCode(text), alignment->VerticalAlignment);
    if (code != 0 && text.Get(11).IsEmpty()) text.Set(11, ValueOf(text.PointAt(10)));
}

int AlignmentOf(const Record& text) {
    constexpr int kTopLeft = 6;  // the codes from here on run in rows of three, downwards
    if (text.kind == u"MTEXT") return kTopLeft + text.Get(71, 1).Int() - 1;
    const int horizontal = text.Get(72, 0).Int(), vertical = text.Get(VerticalCode(text), 0).Int();
    if (horizontal > 2) return horizontal == 4 ? kTopLeft + 4 : 0;  // the middle both ways; fitted ones begin left
    return vertical == 0 ? horizontal : kTopLeft + 3 * (3 - vertical) + horizontal;
}

}  // namespace cad::standin
