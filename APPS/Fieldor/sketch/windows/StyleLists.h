#pragma once
#include <QComboBox>

#include "PLATFORM/text/Format.h"

namespace fieldor {

// The choices for lines, each with a sample. Their indices are those of SketchColors, of the line codes and of
// SketchLineWidths.
void FillColors(QComboBox& list);
void FillLineCodes(QComboBox& list);
void FillWidths(QComboBox& list, const platform::NumberStyle& style);

}  // namespace fieldor
