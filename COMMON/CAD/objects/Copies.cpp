#include "COMMON/CAD/objects/Copies.h"

#include <QHash>
#include <QSet>

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/objects/Origins.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

using namespace objects;

constexpr double kLeaderReach = 10;  // in heights of the text
const QString kNobody = u"?"_qs;     // no handle

double DirectionOf(const ICadModelEntity& entity) {
    if (const auto* turned = dynamic_cast<const ICadModelRotatedEntity*>(&entity)) return turned->Get_Rotation();
    const auto* line = dynamic_cast<const ICadModelVertexListEntity*>(&entity);
    return line && line->CoordinatesCount() > 1 ? line->Get_Vertex(0).AzimuthTo(line->Get_Vertex(1)) : 0;
}

// From then on it is known by its own handle, as its original by that one's.
void MarkAsCopy(ICadModelEntity& copy) {
    QString attributes = copy.Get_XDataString();
    misc::SetXDataValue(attributes, kImportKey.toString(), OriginOf(copy).Import + kCopyMark);
    misc::SetXDataValue(attributes, kOwnHandleKey.toString(), copy.Get_Handle());
    copy.Set_XDataString(attributes);
}

// When a map was pasted, its labels have their handles again, but name the first of several copies.
bool IsLabelDrawnHere(const ICadModelEntity& entity) {
    return entity.Get_EntityType() == kText && NotedHandleOf(entity) == entity.Get_Handle() &&
           OriginOf(entity).Import.isEmpty();
}

// What a copy has in common with its original, but an object not with its older versions. It is asked of every object
// that others name, so it reads as little as it can.
QString LikenessOf(const ICadModelEntity& entity) {
    const QString attributes = entity.Get_XDataString();
    if (const QStringView id = FirstValue(attributes, u"lokalnyId="); !id.isEmpty())
        return u"%1_%2"_qs.arg(id, FirstValue(attributes, u"wersjaId="));
    const QStringView drawn = FirstValue(attributes, u"startObiekt=");
    QString detail;  // a text may have been corrected since
    if (const auto* text = dynamic_cast<const ICadModelTextEntity*>(&entity))
        detail = QString::number(text->Get_Alignment());
    if (const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity)) detail = symbol->Get_Name();
    if (const auto* line = dynamic_cast<const ICadModelVertexListEntity*>(&entity); line && drawn.isEmpty())
        detail = QString::number(line->CoordinatesCount());
    return u"%1|%2|%3|%4"_qs.arg(entity.Get_EntityType()).arg(entity.Get_LayerName(), detail, drawn);
}

class Separation {
public:
    explicit Separation(const ICadModelEntitiesCollection& entities) : fEntities(entities), fIndex(entities) {
        FindTwins();
        for (const Entity& entity : entities) {
            const QString attributes = entity->Get_XDataString();
            if (attributes.startsWith(u"LINK=")) {
                const QString named = FirstValue(attributes, u"LINK=").toString();
                const Entity own = PastedWith(*entity, named);
                if (own) fRenamings.push_back({entity, named, own->Get_Handle()});
                if (!own || HasTwin(*own) || HasItsOriginalHere(*entity))
                    AddNaming(own ? own->Get_Handle() : named, entity);
            }
            if (!HasTwin(*entity)) continue;
            for (const QString& handle : OthersNamedBy(*entity)) AddNaming(handle, entity);
            for (const Text& text : TextsOf(*entity)) fTexts[text->Get_Handle()] = {text->Get_XDataString(), entity};
        }
    }

    EntityList Run() {
        for (const Entity& entity : fEntities)
            if (HasTwin(*entity)) NameOwnTexts(entity);
        for (const bool isText : {false, true})  // which copies know by their labels
            for (const auto& [handle, naming] : fNaming.asKeyValueRange())
                if (const Entity named =
                        fTexts.contains(handle) ? fTexts[handle].Symbol : FindEntityByHandle(fEntities, handle, false);
                    named && (named->Get_EntityType() == kText) == isText && GetEntityReferencePoint(*named))
                    isText || HasTwin(*named) ? Share(*named, handle, naming) : GiveAwayLabels(*named, handle, naming);
        return Rename();
    }

