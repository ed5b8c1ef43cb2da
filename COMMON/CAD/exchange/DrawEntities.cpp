#include "COMMON/CAD/exchange/DrawEntities.h"

#include <QScopedValueRollback>

#include "COMMON/CAD/bridge/ActiveProperties.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/DrawingHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "COMMON/CAD/bridge/WatchedWork.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/exchange/DrawingLinks.h"
#include "COMMON/CAD/exchange/ElementVertices.h"
#include "COMMON/CAD/exchange/TextsAndBlocks.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

namespace cad {
using namespace drawing;
namespace {

void ActivateLayerAndColor(const ICadModelEntity& entity, int color) {
    CadSetActiveLayer(entity.Get_LayerName().isEmpty() ? u"0"_qs : entity.Get_LayerName());
    CadSetColor(color);
}

void ActivateProperties(const ICadModelEntity& entity) {
    const int type = entity.Get_EntityType();
    ActivateLayerAndColor(entity, type == kNoGeometry ? 255 : HostColorOf(entity));
    if (type == kNoGeometry) return;
    CadSetLineStyle(type == kText ? u"0"_qs : entity.Get_Linetype());
    CadSetLineWeight(LineweightToUstnWeight(entity.Get_Lineweight()));
}

// The model's axes are the host's, and the bridge takes north first.
int PlacePoint(const TCadPoint3D& at) { return CadPlacePoint(at.Y, at.X, at.Z); }

int PlaceLine(const ICadModelPolylineEntity& line, bool closeByVertex) {
    const Vertices given = line.Coordinates();
    TCadPoint3DArray vertices(given.begin(), given.end());
    if (vertices.size() < 2) return 0;
    if (closeByVertex && vertices.front() != vertices.back()) vertices.push_back(vertices.front());
    return PlacePolyline(vertices);
}

int PlacePolyarc(const ICadModelPolyarcEntity& line) {
    std::vector<double> north, east, bulges;
    for (int i = 0; i < line.CoordinatesCount(); ++i) {
        north.push_back(line.Get_Vertex(i).Y);
        east.push_back(line.Get_Vertex(i).X);
        bulges.push_back(line.GetBulge(i));
    }
    return north.size() < 2 ? 0 : CadPlacePolyarc(north, east, {}, bulges, int(north.size()), line.Get_Closed());
}

// The AutoCAD family has no command for it, so chords stand in.
int PlaceCurve(const EllipticArc& arc) {
    const int result = PlaceEllipse(arc);
    if (result != 0 || !Bridge().IsAcadFamily() || !(arc.primaryRadius > 0)) return result;
    const bool isFinite = AreFinite({}, {arc.primaryRadius, arc.secondaryRadius, arc.sweep});
    return isFinite ? PlacePolyline(arc.Chords()) : 0;
}

int PlaceArc(const ICadModelArcEntity& arc) {
    return PlaceCurve({arc.Get_InsertionPoint(), arc.Get_Radius(), arc.Get_Radius(), 0, Degrees(arc.Get_StartAngle()),
                       Degrees(arc.Get_SweepAngle())});
}

// The model's rotation is an azimuth here, and its sweep runs clockwise.
int PlaceModelEllipse(const ICadModelEllipseEntity& ellipse) {
    return PlaceCurve({ellipse.Get_InsertionPoint(), ellipse.Get_MajorRadius(), ellipse.Get_MinorRadius(),
                       90 - Degrees(ellipse.Get_Rotation()), Degrees(ellipse.Get_StartAngle()),
                       ellipse.HasSweep() ? -Degrees(ellipse.Get_SweepAngle()) : 0});
}

int PlaceCircle(const ICadModelCircleEntity& circle) {
    const TCadPoint3D center = circle.Get_InsertionPoint();
    return CadPlaceCircle(center.Y, center.X, center.Z, circle.Get_Radius());
}

int PlaceSymbol(const ICadModelSymbolEntity& symbol) {
    const TCadPoint3D at = symbol.Get_InsertionPoint();
    CadSetActiveAngle(-Degrees(symbol.Get_Rotation()));
    if (symbol.Get_Name().isEmpty()) return PlacePoint(at);
    return CadPlaceCell(symbol.Get_Name(), at.Y, at.X, at.Z, symbol.Get_XScale());
}

int PlaceText(const ICadModelTextEntity& text) {
    const TCadPoint3D at = text.Get_InsertionPoint();
    CadSetTextSize(text.Get_Height(), text.Get_Height() * text.Get_ScaleFactor(), 0);
    CadSetActiveAngle(-Degrees(text.Get_Rotation()));
    CadSetTextJustification(text.Get_Alignment());
    return CadPlaceText(text.Get_TextString(), at.Y, at.X, at.Z, {.isMasked = text.Get_Mask()});
}

// Only then can an element be found again: to close it, to learn its handle, to give it attributes.
bool TellsElements() { return Bridge().HasUstnObjects() || Bridge().HasAcadObjects(); }

int Place(const Ref<ICadModelEntity>& entity) {
    ActivateProperties(*entity);
    switch (entity->Get_EntityType()) {
        case kPoint:
            return PlacePoint(As<ICadModelInsertionPointEntity>(entity)->Get_InsertionPoint());
        case kNoGeometry:
            return PlacePoint({});  // so that its attributes have an element
        case kPolyline: {
            const auto line = As<ICadModelPolylineEntity>(entity);
            return PlaceLine(*line, line->Get_Closed() && !TellsElements());
        }
        case kPolyarc:
            return PlacePolyarc(*As<ICadModelPolyarcEntity>(entity));
        case kArc:
            return PlaceArc(*As<ICadModelArcEntity>(entity));
        case kEllipse:
            return PlaceModelEllipse(*As<ICadModelEllipseEntity>(entity));
        case kCircle:
            return PlaceCircle(*As<ICadModelCircleEntity>(entity));
        case kSymbol:
            return PlaceSymbol(*As<ICadModelSymbolEntity>(entity));
        case kText:
            return PlaceText(*As<ICadModelTextEntity>(entity));
        default:
            return 0;
    }
}

// Without an object model arcs become chords, which lie at height 0.
bool LosesHeight(const Ref<ICadModelEntity>& entity) {
    if (const auto line = As<ICadModelPolylineEntity>(entity)) return HasHeights(*line);
    const auto ellipse = As<ICadModelEllipseEntity>(entity);
    const bool isChords = entity->Get_EntityType() == kArc || (ellipse && (ellipse->HasSweep() || !Bridge().IsUstn()));
    return isChords && !TellsElements() && As<ICadModelInsertionPointEntity>(entity)->Get_InsertionPoint().Z != 0;
}

// A key-in would end at these; a text with a semicolon goes by a macro where there are macros.
bool LosesLetters(const Ref<ICadModelEntity>& entity) {
    const auto text = Bridge().IsUstn() && !TellsElements() ? As<ICadModelTextEntity>(entity) : nullptr;
    const auto isLost = [](QChar c) { return c < u' ' || (c == u';' && !Bridge().HasBasic()); };
    return text && std::ranges::any_of(text->Get_TextString(), isLost);
}

struct Element {
    HostValue object;  // empty when the host doesn't tell it
    QString handle;
};

class Drafter {
public:
    struct Options {
        bool setHandle = true, writeXData = false;
        QStringList *handles = nullptr, *texts = nullptr;  // that collect the attribute texts
    };
    Drafter(Options options, DrawLosses& losses) : fOptions(options), fLosses(losses) {}

