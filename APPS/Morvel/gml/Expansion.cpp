#include "APPS/Morvel/gml/Expansion.h"

#include <QRegularExpression>

#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Identity.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Strings.h"

using namespace Qt::StringLiterals;
using misc::GetXDataValue;

namespace morvel::gml {
namespace {

const QString kDelete = u"$del"_s;
const QString kOperation =
    u"(bt:BT_OperatTech(gml:id=\"\")=(bt:dataUtworzenia=1901-01-01;bt:idOpracowania=;bt:metadane=;"
    "bt:odniesienieDoBazy=%1;bt:wykonawca=;bt:zasiegRoboty=(gml:LinearRing=(gml:pos=;gml:pos=;gml:pos=;gml:pos=));"
    "bt:zawartosc=(bt:BT_Zbior=(bt:dataUtworzenia=1901-01-01;bt:postacElektroniczna=false;bt:autor=;bt:tytul=;"
    "bt:rodzajZawartosci=inny));bt:idZgloszenia=;bt:zleceniodawca=))"_s;

bool HasDecimalComma(const QString& value) { return value.contains(u',') && misc::IsFloatText(value); }

// What the block of a new symbol shows holds over what is stored, unless it is only that, rounded for the map. Of an
// imported symbol that was copied only numbers are taken: its other texts are the register's wording. A number that was
// typed since names no text, and holds, as that of the original does.
QString AttributesToFillFrom(const Entity* entity, bool isDrawn) {
    if (!entity) return {};
    QString attributes = entity->Get_XDataString();
    const bool isImported = misc::HasGeomReference(attributes);
    for (const Text& text : TextsOfSymbol(*entity)) {
        const QString name = AttributeShownBy(*text), shown = EscapeText(text->Get_TextString());
        if (shown.isEmpty() || (isImported && (!isDrawn || !misc::IsFloatText(shown)))) continue;
        const auto stored = FindItem(attributes, name);
        if (isImported && stored && cad::StoredValue(stored->Value.toString()) == stored->Value) continue;
        if (!stored)
            attributes.prepend(ItemText(misc::DictionaryShortValue(u"MAIN"_s, name), shown) + u';');
        else if (!cad::ShowsValue(shown, stored->Value))
            attributes.replace(stored->Text.begin() - attributes.constData(), stored->Text.size(),
                               stored->With(cad::CorrectedValue(stored->Value.toString(), shown)));
    }
    return attributes.isEmpty() && !GmlOnlyWithAttributes ? GmlDefaultAttributes : attributes;
}

}  // namespace

Expander::Expander(Session& session, const Entities* entities) : fSession(session), fEntities(entities) {
    if (entities) fIndex.emplace(*entities);
}

QString Expander::Expand(const Entity* entity, const misc::TGM_rule& rule, bool isNew, bool isDrawn) {
    fEntity = entity;
    fRule = &rule;
    fIsNew = isNew;
    fAttributes = AttributesToFillFrom(entity, isNew || isDrawn);
    fItems = ItemsOf(fAttributes);
    fNetwork = rule.XML_NsId == u"ges" ? GetAttributeWithMainAlias(fAttributes, u"rodzajSieci"_s).value_or(QString())
                                       : QString();
    return ExpandItems(rule.XML_ChildElements, false);
}

QString Expander::ExpandItems(QStringView items, bool isNested) {
    QString result;
    for (const Item& item : ItemsOf(items)) Append(result, ExpandItem(item, isNested));
    return result;
}

QString Expander::ExpandItem(const Item& item, bool isNested) {
    if (item.Key == u"$idiip") return Identifier();
    if (item.Key == u"$supsprop") return KindOfSuperior(item.Qualifier);
    if (!item.HasValue) return item.Text.toString();
    if (item.Value == u"$btoperat") return item.With(kOperation.arg(fRule->XML_Base));
    if (item.Value == u"($idiip)" || IsGroup(item.Value))
        return item.With(QString(u'(' + ExpandItems(item.Value.mid(1).chopped(1), true) + u')'));

    const bool isPlaceholder =
        (item.Value.startsWith(u"$attr(") || item.Value.startsWith(u"$attm(")) && item.Value.endsWith(u')');
    QString ifMissing = (isPlaceholder ? item.Value.mid(6).chopped(1) : item.Value).toString();
    const bool isOwnDate = !fIsNew && ifMissing.startsWith(u'$');
    ReplaceDatePlaceholders(ifMissing);
    if (!isPlaceholder && !isOwnDate)
        return item.With(item.Name() == u"rodzajSieci" && !fNetwork.isEmpty() ? fNetwork : ifMissing);

    const std::vector<Item> given = GivenItems(item.Name(), isNested);
    if (given.empty()) return Filled(item, item.Qualifier, ifMissing, ifMissing);
    QString result;
    for (const Item& own : given)
        if (own.Value.isEmpty() && (own.Qualifier.contains(u"nil") || own.Qualifier.contains(u"href")))
            Append(result, ItemText(item.Key, {}, own.Qualifier));
        else
            Append(result, Filled(item, own.Qualifier.isEmpty() ? item.Qualifier : own.Qualifier,
                                  Adjusted(item, own.Value.toString()), ifMissing));
    return result;
}

QString Expander::Identifier() {
    const auto own = [&](const QString& key) { return misc::GetXDataValueAnyPrefix(fAttributes, key); };
    const QString localId =
        fIsNew ? fSession.NewLocalId(fEntity ? fEntity->Get_Handle() : QString()) : own(u"lokalnyId"_s);
    const QString space =
        fIsNew ? GmlNamespaceForBase(fRule->XML_Base) + u'.' + fRule->XML_Base : own(u"przestrzenNazw"_s);
    const QString version = fIsNew ? fSession.GmlTimestamp : own(u"wersjaId"_s);
    const bool is2021 = fSession.Edition.Year == 2021;
    const QString ns = is2021 ? fRule->XML_NsId : u"bt"_s;
    QString parts = u"%1:lokalnyId=%2;%1:przestrzenNazw=%3"_s.arg(ns, localId, space);
    if (!version.isEmpty()) parts += u';' + ns + u":wersjaId="_s + version;
    return u"%1:%2_Identyfikator%3=(%4)"_s.arg(ns, ns.toUpper(), is2021 ? u"IIP"_s : QString(), parts);
}

QString Expander::KindOfSuperior(QStringView otherwise) {
    const QString handle = GetAttributeWithMainAlias(fAttributes, u"obiekt2"_s).value_or(QString());
    const EntityRef superior = fEntities ? cad::FindEntityByHandle(*fEntities, handle, false) : nullptr;
    if (!superior) return {};
    const auto its = [&](const QString& key) { return GetAttributeWithMainAlias(superior->Get_XDataString(), key); };
    fNetwork = its(u"rodzajSieci"_s).value_or(QString());
    if (const auto casing = its(u"obudowa"_s)) return u"rodzajObudowy="_s + *casing;
    for (const QString& key : {u"rodzajUrzadz"_s, u"rodzajBudowli"_s})
        if (const auto kind = its(key)) return key + u'=' + *kind;
    return ItemText(u"rodzajSieci", fNetwork.isEmpty() ? otherwise : QStringView(fNetwork));
}

// Links and values with a unit stand in an item each.
std::vector<Item> Expander::GivenItems(QStringView name, bool isNested) const {
    const QString alias = misc::DictionaryShortValue(u"MAIN"_s, name.toString());
    std::vector<Item> given;
    for (const QStringView key : {QStringView(alias), name}) {
        for (const Item& item : fItems)
            if (item.Name() == key && (given.empty() || !item.Qualifier.isEmpty() || !given.back().Qualifier.isEmpty()))
                given.push_back(item);
        if (!given.empty()) return given;
    }
    if (const auto inner = isNested ? FindItemInside(fAttributes, name) : std::nullopt) given.push_back(*inner);
    return given;
}

QString Expander::Adjusted(const Item& placeholder, QString value) {
    const QStringView name = placeholder.Name();
    if (value.startsWith(u'$')) value = ResultOfFunction(value);
    if (name == u"dataPomiaru") value.replace(u'.', u'-');
    if (name == u"idMaterialu" && !value.isEmpty() && value != kDelete && !misc::IsGmlNilReason(value)) {
        value = MaterialIdsToGmlStructure(value);
        if (value.isEmpty()) fSession.Problems += u"Nieprawidłowa wartość atrybutu idMaterialu."_s;
        if (value.isEmpty()) return kDelete;
    }
    const bool isHeight = name.startsWith(u"wysokosc") || (name.startsWith(u"rzedna") && name != u"rzednaObiektu");
    if (isHeight && value == u"-") value.clear();
    if (isHeight || (placeholder.Qualifier.contains(u"uom") && HasDecimalComma(value))) value.replace(u',', u'.');
    return value;
}

QString Expander::ResultOfFunction(const QString& call) {
    if (call == kDelete || ReadGeometryText(call)) return call;
    const auto [name, arguments] = misc::ParseFunctionCall(call);
    if (name == u"$texthandle")
        return cad::CorrectedValue(call,
                                   fEntities && fEntity ? TextOfReference(call, *fEntity, *fEntities) : QString());
    if (name != u"$etykieta" && name != u"$etykietan") return {};
    const auto* symbol = dynamic_cast<const cad::ICadModelSymbolEntity*>(fEntity);
    const auto layer = misc::FindXDataValue(fRule->EntityProps, u"LA_");
    if (name == u"$etykieta" && fIndex && symbol && layer && symbol->Get_XDataString().isEmpty()) {
        const TCadPoint3D p = symbol->Get_InsertionPoint();
        const double height = misc::StrToFloatInv(GetXDataValue(fRule->EntityProps, u"TH_"));
        if (const Text text = fIndex->FindNearestFreeText(*layer, p.X, p.Y, height)) {
            text->Set_XDataString(u"LINK="_s + symbol->Get_Handle());
            return EscapeText(text->Get_TextString());
        }
    }
    return arguments.value(1);
}

QString Expander::Filled(const Item& placeholder, QStringView qualifier, QString value, const QString& ifMissing) {
    if (value.isEmpty() && (ifMissing == kDelete || misc::IsGmlNilReason(ifMissing))) value = ifMissing;
    if (value == kDelete) return {};
    if (fSession.Edition.Year < 2021 && misc::IsGmlNilReason(value)) {
        const QString unit = qualifier.contains(u"uom") ? qualifier.toString() + u' ' : QString();
        return ItemText(placeholder.Key, {}, QString(unit + u"xsi:nil='true' nilReason='"_s + value + u'\''));
    }
    value = misc::DictionaryFullValue(placeholder.Name().toString(), value);
    Check(placeholder, value);
    return ItemText(placeholder.Key, value, qualifier);
}

void Expander::Check(const Item& placeholder, const QString& value) {
    const QString name = placeholder.Name().toString();
    if (value.isEmpty()) return void(fSession.Problems += MissingAttribute(name));
    const misc::Dictionary* list = misc::FindDictionaryByAttribute(name);
    if (list) list = misc::FindDictionary(fRule->XML_NsId.toUpper(), fRule->XML_ElementName.section(u':', -1), name);
    const auto isListed = [&](const QString& one) { return list->ByValue(one) || one.startsWith(u"other: "); };
    const bool isFreeText = name.contains(u"nformacj");
    if ((list && !std::ranges::all_of(value.split(u'|'), isListed)) ||
        (!list && !isFreeText && (misc::IsGmlNilReason(value) || HasDecimalComma(value))))
        fSession.Problems += WrongAttribute(name, value);
}

// -------------------------------------------------------------------------------------------------------- references

bool IsFarFrom(const Entity& object, const Entities& entities, const QString& handle) {
    constexpr double kFarthest = 100;
    const EntityRef named = cad::FindEntityByHandle(entities, handle, true);
    const auto place = object.GetBoundingBox(), its = named ? named->GetBoundingBox() : std::nullopt;
    return place && its &&
           cad::Box::Around(its->Min, its->Max).Distance(cad::Box::Around(place->Min, place->Max)) > kFarthest;
}

QString TextOfReference(const QString& reference, const Entity& object, const Entities& entities) {
    const QString handle = misc::ParseFunctionCall(reference).Args.value(0);
    const auto text = As<cad::ICadModelTextEntity>(cad::FindEntityByHandle(entities, handle, true));
    if (!text || IsFarFrom(object, entities, handle)) return {};
    const QString owner = GetXDataValue(text->Get_XDataString(), u"LINK");
    const bool isOfOther = owner != object.Get_Handle() && cad::FindEntityByHandle(entities, owner, false);
    return isOfOther ? QString() : EscapeText(text->Get_TextString());
}

int ResolveRelations(QString& s, const Resolver& resolve) {
    int dropped = 0;
    s = WithLeaves(s, [&](const Item& item) -> std::optional<QString> {
        if (item.Value.isEmpty() || !cad::IsHandleReferenceKey(item.Name())) return std::nullopt;
        QStringList targets;
        for (const QString& value : item.Value.toString().split(u'|', Qt::SkipEmptyParts))
            if (const auto target = resolve(value))
                targets += *target;
            else if (misc::IsIntOrHexText(value))
                ++dropped;
            else
                targets += value;
        return targets.isEmpty() ? QString() : item.With(targets.join(u'|'));
    });
    return dropped;
}

void ResolveHrefs(QString& s, const Resolver& resolve, bool withHash) {
    const QString mark = u"xlink:href=\"#"_s;
    for (qsizetype pos = s.indexOf(mark); pos >= 0; pos = s.indexOf(mark, pos + 1)) {
        const qsizetype begin = pos + mark.size(), end = s.indexOf(u'"', begin);
        const auto target = end < 0 ? std::nullopt : resolve(s.mid(begin, end - begin));
        if (!target) continue;
        const bool keepsHash = withHash && IsXmlName(*target);
        s.replace(begin - !keepsHash, end - begin + !keepsHash, *target);
    }
}

QString GmlIdOf(const QString& attributes) {
    QString id = cad::MakeGmlIdFromAttributes(attributes);
    for (QChar& c : id)
        if (!c.isLetterOrNumber() && c != u'_' && c != u'.') c = u'-';
    return id;
}

QString ReferenceTo(const QString& attributes, const QString& gmlId) {
    if (GmlEdition::The().Year != 2015) return gmlId;
    const QString urn = UrnOf(attributes);
    return urn.isEmpty() ? u'#' + gmlId : urn;
}

Resolver ResolverOver(const Entities& entities, const QString& base, const Session& session) {
    return [&entities, base, &session](const QString& handle) -> std::optional<QString> {
        const EntityRef target = cad::FindEntityByHandle(entities, handle, false);
        if (!target) return std::nullopt;
        QString attributes = target->Get_XDataString();
        const QString asRead = UnescapeText(ValueOf(attributes, kIdKey));
        if (asRead.isEmpty() && GmlIdOf(attributes).isEmpty())
            attributes = u"bt:lokalnyId=%1;bt:przestrzenNazw=%2.%3;bt:wersjaId=%4"_s.arg(
                HandleToGuidText(session.GmlIdPrefix + u"XIDH"_s + handle), GmlNamespaceForBase(base), base,
                session.GmlTimestamp);
        return ReferenceTo(attributes, asRead.isEmpty() ? GmlIdOf(attributes) : asRead);
    };
}

}  // namespace morvel::gml
