#include "APPS/Morvel/base/MapReading.h"

#include <QSet>

#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/Entities.h"

using namespace cad;

namespace morvel {
namespace {

QSet<QString> LayersOfMap() {
    QSet<QString> layers;
    for (const auto& t : Morvel().Templates())
        layers << t.CadProperties.Layer.toUpper() << t.TextCadProperties.Layer.toUpper();
    layers.remove({});
    return layers;
}

}  // namespace

MapReading ReadMapFromHost(bool onlySelected) {
    MapReading map;
    map.Entities = CadReadDrawingElements(onlySelected, map.Lost);
    if (!map.Entities) map.Entities = std::make_shared<CmEntities>();
    if (map.Lost.empty()) return map;
    std::erase_if(map.Lost, [layers = LayersOfMap()](const SkippedElement& element) {
        return !element.HasAttributes && !layers.contains(element.Layer.toUpper());
    });
    return map;
}

}  // namespace morvel
