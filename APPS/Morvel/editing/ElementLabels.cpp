#include "APPS/Morvel/editing/ElementLabels.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/editing/Surfaces.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/LabelTexts.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/templates/EntityTemplates.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

using namespace editing;
using std::numbers::pi;

constexpr int kShortPause = 500, kLongPause = 1000;

QString ClassOf(const TCadObjTemplate& t) {
    return t.GML_NsId.isEmpty() ? t.GML_El_Name : t.GML_NsId + u':' + t.GML_El_Name;
}

bool IsUtilityLine(const TCadObjTemplate& t) {
    return misc::CheckGesutLinearClass(ClassOf(t)) != misc::GesutLinearClass::None;
}

// What the template fixes follows what the object has; the places that it leaves to the user say nothing.
QString AllAttributes(const ICadModelEntity& entity, const TCadObjTemplate& t) {
    QString attributes = entity.Get_XDataString();
    for (const TemplateAttribute& attribute : AttributesOf(t))
        if (attribute.IsFixed) misc::AppendXDataValue(attributes, attribute.Name, attribute.Default);
    return attributes;
}

QString UtilityLabelOf(const ICadModelEntity& line, const TCadObjTemplate& t) {
    return BuildUtilityLineLabel(AllAttributes(line, t), ClassOf(t), {});
}

bool IsBuilding(const TCadObjTemplate& t) { return ClassOf(t).endsWith(u"_Budynek"); }

// Others needn't wait for the map.
BuildingBlocks BlocksAround(const ICadModelEntity& object, const TCadObjTemplate& t) {
    return BuildingBlocks(IsBuilding(t) ? *ReadMapAround(object) : *std::make_shared<CmEntities>());
}

QString LabelTextOf(const ICadModelEntity& entity, const TCadObjTemplate& t, const BuildingBlocks& blocks) {
    if (IsUtilityLine(t)) return UtilityLabelOf(entity, t);
    const QString attributes = AllAttributes(entity, t);
    const QString fixed = t.TextProperties.TextDefaultValueOrEmpty();
    const QString text = fixed.isEmpty() ? BuildObjectLabelText(attributes, ClassOf(t), blocks, entity) : fixed;
    const QString& shown = t.TextProperties.AttrName;  // the height of a point
    if (!text.isEmpty() || shown.isEmpty() || StoredValue(misc::GetXDataValue(attributes, shown)).contains(u'$'))
        return text;
    return gml::LabelOfAttribute(attributes, shown);
}

// ------------------------------------------------------------------------------------------------------------ heights

// Of the segment along which the height of a vertex is written, clockwise.
double HeightTextAngle(Vertices line, size_t i) {
    const auto towards = [&](size_t other) { return -line[i].AzimuthTo(line[other]); };
    if (i == 0) return towards(1);
    if (i + 1 == line.size()) return towards(i - 1);
    const double back = towards(i - 1), ahead = towards(i + 1);
    return !IsRightwardAngle(ahead) || (IsRightwardAngle(back) && line[i - 1].X > line[i + 1].X) ? back : ahead;
}

Ref<ICadModelTextEntity> AddHeightText(ICadModelEntities& to, const QString& height, const TCadPoint3D& vertex,
                                       double clockwise, const TCadObjTemplate& t) {
    constexpr int kMiddleLeft = 9, kMiddleRight = 11;
    const double gap = HasTemplateTextHeight(t) ? t.TextProperties.EffectiveTextHeight() / 2 : 0.5;
    const auto text = to.AddText(height, TCadPoint3D{gap, 0}.RotateAboutOrigin(-clockwise).Add(vertex), 1);
    ApplyTemplateToEntity(*text, t, true);
    text->Set_Mask(true);
    text->Set_Rotation(IsRightwardAngle(clockwise) ? -clockwise : -clockwise - pi);
    text->Set_Alignment(IsRightwardAngle(clockwise) ? kMiddleLeft : kMiddleRight);
    return text;
}

// The catalogue names the height point of a network "RZEDNA_" and its letter, and that of all others "RZEDNA".
TCadObjTemplate HeightTemplateFor(const ICadModelEntity& line, const TCadObjTemplate& t) {
    const QString letter = GetUtilityNetworkLetter(AllAttributes(line, t), ClassOf(t), line.Get_LayerName());
    const TCadObjTemplate own = Morvel().Templates().FindRelatedTemplateById(t, u"RZEDNA_"_s + letter);
    return IsTemplateAssigned(own) ? own : Morvel().Templates().FindRelatedTemplateById(t, u"RZEDNA"_s);
}

