#pragma once
#include <QString>
#include <QVariant>
#include <functional>
#include <memory>
#include <optional>

#include "COMMON/CAD/codes/Colors.h"
#include "COMMON/CAD/geometry/LinetypeDefinition.h"
#include "COMMON/CAD/geometry/PointListTools.h"

// The drawing as all readers, writers and tools see it. Two families stand behind these interfaces: the drawing in
// memory (classes named Cm...) and the drawing open in the CAD host, whose application, database and document are its
// own and which hands out objects in memory for everything else.
//
// How long things live:
// - A Ref keeps its object. It stays whole when its collection and its document are gone.
// - References upwards (Get_Owner, Get_Document, GetLayer) keep nothing alive; they are null once their target is gone.
// - What is returned as a plain pointer or reference belongs to the object asked and lasts until its next change.
// - An application or a document may come from a shared library, which then must stay loaded until the last Ref to any
//   of its objects is gone. The Ref frees the object inside the library that made it.
//
// An index outside a collection or a vertex list throws std::out_of_range and changes nothing.
namespace cad {

template <class T>
using Ref = std::shared_ptr<T>;

// The same object by another of its interfaces; null when it does not have it.
template <class Interface, class T>
Ref<Interface> As(const Ref<T>& object) {
    return std::dynamic_pointer_cast<Interface>(object);
}

struct Box3D {
    TCadPoint3D Min, Max;

