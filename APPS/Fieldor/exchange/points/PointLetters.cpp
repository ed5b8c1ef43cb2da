#include "APPS/Fieldor/exchange/points/PointLetters.h"

#include <QLocale>
#include <algorithm>

namespace fieldor {
namespace {

using enum PointLetter::Value;

// In the order in which they are offered.
constexpr PointLetter kLetters[] = {
    {u'n', "Nr", Text, "      Nr     ", "n - Numer punktu"},
    {u'x', "X", Coordinate, "      X      ", "x - Współrzędna X"},
    {u'y', "Y", Coordinate, "      Y      ", "y - Współrzędna Y"},
    {u'h', "H", Height, "      H      ", "h - Współrzędna H"},
    {u'H', "H", Height, "      H      ", "H - Współrzędna H"},
    {u't', "Type", Integer, "      Typ    ", "t - Typ"},
    {u'k', "Code", Text, "      Kod    ", "k - Kod"},
    {u'b', "X", Dms, "      X      ", "b - Współrzędna B (w formacie stopniowym)"},
    {u'B', "X", DecimalDegrees, "      X      ", "B - Współrzędna B (w formacie stopniowym)"},
    {u'l', "Y", Dms, "      Y      ", "l - Współrzędna L (w formacie stopniowym)"},
    {u'L', "Y", DecimalDegrees, "      Y      ", "L - Współrzędna L (w formacie stopniowym)"},
    {u'2', "H2", Height, "      H      ", "2 - Współrzędna drugie H"},
    {u's', "Nr2", Text, "   Stary Nr  ", "s - Stary numer punktu"},
    {u'd', "DATA", Date, "      Data   ", "d - Data wprowadzenia punktu"},
    {u'm', "DATA_M", Date, " Data modyf. ", "m - Data ostatniej modyfikacji punktu"},
    {u'o', "Operat", Text, "   Operat    ", "o - Nr operatu"},
    {u'u', "MP", Coordinate, "     mp      ", "u - Błąd punktu mp"},
    {u'w', "MH", Coordinate, "     mh      ", "w - Błąd punktu mh"},
    {u'c', "COMMENT", Text, "  Komentarz  ", "c - Komentarz"},
    {u'z', "ZRD", Integer, "     SPD     ", "z -SPD"},
    {u'p', "BPP", Integer, "     ISD     ", "p -ISD"},
    {u'a', "ZRD", SpdWords, "     SPD     ", "a - SPD słownie"},
    {u'i', "BPP", IsdWords, "     ISD     ", "i - ISD słownie"},
    {u'q', "STB", Integer, "     STB     ", "q - STB"},
    {u'r', "RZG", Integer, "     RZG     "},
};

template <class Known>
std::expected<void, QString> Check(QStringView columns, Known isKnown) {
    const auto wrong = std::ranges::find_if_not(columns, isKnown);
    if (wrong == columns.end()) return {};
    return std::unexpected(QStringLiteral("Zły znak w sekwencji kontrolnej: [") + *wrong + u']');
}

QString ShortDateFormat() {
    QString format = QLocale::system().dateFormat(QLocale::ShortFormat);
    if (format.contains(u' ')) return QStringLiteral("yyyy-MM-dd");
    if (!format.contains(QLatin1String("yyyy"))) format.replace(QLatin1String("yy"), QLatin1String("yyyy"));
    return format;
}

}  // namespace

std::span<const PointLetter> PointLetters() { return kLetters; }

const PointLetter* FindPointLetter(QChar letter) {
    const auto* found = std::ranges::find(kLetters, letter.unicode(), &PointLetter::letter);
    return found == std::end(kLetters) ? nullptr : found;
}

std::expected<void, QString> CheckReadable(QStringView columns) {
    if (columns.isEmpty()) return std::unexpected(QStringLiteral("Podaj specyfikację, np. nxyh"));
    return Check(columns, [](QChar c) { return kReadableLetters.contains(c); });
}

std::expected<void, QString> CheckWritable(QStringView columns) {
    return Check(columns, [](QChar c) { return FindPointLetter(c) != nullptr; });
}

bool HoldsPosition(QStringView columns) {
    return std::ranges::any_of(columns, [](QChar c) {
        const PointLetter* letter = FindPointLetter(c);
        return letter && letter->IsPosition();
    });
}

QString ShortDate(QDate date) { return date.toString(ShortDateFormat()); }

QDate ReadShortDate(const QString& text) {
    const QDate date = QDate::fromString(text, ShortDateFormat());
    return date.isValid() ? date : QDate::fromString(text, Qt::ISODate);
}

}  // namespace fieldor
