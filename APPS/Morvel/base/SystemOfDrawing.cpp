#include "APPS/Morvel/base/SystemOfDrawing.h"

#include <QFileInfo>

#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using misc::TProjectionData;

namespace morvel {
namespace {

std::vector<TProjectionData> SystemsHoldingMost(std::span<const cad::TCadPoint3D> points) {
    std::vector<TProjectionData> best;
    qsizetype most = 1;
    for (const TProjectionData& system : misc::TProjectionsManager::The().EnabledProjections()) {
        if (!system.IsMetric()) continue;
        const qsizetype held =
            std::ranges::count_if(points, [&](const cad::TCadPoint3D& p) { return system.Contains(p.Y, p.X); });
        if (held > most) best.clear();
        if (held >= most) best.push_back(system);
        most = std::max(most, held);
    }
    return best;
}

// The base map is kept in the zones of 2000. Those of 1942 have the same coordinates.
bool IsOfBaseMap(const TProjectionData& system) { return system.EPSGcode >= 2176 && system.EPSGcode <= 2179; }

const TProjectionData& AskForSystem(const std::vector<TProjectionData>& systems) {
    const QString question = u"Współrzędne pasują do kilku układów. Czy rysunek jest w układzie %1?"_s;
    for (const TProjectionData& system : std::span(systems).first(systems.size() - 1))
        if (platform::Prompts::The().AskYesNo(question.arg(system.Name))) return system;
    return systems.back();
}

// A restarted host gives the names of its unsaved drawings anew.
bool IsAnother(const QString& drawing, const cad::HostValue& document) {
    return !QFileInfo(drawing).isAbsolute() && document.IsObject() &&
           cad::TryOr(QString(), [&] { return document["Name"].Text(); }) != drawing;
}

// Empty when none was chosen.
QString SystemChosenFor(const QString& drawing) {
    auto& systems = Morvel().ChosenSystems;
    if (systems.contains(drawing) && IsAnother(drawing, systems[drawing].Document)) systems.remove(drawing);
    if (systems.contains(drawing)) return systems[drawing].Name;
    for (const auto& [name, chosen] : systems.asKeyValueRange())
        if (std::optional formerly = name; cad::CadIsStillOpen(formerly, chosen.Document))
            return systems.insert(drawing, Workspace::ChosenSystem(chosen))->Name;
    return {};
}

}  // namespace

TProjectionData SystemOfDrawing(std::span<const cad::TCadPoint3D> points) {
    const std::vector<TProjectionData> systems = SystemsHoldingMost(points);
    if (const auto official = std::ranges::find_if(systems, IsOfBaseMap); official != systems.end()) return *official;
    if (systems.size() < 2) return systems.empty() ? TProjectionData() : systems[0];
    const cad::Connection connection;
    const QString drawing = cad::CadIdentifyDrawing().value_or(QString());
    const auto known = std::ranges::find(systems, SystemChosenFor(drawing), &TProjectionData::Name);
    if (known != systems.end()) return *known;
    const cad::HostValue document = cad::CadOpenDocument();
    const TProjectionData chosen = AskForSystem(systems);
    Morvel().ChosenSystems[drawing] = {chosen.Name, document};
    return chosen;
}

}  // namespace morvel
