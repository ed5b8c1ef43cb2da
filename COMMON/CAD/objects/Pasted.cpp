#include "COMMON/CAD/objects/Pasted.h"

#include <QHash>

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/objects/Origins.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

namespace cad {
namespace {

using namespace objects;

class Pasted {
public:
    explicit Pasted(const ICadModelEntitiesCollection& drawing) : fDrawing(drawing) {
        for (const Entity& entity : drawing)
            if (const Origin origin = OriginOf(*entity); origin.Handle == entity->Get_Handle())
                ++fInPlace[origin.Import];
            else if (IsOlder(entity->Get_Handle(), origin.Handle))  // no copy is older than its original
                --fInPlace[origin.Import];
        for (const Entity& entity : drawing) {
            const Origin origin = OriginOf(*entity);
            if (!origin.Handle.isEmpty() && !IsInPlace(*entity, origin)) fMoved[origin.Handle].push_back(entity);
        }
    }

    // With a mark, what was pasted gets it in place of its import's.
    EntityList Run(const QString& mark = {}) const {
        EntityList changed;
        QStringList texts;
        if (!fMoved.isEmpty())  // in most drawings it is
            for (const Entity& entity : fDrawing) {
                const QString before = entity->Get_XDataString();
                QString attributes = before;
                Rename(*entity, attributes, !mark.isEmpty());
                if (const QString import = OriginOf(*entity).Import;
                    !mark.isEmpty() && !import.isEmpty() && !IsOfDrawing(import))
                    misc::SetXDataValue(attributes, kImportKey.toString(),
                                        IsMarkedAsCopy(*entity) ? mark + kCopyMark : mark);
                if (attributes == before) continue;
                changed.push_back(entity);
                texts << attributes;
            }
        for (qsizetype i = 0; const Entity& entity : changed) entity->Set_XDataString(texts[i++]);
        return changed;
    }

    // They have noted their handles under one mark. One that already names others may have come with these from an
    // older drawing, and notes nothing.
    void NoteTogether(ICadModelEntity& one, ICadModelEntity& other) const {
        const QString known = OriginOf(one).Import + OriginOf(other).Import;
        const QString import = known.isEmpty() ? MarkOfDrawing() : known;
        for (ICadModelEntity* entity : {&one, &other})
            if (OriginOf(*entity).Handle.isEmpty() && OthersNamedBy(*entity).isEmpty()) NoteOwnHandle(*entity, import);
    }

private:
    void Rename(const ICadModelEntity& entity, QString& attributes, bool isForGood) const {
        const Origin origin = OriginOf(entity);
        QStringList before, now;
        for (const Text& text : TextsOf(entity)) {  // the host gives their tags, which tell what they show
            const QString shown = misc::DictionaryFullValue(u"MAIN"_qs, text->Get_XDataString());
            for (const QString& name : ReferencedHandles(misc::GetXDataValueAnyPrefix(attributes, shown))) {
                before << name;
                now << text->Get_Handle();
            }
        }
        for (const QString& name : OthersNamedBy(entity)) {
            before << name;
            now << HandleOf(entity, name);
        }
        // It takes the place of its original. Until then an export of this drawing knows it as a copy.
        if (!origin.Handle.isEmpty() && !IsStillHere(origin) && (isForGood || !IsOfDrawing(origin.Import))) {
            before << origin.Handle;
            now << entity.Get_Handle();
        }
        RemapXDataHandles(attributes, THandleStringList(before), now);
    }

    // That of an import, so that what was drawn by hand can name what was imported as well.
    QString MarkOfDrawing() const {
        const auto largest = std::max_element(fInPlace.begin(), fInPlace.end());
        return largest != fInPlace.end() && *largest > 0 ? largest.key() : NewImportMark();
    }

    // Of what was pasted from another drawing, a few elements may have their old handles again, by chance.
    bool IsOfDrawing(const QString& import) const { return fInPlace.value(import) > 0; }

