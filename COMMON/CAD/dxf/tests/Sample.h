#pragma once
#include "COMMON/CAD/dxf/EntityFactory.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/tests/Drawing.h"

// A drawing with one entity of each kind that files and hosts give back, and the words to compare it in.
namespace cad::test {

inline constexpr double kPi = std::numbers::pi;

inline TCadPoint3D At(double dx, double dy, double z = 0) { return {7'512'345.678 + dx, 5'812'345.123 + dy, z}; }

inline Ref<CmDocument> SampleDrawing() {
    const auto document = CmDocument::Create();
    As<ICadModelBlock>(document->Get_Blocks()->Add(u"SŁUP"_qs))->AddCircle({1, 2}, 0.5);
    document->SetActiveLayer(u"Działki"_qs);
    document->Get_ActiveLayer()->Set_Color(3);
    document->Set_ActiveColor(1);
    ICadModelEntities& space = *document->Get_ModelSpace();
    space.Add3DPoly(std::array{At(0, 0, 101.5), At(10, 0, 102.25), At(10, 20, 103)});
    space.Add3DPoly(std::array{At(0, 30), At(10, 30), At(10, 50)})->Set_Closed(true);
    space.AddPolyline(std::array{At(20, 0, 7), At(30, 0, 7), At(30, 20, 7)})->SetBulge(1, 0.5);
    space.AddCircle(At(40, 5, 8), 2.5);
    space.AddArc(At(50, 5, 9), 3, 1, 0)->Set_SweepAngle(2);
    space.AddPoint(At(60, 5, 99.75));
    space.InsertBlock(At(70, 5, 1), u"SŁUP"_qs, 2, 2, 2, 0.5);
    const auto text = space.AddText(u"Łąka \"500 m\" (1;2)"_qs, At(80, 5), 1.8);
    text->Set_Rotation(1);
    text->Set_Alignment(7);
    return document;
}

// To the millimetre.
inline QString Shape(const Ref<ICadModelEntity>& entity) {
    QStringList words;
    const auto add = [&](auto... numbers) {
        ((words << QString::number(std::round(numbers * 1000) / 1000 + 0.0, 'f', 3)), ...);
    };
    for (const TCadPoint3D& p : TracePoints(*entity, 0.5)) add(p.X, p.Y, p.Z);
    if (const auto placed = As<ICadModelInsertionPointEntity>(entity))
        add(placed->Get_InsertionPoint().X, placed->Get_InsertionPoint().Y, placed->Get_InsertionPoint().Z);
    if (const auto text = As<ICadModelTextEntity>(entity)) {
        add(text->Get_Height(), text->Get_Rotation(), text->Get_Alignment());
        words << text->Get_TextString();
    }
    if (const auto symbol = As<ICadModelSymbolEntity>(entity)) {
        add(symbol->Get_XScale(), symbol->Get_Rotation());
        words << symbol->Get_Name();
    }
    return words.join(u' ') + (IsClosedCurve(*entity) ? u" closed"_qs : QString());
}

inline QStringList Shapes(const ICadModelEntitiesCollection& entities) {
    QStringList shapes;
    for (const Ref<ICadModelEntity>& entity : entities) shapes << Shape(entity);
    return shapes;
}

inline QStringList Describe(const ICadModelEntitiesCollection& entities) {
    QStringList lines;
    for (const Ref<ICadModelEntity>& entity : entities)
        lines << u"%1 %2: %3"_qs.arg(entity->Get_LayerName(), QString::number(entity->Get_Color()), Shape(entity));
    return lines;
}

}  // namespace cad::test
