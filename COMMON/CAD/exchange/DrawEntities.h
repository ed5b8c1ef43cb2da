#pragma once
#include <QStringList>

#include "COMMON/CAD/model/ICadModel.h"

namespace platform {
class HostValue;
}

// Draws entities of the model in the host one at a time, where a prepared file can't be merged or would not pay.
//
// Each entity takes the handle of its new element, an empty one when there is none or the host doesn't tell it, and the
// element takes its attribute text. The texts of a symbol are linked to it, the leader of a text to that, and the
// symbol's attributes name the texts that show their values. Host errors reach the caller as HostError.
namespace cad {

// How many entities did not arrive as they are.
struct DrawLosses {
    int notDrawn = 0;
    int withoutAttributes = 0;
    int withoutHeights = 0;  // lines are drawn at height 0
    int changedTexts = 0;    // key-ins carry no semicolons and line breaks

    DrawLosses& operator+=(const DrawLosses& other);
    bool operator==(const DrawLosses&) const = default;
    QString Message() const;  // for the user; empty when nothing was lost
};

// Through the bridge's operations, on every host. All in one batch, the attribute texts in one call at its end.
DrawLosses CadDrawEntities(const Ref<ICadModelEntitiesCollection>& Entities);
DrawLosses CadDrawEntity(const Ref<ICadModelEntity>& Entity);
// `WriteXData` writes the attribute text at once; `Collect` appends handle and text to the lists instead.
DrawLosses CadDrawModelEntity(const Ref<ICadModelEntity>& Entity, bool SetHandle, bool WriteXData, bool Collect,
                              QStringList* Handles, QStringList* Texts);

// Through the object model of MicroStation V8, with the progress in the host's prompt.
DrawLosses UstnCreateEntities(const Ref<ICadModelEntitiesCollection>& Entities);
DrawLosses UstnCreateEntities(const Ref<ICadModelEntitiesCollection>& Entities, double LinetypeScale);
// `Flag`: whether the background of the active text style is switched on.
DrawLosses UstnCreateModelEntity(const Ref<ICadModelEntity>& Entity, const platform::HostValue& App, bool& Flag);
DrawLosses UstnCreateLineElement(const platform::HostValue& App, const Ref<ICadModelPolylineEntity>& Entity);

}  // namespace cad
