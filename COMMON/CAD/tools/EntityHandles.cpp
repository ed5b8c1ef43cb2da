#include "COMMON/CAD/tools/EntityHandles.h"

#include <QRandomGenerator>

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

template <class Visit>
void VisitLeader(const Ref<ICadModelEntity>& entity, Visit&& visit) {
    const auto text = As<ICadModelTextEntity>(entity);
    if (const auto leader = text ? text->Get_Leader() : nullptr) visit(*leader);
}

template <class Visit>
void VisitHandles(const ICadModelEntitiesCollection& entities, Visit&& visit) {
    for (const Ref<ICadModelEntity>& entity : entities) {
        visit(*entity);
        VisitLeader(entity, visit);
        if (const auto symbol = As<ICadModelSymbolEntity>(entity); symbol && symbol->HasAttributes()) {
            const auto attributes = symbol->GetAttributes();
            for (const Ref<ICadModelEntity>& attribute : *attributes)
                if (!As<ICadModelTextEntity>(attribute)->Get_TextString().isEmpty()) visit(*attribute);
            for (const Ref<ICadModelEntity>& attribute : *attributes) VisitLeader(attribute, visit);
        }
        if (const auto complex = As<ICadModelComplexEntity>(entity))
            for (int i = 1; i < complex->Get_Members()->Count(); ++i) visit(*complex->Get_Members()->Item(i));
    }
}

}  // namespace

QStringList CollectEntityHandles(const ICadModelEntitiesCollection& entities) {
    QStringList handles;
    VisitHandles(entities, [&](const ICadModelBaseObject& object) { handles.append(object.Get_Handle()); });
    return handles;
}

bool AssignEntityHandles(const ICadModelEntitiesCollection& entities, const QStringList& handles) {
    qsizetype next = 0;
    VisitHandles(entities, [&](ICadModelBaseObject& object) {
        if (next < handles.size()) object.Set_Handle(handles[next]);
        ++next;
    });
    for (const Ref<ICadModelEntity>& entity : entities)
        if (const auto complex = As<ICadModelComplexEntity>(entity); complex && !complex->Get_Members()->IsEmpty())
            complex->Get_Members()->Item(0)->Set_Handle(complex->Get_Handle());
    return next == handles.size();
}

void NoteOwnHandle(ICadModelEntity& entity, const QString& importMark) {
    const QString attributes = entity.Get_XDataString(), handle = entity.Get_Handle();
    if (!attributes.isEmpty() && !handle.isEmpty())
        entity.Set_XDataString(u"%1;%2=%3;%4=%5"_qs.arg(attributes, kImportKey, importMark, kOwnHandleKey, handle));
}

QString LabelAttributes(const ICadModelEntity& object) {
    const QString attributes = object.Get_XDataString(), link = u"LINK="_qs + object.Get_Handle();
    const QString drawn = misc::GetXDataValue(attributes, u"startObiekt");
    return drawn.isEmpty() || attributes.contains(u"lokalnyId=") ? link : u"%1;%2=%3"_qs.arg(link, kDrawnKey, drawn);
}

QString NewImportMark() { return QString::number(QRandomGenerator::global()->generate(), 36); }

}  // namespace cad