    std::optional<Element> Draw(const Ref<ICadModelEntity>& entity) {
        const auto complex = As<ICadModelComplexEntity>(entity);
        const std::optional<Element> element = complex ? DrawMembers(*complex) : DrawAlone(entity);
        if (fOptions.setHandle) entity->Set_Handle(element ? element->handle : QString());
        if (!element) return std::nullopt;
        if (const auto symbol = As<ICadModelSymbolEntity>(entity))
            for (const auto& text : WrittenTextsOf(*symbol)) DrawTextOf(*symbol, *element, text);
        DrawLeader(entity, element->handle);
        for (const auto& hole : HolesOf(entity, element->handle)) Draw(hole);
        const QString attributes = entity->Get_XDataString();
        Store(*element, entity->Get_EntityType() == kText ? WithOwnHandle(attributes, element->handle) : attributes);
        return element;
    }

private:
    std::optional<Element> DrawMembers(const ICadModelComplexEntity& complex) {
        std::optional<Element> last;
        const auto members = complex.Get_Members();
        Drafter atOnce({.writeXData = true}, fLosses);
        for (const Ref<ICadModelEntity>& member : *members)
            if (const auto element = atOnce.Draw(member)) last = element;
        if (members->IsEmpty() && !complex.Get_XDataString().isEmpty()) ++fLosses.notDrawn;
        return last;
    }

