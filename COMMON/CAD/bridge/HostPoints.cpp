#include "COMMON/CAD/bridge/HostPoints.h"

namespace cad {
namespace {

int UstnKind(const HostValue& element) {
    const auto is = [&](const char* question) { return element[question].Bool(); };
    if (is("IsVertexList") || is("IsComplexElement")) return kKindLinear;
    if (is("IsTextElement") || is("IsTextNodeElement")) return kKindText;
    return is("IsEllipseElement") ? kKindCircle : 0;
}

int AcadKind(const HostValue& element) {
    static constexpr std::pair<const char*, ElementKind> kByName[] = {{"LIGHTWEIGHTPOLYLINE", kKindLightPolyline},
                                                                      {"ACDB2DPOLYLINE", kKindLightPolyline},
                                                                      {"3DPOLY", kKindLinear},
                                                                      {"POLYLINE", kKindPolyline},
                                                                      {"MLINE", kKindMultiline},
                                                                      {"LINE", kKindLine},
                                                                      {"TEXT", kKindText},
                                                                      {"BLOCK", kKindBlock},
                                                                      {"IMAGE", kKindImage},
                                                                      {"RASTER", kKindImage},
                                                                      {"POINT", kKindPoint},
                                                                      {"CIRCLE", kKindCircle}};
    QString name;
    if (!Try([&] { name = element["EntityName"].Text(); })) Try([&] { name = element["ObjectName"].Text(); });
    name = name.toUpper();
    if (Bridge().IsIcad() && Bridge().CadVersion == kZwcad2010) {  // which has the two the other way round
        if (name == u"POLYLINE") return kKindLightPolyline;
        if (name == u"LIGHTWEIGHTPOLYLINE") return kKindPolyline;
    }
    for (const auto& [part, kind] : kByName)
        if (name.contains(QLatin1String(part))) return kind;
    return TryOr(-1, [&] { return element["EntityType"].Int(); });
}

}  // namespace

HostValue CadMakePointVariant(const TCadPoint3D& point) {
    if (Bridge().HasPointObjects()) return Bridge().CadApplication["Library"]("CreatePoint", point.X, point.Y, point.Z);
    return HostArray{point.X, point.Y, point.Z};
}

TCadPoint3D ReadHostPoint(const HostValue& point) {
    if (point.IsObject())
        return {point["x"].Number(), point["y"].Number(), TryOr(0.0, [&] { return point["z"].Number(); })};
    const HostArray& items = point.Array();
    if (items.size() < 2) throw HostError("no point");
    return {items[0].Number(), items[1].Number(), items.size() > 2 ? TryOr(0.0, [&] { return items[2].Number(); }) : 0};
}

void CadReadPointVariant(const HostValue& point, double& x, double& y, double& z) {
    TryOr(TCadPoint3D(), [&] { return ReadHostPoint(point); }).GetXYZ(x, y, z);
}

int CadGetElementKind(const HostValue& element) {
    if (Bridge().CadType == kCadUstn8) return TryOr(0, [&] { return UstnKind(element); });
    return Bridge().IsAcadOrIcad() ? AcadKind(element) : 0;
}

}  // namespace cad
