#pragma once
#include <QString>
#include <vector>

namespace fieldor {

// The share of a height misclosure for each of n sections, as heights with `ndigh` decimals are shown. When it would
// be 0, fewer sections share.
double SplitCorrectionH(int n, double total, int ndigh);

// Spreads a misclosure over n sections in whole steps, evenly along the line; below 0.0001 m there is nothing to
// spread. The corrections add up to the misclosure.
std::vector<double> DistributeMisclosure(int n, double misclosure, double step);

// What is said where the user isn't asked.
inline QString OverLimit(const QString& misclosure) {
    return QStringLiteral("Przekroczona odchyłka dopuszczalna. ") + misclosure.simplified();
}

inline QString LeftUnspread(const QString& misclosure) {
    return QStringLiteral("Odchyłki nie rozrzucono. Żeby ją rozrzucić, użyj \"Oblicz\". ") + misclosure.simplified();
}

}  // namespace fieldor
