#include "COMMON/CAD/objects/Copies.h"

#include <QHash>
#include <QSet>

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityTests.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

using Entity = Ref<ICadModelEntity>;

constexpr double kSamePlace = 0.01, kFar = 100;
const QString kNobody = u"?"_qs;  // no handle

double DirectionOf(const ICadModelEntity& entity) {
    if (const auto* turned = dynamic_cast<const ICadModelRotatedEntity*>(&entity)) return turned->Get_Rotation();
    const auto* line = dynamic_cast<const ICadModelVertexListEntity*>(&entity);
    return line && line->CoordinatesCount() > 1 ? line->Get_Vertex(0).AzimuthTo(line->Get_Vertex(1)) : 0;
}

// Of the first item with that name, however deep it stands: the identifier comes before all else.
QStringView FirstValue(QStringView attributes, QStringView nameAndSign) {
    const qsizetype begin = attributes.indexOf(nameAndSign);
    if (begin < 0) return {};
    const QStringView rest = attributes.mid(begin + nameAndSign.size());
    return rest.left(std::ranges::find_first_of(rest, u";)"_qs) - rest.begin());
}

// What a copy has in common with its original, but an object not with its older versions. It is asked of every object
// that others name, so it reads as little as it can.
QString LikenessOf(const ICadModelEntity& entity) {
    const QString attributes = entity.Get_XDataString();
    if (const QStringView id = FirstValue(attributes, u"lokalnyId="); !id.isEmpty())
        return u"%1_%2"_qs.arg(id, FirstValue(attributes, u"wersjaId="));
    QString detail;
    if (const auto* text = dynamic_cast<const ICadModelTextEntity*>(&entity)) detail = text->Get_TextString();
    if (const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity)) detail = symbol->Get_Name();
    if (const auto* line = dynamic_cast<const ICadModelVertexListEntity*>(&entity))
        detail = QString::number(line->CoordinatesCount());
    return u"%1|%2|%3"_qs.arg(entity.Get_EntityType()).arg(entity.Get_LayerName(), detail);
}

double DistanceTo(const ICadModelEntity& object, const TCadPoint3D& p) {
    if (IsPointInsideEntity(object, p.X, p.Y)) return 0;
    const TCadPoint3DArray line = TracePoints(object, kSamePlace);
    const TCadPoint3D nearest =
        line.size() > 1 ? NearestPointOnPolyline(line, p).Point : GetEntityReferencePoint(object).value_or(p);
    return nearest.DistanceHorizontal(p);
}

// A host counts its handles up.
bool IsOlder(const QString& handle, const QString& than) {
    return handle.size() != than.size() ? handle.size() < than.size() : handle < than;
}

class Separation {
public:
    explicit Separation(const ICadModelEntitiesCollection& entities) : fEntities(entities), fIndex(entities) {
        FindTwins();
        for (const Entity& entity : entities) {
            const QString attributes = entity->Get_XDataString();
            if (attributes.startsWith(u"LINK=")) AddNaming(FirstValue(attributes, u"LINK=").toString(), entity);
            if (!HasTwin(*entity)) continue;
            for (const QString& handle : ReferencedHandles(attributes)) AddNaming(handle, entity);
            for (const Text& text : TextsOf(*entity)) fTags[text->Get_Handle()] = text->Get_XDataString();
        }
    }

    EntityList Run() {
        for (const Entity& entity : fEntities)
            if (HasTwin(*entity)) NameOwnTexts(entity);
        for (const auto& [handle, naming] : fNaming.asKeyValueRange())
            if (const Entity named = FindEntityByHandle(fEntities, handle, false);
                named && (HasTwin(*named) || named->Get_EntityType() == kText) && GetEntityReferencePoint(*named))
                Share(*named, naming);
        return Rename();
    }

