#pragma once
#include <QString>

namespace platform {

// Whether a file is a table of the engine that earlier versions of the program used (Paradox).
bool IsFormerTable(const QString& file);

}  // namespace platform
