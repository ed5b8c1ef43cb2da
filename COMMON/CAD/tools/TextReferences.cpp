#include "COMMON/CAD/tools/TextReferences.h"

#include <cmath>

#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/text/Numbers.h"

namespace cad {
namespace {

bool IsReference(const QString& value) { return value.startsWith(u"$texthandle["); }

}  // namespace

QString TextReference(const QString& handle, const QString& value) {
    return u"$texthandle[%1,\"%2\"]"_qs.arg(handle, value);
}

QString StoredValue(const QString& value) {
    return IsReference(value) ? misc::ParseFunctionCall(value).Args.mid(1).join(u',') : value;
}

QString WithStoredValue(const QString& value, const QString& other) {
    return IsReference(value) ? TextReference(misc::ParseFunctionCall(value).Args.value(0), other) : other;
}

QString CorrectedValue(const QString& value, const QString& text) {
    const QString stored = StoredValue(value);
    const bool hasDecimals = text.contains(u'.') || text.contains(u',');  // else it may be the number of a house
    return text.isEmpty() || (hasDecimals && ShowsValue(text, stored)) ? stored : text;
}

bool ShowsValue(QStringView text, QStringView value) {
    const auto shown = platform::ReadNumber(text, platform::DecimalMark::Either),
               exact = platform::ReadNumber(value, platform::DecimalMark::Either);
    if (!shown || !exact) return text == value;
    const qsizetype mark = std::max(text.indexOf(u'.'), text.indexOf(u','));
    const double lastDigit = std::pow(10.0, mark < 0 ? 0 : mark + 1 - text.size());
    return std::abs(*shown - *exact) <= 0.50001 * lastDigit;
}

void ReferToText(ICadModelEntity& symbol, const QString& key, const ICadModelTextEntity& text) {
    QString attributes = symbol.Get_XDataString();
    const auto value = key.isEmpty() ? std::nullopt : misc::FindXDataValue(attributes, key);
    const QString shown = text.Get_TextString();
    const bool isTooShort = shown.size() < 2 && platform::ReadNumber(shown).value_or(0) <= 0;
    if (!value || text.Get_Handle().isEmpty() || isTooShort) return;
    if (CorrectedValue(*value, shown) != *value) return;
    misc::SetXDataValue(attributes, key, TextReference(text.Get_Handle(), *value));
    symbol.Set_XDataString(attributes);
}

}  // namespace cad
