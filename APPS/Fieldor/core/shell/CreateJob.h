#pragma once
#include <QString>
#include <expected>

namespace fieldor {

// Makes a job in the program's folder, with a line that describes it, as other programs ask for it. Blanks in the name
// are dropped. The error is a word for the user.
std::expected<void, QString> CreateNamedJob(const QString& name, const QString& description);

}  // namespace fieldor