    void GiveLonePartsToCopies() {
        for (const auto& [handle, naming] : fNaming.asKeyValueRange()) {
            const Entity owner = FindEntityByHandle(fEntities, handle, true);
            std::vector<Entity> lone = naming;
            if (owner) std::erase_if(lone, [&](const Entity& part) { return !IsStrange(*part, *owner); });
            if (!lone.empty()) GiveToCopies(handle, lone);
        }
        Rename();
    }

private:
    EntityList Rename() const {
        EntityList changed;
        QSet<const ICadModelEntity*> known;
        for (const auto& [entity, oldHandle, newHandle] : fRenamings) {
            QString attributes = entity->Get_XDataString();
            RemapXDataHandles(attributes, THandleStringList({oldHandle}), {newHandle});
            entity->Set_XDataString(attributes);
            if (!known.contains(entity.get())) changed.push_back(entity);
            known << entity.get();
        }
        return changed;
    }

    using Text = Ref<ICadModelTextEntity>;

    // Most drawings have no copies, and few objects that look like one.
    void FindTwins() {
        QHash<QString, const ICadModelEntity*> first;
        for (const Entity& entity : fEntities) {
            const QString attributes = entity->Get_XDataString();
            if (attributes.isEmpty() || attributes.startsWith(u"LINK=") || entity->Get_EntityType() == kText) continue;
            const ICadModelEntity*& other = first[Likeness(*entity)];
            if (other) fWithTwin << other << entity.get();
            other = entity.get();
        }
    }

    bool HasTwin(const ICadModelEntity& entity) const { return fWithTwin.contains(&entity); }

    void AddNaming(const QString& handle, const Entity& entity) {
        if (auto& naming = fNaming[handle]; naming.empty() || naming.back() != entity) naming.push_back(entity);
    }

