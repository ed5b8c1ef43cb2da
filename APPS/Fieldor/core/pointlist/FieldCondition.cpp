#include "APPS/Fieldor/core/pointlist/FieldCondition.h"

#include <algorithm>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

using platform::Field;

// `order(v)`: how the field's value stands to the value v, below 0, 0 or above 0.
template <class Order, class Value>
std::function<bool()> Compared(FieldOperator how, Order order, Value a, Value b) {
    switch (how) {
        case FieldOperator::AtMost:
            return [=] { return order(a) <= 0; };
        case FieldOperator::AtLeast:
            return [=] { return order(a) >= 0; };
        case FieldOperator::Differs:
            return [=] { return order(a) != 0; };
        case FieldOperator::Between:
            return [=] { return order(a) * order(b) <= 0; };
        default:
            return [=] { return order(a) == 0; };
    }
}

int Sign(auto a, auto b) { return (a > b) - (a < b); }

double NumberOf(const QString& text) {
    if (text.trimmed().isEmpty()) return 0;
    if (const auto number = platform::ReadNumber(text, platform::DecimalMark::Either)) return *number;
    throw platform::DataError(QStringLiteral("\"%1\" nie jest liczbą").arg(text));
}

QDate DateOf(const QString& text) {
    if (text.trimmed().isEmpty()) return {};
    for (const char* format : {"yyyy-MM-dd", "d.M.yyyy", "d-M-yyyy"})
        if (const QDate date = QDate::fromString(text.trimmed(), QLatin1String(format)); date.isValid()) return date;
    throw platform::DataError(QStringLiteral("\"%1\" nie jest datą").arg(text));
}

}  // namespace

std::function<bool()> FieldCondition::FieldMatch(platform::Table& table) const {
    const Field& tested = table[field];
    const auto letters = [upper = !caseSensitive](const QString& text) { return upper ? text.toUpper() : text; };
    const auto text = [letters, &tested] { return letters(tested.DisplayText()); };
    const QString a = letters(value), b = letters(value2);

    if (how == FieldOperator::Contains) return [=] { return text().contains(a); };
    if (how == FieldOperator::Pattern) return [=] { return MatchPattern(text(), a); };
    const bool two = how == FieldOperator::Between;
    const bool isOrdered = two || how == FieldOperator::AtMost || how == FieldOperator::AtLeast;
    switch (tested.type()) {
        case Field::Type::Text:
            if (field.compare(u"Nr", Qt::CaseInsensitive) == 0 && isOrdered)
                return Compared(
                    how, [=](const QString& v) { return Sign(CountedPktNr(text()), v); }, CountedPktNr(a),
                    CountedPktNr(b));
            return Compared(
                how, [=](const QString& v) { return Sign(text().compare(v), 0); }, a, b);
        case Field::Type::Date:
            return Compared(
                how, [&tested](QDate v) { return Sign(tested.Date(), v); }, DateOf(value),
                DateOf(two ? value2 : value));
        default:
            return Compared(
                how, [&tested](double v) { return Sign(tested.Number().value_or(0), v); }, NumberOf(value),
                NumberOf(two ? value2 : value));
    }
}

}  // namespace fieldor