// A chamber's cover and bottom may be listed in one place, and only the surveyor knows which of them is the pipe.
QStringList OtherHeightsListedAt(const ICadModelEntities& heights) {
    std::vector<TCadPoint3D> places;
    for (const Ref<ICadModelEntity>& entity : heights)
        if (const auto symbol = As<ICadModelSymbolEntity>(entity)) places.push_back(symbol->Get_InsertionPoint());
    QStringList others;
    gis::ForEachGeoPoint(Morvel().Tables, [&](const gis::TGeoPoint& point) {
        const auto isOther = [&](const TCadPoint3D& p) {
            return std::hypot(p.X - point.Y, p.Y - point.X) <= kListedWithin && std::abs(p.Z - point.H) > 0.01;
        };
        if (point.HasZ() && std::ranges::any_of(places, isOther))
            others << u"%1 (%2)"_s.arg(point.name, misc::FloatToStrInv(point.H));
    });
    return others;
}

void OfferMissingHeights(const ICadModelPolylineEntity& line, const TCadObjTemplate& t) {
    const TCadObjTemplate symbol = HeightTemplateFor(line, t);
    if (!IsTemplateAssigned(symbol)) return;
    const Ref<ICadModelEntities> heights = BuildMultiLevelLabel(
        line, symbol,
        symbol.TextCadProperties.Layer.isEmpty() ? Morvel().Templates().FindTextTemplate(symbol) : symbol);
    if (heights->IsEmpty()) return;
    QString question =
        u"Czy wstawić brakujące rzędne (%1) na wszystkich załamaniach przewodu?"_s.arg(heights->Count() / 2);
    if (const QStringList others = OtherHeightsListedAt(*heights); !others.isEmpty())
        question += u"\nW tych miejscach są w wykazie także inne wysokości, których program nie wstawi: "_s +
                    others.join(u", ");
    if (!Confirm(question)) return;
    Morvel().MrvLoadBlockDef(symbol.SymbolName);
    HostCommand::BeginUndoStep();
    if (const TransferResult drawn = CadInsertEntitiesWithRelations(heights); !drawn) ShowError(drawn.Message);
}

// --------------------------------------------------------------------------------------------------------- head lines

std::optional<HeadLine> HeadLineBetween(TCadPoint3D a, TCadPoint3D b, int precisionMode, double textWidth) {
    if (std::tie(a.X, a.Y) > std::tie(b.X, b.Y)) std::swap(a, b);
    const double length = a.DistanceHorizontal(b);
    if (length < kZeroLength) return std::nullopt;
    return HeadLine{MrvCzolowka(precisionMode, length), PointFromStationOffset(a, b, length / 2, 0.2 * textWidth),
                    a.AzimuthTo(b)};
}

// Writes them with the host's active look, in one batch.
class HeadLinePen {
public:
    HeadLinePen() {
        constexpr int kBottomCentre = 13;
        CadSetTextJustification(kBottomCentre);
        CadGetActiveSettings(fActive);
    }

    double TextWidth() const { return fActive.TextWidth; }

    void Write(const HeadLine& headLine) const {
        const TCadPoint3D& at = headLine.Position;
        CadSetActiveAngle(-qRadiansToDegrees(headLine.Direction));
        if (CadPlaceText(headLine.Text, at.Y, at.X, at.Z) <= 0)
            throw std::runtime_error("Nie udało się wstawić tekstu.");
    }

private:
    const HostBatch fBatch;  // first, since the bridge forgets the justification when a batch begins
    TCadActiveSettings fActive;
};

// --------------------------------------------------------------------------------------------- one pick after another

class LabelTool {
public:
    explicit LabelTool(bool alongAxis) : fAlongAxis(alongAxis) {}

    void Label(const PickedElement& pick) {
        const bool hasLabel = Morvel().GetTemplatesForEntity(*pick.Entity, fMain, fLabel);
        if (!IsTemplateAssigned(fMain)) return PromptAndWait(u"Nie rozpoznano elementu"_s, kShortPause);
        if (!hasLabel) return PromptAndWait(u"Element nie ma zdefiniowanego opisu"_s, kShortPause);

        const auto text = As<ICadModelTextEntity>(pick.Entity);
        const QString link = text ? misc::GetXDataValue(AsReadWithMap(text)->Get_XDataString(), u"LINK") : QString();
        const Ref<ICadModelEntity> object = !text            ? pick.Entity
                                            : link.isEmpty() ? nullptr
                                                             : CadReadElementByHandle(link);
        fAttributes = object && Morvel().Config.AttributeMode ? LabelAttributes(*object) : QString();
        if (!IsUtilityLine(fMain)) return LabelObject(object, text);
        if (text) return PromptAndWait(u"Wskaż miejsce na przewodzie w innym miejscu"_s, kShortPause);
        if (const auto line = As<ICadModelPolylineEntity>(object)) LabelUtilityLine(*line, pick.Point);
    }

private:
    void LabelUtilityLine(const ICadModelPolylineEntity& line, const TCadPoint3D& at) {
        Morvel().SetActiveTemplate(fLabel, true, true);
        Morvel().OpisPrzewoduWPunkcieLubWiele(fAllowMultiple, at, line.Coordinates(), UtilityLabelOf(line, fMain),
                                              fAttributes);
        OfferMissingHeights(line, fMain);
    }

