#pragma once
#include <QStringList>
#include <expected>
#include <vector>

#include "COMMON/Misc/projections/ProjectionData.h"

namespace misc {

// The file of coordinate systems: "Projections.csv", or "proj.txt" as earlier versions wrote it; the name tells.
struct ProjectionsFile {
    struct Entry {
        TProjectionData Data;
        QStringList LinesBefore;  // what stands above it and is no system
    };
    std::vector<Entry> Entries;
    QStringList LinesAfter;

    static std::expected<ProjectionsFile, QString> Read(const QString& path);
    std::expected<void, QString> Write(const QString& path) const;
};

}  // namespace misc
