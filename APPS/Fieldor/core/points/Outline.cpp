#include "APPS/Fieldor/core/points/Outline.h"

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr int kMostNumbers = 2000;  // a slip in a range must not name millions of points

QString TooMany() { return QStringLiteral("Obwodnica ma za dużo punktów (najwięcej %1)").arg(kMostNumbers - 1); }

qsizetype CommonLetters(const QString& a, const QString& b) {
    qsizetype n = 0;
    while (n < a.size() && n < b.size() && a[n] == b[n] && !a[n].isDigit()) ++n;
    return n;
}

// What is wrong; empty: nothing.
QString AddNumber(const QString& nr, QStringList& numbers) {
    if (const QString why = WhatIsWrongWithNumber(nr); !why.isEmpty())
        return QStringLiteral("Punkt %1: %2").arg(nr, why);
    numbers << nr;
    return numbers.size() == kMostNumbers ? TooMany() : QString();
}

QString AddRange(const QString& to, QStringList& numbers) {
    const QString from = numbers.back();
    const qsizetype letters = CommonLetters(from, to);
    const QString first = from.mid(letters), last = to.mid(letters), prefix = from.left(letters);
    const auto start = platform::ReadInteger(first), end = platform::ReadInteger(last);
    if (!start || !end) return QStringLiteral("Niewłaściwie podany przedział punktów: [%1,-%2]").arg(first, last);
    for (qint64 n = *start; n != *end;) {
        n += n < *end ? 1 : -1;
        if (const QString error = AddNumber(prefix + QString::number(n), numbers); !error.isEmpty()) return error;
    }
    return {};
}

QString AddItem(const QString& item, QStringList& numbers) {
    if (item.startsWith(u'-') && !numbers.isEmpty()) return AddRange(item.mid(1), numbers);
    return AddNumber(item, numbers);
}

}  // namespace

QString ReadPointList(const QString& list, QStringList& numbers) {
    for (const QString& part : list.split(u',')) {
        for (const QString& item : part.simplified().split(u' ', Qt::SkipEmptyParts))
            if (const QString error = AddItem(item, numbers); !error.isEmpty()) return error;
    }
    return {};
}

}  // namespace fieldor
