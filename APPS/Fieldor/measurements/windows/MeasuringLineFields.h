#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/MeasuringLine.h"

namespace fieldor {

inline constexpr QStringView kLineStart = u"N1", kLineEnd = u"N2", kMeasuredLength = u"F1";  // of the header
inline constexpr QStringView kChainage = u"F1", kOffset = u"F2";                             // of a row

// The line of a task: from N1 to N2, with its measured length in F1 and the chainage of its start in that column.
// Fails with a word for the user.
std::expected<MeasuringLine, QString> LineOfTask(const TaskValues& task, QStringView startChainage);

// From N1 to N2 by their coordinates; 0 when one is missing.
double ComputedLength(const TaskValues& task);

// All measures along the line and across follow its measured length.
void WarnOfLength(TaskWindow& window);

// Asks for the chainages of both ends and stores them as the start's chainage and the measured length.
void AskForChainages(TaskWindow& window, QStringView startChainage);

// How far a row's point stands along the line and across, with the way between.
void DrawOffset(SketchCalls& szkic, const MeasuringLine& line, const RectangularOffset& measured);

}  // namespace fieldor
