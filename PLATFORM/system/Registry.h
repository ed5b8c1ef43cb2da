#pragma once
#include <QString>
#include <optional>

namespace platform {

// What installed programs tell each other, in place of the registry of the original machine: one file for each root.
// Keys are paths such as "Software\Halvane"; case does not matter. Failures are silent: what can't be read is missing.
class Registry {
public:
    enum class Root { CurrentUser, LocalMachine, Classes };

    static bool HasKey(Root root, const QString& key);  // also when only keys below it exist
    static std::optional<QString> Read(Root root, const QString& key, const QString& value);
    static void Write(Root root, const QString& key, const QString& value, const QString& text);
};

}  // namespace platform
