#pragma once
#include "COMMON/CAD/model/BaseObject.h"

namespace cad {

// A turn and a scaling about a vertical axis through a point, then a shift.
struct Similarity {
    TCadPoint3D Base;
    double Rotation = 0, Factor = 1;
    TCadPoint3D Shift;

    TCadPoint3D operator()(TCadPoint3D p) const;
    void Apply(TPointList& points) const;
    double HalfTurn() const;  // what a negative factor adds to the direction of a thing whose size has no sign
};

// Curves are tested against polygons and lines as chords that stray this little from them, in metres.
inline constexpr double kChordDeviation = 0.001;
bool IsLineInsidePolygon(Vertices polygon, Vertices line, bool isClosed);

// An object without geometry, and the base of all that have one. A kind of entity says what it is made of: how to make
// an empty one, copy the geometry and transform it, and where its box and its nearest points are. The rest follows.
class CmEntity : public CmBaseObject, public virtual ICadModelEntity {
public:
    QString Get_Linetype() const override { return fLinetype; }
    void Set_Linetype(const QString& value) override;
    int Get_Color() const override { return fColor; }
    void Set_Color(int value) override { SetColors(value, kComputed); }
    int Get_Lineweight() const override { return fLineweight; }
    void Set_Lineweight(int value) override { fLineweight = value; }
    TColor Get_DisplayColor() const override;
    void Set_DisplayColor(TColor value) override { SetColors(kDirectColor, value); }
    PLDf GetLinetypeDefinition() const override;

    QString Get_LayerName() const override { return fLayerName; }
    void Set_LayerName(const QString& value) override;
    double Get_LinetypeScale() const override { return fLinetypeScale; }
    void Set_LinetypeScale(double value) override { fLinetypeScale = value; }
    bool Get_Visible() const override { return fVisible; }
    void Set_Visible(bool value) override { fVisible = value; }
    int Get_EntityType() const override { return kNoGeometry; }
    Ref<ICadModelEntity> Copy() const override;
    void Move(const TCadPoint3D& fromPoint, const TCadPoint3D& toPoint) override;
    void Rotate(const TCadPoint3D& basePoint, double rotationAngle) override;
    Ref<ICadModelEntity> Offset(double) const override { return nullptr; }
    void ScaleEntity(const TCadPoint3D& basePoint, double scaleFactor) override;
    std::optional<Box3D> GetBoundingBox() const override { return {}; }
    void Delete() override;
    void CopyPropertiesFromEntity(const ICadModelEntity& entity) override;
    void CopySpecificPropertiesFromEntity(const ICadModelEntity&) override {}
    void CopyGeometryFromEntity(const ICadModelEntity&) override {}
    Ref<ICadModelLayer> GetLayer() const override;
    bool Get_Selected() const override { return fSelected; }
    void Set_Selected(bool value) override { fSelected = value; }
    void Move(const TCadPoint3D& vector) override;
    std::optional<Box3D> GetBoundingBoxAndMaxSize(double& maxSize) const override;
    bool IsInsideRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    bool IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const override;
    bool IsInsidePolygon(Vertices polygon) const override;
    bool IsIntersectPolyline(Vertices polyline, bool isPolylineClosed) const override;
    PCadPoint3D GetClosestKeyPoint(const TCadPoint3D&) const override { return nullptr; }
    std::optional<TCadPoint3D> GetClosestPoint(const TCadPoint3D&) const override { return {}; }

    virtual void Transform(const Similarity&) {}
    bool IsBBCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const;

    void Set_Document(const Ref<ICadModelDocument>& value) override;
    CmEntity* AsEntity() override { return this; }

    // What a document gives its new entities, as it stands there.
    static constexpr TColor kComputed = TColor(-1);  // from the colour number
    void SetColors(int color, TColor displayColor);
    void SetLayer(const Ref<ICadModelLayer>& layer);

protected:
    virtual Ref<CmEntity> CreateSame() const { return std::make_shared<CmEntity>(); }  // an empty one of its kind

private:
    QString fLayerName, fLinetype = u"0"_qs;
    mutable std::weak_ptr<ICadModelLayer> fLayer;  // found already
    double fLinetypeScale = 1;
    TColor fDisplayColor = 0;
    int fLineweight = 0;
    std::int16_t fColor = kByBlock;
    bool fVisible = true, fSelected = false;
};

}  // namespace cad
