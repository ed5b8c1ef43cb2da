#pragma once
#include <QString>

#include "PLATFORM/data/Table.h"

namespace fieldor {

// The points of another job, read only.
class PointBase {
public:
    explicit PointBase(const QString& folder);  // throws platform::DataError
    const QString& Folder() const { return fFolder; }
    platform::Table& Points() { return fPoints; }
    platform::Database& Database() { return fDb; }

private:
    QString fFolder;
    platform::Database fDb;
    platform::Table fPoints;
};

}  // namespace fieldor
