#include "APPS/Fieldor/core/data/JobSource.h"

#include <QFileInfo>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/FormerJob.h"
#include "APPS/Fieldor/core/data/JobTables.h"
#include "PLATFORM/system/TemporaryFiles.h"

namespace fieldor {

using Access = platform::Database::Access;

static bool MayChange(const QString& file) {
    const QFileInfo info(file);
    return info.permission(QFile::WriteOwner) && QFileInfo(info.path()).isWritable();
}

JobSource::JobSource(const QString& folder, Purpose purpose) : fPurpose(purpose), fFile(JobFile(folder)) {
    if (IsFormerJob(folder)) purpose == Purpose::Work&& MayChange(fFile) ? ConvertFormerJob(folder) : Copy();
}

void JobSource::Copy() {
    fCopy = std::make_unique<QTemporaryDir>(platform::TemporaryFolder() + QStringLiteral("/obiekt-XXXXXX"));
    const QFileInfo former(fFile);
    fFile = fCopy->filePath(former.fileName());
    CopyFormerTables(former.path(), fFile);
}

JobSource::~JobSource() = default;

Access JobSource::Access() const { return fPurpose == Purpose::Reading || fCopy ? Access::ReadOnly : Access::Existing; }

}  // namespace fieldor
