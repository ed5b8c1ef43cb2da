#include "APPS/Morvel/gml/Features.h"

#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GeometryWriter.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Labels.h"
#include "APPS/Morvel/gml/Recognition.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/objects/Relations.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

bool IsGeometryMark(const Item& item) { return item.Key == kGeometryMark || item.Value.startsWith(u"($geom=("); }

bool IsFromFile(const QString& attributes) {
    return misc::HasGeomReference(attributes) || attributes.contains(u"idIIP=(");
}

QString KindAsRead(const EntityRef& entity, const QString& attributes) {
    if (!misc::HasGeomReference(attributes)) return u"GM_Unknown"_s;
    if (const QStringView kind = ValueOf(attributes, kKindKey); GeometryWriter::CanWrite(entity, kind))
        return kind.toString();
    if (entity->Get_EntityType() == cad::kSymbol) return u"GM_Point"_s;
    if (entity->Get_EntityType() != cad::kComplex) return cad::IsClosedShape(*entity) ? u"GM_Surface"_s : u"GM_Curve"_s;
    return cad::IsComplexOfClosedShapes(*entity, true) ? u"GM_MultiSurface"_s : u"GM_MultiCurve"_s;
}

// In the schema the identifier comes after these and before all else.
QString WithIdentifier(QStringView structure, const QString& identifier) {
    qsizetype pos = 0;
    for (const Item& item : ItemsOf(structure))
        if (item.Key.startsWith(u"gml:description") || item.Key == u"gml:metaDataProperty")
            pos = item.Text.end() - structure.begin();
    return structure.left(pos).toString() + u';' + identifier + u';' + structure.mid(pos).toString();
}

// The user may have typed them into an imported object.
QStringList DecimalCommasIn(QStringView structure) {
    QStringList problems;
    if (!structure.contains(u',')) return problems;
    for (const Item& item : ItemsOf(structure))
        if (item.Value.contains(u',') && misc::IsFloatText(item.Value.toString()) && !item.Key.contains(u"nformacj"))
            problems += WrongAttribute(item.Name().toString(), item.Value.toString());
    return problems;
}

// They stay behind when the slope, or that corner of it, is moved.
QStringList StraySlopeEnds(const EntityRef& slope, const std::vector<Item>& items) {
    constexpr double kReach = 0.05;
    QStringList problems;
    for (const Item& item : items) {
        const auto end = IsSlopeEndKey(item.Name()) ? ReadNorthEast(ValuesOf(item.Value)[0]) : std::nullopt;
        const auto passesIt = [&](const EntityRef& part) {
            cad::TCadPoint3DArray line = cad::TracePoints(*part, kReach / 10);
            if (line.size() < 2) return true;
            if (cad::IsClosedShape(*part)) line.push_back(line.front());
            return cad::NearestPointOnPolyline(line, *end).Point.DistanceHorizontal(*end) <= kReach;
        };
        if (end && std::ranges::none_of(PartsOf(slope), passesIt))
            problems +=
                u"Punkt \"%1\" nie leży na obrysie obiektu"_s.arg(misc::AttributeCaption(item.Name().toString()));
    }
    return problems;
}

// What these name lies at the object.
bool NamesNeighbour(QStringView relation) {
    static constexpr QStringView kBegins[] = {u"punktGranicy",   u"dzialkaZabudowana", u"budynekZ",
                                              u"blokZBudynkiem", u"rzednaObiektu",     u"adresBudynku"};
    return std::ranges::any_of(kBegins, [&](QStringView begin) { return relation.startsWith(begin); });
}

bool NotesItsHandle(const Entity& entity) { return FindItem(entity.Get_XDataString(), cad::kOwnHandleKey).has_value(); }

// A copy still names the neighbours of its original. So does what was pasted from an older drawing, whose elements note
// no handles. The register itself may name an address far away.
QString WithoutFarNeighbours(const Feature& feature, const Entities& entities) {
    const bool isOfRegister = feature.IsOfRegister();
    if (isOfRegister && NotesItsHandle(*feature.Shape)) return feature.Structure;
    const QString nobody = u"0"_s;
    const auto isStrange = [&](const QString& handle) {
        const EntityRef named = cad::FindEntityByHandle(entities, handle, true);
        return named && (!isOfRegister || NotesItsHandle(*named)) && IsFarFrom(*feature.Shape, entities, handle);
    };
    return WithLeaves(feature.Structure, [&](const Item& item) -> std::optional<QString> {
        if (!NamesNeighbour(item.Name())) return std::nullopt;
        QStringList handles = item.Value.toString().split(u'|');
        std::ranges::replace_if(handles, isStrange, nobody);
        return item.With(handles.join(u'|'));
    });
}

