#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlLines.h"

#include <QStringDecoder>

#include "APPS/Fieldor/exchange/recorder/formats/Records.h"

namespace fieldor {
namespace {

QString DecodeXml(const QByteArray& file) {
    QStringDecoder utf8(QStringDecoder::Utf8);
    QString text = utf8.decode(file);
    return utf8.hasError() ? platform::DecodeFile(file) : text;
}

// Up to the next `end`, counting the lines on the way.
const char16_t* Find(const char16_t* at, const char16_t* last, char16_t end, int& line) {
    for (; at != last && *at != end; ++at) line += *at == u'\n';
    return at;
}

}  // namespace

QStringView GetXmlTagValue(QStringView line, QStringView tag) {
    const QString mark = u'<' + tag.toString() + u'>';
    const qsizetype at = line.indexOf(mark);
    return at < 0 ? QStringView() : raw::Before(line.sliced(at + mark.size()), u'<');
}

bool HasXmlTagValue(QStringView line, QStringView tag) {
    return !GetXmlTagValue(line, tag).isEmpty() && line.contains(u'/' + tag.toString());
}

QStringView XmlLineAttr(QStringView line, QStringView name) {
    for (qsizetype sign; (sign = line.indexOf(u'=')) >= 0;) {
        const QStringView before = line.left(sign).trimmed(), quoted = line.sliced(sign + 1).trimmed();
        if (quoted.isEmpty()) break;
        const QStringView value = raw::Before(quoted.sliced(1), quoted[0]);
        if (before.endsWith(name) && (before.size() == name.size() || before.chopped(name.size()).back().isSpace()))
            return value;
        line = raw::From(quoted, value.size() + 2);
    }
    return {};
}

QString XmlName(QStringView written) {
    constexpr std::pair<const char*, const char*> kEntities[] = {
        {"&lt;", "<"}, {"&gt;", ">"}, {"&quot;", "\""}, {"&apos;", "'"}, {"&amp;", "&"}};
    QString name = raw::Plain(written);
    if (name.contains(u'&'))
        for (const auto& [entity, character] : kEntities) name.replace(QLatin1String(entity), QLatin1String(character));
    return name;
}

void EachXmlTag(const QByteArray& file, FieldImport& import, const std::function<void(const XmlTag&)>& read) {
    const QString text = DecodeXml(file);
    const char16_t *at = QStringView(text).utf16(), *const last = at + text.size();
    int line = 1, depth = 0;
    for (at = Find(at, last, u'<', line); at != last;) {
        import.line = line;
        const char16_t* const close = Find(at, last, u'>', line);
        if (close == last) break;
        const QStringView inside(at + 1, close);
        at = Find(close, last, u'<', line);
        const char16_t first = raw::First(inside);
        if (first == u'?' || first == u'!') continue;
        depth += first == u'/' ? -1 : inside.endsWith(u'/') ? 0 : 1;
        if (at == last && first != u'/') break;  // its text may be cut
        const auto blank = std::find_if(inside.begin(), inside.end(), [](QChar c) { return c.unicode() <= u' '; });
        read({QStringView(inside.begin(), blank), QStringView(blank, inside.end()), QStringView(close + 1, at)});
    }
    if (depth > 0) import.Remark(QStringLiteral("plik jest ucięty: brak końca dokumentu XML"));
}

}  // namespace fieldor
