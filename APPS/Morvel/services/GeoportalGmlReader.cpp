#include "APPS/Morvel/services/GeoportalGmlReader.h"

#include "APPS/Morvel/gml/GmlReader.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/parcels/NationalSystems.h"
#include "COMMON/CAD/tools/BulkEdits.h"
#include "COMMON/CAD/tools/EntityLabels.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

constexpr int kGeoportalGml = 100;

// The properties of a rule whose objects have one label.
QString Labelled(const char* code, const char* layer, const char* attribute, const char* labelLayer) {
    return QString::asprintf("KOD=%s;LA=Geoportal_%s;CO=256;AT_=%s;LA_=Geoportal_%s-%s", code, layer, attribute, layer,
                             labelLayer);
}

// Of one whose objects have their identifier below their name.
QString Named(const char* code, const char* layer, const char* attribute, const char* labelLayer) {
    return QString::asprintf(
        "KOD=%s;LA=Geoportal_%s;CO=256;AT_ID=id;LA_ID=Geoportal_%s-ID;AT_NAME=%s;LA_NAME=Geoportal_%s-%s;"
        "TH_ID=0.5;TA_ID=6;TH_NAME=2.5;TA_NAME=14",
        code, layer, layer, attribute, layer, labelLayer);
}

misc::TGM_rule Rule(const char* prefix, const char* name, const char* geometry, const QString& properties) {
    return {.EntityProps = properties,
            .DestType = QString::fromLatin1(geometry),
            .XML_NsId = QString::fromLatin1(prefix),
            .XML_ElementName = QString::asprintf("%s:%s", prefix, name),
            .GPPT = true};
}

// Only where a key begins: a value may hold the same letters.
QString WithoutWorkingKeys(QString attributes) {
    const QString prefix = misc::GetXDataValue(attributes, u"GNt");
    misc::RemoveTemporaryXDataKeys(attributes);
    misc::DeleteXDataValue(attributes, u"RULE"_s);
    attributes.prepend(u';');
    for (const QString& known : prefix.isEmpty() ? QStringList{u"ewns"_s, u"ms"_s, u"WMS"_s} : QStringList{prefix})
        for (const QChar before : {u';', u'('}) attributes.replace(before + known + u':', before);
    return attributes.mid(1);
}

}  // namespace

GmlRuleList TGeoportalGmlReader::GetGeoportalRules() {
    const bool newSymbols = misc::SharedAttributeSettings().GesutSchemaVersion > 2;
    const QString horizontal = newSymbols ? u";SN=ospb"_s : u";SN=ospp01"_s;
    const QString vertical = newSymbols ? u";SN=ossp"_s : u";SN=ossp03"_s;
    const QString base = Labelled("GPOSP", "osnowa_bazowa_pozioma", "nr_punktu", "numer") + horizontal;
    const QString parcel =
        u"KOD=GPDZI;LA=Geoportal_dzialki-granice;CO=256;AT_ID=ID_DZIALKI;LA_ID=Geoportal_dzialki-ID;"
        "AT_NAME=NUMER_DZIALKI,NUMER_DZ;LA_NAME=Geoportal_dzialki-numery;TH_ID=0.5;TA_ID=6;TH_NAME=2.5;TA_NAME=14"_s;
    const QString building = Labelled("GPBUD", "budynki", "ID_BUDYNKU", "ID");
    const QString parcelNumber = u"KOD=GPNUMDZ;LA=Geoportal_numery_dzialek;CO=256"_s;
    const char *point = "GM_Point", *surface = "GM_Surface", *surfaces = "GM_MultiSurface";
    GmlRuleList rules = {
        Rule("ms", "Bazowa_pozioma", point, base),
        Rule("WMS", "Osnowa_pozioma", point, base),
        Rule("ms", "Fundamentalna_pozioma", point,
             Labelled("GPOSF", "osnowa_fundamentalna_pozioma", "nr_punktu", "numer") + horizontal),
        Rule("ewns", "Osnowa_wysokosciowa", point,
             Labelled("GPOSW", "osnowa_pionowa", "nr_punktu", "numer") + vertical),
        Rule("ms", "Fotopunkty", point,
             Labelled("GPFOTO", "fotopunkty", "Numer_punktu", "numer") + u";TH_=5"_s + vertical),
        Rule("ewns", "dzialki", surface, parcel),
        Rule("ewns", "dzialki", surfaces, parcel),
        Rule("ms", "dzialki", surface, parcel),
        Rule("ms", "dzialki", surfaces, parcel),
        Rule("WMS", "dzialki", surface, parcel),
        Rule("WMS", "dzialki", surfaces, parcel),
        Rule("ewns", "budynki", surface, building),
        Rule("ewns", "budynki", surfaces, building),
        Rule("ms", "budynki", surface, building),
        Rule("ms", "budynki", surfaces, building),
        Rule("ms", "klasouzytki", surfaces, Named("GPKLUZ", "klasouzytki", "NUMER", "numer")),
        Rule("ms", "kontury", surfaces, Named("GPKONT", "kontury", "NUMER", "numer")),
        Rule("ms", "numery_dzialek", point, parcelNumber),
        Rule("WMS", "numery_dzialek", point, parcelNumber),
        Rule("ms", "obreby", surfaces, Named("GPOBREB", "obreby", "NUMER", "numer")),
        Rule("ms", "uzytki", surfaces, Named("GPOUZYTK", "uzytki", "NUMER", "numer")),
        Rule("ms", "gminy", surface, Named("GPGMIN", "gminy", "NAZWA_GM", "nazwa")),
        Rule("ms", "A06_Granice_obrebow_ewidencyjnych", surface,
             Labelled("GPGOE", "obreb_ewid", "JPT_NAZWA_", "nazwa")),
        Rule("ms", "A05_Granice_jednostek_ewidencyjnych", surface,
             Labelled("GPGJE", "jedn_ewid", "JPT_NAZWA_", "nazwa")),
        Rule("ms", "A04_Granice_miast", surface, Labelled("GPGMIAST", "miasta", "NAZWAJEDNO", "nazwa")),
        Rule("ms", "A03_Granice_gmin", surface, Named("GPGMIN", "gminy", "JPT_NAZWA_", "nazwa")),
        Rule("ms", "A02_Granice_powiatow", surface, Labelled("GPPOWIAT", "powiaty", "JPT_NAZWA_", "nazwa")),
        Rule("ms", "A01_Granice_wojewodztw", surface, Labelled("GPWOJ", "wojew", "JPT_NAZWA_", "nazwa")),
        Rule("ms", "M1_UrzedoweNazwyMiejscowosci", point,
             u"LA=Geoportal_nazwy;AT_=NAZWAGLOWNA;LA_=Geoportal_nazwy;CO=256;TA_=30;TH_=5"_s),
    };
    // A boundary of several parts is the same boundary.
    for (misc::TGM_rule rule : GmlRuleList(rules))
        if (rule.XML_ElementName.contains(u"_Granice_") && rule.DestType == QLatin1String(surface)) {
            rule.DestType = QString::fromLatin1(surfaces);
            rules.push_back(rule);
        }
    return rules;
}

