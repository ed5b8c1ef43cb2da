#include "APPS/Morvel/base/MapReading.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/DrawingLists.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/objects/Pasted.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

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

Box3D Around(Box3D box, double reach) {
    box.Min.AddXYZ(-reach, -reach, 0);
    box.Max.AddXYZ(reach, reach, 0);
    return box;
}

bool Meets(const ICadModelEntity& entity, const Box3D& box) {
    const auto own = entity.GetBoundingBox();
    return own && Box::Around(own->Min, own->Max).Meets(Box::Around(box.Min, box.Max));
}

}  // namespace

MapReading ReadMapFromHost(bool onlySelected) {
    MapReading map;
    map.Entities = CadReadDrawingElements(onlySelected, map.Lost);
    if (!map.Entities) {
        RequireHost();  // throws if the host has gone, which looks like an empty drawing
        // The command that the user has open may have taken our text for its answer.
        if (!onlySelected && map.Lost.empty() && CadGetElementCount() > 0)
            throw std::runtime_error(
                "Nie udało się odczytać rysunku. Zakończ polecenie w programie CAD i spróbuj jeszcze raz.");
        map.Entities = std::make_shared<CmEntities>();
    }
    if (map.Lost.empty()) return map;
    std::erase_if(map.Lost, [layers = LayersOfMap()](const SkippedElement& element) {
        return element.Attributes.isEmpty() && !layers.contains(element.Layer.toUpper());
    });
    return map;
}

bool WriteAttributesOf(const EntityList& entities) {
    QStringList handles, texts;
    for (const Ref<ICadModelEntity>& entity : entities) {
        handles << entity->Get_Handle();
        texts << entity->Get_XDataString();
    }
    return CadWriteElementsXData(kXDataAppName, handles, texts) == 1;
}

Ref<ICadModelEntities> ReadMapToChange() {
    const Ref<ICadModelEntities> drawing = CadReadStoredElements();
    if (!drawing) {
        RequireHost();
        return std::make_shared<CmEntities>();
    }
    if (!WriteAttributesOf(SettlePasted(*drawing)))
        throw std::runtime_error(
            "Mapa została wklejona z innego rysunku, więc przed pierwszą zmianą jej relacje trzeba zapisać na nowo. "
            "Odblokuj jej warstwy i spróbuj jeszcze raz.");
    return drawing;
}

void SettleCopiesInHost() {
    const Ref<ICadModelEntities> drawing = CadReadStoredElements();
    if (drawing && WriteAttributesOf(SettlePasted(*drawing))) WriteAttributesOf(SettleCopies(*drawing));
}

Ref<ICadModelEntities> ReadMapAround(const ICadModelEntity& object) {
    constexpr double kFar = 100, kBeside = 10;
    const auto box = object.GetBoundingBox();
    const auto near = box ? CadReadElementsWithin(Around(*box, kFar)) : nullptr;
    if (!near || !FindEntityByHandle(*near, object.Get_Handle(), false)) return ReadMapFromHost().Entities;
    for (int i = 0, count = near->Count(); i < count; ++i) {
        const QString link = misc::GetXDataValue(near->Item(i)->Get_XDataString(), u"LINK");
        if (link.isEmpty() || FindEntityByHandle(*near, link, false) || !Meets(*near->Item(i), Around(*box, kBeside)))
            continue;
        const auto named = CadReadElementByHandle(link);
        if (!named) continue;
        // It may be the label of a copy, which only the whole map tells.
        if (!Meets(*named, Around(*box, kFar))) return ReadMapFromHost().Entities;
        near->AddObject(named);  // a long line that begins elsewhere
    }
    return near;
}

Ref<ICadModelEntity> AsReadWithMap(const Ref<ICadModelEntity>& element) {
    if (!element) return element;
    const bool isPart = element->Get_XDataString().startsWith(u"LINK=");  // whether it is a copy, only the map tells
    if (!isPart && !HasOtherNames(*element)) return element;
    SkippedElements lost;
    const auto drawing = isPart ? ReadMapAround(*element) : CadReadDrawingElements(false, lost);
    const auto same = drawing ? FindEntityByHandle(*drawing, element->Get_Handle(), true) : nullptr;
    return same ? same : element;
}

EntityList HolesInHost(const ICadModelPolylineEntity& area) {
    EntityList holes;
    const Ref<ICadModelEntities> map = ReadMapAround(area);
    for (const Ref<ICadModelEntity>& entity : *map)
        if (misc::GetXDataValue(entity->Get_XDataString(), u"LINK") == area.Get_Handle() && IsClosedShape(*entity))
            holes.push_back(entity);
    return holes;
}

Ref<ICadModelEntity> WithItsHoles(const Ref<ICadModelEntity>& element) {
    if (const auto area = As<ICadModelPolylineEntity>(element))
        for (const Ref<ICadModelEntity>& hole : HolesInHost(*area)) area->Interiors()->AddObject(hole->Copy());
    return element;
}

VisibleLayers::VisibleLayers() {
    QString names;
    if (!Try([&] { CadGetVisibleLayerNames(false, names); }) || !Bridge().HasObjects()) return;
    const QStringList list = names.toUpper().split(u"\r\n"_qs);
    fNames.emplace(list.begin(), list.end());
}

}  // namespace morvel
