#include "COMMON/CAD/standin/core/Vertices.h"

#include "COMMON/CAD/standin/core/Geometry.h"

namespace cad::standin {
namespace {

bool IsFlat(const Record& line) { return line.kind == u"LWPOLYLINE"; }

bool IsVertex(const Record& line, int code) {
    if (line.kind == u"LINE") return code == 10 || code == 11;
    return code == ((line.kind == u"MLINE" || line.kind == u"SPLINE") && !line.Get(11).IsEmpty() ? 11 : 10);
}

// The place after the last vertex is the end of the groups.
Groups::iterator GroupOfVertex(Record& line, int index) {
    return std::ranges::find_if(line.groups, [&](const Group& g) { return IsVertex(line, g.code) && index-- == 0; });
}

HostValue VertexValue(const Record& line, const Point& point) {
    return IsFlat(line) && point.z == line.Get(38, 0.0).Number() ? HostValue(HostArray{point.x, point.y})
                                                                 : ValueOf(point);
}

void Need(const Record& line, int index, size_t spare) {
    if (!HasVertices(line) || size_t(index) >= VerticesOfLine(line).size() + spare) throw HostError("no such vertex");
}

}  // namespace

bool HasVertices(const Record& record) {
    static const QStringList kinds = {"LINE", "LWPOLYLINE", "POLYLINE", "MLINE", "SPLINE"};
    return kinds.contains(record.kind);
}

bool IsClosedLine(const Record& record) {
    if (record.kind == u"MLINE") return record.Get(71, 0).Int() & 2;
    return HasVertices(record) && record.Get(70, 0).Int() & 1;
}

std::vector<Point> VerticesOfLine(const Record& line) {
    if (line.kind == u"POLYLINE") return line.Points();
    std::vector<Point> points;
    for (const auto& [code, value] : line.groups) {
        if (!IsVertex(line, code)) continue;
        points.push_back(PointOf(value));
        if (value.Array().size() == 2) points.back().z = line.Get(38, 0.0).Number();
    }
    return points;
}

void MoveVertex(Record& line, int index, const Point& to) {
    Need(line, index, 0);
    if (line.kind == u"POLYLINE")
        line.parts[index]->Set(10, ValueOf(to));
    else
        GroupOfVertex(line, index)->value = VertexValue(line, to);
}

void InsertVertex(Drawing& drawing, const Ref& line, int index, const Point& at) {
    Need(*line, index, 1);
    if (line->kind == u"POLYLINE") {
        drawing.Adopt(std::make_shared<Record>("VERTEX", Groups{{10, ValueOf(at)}}), line);
        std::rotate(line->parts.begin() + index, line->parts.end() - 1, line->parts.end());
        return;
    }
    if (line->kind == u"LINE") {
        GroupOfVertex(*line, 1)->code = 10;
        line->kind = "LWPOLYLINE";
        line->Set(70, 0);
    }
    const int code = GroupOfVertex(*line, 0)->code;
    line->groups.insert(GroupOfVertex(*line, index), {code, VertexValue(*line, at)});
    if (IsFlat(*line) && !line->Get(90).IsEmpty()) line->Set(90, int(VerticesOfLine(*line).size()));
}

std::vector<Ref> ContentsOfInsert(const Drawing& drawing, const Record& insert) {
    std::vector<Ref> contents;
    const Ref block = drawing.Entry("BLOCK", insert.Name());
    if (!block) return contents;
    for (const Ref& part : block->parts) {
        if (part->kind == u"ATTDEF") continue;
        Transform(*contents.emplace_back(part->Copy()), PlacementOf(insert, *block));
    }
    return contents;
}

}  // namespace cad::standin
