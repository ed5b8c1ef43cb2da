// What an import draws beside the objects of the file.
#include <numbers>

#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/catalogue/GmlRules.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "APPS/Morvel/exchange/ImportedObjects.h"
#include "APPS/Morvel/gml/RulesProcessor.h"
#include "APPS/Morvel/strokes/Hatches.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/ComplexEntity.h"
#include "COMMON/CAD/objects/Relations.h"
#include "COMMON/CAD/objects/Schema.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using namespace cad;
using namespace cad::objects;

namespace morvel {
namespace {

const struct {
    int level, color;
    const char* layer;
} kAccuracyLevels[] = {{2000, 72, "GST 2 (Abweichung bis 2 cm)"}, {2100, 72, "GST 2 (Abweichung bis 3 cm)"},
                       {2200, 40, "GST 2 (Abweichung bis 6 cm)"}, {2300, 40, "GST 2 (Abweichung bis 10 cm)"},
                       {3000, 1, "GST 3 (Abweichung bis 30 cm)"}, {3100, 1, "GST 3 (Abweichung bis 60 cm)"},
                       {3200, 1, "GST 3 (Abweichung bis 1 m)"},   {3300, 1, "GST 3 (Abweichung bis 5 m)"},
                       {5000, 1, "GST 5 (Abweichung bis 5 m)"}};

class TemplateDrawings {
public:
    TemplateDrawings(const ICadModelEntities& imported, ICadModelEntities& groups, double symbolScale)
        : fImported(imported), fGroups(groups), fSymbolScale(symbolScale) {}

    void AddFor(const Ref<ICadModelEntity>& entity) {
        const QString attributes = entity->Get_XDataString();
        if (Schema() == k2015 && attributes.contains(u"zLatarnia=true")) return AddLantern(*entity);
        const QString code = misc::GetXDataValue(attributes, u"KOD");
        if (code == u"EGBP15")
            AddDirection(attributes);
        else if (IsOneOf(code,
                         {u"WSQ", u"WSG", u"BUBZ01", u"BUBZ02", u"BUBZ03_01", u"OTRU", u"OTRK", u"OTWW", u"OTWG"}))
            AddSlopeHatch(*entity, code);
        else
            AddByUserCommand(entity, code);
    }

    const Ref<ICadModelEntities> singles = std::make_shared<CmEntities>();

private:
    void AddSymbol(const QString& props, const TCadPoint3D& place, double rotation) {
        if (props.isEmpty()) return;  // the catalogue has no such symbol
        const auto symbol = singles->InsertBlock(place, {}, fSymbolScale, fSymbolScale, fSymbolScale, rotation);
        TCadModelRulesProcessor::ApplyPropsToEntity(props, *symbol);
    }

    void AddLantern(const ICadModelEntity& pole) {
        if (const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&pole))
            AddSymbol(fRules.lantern, symbol->Get_InsertionPoint(), symbol->Get_Rotation());
        else if (const auto* outline = dynamic_cast<const ICadModelPolylineEntity*>(&pole))
            AddSymbol(fRules.lantern, TPointListTools::CenterOfMass(outline->Coordinates()), 0);
    }

    void AddDirection(const QString& attributes) {
        QString text = misc::GetXDataValue(attributes, u"poliliniaKierunkowa");
        TPointList list;
        if (!StripXyzMarker(text) || !TPointListTools::AddXYZSpaceSeparatedText(list, text) || list.Count() < 2) return;
        const Vertices line = list;
        const double direction = std::atan2(line[1].Y - line[0].Y, line[1].X - line[0].X);
        AddSymbol(fRules.direction, line[0], NormalizeAngle(direction - std::numbers::pi / 2));
    }

    void AddSlopeHatch(const ICadModelEntity& slope, const QString& code) {
        TCadPoint3DArray toe, crest;
        if (SplitEscarpmentOutline(slope, toe, crest) != kEscarpmentSplit) return;
        const bool isPlain = code == u"OTRK" || code == u"WSQ" || (Schema() == k2015 && code == u"BUBZ02");
        const Ref<ICadModelEntities> strokes = std::make_shared<CmEntities>();
        for (const auto& [from, to] : ComputeSlopeHatchLines(crest, toe, 0, kSlopeStrokes))
            TCadModelRulesProcessor::ApplyPropsToEntity(fRules.slopeHatch[isPlain ? 0 : 1],
                                                        *strokes->Add3DPoly(TCadPoint3DArray{from, to}));
        if (strokes->Count() > 1) strokes->Set_Handle(u"Skarpa"_s);
        Keep(*strokes);
    }

    void AddByUserCommand(const Ref<ICadModelEntity>& entity, const QString& code) {
        const auto style = std::ranges::find(fRules.specialStyles, code, &ImportRules::SpecialStyle::code);
        if (style == fRules.specialStyles.end()) return;
        const TCadObjTemplate t = Morvel().Templates().FindTemplateByLongId(style->longId);
        const Ref<ICadModelEntities> made = std::make_shared<CmEntities>();
        Morvel().ExecuteUserCommand(t.UserCommandAfter.isEmpty() ? t.UserCommand : t.UserCommandAfter, t,
                                    {fImported, entity, *made});
        Keep(*made);
    }

    // A collection with a handle becomes a group.
    void Keep(const ICadModelEntities& made) {
        if (made.IsEmpty()) return;
        if (made.Get_Handle().isEmpty()) return singles->AddCollection(made);
        const auto group = std::make_shared<CmComplexEntity>();
        group->CopyPropertiesFromEntity(*made.Item(0));
        group->Get_Members()->AddCollection(made);
        if (Bridge().IsUstn()) group->Set_Handle(made.Get_Handle());
        fGroups.AddObject(group);
    }

    const ImportRules fRules = GmCreateImportRules(Morvel().Templates());
    const ICadModelEntities& fImported;
    ICadModelEntities& fGroups;
    const double fSymbolScale;
};

}  // namespace

void AddAdvPrecisionMarkers(ICadModelEntities& entities) {
    for (int i = 0, count = entities.Count(); i < count; ++i) {
        const Ref<ICadModelEntity> entity = entities.Item(i);
        entity->Set_LayerName(entity->Get_LayerName().remove(u"_nierozpoznane_"_s));
        const auto point = As<ICadModelSymbolEntity>(entity);
        const auto level = platform::ReadInt(misc::GetXDataValue(entity->Get_XDataString(), u"genauigkeitsstufe"));
        if (!point || !level) continue;
        const auto marker = entities.InsertBlock(point->Get_InsertionPoint(), u"DOT"_s, 2, 2, 2, 0);
        for (const auto& known : kAccuracyLevels)
            if (known.level == *level) {
                marker->Set_Color(known.color);
                marker->Set_LayerName(known.layer);
            }
    }
}

void AddTemplateDrawings(ICadModelEntities& entities, ICadModelEntities& groups, double symbolScale) {
    if (Schema() == k2013) return;
    TemplateDrawings drawings(entities, groups, symbolScale);
    platform::Progress progress(u"Kreślenie wypełnień"_s, entities.Count());
    for (const Ref<ICadModelEntity>& entity : entities) {
        progress.Step();
        if (IsCurrentObject(*entity)) drawings.AddFor(entity);
    }
    entities.AddCollection(*drawings.singles);
}

}  // namespace morvel