    void LabelObject(const Ref<ICadModelEntity>& object, const Ref<ICadModelTextEntity>& pickedText) {
        QString text = fMain.TextProperties.TextDefaultValueOrEmpty();
        if (text.isEmpty())
            text =
                pickedText ? pickedText->Get_TextString() : LabelTextOf(*object, fMain, BlocksAround(*object, fMain));
        // MicroStation's text editor would offer the text before it.
        if (text.isEmpty() && Bridge().IsUstn()) return PromptAndWait(u"Element nie ma treści opisu"_s, kShortPause);
        fLabel.TextProperties.DefaultValue = text;

        if (object && (fMain.UserCommand.contains(u"$OPIS") || fMain.UserCommandAfter.contains(u"$OPIS"))) {
            Morvel().DescribedHandle = object->Get_Handle();
            Morvel().ExecuteTemplate(fMain, Workspace::kRecognised);
        } else if (fAlongAxis) {
            LabelAxis(object, text);
        } else {
            Morvel().ExecuteTemplate(fLabel, Workspace::kDraw, {text, fAttributes});
        }
    }

    void LabelAxis(const Ref<ICadModelEntity>& object, const QString& text) const {
        constexpr double kSpacing = 50;
        if (!object || !IsClosedShape(*object))
            return PromptAndWait(u"Narzędzie obsługuje tylko polilinie zamknięte"_s, kLongPause);
        if (const auto line = As<ICadModelPolylineEntity>(object)) CloseAsItsTemplateSays(*line);
        const Ref<ICadModelEntities> labels = std::make_shared<CmEntities>();
        if (text.isEmpty() || PlaceLabelAlongCenterLine(*labels, *object, text, fLabel.CadProperties,
                                                        fMain.TextProperties, kSpacing) <= 0)
            return PromptAndWait(u"Nie udało się ustalić miejsca wstawienia tekstów"_s, kLongPause);
        for (const Ref<ICadModelEntity>& label : *labels) label->Set_XDataString(fAttributes);
        DrawInHost(labels);
    }

    const bool fAlongAxis;
    bool fAllowMultiple = true;
    QString fAttributes;  // of the new labels
    TCadObjTemplate fMain, fLabel;
};

}  // namespace

void InsertElementLabel(bool alongAxis) {
    const HostCommand command(u"Wstaw opis elementu"_s);
    LabelTool tool(alongAxis);
    while (const auto pick = PickElement(u"Wskaż element do opisania:"_s)) tool.Label(*pick);
}

void LabelElements(const ICadModelEntities& source, ICadModelEntities& target, double spacing) {
    bool hasBuildings = false;  // whose blocks needn't be selected
    for (const Ref<ICadModelEntity>& entity : source)
        hasBuildings = hasBuildings || IsBuilding(Morvel().GetTemplateForEntity(*entity));
    const BuildingBlocks blocks(hasBuildings ? *ReadMapFromHost().Entities : source);
    platform::Progress progress(u"Opisywanie elementów"_s, source.Count());
    for (const Ref<ICadModelEntity>& entity : source) {
        progress.Step();
        TCadObjTemplate main, label;
        if (!Morvel().GetTemplatesForEntity(*entity, main, label)) continue;
        if (const auto line = As<ICadModelPolylineEntity>(entity)) CloseAsItsTemplateSays(*line);
        if (const QString text = LabelTextOf(*entity, main, blocks); !text.isEmpty())
            PlaceLabelAlongCenterLine(target, *entity, text, label.CadProperties, main.TextProperties, spacing);
    }
}

void LabelSelectedElements(double spacing) {
    const HostCommand command({}, HostCommand::kPaletteStays);
    const Ref<ICadModelEntities> labels = std::make_shared<CmEntities>();
    LabelElements(*ReadDrawing(true), *labels, spacing);
    if (labels->IsEmpty()) return Prompt(u"Nie zaznaczono elementów, które mają opis."_s);
    DrawInHost(labels);
}

