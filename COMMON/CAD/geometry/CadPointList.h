#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

#include <QString>
#include <memory>
#include <utility>

namespace cad {

// The vertices of a polyline or an outline.
//
// Pass `const TPointList&` or `Vertices` to what reads a list, `TPointList&` to what changes it,
// and `IPointList` to what must keep it.
// An index outside the list throws std::out_of_range and changes nothing.
class TPointList {
public:
    TPointList() = default;
    explicit TPointList(Vertices points) : fPoints(points.begin(), points.end()) {}

    int Count() const { return int(fPoints.size()); }
    double GetX(int i) const { return Get_Item(i).X; }
    double GetY(int i) const { return Get_Item(i).Y; }
    double GetZ(int i) const { return Get_Item(i).Z; }
    const TCadPoint3D& Get_Item(int i) const { return fPoints.at(i); }
    TCadPoint3D FirstPoint() const { return Get_Item(0); }
    TCadPoint3D LastPoint() const { return Get_Item(Count() - 1); }

    const TCadPoint3D& operator[](int i) const { return fPoints[i]; }  // unchecked
    const TCadPoint3D* data() const { return fPoints.data(); }
    std::size_t size() const { return fPoints.size(); }
    auto begin() const { return fPoints.begin(); }
    auto end() const { return fPoints.end(); }

    void SetX(int i, double x) { Edit(i).X = x; }
    void SetY(int i, double y) { Edit(i).Y = y; }
    void SetZ(int i, double z) { Edit(i).Z = z; }
    void Set_Item(int i, const TCadPoint3D& point) { Edit(i) = point; }
    void AddPoint(double x, double y, double z = 0) { AddPoint({x, y, z}); }
    void AddPoint(const TCadPoint3D& point) { InsertPoint(Count(), point); }
    void InsertPoint(int index, double x, double y, double z = 0) { InsertPoint(index, {x, y, z}); }
    void InsertPoint(int index, const TCadPoint3D& point);  // index = Count appends
    void AddPointList(Vertices points);                     // may be the list itself
    void DeletePoint(int index);
    void Clear() { Assign({}); }
    void Assign(TCadPoint3DArray points);
    void Exchange(int index1, int index2);
    void Reverse();

    // Grows with every change: whoever keeps something computed from the list sees when it is out of date.
    std::uint64_t Revision() const { return fRevision; }

    TPointList& WithArrays(const double* x, const double* y, const double* z, int count);
    TPointList& WithXYZSpaceSeparatedText(const QString& text);  // "x y z x y z ..."
    // Adds the four corners, clockwise from `min`; the first two get its height, the others that of `max`.
    TPointList& WithBoundingBox(const TCadPoint3D& min, const TCadPoint3D& max);

    // The lowest and the highest coordinates; infinite (+, -) for an empty list.
    std::pair<TCadPoint3D, TCadPoint3D> GetBoundingBox() const;
    // Signed: positive for a clockwise outline (x east, y north), negative for a counter-clockwise one.
    double Area() const;
    int PointIndex(double x, double y, double z) const;  // of the first point exactly there, or -1
    bool IsClosed() const;                               // first and last point exactly equal
    bool IsClosed(double range) const;
    bool IsPointInPolygon(double x, double y) const;
    bool IsPointInPolygon(const TCadPoint3D& point) const { return IsPointInPolygon(point.X, point.Y); }
    // Whether the line crosses the edges of a rectangle, a segment or another line, in plan.
    bool IsIntersectRect(double x1, double y1, double x2, double y2, bool isClosed) const;
    bool IsIntersectVector(double x1, double y1, double x2, double y2, bool isClosed) const;
    bool IsIntersectPolyline(Vertices polyline, bool polylineIsClosed, bool selfIsClosed) const;
    // The point nearest in plan, the first of equally near ones; null for an empty list. Valid until the next change.
    PCadPoint3D GetHorizontalClosestPoint(const TCadPoint3D& reference) const;

private:
    TCadPoint3D& Edit(int i);

    TCadPoint3DArray fPoints;
    std::uint64_t fRevision = 0;
};

// A list with several owners; it lives as long as the last of them.
using IPointList = std::shared_ptr<TPointList>;

}  // namespace cad