    bool operator==(const Box3D&) const = default;
};

enum EntityType {
    kPolyline = 2,
    kArc = 4,
    kSymbol = 7,
    kCircle = 8,
    kEllipse = 16,
    kPoint = 22,
    kPolyarc = 23,
    kText = 32,
    kComplex = 80,
    kNoGeometry = 255  // an object that has attributes only
};

// Colour numbers beside those of the palette, and what Get_DisplayColor() says for the first two.
inline constexpr int kByBlock = 0, kByLayer = 256, kDirectColor = -1;
inline constexpr TColor kShownByBlock = TColor(-1), kShownByLayer = TColor(-2);

class ICadModelApplication;
class ICadModelBlock;
class ICadModelDocument;
class ICadModelEntities;
class ICadModelEntity;
class ICadModelLayer;
class ICadModelPlanarEntities;
class ICadModelPolylineEntity;
class ICadModelSelectionSet;
class ICadModelTextEntities;

class ICadModelBaseObject {
public:
    virtual ~ICadModelBaseObject() = default;
    virtual QString Get_Handle() const = 0;
    virtual void Set_Handle(const QString& value) = 0;  // nobody checks that it is unique
    virtual Ref<ICadModelDocument> Get_Document() const = 0;
    virtual void Set_Document(const Ref<ICadModelDocument>& value) = 0;
    virtual Ref<ICadModelBaseObject> Get_Owner() const = 0;  // the collection that adopted it last
    virtual void Set_Owner(const Ref<ICadModelBaseObject>& value) = 0;
    virtual QString Get_XDataString() const = 0;  // its attributes
    virtual void Set_XDataString(const QString& value) = 0;
    virtual void Update() = 0;
};

// ---------------------------------------------------------------------------------------------------- collections

// Enumerators read the live collection and keep it: what is added or deleted meanwhile is seen.
class ICadModelCollectionEnumerator {
public:
    virtual ~ICadModelCollectionEnumerator() = default;
    virtual bool MoveNext() = 0;  // to be called before the first item too
    virtual Ref<ICadModelBaseObject> GetCurrent() const = 0;
};

class ICadModelEntitiesEnumerator {
public:
    virtual ~ICadModelEntitiesEnumerator() = default;
    virtual bool MoveNext() = 0;
    virtual Ref<ICadModelEntity> GetCurrent() const = 0;
};

class ICadModelEntitiesEnumerable {
public:
    virtual ~ICadModelEntitiesEnumerable() = default;
    virtual Ref<ICadModelEntitiesEnumerator> GetEnumerator() = 0;
};

class ICadModelCollection : public virtual ICadModelBaseObject {
public:
    virtual int Count() const = 0;
    // Adopts the item: it gets this collection as its owner, and its document, also when that is none.
    virtual void AddObject(const Ref<ICadModelBaseObject>& item) = 0;
    virtual void AddCollection(const ICadModelCollection& items) = 0;
    // These hold the item without adopting it.
    virtual int InternalAdd(const Ref<ICadModelBaseObject>& item) = 0;  // its index
    virtual Ref<ICadModelBaseObject> BaseItem(int index) const = 0;
    // The first item of that handle, letter case counts; an empty handle names nothing.
    virtual Ref<ICadModelBaseObject> HandleToObject(const QString& handle) const = 0;
    virtual int IndexOf(const ICadModelBaseObject& item) const = 0;  // -1 when absent
    // An item that leaves keeps its owner and its document.
    virtual void Remove(const ICadModelBaseObject& item) = 0;
    virtual void Delete(int index) = 0;
    virtual void Clear() = 0;
    virtual void Insert(int index, const Ref<ICadModelBaseObject>& item) = 0;
    virtual void Put(int index, const Ref<ICadModelBaseObject>& item) = 0;
    virtual bool IsEmpty() const = 0;
    virtual Ref<ICadModelCollectionEnumerator> GetBaseEnumerator() = 0;
};

class ICadModelNamedObject : public virtual ICadModelBaseObject {
public:
    virtual QString Get_Name() const = 0;
    virtual void Set_Name(const QString& nName) = 0;
};

class ICadModelNamedDescribedObject : public virtual ICadModelNamedObject {
public:
    virtual QString Get_Description() const = 0;
    virtual void Set_Description(const QString& nDescription) = 0;
};

class ICadModelNamedObjectCollection : public virtual ICadModelCollection {
public:
    virtual Ref<ICadModelNamedObject> Add(const QString& name) = 0;              // also when there is one of that name
    virtual Ref<ICadModelNamedObject> CreateItem() const = 0;                    // without a name, in no table
    virtual Ref<ICadModelNamedObject> GetByName(const QString& name) const = 0;  // the first; letter case counts
    virtual Ref<ICadModelNamedObject> GetOrCreate(const QString& name) = 0;
};

// --------------------------------------------------------------------------------------------------- table entries

class ICadModelLayer : public virtual ICadModelNamedDescribedObject {
public:
    virtual int Get_Color() const = 0;
    virtual void Set_Color(int value) = 0;
    virtual bool Get_Freeze() const = 0;
    virtual void Set_Freeze(bool value) = 0;
    virtual bool Get_LayerOn() const = 0;
    virtual void Set_LayerOn(bool value) = 0;
    virtual QString Get_Linetype() const = 0;
    virtual void Set_Linetype(const QString& value) = 0;
    virtual int Get_Lineweight() const = 0;
    virtual void Set_Lineweight(int value) = 0;
    virtual TColor Get_DisplayColor() const = 0;
    virtual void Set_DisplayColor(TColor value) = 0;
    virtual PLDf GetLinetypeDefinition() const = 0;
};

class ICadModelLinetype : public virtual ICadModelNamedDescribedObject {
public:
    virtual PLDf GetDefinition() const = 0;  // null for a plain line
};

class ICadModelTextStyle : public virtual ICadModelNamedObject {};

class ICadModelViewport : public virtual ICadModelBaseObject {
public:
    virtual TCadPoint3D Get_Center() const = 0;
    virtual void Set_Center(const TCadPoint3D& value) = 0;
    virtual double Get_Height() const = 0;
    virtual void Set_Height(double value) = 0;
    virtual double Get_Width() const = 0;
    virtual void Set_Width(double value) = 0;
    virtual TCadPoint3D Get_MinPoint() const = 0;
    virtual TCadPoint3D Get_MaxPoint() const = 0;
};

// -------------------------------------------------------------------------------------------------------- entities

class ICadModelBaseEntity : public virtual ICadModelBaseObject {
public:
    virtual QString Get_Linetype() const = 0;
    virtual void Set_Linetype(const QString& value) = 0;  // the document gets it if it is new there
    virtual int Get_Color() const = 0;                    // of the palette, kByBlock, kByLayer or kDirectColor
    virtual void Set_Color(int value) = 0;
    virtual int Get_Lineweight() const = 0;  // hundredths of a millimetre; below 0 the codes of the exchange formats
    virtual void Set_Lineweight(int value) = 0;
    virtual TColor Get_DisplayColor() const = 0;
    virtual void Set_DisplayColor(TColor value) = 0;
    virtual PLDf GetLinetypeDefinition() const = 0;
};

// Rectangles are upright, given by their lowest and their highest corner; heights play no part in the tests.
class ICadModelEntity : public virtual ICadModelBaseEntity {
public:
    virtual QString Get_LayerName() const = 0;
    virtual void Set_LayerName(const QString& value) = 0;  // creates no layer
    virtual double Get_LinetypeScale() const = 0;
    virtual void Set_LinetypeScale(double value) = 0;
    virtual bool Get_Visible() const = 0;  // the entity's own flag, whatever its layer says
    virtual void Set_Visible(bool value) = 0;
    virtual int Get_EntityType() const = 0;
    // A visible entity without handle, owner and document.
    virtual Ref<ICadModelEntity> Copy() const = 0;
    virtual void Move(const TCadPoint3D& fromPoint, const TCadPoint3D& toPoint) = 0;
    virtual void Rotate(const TCadPoint3D& basePoint, double rotationAngle) = 0;
    virtual Ref<ICadModelEntity> Offset(double distance) const = 0;  // null when the kind or the shape allows none
    virtual void ScaleEntity(const TCadPoint3D& basePoint, double scaleFactor) = 0;
    virtual std::optional<Box3D> GetBoundingBox() const = 0;
    virtual void Delete() = 0;  // out of its owner; nothing happens when it is there no more
    // Layer, colour, linetype and weight.
    virtual void CopyPropertiesFromEntity(const ICadModelEntity& entity) = 0;
    // What only this kind has beside its geometry. Throws std::bad_cast for an entity of another kind, as does the
    // next.
    virtual void CopySpecificPropertiesFromEntity(const ICadModelEntity& aFrom) = 0;
    virtual void CopyGeometryFromEntity(const ICadModelEntity& aFrom) = 0;
    virtual Ref<ICadModelLayer> GetLayer() const = 0;
    virtual bool Get_Selected() const = 0;
    virtual void Set_Selected(bool value) = 0;
    virtual void Move(const TCadPoint3D& vector) = 0;
    virtual std::optional<Box3D> GetBoundingBoxAndMaxSize(double& maxSize) const = 0;  // of its two sides, in plan
    virtual bool IsInsideRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const = 0;
    virtual bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const = 0;
    virtual bool IsInsidePolygon(Vertices polygon) const = 0;
    virtual bool IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const = 0;
    virtual PCadPoint3D GetClosestKeyPoint(const TCadPoint3D& refPoint) const = 0;  // one that defines it, or null
    virtual std::optional<TCadPoint3D> GetClosestPoint(const TCadPoint3D& refPoint) const = 0;
};

class ICadModelInsertionPointEntity : public virtual ICadModelEntity {
public:
    virtual TCadPoint3D Get_InsertionPoint() const = 0;
    virtual void Set_InsertionPoint(const TCadPoint3D& value) = 0;
};

class ICadModelRotatedEntity : public virtual ICadModelInsertionPointEntity {
public:
    virtual double Get_Rotation() const = 0;  // in [0, 2 pi)
    virtual void Set_Rotation(double value) = 0;
};

class ICadModelRotatedScaledEntity : public virtual ICadModelRotatedEntity {
public:
    virtual double Get_XScale() const = 0;
    virtual void Set_XScale(double value) = 0;
    virtual double Get_YScale() const = 0;
    virtual void Set_YScale(double value) = 0;
    virtual double Get_ZScale() const = 0;
    virtual void Set_ZScale(double value) = 0;
};

class ICadModelRotatedScaledUniformEntity : public virtual ICadModelRotatedEntity {
public:
    virtual double Get_ScaleFactor() const = 0;
    virtual void Set_ScaleFactor(double value) = 0;
};

class ICadModelVertexListEntity : public virtual ICadModelEntity {
public:
    virtual TCadPoint3D Get_Vertex(int index) const = 0;
    virtual void Set_Vertex(int index, const TCadPoint3D& value) = 0;
    virtual bool Get_Closed() const = 0;
    virtual void Set_Closed(bool value) = 0;
    virtual void AppendVertex(double x, double y, double z) = 0;
    virtual void AppendVertex(const TCadPoint3D& vertex) = 0;
    virtual void InsertVertex(int index, double x, double y, double z) = 0;
    virtual void InsertVertex(int index, const TCadPoint3D& vertex) = 0;
    virtual void DeleteVertex(int i) = 0;
    virtual TPointList& Coordinates() = 0;  // to change them; the bulges of a polyarc keep their indexes
    virtual const TPointList& Coordinates() const = 0;
    virtual int CoordinatesCount() const = 0;
    // Null for an entity without vertices. On a polyarc DistanceFromRef has a sign: positive on the left of the line.
    virtual std::optional<TPointListTools::ProjectedPoint> GetClosestPointEx(const TCadPoint3D& refPoint) const = 0;
};

class ICadModelArea {
public:
    virtual ~ICadModelArea() = default;
    virtual double Area() const = 0;
};

class ICadModelPolylineEntity : public virtual ICadModelVertexListEntity {
public:
    virtual int Get_PolyType() const = 0;  // 1 to 3 splines, 4 and 5 shapes, as the exchange formats have them
    virtual void Set_PolyType(int value) = 0;
    virtual Ref<ICadModelPlanarEntities> Interiors() = 0;              // the holes of an area
    virtual Ref<const ICadModelPlanarEntities> Interiors() const = 0;  // null when there never were any
    // Of the outline without its holes: positive clockwise (x east, y north), negative counter-clockwise.
    virtual double Area() const = 0;
    virtual double Length() const = 0;  // in plan, without the segment that closes it
};

// A polyline whose segments may be arcs. The bulge of a vertex belongs to the segment that begins there: the tangent of
// a quarter of the arc's angle, positive counter-clockwise.
class ICadModelPolyarcEntity : public virtual ICadModelPolylineEntity {
public:
    virtual void AddVertexB(double x, double y, double z, double bulge) = 0;
    virtual double GetBulge(int index) const = 0;
    virtual void SetBulge(int index, double bulge) = 0;
};

class ICadModelCircleEntity : public virtual ICadModelInsertionPointEntity {
public:
    virtual double Get_Radius() const = 0;
    virtual void Set_Radius(double value) = 0;
    virtual int Get_PolyType() const = 0;
    virtual void Set_PolyType(int value) = 0;
};

class ICadModelArcEntity : public virtual ICadModelCircleEntity {
public:
    virtual TCadPoint3D Get_StartPoint() const = 0;
    virtual TCadPoint3D Get_EndPoint() const = 0;
    virtual TCadPoint3D Get_MidPoint() const = 0;
    virtual double Get_StartAngle() const = 0;  // in [0, 2 pi)
    virtual void Set_StartAngle(double value) = 0;
    virtual double Get_SweepAngle() const = 0;  // positive counter-clockwise
    virtual void Set_SweepAngle(double value) = 0;
    virtual double EndAngle() const = 0;
};

// The insertion point is the centre. Unlike elsewhere the rotation is an azimuth: the major axis runs towards
// (sin, cos) of it. The arc runs from StartAngle over SweepAngle in the negative sense; both are parameter angles,
// counted from the major axis.
class ICadModelEllipseEntity : public virtual ICadModelRotatedEntity {
public:
    virtual double Get_MinorRadius() const = 0;
    virtual void Set_MinorRadius(double value) = 0;
    virtual double Get_MajorRadius() const = 0;
    virtual void Set_MajorRadius(double value) = 0;
    virtual double Get_XDeltaCenter() const = 0;  // carried for the exchange formats only
    virtual void Set_XDeltaCenter(double value) = 0;
    virtual double Get_YDeltaCenter() const = 0;
    virtual void Set_YDeltaCenter(double value) = 0;
    virtual double Get_StartAngle() const = 0;
    virtual void Set_StartAngle(double value) = 0;
    virtual double Get_SweepAngle() const = 0;
    virtual void Set_SweepAngle(double value) = 0;
    virtual bool HasSweep() const = 0;
    virtual TCadPoint3D Get_StartPoint() const = 0;
    virtual TCadPoint3D Get_EndPoint() const = 0;
};

struct TextBox {
    TCadPoint3D BottomLeft, TopLeft, TopRight, BottomRight;
};

class ICadModelTextEntity : public virtual ICadModelRotatedScaledUniformEntity {
public:
    virtual QString Get_TextString() const = 0;
    virtual void Set_TextString(const QString& value) = 0;
    virtual int Get_Alignment() const = 0;
    virtual void Set_Alignment(int value) = 0;
    virtual double Get_Height() const = 0;
    virtual void Set_Height(double value) = 0;
    virtual bool Get_Mask() const = 0;
    virtual void Set_Mask(bool value) = 0;
    virtual Ref<ICadModelPolylineEntity> Get_Leader() const = 0;
    virtual void Set_Leader(const Ref<ICadModelPolylineEntity>& value) = 0;
    virtual TCadPoint3D GetDestinationPoint() const = 0;  // what the text describes, in plan
    virtual TextBox GetTextBox() const = 0;               // estimated: no font is asked
};

class ICadModelEntitiesCollection;

class ICadModelSymbolEntity : public virtual ICadModelRotatedScaledEntity {
public:
    virtual QString Get_Name() const = 0;  // of its block
    virtual void Set_Name(const QString& value) = 0;
    virtual QString GetAttrString(bool skipEmptyAttr) const = 0;  // "NR=12;OPIS="
    virtual bool HasAttributes() const = 0;
    virtual Ref<ICadModelTextEntities> GetAttributes() = 0;
    // What the block holds, in place of the symbol. Null, and nothing happens, without the block.
    virtual Ref<ICadModelEntitiesCollection> Explode() = 0;
    virtual Ref<ICadModelBlock> GetBlock() const = 0;
};

class ICadModelComplexEntity : public virtual ICadModelEntity {
public:
    virtual Ref<ICadModelEntities> Get_Members() const = 0;
};

// --------------------------------------------------------------------------------------------- collections of them

// Returns an entity to end the walk with it, or null to go on.
using TEntitiesCollectionForEachMethod = std::function<Ref<ICadModelEntity>(const Ref<ICadModelEntity>&)>;

// Everything here that visits the entities does so in the order of GetEnumerator(). In a loop:
//     for (const Ref<ICadModelEntity>& entity : *entities)
class ICadModelEntitiesCollection : public virtual ICadModelCollection {
public:
    virtual Ref<ICadModelEntity> Item(int index) const = 0;  // null for an object that is no entity
    virtual std::optional<Box3D> GetBoundingBox() const = 0;
    virtual bool IsInsideRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const = 0;
    virtual bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const = 0;
    // Of equally near ones the first. With `checkVisibility` hidden entities and those of hidden layers don't count.
    virtual PCadPoint3D GetClosestKeyPoint(const TCadPoint3D& refPoint, bool checkVisibility) const = 0;
    virtual Ref<ICadModelEntity> GetClosestEntity(const TCadPoint3D& refPoint, bool checkVisibility) const = 0;
    // Takes out many in one pass, where each Delete() would close the gap. Tells how many.
    int RemoveIf(const std::function<bool(const ICadModelEntity&)>& isUnwanted);
    virtual void SelectAll() = 0;
    virtual void DeselectAll() = 0;
    virtual void Move(const TCadPoint3D& vector) = 0;
    virtual void Rotate(const TCadPoint3D& basePoint, double rotationAngle) = 0;
    virtual void Scale(const TCadPoint3D& basePoint, double scaleFactor) = 0;
    virtual Ref<ICadModelEntitiesEnumerator> GetEnumerator() const = 0;
    virtual void SetCustomEnumerator(const Ref<ICadModelEntitiesEnumerable>& aEnumerable) = 0;
    virtual void SetDefaultEnumerator() = 0;
    virtual void SetDefaultReverseEnumerator() = 0;
    virtual Ref<ICadModelEntity> ForEach(const TEntitiesCollectionForEachMethod& aMethod) const = 0;
};

// New entities are added to the collection and get the active settings of its document.
class ICadModelEntityCreator {
public:
    virtual ~ICadModelEntityCreator() = default;
    virtual Ref<ICadModelTextEntity> AddText(const QString& textString, const TCadPoint3D& insertionPoint,
                                             double height) = 0;
    virtual Ref<ICadModelPolylineEntity> Add3DPoly(Vertices verticesList) = 0;
    virtual Ref<ICadModelPolyarcEntity> AddPolyline(Vertices verticesList) = 0;  // all bulges 0
    virtual Ref<ICadModelCircleEntity> AddCircle(const TCadPoint3D& center, double radius) = 0;
    virtual Ref<ICadModelInsertionPointEntity> AddPoint(const TCadPoint3D& origin) = 0;
    // Counter-clockwise from start to end; equal angles give a sweep of 0.
    virtual Ref<ICadModelArcEntity> AddArc(const TCadPoint3D& center, double radius, double startAngle,
                                           double endAngle) = 0;
    virtual Ref<ICadModelSymbolEntity> InsertBlock(const TCadPoint3D& insertionPoint, const QString& name,
                                                   double xscale, double yscale, double zscale, double rotation) = 0;
    // `sizeXYAndRotation`: major and minor radius, rotation. `aArcSection`: start and end angle, and a Z below 0 when
    // the sweep has the other sign.
    virtual Ref<ICadModelEllipseEntity> AddEllipse(const TCadPoint3D& center, const TCadPoint3D& sizeXYAndRotation,
                                                   const TCadPoint3D& aArcSection, double aXDeltaCenter,
                                                   double aYDeltaCenter) = 0;
};

class ICadModelEntities : public virtual ICadModelEntitiesCollection, public virtual ICadModelEntityCreator {};

class ICadModelPlanarEntities : public virtual ICadModelEntitiesCollection {
public:
    virtual Ref<ICadModelPolylineEntity> Add3DPoly(Vertices verticesList) = 0;
    virtual Ref<ICadModelPolyarcEntity> AddPolyline(Vertices verticesList) = 0;
    virtual Ref<ICadModelCircleEntity> AddCircle(const TCadPoint3D& center, double radius) = 0;
};

class ICadModelTextEntities : public virtual ICadModelEntitiesCollection {
public:
    virtual Ref<ICadModelTextEntity> AddText(const QString& textString, const TCadPoint3D& insertionPoint,
                                             double height) = 0;
};

class ICadModelBlock : public virtual ICadModelEntities {
public:
    virtual QString Get_Name() const = 0;
    virtual void Set_Name(const QString& value) = 0;
};

enum SelectionMode { kWindow = 0, kCrossing = 1, kFence = 2, kAll = 5, kWindowPolygon = 6, kCrossingPolygon = 7 };

// Holds entities of its document's model space; selecting again adds to them.
class ICadModelSelectionSet : public virtual ICadModelBlock {
public:
    using ICadModelCollection::Delete;
    // kWindow, kCrossing or kAll; the last one takes hidden entities too and needs no rectangle.
    virtual void Select(int mode, const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) = 0;
    virtual void SelectByPolygon(int mode, Vertices pointList) = 0;  // kFence, kWindowPolygon or kCrossingPolygon
    virtual void Select(int mode, const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint, bool includeLinear,
                        bool includeTexts, bool includeSymbols) = 0;
    virtual void SelectByPolygon(int mode, Vertices pointList, bool includeLinear, bool includeTexts,
                                 bool includeSymbols) = 0;
    virtual void Delete() = 0;  // the set out of its document; its entities stay
};

// ---------------------------------------------------------------------------------------------------------- tables

class ICadModelBlocks : public virtual ICadModelNamedObjectCollection {
public:
    virtual Ref<ICadModelBlock> Item(int index) const = 0;
};

class ICadModelLayers : public virtual ICadModelNamedObjectCollection {
public:
    virtual Ref<ICadModelLayer> Item(int index) const = 0;
};

class ICadModelLinetypes : public virtual ICadModelNamedObjectCollection {
public:
    virtual Ref<ICadModelLinetype> Item(int index) const = 0;
    virtual void Load(const QString& lineTypeName, const QString& fileName) = 0;  // only a host does it
};

class ICadModelTextStyles : public virtual ICadModelNamedObjectCollection {
public:
    virtual Ref<ICadModelTextStyle> Item(int index) const = 0;
};

class ICadModelSelectionSets : public virtual ICadModelNamedObjectCollection {};

// -------------------------------------------------------------------------------------------- document, application

class ICadModelDatabase {
public:
    virtual ~ICadModelDatabase() = default;
    virtual Ref<ICadModelApplication> Get_Application() const = 0;
    virtual Ref<ICadModelEntities> Get_ModelSpace() = 0;
    virtual Ref<ICadModelBlocks> Get_Blocks() = 0;
    virtual Ref<ICadModelLayers> Get_Layers() = 0;
    virtual Ref<ICadModelLinetypes> Get_Linetypes() = 0;
    virtual Ref<ICadModelTextStyles> Get_TextStyles() = 0;
    virtual Ref<ICadModelSelectionSets> Get_SelectionSets() = 0;
    // Also a text of a symbol and a member of a complex entity.
    virtual Ref<ICadModelBaseObject> HandleToObject(const QString& handle) = 0;
};

class ICadModelDocument : public virtual ICadModelDatabase {
public:
    virtual Ref<ICadModelLayer> Get_ActiveLayer() = 0;
    virtual void Set_ActiveLayer(const Ref<ICadModelLayer>& value) = 0;
    virtual Ref<ICadModelLinetype> Get_ActiveLinetype() = 0;
    virtual void Set_ActiveLinetype(const Ref<ICadModelLinetype>& value) = 0;
    virtual Ref<ICadModelTextStyle> Get_ActiveTextStyle() = 0;
    virtual void Set_ActiveTextStyle(const Ref<ICadModelTextStyle>& value) = 0;
    virtual Ref<ICadModelViewport> Get_ActiveViewPort() = 0;
    virtual void Set_ActiveViewPort(const Ref<ICadModelViewport>& value) = 0;
    virtual QString Get_FullName() const = 0;
    virtual QString Get_Name() const = 0;
    virtual QString Get_Path() const = 0;  // without a separator at its end
    virtual Ref<ICadModelSelectionSet> GetSelectedEntities() = 0;
    virtual Ref<ICadModelBaseObject> Import(const QString& fileName, const TCadPoint3D& insertionPoint,
                                            double scaleFactor) = 0;
    virtual QVariant GetVariable(const QString& name) = 0;  // not valid when there is none
    // Throws std::invalid_argument, and changes nothing, when the variable is a number and the value is none.
    virtual void SetVariable(const QString& name, const QVariant& value) = 0;
    virtual int Get_ActiveColor() = 0;
    virtual void Set_ActiveColor(int value) = 0;
    virtual TColor Get_ActiveDisplayColor() = 0;
    virtual void Set_ActiveDisplayColor(TColor value) = 0;
    virtual int Get_ActiveLineweight() = 0;
    virtual void Set_ActiveLineweight(int value) = 0;
    virtual double Get_ActiveFontHeight() = 0;
    virtual void Set_ActiveFontHeight(double value) = 0;
    virtual void SetActiveLayer(const QString& name) = 0;  // created if it is new
    virtual void SetActiveLinetype(const QString& name) = 0;
    virtual void ApplyActivePropsToEntity(ICadModelEntity& entity) = 0;
    virtual void ImportDocument(ICadModelDocument& document) = 0;
    virtual void ImportEntities(const Ref<ICadModelEntities>& entities, bool aUpdateXdataRelations,
                                std::int64_t aStartDxfHandle) = 0;
};

// The CAD program with its user. Questions answer false when the user breaks them off.
class ICadModelApplication {
public:
    virtual ~ICadModelApplication() = default;
    virtual Ref<ICadModelDocument> Get_ActiveDocument() = 0;
    virtual void Refresh() = 0;
    virtual void Update() = 0;
    virtual void Quit() = 0;
    virtual void ZoomExtents() = 0;
    virtual void ZoomCenter(const TCadPoint3D& center, double zoomFactor) = 0;
    virtual void ZoomWindow(const TCadPoint3D& lowerLeft, const TCadPoint3D& upperRight) = 0;
    virtual bool GetPoint(const QString& prompt, TCadPoint3D& cadPoint) = 0;
    virtual bool GetPoint(const QString& prompt, double& x, double& y, double& z) = 0;
    virtual bool GetEntity(const QString& prompt, Ref<ICadModelEntity>& entity, TCadPoint3D& pickedPoint) = 0;
    virtual bool GetEntity(const QString& prompt, Ref<ICadModelEntity>& entity, double& x, double& y, double& z) = 0;
    virtual bool GetEntity(const QString& prompt, Ref<ICadModelEntity>& entity) = 0;
    virtual void Prompt(const QString& aPrompt) = 0;
    virtual void Prompt(const QString& aCommandDesc, const QString& aPrompt) = 0;
    virtual void SendDataPoint(double x, double y, double z) = 0;
    virtual bool GetRect(const QString& prompt, TCadPoint3D& minPoint, TCadPoint3D& maxPoint) = 0;
    virtual bool GetRect(const QString& prompt, double& xmin, double& ymin, double& xmax, double& ymax) = 0;
    virtual bool GetShape(const QString& prompt, TCadPoint3DArray& verticesList) = 0;
    virtual Ref<ICadModelDocument> GetSelectedEntitiesDocument() = 0;
    virtual Ref<ICadModelDocument> GetEmptyDocument() = 0;
    virtual Ref<ICadModelEntities> GetEmptyEntities() = 0;
};

// ------------------------------------------------------------------------------------------------------- for loops

// Passes over objects that are no entities.
class EntityIterator {
public:
    explicit EntityIterator(Ref<ICadModelEntitiesEnumerator> enumerator) : fEnumerator(std::move(enumerator)) {
        ++*this;
    }
    const Ref<ICadModelEntity>& operator*() const { return fCurrent; }
    EntityIterator& operator++() {
        do fCurrent = fEnumerator->MoveNext() ? fEnumerator->GetCurrent() : (fEnumerator = nullptr, nullptr);
        while (fEnumerator && !fCurrent);
        return *this;
    }
    bool operator==(std::default_sentinel_t) const { return !fEnumerator; }

private:
    Ref<ICadModelEntitiesEnumerator> fEnumerator;
    Ref<ICadModelEntity> fCurrent;
};

inline EntityIterator begin(const ICadModelEntitiesCollection& entities) {
    return EntityIterator(entities.GetEnumerator());
}
inline std::default_sentinel_t end(const ICadModelEntitiesCollection&) { return {}; }

}  // namespace cad
