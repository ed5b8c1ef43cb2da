#include "APPS/Morvel/gml/ExportRules.h"

#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

using misc::FindXDataValue;

namespace morvel {
namespace {

bool Same(QStringView a, QStringView b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

bool MayLackCode(const cad::ICadModelEntity& entity, const misc::TGM_rule& rule, bool onlyWithAttributes) {
    if (!onlyWithAttributes) return entity.Get_XDataString().isEmpty();
    return GmlCoverSurfaces && rule.DestType != u"GM_Point" && rule.CoverSet == u"1" && cad::IsPolylineEntity(entity);
}

}  // namespace

bool IsCoverSetObject(const cad::ICadModelEntity& entity, const misc::TGM_rule& rule) {
    const int type = entity.Get_EntityType();
    if (rule.DestType == u"GM_Curve") return cad::IsLinearEntity(entity);
    if (rule.DestType == u"GM_Point") return type == cad::kSymbol;
    if (rule.DestType == u"GM_MultiCurve") return type == cad::kComplex || cad::IsLinearEntity(entity);
    if (rule.DestType == u"GM_MultiPoint") return type == cad::kPolyline || type == cad::kComplex;
    return rule.DestType != u"CoverSet";
}

bool EntityFitsGmlRule(const cad::ICadModelEntity& entity, const misc::TGM_rule& rule) {
    const ExportRuleIndex::Look look(rule);
    return look.FitsLayer(entity.Get_LayerName()) &&
           look.Fits(entity, FindXDataValue(entity.Get_XDataString(), u"KOD"), GmlOnlyWithAttributes);
}

ExportRuleIndex::Look::Look(const misc::TGM_rule& rule)
    : Rule(&rule),
      Code(FindXDataValue(rule.EntityProps, u"KOD")),
      Layer(FindXDataValue(rule.EntityProps, u"LA")),
      Style(FindXDataValue(rule.EntityProps, u"LS")),
      Symbol(FindXDataValue(rule.EntityProps, u"SN")) {}

bool ExportRuleIndex::Look::FitsLayer(const QString& layer) const {
    if (!Layer) return true;
    if (!layer.endsWith(*Layer, Qt::CaseInsensitive)) return false;
    const QStringView before = QStringView(layer).chopped(Layer->size());
    return before.isEmpty() || Same(before, u"_USUNIETE_") || Same(before, u"_NIEAKTUALNE_");
}

bool ExportRuleIndex::Look::Fits(const cad::ICadModelEntity& entity, const std::optional<QString>& code,
                                 bool onlyWithAttributes) const {
    if (Code && !(code ? Same(*code, *Code) : MayLackCode(entity, *Rule, onlyWithAttributes))) return false;
    if (Style && entity.Get_Linetype() != *Style) return false;
    const auto* symbol = Symbol ? dynamic_cast<const cad::ICadModelSymbolEntity*>(&entity) : nullptr;
    return !Symbol || (symbol && Same(symbol->Get_Name(), *Symbol));
}

ExportRuleIndex::ExportRuleIndex(const GmlRuleList& rules) : fLooks(rules.begin(), rules.end()) {}

const std::vector<const ExportRuleIndex::Look*>& ExportRuleIndex::LooksOn(const QString& layer) const {
    if (!fByLayer.contains(layer)) {
        std::vector<const Look*>& looks = fByLayer[layer];
        for (const Look& look : fLooks)
            if (look.FitsLayer(layer)) looks.push_back(&look);
    }
    return fByLayer[layer];
}

std::vector<const misc::TGM_rule*> ExportRuleIndex::RulesFitting(const cad::ICadModelEntity& entity,
                                                                 bool onlyWithAttributes) const {
    const auto code = FindXDataValue(entity.Get_XDataString(), u"KOD");
    std::vector<const misc::TGM_rule*> rules;
    for (const Look* look : LooksOn(entity.Get_LayerName()))
        if (look->Fits(entity, code, onlyWithAttributes)) rules.push_back(look->Rule);
    return rules;
}

bool ExportRuleIndex::HasCode(const QString& code) const {
    return std::ranges::any_of(fLooks, [&](const Look& look) { return look.Code && Same(*look.Code, code); });
}

bool ExportRuleIndex::HasLayer(const QString& layer) const {
    return std::ranges::any_of(LooksOn(layer), [](const Look* look) { return look->Layer.has_value(); });
}

}  // namespace morvel
