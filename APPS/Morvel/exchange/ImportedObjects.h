#pragma once
#include "APPS/Morvel/gml/GmlProgress.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/model/ICadModel.h"

// What the import and the export share.
namespace morvel {

// Neither deleted nor superseded in the register.
inline bool IsCurrentObject(const cad::ICadModelEntity& entity) {
    const QString layer = entity.Get_LayerName();
    return !layer.startsWith(u"_usuniete_") && !layer.startsWith(u"_nieaktualne_");
}

inline GmlProgressProc ProgressToPrompt(const QString& title) {
    return [title](const QString& operation, double percent) {
        cad::CadShowCommandPrompt(title, operation + u"  [wykonano "_qs + QString::number(qRound(percent)) + u"%]"_qs);
    };
}

}  // namespace morvel
