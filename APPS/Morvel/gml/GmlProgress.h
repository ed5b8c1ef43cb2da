#pragma once
#include <QElapsedTimer>
#include <functional>

#include "PLATFORM/system/Progress.h"

namespace morvel {

// For the host's prompt line. The user stops the work through platform::Progress.
using GmlProgressProc = std::function<void(const QString& operation, double percent)>;

// A long stage, told to both; to the procedure about once a second.
class GmlStage {
public:
    GmlStage(const QString& operation, qint64 steps, const GmlProgressProc& proc)
        : fProgress(operation, steps), fProc(proc) {
        fSinceTold.start();
    }
    void Step() {
        fProgress.Step();
        if (!fProc || fProgress.Done() % 100 != 0 || !fSinceTold.hasExpired(1000)) return;
        fProc(fProgress.Title(), 100.0 * fProgress.Done() / fProgress.Steps());
        fSinceTold.start();
    }
    void Finish() const {
        if (fProc) fProc(fProgress.Title(), 100);
    }

private:
    platform::Progress fProgress;
    GmlProgressProc fProc;
    QElapsedTimer fSinceTold;
};

}  // namespace morvel
