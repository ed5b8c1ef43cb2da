#include <QScopeGuard>

#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/HostPoints.h"
#include "COMMON/CAD/bridge/ObjectProperties.h"

namespace cad {
namespace {

constexpr int kByLayerWeight = -1;

// With every active property by layer a new object tells nothing, so one is made while the weight is another.
bool ProbeLacksActiveWeight(const HostValue& document) {
    document("SetVariable", "CELWEIGHT", 0);
    const auto restored = qScopeGuard([&] { Try([&] { document("SetVariable", "CELWEIGHT", kByLayerWeight); }); });
    const HostValue probe = Bridge().CadModelSpace("AddText", ".", CadMakePointVariant({}), 0.1);
    const auto deleted = qScopeGuard([&] { Try([&] { probe("Delete"); }); });
    return probe["LineWeight"].Int() != 0;
}

bool LacksActiveProperties(const HostValue& object) {
    const HostValue document = Bridge().CadDocument;
    if (const QString layer = document["ActiveLayer"]["name"].Text(); layer != u"0")
        return object["Layer"].Text() != layer;
    if (const QString linetype = document["ActiveLinetype"]["name"].Text(); linetype != u"ByLayer")
        return object["LineType"].Text() != linetype;
    const int weight = document("GetVariable", "CELWEIGHT").Int();
    return weight == kByLayerWeight ? ProbeLacksActiveWeight(document) : object["LineWeight"].Int() != weight;
}

}  // namespace

void CadFixNewObjectProps(const HostValue& object) {
    if (!Bridge().IsIcad()) return;
    std::optional<bool>& needed = ChangeBridge().NewObjectsNeedActiveProps;
    if (!needed) needed = TryOr(false, [&] { return LacksActiveProperties(object); });
    if (*needed) CadApplyActivePropsToObject(object);
}

}  // namespace cad