    std::optional<Element> DrawAlone(const Ref<ICadModelEntity>& entity) {
        std::optional<Element> element = NewElement([&] { return Place(entity); });
        fLosses.notDrawn += !element;
        if (!element) return element;
        fLosses.withoutHeights += LosesHeight(entity);
        fLosses.changedTexts += LosesLetters(entity);
        const auto line = As<ICadModelPolylineEntity>(entity);
        if (line && line->Get_Closed() && !element->object.IsEmpty() && CadCloseElement(element->object) > 0)
            element->handle = CadGetElementHandle(element->object);
        return element;
    }

    // A command that was handed over may have drawn nothing, and then the last element is somebody else's.
    static std::optional<Element> NewElement(const std::function<int()>& place) {
        const HostArray& heldBack = Bridge().GroupHeldBack;
        const size_t heldBefore = heldBack.size();
        const int countBefore = TellsElements() ? CadGetElementCount() : -1;
        if (place() <= 0) return std::nullopt;
        if (heldBack.size() > heldBefore) return Element{heldBack.back()};
        if (countBefore < 0) return Element{};
        if (CadGetElementCount() <= countBefore) return std::nullopt;
        const HostValue object = CadGetLastElement();
        return Element{object, CadGetElementHandle(object)};
    }

    void DrawLeader(const Ref<ICadModelEntity>& entity, const QString& handle) {
        const auto text = As<ICadModelTextEntity>(entity);
        const auto leader = text ? text->Get_Leader() : nullptr;
        if (!leader || leader->CoordinatesCount() < 2) return;
        ActivateLayerAndColor(*leader, HostColorOf(*leader));
        const std::optional<Element> element = NewElement([&] { return PlaceLine(*leader, false); });
        fLosses.notDrawn += !element;
        if (fOptions.setHandle) leader->Set_Handle(element ? element->handle : QString());
        if (element) Store(*element, LinkTo(handle));
    }

    void DrawTextOf(ICadModelSymbolEntity& symbol, const Element& itsElement, const Ref<ICadModelTextEntity>& text) {
        const QString tag = misc::GetXDataValue(text->Get_XDataString(), u"AT");
        const QString key = misc::GetXDataValue(text->Get_XDataString(), u"AL");
        std::optional<Element> element = Drafter({}, fLosses).Draw(text);
        if (!element || element->handle.isEmpty() || itsElement.handle.isEmpty()) return;
        const bool isAttribute = CadTextToBlockAttribute(tag, false, itsElement.object, element->object);
        if (isAttribute) element->handle = CadGetElementHandle(element->object);
        text->Set_XDataString(isAttribute ? QString() : LinkTo(itsElement.handle));
        text->Set_Handle(element->handle);
        Store(*element, text->Get_XDataString());
        ReferToText(symbol, key, *text);
    }

    void Store(const Element& element, const QString& attributes) {
        const bool collects = fOptions.handles && fOptions.texts;
        if (attributes.isEmpty() || !(collects || fOptions.writeXData)) return;
        if (collects && !element.handle.isEmpty()) {
            *fOptions.handles << element.handle;
            *fOptions.texts << attributes;
            if (!fOptions.writeXData) return;
        }
        if (element.object.IsEmpty() || CadWriteElementXData(element.object, kXDataAppName, attributes) <= 0)
            ++fLosses.withoutAttributes;
    }

