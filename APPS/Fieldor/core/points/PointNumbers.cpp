/*
 * Takes apart and builds the texts by which points are named, and orders, selects and counts their
 * numbers. An item reads number, code, type with commas between, and the first functions split or
 * join it. PktRanges turns both its limits and the number asked for into the form of CountedPktNr,
 * so that plain text comparison follows the numeric order. StepPktNr finds the digits to be
 * counted and leaves the carrying to Counted. The functions keep no state between calls.
 */
#include "APPS/Fieldor/core/points/PointNumbers.h"

#include <algorithm>
#include <limits>

#include "APPS/Fieldor/core/points/Punkt.h"

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;

// Only the ten ASCII digits count, since the code below gets their values by subtracting u'0'.
bool IsDigit(QChar c) { return c >= u'0' && c <= u'9'; }

bool IsBlank(QChar c) { return c == u' ' || c == u'\t'; }

QStringView Before(QStringView text, QChar mark) {
    const auto at = text.indexOf(mark);
    return at < 0 ? text : text.first(at);
}

// Without the mark nothing follows, so an item that is a bare number gives an empty code and an
// empty type.
QStringView After(QStringView text, QChar mark) {
    const auto at = text.indexOf(mark);
    return at < 0 ? QStringView() : text.sliced(at + 1);
}

}  // namespace

QString StripSpaces(QStringView text) { return text.toString().removeIf(IsBlank); }

// Every look-up begins here: one allocation at most.
QString PktNrOf(QStringView item) {
    QString nr = Before(item, u',').toString();
    nr.removeIf(IsBlank);
    return nr;
}

QString PktKodOf(QStringView item) { return Before(After(item, u','), u',').left(kCodeSize).toString(); }

// All that follows the second comma belongs to the type, further commas included, until kCodeSize
// cuts it.
QString PktTypeOf(QStringView item) { return After(After(item, u','), u',').left(kCodeSize).toString(); }

QString PktItem(const QString& nr, const QString& kod, const QString& type) {
    QString item = nr;
    // A type without a code still gets both commas, as in "12,,T"; with one, PktTypeOf would miss
    // it and PktKodOf would take it for the code.
    if (!kod.isEmpty() || !type.isEmpty()) item += u',' + kod;
    if (!type.isEmpty()) item += u',' + type;
    // An item that is too long falls back to the bare number, since a cut one could name another
    // code or type.
    return item.size() > kKeySize ? nr : item;
}

// The code must begin with a letter, so "12,A" holds one and "12,5" doesn't. A comma at the very
// start has no number before it.
bool HoldsCode(QStringView nr) {
    const QStringView code = After(nr, u',');
    return nr.size() <= kKeySize && nr.indexOf(u',') > 0 && !code.isEmpty() && code.front().isLetter();
}

void TakeCodeOff(QString& nr, QString& kod) {
    if (!HoldsCode(nr)) return;
    // The code has to be read before the next line shortens `nr`. A code that the caller already
    // has is kept, and the one in the number is dropped.
    if (kod.isEmpty()) kod = PktKodOf(nr);
    nr = PktNrOf(nr);
}

QString WhatIsWrongWithNumber(const QString& nr) {
    if (nr.isEmpty()) return QStringLiteral("punkt musi mieć numer");
    if (nr.size() > kKeySize) return QStringLiteral("numer ma więcej niż %1 znaków").arg(kKeySize);
    const bool isWhole = std::ranges::none_of(nr, [](QChar c) { return IsBlank(c) || c == u','; });
    return isWhole ? QString() : QStringLiteral("w numerze nie może być odstępu ani przecinka");
}

// Reads the digits at the start: "12a" gives 12 and "A5" gives 0. The result always fits 32 bits:
// for "2147483648" the last digit would exceed the limit, so 214748364 is returned.
std::int64_t PktNrNum(QStringView nr) {
    std::int64_t value = 0;
    for (qsizetype i = 0; i < std::min<qsizetype>(nr.size(), 10) && IsDigit(nr[i]); ++i) {
        const std::int64_t longer = value * 10 + (nr[i].unicode() - u'0');
        if (longer > std::numeric_limits<std::int32_t>::max()) break;
        value = longer;
    }
    return value;
}

// Equal values are told apart by their text, so "05" comes before "5" and only identical numbers
// compare as 0.
int ComparePktNr(QStringView a, QStringView b) {
    const auto numA = PktNrNum(a), numB = PktNrNum(b);
    if (numA != numB) return numA < numB ? -1 : 1;
    const int order = a.compare(b);
    return (order > 0) - (order < 0);
}

// Puts the count of digits before each run of them, without leading zeros: "9" becomes "119" and
// "10" becomes "1210", so 9 sorts before 10. The first character puts numbers that begin with a
// digit after the others. "7" and "007" give the same text.
QString CountedPktNr(QStringView nr) {
    QString text(!nr.isEmpty() && IsDigit(nr[0]) ? u'1' : u'0');
    for (qsizetype i = 0; i < nr.size();) {
        if (!IsDigit(nr[i])) {
            text += nr[i++];
            continue;
        }
        qsizetype end = i;
        while (end < nr.size() && IsDigit(nr[end])) ++end;
        while (i < end && nr[i] == u'0') ++i;
        text += QChar(char16_t(u'0' + (end - i)));  // the longer number is the greater one
        text += nr.sliced(i, end - i);
        i = end;
    }
    return text;
}

