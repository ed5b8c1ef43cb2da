#include "PLATFORM/system/Process.h"

#ifdef Q_OS_WIN
#include <windows.h>
#else
#include <signal.h>

#include <cerrno>
#endif

namespace platform {

bool IsRunning(qint64 process) {
#ifdef Q_OS_WIN
    const HANDLE handle = OpenProcess(SYNCHRONIZE, FALSE, DWORD(process));
    if (!handle) return GetLastError() != ERROR_INVALID_PARAMETER;
    const bool running = WaitForSingleObject(handle, 0) == WAIT_TIMEOUT;
    CloseHandle(handle);
    return running;
#else
    return kill(pid_t(process), 0) == 0 || errno != ESRCH;
#endif
}

}  // namespace platform