void TGeoportalGmlReader::ReadGML(const QString& path) {
    const Ref<ICadModelEntities> entities = std::make_shared<CmEntities>();
    TCadModelGmlReader reader(entities);
    reader.GM_GeoCS = true;
    reader.gmlCsNotChecked = false;
    reader.AllowGmlGeometriesWithEmptyGmlID = true;
    reader.LayerPrefix = kServiceLayers;
    reader.DefaultSymbolScale = SymbolScale;
    reader.ReadFile(path);
    if (reader.errorLineNumber > 0)
        throw std::runtime_error(
            u"Odpowiedź usługi jest uszkodzona (linia %1)."_s.arg(reader.errorLineNumber).toStdString());
    if (entities->IsEmpty()) return;

    const GmlRuleList rules = GetGeoportalRules();
    TCadModelRulesProcessor{.LayerPrefix = kServiceLayers}.AssignRulesToEntities(*entities, rules, kGeoportalGml,
                                                                                 ProgressCallbackProc);
    Convert(*entities);
    RegisterEntityTables(*fCadDocument, *entities, true);
    fCadDocument->Get_ModelSpace()->AddCollection(*entities);
    CreateLabelsAndCleanAttributes(*entities, rules);
    fObjectsCount += entities->Count();
}

void TGeoportalGmlReader::Convert(const ICadModelEntities& entities) const {
    QString system;
    for (const Ref<ICadModelEntity>& entity : entities) {
        const PCadPoint3D point = entity->GetClosestKeyPoint({});
        if (!point) continue;
        system = misc::FindProjectionNameByNE(point->Y, point->X);
        break;
    }
    if (system.isEmpty()) system = kServicesSystem;  // which the requests ask for
    if (DesiredCSname.isEmpty() || DesiredCSname == system) return;
    SystemChange::ToDrawing(DesiredCSname, system).Apply(entities);
}

void TGeoportalGmlReader::CreateLabelsAndCleanAttributes(const ICadModelEntities& entities, const GmlRuleList& rules) {
    for (const Ref<ICadModelEntity>& entity : entities) {
        fHasBlocks |= entity->Get_EntityType() == kSymbol;
        const QString attributes = entity->Get_XDataString();
        const int rule = platform::ReadInt(misc::GetXDataValue(attributes, u"RULE")).value_or(-1);
        const auto label = [&](const QString& suffix) {
            return CreateLabelForEntity(*fCadDocument, *entity, attributes, rules[rule], suffix,
                                        fCadDocument->Get_ActiveFontHeight());
        };
        if (rule >= 0 && rule < std::ssize(rules) && !label({})) {
            label(u"ID"_s);
            label(u"NAME"_s);
        }
        entity->Set_XDataString(WithoutWorkingKeys(entity->Get_XDataString()));
    }
}

bool TGeoportalGmlReader::CreateLabelForEntity(ICadModelDocument& document, ICadModelEntity& entity,
                                               const QString& attributes, const misc::TGM_rule& rule,
                                               const QString& suffix, double defaultHeight) {
    const auto property = [&](const QString& key) {
        return misc::GetXDataValue(rule.EntityProps, QString(key + suffix));
    };
    if (property(u"AT_"_s).isEmpty()) return false;
    LabelSettings settings;
    const QString label = GetLabelByAttr(attributes, property(u"AT_"_s), settings.AttrName);
    if (label.isEmpty()) return true;
    const double height = misc::StrToFloatInv(property(u"TH_"_s));
    settings.Height = height == 0 ? defaultHeight : height;
    settings.Alignment = platform::ReadInt(property(u"TA_"_s)).value_or(kDefaultAlignment);
    document.SetActiveLayer(property(u"LA_"_s));
    CreateEntityLabel(document, entity, label, settings);
    return true;
}

QString TGeoportalGmlReader::GetLabelByAttr(const QString& attributes, const QString& names, QString& upperName) {
    for (const QString& name : names.split(u',')) {
        upperName = name.toUpper();
        std::optional<QString> value = misc::FindXDataValue(attributes, name);
        if (!value) value = misc::FindXDataValue(attributes, upperName);
        if (!value) value = misc::FindXDataValue(attributes.toUpper(), upperName);
        if (value) return misc::UnescapeXDataValue(*value);
    }
    return {};
}

}  // namespace morvel
