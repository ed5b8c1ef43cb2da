#pragma once
#include <QtGlobal>

namespace platform {

// Whether a process with this number exists; when unsure: yes.
bool IsRunning(qint64 process);

}  // namespace platform
