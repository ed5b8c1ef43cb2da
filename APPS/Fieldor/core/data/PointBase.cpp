#include "APPS/Fieldor/core/data/PointBase.h"

#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/text/IniFile.h"

namespace fieldor {

OtherJob::OtherJob(const QString& folder)
    : fFolder(folder), fSource(folder, JobSource::Purpose::Reading), fDb(fSource.File(), fSource.Access()) {}

PointBase::PointBase(const QString& folder) : OtherJob(folder), fPoints(Database(), QStringLiteral("POINTS")) {
    fPoints.SetOrder("NrNum, Nr");
    fPoints.Open();
}

std::unique_ptr<PointBase> RememberedBase(const QString& folder) {
    const QString base = platform::IniFile(platform::ExistingPath(folder + u'/' + kOptionsFile))
                             .ReadString(QStringLiteral("2Base"), QStringLiteral("Path"));
    if (base.isEmpty()) return {};
    try {
        return std::make_unique<PointBase>(base);
    } catch (const platform::DataError&) {
    } catch (const platform::Abort&) {
    }
    return {};
}

}  // namespace fieldor
