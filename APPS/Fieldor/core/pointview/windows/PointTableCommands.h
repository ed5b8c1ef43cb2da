#pragma once
#include <QStringList>
#include <functional>

namespace fieldor {

class TFPunkty;
struct PointEdit;
struct ViewPoint;

// Everything that the window's menus and buttons start.
struct PointCommand {
    const char* name;  // of the component
    const char* caption;
    const char* shortcut;
    std::function<void(TFPunkty&)> run;
    bool (*possible)() = nullptr;  // always
};

// Numbers (PunktyNumbers.cpp)
void RenumberView(TFPunkty& window);
void RenumberChosen(TFPunkty& window);
void ListFreeNumbers(TFPunkty& window);
struct NumberEdit {
    const char *name, *caption;
    const char* prompt;
    QString (*transform)(const QString& nr, const QString& text);
};
extern const std::vector<NumberEdit> kNumberEdits;
void RenameNumbers(TFPunkty& window, const NumberEdit& edit);
void ChangeCase(TFPunkty& window, bool upper);

// Numbers that change in place, as when they are typed. `number` gives each point in view its new one; those that can't
// have it keep theirs, and the user is told. `change` edits other fields of the same points, before and in the same
// command; it learns whether the current point is to get another number.
void ChangeNumbers(TFPunkty& window, const std::function<QString(const ViewPoint&)>& number,
                   const std::function<void(bool renumbered)>& change = {});

// Other fields (PunktyEdits.cpp)
void RunEdit(TFPunkty& window, const PointEdit& edit);
void CopyColumns(TFPunkty& window);
void SetAnyField(TFPunkty& window);
void Recode(TFPunkty& window);
void DeleteUnused(TFPunkty& window);
void ClearPoints(TFPunkty& window);
void ImportPoints(TFPunkty& window);
void CopyXYH(TFPunkty& window);
void PasteXYH(TFPunkty& window);

// Looking and telling (PunktyReports.cpp)
void FindByNumber(TFPunkty& window);
void FindByField(TFPunkty& window);
void ShowStatistics(TFPunkty& window);
void ListClosePoints(TFPunkty& window);
void ListCloseHeights(TFPunkty& window);
void PrintGrid(TFPunkty& window);
void PrintTwoColumns(TFPunkty& window);
void PrintBoundaryForm(TFPunkty& window);
void PrintHeightDifferences(TFPunkty& window);
void DrawSketch(TFPunkty& window);
void ExportView(TFPunkty& window);
void ExportByDatabases(TFPunkty& window);

}  // namespace fieldor
