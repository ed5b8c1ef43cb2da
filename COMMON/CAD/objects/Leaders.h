#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// In a drawing the leader of a text is a line of its own; in the model the text holds it, with the leg along the text
// first and the place described last.
namespace cad {

// Gives all texts, also those of symbols, their leaders, and takes these out of the collection.
void ResolveTextLinks(ICadModelEntitiesCollection& entities);
// The same for one text, unless it has a leader. Walks the collection.
void AttachTextLeader(ICadModelTextEntity& text, ICadModelEntitiesCollection& entities);

// The line that the text names by "LOD", else the first short one that is linked to it, else the first that runs along
// it and is either that of a copied text or, without attributes, on a fitting layer. It is turned the right way round.
// Null when there is none.
Ref<ICadModelPolylineEntity> FindTextLinkTarget(const ICadModelTextEntity& text,
                                                const ICadModelEntitiesCollection& entities);

enum class LeaderLeg { None, FirstSegment, SecondSegment };
// Which segment runs along the text, whose centre line goes from `a` to `b`, and is about as long.
LeaderLeg IsLeaderAlongTextBase(const ICadModelTextEntity& text, const ICadModelPolylineEntity& polyline,
                                const TCadPoint3D& a, const TCadPoint3D& b);

}  // namespace cad
