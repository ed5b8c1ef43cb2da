#pragma once
#include <QString>
#include <optional>

namespace fieldor {

// The number that the user types, with a point or a comma. Nothing: cancelled. Throws when it is none.
std::optional<double> AskNumber(const QString& title, const QString& prompt, const QString& proposed = {});

}  // namespace fieldor
