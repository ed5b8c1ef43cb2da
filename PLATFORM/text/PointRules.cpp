#include "PLATFORM/text/PointRules.h"

#include <algorithm>
#include <cmath>

using std::string_view;

namespace platform {
namespace {

using Number = std::optional<Measure>;

bool HoldsDigit(string_view text) { return text.find_first_of("0123456789") != text.npos; }
bool IsMeasured(const Number& number) { return number && number->decimals >= 2; }
bool IsWhole(const Number& number) { return number && number->decimals == 0; }

// "1,234" beside "2.50" may be a thousand.
bool IsGrouped(const Number& one, const Number& other) {
    return one && other && one->mark == ',' && one->decimals == 3 && other->mark == '.';
}

// Behind the last coordinate, up to the first word.
struct NumbersBehind {
    int all = 0, measured = 0;
    bool hasHeight = false;
    explicit NumbersBehind(const PointLine& line) {
        for (std::size_t i = line.columns.find_last_of("XYH") + 1; i < line.fields.size(); ++i) {
            if (line.fields[i].quoted && !line.NumberAt(i)) return;
            for (string_view rest = line.fields[i].text; !rest.empty();) {
                const string_view word = rest.substr(0, rest.find_first_of(" \t"));
                const Number number = ReadMeasure(word);
                if (!number) return;
                ++all, measured += number->decimals > 0;
                hasHeight |= (IsMeasured(number) && number->value >= kThickestTree) || number->value >= kNational;
                rest = Trimmed(rest.substr(word.size()));
            }
        }
    }
};

// In the order in which they are asked. What is only unlikely counts where neither the user nor titles name all
// columns.
enum Weight { Impossible, Unlikely };
constexpr struct {
    Weight weight;
    const char* what;
    bool (*speaksAgainst)(const PointLine&);
} kRules[] = {
    // "POINT (7483453.27 5796218.90)" or "POINT Z (...)", as map programs write it
    {Impossible, "X i Y stoją w jednej kolumnie",
     [](const PointLine& l) {
         return (!l.X || l.number.starts_with("POINT")) && (l.text.contains("POINT (") || l.text.contains("POINT Z ("));
     }},
    {Impossible, "wysokość powyżej 10 km",
     [](const PointLine& l) { return l.H && std::abs(l.H->value) >= kLargestHeight; }},
    {Impossible, "przecinki i kropki w liczbach",
     [](const PointLine& l) {
         return IsGrouped(l.X, l.Y) || IsGrouped(l.Y, l.X) || IsGrouped(l.X, l.H) || IsGrouped(l.Y, l.H);
     }},
    {Impossible, "X i Y wyglądają na zamienione: sprawdź kolejność kolumn",
     [](const PointLine& l) { return !CanBePlace(l.X, l.Y) && l.X && l.Y && CanBePlace(l.Y, l.X); }},
    {Impossible, "X i Y nie mogą być położeniem punktu", [](const PointLine& l) { return !CanBePlace(l.X, l.Y); }},
    // "103;5796260.20;74835" below "101;5796218.90;7483453.27". Points of a local system may stand there.
    {Impossible, "X i Y mają inną liczbę cyfr niż punkty wyżej",
     [](const PointLine& l) {
         return l.digitsAbove && l.X && l.Y && std::max(l.X->value, l.Y->value) >= kNational &&
                l.Digits() != l.digitsAbove;
     }},
    // "7;494033.81;619801.70;118.97;8;494053.22;619833.15;118.50", as in printed lists
    {Impossible, "drugi punkt w linii",
     [](const PointLine& l) {
         for (std::size_t i = l.columns.size(); i < l.fields.size(); ++i)
             if (const Number number = l.NumberAt(i); IsMeasured(number) && number->value >= kNational) return true;
         return false;
     }},
    // "tel. 600 100 200"
    {Unlikely, "słowo zamiast numeru punktu",
     [](const PointLine& l) { return !HoldsDigit(l.number) && l.number.ends_with('.'); }},
    // "100.25 200.50 7.10"
    {Unlikely, "nie wiadomo, czy pierwsza liczba to numer punktu, czy X",
     [](const PointLine& l) {
         const Number number = l.NumberAt(l.columns.find('N'));
         return IsMeasured(number) && l.In('H').end == 0 && l.X && l.X->decimals == number->decimals;
     }},
    // "7 1.25 2.50 3.75 0.01 0.02", "7 1.25 2.50 0.012 118.97", "7 52 18 15.18 20 45 15.94"
    {Unlikely, "więcej liczb niż kolumn",
     [](const PointLine& l) {
         const NumbersBehind behind(l);
         return behind.hasHeight || behind.measured > 1 || behind.all > 2;
     }},
    // "1;101;1.25;2.50;0.30" begins with an ordinal.
    {Unlikely, "X nie ma miejsc po przecinku",
     [](const PointLine& l) { return IsWhole(l.X) && NumbersBehind(l).measured > 0; }},
    // "7;1.25;2.50;1;3;1": the register's marks of a boundary point
    {Unlikely, "cyfry w miejscu wysokości",
     [](const PointLine& l) {
         const string_view next = l.At(l.columns.find('H') + 1).text, digit = next.substr(0, next.find(' '));
         return !IsWhole(l.X) && l.In('H').text.size() == 1 && digit.size() == 1 && HoldsDigit(digit);
     }},
    // "7,100,25,200,50"
    {Unlikely, "nie wiadomo, które przecinki są dziesiętne",
     [](const PointLine& l) {
         return l.mark.text == "," && !l.text.contains('.') && IsWhole(l.X) && l.X->value < kNational &&
                NumbersBehind(l).all > 0;
     }},
};

}  // namespace

QString WhatSpeaksAgainst(const PointLine& line) {
    const bool isGuessed = line.named < line.columns.size();
    for (const auto& [weight, what, speaksAgainst] : kRules)
        if ((weight == Impossible || isGuessed) && speaksAgainst(line)) return QString::fromUtf8(what);
    return {};
}

bool IsNoValue(string_view field) {
    if (!field.empty() && field[0] >= '0' && field[0] <= '9') return false;
    if (field.find_first_not_of('*') == field.npos) return true;  // none, or a number too wide for its column
    static constexpr string_view kNoValues[] = {"-", "--", "---", "–", "brak", "b.d.", "bd", "n/a", "NaN", "?"};
    return std::ranges::find(kNoValues, field) != std::end(kNoValues);
}

const PointField& PointLine::At(std::size_t place) const {
    static const PointField kNone;
    return place < fields.size() ? fields[place] : kNone;
}

std::optional<Measure> PointLine::NumberAt(std::size_t place) const {
    const PointField& field = At(place);
    const bool isText = field.quoted && !field.text.contains(',') && (!At(2).quoted || At(2).text.empty());
    return isText ? std::nullopt : field.number;
}

bool PointLine::HasHeightAt(std::size_t place) const {
    const Number number = NumberAt(place);
    return IsMeasured(number) && number->value >= kThickestTree;
}

bool PointLine::HasWordAt(std::size_t place) const {
    const string_view text = At(place).text;
    const bool mayBeSlip = !At(place).quoted && HoldsDigit(text.substr(0, 1)) && text.find_first_of(".,") != text.npos;
    return !IsNoValue(text) && !mayBeSlip && !NumberAt(place);
}

std::pair<int, int> PointLine::Digits() const {
    const auto count = [](double value) { return int(std::log10(std::max(value, 1.0))) + 1; };
    return {count(X->value), count(Y->value)};
}

// "494034 619801 118.97" are X, Y and H, and "7  619801.70 118.97" lacks X.
bool CanBePlace(const Number& X, const Number& Y) {
    constexpr double kLargestNorthing = 6'300'000, kMillion = 1'000'000;
    // From five million on, the number of a zone of three degrees stands before an easting of some 500 km.
    const double inZone = Y ? std::fmod(Y->value, kMillion) : 0;
    if (Y && Y->value >= 5 * kMillion && (inZone <= 300'000 || inZone >= 700'000)) return false;
    if (X && std::abs(X->value) > kLargestNorthing) return false;
    if (!X || !Y) return true;
    const bool isLongitudeFirst =
        X->decimals >= 5 && X->value > 14 && X->value < 24.5 && Y->value > 48 && Y->value < 55;
    const bool isEastingFirst = X->value >= kMillion && X->value < 5 * kMillion && Y->value >= 5 * kMillion;
    const auto [less, more] = std::minmax({std::abs(X->value), std::abs(Y->value)});
    return !isLongitudeFirst && !isEastingFirst && (more < kNational || less >= more / 100);
}

}  // namespace platform
