#pragma once
#include <QString>

#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

namespace fieldor {

class Session;

// What all windows that work on tasks have in common, set up once their controls stand and before their tables open:
// size and language, Enter and the text keys F3 to F8, numbers as the options want them, points looked up by their
// numbers, dates of tasks, kept column widths.
void InitCalcForm(Session& session, platform::Form& form);

// Column widths are kept in the section FPoligon.Grid1 of the options file: pixels by field, negative for a hidden
// column.
QString FormSectionName(const QString& name);  // the forms FPoligon_1 and FPoligon_2 share one
void SaveGridLayout(const QWidget& form, platform::DataGrid& grid, const QString& file);
void LoadGridLayout(const QWidget& form, platform::DataGrid& grid, const QString& file);

}  // namespace fieldor