// A copy on the next parcel still names that of its original. Its walls may stand on a boundary.
bool StandsElsewhere(const EntityRef& building, QStringView structure, const Entities& entities) {
    const std::vector<Item> items = ItemsOf(structure);
    const auto parcels = std::ranges::find_if(
        items, [](const Item& item) { return item.Name().startsWith(u"dzialkaZabudowana") && !item.Value.isEmpty(); });
    if (parcels == items.end()) return false;
    const auto middle = cad::PolygonLabelPoint(cad::TracePoints(*PartsOf(building).at(0), 0.01));
    return middle && std::ranges::all_of(parcels->Value.toString().split(u'|'), [&](const QString& handle) {
               const EntityRef parcel = cad::FindEntityByHandle(entities, handle, true);
               return parcel && parcel->GetBoundingBox() && !cad::IsPointInsideEntity(*parcel, middle->X, middle->Y);
           });
}

// Half of a divided parcel names what is left of the former corners. A register may leave corners without a point.
bool LacksBoundaryPoints(const Feature& feature, const std::vector<Item>& items) {
    constexpr qsizetype kFewest = 3;
    qsizetype named = 0, corners = 0;
    for (const Item& item : items)
        if (item.Name().startsWith(u"punktGranicy") && !(item.Value.isEmpty() && item.Qualifier.isEmpty()))
            named += 1 + item.Value.count(u'|');
    for (const EntityRef& part : PartsOf(feature.Shape))
        if (const auto line = As<cad::ICadModelVertexListEntity>(part); line && line->CoordinatesCount() > 0) {
            const int last = line->CoordinatesCount() - 1;
            corners += cad::SameCadPoint3D(line->Get_Vertex(0), line->Get_Vertex(last)) ? last : last + 1;
        }
    return named > 0 && named < (feature.IsOfRegister() ? kFewest : std::max(corners, kFewest));
}

// Heights that were copied with their object lie at it, and those of a part that was cut off lie on it. Others are
// still those of the original, which may lie in the same trench.
bool HasHeight(const EntityRef& object, const QString& handle, const Entities& entities) {
    const EntityRef height = cad::FindEntityByHandle(entities, handle, true);
    const auto place = height ? cad::GetEntityReferencePoint(*height) : std::nullopt;
    const auto nearest = place ? object->GetClosestPoint(*place) : std::nullopt;
    return nearest && (nearest->DistanceHorizontal(*place) <= kSamePlace ||
                       (cad::IsCopy(*height) && cad::IsSymbolOnOutline(object, height)));
}

bool DropDuplicateVertices(const EntityRef& entity) {
    bool isChanged = false;
    for (const EntityRef& part : PartsOf(entity)) {
        const auto line = As<cad::ICadModelVertexListEntity>(part);
        // Of two the earlier goes: the arc that follows belongs to the later.
        for (int i = line ? line->CoordinatesCount() - (line->Get_Closed() ? 1 : 2) : -1; i >= 0; --i) {
            const int count = line->CoordinatesCount();
            if (count < 2 || !cad::SameCadPoint3D(line->Get_Vertex(i), line->Get_Vertex((i + 1) % count))) continue;
            line->DeleteVertex(i);
            isChanged = true;
        }
    }
    return isChanged;
}

// Those of a new parcel are its template's, and those of a divided one its former outline's, until somebody corrects
// them.
void ReportLandUses(const Feature& feature) {
    const QStringView parcel = ValueOf(feature.Structure, u"poleEwidencyjne");
    std::optional<double> uses;
    WithLeaves(feature.Structure, [&](const Item& item) -> std::optional<QString> {
        if (item.Name() == u"powierzchnia") uses = uses.value_or(0) + misc::StrToFloatInv(item.Value.toString());
        return std::nullopt;
    });
    if (!uses || !misc::IsFloatText(parcel)) return;
    const QString sum = misc::FloatToStrFixedInv(*uses, 4);
    if (sum != misc::FloatToStrFixedInv(misc::StrToFloatInv(parcel.toString()), 4))
        Report(u"Powierzchnie użytków działki (%1) nie dają jej pola ewidencyjnego (%2)"_s.arg(sum, parcel),
               TEntityError::kWarning, *feature.Shape, feature.Id);
}

