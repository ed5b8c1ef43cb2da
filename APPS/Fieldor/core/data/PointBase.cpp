#include "APPS/Fieldor/core/data/PointBase.h"

#include "APPS/Fieldor/core/data/JobTables.h"

namespace fieldor {

PointBase::PointBase(const QString& folder)
    : fFolder(folder),
      fDb(JobFile(folder), platform::Database::Access::ReadOnly),
      fPoints(fDb, QStringLiteral("POINTS")) {
    fPoints.SetOrder("NrNum, Nr");
    fPoints.Open();
}

}  // namespace fieldor
