#include "APPS/Morvel/editing/Searches.h"

#include <array>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/gml/Identity.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Waiting.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/objects/Relations.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Progress, platform::Prompts;

namespace morvel {
namespace {

using namespace editing;

// The user deletes or changes what is selected, so nothing is that he can't see.
Ref<ICadModelEntities> ReadVisible(bool onlySelected) {
    const Ref<ICadModelEntities> entities = ReadDrawing(onlySelected);
    const VisibleLayers visible;
    entities->RemoveIf([&](const ICadModelEntity& entity) { return !visible.Has(entity.Get_LayerName()); });
    return entities;
}

QString ValueOf(const ICadModelEntity& entity, const char16_t* name) {
    return StoredValue(misc::GetXDataValue(entity.Get_XDataString(), name));
}

constexpr std::array kOfPipe{u"typPrzewodu", u"srednica", u"wladajacy"};

bool SaysWhatPipe(const ICadModelEntity& entity) {
    return std::ranges::any_of(kOfPipe, [&](const char16_t* name) { return !ValueOf(entity, name).isEmpty(); });
}

// Of two that are the same, the later one is deleted. So what a register knows comes first, with its labels, also where
// it was imported over what is drawn. Then come the pipes that say what they are.
Ref<ICadModelEntities> BestFirst(const ICadModelEntities& map) {
    QHash<QString, int> ranks;  // by handle
    for (const Ref<ICadModelEntity>& entity : map)
        ranks[entity->Get_Handle()] = misc::HasGeomReference(entity->Get_XDataString()) ? 2 : SaysWhatPipe(*entity);
    const auto sorted = std::make_shared<CmEntities>(map.Count());
    for (const int rank : {2, 1, 0})
        for (const Ref<ICadModelEntity>& entity : map) {
            const QString owner = misc::GetXDataValue(entity->Get_XDataString(), u"LINK");
            if (std::max(ranks.value(entity->Get_Handle()), ranks.value(owner)) == rank) sorted->InternalAdd(entity);
        }
    return sorted;
}

// Two cables may lie in one trench.
bool IsOtherPipe(const ICadModelEntity& a, const ICadModelEntity& b) {
    return std::ranges::any_of(kOfPipe, [&](const char16_t* name) {
        const QString one = ValueOf(a, name), two = ValueOf(b, name);
        return !one.isEmpty() && !two.isEmpty() && !ShowsValue(one, two);
    });
}

// Two pipes may end in one place, each at its own height, and two houses have their numbers there.
bool SaysNothingElse(const ICadModelEntity& earlier, const ICadModelEntity& later) {
    if (later.Get_EntityType() != kSymbol) return !IsOtherPipe(earlier, later);
    const auto shownBy = [](const ICadModelEntity& symbol) {
        QStringList values;
        for (const char16_t* name : {u"rzednaGory", u"rzedna", u"rzednaDolu", u"numerPorzadkowy"})
            values << ValueOf(symbol, name);
        values.removeAll(QString());
        return values;
    };
    return std::ranges::all_of(shownBy(later), [known = shownBy(earlier)](const QString& value) {
        return std::ranges::any_of(
            known, [&](const QString& one) { return ShowsValue(one, value) || ShowsValue(value, one); });
    });
}

// Two addresses may stand in one place. Without the later one the register would lose it, or what it has changed since.
int CountOfOwnName(const ICadModelEntities& duplicates, const ICadModelEntities& map) {
    QHash<QString, int> left;
    const auto nameOf = [](const Ref<ICadModelEntity>& entity) {
        const QString attributes = entity->Get_XDataString(), name = gml::UrnOf(attributes);
        return name.isEmpty() ? name : name + u':' + misc::GetXDataValueAnyPrefix(attributes, u"wersjaId"_s);
    };
    for (const Ref<ICadModelEntity>& entity : duplicates)
        if (const QString name = nameOf(entity); !name.isEmpty()) --left[name];
    if (left.isEmpty()) return 0;
    for (const Ref<ICadModelEntity>& entity : map)
        if (const auto known = left.find(nameOf(entity)); known != left.end()) ++*known;
    return int(std::ranges::count(left, 0));
}

bool HasSameScale(const ICadModelEntity& a, const ICadModelEntity& b) {
    const auto *symbolA = dynamic_cast<const ICadModelSymbolEntity*>(&a),
               *symbolB = dynamic_cast<const ICadModelSymbolEntity*>(&b);
    return SameCoordinate(a.Get_LinetypeScale(), b.Get_LinetypeScale()) &&
           (!symbolA || !symbolB || SameCoordinate(symbolA->Get_XScale(), symbolB->Get_XScale()));
}

void AddWithWhatItHas(QStringList& handles, const Ref<ICadModelEntity>& entity, const ICadModelEntities& drawing,
                      const EntityIndex& index) {
    handles << entity->Get_Handle();
    if (const auto text = As<ICadModelTextEntity>(entity)) {
        if (const auto leader = text->Get_Leader() ? text->Get_Leader() : FindTextLinkTarget(*text, drawing))
            handles << leader->Get_Handle();
        return;
    }
    if (const auto area = As<ICadModelPolylineEntity>(entity)) handles << CollectEntityHandles(*area->Interiors());
    for (const auto& label : index.FindEntityLabels(*entity, entity->Get_LayerName()))
        AddWithWhatItHas(handles, label, drawing, index);
}

// As Workspace::MrvFindLabels, which walks the drawing for each object.
EntityIndex::Texts LabelsOf(const ICadModelEntity& entity, const EntityIndex& index) {
    const QString layer = Morvel().GetTemplateForEntity(entity).TextCadProperties.Layer;
    return index.FindEntityLabels(entity, layer.isEmpty() ? entity.Get_LayerName() : layer);
}

}  // namespace

bool IsSimilar(const ICadModelEntity& entity, const ICadModelEntity& reference, const Likeness& likeness) {
    const DuplicateRules& look = likeness.Look;
    const QString attributes = entity.Get_XDataString();
    return (!likeness.Type || entity.Get_EntityType() == reference.Get_EntityType()) &&
           (!look.SameLayer || entity.Get_LayerName() == reference.Get_LayerName()) &&
           (!look.SameColor || entity.Get_Color() == reference.Get_Color()) &&
           (!look.SameLineweight || SameLineweight(entity, reference)) &&
           (!look.SameLinetype || SameLinetype(entity, reference)) &&
           (!look.SameScale || HasSameScale(entity, reference)) &&
           std::ranges::all_of(likeness.Attributes, [&](const misc::XDataItem& item) {
               return misc::GetXDataValue(attributes, item.Key) == item.Value;
           });
}

void SelectDuplicates(const DuplicateRules& rules, bool onlySelected) {
    const QString title = BridgeMessage("msgSearchForDuplicates", "Wyszukiwanie duplikatów");
    const HostCommand command(title, HostCommand::kPaletteStays);
    const Progress whole(title);
    const Ref<ICadModelEntities> map = BestFirst(*ReadVisible(onlySelected)),
                                 duplicates = FindDuplicateEntities(*map, rules, SaysNothingElse);
    CadClearSelection();
    if (!duplicates || duplicates->IsEmpty())
        return Prompt(BridgeMessage("msgNoDuplicatesFound", "Nie znaleziono duplikatów"));
    SelectFound(CollectEntityHandles(*duplicates), duplicates->Count());
    if (const int count = CountOfOwnName(*duplicates, *map); count > 0)
        Prompts::The().Tell(
            u"Wśród zaznaczonych są obiekty lub ich wersje, które mają w rejestrze własne identyfikatory: %1. "
            "Sprawdź je, zanim coś usuniesz."_s.arg(count),
            Prompts::Icon::Warning);
}

void SelectSimilar(const ICadModelEntity& reference, const Likeness& likeness, bool onlySelected) {
    const HostCommand command({}, HostCommand::kPaletteStays);
    const Ref<ICadModelEntities> entities = ReadVisible(onlySelected);
    CadClearSelection();
    QStringList handles;
    for (const Ref<ICadModelEntity>& entity : *entities)
        if (IsSimilar(*entity, reference, likeness)) handles << entity->Get_Handle();
    if (handles.isEmpty()) return Prompt(u"Nie znaleziono podobnych obiektów"_s);
    SelectFound(handles, handles.size());
}

void SelectChildObjects(const QString& handle) {
    const HostCommand command({}, HostCommand::kPaletteStays);
    const ICadModelEntities& drawing = FreshCache();
    const Ref<ICadModelEntity> object = FindEntityByHandle(drawing, handle, false);
    if (!object) return;
    const auto labels = Morvel().MrvFindLabels(*object);
    EntityList children(labels.begin(), labels.end());
    CollectRelatedEntities(drawing, object, children);

    const EntityIndex index(drawing);
    QStringList handles;
    for (const Ref<ICadModelEntity>& child : children) AddWithWhatItHas(handles, child, drawing, index);
    handles.removeAll(QString());
    handles.removeDuplicates();
    if (handles.isEmpty()) return Prompt(u"Nie znaleziono podrzędnych elementów"_s);
    SelectFound(handles, handles.size());
}

void SelectSurfacesWithoutLabels() {
    const QString title = u"Znajdź i zaznacz elementy bez opisów"_s;
    const HostCommand command(title);
    const Ref<ICadModelEntity> range = PickEntity(u"Wskaż zakres aktualizacji lub reset jeśli cała mapa:"_s);
    if (range && !IsPolylineEntity(*range)) return Prompt(u"Nieprawidłowy element. Wymagana polilinia."_s);
    const TCadPoint3DArray outline = range ? TracePoints(*range, 0.01) : TCadPoint3DArray();
    const PolygonTester area(outline);
    const auto isInRange = [&](const TCadPoint3D& p) { return !range || area.ContainsOrHasVertex(p); };

    const ICadModelEntities& drawing = FreshCache();
    const EntityIndex index(drawing);
    const VisibleLayers visible;
    QStringList handles;
    Progress progress(title, drawing.Count());
    for (const Ref<ICadModelEntity>& entity : drawing) {
        progress.Step();
        const auto line = As<ICadModelPolylineEntity>(entity);
        if (!line || !visible.Has(line->Get_LayerName()) || (range && line->Get_Handle() == range->Get_Handle()))
            continue;
        if (std::ranges::any_of(line->Coordinates(), isInRange) &&
            std::ranges::none_of(LabelsOf(*line, index), isInRange, &ICadModelTextEntity::Get_InsertionPoint))
            handles << line->Get_Handle();
    }
    if (handles.isEmpty()) return Prompt(u"Nie znaleziono elementów liniowych bez opisów."_s);
    SelectFound(handles, handles.size());
}

void ClearSelectedElementsAttributes() {
    const HostCommand command(u"Czyszczenie atrybutów"_s, HostCommand::kPaletteStays);
    const Ref<ICadModelEntities> selected = ReadDrawing(true);
    if (selected->IsEmpty()) return command.Prompt(u"Brak zaznaczonych elementów."_s);
    const QString question = u"Atrybuty zaznaczonych elementów zostaną wyczyszczone. \rCzy chcesz kontynuować?"_s;
    if (!Prompts::The().AskToLose(question, Prompts::Buttons::YesCancel)) return;

    int cleared = 0;
    {
        const HostBatch batch;
        for (const Ref<ICadModelEntity>& entity : *selected)
            cleared += !entity->Get_XDataString().isEmpty() &&
                       TryOr(false, [&] { return CadWriteElementXDataByHandle(entity->Get_Handle(), {}); });
    }
    Morvel().ShowElement(nullptr);
    command.Prompt(u"Wyczyszczono %1 z %2 elementów."_s.arg(cleared).arg(selected->Count()));
}

}  // namespace morvel