    static std::vector<Text> TextsOf(const ICadModelEntity& entity) {
        std::vector<Text> texts;
        const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity);
        if (!symbol || !symbol->HasAttributes()) return texts;
        // It changes only a symbol that has none.
        for (const auto all = const_cast<ICadModelSymbolEntity*>(symbol)->GetAttributes(); const Entity& text : *all)
            texts.push_back(As<ICadModelTextEntity>(text));
        return texts;
    }

    // The texts of a symbol are copied with it, each under its tag.
    void NameOwnTexts(const Entity& symbol) {
        const std::vector<Text> texts = TextsOf(*symbol);
        if (texts.empty()) return;
        for (const QString& handle : ReferencedHandles(symbol->Get_XDataString())) {
            const auto tag = fTags.constFind(handle);
            if (tag == fTags.cend() ||
                std::ranges::find(texts, handle, &ICadModelTextEntity::Get_Handle) != texts.end())
                continue;
            const auto own = std::ranges::find(texts, *tag, &ICadModelTextEntity::Get_XDataString);
            if (own != texts.end()) fRenamings.push_back({symbol, handle, (*own)->Get_Handle()});
        }
    }

    const QString& Likeness(const ICadModelEntity& entity) {
        QString& likeness = fLikenesses[&entity];
        if (likeness.isEmpty()) likeness = LikenessOf(entity);
        return likeness;
    }

    // Those that name the object keep it, but for the ones that were copied together with a copy of it.
    void Share(const ICadModelEntity& named, const std::vector<Entity>& naming) {
        QHash<QString, std::vector<Entity>> own;
        for (const Entity& entity : naming) {
            std::vector<Entity>& alike = own[Likeness(*entity)];
            const Entity copy = alike.empty() ? CopyAround(*entity, named) : CopyFor(*entity, named, alike);
            if (copy)
                fRenamings.push_back({entity, named.Get_Handle(), copy->Get_Handle()});
            else
                alike.push_back(entity);
        }
    }

    // The original was deleted after it had been copied. A copy is known by the holes that lie in it.
    void GiveToCopies(const QString& deleted, const std::vector<Entity>& naming) {
        std::vector<Entity> copies, others;
        for (const Entity& entity : naming) {
            if (!entity->Get_XDataString().startsWith(u"LINK=")) continue;
            const Entity copy = LaterObjectAround(*entity, deleted);
            (copy ? copies : others).push_back(copy ? copy : entity);
            if (copy) fRenamings.push_back({entity, deleted, copy->Get_Handle()});
        }
        const bool isOfAnother = FindEntityByHandle(fEntities, deleted, true) != nullptr;
        for (const Entity& entity : others) {
            const auto p = GetEntityReferencePoint(*entity);
            Entity copy;
            if (p && !copies.empty())
                copy = std::ranges::min(copies, {}, [&](const Entity& e) { return DistanceTo(*e, *p); });
            else if (p && isOfAnother)
                copy = ObjectBefore(*entity, *p, deleted);
            if (copy && IsOlder(copy->Get_Handle(), entity->Get_Handle()))
                fRenamings.push_back({entity, deleted, copy->Get_Handle()});
            else if (isOfAnother)  // it would be taken for that one's
                fRenamings.push_back({entity, deleted, kNobody});
        }
    }

    // Pasted from another drawing, where its object had the handle that `owner` has here.
    bool IsStrange(const ICadModelEntity& part, const ICadModelEntity& owner) const {
        if (part.Get_EntityType() == kText || !part.Get_XDataString().startsWith(u"LINK=")) return false;
        const auto p = GetEntityReferencePoint(part);
        if (!p || IsPointInsideEntity(owner, p->X, p->Y)) return false;
        if (part.Get_LayerName() != owner.Get_LayerName()) return DistanceTo(owner, *p) > kFar;
        const Entity around = LaterObjectAround(part, owner.Get_Handle());
        return (around && IsOlder(around->Get_Handle(), part.Get_Handle())) ||
               (DistanceTo(owner, *p) > kFar && ObjectBefore(part, *p, owner.Get_Handle()));
    }

    // The parts of an object come after it, in every drawing. Null when the last one before this part is `owner`, or
    // lies elsewhere.
    Entity ObjectBefore(const ICadModelEntity& part, const TCadPoint3D& place, const QString& owner) const {
        Entity last;
        for (const Entity& object : fEntities) {
            const QString handle = object->Get_Handle();
            if (object->Get_LayerName() == part.Get_LayerName() && IsOlder(last ? last->Get_Handle() : owner, handle) &&
                IsOlder(handle, part.Get_Handle()) && !object->Get_XDataString().isEmpty() &&
                !object->Get_XDataString().startsWith(u"LINK="))
                last = object;
        }
        return last && DistanceTo(*last, place) <= kFar ? last : nullptr;
    }

    Entity LaterObjectAround(const ICadModelEntity& hole, const QString& handle) const {
        const auto p = IsClosedShape(hole) ? GetEntityReferencePoint(hole) : std::nullopt;
        if (!p) return nullptr;
        return FirstAt(TreeOf(fExtents, ExtentOf), *p, [&](const ICadModelEntity& object) {
            const QString attributes = object.Get_XDataString();
            return !attributes.isEmpty() && !attributes.startsWith(u"LINK=") && IsOlder(handle, object.Get_Handle()) &&
                   object.Get_LayerName() == hole.Get_LayerName() && IsPointInsideEntity(object, p->X, p->Y);
        });
    }

    Entity CopyFor(const ICadModelEntity& entity, const ICadModelEntity& named, const std::vector<Entity>& alike) {
        for (const Entity& original : alike)
            if (const Entity copy = CopyBeside(entity, named, *original)) return copy;
        const auto* label = dynamic_cast<const ICadModelTextEntity*>(&entity);
        const auto place = label ? label->GetDestinationPoint() : GetEntityReferencePoint(entity);
        return place ? CopyNear(*place, named) : nullptr;
    }

    // The copy that lies to `entity` as `named` does to `original`.
    Entity CopyBeside(const ICadModelEntity& entity, const ICadModelEntity& named, const ICadModelEntity& original) {
        const auto from = GetEntityReferencePoint(original), to = GetEntityReferencePoint(entity);
        if (!from || !to) return nullptr;
        TCadPoint3D place = *GetEntityReferencePoint(named);
        place.Subtract(*from).RotateAboutOrigin(DirectionOf(entity) - DirectionOf(original)).Add(*to);
        const QString likeness = Likeness(named);
        return FirstAt(TreeOf(fPlaces, PlaceOf), place, [&](const ICadModelEntity& other) {
            return &other != &named && &other != &entity && Likeness(other) == likeness;
        });
    }

    Entity CopyNear(const TCadPoint3D& p, const ICadModelEntity& named) {
        return CopyThat(named,
                        [&](const ICadModelEntity& copy) { return 2 * DistanceTo(copy, p) < DistanceTo(named, p); });
    }

    // Of a hole whose like the original has lost.
    Entity CopyAround(const ICadModelEntity& hole, const ICadModelEntity& named) {
        const auto p = IsClosedShape(hole) ? GetEntityReferencePoint(hole) : std::nullopt;
        if (!p || IsPointInsideEntity(named, p->X, p->Y)) return nullptr;
        return CopyThat(named, [&](const ICadModelEntity& copy) { return IsPointInsideEntity(copy, p->X, p->Y); });
    }

    // Only an identifier tells for sure that one is a copy.
    Entity CopyThat(const ICadModelEntity& named, const std::function<bool(const ICadModelEntity&)>& fits) {
        const QString id = misc::GetXDataValueAnyPrefix(named.Get_XDataString(), u"lokalnyId"_qs);
        if (id.isEmpty()) return nullptr;
        for (const Entity& copy : fIndex.FindByLocalId(id))
            if (copy.get() != &named && Likeness(*copy) == Likeness(named) && fits(*copy)) return copy;
        return nullptr;
    }

    static Box PlaceOf(const ICadModelEntity& entity) {
        const TCadPoint3D p = GetEntityReferencePoint(entity).value_or(TCadPoint3D());
        return Box::Around(p, p);
    }

    static Box ExtentOf(const ICadModelEntity& entity) {
        const Box3D box = entity.GetBoundingBox().value_or(Box3D());
        return Box::Around(box.Min, box.Max);
    }

    const BoxTree& TreeOf(std::optional<BoxTree>& tree, Box (*boxOf)(const ICadModelEntity&)) const {
        if (tree) return *tree;
        std::vector<Box> boxes;
        for (const Entity& entity : fEntities) boxes.push_back(boxOf(*entity));
        return tree.emplace(std::move(boxes));
    }

    Entity FirstAt(const BoxTree& tree, const TCadPoint3D& place,
                   const std::function<bool(const ICadModelEntity&)>& fits) const {
        Entity found;
        tree.AnyOf(Box::Around(place, place, kSamePlace), [&](int i) {
            const Entity entity = fEntities.Item(i);
            if (fits(*entity)) found = entity;
            return found != nullptr;
        });
        return found;
    }

    struct Renaming {
        Entity Naming;
        QString OldHandle, NewHandle;
    };

    const ICadModelEntitiesCollection& fEntities;
    const EntityIndex fIndex;
    QHash<QString, std::vector<Entity>> fNaming;  // by the handle that they name
    QHash<QString, QString> fTags;                // of the texts of symbols, by their handle
    QHash<const ICadModelEntity*, QString> fLikenesses;
    QSet<const ICadModelEntity*> fWithTwin;
    std::vector<Renaming> fRenamings;
    mutable std::optional<BoxTree> fPlaces, fExtents;
};

}  // namespace

EntityList SeparateCopies(const ICadModelEntitiesCollection& entities) { return Separation(entities).Run(); }

void GiveLonePartsToCopies(const ICadModelEntitiesCollection& entities) {
    Separation(entities).GiveLonePartsToCopies();
}

}  // namespace cad
