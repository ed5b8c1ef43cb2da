#pragma once
#include "APPS/Fieldor/measurements/SystemChange.h"
#include "PLATFORM/text/TextReader.h"

namespace fieldor {

// Text files whose points are to be transformed, a line each.
enum class PointLines {
    Xyh,      // 12 100.25 200.50 101.123, in any layout that PLATFORM/text/PointReader.h knows
    Xyz,      // 12 3655331.12 1403143.45 5016950.78, geocentric
    BlhDms,   // 12 52 07 30.25 21 00 12,5 101.123
    BlhDeg,   // x, 21.0, 52.5, 101.123: what stands first is not read, and longitudes come before latitudes
    GpsuDmm,  // T N52°07.504' E021°00.208' 101.1; all other lines are skipped
};

struct LinePoint : PointXYH {
    QString Nr;  // empty where the lines have none
};

// Latitudes and longitudes as the task holds them: in decimal degrees, or packed. A line that can't be read fails.
std::expected<std::vector<LinePoint>, platform::ReadError> ReadPointLines(PointLines kind, platform::TextReader reader,
                                                                          bool decimalDegrees);

}  // namespace fieldor
