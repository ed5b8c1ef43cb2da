#pragma once
#include <QString>

namespace fieldor {

struct CountedNoun {
    QStringView one, few, many;
};
inline constexpr CountedNoun kPoints{u"punkt", u"punkty", u"punktów"}, kPickets{u"pikieta", u"pikiety", u"pikiet"},
    kRemarks{u"uwaga", u"uwagi", u"uwag"};

// "1 punkt", "2 punkty", "5 punktów", "12 punktów", "22 punkty".
inline QString Counted(qint64 count, const CountedNoun& noun) {
    const bool isFew = count % 10 >= 2 && count % 10 <= 4 && count / 10 % 10 != 1;
    return QStringLiteral("%1 %2").arg(count).arg(count == 1 ? noun.one : isFew ? noun.few : noun.many);
}

}  // namespace fieldor
