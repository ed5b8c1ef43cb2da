#include "COMMON/Misc/attributes/XData.h"

#include "COMMON/Misc/attributes/Brackets.h"
#include "COMMON/Misc/text/Strings.h"

namespace misc {
namespace {

struct Extent {
    qsizetype end = 0;
    bool balanced = true;
};

Extent ValueExtent(QStringView s, qsizetype begin, QChar separator) {
    // The attributes of an XML element stand apart by blanks; a quoted one may hold blanks.
    if (separator == u' ' && begin < s.size() && (s[begin] == u'"' || s[begin] == u'\''))
        if (const qsizetype end = s.indexOf(s[begin], begin + 1) + 1; end > 0 && (end == s.size() || s[end] == u' '))
            return {end};
    int depth = 0;
    for (qsizetype i = begin; i < s.size(); ++i) {
        if (s[i] == u'(') ++depth;
        if (s[i] == u')' && --depth < 0) return {i};
        if (s[i] == separator && depth == 0) return {i};
    }
    return {s.size(), depth == 0};
}

// Where the bracket at `open` closes; -1 when a separator or the end comes first.
qsizetype QualifierEnd(QStringView s, qsizetype open, QChar separator) {
    int depth = 0;
    for (qsizetype i = open; i < s.size() && s[i] != separator; ++i) {
        if (s[i] == u'(') ++depth;
        if (s[i] == u')' && --depth == 0) return i;
    }
    return -1;
}

struct Found {
    qsizetype begin = 0, end = 0;
    QStringView qualifier, value;
    bool balanced = true;
};

Found FoundItem(QStringView s, qsizetype begin, QStringView qualifier, qsizetype value, QChar separator) {
    const Extent extent = ValueExtent(s, value, separator);
    return {begin, extent.end, qualifier, extent.balanced ? s.mid(value, extent.end - value) : QStringView(),
            extent.balanced};
}

std::optional<Found> FindItem(QStringView s, QStringView key, QChar separator, bool anyDepth) {
    if (key.isEmpty()) return std::nullopt;
    Brackets brackets(s, separator);
    qsizetype qualified = -1;
    for (qsizetype pos = s.indexOf(key); pos >= 0; pos = s.indexOf(key, pos + 1)) {
        const qsizetype after = pos + key.size();
        if (after == s.size()) break;
        if (pos > 0 && s[pos - 1] != separator && s[pos - 1] != u'(') continue;
        if (s[after] != u'=' && (s[after] != u'(' || qualified >= 0)) continue;
        brackets.AdvanceTo(pos);
        if (brackets.InText()) continue;
        if (s[after] == u'(')
            qualified = pos;
        else if (anyDepth || brackets.Depth() == 0)
            return FoundItem(s, pos, {}, after + 1, separator);
    }
    if (qualified < 0) return std::nullopt;
    const qsizetype open = qualified + key.size(), close = QualifierEnd(s, open, separator);
    if (close < 0 || close + 1 == s.size() || s[close + 1] != u'=') return std::nullopt;
    return FoundItem(s, qualified, s.mid(open + 1, close - open - 1), close + 2, separator);
}

QString EscapeStructure(QString text) {
    return text.replace(u'(', u"#$28"_qs).replace(u')', u"#$29"_qs).replace(u';', u"#$3B"_qs);
}

// Whether readers will see the value as it is, and no item of its own in its ordinary text.
bool CanStandAsItIs(const QString& value, QChar separator) {
    const Extent extent = ValueExtent(value, 0, separator);
    if (!extent.balanced || extent.end != value.size()) return false;
    if (!value.contains(u'(')) return true;
    const QString item = u'=' + value;
    Brackets brackets(item, separator);
    for (qsizetype pos = item.indexOf(separator); pos >= 0; pos = item.indexOf(separator, pos + 1)) {
        brackets.AdvanceTo(pos);
        if (brackets.InText()) return false;
    }
    return true;
}

QString Item(const QString& key, const QString& qualifier, const QString& value, QChar separator = u';') {
    const QString itsValue = CanStandAsItIs(value, separator) ? value : EscapeStructure(value);
    if (qualifier.isEmpty()) return key + u'=' + itsValue;
    const QString inBrackets = u'(' + qualifier + u')';
    const bool wholeQualifier = QualifierEnd(inBrackets, 0, separator) == inBrackets.size() - 1;
    return key + (wholeQualifier ? inBrackets : u'(' + EscapeStructure(qualifier) + u')') + u'=' + itsValue;
}

void ReplaceItems(QString& s, const QString& old, const QString& with, QChar separator) {
    QString result;
    qsizetype done = 0;
    Brackets brackets(s, separator);
    for (qsizetype pos = s.indexOf(old); pos >= 0; pos = s.indexOf(old, pos + 1)) {
        const qsizetype end = pos + old.size();
        const bool begins = pos == 0 || s[pos - 1] == separator || s[pos - 1] == u'(';
        const bool ends = end == s.size() || s[end] == separator || s[end] == u')';
        if (!begins || !ends) continue;
        brackets.AdvanceTo(pos);
        if (brackets.InText()) continue;
        result += QStringView(s).mid(done, pos - done);
        result += with;
        done = end;
    }
    s = result + s.mid(done);
}

// Where the template has the key between those of two neighbours; -1 for nowhere.
qsizetype PlaceByTemplate(const QStringList& items, const QString& key, const QString& orderTemplate) {
    QStringList order;
    for (const XDataItem& item : SplitXDataToKeysValues(orderTemplate)) order += item.Key.toLower();
    const auto rank = [&](const QString& k) { return order.indexOf(k.toLower()); };
    const qsizetype own = rank(key);
    if (own < 0) return -1;
    qsizetype before = -1;
    for (qsizetype i = 0; i < items.size(); ++i) {
        const qsizetype after = rank(SplitXDataPair(items[i]).Key);
        if (before >= 0 && before < own && own < after) return i;
        before = after;
    }
    return -1;
}

}  // namespace

std::optional<XDataItem> ParseXDataValue(QStringView s, QStringView key, QChar separator, bool anyDepth) {
    const auto found = FindItem(s, key, separator, anyDepth);
    if (!found) return std::nullopt;
    return XDataItem{key.toString(), found->qualifier.toString(), found->value.toString()};
}

std::optional<QString> FindXDataValue(QStringView s, QStringView key) {
    const auto found = FindItem(s, key, u';', true);
    return found ? std::optional(found->value.toString()) : std::nullopt;
}

QString GetXDataValue(QStringView s, QStringView key) { return FindXDataValue(s, key).value_or(QString()); }

QString GetXDataKeyPrefix(QStringView s, QStringView key) {
    for (const QChar end : {u'=', u'('}) {
        const QString name = u':' + key.toString() + end;
        Brackets brackets(s, u';');
        for (qsizetype pos = s.indexOf(name); pos >= 0; pos = s.indexOf(name, pos + 1)) {
            const QStringView before = s.left(pos);
            const qsizetype begin = std::max(before.lastIndexOf(u';'), before.lastIndexOf(u'(')) + 1;
            const QStringView prefix = before.mid(begin);
            if (prefix.contains(u'=') || prefix.contains(u')')) continue;  // it stands inside a value
            brackets.AdvanceTo(begin);
            if (!brackets.InText()) return prefix.toString();
        }
    }
    return {};
}

std::optional<XDataItem> TryGetXDataValuePrefixed(QStringView s, const QString& key) {
    if (auto item = ParseXDataValue(s, key)) return item;
    const QString prefix = key.isEmpty() ? QString() : GetXDataKeyPrefix(s, key);
    return prefix.isEmpty() ? std::nullopt : ParseXDataValue(s, prefix + u':' + key);
}

QString GetXDataValueAnyPrefix(QStringView s, const QString& key) {
    return TryGetXDataValuePrefixed(s, key).value_or(XDataItem()).Value;
}

void AppendXDataItem(QString& s, const QString& item) {
    if (!s.isEmpty()) s += u';';
    s += item;
}

void AppendXDataValue(QString& s, const QString& key, const QString& value) {
    AppendXDataItem(s, Item(key, {}, value));
}

void AppendXDataValueQualified(QString& s, const QString& key, const QString& qualifier, const QString& value) {
    AppendXDataItem(s, Item(key, qualifier, value));
}

void SetXDataValue(QString& s, const QString& key, const QString& value) { SetXDataValueQualified(s, key, {}, value); }

void SetXDataValueQualified(QString& s, const QString& key, const QString& qualifier, const QString& value,
                            QChar separator) {
    SetXDataValueOrdered(s, key, qualifier, value, separator, {});
}

void SetXDataValueOrdered(QString& s, const QString& key, const QString& qualifier, const QString& value,
                          QChar separator, const QString& orderTemplate) {
    const QString item = Item(key, qualifier, value, separator);
    if (const auto found = FindItem(s, key, separator, true)) {
        if (found->balanced)
            ReplaceItems(s, s.mid(found->begin, found->end - found->begin), item, separator);
        else  // Where its value ends can't be told: readers take the new item, which stands before it.
            s.insert(found->begin, item + separator);
        return;
    }
    if (orderTemplate.isEmpty() || separator != u';') {
        s += separator + item;
        return;
    }
    QStringList items = SplitToStringList(s, u";"_qs, Parens::KeepTogether);
    if (const qsizetype place = PlaceByTemplate(items, key, orderTemplate); place >= 0) {
        items.insert(place, item);
        s = items.join(u';');
    } else {
        AppendXDataItem(s, item);
    }
}

bool DeleteXDataValue(QString& s, const QString& key) {
    if (const auto found = FindItem(s, key, u';', true)) {
        if (!found->balanced) return false;
        const bool separatorAfter = found->end < s.size() && s[found->end] == u';';
        const bool separatorBefore = !separatorAfter && found->begin > 0 && s[found->begin - 1] == u';';
        s.remove(found->begin - separatorBefore, found->end - found->begin + separatorAfter + separatorBefore);
        return true;
    }
    if (key.isEmpty()) return false;
    const qsizetype inside = s.indexOf(u';' + key + u';');
    if (s.startsWith(key + u';'))
        s.remove(0, key.size() + 1);
    else if (inside >= 0)
        s.remove(inside, key.size() + 1);
    else if (s.endsWith(u';' + key))
        s.chop(key.size() + 1);
    else
        return false;
    return true;
}

void InsertXDataValueAfter(QString& s, const QString& key, const QString& newKey, const QString& newValue) {
    const auto found = FindItem(s, key, u';', false);
    if (!found) return;
    const QString item = Item(newKey, {}, newValue);
    found->balanced ? s.insert(found->end, u';' + item) : s.insert(found->begin, item + u';');
}

XDataItem SplitXDataPair(QStringView item) {
    const auto isMark = [](QChar c) { return c == u'=' || c == u'(' || c == u')' || c == u';'; };
    qsizetype i = std::find_if(item.begin(), item.end(), isMark) - item.begin();
    XDataItem result{item.left(i).toString(), {}, {}};
    for (int depth = 0; i < item.size(); ++i) {
        const QChar c = item[i];
        if (depth == 0 && (c == u'=' || c == u';')) break;
        if (c == u'(' && depth++ == 0) continue;
        if (c == u')' && depth > 0 && --depth == 0) continue;
        (depth > 0 ? result.Qualifier : result.Key) += c;
    }
    if (i < item.size() && item[i] == u'=') {
        const QStringView value = item.mid(i + 1);
        const qsizetype end = PosOutsideParens(u";", value);
        result.Value = value.left(end < 0 ? value.size() : end).toString();
    }
    return result;
}

std::vector<XDataItem> SplitXDataToKeysValues(QStringView s) {
    std::vector<XDataItem> items;
    while (!s.isEmpty()) {
        const qsizetype found = PosOutsideParens(u";", s), end = found < 0 ? s.size() : found;
        items.push_back(SplitXDataPair(s.left(end)));
        s = s.mid(end + 1);
    }
    return items;
}

QString EscapeXDataValue(QString text) { return EscapeStructure(text.replace(u'|', u"#$7C"_qs)); }

QString UnescapeXDataValue(QString text) {
    return text.replace(u"#$7C"_qs, u"|"_qs)
        .replace(u"#$28"_qs, u"("_qs)
        .replace(u"#$29"_qs, u")"_qs)
        .replace(u"#$3B"_qs, u";"_qs);
}

bool IsInPipeList(const QString& element, const QString& list) {
    return QString(u'|' + list + u'|').contains(u'|' + element + u'|');
}

void RemoveFromPipeList(const QString& element, QString& list) {
    QString enclosed = u'|' + list + u'|';
    enclosed.replace(u'|' + element + u'|', u"|"_qs);
    list = enclosed.mid(1, std::max<qsizetype>(0, enclosed.size() - 2));
}

}  // namespace misc
