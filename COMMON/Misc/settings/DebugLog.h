#pragma once
#include <QString>

namespace misc {

// The log beside the settings file, kept when their section "DEBUG" says log=1. Once, at the start of the program.
void StartDebugLog();

// One line with date and time. Does nothing while there is no log; a line that can't be written is lost.
void WriteDebugLog(const QString& text);

}  // namespace misc
