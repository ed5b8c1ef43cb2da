#pragma once
#include <QStringList>
#include <expected>
#include <stdexcept>

namespace pointra {

// The text of the key in the user's language, with the arguments in place of its "%s".
QString Msg(const char* key, const char* polish, const QStringList& arguments = {});

void Inform(const QString& text);
void Warn(const QString& text);

// The value; an error ends the command, and the command guard shows it.
template <class T>
T Must(std::expected<T, QString> result) {
    if (!result) throw std::runtime_error(result.error().toStdString());
    if constexpr (!std::is_void_v<T>) return std::move(*result);
}

}  // namespace pointra
