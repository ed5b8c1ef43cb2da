#pragma once
#include <QStringList>

#include "COMMON/CAD/model/ICadModel.h"

// The handles of entities and of all that the CAD host keeps as things of their own: texts of symbols that are not
// empty, leaders, and the members of complex entities but the first, which shares the handle of its entity.
namespace cad {

QStringList CollectEntityHandles(const ICadModelEntitiesCollection& entities);

// Gives new ones in the same order. True if there were as many as needed; else as many get one as there are.
bool AssignEntityHandles(const ICadModelEntitiesCollection& entities, const QStringList& handles);

// A host copies attributes to the letter, also into another drawing, where the handles in them are others'. An element
// that notes its own, and a mark of its import, can be told from its copies there. Nothing without a handle or
// attributes.
void NoteOwnHandle(ICadModelEntity& entity, const QString& importMark);

QString NewImportMark();

inline constexpr QStringView kImportKey = u"GIm";

// The attributes of a label of the object. If that has no identifier yet, they also note when it was drawn: where both
// are pasted into another drawing, its handle is a stranger's.
QString LabelAttributes(const ICadModelEntity& object);

inline constexpr QStringView kDrawnKey = u"GOb";

}  // namespace cad