    void GiveLonePartsToCopies() {
        for (const auto& [handle, naming] : fNaming.asKeyValueRange()) {
            const Entity owner = FindEntityByHandle(fEntities, handle, true);
            std::vector<Entity> lone = naming;
            if (owner)
                std::erase_if(lone, [&](const Entity& part) {
                    return LeaveWhereItLies(part, *owner) || !IsStrange(*part, *owner);
                });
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
            const Entity named = FindEntityByHandle(fEntities, newHandle, true);
            if (named && misc::FindXDataValue(attributes, kDrawnKey))
                misc::SetXDataValue(attributes, kDrawnKey.toString(),
                                    misc::GetXDataValue(named->Get_XDataString(), u"startObiekt"));
            entity->Set_XDataString(attributes);
            if (!known.contains(entity.get())) changed.push_back(entity);
            known << entity.get();
        }
        return changed;
    }

    // Most drawings have no copies, and few objects that look like one.
    void FindTwins() {
        for (const Entity& entity : fEntities) {
            const QString attributes = entity->Get_XDataString();
            if (entity->Get_EntityType() == kText) ++fLabelsWith[attributes];
            if (attributes.isEmpty() || attributes.startsWith(u"LINK=") || entity->Get_EntityType() == kText) continue;
            std::vector<Entity>& alike = fAlike[Likeness(*entity)];
            alike.push_back(entity);
            if (alike.size() > 1) fWithTwin << alike.front().get() << entity.get();
        }
    }

    bool HasTwin(const ICadModelEntity& entity) const { return fWithTwin.contains(&entity); }

    void AddNaming(const QString& handle, const Entity& entity) {
        if (auto& naming = fNaming[handle]; naming.empty() || naming.back() != entity) naming.push_back(entity);
    }

    // Or another copy. It was perhaps copied without its object, for another one.
    bool HasItsOriginalHere(const ICadModelEntity& label) const {
        return IsCopiedLabel(label) && fLabelsWith.value(label.Get_XDataString()) > 1;
    }

    // Of a copied label that names a stranger, or nobody: the object for which it was drawn, or a copy.
    Entity PastedWith(const ICadModelEntity& label, const QString& named) {
        const QString drawn =
            IsCopiedLabel(label) ? misc::GetXDataValue(label.Get_XDataString(), kDrawnKey) : QString();
        const Entity here = drawn.isEmpty() ? nullptr : FindEntityByHandle(fEntities, named, true);
        if (drawn.isEmpty() || (here && here->Get_XDataString().contains(u"startObiekt="_qs + drawn))) return nullptr;
        if (fDrawn.isEmpty()) {
            fDrawn.insert(QString(), nullptr);  // it is known from now on that there are none
            for (const std::vector<Entity>& alike : std::as_const(fAlike))
                if (const Entity& first = alike.front(); !HasLocalId(*first))
                    fDrawn.insert(misc::GetXDataValue(first->Get_XDataString(), u"startObiekt"), first);
        }
        for (const Entity& own : fDrawn.values(drawn))
            if (label.Get_LayerName().startsWith(own->Get_LayerName())) return own;
        return nullptr;
    }

    // The texts of a symbol are copied with it, each under its tag.
    void NameOwnTexts(const Entity& symbol) {
        const std::vector<Text> texts = TextsOf(*symbol);
        if (texts.empty()) return;
        for (const QString& handle : OthersNamedBy(*symbol)) {
            if (!fTexts.contains(handle) ||
                std::ranges::find(texts, handle, &ICadModelTextEntity::Get_Handle) != texts.end())
                continue;
            if (const QString own = HandleInCopy(*symbol, handle); !own.isEmpty())
                fRenamings.push_back({symbol, handle, own});
        }
    }

    // Of what has `handle` in the original: the object itself, or a text of the symbol.
    QString HandleInCopy(const ICadModelEntity& copy, const QString& handle) const {
        const auto original = fTexts.constFind(handle);
        if (original == fTexts.cend()) return copy.Get_Handle();
        const std::vector<Text> texts = TextsOf(copy);
        const auto own = std::ranges::find(texts, original->Tag, &ICadModelTextEntity::Get_XDataString);
        return own == texts.end() ? QString() : (*own)->Get_Handle();
    }

