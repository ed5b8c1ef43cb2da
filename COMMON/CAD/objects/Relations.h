#pragma once
#include "COMMON/CAD/objects/Identifiers.h"

// What belongs to an object of the base map: the symbols that give its heights, its contours, addresses and texts.
namespace cad {

// One is a line and the other a symbol, in any order: the symbol is within 0.3 of the line, or inside a closed one.
bool IsSymbolOnOutline(const Ref<ICadModelEntity>& first, const Ref<ICadModelEntity>& second);

// Adds what the entity names as its own and what is linked to it, each once, and gives their number. Then, uncounted,
// its holes or members.
int CollectRelatedEntities(const ICadModelEntitiesCollection& entities, const Ref<ICadModelEntity>& entity,
                           EntityList& related);

// The object that a height symbol belongs to, or null.
Ref<ICadModelEntity> FindOwnerEntity(const ICadModelEntity& entity, const ICadModelEntitiesCollection& entities);

// Those two walk the collection at each call. This does it once, for asking about many objects of a drawing whose
// attributes stay as they are.
class RelationIndex {
public:
    explicit RelationIndex(const ICadModelEntitiesCollection& entities);  // which outlive it

    int CollectRelatedEntities(const Ref<ICadModelEntity>& entity, EntityList& related) const;
    Ref<ICadModelEntity> FindOwnerEntity(const ICadModelEntity& entity) const;

private:
    const ICadModelEntitiesCollection& fEntities;
    QHash<QString, EntityList> fLinked;            // by the handle that they are linked to
    QHash<QString, Ref<ICadModelEntity>> fOwners;  // by the handles of their height symbols
};

// An object was cut into two parts, each with a copy of its attributes. The larger keeps its identity and the
// references to it; height symbols and texts go to the part where they stand. Gives the entities whose attributes must
// be written to the host.
EntityList UpdateLinksAfterSplit(const ICadModelEntitiesCollection& entities, const QString& handleBefore,
                                 const Ref<ICadModelEntity>& first, const Ref<ICadModelEntity>& second);

// A parcel that was joined or divided no longer names the boundary points of its former outlines that its own doesn't
// touch. True when its attributes changed.
bool LeaveOutFormerPoints(const ICadModelEntitiesCollection& entities, ICadModelEntity& parcel,
                          const EntityList& formerOutlines);

enum EscarpmentResult {
    kEscarpmentSplit = 1,
    kEscarpmentTooShort = 0,  // a line has one vertex only
    kMarkersNotOnOutline = -1,
    kNoOutline = -2,
    kNoMarkers = -3
};

// The outline of an escarpment as two lines, parted at the markers in its attributes. The first is the bottom, the
// second the top without the short pieces that join it to the bottom; both run in the order of the outline.
EscarpmentResult SplitEscarpmentOutline(const ICadModelEntity& entity, TCadPoint3DArray& first,
                                        TCadPoint3DArray& second);

}  // namespace cad
