#pragma once
#include "APPS/Fieldor/areas/terrain/Measurement.h"
#include "APPS/Fieldor/areas/terrain/PlanIndex.h"
#include "APPS/Fieldor/sketch/model/ObjectList.h"

// A terrain model is a sketch: free points with their labels, connections between them (lines whose height is 1), and
// perhaps a boundary (the first other line). Each change here is one step of its undo list.
namespace fieldor::terrain {

struct Connection {
    PointXY P, Q;
};

bool IsConnection(const T_Node& node);
bool IsBoundaryLine(const T_Node& node);
const T_Line* FindBoundaryLine(const T_Object_List& model);            // nullptr: none
bool SegmentCrossingStrict(const Connection& a, const Connection& b);  // touching isn't crossing

// The points of a model by their places, as long as it doesn't change.
class ModelPoints {
public:
    explicit ModelPoints(const T_Object_List& model);
    const T_Free_Point* At(PointXY at) const;  // within a millimetre; nullptr: none
    QString FreePointNumberAt(PointXY at) const;

private:
    const std::vector<T_Free_Point*> fPoints;
    const PlanIndex fIndex;
};

void AddModelPoint(T_Object_List& model, const Punkt& point, const QString& heightLabel, const FontSetup& font);
// With their labels; the connections stay. False: there is none with that number.
bool RemoveModelPoints(T_Object_List& model, const QString& nr, const std::function<QString(double)>& heightLabel);
struct ModelMove {
    PointXY from;
    Punkt to;
    T_Free_Point* point = nullptr;  // nullptr: a corner of the boundary that is no point of the model
};
// Each to its new place and height, with its labels and the ends of the lines there.
void MoveModelPoints(T_Object_List& model, std::span<const ModelMove> moves,
                     const std::function<QString(double)>& heightLabel);

// Those that exist already are passed over; those of the model that a new one crosses or divides give way. The new ones
// must not cross each other. Nothing has changed when the user stops it.
void AddConnections(T_Object_List& model, std::span<const Connection> connections, bool areDrawn = false);
// One that the user draws. Its layer, which files keep, tells it from the sides of triangles. Points on its way divide
// it.
void AddConnection(T_Object_List& model, PointXY P, PointXY Q);

// What is known of the surface of a model.
struct ModelSurface {
    TTriangulation T;
    Ring ogr;
    QStringList warnings;
};
ModelSurface LoadModelIntoTriangulation(const T_Object_List& model);

// The triangles that the connections form between the points of T. Returns the pairs of points between which a
// connection seems to be missing; fails when connections cross, as they may after points have moved.
std::expected<std::vector<Connection>, QString> TrianglesFromConnections(TTriangulation& T, const T_Object_List& model);

std::vector<Connection> SidesOf(const TTriangulation& T);  // each once
bool IsDrawnTo(const T_Object_List& model, PointXY at);    // the user has drawn a connection that ends there
// Those of the model that the user has drawn across such sides.
std::vector<Connection> DrawnAcross(const T_Object_List& model, std::span<const Connection> sides);
// Files of older versions don't tell which were drawn: those that the triangles of their points don't have. Finding
// them is no step of the undo list.
void FindDrawn(T_Object_List& model);
void LabelVolumes(T_Object_List& model, const TTriangulation& T,
                  const FontSetup& font);  // in place of all descriptions

}  // namespace fieldor::terrain
