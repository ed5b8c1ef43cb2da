#include "APPS/Fieldor/core/shell/CreateJob.h"

#include <QDir>

#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Folders.h"

namespace fieldor {

std::expected<void, QString> CreateNamedJob(const QString& name, const QString& description) {
    const QString plain = StripSpaces(name);
    const auto folder = CreateFolder(platform::WritableProgramFolder(), plain);
    if (!folder) return std::unexpected(QStringLiteral("Zła nazwa katalogu %1 lub już istnieje").arg(plain));
    try {
        CreateJobTables(*folder);
    } catch (const platform::DataError&) {
        QDir(*folder).removeRecursively();
        return std::unexpected(QStringLiteral("Nie mogę utworzyć obiektu"));
    }
    return DescribeJob(*folder, description);
}

}  // namespace fieldor