std::vector<HeadLine> HeadLinesOf(const ICadModelPolylineEntity& line, int precisionMode, double textWidth) {
    const auto* polyarc = dynamic_cast<const ICadModelPolyarcEntity*>(&line);
    const int count = line.CoordinatesCount();
    std::vector<HeadLine> headLines;
    for (int i = 0; i < count - (line.Get_Closed() ? 0 : 1); ++i) {
        if (polyarc && polyarc->GetBulge(i) != 0) continue;
        if (const auto headLine =
                HeadLineBetween(line.Get_Vertex(i), line.Get_Vertex((i + 1) % count), precisionMode, textWidth))
            headLines.push_back(*headLine);
    }
    return headLines;
}

void DrawHeadLinesOnSelectedLines() {
    const HostCommand command({}, HostCommand::kPaletteStays);
    const Ref<ICadModelEntities> selected = ReadDrawing(true);
    if (selected->IsEmpty()) return Prompt(u"Nie zaznaczono żadnych linii."_s);
    ResolveTextLinks(*selected);

    const HeadLinePen pen;
    platform::Progress progress(u"Czołówki"_s, selected->Count());
    for (const Ref<ICadModelEntity>& entity : *selected) {
        progress.Step();
        if (const auto line = As<ICadModelPolylineEntity>(entity))
            for (const HeadLine& headLine : HeadLinesOf(*line, HeadLinePrecisionMode, pen.TextWidth()))
                pen.Write(headLine);
    }
    CadSetActiveAngle(0);
}

void DrawHeadLinesBetweenPicks(int precisionMode) {
    const HostCommand command(u"Czołówka"_s);
    auto from = PickPoint(u"Wskaż pierwszy punkt"_s);
    while (const auto to = from ? PickPoint(u"Wskaż następny punkt"_s) : std::nullopt) {
        const HeadLinePen pen;
        if (const auto headLine = HeadLineBetween(*from, *to, precisionMode, pen.TextWidth())) pen.Write(*headLine);
        CadSetActiveAngle(0);
        from = to;
    }
}

void DrawHeadLinesOfTemplate(const UserCall& call) {
    DrawHeadLinesBetweenPicks(HeadLineSettingsForAll ? HeadLinePrecisionMode
                                                     : int(call.Number(0, HeadLinePrecisionMode)));
}

bool IsRightwardAngle(double angle) { return angle >= -pi / 2 && angle < pi / 2; }

Ref<ICadModelEntities> BuildMultiLevelLabel(const ICadModelPolylineEntity& line, const TCadObjTemplate& symbolTemplate,
                                            const TCadObjTemplate& textTemplate) {
    const Ref<ICadModelEntities> result = std::make_shared<CmEntities>();
    const Vertices vertices = line.Coordinates();
    const QString heightKey = misc::SharedAttributeSettings().GesutSchemaVersion == 3 ? u"rzedna"_s : u"rzednaGory"_s;
    const auto isHeightSymbol = [&](const ICadModelEntity& entity) {
        const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity);
        return symbol && symbol->Get_Name().compare(symbolTemplate.SymbolName, Qt::CaseInsensitive) == 0 &&
               symbol->Get_LayerName() == symbolTemplate.CadProperties.Layer;
    };
    TCadObjTemplate scaled = symbolTemplate;
    scaled.SymbolScale *= Morvel().DefaultSymbolScale();
    const QString ofNew = Morvel().AttributesOfNew(symbolTemplate);

    std::optional<NearbyEntities> drawn;  // read only when a vertex has a height
    int counter = 100;
    for (size_t i = 0; i < vertices.size() && vertices.size() > 1; ++i) {
        const auto z = Morvel().FindPointHeightInTables(vertices[i].Y, vertices[i].X);
        if (!z) continue;
        const TCadPoint3D at{vertices[i].X, vertices[i].Y, *z};
        if (!drawn) drawn.emplace(*ReadMapAround(line));
        constexpr double kReach = kSamePointTolerance;
        if (drawn->FindClosest({at.X - kReach, at.Y - kReach}, {at.X + kReach, at.Y + kReach}, isHeightSymbol))
            continue;

        const QString height = misc::FloatToStrInv(at.Z);
        const auto symbol = result->InsertBlock(at, symbolTemplate.SymbolName, 1, 1, 1, 0);
        ApplyTemplateToEntity(*symbol, scaled, true);
        symbol->Set_Handle(QString::number(counter++));
        const auto text = AddHeightText(*result, height, at, HeightTextAngle(vertices, i), textTemplate);
        text->Set_Handle(QString::number(counter++));
        text->Set_XDataString(u"LINK="_s + symbol->Get_Handle());
        QString attributes = ofNew;
        misc::SetXDataValue(attributes, heightKey, TextReference(text->Get_Handle(), height));
        symbol->Set_XDataString(attributes);
    }
    return result;
}

}  // namespace morvel
