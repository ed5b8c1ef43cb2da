#pragma once
#include <expected>

#include "APPS/Fieldor/core/services/Setup.h"

namespace platform {
class IniFile;
}

namespace fieldor {

// The name of the options file: one lies beside the program, one in every job.
inline const QString kOptionsFile = QStringLiteral("TACHYRA.INI");

enum class OptionsFile { Job, Program };

// Reads an options file; what it lacks, or holds damaged, takes its default. What belongs to the machine (serial port,
// instruments, decimal separator ...) is taken from the program's own file only.
void ReadOptions(TSetup& setup, const QString& path, OptionsFile file = OptionsFile::Job);

// Writes every option into the file at `path`; all else that it holds stays. The error is the system's.
std::expected<void, QString> WriteOptions(const TSetup& setup, const QString& path);
// Only those of the machine, for the program's own file. With `before`, only those that differ from it or that the file
// lacks: another program may have changed the others.
std::expected<void, QString> WriteMachineOptions(const TSetup& setup, const QString& path,
                                                 const TSetup* before = nullptr);

// Saves what the user didn't ask to be kept, such as the width of a column. He hears once in a run that it can't be.
void KeepSettings(platform::IniFile& settings);

QString AngleUnitName(int unit);   // of the option `jk`
QString ZeroName(int zero);        // of the vertical circle, the option `m0v`
const QStringList& SystemNames();  // by the option `nr_strefy`

}  // namespace fieldor
