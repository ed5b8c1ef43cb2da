#include "APPS/Morvel/frames/LongRun.h"

#include "COMMON/CAD/bridge/State.h"

using namespace Qt::StringLiterals;

namespace morvel::frames {

LongRun::LongRun(const QString& title, const QString& breakFileName, qint64 steps, int stepsBetweenLooks)
    : fBreak(cad::TempFile::Named(breakFileName)),
      fBusy(cad::TempFile::Named(u"Tandem_op.tmp"_s)),
      fProgress(title, steps),
      fStepsBetweenLooks(stepsBetweenLooks) {
    if (fBusy.Write(u".\r\n"_s))
        cad::RunCancelActiveCommand(title, u"Przerwij"_s, u"Tandem_op.tmp"_s, breakFileName, false);
}

void LongRun::Step() {
    fProgress.Step();
    if (++fSteps % fStepsBetweenLooks == 0 && fBreak.Exists()) throw platform::Progress::Stopped();
}

}  // namespace morvel::frames
