#pragma once
#include <QString>
#include <memory>

#include "APPS/Fieldor/core/data/JobSource.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// Another job than the open one, read only.
class OtherJob {
public:
    explicit OtherJob(const QString& folder);  // throws platform::DataError
    const QString& Folder() const { return fFolder; }
    platform::Database& Database() { return fDb; }
    bool IsCopy() const { return fSource.IsCopy(); }  // what is written into its file is lost

private:
    QString fFolder;
    JobSource fSource;
    platform::Database fDb;
};

class PointBase : public OtherJob {
public:
    explicit PointBase(const QString& folder);  // throws platform::DataError
    platform::Table& Points() { return fPoints; }

private:
    platform::Table fPoints;
};

// The base in which the job in `folder` looks up what it lacks. None if that is gone or damaged, or its reading
// stopped.
std::unique_ptr<PointBase> RememberedBase(const QString& folder);

}  // namespace fieldor
