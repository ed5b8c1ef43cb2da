#pragma once
#include <QLockFile>
#include <expected>
#include <memory>

namespace fieldor {

// One program writes into a job's folder, the others read there. Whoever writes holds this lock; it ends with him, also
// when he breaks down. The error is a sentence that says who has the job, or that nobody can write there. A lock that
// another computer has left is taken over only after a question.
using JobLock = std::expected<std::shared_ptr<QLockFile>, QString>;
JobLock LockJob(const QString& folder);

inline const QString kJobLock = QStringLiteral("fieldor.lock");  // its file: copies of a job leave it out

}  // namespace fieldor