QString RotationIn2013(const Entity& entity) {
    const auto* symbol = dynamic_cast<const cad::ICadModelSymbolEntity*>(&entity);
    if (!symbol || int(symbol->Get_Rotation() * 10000) == 0) return {};
    return u"rot:"_s + misc::FloatToStrFixedInv(360 - symbol->Get_Rotation() * 180 / std::numbers::pi, 5);
}

}  // namespace

bool IsKeptAsRead(const Entity& entity) {
    const QString attributes = entity.Get_XDataString();
    return attributes.contains(u"GOn=") && FindItem(attributes, kClassKey) && FindItem(attributes, kPrefixKey);
}

QString WithoutWorkingKeys(QStringView attributes) {
    return WithoutItems(attributes, [](const Item& item) {
        return IsGmlWorkingKey(item.Key) || item.Key == u"KOD" || item.Key == u"LINK" || item.Key == u"->";
    });
}

QString IdentityOf(const QString& attributes) {
    const QString id = FindItem(attributes, u"idIIP") ? GmlIdOf(attributes) : QString();
    return id.isEmpty() ? ValueOf(attributes, kIdKey).toString() : id;
}

void DropWhatIsOfOriginal(const EntityRef& copy, bool hasRule, const Entities& drawing) {
    const QString attributes = WithoutItems(copy->Get_XDataString(), [&](const Item& item) {
        const QStringView name = item.Name();
        return name == kPresentationKey || name == kFingerprintKey || name == kIdKey || item.Key == u"gml:identifier" ||
               name == u"koniecObiekt" || name == u"koniecWersjaObiekt" ||
               (hasRule && (name.startsWith(u"start") || name == u"cyklZyciaObiektu"));
    });
    copy->Set_XDataString(WithLeaves(attributes, [&](const Item& item) -> std::optional<QString> {
        if (item.Name() != misc::SharedAttributeSettings().GesutHeightAttribute) return std::nullopt;
        QStringList heights = item.Value.toString().split(u'|');
        heights.removeIf([&](const QString& handle) { return !HasHeight(copy, handle, drawing); });
        return heights.isEmpty() ? QString() : item.With(heights.join(u'|'));
    }));
}

void RemoveDuplicateVertices(const EntityRef& entity, bool isNew, const QString& id) {
    if (DropDuplicateVertices(entity))
        Report(isNew ? u"Usunięto zduplikowany werteks w nowym obiekcie"_s
                     : u"Usunięto zduplikowany werteks w zmodyfikowanym obiekcie"_s,
               TEntityError::kWarning, *entity, id);
}

// Registers measure on the ellipsoid, where an area may be 0.016% larger or smaller than on the map.
void ReportFormerAreas(const Feature& feature) {
    constexpr double kLargestDifference = 0.0003;  // with what both are rounded
    for (const auto& [name, unit, area] : AreaAttributesOf(feature.Shape)) {
        const Item former = FindItem(feature.Structure, name).value_or(Item());
        if (!former.Qualifier.contains(unit) || !misc::IsFloatText(former.Value) || cad::ShowsValue(area, former.Value))
            continue;
        const double now = misc::StrToFloatInv(area), was = misc::StrToFloatInv(former.Value.toString());
        if (std::abs(now - was) <= kLargestDifference * now) continue;
        Report(u"Atrybut \"%1\" (%2) nie zgadza się z powierzchnią obrysu (%3)"_s.arg(misc::AttributeCaption(name),
                                                                                      former.Value, area),
               TEntityError::kWarning, *feature.Shape, feature.Id);
    }
    ReportLandUses(feature);
}

void FeatureWriter::Classify(Feature& feature) {
    const QString attributes = feature.Shape->Get_XDataString();
    const misc::TGM_rule* rule = feature.Rule;
    feature.Prefix = rule ? rule->XML_NsId : ValueOf(attributes, kPrefixKey).toString();
    feature.Element = rule ? rule->XML_ElementName : feature.Prefix + u':' + ValueOf(attributes, kClassKey).toString();
    feature.Kind = !rule                           ? KindAsRead(feature.Shape, attributes)
                   : rule->DestType == u"CoverSet" ? u"GM_Surface"_s
                                                   : rule->DestType;
}

