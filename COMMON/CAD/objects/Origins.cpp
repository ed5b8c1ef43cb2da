#include "COMMON/CAD/objects/Origins.h"

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad::objects {

QStringView FirstValue(QStringView attributes, QStringView nameAndSign) {
    const qsizetype begin = attributes.indexOf(nameAndSign);
    if (begin < 0) return {};
    const QStringView rest = attributes.mid(begin + nameAndSign.size());
    return rest.left(std::ranges::find_first_of(rest, u";)"_qs) - rest.begin());
}

Origin OriginOf(const ICadModelEntity& entity) {
    const QString attributes = entity.Get_XDataString();
    const qsizetype begin = attributes.lastIndexOf(u';' + kImportKey.toString() + u'=');
    if (begin < 0) return {};
    const QStringView noted = QStringView(attributes).mid(begin);
    return {FirstValue(noted, u"GIm=").toString().remove(kCopyMark), FirstValue(noted, u"GHn=").toString()};
}

bool IsMarkedAsCopy(const ICadModelEntity& entity) {
    return misc::GetXDataValue(entity.Get_XDataString(), kImportKey).endsWith(kCopyMark);
}

QString NotedHandleOf(const ICadModelEntity& entity) {
    return misc::GetXDataValue(entity.Get_XDataString(), kOwnHandleKey);
}

bool IsCopiedLabel(const ICadModelEntity& entity) {
    const QString noted = entity.Get_EntityType() == kText ? NotedHandleOf(entity) : QString();
    return !noted.isEmpty() && noted != entity.Get_Handle();
}

QStringList OthersNamedBy(const ICadModelEntity& entity) {
    QStringList handles = ReferencedHandles(entity.Get_XDataString());
    handles.removeAll(NotedHandleOf(entity));
    return handles;
}

bool IsOlder(const QString& handle, const QString& than) {
    return handle.size() != than.size() ? handle.size() < than.size() : handle < than;
}

double DistanceTo(const ICadModelEntity& object, const TCadPoint3D& p) {
    if (IsPointInsideEntity(object, p.X, p.Y)) return 0;
    const TCadPoint3DArray line = TracePoints(object, kSamePlace);
    const TCadPoint3D nearest =
        line.size() > 1 ? NearestPointOnPolyline(line, p).Point : GetEntityReferencePoint(object).value_or(p);
    return nearest.DistanceHorizontal(p);
}

std::vector<Text> TextsOf(const ICadModelEntity& entity) {
    std::vector<Text> texts;
    const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity);
    if (!symbol || !symbol->HasAttributes()) return texts;
    // It changes only a symbol that has none.
    for (const auto all = const_cast<ICadModelSymbolEntity*>(symbol)->GetAttributes(); const Entity& text : *all)
        texts.push_back(As<ICadModelTextEntity>(text));
    return texts;
}

}  // namespace cad::objects