PktRanges::PktRanges(QStringView text, const IsPoint& isPoint) : fAll(text.isEmpty()) {
    for (const QStringView part : text.split(u',')) {
        // "5 - 9" and "5- 9" are the range "5 9".
        const QString typed = part.toString().simplified().replace(u"- "_s, u" "_s).replace(u" -"_s, u" "_s);
        QStringList numbers = typed.split(u' ', Qt::SkipEmptyParts);
        // A hyphen may belong to a number, so "5-9" is split only if `isPoint` is given and knows
        // no point of that name.
        if (numbers.size() == 1 && typed.count(u'-') == 1 && isPoint && !isPoint(typed))
            numbers = typed.split(u'-', Qt::SkipEmptyParts);
        // Exactly two words are a range; one word, or three and more, are single numbers.
        if (numbers.size() == 2)
            fRanges.push_back({CountedPktNr(numbers[0]), CountedPktNr(numbers[1])});
        else
            for (const QString& nr : numbers) fSingle.insert(nr);
    }
}

bool PktRanges::Contains(const QString& nr) const {
    if (fAll || fSingle.contains(nr)) return true;
    const auto holds = [counted = CountedPktNr(nr)](const Range& r) { return r.from <= counted && counted <= r.to; };
    return std::ranges::any_of(fRanges, holds);
}

// The vector is held by reference and must outlive the returned function.
PktRanges::IsPoint IsAmong(const std::vector<Punkt>& points) {
    return [&points](const QString& nr) { return std::ranges::find(points, nr, &Punkt::Nr) != points.end(); };
}

// The pattern must cover the whole text, with * for any run of characters and ? for one. For
// "abcb" and "a*b" the star first takes nothing and the b matches too early; going back, it takes
// "b" and then "bc", and the last b fits.
bool MatchPattern(QStringView text, QStringView pattern) {
    if (pattern.isEmpty()) return true;
    qsizetype t = 0, p = 0, star = -1, resume = 0;
    while (t < text.size()) {
        if (p < pattern.size() && pattern[p] == u'*') {
            star = p++;
            resume = t;
        } else if (p < pattern.size() && (pattern[p] == u'?' || pattern[p] == text[t])) {
            ++p;
            ++t;
        } else if (star >= 0) {  // the last star takes one character more
            p = star + 1;
            t = ++resume;
        } else {
            return false;
        }
    }
    while (p < pattern.size() && pattern[p] == u'*') ++p;
    return p == pattern.size();
}

// Digits without leading zeros, of any length: a number that stayed as it is would make one point of two.
static QString Counted(QString digits, Step step) {
    // Below zero the result gets a sign. This also keeps a lone 0 out of the loop, which would
    // borrow from a digit that isn't there.
    if (digits == u"0" && step == Step::Back) return QStringLiteral("-1");
    qsizetype i = digits.size() - 1;
    const QChar last = step == Step::Forward ? u'9' : u'0', first = step == Step::Forward ? u'0' : u'9';
    // Carries or borrows from the right: 199 forward turns both nines to 0 and then 1 to 2. If
    // every digit was a nine, 999 has become 000 and gets a 1 in front.
    for (; i >= 0 && digits[i] == last; --i) digits[i] = first;
    if (i < 0) return u'1' + digits;
    digits[i] = QChar(digits[i].unicode() + int(step));
    // A borrow can leave a zero in front: 100 back gives 099, returned as 99. The single 0 that
    // follows from 1 stays.
    return digits.size() > 1 && digits[0] == u'0' ? digits.sliced(1) : digits;
}

QString StepPktNr(const QString& nr, Step step) {
    // A single letter steps through the alphabet. z and Z are left out and come back unchanged
    // below; a and A stay when stepping back, as the character before them is no letter.
    if (nr.size() == 1 && ((nr[0] >= u'a' && nr[0] <= u'y') || (nr[0] >= u'A' && nr[0] <= u'Y'))) {
        const QChar next(nr[0].unicode() + int(step));
        return next.isLetter() ? next : nr[0];
    }

    // Finds the last run of digits, wherever it stands. Its leading zeros stay with the text
    // before it, so "A019b" becomes "A020b"; one digit is always left for Counted.
    qsizetype end = nr.size();
    while (end > 0 && !IsDigit(nr[end - 1])) --end;
    qsizetype begin = end;
    while (begin > 0 && IsDigit(nr[begin - 1])) --begin;
    while (begin < end - 1 && nr[begin] == u'0') ++begin;

    // Digits after a comma belong to a code and not to the number, so "12,A3" stays as it is.
    if (begin == end || nr.left(begin).contains(u',')) return nr;
    return nr.left(begin) + Counted(nr.mid(begin, end - begin), step) + nr.mid(end);
}

// The number is cut at its end to make room for the suffix, so the counter survives and the result
// keeps within kKeySize.
QString NumberedAnew(const QString& nr, int counter) {
    const QString suffix = u'^' + QString::number(counter);
    return nr.left(kKeySize - suffix.size()) + suffix;
}

// Without a dot the index is -1, and the whole text is returned.
QString AfterLastDot(const QString& text) { return text.mid(text.lastIndexOf(u'.') + 1); }

QString SpdText(int zrd) {
    return zrd == 1 ? QStringLiteral("ustalony") : zrd == 2 ? QStringLiteral("nieustalony") : QString();
}

QString IsdText(int bpp) {
    return bpp == 1 ? QStringLiteral("Spełnia") : bpp == 2 ? QStringLiteral("Nie spełnia") : QString();
}

}  // namespace fieldor