    const QString& Likeness(const ICadModelEntity& entity) {
        QString& likeness = fLikenesses[&entity];
        if (likeness.isEmpty()) likeness = LikenessOf(entity);
        return likeness;
    }

    // Those that name the object keep it, but for the ones that were copied together with a copy of it.
    void Share(const ICadModelEntity& named, const QString& handle, const std::vector<Entity>& naming) {
        QHash<QString, std::vector<Entity>> own;
        for (const Entity& entity : naming) {
            if (fTexts.contains(handle) && entity->Get_EntityType() == kSymbol) continue;  // see NameOwnTexts()
            const bool isLabel = entity->Get_EntityType() == kText;  // of a copy, whose values it may show since
            std::vector<Entity>& alike = own[isLabel ? entity->Get_LayerName() : Likeness(*entity)];
            const bool isFirst = alike.empty() && !IsCopiedLabel(*entity);
            Entity copy;
            if (!IsLabelDrawnHere(*entity))
                copy = isFirst ? CopyAround(*entity, named) : CopyFor(*entity, named, alike);
            if (!copy) copy = UnlabelledAround(*entity, named, !alike.empty());
            if (!copy) copy = CopiedWith(*entity, named, naming);
            const QString inCopy = copy ? HandleInCopy(*copy, handle) : QString();
            if (inCopy.isEmpty() || inCopy == handle) {
                alike.push_back(entity);
                continue;
            }
            fRenamings.push_back({entity, handle, inCopy});
            if (isLabel) fLabels[inCopy].push_back(entity);
        }
    }

