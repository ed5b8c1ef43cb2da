#include "COMMON/Misc/text/Strings.h"

#include <algorithm>

namespace misc {
namespace {

constexpr QStringView kPolish = u"ąćęłńóśźżĄĆĘŁŃÓŚŹŻ", kPlain = u"acelnoszzACELNOSZZ";
constexpr qsizetype kSmallLetters = 9;

std::optional<Halves> SplitAt(const QString& text, qsizetype pos, qsizetype size) {
    if (pos < 0) return std::nullopt;
    return Halves{text.left(pos), text.mid(pos + size)};
}

// Character by character, so that each occurrence is seen once it is complete, also one that a replacement made.
void ReplaceAllShrinking(QString& text, const QString& old, const QString& with) {
    QString coming, done;
    std::reverse_copy(text.cbegin(), text.cend(), std::back_inserter(coming));
    while (!coming.isEmpty()) {
        done += coming.back();
        coming.chop(1);
        if (!done.endsWith(old)) continue;
        done.chop(old.size());
        std::reverse_copy(with.cbegin(), with.cend(), std::back_inserter(coming));
    }
    text = done;
}

QStringList SplitArguments(const QString& text) {
    QStringList args;
    qsizetype begin = 0;
    int depth = 0;
    bool quoted = false;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c == u'"') quoted = !quoted;
        if (quoted) continue;
        if (c == u'(' || c == u'[') ++depth;
        if (c == u')' || c == u']') --depth;
        if (c != u',' || depth != 0) continue;
        args += text.mid(begin, i - begin);
        begin = i + 1;
    }
    return args << text.mid(begin);
}

bool IsBareName(const QString& text) {
    return std::ranges::none_of(text, [](QChar c) { return QStringView(u",;'\" ").contains(c); });
}

}  // namespace

void ReplaceAll(QString& text, const QString& old, const QString& with) {
    if (old.isEmpty()) return;
    if (with.size() < old.size() && text.contains(old))
        ReplaceAllShrinking(text, old, with);
    else
        text.replace(old, with);
}

std::optional<Halves> SplitAtFirst(const QString& text, const QString& separator) {
    return SplitAt(text, separator.isEmpty() ? -1 : text.indexOf(separator), separator.size());
}

std::optional<Halves> SplitAtLastChar(const QString& text, QChar separator) {
    return SplitAt(text, text.lastIndexOf(separator), 1);
}

qsizetype PosOutsideParens(QStringView sub, QStringView text, qsizetype from) {
    if (sub.isEmpty()) return -1;
    for (int depth = 0; from < text.size(); ++from) {
        if (depth == 0 && text[from] == sub[0] && text.mid(from).startsWith(sub)) return from;
        if (text[from] == u'(') ++depth;
        if (text[from] == u')' && depth > 0) --depth;
    }
    return -1;
}

std::optional<Halves> SplitOutsideParens(const QString& text, const QString& separator) {
    return SplitAt(text, PosOutsideParens(separator, text), separator.size());
}

QStringList SplitToStringList(const QString& text, const QString& separator, Parens parens) {
    QStringList parts;
    qsizetype begin = 0;
    while (begin < text.size()) {
        const qsizetype found = separator.isEmpty()         ? -1
                                : parens == Parens::Ignored ? text.indexOf(separator, begin)
                                                            : PosOutsideParens(separator, text, begin);
        const qsizetype end = found < 0 ? text.size() : found;
        parts += text.mid(begin, end - begin);
        begin = end + separator.size();
    }
    return parts;
}

qsizetype FindUnmatchedCloseParen(QStringView text, qsizetype start) {
    int depth = 0;
    for (qsizetype i = start; i < text.size(); ++i) {
        if (text[i] == u'(') ++depth;
        if (text[i] == u')' && --depth < 0) return i;
    }
    return -1;
}

FunctionCall ParseFunctionCall(const QString& text) {
    const auto bracket = std::ranges::find_if(text, [](QChar c) { return c == u'(' || c == u'['; });
    if (bracket == text.end()) return {IsBareName(text) ? text : QString(), {}};

    const qsizetype begin = bracket - text.begin();
    FunctionCall call{text.left(begin), {}};
    if (!text.endsWith(*bracket == u'(' ? u')' : u']')) return call;
    call.Args = SplitArguments(text.mid(begin + 1, text.size() - begin - 2));
    for (QString& arg : call.Args) StripEnclosingQuotes(arg);
    return call;
}

void StripEnclosingQuotes(QString& text) {
    const bool quoted =
        (text.startsWith(u'"') && text.endsWith(u'"')) || (text.startsWith(u'\'') && text.endsWith(u'\''));
    if (quoted && text.size() > 1) text = text.mid(1, text.size() - 2);
}

QString XmlEscape(const QString& text) { return text.toHtmlEscaped(); }

QString UpperCasePolish(QString text) {
    for (QChar& c : text) {
        const qsizetype letter = kPolish.left(kSmallLetters).indexOf(c);
        if (letter >= 0)
            c = kPolish[letter + kSmallLetters];
        else if (c >= u'a' && c <= u'z')
            c = c.toUpper();
    }
    return text;
}

QString PolishToAscii(QString text) {
    for (QChar& c : text)
        if (const qsizetype letter = kPolish.indexOf(c); letter >= 0) c = kPlain[letter];
    return text;
}

QString PadStr(const QString& text, int width) {
    return width < 0 ? text.rightJustified(-width) : text.leftJustified(width);
}

QString IncrementNumberInText(const QString& text) {
    if (text.isEmpty()) return u"1"_qs;
    const auto isDigit = [&](qsizetype i) { return text[i] >= u'0' && text[i] <= u'9'; };
    qsizetype end = text.size();
    while (end > 0 && !isDigit(end - 1)) --end;
    qsizetype begin = end;
    while (begin > 0 && isDigit(begin - 1)) --begin;
    bool isInt = false;
    const int number = text.mid(begin, end - begin).toInt(&isInt);
    if (!isInt) return text + u'2';
    return text.left(begin) + QString::number(qint64(number) + 1) + text.mid(end);
}

}  // namespace misc
