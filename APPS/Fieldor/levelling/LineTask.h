#pragma once
#include <QStringView>

// How a levelling line lies in the job, whatever it was measured with: one task, and rows whose points get heights.
namespace fieldor::line_task {

// The task. Without `kEndHeight` the line is open.
constexpr QStringView kStart = u"N1", kStartHeight = u"H1", kEnd = u"N2", kEndHeight = u"H2";
constexpr QStringView kMeasuredDifference = u"F1", kResolution = u"Typ1";  // of the staff; see UnitsPerMetre

// A row. The computation writes its height, and how far it lies above the point of the back sight.
constexpr QStringView kPointNr = u"Nr1", kPointHeight = u"H", kDifference = u"F4";

}  // namespace fieldor::line_task
