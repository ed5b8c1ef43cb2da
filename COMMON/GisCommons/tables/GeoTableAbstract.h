#pragma once
#include <QString>
#include <optional>

#include "COMMON/Misc/pointfiles/PointFiles.h"

// Lists of surveyed points. X (N) points north and Y (E) east; a coordinate that a point lacks is kEmptyCoordinate.
namespace gis {

using misc::kEmptyCoordinate;

struct TGeoPoint {
    QString name, code;
    double X = kEmptyCoordinate, Y = kEmptyCoordinate, H = kEmptyCoordinate;

    bool HasN() const { return X != kEmptyCoordinate; }
    bool HasE() const { return Y != kEmptyCoordinate; }
    bool HasZ() const { return H != kEmptyCoordinate; }
    bool IsPlaced() const { return HasN() && HasE(); }
    bool operator==(const TGeoPoint&) const = default;
};

struct NearestQuery {
    double X, Y;
    QString name = {};  // not empty: only points of this name take part
    bool requireHeight = false;
};

// A cursor over points. Moving is true when the cursor stands on a point afterwards.
//
//     for (bool more = table.First(); more; more = table.Next()) Use(*table.GetPoint());
class TAbstractGeoTable {
public:
    virtual ~TAbstractGeoTable() = default;
    virtual bool First() = 0;
    virtual bool Last() = 0;
    virtual bool Next() = 0;
    virtual bool Prior() = 0;
    virtual void Delete() = 0;
    virtual void Clear() = 0;
    virtual bool AddPoint(const TGeoPoint& point) = 0;
    virtual std::optional<TGeoPoint> GetPoint() const = 0;                     // at the cursor
    virtual std::optional<TGeoPoint> GetPointByName(const QString& name) = 0;  // the first of exactly this name
    // Of equally near points the earlier one. This one walks the table; tables with an index know better.
    virtual std::optional<TGeoPoint> Nearest(const NearestQuery& query);
};

// Its points are counted from 1.
class TAbstractIndexedGeoTable : public TAbstractGeoTable {
public:
    virtual int GetIndex() const = 0;
    virtual void SetIndex(int index) = 0;
    virtual int GetCount() const = 0;
    virtual bool IsEmpty() const = 0;
};

class TAbstractIndexedSelectableGeoTable : public TAbstractIndexedGeoTable {
public:
    virtual bool GetSelected(int index) const = 0;
    virtual void SetSelected(int index, bool selected) = 0;
};

}  // namespace gis
