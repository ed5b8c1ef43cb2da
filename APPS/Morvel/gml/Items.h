#pragma once
#include <QString>
#include <functional>
#include <optional>
#include <vector>

// Attribute strings read as a tree, in views of their text. README.md tells the working keys.
namespace morvel::gml {

inline constexpr QStringView kGeometryMark = u"$geom";
inline constexpr QStringView kPrefixKey = u"GNt", kClassKey = u"GOn", kKindKey = u"GCl", kElementKey = u"GEl",
                             kIdKey = u"GId", kArcPointsKey = u"GAr", kPresentationKey = u"GKa",
                             kFingerprintKey = u"GKs", kDescriptionKey = u"GDs";

struct Item {
    QStringView Text;  // all of it
    QStringView Key, Qualifier, Value;
    bool HasValue = false;

    QStringView Name() const { return Key.mid(Key.indexOf(u':') + 1); }  // without its prefix
    QString With(QStringView value) const;
};

std::vector<Item> ItemsOf(QStringView s);  // outside of groups, without empty ones
std::vector<QStringView> ValuesOf(QStringView value);
bool IsGroup(QStringView value);
inline QStringView Inside(QStringView group) { return IsGroup(group) ? group.mid(1, group.size() - 2) : group; }

// By name, whatever the prefix; only outside of groups.
std::optional<Item> FindItem(QStringView s, QStringView name);
QStringView ValueOf(QStringView s, QStringView name);
// The same at any depth.
std::optional<Item> FindItemInside(QStringView s, QStringView name);

void Append(QString& s, QStringView item);  // an empty one is left out
QString ItemText(QStringView key, QStringView value, QStringView qualifier = {});
QString WithoutItems(QStringView s, const std::function<bool(const Item&)>& isUnwanted);
// Every item that is no group, at any depth, becomes what `change` gives for it; with nothing it stays.
QString WithLeaves(QStringView s, const std::function<std::optional<QString>(const Item&)>& change);
// "ot:" goes only where a key begins: "rot:45" stays.
QString WithoutPrefix(const QString& s, const QString& prefix);

// Beyond what misc::EscapeXDataValue() does: line breaks, and "$", which would begin a function or an escape. In
// qualifiers also the double quote.
QString EscapeText(QStringView text, bool isInQualifier = false);
void AppendEscaped(QString& s, QStringView text, bool isInQualifier = false);
QString UnescapeText(QStringView text);

// The XML attributes in a qualifier: a="1" b='2'.
struct XmlAttribute {
    QStringView Name, Value;
    bool operator==(const XmlAttribute&) const = default;
};
std::vector<XmlAttribute> AttributesIn(QStringView qualifier);

}  // namespace morvel::gml
