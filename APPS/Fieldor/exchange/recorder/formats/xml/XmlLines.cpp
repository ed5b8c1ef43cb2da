#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlLines.h"

#include <QStringDecoder>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"

namespace fieldor {
namespace {

// The text of a file, piece by piece: all of it at once would take twice the memory of the file, and much of the time.
class XmlText {
public:
    explicit XmlText(const QByteArray& file) {
        if (file.isValidUtf8())
            fRest = file;
        else
            fText = platform::DecodeFile(file);
    }

    bool IsLast() const { return fRest.isEmpty(); }

    // What was left of the piece before, and more.
    QStringView Next(qsizetype used) {
        constexpr qsizetype kPiece = 64 * 1024;
        fText.remove(0, used);
        const QByteArrayView bytes = fRest.first(std::min(fRest.size(), std::max(kPiece, fText.size())));
        fRest = fRest.sliced(bytes.size());
        fText += QString(fUtf8.decode(bytes));
        return fText;
    }

private:
    QStringDecoder fUtf8{QStringDecoder::Utf8};
    QByteArrayView fRest;
    QString fText;
};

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

XmlTag TagOf(const char16_t* open, const char16_t* close, const char16_t* next) {
    const bool isEmpty = close[-1] == u'/';
    const char16_t* const end = close - isEmpty;
    const char16_t* const blank = std::find_if(open + 1, end, [](char16_t c) { return c <= u' '; });
    return {QStringView(open + 1, blank), QStringView(blank, end), QStringView(close + 1, next), isEmpty};
}

bool IsRemark(const XmlTag& tag) { return raw::First(tag.name) == u'?' || raw::First(tag.name) == u'!'; }

// How much deeper the document is behind the tag.
int Nesting(const XmlTag& tag) { return raw::First(tag.name) == u'/' ? -1 : tag.isEmpty || IsRemark(tag) ? 0 : 1; }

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
    if (!HoldsCode(name)) name.replace(u',', u'.');
    if (name.contains(u'&'))
        for (const auto& [entity, character] : kEntities) name.replace(QLatin1String(entity), QLatin1String(character));
    return name;
}

void EachXmlTag(const QByteArray& file, FieldImport& book, const std::function<void(const XmlTag&)>& read) {
    XmlText text(file);
    int line = 1, depth = 0;
    qsizetype used = 0;
    do {
        const QStringView piece = text.Next(used);
        const char16_t* const last = piece.utf16() + piece.size();
        const char16_t* at = Find(piece.utf16(), last, u'<', line);
        while (at != last) {
            book.line = line;
            const char16_t* const close = EndOfTag(at, last, line);
            const char16_t* const next = Find(close, last, u'<', line);
            // The last tag of a piece, or its text, may go on; only an end has no text.
            if (next == last && (!text.IsLast() || close == last || at[1] != u'/')) {
                line = book.line;
                if (text.IsLast() && close != last) depth += Nesting(TagOf(at, close, next));
                break;
            }
            const XmlTag tag = TagOf(std::exchange(at, next), close, next);
            depth += Nesting(tag);
            if (!IsRemark(tag)) read(tag);
        }
        used = at - piece.utf16();
    } while (!text.IsLast());
    if (depth > 0) book.Remark(QStringLiteral("plik jest ucięty: brak końca dokumentu XML"));
}

}  // namespace fieldor
