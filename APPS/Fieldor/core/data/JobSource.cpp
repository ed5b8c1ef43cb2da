#include "APPS/Fieldor/core/data/JobSource.h"

#include <QFileInfo>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/FormerJob.h"
#include "APPS/Fieldor/core/data/JobTables.h"
#include "PLATFORM/system/TemporaryFiles.h"

namespace fieldor {

using Access = platform::Database::Access;

JobSource::JobSource(const QString& folder, Purpose purpose) : fPurpose(purpose), fFile(JobFile(folder)) {
    if (!IsFormerJob(folder)) return;
    const bool mayChange = QFileInfo(fFile).permission(QFile::WriteOwner);  // else it was copied from a CD
    purpose == Purpose::Work&& mayChange ? ConvertFormerJob(folder) : Copy();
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
