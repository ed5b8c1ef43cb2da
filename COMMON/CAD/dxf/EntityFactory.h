#pragma once
#include <vector>

#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// The poly types of polylines and circles that are surfaces.
enum SurfaceType { kSolidFill = 4, kHatchFill = 5, k3dFace = 6 };

// Drawing commands by which a parser builds a document: it sets what is current, then creates. Layer, linetype, colour
// and weight are the document's active ones. Unlike the model's, the angles here run clockwise.
//
// The creating operations return their entity, for what a format knows beyond these commands.
class TCadModelEntityFactory {
public:
    explicit TCadModelEntityFactory(Ref<ICadModelDocument> document);

    const Ref<ICadModelDocument>& Document() const { return d; }
    const Ref<ICadModelEntities>& Entities() const { return e; }

    void SetLayer(const QString& layerName);
    bool SetLineStyle(const QString& lineStyle);  // false, and "CONTINUOUS", for one that the document lacks
    void SetColorIndex(int color) { d->Set_ActiveColor(color); }
    void SetColor(TColor trueColor) { d->Set_ActiveDisplayColor(trueColor); }
    void SetLineWeightNr(int nr) { d->Set_ActiveLineweight(nr); }
    void TSSetLineWeight(double wmm);  // the number of the narrowest pen that is as wide, in millimetres
    void SetScale(double scale) { fScale = scale == 0 ? 1 : scale; }
    void SetAngle(double degrees);
    static constexpr double GetFullAngle() { return 360; }
    void SetFontHeight(double height) { fFontHeight = height; }
    void SetAlign(int textalign) { fTextAlign = textalign; }
    bool SetCellStyle(const QString& cellName);
    void SetTextStyle(bool /*bold*/, bool /*italic*/, bool /*underline*/, bool /*transparent*/, bool /*solidBrush*/) {}

    // Vertices wait until one of the five operations below makes a line of them; without any those give null.
    void AddVertex(double x, double y) { AddVertex3d(x, y, 0); }
    void AddVertex3d(double x, double y, double z) { AddVertexB(x, y, z, 0); }
    void AddVertexB(double x, double y, double z, double bulge);
    void ApplyExtrusion();  // mirrors the x of those that wait; their bulges stay
    Ref<ICadModelPolylineEntity> EndPolyline();
    Ref<ICadModelPolylineEntity> ClosePolyline();  // a last vertex that repeats the first is dropped
    Ref<ICadModelPolylineEntity> CloseSolid();     // four vertices come in the zigzag order of DXF
    Ref<ICadModelPolylineEntity> Close3dFace();
    Ref<ICadModelPolylineEntity> CloseSolidHatch();

    Ref<ICadModelInsertionPointEntity> AddPoint(double x, double y, double z);
    // A symbol of the current cell, or a point when there is none.
    Ref<ICadModelInsertionPointEntity> AddCell(double x, double y) { return AddCell3d(x, y, 0); }
    Ref<ICadModelInsertionPointEntity> AddCell3d(double x, double y, double z);
    Ref<ICadModelTextEntity> AddText(double x, double y, const QString& text) { return AddText3d(x, y, 0, text); }
    Ref<ICadModelTextEntity> AddText3d(double x, double y, double z, const QString& text);
    Ref<ICadModelCircleEntity> AddCircle(double xc, double yc, double r, int polyType = 0);
    // In radians, clockwise from +y.
    Ref<ICadModelArcEntity> AddArc(double xc, double yc, double r, double sA, double swAng);
    // As ICadModelEntityCreator::AddEllipse() takes them.
    Ref<ICadModelEllipseEntity> AddEllipse(double xc, double yc, double r1, double r2, double a,
                                           double aStartPointAngle, double aEndPointAngle, double aExtrusion,
                                           double aXDeltaCenter, double aYDeltaCenter);
    // `color` is a number of the palette or, when not indexed, a TColor.
    void AddLayer(int color, bool isColorIndexed, const QString& name, const QString& linetype, int lineWeight,
                  bool layerOn);

    // What is drawn between a start and its end leaves the model space and becomes a definition, unless there is one
    // of that name. (x, y) is its origin. Definitions don't nest.
    void StartCellDef() { fStartDefinitionIndex = e->Count(); }
    void EndCellDef(double x, double y, const QString& cellName);
    void StartLineDef() { StartCellDef(); }
    // The pattern is drawn along +y and repeats after `length`.
    void EndLineDef(double x, double y, double length, const QString& lineName, const QString& lineDesc);
    void DropDefinition();  // ends one without keeping it

    void UpdateDocumentVariables();  // "TEXTSIZE" and "CELTSCALE"

private:
    Ref<ICadModelPolylineEntity> CloseAs(int polyType);

    const Ref<ICadModelDocument> d;
    const Ref<ICadModelEntities> e;
    QString fCellName;
    double fAngle = 0, fScale = 1, fFontHeight = 1.8;
    int fTextAlign = 0;
    TCadPoint3DArray PointList;
    std::vector<double> Bulges;
    bool HasBulges = false;
    int fStartDefinitionIndex = 0;
};

}  // namespace cad