    bool IsInPlace(const ICadModelEntity& entity, const Origin& origin) const {
        return origin.Handle == entity.Get_Handle() && IsOfDrawing(origin.Import);
    }

    // Of what the entity names so.
    QString HandleOf(const ICadModelEntity& entity, const QString& name) const {
        const QString import = OriginOf(entity).Import;
        if (import.isEmpty()) return OwnerOf(entity, name);
        if (!misc::IsIntOrHexText(name) || IsStillHere({import, name})) return name;
        if (const Entity moved = NearestMoved(entity, name, import)) return moved->Get_Handle();
        return IsOfDrawing(import) ? name : u"0"_qs;
    }

    // Labels and parts don't tell where they come from. A label may be a new one of the object that has the handle
    // here.
    QString OwnerOf(const ICadModelEntity& part, const QString& name) const {
        const Entity here = FindEntityByHandle(fDrawing, name, true), moved = NearestMoved(part, name, {});
        if (!moved) return name;
        const bool isInOrder = IsOlder(moved->Get_Handle(), part.Get_Handle());  // some hosts paste the newest first
        if (!here) return isInOrder || IsCopiedLabel(part) ? moved->Get_Handle() : name;
        const TCadPoint3D place = PlaceOf(part);
        const double toHere = DistanceTo(*here, place), toMoved = DistanceTo(*moved, place);
        const bool isOwn = isInOrder ? toMoved <= std::max(toHere, kBeside) : toMoved + kBeside < toHere;
        return isOwn ? moved->Get_Handle() : name;
    }

    bool IsStillHere(const Origin& origin) const { return IsOfDrawing(origin.Import) && HasItsHandle(origin); }

    bool HasItsHandle(const Origin& origin) const {
        const Entity here = FindEntityByHandle(fDrawing, origin.Handle, true);
        return here && OriginOf(*here) == origin;
    }

    // Without an import: of any.
    Entity NearestMoved(const ICadModelEntity& to, const QString& handle, const QString& import) const {
        std::vector<Entity> moved = fMoved.value(handle);
        std::erase_if(moved, [&](const Entity& entity) {
            const Origin origin = OriginOf(*entity);
            return (!import.isEmpty() && import != origin.Import) || IsStillHere(origin);
        });
        return Nearest(to, moved);
    }

    // Of those about as near it is the oldest, from which SeparateCopies() tells its copies.
    static Entity Nearest(const ICadModelEntity& to, const std::vector<Entity>& entities) {
        std::vector<std::pair<double, Entity>> found;
        for (const Entity& entity : entities) found.emplace_back(Between(*entity, to), entity);
        if (found.empty()) return nullptr;
        const double reach = std::ranges::min(found).first + kFar;
        return std::ranges::find_if(found, [&](const auto& other) { return other.first <= reach; })->second;
    }

    static double Between(const ICadModelEntity& a, const ICadModelEntity& b) {
        return std::min(DistanceTo(a, PlaceOf(b)), DistanceTo(b, PlaceOf(a)));
    }

    static TCadPoint3D PlaceOf(const ICadModelEntity& entity) {
        const auto* label = dynamic_cast<const ICadModelTextEntity*>(&entity);
        return label ? label->GetDestinationPoint() : GetEntityReferencePoint(entity).value_or(TCadPoint3D());
    }

    const ICadModelEntitiesCollection& fDrawing;
    QHash<QString, std::vector<Entity>> fMoved;  // by the handle that they had
    QHash<QString, int> fInPlace;                // by import: with their handles, less those with older ones
};

}  // namespace

void NameWhatWasPasted(const ICadModelEntitiesCollection& drawing) { Pasted(drawing).Run(); }

EntityList SettlePasted(const ICadModelEntitiesCollection& drawing) { return Pasted(drawing).Run(NewImportMark()); }

void NoteTogether(ICadModelEntity& one, ICadModelEntity& other, const ICadModelEntitiesCollection& drawing) {
    Pasted(drawing).NoteTogether(one, other);
}

}  // namespace cad