    void GiveAwayLabels(const ICadModelEntity& named, const QString& handle, const std::vector<Entity>& naming) {
        QSet<QString> labelled;  // layers
        for (const Entity& entity : naming)
            if (const Entity object = UnlabelledAround(*entity, named, labelled.contains(entity->Get_LayerName())))
                fRenamings.push_back({entity, handle, object->Get_Handle()});
            else
                labelled << entity->Get_LayerName();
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

    // A part that was copied without its object belongs to what it lies in.
    bool LeaveWhereItLies(const Entity& part, const ICadModelEntity& owner) {
        const Origin origin = OriginOf(*part);
        const Entity original = FindEntityByHandle(fEntities, origin.Handle, true);
        if (!original || original == part || OriginOf(*original) != origin || !IsPartOf(owner, *original) ||
            !IsPartOf(owner, *part))
            return false;
        const auto p = GetEntityReferencePoint(*part);
        if (p && IsPointInsideEntity(owner, p->X, p->Y)) return true;
        const Entity around = LaterObjectAround(*part, {});
        fRenamings.push_back({part, owner.Get_Handle(), around ? around->Get_Handle() : kNobody});
        return true;
    }

    static bool IsPartOf(const ICadModelEntity& owner, const ICadModelEntity& entity) {
        return owner.Get_EntityType() != kText && entity.Get_EntityType() != kText &&
               misc::GetXDataValue(entity.Get_XDataString(), u"LINK") == owner.Get_Handle();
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
        const std::vector<Entity>& objects = ObjectsOn(part.Get_LayerName());
        const auto next = std::ranges::lower_bound(objects, part.Get_Handle(), IsOlder, &ICadModelEntity::Get_Handle);
        if (next == objects.begin()) return nullptr;
        const Entity& last = *std::prev(next);
        return IsOlder(owner, last->Get_Handle()) && DistanceTo(*last, place) <= kFar ? last : nullptr;
    }

    // Without parts and labels, the oldest first.
    const std::vector<Entity>& ObjectsOn(const QString& layer) const {
        if (fByLayer.isEmpty()) {
            for (const Entity& entity : fEntities)
                if (const QString attributes = entity->Get_XDataString();
                    !attributes.isEmpty() && !attributes.startsWith(u"LINK="))
                    fByLayer[entity->Get_LayerName()].push_back(entity);
            for (std::vector<Entity>& objects : fByLayer)
                std::ranges::sort(objects, IsOlder, &ICadModelEntity::Get_Handle);
        }
        return fByLayer[layer];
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
        if (named.Get_EntityType() == kText) {  // it may have been moved since
            const std::vector<Entity> labels = fLabels.value(entity.Get_Handle());
            return labels.size() == 1 ? labels.front() : nullptr;
        }
        const auto* label = dynamic_cast<const ICadModelTextEntity*>(&entity);
        if (!label && !HasLocalId(named)) return nullptr;  // it may touch another that is as old
        const auto place = label ? DestinationOf(*label) : GetEntityReferencePoint(entity);
        const bool isCopied = IsCopiedLabel(entity);
        Entity copy = !place                             ? nullptr
                      : isCopied && IsClosedShape(named) ? CopyAt(*place, named)
                                                         : CopyNear(*place, named, isCopied);
        const bool isPart = !label && entity.Get_XDataString().startsWith(u"LINK=");  // these come after their object
        return copy && isPart && IsOlder(entity.Get_Handle(), copy->Get_Handle()) ? nullptr : copy;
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

    Entity CopyAt(const TCadPoint3D& p, const ICadModelEntity& named) {
        if (AlikeOf(named).empty()) return nullptr;
        return FirstAt(TreeOf(fExtents, ExtentOf), p, [&](const ICadModelEntity& other) {
            return IsOtherOf(named, other) && IsPointInsideEntity(other, p.X, p.Y);
        });
    }

    // What is no copy may have been moved, so it stays with the object unless that is much farther. It goes to none
    // that has labels of its own and may only have got its attributes in the same command.
    Entity CopyNear(const TCadPoint3D& p, const ICadModelEntity& named, bool isCopied) {
        if (AlikeOf(named).empty()) return nullptr;
        Entity nearest;
        double reach = DistanceTo(named, p) * (isCopied ? 1 : 0.5);
        const bool isSure = isCopied || HasLocalId(named);
        TreeOf(fExtents, ExtentOf).AnyOf(Box::Around(p, p, reach), [&](int i) {
            const Entity copy = fEntities.Item(i);
            if (!IsOtherOf(named, *copy) || (!isSure && fNaming.contains(copy->Get_Handle()))) return false;
            const double distance = DistanceTo(*copy, p);
            if (distance < reach) nearest = copy;
            reach = std::min(reach, distance);
            return false;
        });
        return nearest;
    }

    bool IsOtherOf(const ICadModelEntity& named, const ICadModelEntity& other) {
        return &other != &named && HasTwin(other) && Likeness(other) == Likeness(named);
    }

    // A host copies one element after another: a label soon after its object, or soon before it. Nobody names that
    // copy.
    Entity CopiedWith(const ICadModelEntity& label, const ICadModelEntity& named, const std::vector<Entity>& naming) {
        if (!IsCopiedLabel(label) || LiesAt(dynamic_cast<const ICadModelTextEntity&>(label), named)) return nullptr;
        const std::vector<Entity>& copies = AlikeOf(named);
        const bool isPasted = misc::GetXDataValue(label.Get_XDataString(), u"LINK") != named.Get_Handle();
        const auto isUnnamed = [&](const Entity& copy) {
            return copy.get() == &named ? isPasted : !fNaming.contains(copy->Get_Handle());
        };
        const auto isCopyOfLabel = [&](const Entity& other) {
            return IsCopiedLabel(*other) && NotedHandleOf(*other) == NotedHandleOf(label);
        };
        const auto first = std::ranges::find_if(copies, isUnnamed);
        if (first == copies.end()) return nullptr;
        const auto next = std::ranges::lower_bound(copies, label.Get_Handle(), IsOlder, &ICadModelEntity::Get_Handle);
        const Entity firstLabel = *std::ranges::find_if(naming, isCopyOfLabel);
        if (IsOlder(firstLabel->Get_Handle(), (*first)->Get_Handle())) {
            const auto after = std::find_if(next, copies.end(), isUnnamed);
            return after == copies.end() ? nullptr : *after;
        }
        const auto before = std::find_if(std::reverse_iterator(next), copies.rend(), isUnnamed);
        return before == copies.rend() ? nullptr : *before;
    }

    bool LiesAt(const ICadModelTextEntity& label, const ICadModelEntity& object) const {
        const double beside = IsClosedShape(object) ? 0 : kBeside;
        return DistanceTo(object, label.Get_InsertionPoint()) <= beside ||
               DistanceTo(object, DestinationOf(label)) <= beside;
    }

    // Of a label that was copied without its object, or was pasted from another drawing and names what has the handle
    // here. An older one is known by naming what can't have it, or lies far away.
    Entity UnlabelledAround(const ICadModelEntity& entity, const ICadModelEntity& named, bool isNamedLabelled) {
        const auto* label = dynamic_cast<const ICadModelTextEntity*>(&entity);
        if (!label) return nullptr;
        const bool mayBeCopied = NotedHandleOf(entity).isEmpty()
                                     ? isNamedLabelled || !label->Get_LayerName().startsWith(named.Get_LayerName()) ||
                                           DistanceTo(named, label->Get_InsertionPoint()) > kFar
                                     : IsCopiedLabel(entity);
        if (!mayBeCopied || LiesAt(*label, named)) return nullptr;
        const TCadPoint3D p = DestinationOf(*label);
        Entity nearest;
        double reach = 2 * label->Get_Height();  // a label stands in an area, and on or beside a line
        TreeOf(fExtents, ExtentOf).AnyOf(Box::Around(p, p, reach), [&](int i) {
            const Entity object = fEntities.Item(i);
            const double distance = MayOwn(*object, *label) ? DistanceTo(*object, p) : reach;
            if (distance >= reach || (distance > 0 && IsClosedShape(*object))) return false;
            if (IsLabelled(*object, label->Get_LayerName())) return false;
            nearest = object;
            reach = distance;
            return false;
        });
        return nearest;
    }

    bool MayOwn(const ICadModelEntity& object, const ICadModelTextEntity& label) const {
        const QString attributes = object.Get_XDataString(), layer = label.Get_LayerName();
        return !attributes.isEmpty() && !attributes.startsWith(u"LINK=") && layer.startsWith(object.Get_LayerName());
    }

    bool IsLabelled(const ICadModelEntity& object, const QString& layer) {
        std::optional<bool>& isLabelled = fAreLabelled[{&object, layer}];  // thousands may lie in a large one
        if (!isLabelled)
            isLabelled = std::ranges::any_of(fIndex.FindEntityLabels(object, layer), [&](const Text& text) {
                const QString link = misc::GetXDataValue(text->Get_XDataString(), u"LINK");
                return link.isEmpty() ||
                       (link == object.Get_Handle() && (!IsCopiedLabel(*text) || LiesAt(*text, object)));
            });
        return *isLabelled;
    }

    // Leaders are still lines of the drawing.
    TCadPoint3D DestinationOf(const ICadModelTextEntity& label) const {
        const TCadPoint3D p = label.GetDestinationPoint();
        const auto near = std::make_shared<CmEntities>();
        TreeOf(fExtents, ExtentOf).AnyOf(Box::Around(p, p, kLeaderReach * label.Get_Height()), [&](int i) {
            const Entity entity = fEntities.Item(i);
            const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(entity.get());
            if (!line || line->CoordinatesCount() > 3) return false;
            near->AddObject(line->Copy());  // it is turned round
            near->Item(near->Count() - 1)->Set_Handle(line->Get_Handle());
            return false;
        });
        const auto leader = FindTextLinkTarget(label, *near);
        return leader && leader->CoordinatesCount() > 2 ? leader->Coordinates().LastPoint() : p;
    }

    // Of a hole whose like the original has lost.
    Entity CopyAround(const ICadModelEntity& hole, const ICadModelEntity& named) {
        const auto p = IsClosedShape(hole) ? GetEntityReferencePoint(hole) : std::nullopt;
        if (!p || !HasLocalId(named) || IsPointInsideEntity(named, p->X, p->Y)) return nullptr;
        const std::vector<Entity>& copies = AlikeOf(named);
        const auto around = std::ranges::find_if(copies, [&](const Entity& copy) {
            return IsOlder(copy->Get_Handle(), hole.Get_Handle()) && IsPointInsideEntity(*copy, p->X, p->Y);
        });
        return around == copies.end() ? nullptr : *around;
    }

    static bool HasLocalId(const ICadModelEntity& entity) { return entity.Get_XDataString().contains(u"lokalnyId="); }

    // The object and its copies, which only an identifier tells for sure. Others may be as old to the second.
    const std::vector<Entity>& AlikeOf(const ICadModelEntity& named) {
        static const std::vector<Entity> nobody;
        const bool isSure = HasLocalId(named) || named.Get_XDataString().contains(u"startObiekt=");
        return isSure && HasTwin(named) ? fAlike[Likeness(named)] : nobody;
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

    struct TextOfSymbol {
        QString Tag;
        Entity Symbol;
    };

    const ICadModelEntitiesCollection& fEntities;
    const EntityIndex fIndex;
    QHash<QString, std::vector<Entity>> fNaming;  // by the handle that they name
    QHash<QString, std::vector<Entity>> fLabels;  // by the copy that they are found to name
    QHash<QString, TextOfSymbol> fTexts;          // by their handle
    QHash<const ICadModelEntity*, QString> fLikenesses;
    QHash<QString, std::vector<Entity>> fAlike;  // but for labels and parts
    QMultiHash<QString, Entity> fDrawn;          // by the second in which it was
    QHash<QString, int> fLabelsWith;             // by their attributes
    QSet<const ICadModelEntity*> fWithTwin;
    QHash<std::pair<const ICadModelEntity*, QString>, std::optional<bool>> fAreLabelled;  // by the labels' layer
    std::vector<Renaming> fRenamings;
    mutable std::optional<BoxTree> fPlaces, fExtents;
    mutable QHash<QString, std::vector<Entity>> fByLayer;
};

}  // namespace

EntityList SeparateCopies(const ICadModelEntitiesCollection& entities) { return Separation(entities).Run(); }

EntityList SettleCopies(const ICadModelEntitiesCollection& drawing) {
    EntityList changed = SeparateCopies(drawing);
    QSet<QString> named;
    for (const Entity& entity : changed)
        for (const QString& handle : OthersNamedBy(*entity)) named << handle;
    for (const Entity& entity : drawing)
        if (named.contains(entity->Get_Handle()) && IsCopy(*entity) && !IsMarkedAsCopy(*entity)) {
            MarkAsCopy(*entity);
            changed.push_back(entity);
        }
    for (const Entity& label : changed) {
        if (!IsCopiedLabel(*label)) continue;
        QString attributes = label->Get_XDataString();
        misc::SetXDataValue(attributes, kOwnHandleKey.toString(), label->Get_Handle());
        label->Set_XDataString(attributes);
    }
    return changed;
}

void GiveLonePartsToCopies(const ICadModelEntitiesCollection& entities) {
    Separation(entities).GiveLonePartsToCopies();
}

bool IsCopy(const ICadModelEntity& entity) {
    const QString noted = OriginOf(entity).Handle;
    return !noted.isEmpty() && (noted != entity.Get_Handle() || IsMarkedAsCopy(entity));
}

EntityList MarkCopiesOf(const EntityList& originals, const QStringList& replacements,
                        const ICadModelEntitiesCollection& drawing) {
    QSet<QString> replaced;
    QHash<QString, QString> handles;  // by what the register knows them by
    for (const Entity& original : originals) {
        replaced << original->Get_Handle();
        if (original->Get_XDataString().contains(u"lokalnyId="_qs) && !IsCopy(*original))
            handles.insert(LikenessOf(*original), original->Get_Handle());
    }
    EntityList copies;
    if (replacements.isEmpty()) return copies;
    for (const Entity& entity : drawing) {
        const Origin origin = OriginOf(*entity);
        if (origin.Handle.isEmpty()) continue;
        const QString original = handles.value(LikenessOf(*entity));
        const bool isLater = !original.isEmpty() && IsOlder(original, entity->Get_Handle());
        const bool isOfReplaced = replaced.contains(origin.Handle);
        const bool isCopy =
            replacements.contains(entity->Get_Handle()) ? IsCopy(*entity) && !isOfReplaced : isLater || isOfReplaced;
        if (!isCopy) continue;
        MarkAsCopy(*entity);
        copies.push_back(entity);
    }
    return copies;
}

bool HasOtherNames(const ICadModelEntity& entity) { return IsCopy(entity) && !OthersNamedBy(entity).isEmpty(); }

}  // namespace cad
