#pragma once
#include <QStringList>
#include <expected>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/tasks/TaskValues.h"
#include "APPS/Fieldor/sketch/SketchCalls.h"

// What a calculation window is made of; ../README.md shows how to write one. The texts are UTF-8; the columns those of
// MASTER and DETAIL.
namespace fieldor {

class TaskWindow;

enum TaskColumnKind {
    kDist,  // also coordinates
    kAngle,
    kHeight,
    kOverPoint,  // the height of an instrument or a target over its point
    kArea,
    kFactor,
    kStaff,  // read off a staff, in units of its resolution; shown by `format`
    kText,
    kNumber,  // of a point that need not exist
    kPoint,   // N1 to N4: the point's X and Y (kPointXYH: H too) come into the task and stand beside the number
    kPointXYH,
    kBenchmark,  // N1 to N4: only the point's height comes into the task
    kNewPoint,   // N1 to N4: the calculation writes X, Y and H of the same digit, which stand beside the number
    kCheck,      // 1 or 0
    kChoice,     // 0, 1, 2 ...: one of `items`
    kList,       // the same, as a list that opens
    kWords,      // a text, for which `items` are proposals
};

struct TaskColumn {
    const char* name;
    const char* caption = "";
    TaskColumnKind kind = kDist;
    bool readOnly = false;
    int width = 10;         // characters, in a grid
    bool visible = true;    // in a grid
    bool computed = false;  // never stored
    QStringList items = {};
    std::vector<platform::Value> values = {};  // of the items
    const char* format = nullptr;              // "0.000", where the options don't tell the decimals
};

// A button or menu item of this window alone. Without `run` it is a switch, which is kept with the task: in the menu a
// check item, in a group of the header a check box.
struct TaskCommand {
    const char* name;
    const char* caption;
    const char* hint;  // of a menu item: its shortcut
    void (*run)(TaskWindow&);
    std::vector<const char*> shows = {};  // columns of the grid that are hidden while the switch is off
    bool on = false;
    // For a task that has no record of its switches: values in these columns show that this one was turned over.
    std::vector<const char*> usedWith = {};
};

struct TaskGroup {
    const char* title;
    std::vector<TaskColumn> inputs;
    std::vector<TaskCommand> buttons = {};
    bool (*when)(const TaskValues& header) = nullptr;  // shown only then
};

// A computed point: where its number, its coordinates and, if known, its errors stand.
struct TaskResult {
    const char* number;
    const char* caption;
    const char* x;
    const char* y;
    const char* h = nullptr;
    const char* mp = nullptr;
    const char* mh = nullptr;
};

// What a computation found, by column; an empty value clears one.
using TaskOutcome = std::vector<std::pair<const char*, std::optional<double>>>;

// Lines with columns are formats: "%10s" for each column, "$" for a tab. "#Nr1" is the number of Nr1 without its code.
struct TaskReportLine {
    const char* text;  // nullptr: the grid
    std::vector<const char*> columns = {};
    bool (*when)(const TaskValues& header) = nullptr;
    std::vector<TaskReportLine> rows = {};  // of a framed table, whose titles are `text`
    const char* underTitles = nullptr;
};
inline const TaskReportLine kReportGrid{nullptr};
inline const TaskReportLine kReportRule{"|-|"};  // across a framed table

// A table whose frame fits its titles, "| NR |  X  |". Unless given, so does the line under them: "+----+-----+".
inline TaskReportLine Framed(const char* titles, std::vector<TaskReportLine> rows, const char* underTitles = nullptr) {
    return {.text = titles, .rows = std::move(rows), .underTitles = underTitles};
}

// A window whose result stands in its header has `compute` and `results`; one with rows has `rows`, `computeRow` and
// perhaps `rowPoint`. What a window does in its own way it overrides in a class derived from TaskWindow.
struct TaskDescription {
    const char* window;  // the name of its class
    const char* code;
    const char* caption;
    const char* menu;
    const char* calcCaption = "&Oblicz wszystko";

    std::vector<TaskGroup> header = {};
    // Inputs of one group that stand in one line, as on the surveyor's form: "N1 F1" is a point and what was measured
    // to it, "X1 Y1 H1" a triple, "F5" stands alone. A point always begins a line; the others stand in pairs.
    std::vector<const char*> lines = {};
    const char* first = nullptr;  // where typing starts; otherwise in the first input
    // Columns of the points that its rows start from. Whoever types another number there may have meant the next task.
    std::vector<const char*> starts = {};
    std::vector<std::pair<const char*, double>> defaults = {};  // header columns of a new task
    std::vector<TaskColumn> stored = {};                        // header columns that no group shows
    std::vector<TaskColumn> computed = {};  // of the header; never stored. Those with a caption stand below the results
    // Fails with the word for the user, who sees it when he wants the result.
    std::expected<TaskOutcome, QString> (*compute)(const TaskValues& header) = nullptr;
    TaskOutcome (*anyway)(const TaskValues& header) = nullptr;  // what stands there even if `compute` fails

    std::vector<TaskResult> results = {};
    const char* save = "Zapis punktu";
    const char* noNumber = nullptr;  // without a number the first point is refused with these words
    const char* next = nullptr;      // the question after storing
    bool mayStopAsking = false;
    std::vector<const char*> keep = {};  // header columns that the next task starts with

    const char* rowTable = "DETAIL";  // or AREA
    bool rowsAreTasks = false;        // the grid shows all tasks of this kind, a row each
    bool startsNew = true;            // with a new task
    std::vector<TaskColumn> rows = {};
    // Nothing: the row can't be computed yet. It keeps its values, and its point is not stored.
    TaskOutcome (*computeRow)(const TaskValues& header, const TaskValues& row) = nullptr;
    const char* rowNumber = nullptr;          // column of the point number that goes on from row to row
    bool numbersAlone = false;                // a row that holds nothing else counts
    bool rowsKnown = false;                   // that point is one of the job's: its X, Y and H come into the row
    std::optional<TaskResult> rowPoint = {};  // stored with each row
    // Values that a row shows but does not store.
    TaskOutcome (*deriveRow)(const TaskValues& header, const TaskValues& row) = nullptr;
    std::vector<const char*> inherit = {};  // row columns that a new row takes from the last one

    std::vector<std::pair<const char*, const char*>> list = {};  // columns of the task list, with their captions
    std::vector<TaskCommand> buttons = {}, menuItems = {}, rowItems = {};
    std::vector<TaskReportLine> report = {};
    void (*draw)(SketchCalls& szkic, TaskWindow& window) = nullptr;
};

}  // namespace fieldor
