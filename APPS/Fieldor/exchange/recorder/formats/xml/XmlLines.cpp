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

// The ">" that ends the tag or the comment at `at`; those in quotes don't.
const char16_t* EndOfTag(const char16_t* at, const char16_t* last, int& line) {
    if (last - at > 3 && at[1] == u'!' && at[2] == u'-') {
        do at = Find(at + 1, last, u'>', line);
        while (at != last && (at[-1] != u'-' || at[-2] != u'-'));
        return at;
    }
    for (bool quoted = false; at != last && (*at != u'>' || quoted); ++at) {
        if (*at > u'"') continue;
        line += *at == u'\n';
        // Some instruments don't escape the mark of inches: only after "=" does it open a value.
        if (*at == u'"') quoted = !quoted && at[-1] == u'=';
    }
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
    const char16_t *at = line.utf16(), *const last = at + line.size();
    const auto isText = [](char16_t c) { return c > u' '; };
    for (const char16_t* sign; (sign = std::find(at, last, u'=')) != last;) {
        const char16_t* const quote = std::find_if(sign + 1, last, isText);
        if (quote == last) break;
        const char16_t* const end = std::find(quote + 1, last, *quote);
        while (sign != at && !isText(sign[-1])) --sign;
        const qsizetype before = sign - at - name.size();
        if (before >= 0 && (before == 0 || !isText(at[before - 1])) && std::equal(at + before, sign, name.utf16()))
            return QStringView(quote + 1, end);
        at = end == last ? last : end + 1;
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

void EachXmlTag(const QByteArray& file, FieldImport& book, const std::function<void(const XmlTag&)>& read) {
    const QString text = DecodeXml(file);
    const char16_t *at = QStringView(text).utf16(), *const last = at + text.size();
    int line = 1, depth = 0;
    for (at = Find(at, last, u'<', line); at != last;) {
        book.line = line;
        const char16_t* const close = EndOfTag(at, last, line);
        if (close == last) break;
        const QStringView inside(at + 1, close);
        at = Find(close, last, u'<', line);
        const char16_t first = raw::First(inside);
        if (first == u'?' || first == u'!') continue;
        const bool isEmpty = !inside.isEmpty() && inside.back() == u'/';
        depth += first == u'/' ? -1 : isEmpty ? 0 : 1;
        if (at == last && first != u'/') break;  // its text may be cut
        const auto end = inside.end() - isEmpty;
        const auto blank = std::find_if(inside.begin(), end, [](QChar c) { return c.unicode() <= u' '; });
        read({QStringView(inside.begin(), blank), QStringView(blank, end), QStringView(close + 1, at), isEmpty});
    }
    if (depth > 0) book.Remark(QStringLiteral("plik jest ucięty: brak końca dokumentu XML"));
}

}  // namespace fieldor
