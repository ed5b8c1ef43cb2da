#include "APPS/Morvel/gml/AttributeStructure.h"

#include "APPS/Morvel/gml/Expansion.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

using namespace gml;

bool IsMaterialId(const QStringList& parts) {
    if (parts.size() != 4 || parts[1].isEmpty()) return false;
    const int year = platform::ReadInt(parts[2]).value_or(0);
    return (parts[0] == u"C" || parts[0] == u"W" || parts[0] == u"P") && year > 1900 && year < 2999 &&
           platform::ReadInteger(parts[3]).value_or(-1) >= 0;
}

bool ValuesEqual(QStringView a, QStringView b) {
    if (a == b) return true;
    if (IsGroup(a) && IsGroup(b)) return AttributeStringsEqual(Inside(a), Inside(b));
    if (const auto points = ReadXyzText(a); !points.empty())
        return cad::TPointListTools::Equals(points, ReadXyzText(b), false);
    const double number = platform::ReadNumber(a).value_or(0);
    return number != 0 && platform::ReadNumber(b) == number;
}

// 2015 writes the ends of a slope as text.
bool PlacesEqual(QStringView a, QStringView b) {
    const auto one = ReadNorthEast(a), two = ReadNorthEast(b);
    return a == b || (one && two && cad::SameCadPoint3D(*one, *two));
}

// A template may have other quotes than a file.
bool QualifiersEqual(QStringView a, QStringView b) {
    return a == b || std::ranges::equal(AttributesIn(a), AttributesIn(b));
}

bool ItemsEqual(const Item& a, const Item& b) {
    if (a.Key != b.Key || (!b.Qualifier.isEmpty() && !QualifiersEqual(a.Qualifier, b.Qualifier))) return false;
    return a.Name() == u"poliliniaKierunkowa" ||
           std::ranges::equal(ValuesOf(a.Value.trimmed()), ValuesOf(b.Value.trimmed()),
                              IsSlopeEndKey(a.Name()) ? PlacesEqual : ValuesEqual);
}

}  // namespace

QString MissingAttribute(const QString& name) {
    return u"Brak wymaganego atrybutu \"%1\""_s.arg(misc::AttributeCaption(name));
}

QString WrongAttribute(const QString& name, const QString& value) {
    return u"Nieprawidłowa wartość atrybutu \"%1\": %2"_s.arg(misc::AttributeCaption(name), value);
}

void WriteAttributeStringAsXml(QString& xml, const QString& structure, const QString& prefix, const QString& srsAttr,
                               const QString& indent) {
    Session session(srsAttr);
    session.WriteStructure(structure, prefix, 0);
    for (const QStringView line : QStringView(session.Xml).split(u'\n', Qt::SkipEmptyParts))
        xml.append(indent).append(line).append(u'\n');
}

QString ExpandEntityGmlAttributes(const Entities* entities, const Entity* entity, const misc::TGM_rule& rule,
                                  bool newObject) {
    Session session;
    return Expander(session, entities).Expand(entity, rule, newObject);
}

void SetAttributeInSchemaOrder(QString& s, const QString& key, const QString& qualifier, const QString& value,
                               QStringView childElements) {
    const std::vector<Item> order = ItemsOf(childElements), items = ItemsOf(s);
    const auto own = std::ranges::find(order, QStringView(key), &Item::Key);
    const auto next = std::ranges::find_first_of(items, std::span(own, order.end()), {}, &Item::Key, &Item::Key);
    if (next != items.end() && !FindItem(s, key))
        s.insert(next->Text.begin() - s.constData(), ItemText(key, {}) + u';');
    misc::SetGmlAttributeValueEx(s, key, qualifier, value, {});
}

void ResolveTextHandleReferences(const Entities& entities, const Entity& object, QString& s) {
    const QString mark = u"$texthandle["_s;
    for (qsizetype pos = s.indexOf(mark); pos >= 0; pos = s.indexOf(mark, pos)) {
        const qsizetype begin = pos + mark.size(), end = s.indexOf(u']', begin);
        if (end <= begin) return;
        const QString reference = s.mid(pos, end + 1 - pos);
        QString text = cad::CorrectedValue(reference, TextOfReference(reference, object, entities));
        if (text != cad::StoredValue(reference) && misc::IsFloatText(text)) text.replace(u',', u'.');
        s.replace(pos, end + 1 - pos, text);
        pos += text.size();
    }
}

QString MaterialIdsToGmlStructure(const QString& ids) {
    if (ids.startsWith(u'(')) return ids;
    QStringList groups;
    for (const QString& id : ids.split(u'|'))
        if (const QStringList parts = id.split(u'.'); IsMaterialId(parts))
            groups +=
                u"(bt:BT_IdMaterialu=(bt:pierwszyCzlon=%1;bt:drugiCzlon=%2;bt:trzeciCzlon=%3;bt:czwartyCzlon=%4))"_s
                    .arg(parts[0], parts[1], parts[2], parts[3]);
    return groups.join(u'|');
}

void ResolveGmlHrefReferences(const Entities& entities, QString& s) {
    const Session session;
    ResolveHrefs(s, ResolverOver(entities, {}, session), session.GmlLocalHrefHash);
}

void BuildGmlIdentifiers(const Entities& entities, const QString& base, QString& s) {
    const Session session;
    ResolveRelations(s, ResolverOver(entities, base, session));
}

QString HandleToGuidText(const QString& text) {
    QString guid = text.right(32).rightJustified(32, u'X');
    for (const int pos : {20, 16, 12, 8}) guid.insert(pos, u'-');
    return guid;
}

QString GmlNamespaceForBase(const QString& base) {
    const auto pair = std::ranges::find(GmlNamespaceCodes, base, &GmlNamespaceCode::Base);
    return u"PL.PZGiK."_s + (pair == GmlNamespaceCodes.end() || pair->Code.isEmpty() ? u"0"_s : pair->Code);
}

QString KeyWithoutQualifier(const QString& key) { return key.section(u'(', 0, 0); }

std::optional<QString> GetAttributeWithMainAlias(const QString& s, const QString& key) {
    auto value = misc::FindXDataValue(s, key);
    if (!value) value = misc::FindXDataValue(s, misc::DictionaryShortValue(u"MAIN"_s, key));
    if (value) value = misc::DictionaryFullValue(misc::DictionaryFullValue(u"MAIN"_s, key), *value);
    return value;
}

bool AttributeStringsEqual(QStringView a, QStringView b) {
    return a == b || std::ranges::equal(ItemsOf(a), ItemsOf(b), ItemsEqual);
}

}  // namespace morvel
