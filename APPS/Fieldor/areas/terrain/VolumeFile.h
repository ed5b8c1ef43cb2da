#pragma once
#include <expected>
#include <vector>

#include "APPS/Fieldor/core/pointlist/AllPoints.h"

namespace fieldor::terrain {

// A calculation from lists of points, as its text file ("[DTM]") holds it. Errors are texts for the user.
struct VolumeFile {
    bool difference = false;
    double level = 0;
    QString description;  // of the boundary
    std::vector<Punkt> boundary, upper, lower;
    QStringList known;  // the numbers of all points that the job had; none in older files
    QStringList keys;   // of these points, see KeysIn; none in older files

    std::vector<Punkt> Points() const;  // of all three lists
};

// The keys of a job's points, as files keep them. Another job has other points under the same ones: it gets none.
QStringList LinesOf(const PointKeys& keys, const QString& jobFolder);
PointKeys KeysIn(const QStringList& lines, const QString& jobFolder);

std::expected<void, QString> WriteVolumeFile(const QString& path, const VolumeFile& file, const TSetup& setup);
std::expected<VolumeFile, QString> ReadVolumeFile(const QString& path);  // whole or not at all

}  // namespace fieldor::terrain