Feature FeatureWriter::AsRead(const EntityRef& entity) {
    const QString attributes = entity->Get_XDataString();
    Feature feature{.Shape = entity, .Structure = WithoutWorkingKeys(attributes), .Identity = IdentityOf(attributes)};
    Classify(feature);
    feature.Id = UnescapeText(ValueOf(attributes, kIdKey));
    if (!IsXmlName(feature.Id)) feature.Id = feature.Identity;
    Register(feature);
    return feature;
}

void FeatureWriter::Identify(Feature& feature) {
    Classify(feature);
    const QString attributes = feature.Shape->Get_XDataString();
    const misc::TGM_rule* rule = feature.Rule;
    const bool isExisting = !rule || IsFromFile(attributes);
    if (isExisting) feature.Identity = IdentityOf(attributes);
    const bool isRepeated =
        feature.HasIdentityOfOther || (!feature.Identity.isEmpty() && fIdentities.contains(feature.Identity));
    if (isRepeated)
        Report(u"ID obiektu nie jest unikatowe. Przekonwertowano na nowy obiekt."_s, TEntityError::kError,
               *feature.Shape, feature.Identity);
    if (!isExisting || isRepeated) {
        MakeNew(feature);
    } else {
        fIdentities.insert(feature.Identity);
        feature.Structure = WithoutWorkingKeys(attributes);
        ResolveTextHandleReferences(fEntities, *feature.Shape, feature.Structure);
        if (feature.IsDrawn) {
            feature.Structure = fExpander.Expand(feature.Shape.get(), *rule, false, true);
            DropDuplicateVertices(feature.Shape);  // as when it was new, and told
        } else if (rule && GmlReorderImportedAttributes) {
            feature.Unordered = std::exchange(feature.Structure, fExpander.Expand(feature.Shape.get(), *rule, false));
        } else {
            fSession.Problems += DecimalCommasIn(feature.Structure);
        }
        feature.Id = UnescapeText(ValueOf(attributes, kIdKey));
        if (!fSession.Claim(feature.Id))
            feature.Id = fSession.Claim(feature.Identity) ? feature.Identity : fSession.NextGmlId();
    }
    ReportProblems(*feature.Shape, feature.Id);
    Register(feature);
}

void FeatureWriter::MakeNew(Feature& feature) {
    Entity& entity = *feature.Shape;
    const bool isCopy = !std::exchange(feature.Identity, {}).isEmpty();
    if (isCopy) DropWhatIsOfOriginal(feature.Shape, feature.Rule, fEntities);
    if (feature.Rule) {
        feature.Structure = fExpander.Expand(&entity, *feature.Rule, true);
    } else {
        const QString localId = fSession.NewLocalId(entity.Get_Handle());
        feature.Structure = WithLeaves(WithoutWorkingKeys(entity.Get_XDataString()), [&](const Item& item) {
            return item.Name() == u"lokalnyId" ? std::optional(item.With(localId)) : std::nullopt;
        });
    }
    feature.Id = GmlIdOf(feature.Structure);
    if (!fSession.Claim(feature.Id)) feature.Id = fSession.NextGmlId();
    const bool isDetected = feature.Rule && feature.Rule->DestType == u"CoverSet";
    Report(isDetected ? u"Nowy obiekt - wykrywanie powierzchni"_s : u"Nowy obiekt"_s, TEntityError::kInformation,
           entity, feature.Id);
    ReportFormerAreas(feature);
    RemoveDuplicateVertices(feature.Shape, true, feature.Id);
}

void FeatureWriter::Register(const Feature& feature) {
    const QString reference = ReferenceTo(feature.Structure, feature.Id), handle = feature.Shape->Get_Handle();
    const auto known = fByHandle.constFind(handle);
    if (!handle.isEmpty() && (known == fByHandle.cend() || *known == fById.value(feature.Identity)))
        fByHandle[handle] = reference;
    if (feature.Identity.isEmpty()) return;
    fById[feature.Identity] = reference;
    if (const QString attributes = feature.Shape->Get_XDataString(); attributes.contains(u"GId="))
        fById[ValueOf(attributes, kIdKey).toString()] = reference;
}

