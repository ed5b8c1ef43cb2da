#pragma once
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/text/Numbers.h"

// What the rules of this folder share.
namespace cad::objects {

enum SchemaVersion { k2013 = 1, k2015 = 2, k2021 = 3 };
inline int Schema() { return misc::SharedAttributeSettings().GesutSchemaVersion; }

// The value of `prefix` and the key, else that of the key's short name.
inline std::optional<QString> FindByKeyOrShortKey(const QString& attributes, const QString& key,
                                                  const QString& prefix = {}) {
    if (const auto value = misc::FindXDataValue(attributes, QString(prefix + key))) return value;
    return misc::FindXDataValue(attributes, misc::DictionaryShortValue(u"MAIN"_qs, key));
}

// A value with "$" is a placeholder that nobody has filled.
inline QString Filled(const QString& value) { return value.contains(u'$') ? QString() : value; }

inline int IntegerOf(const std::optional<QString>& value) { return value ? platform::ReadInt(*value).value_or(0) : 0; }

inline bool IsOneOf(const QString& value, std::initializer_list<QStringView> values) {
    return std::ranges::find(values, QStringView(value)) != values.end();
}

}  // namespace cad::objects
