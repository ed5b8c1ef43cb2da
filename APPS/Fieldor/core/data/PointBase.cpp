#include "APPS/Fieldor/core/data/PointBase.h"

namespace fieldor {

OtherJob::OtherJob(const QString& folder)
    : fFolder(folder), fSource(folder, JobSource::Purpose::Reading), fDb(fSource.File(), fSource.Access()) {}

PointBase::PointBase(const QString& folder) : OtherJob(folder), fPoints(Database(), QStringLiteral("POINTS")) {
    fPoints.SetOrder("NrNum, Nr");
    fPoints.Open();
}

}  // namespace fieldor
