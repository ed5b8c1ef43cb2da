/*
 * Turns the expanded names of a parser into XmlName objects and keeps one for each spelling, so
 * that the tokens can hold plain pointers.
 */
#include "APPS/Morvel/gml/XmlBlock.h"

#include <QStringList>

#include "APPS/Morvel/gml/Edition.h"

namespace morvel::gml {
namespace {

XmlName ParsedName(std::string_view expanded) {
    const QStringList parts = QString::fromUtf8(expanded).split(QLatin1Char(XmlNames::kSeparator));
    if (parts.size() == 1) return {.Local = parts[0], .Qualified = parts[0]};
    const QStringView ours = PrefixOfNamespace(parts[0]);
    const QString prefix = ours.isEmpty() ? parts.value(2) : ours.toString();
    return {parts[0], parts[1], prefix, prefix.isEmpty() ? parts[1] : prefix + u':' + parts[1]};
}

}  // namespace

const XmlName* XmlNames::Of(std::string_view expanded) {
    auto found = fNames.find(expanded);
    // A later insertion may rehash the map, but that moves no element, so pointers given out
    // before stay valid.
    if (found == fNames.end()) found = fNames.emplace(expanded, ParsedName(expanded)).first;
    return &found->second;
}

}  // namespace morvel::gml
