#pragma once
#include "COMMON/CAD/objects/Identifiers.h"

namespace cad {

// A host copies attributes to the letter, so the parts, holes, labels and relations of a copied object still name the
// original. This lets them name the copy, where they lie beside it as their like does beside the original; after a
// change of either, where they are nearer to the copy. The collection must be a whole drawing, in the order in which it
// was drawn. Gives the entities whose attributes changed; the host still has the old ones.
EntityList SeparateCopies(const ICadModelEntitiesCollection& entities);

// The same for good: afterwards what names a copy finds it also where both are pasted into another drawing.
EntityList SettleCopies(const ICadModelEntitiesCollection& drawing);

// For an export: parts whose object was deleted after it had been copied go to the copy that they lie in, and those of
// an object from another drawing to that, else to none. An edit must not use this, for what it replaces is deleted too
// before its parts are told.
void GiveLonePartsToCopies(const ICadModelEntitiesCollection& entities);

// It notes the handle of its original, or that it is a copy.
bool IsCopy(const ICadModelEntity& entity);

// For originals that give way to newer elements: only its age may have told an original from its copies. What takes the
// place of a copy is marked as well. Gives the copies, whose attributes changed.
EntityList MarkCopiesOf(const EntityList& originals, const QStringList& replacements,
                        const ICadModelEntitiesCollection& drawing);

// It was copied or pasted, so its attributes may name others otherwise than by their handles in this drawing.
bool HasOtherNames(const ICadModelEntity& entity);

}  // namespace cad
