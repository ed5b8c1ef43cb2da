#include "APPS/Fieldor/core/data/JobLock.h"

#include <QDir>

#include "PLATFORM/system/Prompts.h"

namespace fieldor {

JobLock LockJob(const QString& folder) {
    const QString shown = QDir::toNativeSeparators(folder);
    auto lock = std::make_shared<QLockFile>(folder + u'/' + kJobLock);
    lock->setStaleLockTime(0);  // else another computer's would count as abandoned after half a minute
    if (lock->tryLock()) return lock;
    if (lock->error() != QLockFile::LockFailedError)
        return std::unexpected(
            QStringLiteral("W folderze %1 nie można pisać. Brak uprawnień albo miejsca na dysku.").arg(shown));

    qint64 process = 0;
    QString computer, program;
    lock->getLockInfo(&process, &computer, &program);
    const QString taken =
        QStringLiteral("Obiekt %1 ma otwarty program %2 na komputerze %3.").arg(shown, program, computer);
    const bool isElsewhere = !computer.isEmpty() && computer != QSysInfo::machineHostName();
    if (isElsewhere && !platform::Prompts::The().AskToLose(
                           taken + QStringLiteral("\n\nJeżeli nikt już tam w nim nie pracuje, można go przejąć. Dwa "
                                                  "programy naraz zniszczyłyby jego dane.\n\nPrzejąć obiekt ?")))
        return std::unexpected(taken);
    // A file that came with a copied folder, or was left by a program that broke down, is held by nobody.
    if (lock->removeStaleLockFile() && lock->tryLock()) return lock;
    return std::unexpected(taken);
}

}  // namespace fieldor