    Options fOptions;
    DrawLosses& fLosses;
};

// The batch tells only that some failed.
int CountUnwritten(const QStringList& handles, const QStringList& texts) {
    if (handles.isEmpty() || CadWriteElementsXData(kXDataAppName, handles, texts) > 0) return 0;
    int unwritten = 0;
    for (qsizetype i = 0; i < handles.size(); ++i) unwritten += !CadWriteElementXDataByHandle(handles[i], texts[i]);
    return unwritten;
}

// For a host that names no new elements: the attributes of each entity, if each becomes one element and any has some.
QStringList TextsOfUnnamed(const ICadModelEntitiesCollection& entities) {
    const bool isOneEach = std::ssize(ListWrittenObjects(entities)) == entities.Count();
    if (Bridge().HasObjects() || !Bridge().IsAcadOrIcad() || !isOneEach) return {};
    QStringList texts;
    for (const Ref<ICadModelEntity>& entity : entities) texts << entity->Get_XDataString();
    return texts.join(QString()).isEmpty() ? QStringList() : texts;
}

}  // namespace

std::vector<Ref<ICadModelEntity>> drawing::HolesOf(const Ref<ICadModelEntity>& entity, const QString& handle) {
    std::vector<Ref<ICadModelEntity>> holes;
    const auto area = As<const ICadModelPolylineEntity>(entity);
    const auto rings = area ? area->Interiors() : nullptr;
    if (!rings) return holes;
    for (const Ref<ICadModelEntity>& ring : *rings) {
        const Ref<ICadModelEntity>& hole = holes.emplace_back(ring->Copy());
        hole->CopyPropertiesFromEntity(*entity);
        hole->Set_XDataString(LinkTo(handle));
        if (const auto line = As<ICadModelPolylineEntity>(hole)) line->Set_Closed(true);
    }
    return holes;
}

bool drawing::HasHeights(const ICadModelVertexListEntity& line) {
    return std::ranges::any_of(Vertices(line.Coordinates()), [](const TCadPoint3D& vertex) { return vertex.Z != 0; });
}

int drawing::HostColorOf(const ICadModelEntity& entity) {
    return entity.Get_Color() == kByLayer ? -1 : entity.Get_Color();
}

DrawLosses& DrawLosses::operator+=(const DrawLosses& other) {
    notDrawn += other.notDrawn;
    withoutAttributes += other.withoutAttributes;
    withoutHeights += other.withoutHeights;
    changedTexts += other.changedTexts;
    return *this;
}

QString DrawLosses::Message() const {
    QStringList lines;
    if (notDrawn) lines << u"Obiekty, których nie udało się narysować: %1."_qs.arg(notDrawn);
    if (withoutAttributes) lines << u"Obiekty narysowane bez atrybutów: %1."_qs.arg(withoutAttributes);
    if (withoutHeights) lines << u"Linie narysowane bez wysokości: %1."_qs.arg(withoutHeights);
    if (changedTexts) lines << u"Teksty, w których zastąpiono średnik lub koniec wiersza: %1."_qs.arg(changedTexts);
    return lines.join(u'\n');
}

DrawLosses CadDrawEntities(const Ref<ICadModelEntitiesCollection>& Entities) {
    const Connection connection;
    if (!connection) return {.notDrawn = Entities->Count()};
    const QScopedValueRollback toItsEnd(HostWorkIsWatched, false);
    DrawLosses losses;
    QStringList handles, texts;
    const QStringList ofUnnamed = TextsOfUnnamed(*Entities);
    const std::optional unnamed = ofUnnamed.isEmpty() ? std::nullopt : std::optional<NewElements>(std::in_place);
    {
        const bool wasBatch = Bridge().BatchMode;
        SetCadBatchMode(true);
        const auto endBatch = qScopeGuard([&] { Try([&] { SetCadBatchMode(wasBatch); }); });
        Drafter drafter({.handles = &handles, .texts = &texts}, losses);
        for (const Ref<ICadModelEntity>& entity : *Entities) drafter.Draw(entity);
    }
    losses.withoutAttributes += CountUnwritten(handles, texts);
    if (unnamed) losses.withoutAttributes -= unnamed->Write(kXDataAppName, ofUnnamed);
    return losses;
}

DrawLosses CadDrawEntity(const Ref<ICadModelEntity>& Entity) {
    return CadDrawModelEntity(Entity, true, true, false, nullptr, nullptr);
}

DrawLosses CadDrawModelEntity(const Ref<ICadModelEntity>& Entity, bool SetHandle, bool WriteXData, bool Collect,
                              QStringList* Handles, QStringList* Texts) {
    const Connection connection;
    if (!connection) return {.notDrawn = 1};
    DrawLosses losses;
    Drafter({SetHandle, WriteXData, Collect ? Handles : nullptr, Collect ? Texts : nullptr}, losses).Draw(Entity);
    return losses;
}

}  // namespace cad
