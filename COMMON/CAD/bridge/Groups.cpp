#include "COMMON/CAD/bridge/Groups.h"

#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/DrawingHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"

namespace cad {
using namespace drawing;
namespace {

bool HasGroups() { return Bridge().HasUstnObjects() || Bridge().HasAcadObjects(); }

bool Collect(const HostValue& element, const TCadRect3D& box) {
    TCadBridgeState& bridge = ChangeBridge();
    if (!bridge.GroupActive || !element.IsObject()) return false;
    if (bridge.GroupObjects.empty()) bridge.GroupExtent = {box.TopLeft, box.TopLeft};
    auto& [low, high] = *bridge.GroupExtent;
    for (const TCadPoint3D& corner : {box.TopLeft, box.BottomRight}) {
        low = {std::min(low.X, corner.X), std::min(low.Y, corner.Y), std::min(low.Z, corner.Z)};
        high = {std::max(high.X, corner.X), std::max(high.Y, corner.Y), std::max(high.Z, corner.Z)};
    }
    bridge.GroupObjects.push_back(element);
    return true;
}

void PutBack(const HostArray& elements) {
    for (const HostValue& element : elements) Try([&] { UstnAddAndRedraw(element); });
}

void UstnCollectNew(const TCadRect3D& box) {
    // All are fetched first: taking one out may move the others in the cache.
    HostArray elements;
    for (int i = Bridge().GroupStartCount, count = CadGetElementCount(); i < count; ++i)
        if (const HostValue element = CadGetElementByIndex(i); element.IsObject()) elements.push_back(element);
    for (const HostValue& element : elements)
        if (Try([&] { UstnActiveModel()("RemoveElement", element); }) && Collect(element, box))
            ChangeBridge().GroupHeldBack.push_back(element);
}

void AcadCollectNew(const TCadRect3D& box) {
    for (int i = Bridge().GroupStartCount, count = CadGetElementCount(); i < count; ++i)
        Collect(CadGetElementByIndex(i), box);
}

// A line that joined by itself may have been collected again as a new object.
HostArray EachOnce(const HostArray& objects, QStringList& handles) {
    HostArray once;
    QSet<QString> seen;
    for (const HostValue& object : objects) {
        const QString handle = CadGetElementHandle(object);
        if (handle.isEmpty() || seen.contains(handle)) continue;
        seen << handle;
        handles << handle;
        once.push_back(object);
    }
    return once;
}

bool AcadAddGroup(const HostArray& objects, const QString& name) {
    const TCadBridgeState& bridge = Bridge();
    if (bridge.Resources.GroupAsBlock || bridge.HasPointObjects() || bridge.CadVersion == kZwcad2017) return false;
    HostValue group;
    if (!Try([&] { group = bridge.CadDocument["Groups"]("Add", name); })) return false;
    if (Try([&] { group("AppendItems", objects); })) return true;
    Try([&] { group("Delete"); });
    return false;
}

// The vertices of an old polyline and the attributes of a symbol follow it as entities of their own.
Lisp BlockProgram(const QString& description) {
    const QString stem = AcadLayerName(description).left(200);  // blocks forbid the same characters
    QString name;
    do name = stem + u'_' + QString::number(QRandomGenerator::global()->bounded(10'000'000));
    while (!AcadEntry("Blocks", name).IsEmpty());
    return Lisp(
        "(setq pt (list 0.0 0.0 0.0))\r(setq i -1)\r(setq bNme {})\r"
        "(entmake (list (cons 0 \"BLOCK\") (cons 10 pt) (cons 2 bNme) (cons 70 0)))\r"
        "(while (setq ent (ssname ss (setq i (1+ i))) part ent)\r(entmake (entget ent '(\"*\")))\r"
        "(if (= 1 (cdr (assoc 66 (entget ent))))\r"
        "(while (and (entmake (entget (setq part (entnext part)) '(\"*\"))) (/= (cdr (assoc 0 (entget part))) "
        "\"SEQEND\"))))\r"
        "(entdel ent))\r"
        "(entmake (list (cons 0 \"ENDBLK\") (cons 8 \"0\")))\r"
        "(entmake (list (cons 0 \"INSERT\") (cons 2 bNme) (cons 10 pt)))\r",
        name);
}

int AcadJoin(const HostArray& collected, const QString& name, const QString& description) {
    QStringList handles;
    const HostArray objects = EachOnce(collected, handles);
    if (objects.empty()) return 0;
    if (AcadAddGroup(objects, name)) return 1;
    Lisp program("(setq ss (ssadd))\r");
    for (const QString& handle : handles) program.Add("(ssadd (handent {}) ss)\r", handle);
    if (Bridge().Resources.GroupAsBlock)
        program.Add("{}", BlockProgram(description));
    else
        program.Add("(sssetfirst nil nil)(command \"_-group\" \"_C\" {} {} ss \"\")\r", name, description);
    return CadRunLisp(program.Add("(setq ss nil)"));
}

int UstnJoin(const HostArray& collected, const HostArray& heldBack, bool copy) {
    const auto [low, high] = *Bridge().GroupExtent;
    const TCadPoint3D origin = TCadPoint3D(low).Add(high).ScaleBy(0.5);
    const bool joined = Try([&] {
        HostArray members = collected;
        if (copy)
            for (HostValue& member : members) member = member("Clone");
        UstnAddAndRedraw(Bridge().CadApplication("CreateCellElement1", "", members, CadMakePointVariant(origin),
                                                 /*point cell*/ false));
    });
    if (!joined)
        PutBack(heldBack);
    else if (copy)
        for (auto element = collected.rbegin(); element != collected.rend(); ++element)
            Try([&] { UstnActiveModel()("RemoveElement", *element); });
    return joined;
}

}  // namespace

void drawing::UstnAddOrCollect(const HostValue& element, const std::function<TCadRect3D()>& box) {
    if (Bridge().GroupActive && Collect(element, box()))
        ChangeBridge().GroupHeldBack.push_back(element);
    else
        UstnActiveModel()("AddElement", element);
}

void drawing::AcadCollect(const HostValue& object, const std::function<TCadRect3D()>& box) {
    if (Bridge().GroupActive) Collect(object, box());
}

int CadBeginObjectGroup() {
    if (!HasGroups()) return 1;
    const Connection connection;
    TCadBridgeState& bridge = ChangeBridge();
    PutBack(std::exchange(bridge.GroupHeldBack, {}));
    bridge.GroupObjects.clear();
    bridge.GroupStartCount = CadGetElementCount();
    bridge.GroupActive = true;
    return 1;
}

bool CadAddObjectToGroup(const HostValue& Obj, double X1, double Y1, double Z1, double X2, double Y2, double Z2) {
    return Collect(Obj, {HostPoint(X1, Y1, Z1), HostPoint(X2, Y2, Z2)});
}

void CadCollectNewObjectsIntoGroup(double X1, double Y1, double Z1, double X2, double Y2, double Z2) {
    // Without the count at the begin, the whole drawing would pass for new.
    if (!Bridge().GroupActive || Bridge().GroupStartCount < 0 || !HasGroups()) return;
    const Connection connection;
    const TCadRect3D box{HostPoint(X1, Y1, Z1), HostPoint(X2, Y2, Z2)};
    Bridge().IsUstn() ? UstnCollectNew(box) : AcadCollectNew(box);
}

int CadEndObjectGroup(const QString& Name, const QString& Description, bool CopyElements) {
    TCadBridgeState& bridge = ChangeBridge();
    if (!std::exchange(bridge.GroupActive, false)) return 0;
    const HostArray collected = std::exchange(bridge.GroupObjects, {});
    const HostArray heldBack = std::exchange(bridge.GroupHeldBack, {});
    if (collected.empty() || !HasGroups()) return 1;
    return Take({.ustn = [&] { return UstnJoin(collected, heldBack, CopyElements); },
                 .acad = [&] { return AcadJoin(collected, Name.isEmpty() ? u"*"_qs : Name, Description); }});
}

}  // namespace cad
