#include "PLATFORM/text/Format.h"

#include <span>
#include <stdexcept>

#include "PLATFORM/text/Numbers.h"

namespace platform {
namespace {

// Formats come from files too; a width from there must not fill the memory.
constexpr int kWidest = 10'000;

// One pass over a format: copies plain text and writes an argument for each "%…".
class Formatter {
public:
    Formatter(QStringView format, std::span<const FormatArg> args, NumberStyle style)
        : fFormat(format), fArgs(args), fStyle(style) {}

    QString Run() {
        while (fPos < fFormat.size()) {
            const QChar c = fFormat[fPos++];
            if (c != u'%') {
                fResult += c;
            } else if (Take(u'%')) {
                fResult += u'%';
            } else {
                Field();
            }
        }
        if (fNext != fArgs.size()) Fail("has fewer fields than there are values");
        return fResult;
    }

private:
    [[noreturn]] void Fail(const char* why) const {
        throw std::invalid_argument("format \"" + fFormat.toString().toStdString() + "\" " + why);
    }

    bool Take(QChar c) {
        const bool there = fPos < fFormat.size() && fFormat[fPos] == c;
        fPos += there;
        return there;
    }

    const FormatArg& NextArg() {
        if (fNext == fArgs.size()) Fail("has more fields than there are values");
        return fArgs[fNext++];
    }

    // Digits, or "*" for one that stands among the values; -1 without either.
    int Number() {
        qint64 number = -1;
        if (Take(u'*')) {
            const auto* value = std::get_if<qint64>(&NextArg());
            if (!value) Fail("takes a width that is no integer");
            number = *value;
        } else {
            for (; fPos < fFormat.size() && fFormat[fPos] >= u'0' && fFormat[fPos] <= u'9' && number <= kWidest; ++fPos)
                number = std::max<qint64>(number, 0) * 10 + fFormat[fPos].digitValue();
        }
        if (number > kWidest || number < -1) Fail("has a width out of range");
        return int(number);
    }

    void Field() {
        const bool left = Take(u'-');
        const int width = Number();
        const int precision = Take(u'.') ? std::max(Number(), 0) : -1;
        if (fPos == fFormat.size()) Fail("ends inside a field");
        const QString text = Text(fFormat[fPos++].toLower(), precision);
        fResult += left ? text.leftJustified(width) : text.rightJustified(width);
    }

    QString Text(QChar type, int precision) {
        const FormatArg& arg = NextArg();
        if (const auto* text = std::get_if<QString>(&arg); text && type == u's')
            return precision < 0 ? *text : text->left(precision);
        if (const auto* whole = std::get_if<qint64>(&arg); whole && type == u'd') return Integer(*whole, precision);
        if (const auto* number = std::get_if<double>(&arg); number && type == u'f')
            return FixedNumber(*number, precision < 0 ? 2 : precision, fStyle);
        Fail("does not fit its values");
    }

    static QString Integer(qint64 value, int digits) {
        const QString text = QString::number(value);
        const qsizetype sign = value < 0;
        return text.left(sign) + text.mid(sign).rightJustified(digits, u'0');
    }

    QStringView fFormat;
    std::span<const FormatArg> fArgs;
    NumberStyle fStyle;
    qsizetype fPos = 0;
    size_t fNext = 0;
    QString fResult;
};

}  // namespace

QString Format(QStringView format, std::initializer_list<FormatArg> args, NumberStyle style) {
    return Formatter(format, std::span(args.begin(), args.size()), style).Run();
}

QString Format(QStringView format, const std::vector<FormatArg>& args, NumberStyle style) {
    return Formatter(format, args, style).Run();
}

}  // namespace platform
