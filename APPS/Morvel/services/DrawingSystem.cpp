#include "APPS/Morvel/services/DrawingSystem.h"

#include "APPS/Morvel/base/SystemOfDrawing.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "COMMON/CAD/parcels/NationalSystems.h"
#include "COMMON/GisCommons/geodesy/BuiltInSystems.h"

using namespace Qt::StringLiterals;

namespace morvel {

std::optional<DrawingSystem> DrawingSystem::At(const cad::TCadPoint3D& point) {
    const misc::TProjectionData system = SystemOfDrawing({&point, 1});
    if (gis::BuiltInSystem::Find(system.Name, true))
        return DrawingSystem{system.Name, QString::number(system.EPSGcode)};
    WarnOfService(u"Nie rozpoznano układu współrzędnych."_s);
    return std::nullopt;
}

bool DrawingSystem::Is1992() const { return Epsg == cad::kServicesEpsg; }

cad::TCadPoint3D DrawingSystem::To1992(const cad::TCadPoint3D& point) const {
    if (Is1992()) return point;
    return cad::SystemChange::FromDrawing(Name).Of(point);
}

void WarnOfService(const QString& text) {
    cad::GetCadClientApplication()->MessageDlg(text, platform::Prompts::Icon::Warning, std::nullopt, 0);
}

}  // namespace morvel
