#include "COMMON/CAD/bridge/ElementHelpers.h"

#include "COMMON/CAD/bridge/Elements.h"

namespace cad {

HostValue UstnActiveModel() { return Bridge().CadApplication["ActiveModelReference"]; }

HostValue UstnPoint(const TCadPoint3D& point) {
    return Bridge().CadApplication("Point3dFromXYZ", point.X, point.Y, point.Z);
}

HostArray UstnElementsOf(const HostValue& enumerator) {
    HostArray elements;
    while (enumerator("MoveNext").Bool()) elements.push_back(enumerator["Current"]);
    return elements;
}

HostValue UstnNewObject(const QString& className) {
    HostValue object;
    if (Try([&] { object = Bridge().CadApplication("CreateObjectInMicroStation", className); })) return object;
    return platform::Automation::The().Create(className);
}

// IDs only grow.
bool UstnHasNewElement(const QString& lastBefore) {
    return Bridge().HasUstnObjects() && CadGetLastElementHandle().toLongLong() > lastBefore.toLongLong();
}

HostValue UstnScanCriteria() { return UstnNewObject(u"MicroStationDGN.ElementScanCriteria"_qs); }

HostValue UstnScanCriteria(std::initializer_list<int> onlyTypes) {
    const HostValue criteria = UstnScanCriteria();
    criteria("ExcludeAllTypes");
    for (const int type : onlyTypes) criteria("IncludeType", type);
    return criteria;
}

HostValue AcadItem(const HostValue& collection, int position) {
    return collection("Item", position + Bridge().ItemIndexBase);
}

int CadRunLispChecked(const Lisp& outcome, const Lisp& steps) {
    const TempFile answer;
    const Lisp program("{}(if {} (progn (setq nv_f (open {} \"w\")) (princ 1 nv_f) (close nv_f)))\r", steps, outcome,
                       answer.Path());
    return CadRunLisp(program) == 1 && answer.Exists();
}

}  // namespace cad
