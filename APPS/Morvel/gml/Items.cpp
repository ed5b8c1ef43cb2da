#include "APPS/Morvel/gml/Items.h"

#include <algorithm>

#include "APPS/Morvel/gml/AttributeStructure.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/objects/SlopeEnds.h"
#include "COMMON/CAD/tools/EntityHandles.h"

namespace morvel::gml {
namespace {

qsizetype EndOutsideBrackets(QStringView s, qsizetype pos, char16_t separator) {
    const char16_t* text = s.utf16();
    for (int depth = 0; pos < s.size(); ++pos) {
        const char16_t c = text[pos];
        if (c == u'(')
            ++depth;
        else if (c == u')')
            depth -= depth > 0;
        else if (c == separator && depth == 0)
            break;
    }
    return pos;
}

Item ItemOf(QStringView text) {
    const qsizetype equals = EndOutsideBrackets(text, 0, u'=');
    Item item{.Text = text, .Key = text.left(equals), .HasValue = equals < text.size()};
    if (item.HasValue) item.Value = text.mid(equals + 1);
    if (item.Key.endsWith(u')'))
        if (const qsizetype open = item.Key.indexOf(u'('); open >= 0) {
            item.Qualifier = item.Key.mid(open + 1).chopped(1);
            item.Key = item.Key.left(open);
        }
    return item;
}

// Until `visit` gives true.
template <class Visit>
void ForEachItem(QStringView s, Visit&& visit) {
    for (qsizetype begin = 0, end = 0; begin < s.size(); begin = end + 1) {
        end = EndOutsideBrackets(s, begin, u';');
        if (end > begin && visit(ItemOf(s.mid(begin, end - begin)))) return;
    }
}

constexpr struct Escape {
    char16_t Character;
    QStringView Code;
} kEscapes[] = {{u'|', u"#$7C"}, {u'(', u"#$28"},  {u')', u"#$29"}, {u';', u"#$3B"},
                {u'$', u"#$24"}, {u'\n', u"#$0A"}, {u'"', u"#$22"}};

}  // namespace

QString Item::With(QStringView value) const { return ItemText(Key, value, Qualifier); }

std::vector<Item> ItemsOf(QStringView s) {
    std::vector<Item> items;
    ForEachItem(s, [&](const Item& item) { return items.push_back(item), false; });
    return items;
}

std::vector<QStringView> ValuesOf(QStringView value) {
    std::vector<QStringView> values;
    for (qsizetype begin = 0, end = 0; begin <= value.size(); begin = end + 1) {
        end = EndOutsideBrackets(value, begin, u'|');
        values.push_back(value.mid(begin, end - begin));
    }
    return values;
}

bool IsGroup(QStringView value) { return value.startsWith(u'(') && value.endsWith(u')') && value.contains(u'='); }

std::optional<Item> FindItem(QStringView s, QStringView name) {
    std::optional<Item> found;
    ForEachItem(s, [&](const Item& item) {
        if (item.Key.endsWith(name) && item.Name() == name) found = item;
        return found.has_value();
    });
    return found;
}

QStringView ValueOf(QStringView s, QStringView name) { return FindItem(s, name).value_or(Item()).Value; }

std::optional<Item> FindItemInside(QStringView s, QStringView name) {
    std::optional<Item> found;
    ForEachItem(s, [&](const Item& item) {
        if (item.Name() == name)
            found = item;
        else if (IsGroup(item.Value))
            for (const QStringView group : ValuesOf(item.Value))
                if (!found && IsGroup(group)) found = FindItemInside(Inside(group), name);
        return found.has_value();
    });
    return found;
}

void Append(QString& s, QStringView item) {
    if (item.isEmpty()) return;
    if (!s.isEmpty()) s += u';';
    s += item;
}

QString ItemText(QStringView key, QStringView value, QStringView qualifier) {
    QString text;
    text.reserve(key.size() + qualifier.size() + value.size() + 3);
    text += key;
    if (!qualifier.isEmpty()) text.append(u'(').append(qualifier).append(u')');
    return text.append(u'=').append(value);
}

QString WithoutItems(QStringView s, const std::function<bool(const Item&)>& isUnwanted) {
    QString result;
    result.reserve(s.size());
    ForEachItem(s, [&](const Item& item) {
        if (!isUnwanted(item)) Append(result, item.Text);
        return false;
    });
    return result;
}

QString WithLeaves(QStringView s, const std::function<std::optional<QString>(const Item&)>& change) {
    QString result;
    result.reserve(s.size());
    ForEachItem(s, [&](const Item& item) {
        if (!IsGroup(item.Value)) {
            const auto changed = change(item);
            Append(result, changed ? QStringView(*changed) : item.Text);
            return false;
        }
        Append(result, item.Text.chopped(item.Value.size()));
        for (const QStringView value : ValuesOf(item.Value)) {
            if (IsGroup(value))
                result.append(u'(').append(WithLeaves(Inside(value), change)).append(u')');
            else
                result += value;
            result += u'|';
        }
        result.chop(1);
        return false;
    });
    return result;
}

QString WithoutPrefix(const QString& s, const QString& prefix) {
    if (prefix.isEmpty()) return s;
    const QString mark = prefix + u':';
    QString result;
    result.reserve(s.size());
    qsizetype done = 0;
    for (qsizetype pos = s.indexOf(mark); pos >= 0; pos = s.indexOf(mark, pos + 1)) {
        if (pos > 0 && s[pos - 1] != u';' && s[pos - 1] != u'(') continue;
        result += QStringView(s).mid(done, pos - done);
        done = pos + mark.size();
    }
    return result += QStringView(s).mid(done);
}

void AppendEscaped(QString& s, QStringView text, bool isInQualifier) {
    qsizetype done = 0;
    for (qsizetype pos = 0; pos < text.size(); ++pos) {
        const char16_t c = text[pos].unicode();
        if ((c > u')' && c != u';' && c != u'|') || (c == u'"' && !isInQualifier)) continue;
        const auto escape = std::ranges::find(kEscapes, c, &Escape::Character);
        if (escape == std::end(kEscapes)) continue;
        s.append(text.sliced(done, pos - done)).append(escape->Code);
        done = pos + 1;
    }
    s += text.sliced(done);
}

QString EscapeText(QStringView text, bool isInQualifier) {
    QString result;
    AppendEscaped(result, text, isInQualifier);
    return result;
}

QString UnescapeText(QStringView text) {
    QString result;
    qsizetype done = 0;
    for (qsizetype pos = text.indexOf(u'#'); pos >= 0; pos = text.indexOf(u'#', pos + 1)) {
        const auto escape = std::ranges::find(kEscapes, text.mid(pos, 4), &Escape::Code);
        if (escape == std::end(kEscapes)) continue;
        result.append(text.mid(done, pos - done)).append(QChar(escape->Character));
        done = pos + 4;
    }
    return result += text.mid(done);
}

std::vector<XmlAttribute> AttributesIn(QStringView qualifier) {
    std::vector<XmlAttribute> attributes;
    for (qsizetype equals = 0; (equals = qualifier.indexOf(u'=')) >= 0;) {
        const QStringView name = qualifier.left(equals).trimmed(), rest = qualifier.mid(equals + 1);
        const bool isQuoted = rest.startsWith(u'"') || rest.startsWith(u'\'');
        qsizetype end = isQuoted ? rest.indexOf(rest[0], 1) : rest.indexOf(u' ');
        if (end < 0) end = rest.size();
        attributes.push_back({name, rest.left(end).mid(isQuoted)});
        qualifier = rest.mid(std::min(end + 1, rest.size()));
    }
    return attributes;
}

}  // namespace morvel::gml

bool morvel::IsGmlWorkingKey(QStringView key) {
    using namespace gml;
    using cad::kDrawnKey, cad::kImportKey, cad::kOwnHandleKey, cad::kSlopeVerticesKey;
    static constexpr QStringView keys[] = {u"GPt",          kPrefixKey,      kClassKey,         kKindKey,
                                           kElementKey,     kIdKey,          kArcPointsKey,     kPresentationKey,
                                           kFingerprintKey, kDescriptionKey, kSlopeVerticesKey, kImportKey,
                                           kOwnHandleKey,   kDrawnKey};
    return key.size() == 3 && std::ranges::find(keys, key) != std::end(keys);
}
