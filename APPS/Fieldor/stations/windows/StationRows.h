#pragma once
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/stations/RecordedStation.h"
#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Grid.h"

// The readings of stations, as rows of their windows hold them.
namespace fieldor {

// Tells of a value that was probably mistyped; it stays.
inline void WarnOf(Session& session, platform::Table& rows, QStringView column, bool (*isStrange)(double),
                   const char* warning) {
    rows[column].OnValidate = [&session, isStrange, warning](platform::Field& field) {
        if (const auto value = field.Number(); value && isStrange(*value))
            session.Mesg().msg(QString::fromUtf8(warning));
    };
}

// What the column Type of a row shows: "Naw", "Kon" or nothing.
QString MarkOf(const platform::Field& type);
// Any text but "Kon" marks a reference, typed into the opened cell or pasted. With a number of its own the row would be
// neither a picket nor a reference, and left out of all computations.
void TakeMark(platform::Field& type, const QString& typed);
// Whether a character was typed into that column, where any one marks a reference, and no shortcut.
bool IsMarkTyped(const platform::DataGrid& grid, QStringView column, const QKeyEvent& event);

// A task of the window "Tachimetria". Station, instrument height and readings stand where recorded stations have them.
namespace tachymetry {

constexpr QStringView kDataKind = u"Typ1", kWithoutHeights = u"Typ2";
enum DataKind { kSlope = 0, kHorizontal = 1, kHeightDifference = 2 };

// What belongs to each of its two references.
struct ReferenceColumns {
    int digit;  // of N, X, Y and H
    QStringView direction, distance, computedDistance, vertical, targetHeight;
};
constexpr ReferenceColumns kReferences[] = {{2, u"F2", u"F4", u"d1", u"X4", u"H4"},
                                            {3, u"F3", u"F5", u"d2", u"Y4", u"Nr1"}};

}  // namespace tachymetry

// Of the current row, through the system's clipboard. `kind`: of the task's readings.
void CopyReadings(Session& session, platform::Table& rows, const TargetReading& kind);
// `turned`: into face one, for a task that takes directions as they are.
void PasteReadings(Session& session, platform::Table& rows, const TargetReading& kind, bool turned = false);

// Of the row that is about to be stored. Those behind it have taken over the height of its target, and keep it.
void TellFormerTargetHeights(Session& session, platform::Table& rows);

// One value for all rows is about to replace those of the column. Names the rows that differ from the marked one: the
// user may only think of those like it.
void TellReplacedValues(Session& session, platform::Table& rows, const QString& column, double now);

}  // namespace fieldor
