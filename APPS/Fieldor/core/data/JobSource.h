#pragma once
#include <QString>
#include <memory>

#include "PLATFORM/data/Database.h"

class QTemporaryDir;

namespace fieldor {

// The file from which a job is opened. A job of a former version becomes one of this version when it is opened for
// work. To be read it comes as a copy that goes with this object.
class JobSource {
public:
    enum class Purpose { Work, Reading };
    JobSource(const QString& folder, Purpose purpose);  // throws platform::DataError
    ~JobSource();

    const QString& File() const { return fFile; }
    bool IsCopy() const { return fCopy != nullptr; }
    platform::Database::Access Access() const;

private:
    void Copy();
    const Purpose fPurpose;
    QString fFile;
    std::unique_ptr<QTemporaryDir> fCopy;
};

}  // namespace fieldor
