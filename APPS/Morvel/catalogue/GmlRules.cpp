#include "APPS/Morvel/catalogue/GmlRules.h"

#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using cad::TCadObjTemplate;
using misc::TGM_rule;

namespace morvel {
namespace {

QString LookOf(cad::TCadProperties look, const QString& suffix = {}) {
    if (!look.HasExplicitColor()) look.Color = 256;  // by layer; without a number it would be 0, by block
    return cad::CadPropertiesToString(
        look, suffix, {.Linetype = !look.Linetype.isEmpty(), .Lineweight = look.HasExplicitLineweight()});
}

QString LabelOf(const TCadObjTemplate& t) {
    const bool hasOwnLook = !t.TextCadProperties.Layer.isEmpty();
    QString text = LookOf(hasOwnLook ? t.TextCadProperties : t.CadProperties, u"_"_s) + u';' +
                   cad::TextPropertiesToString(t.TextProperties, u"_"_s);
    if (const QString& shown = t.TextProperties.AttrName; !shown.isEmpty())
        text += u";AT="_s + misc::DictionaryShortValue(u"MAIN"_s, shown) + u";AL="_s + shown;
    return text;
}

QString ConditionsOf(const TCadObjTemplate& t) {
    QStringList conditions;
    for (const TemplateAttribute& attribute : AttributesOf(t))
        if (attribute.IsFixed) conditions << attribute.Name + u'=' + attribute.Default;
    return conditions.join(u';');
}

QString AllAttributesOf(const TCadObjTemplate& t) { return t.GML_Childs; }

std::vector<TGM_rule> RulesOf(const cad::TCadObjTemplateBase& templates, const QString& bases,
                              QString (*childElements)(const TCadObjTemplate&)) {
    std::vector<TGM_rule> rules;
    for (const TCadObjTemplate& t : templates) {
        if (!t.Enabled || t.GML_Target.isEmpty() || (!bases.isEmpty() && !bases.contains(t.GML_Base))) continue;
        rules.push_back({.EntityProps = EntityPropsOf(t),
                         .DestType = t.GML_Target,
                         .XML_Base = t.GML_Base,
                         .XML_NsId = t.GML_NsId,
                         .XML_ElementName = t.GML_NsId + u':' + t.GML_El_Name,
                         .XML_ChildElements = childElements(t),
                         .CoverSet = t.CoverSet,
                         .GPPT = t.GPPT});
    }
    // A height point takes its rule from the object that it belongs to, which must have been recognised by then.
    std::ranges::stable_partition(rules, [](const TGM_rule& rule) {
        return rule.XML_ElementName != misc::SharedAttributeSettings().GesutHeightClass;
    });
    return rules;
}

}  // namespace

QString EntityPropsOf(const TCadObjTemplate& t) {
    QString text = u"KOD="_s + t.Code + u';' + LookOf(t.CadProperties);
    if (t.GeometryType == u"Symbol") text += u";SN="_s + t.SymbolName;
    if (cad::HasTemplateTextHeight(t)) text += u';' + LabelOf(t);
    if (misc::GetXDataValue(t.Extras, u"OwnCode") == u"1") text += u";OwnCode=1"_s;
    return text;
}

std::vector<TGM_rule> GmCreateExportRules(const cad::TCadObjTemplateBase& templates, const QString& bases) {
    return RulesOf(templates, bases, AllAttributesOf);
}

ImportRules GmCreateImportRules(const cad::TCadObjTemplateBase& templates) {
    ImportRules made{.rules = RulesOf(templates, {}, ConditionsOf)};
    int slopes = 0;
    for (const TCadObjTemplate& t : templates) {
        if (!t.Enabled) continue;
        if (!t.GML_Target.isEmpty() && !(t.UserCommand + t.UserCommandAfter).isEmpty())
            made.specialStyles.push_back({t.Code, t.LongId, t.CadProperties.Layer});
        if (t.UserCommand.startsWith(u"$SKARPA") && slopes < 2) made.slopeHatch[slopes++] = EntityPropsOf(t);
        if (t.Id == u"LATARNIA") made.lantern = EntityPropsOf(t);
        if (t.Id == u"KIERUNEK") made.direction = EntityPropsOf(t);
    }
    return made;
}

}  // namespace morvel
