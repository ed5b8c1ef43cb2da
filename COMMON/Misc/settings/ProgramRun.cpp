#include "COMMON/Misc/settings/ProgramRun.h"

#include "COMMON/Misc/settings/DebugLog.h"
#include "COMMON/Misc/settings/TempFiles.h"

namespace misc {
namespace {

void Quietly(void (*step)()) {
    try {
        step();
    } catch (const std::exception&) {
    }
}

}  // namespace

ProgramRun::ProgramRun() {
    Quietly(StartDebugLog);
    Quietly(PurgeRegisteredTempFiles);
}

ProgramRun::~ProgramRun() { Quietly(PurgeNewTempFiles); }

}  // namespace misc