QString FeatureWriter::Resolved(const Feature& feature) {
    const Resolver others = ResolverOver(fEntities, {}, fSession);
    const Resolver resolve = [&](const QString& name) -> std::optional<QString> {
        for (const auto* table : {&fByHandle, &fById})
            if (const auto found = table->constFind(name); found != table->cend()) return *found;
        // What isn't written has a name only if a register gave it one.
        const EntityRef target = cad::FindEntityByHandle(fEntities, name, false);
        return target && !IdentityOf(target->Get_XDataString()).isEmpty() ? others(name) : std::nullopt;
    };
    QString structure = WithoutFarNeighbours(feature, fEntities);
    if (!feature.IsOfRegister() && StandsElsewhere(feature.Shape, structure, fEntities))
        fSession.Problems += u"Budynek nie leży na działce, którą podaje atrybut \"%1\""_s.arg(
            misc::AttributeCaption(u"dzialkaZabudowana"_s));
    ResolveHrefs(structure, resolve, fSession.GmlLocalHrefHash);
    if (ResolveRelations(structure, resolve) > 0)
        fSession.Problems += u"Pominięto relację do obiektu, którego nie ma w rysunku"_s;
    return structure;
}

bool FeatureWriter::Write(Feature& feature, bool withRotation) {
    const EntityRef& entity = feature.Shape;
    const QString attributes = entity->Get_XDataString();
    const auto element = FindItem(attributes, kElementKey);
    const QString geometry = element ? element->Value.toString() : GmlGeometryElement;
    if (!GeometryWriter::CanWrite(entity, feature.Kind) || !IsXmlName(feature.Element.section(u':', 1)) ||
        !IsXmlName(geometry)) {
        Report(u"Nie wyeksportowano: geometria nie pasuje do klasy obiektu"_s, TEntityError::kError, *entity,
               feature.Id);
        return false;
    }
    const QString structure = Resolved(feature);
    const std::vector<Item> items = ItemsOf(structure);
    fSession.Problems += StraySlopeEnds(entity, items);
    if (LacksBoundaryPoints(feature, items))
        fSession.Problems += u"Obiekt ma więcej załamań granicy niż punktów granicznych w relacji"_s;
    for (const Item& item : ItemsOf(feature.Unordered))
        if (!item.Value.isEmpty() && !FindItem(feature.Rule->XML_ChildElements, item.Name()))
            fSession.Problems += u"Pominięto atrybut, którego nie ma w szablonie: "_s + item.Key.toString();
    const auto mark = std::ranges::find_if(items, IsGeometryMark);
    const QStringView all = structure;
    WriteFeatureHead(feature, mark == items.end() ? all : QStringView(all.begin(), mark->Text.begin()));
    if (feature.Kind != u"GM_Unknown") {
        const cad::TCadPoint3DArray arcPoints = ReadXyzText(ValueOf(attributes, kArcPointsKey));
        GeometryWriter(fSession, 0, arcPoints)
            .WriteFeatureGeometry(entity, feature.Kind, feature.Prefix + u':' + geometry,
                                  !feature.Rule || feature.Rule->GPPT,
                                  withRotation && fSession.Edition.Year == 2013 ? RotationIn2013(*entity) : QString());
    }
    if (mark != items.end()) fSession.WriteStructure({mark->Text.end(), all.end()}, feature.Prefix, kFeatureIndent);
    fSession.Line(2, u"</", feature.Element, u">");
    fSession.Line(1, u"</gml:featureMember>");
    entity->Set_Selected(true);
    ReportProblems(*entity, feature.Id);
    return true;
}

void FeatureWriter::WriteFeatureHead(const Feature& feature, QStringView before) {
    fSession.Line(1, u"<gml:featureMember>");
    fSession.Line(2, u"<", feature.Element, u" gml:id=\"", feature.Id, u"\">");
    const bool needsIdentifier =
        fSession.Edition.Year < 2021 && !before.contains(u"gml:identifier") && FindItem(before, u"idIIP");
    fSession.WriteStructure(
        needsIdentifier ? QStringView(WithIdentifier(before, IdentifierItem(feature.Structure))) : before,
        feature.Prefix, kFeatureIndent);
}

void FeatureWriter::ReportProblems(const Entity& entity, const QString& id) {
    fSession.Problems.removeDuplicates();
    for (const QString& problem : std::exchange(fSession.Problems, {}))
        Report(problem, TEntityError::kError, entity, id);
}

}  // namespace morvel::gml
