#pragma once
#include <QString>

namespace misc {

// Temporary files are written down in the settings file, so that they go even after a crash.
enum class TempFileKind {
    New,  // deleted when the program ends
    Old,  // deleted at a later start: another program still reads it
};
void RegisterTempFile(const QString& path, TempFileKind kind = TempFileKind::New);

// At the start of the program: what earlier runs left. Files of other running copies of the program stay, and what
// can't be deleted waits for the next time.
void PurgeRegisteredTempFiles();

void PurgeNewTempFiles();  // at its end

}  // namespace misc
