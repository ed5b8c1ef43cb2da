#pragma once
#include <QHash>
#include <QSet>
#include <functional>

#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// What an instrument has computed itself of the readings in its file. It only stands in for new points until their task
// is computed: the user may correct a reading, or the benchmark that the instrument was told.
namespace fieldor {

class Points;

// Of the levelling lines, by numbers. Completes the heights between which they run. Lines that were deleted go on with
// the points that they have left.
using Benchmarks = QHash<QString, double>;
Benchmarks FindBenchmarks(Points& points, FieldImport& book);
// What only the instrument has given, by numbers.
using Given = QHash<QString, Punkt>;
// Returns the points whose heights were others, by the user's rule and without a question.
QStringList StoreHeights(Session& session, const FieldImport& book, const Benchmarks& benchmarks, Given& computed);

// Leaves those coordinates in the book that are to be stored. What somebody has typed into the instrument is stored as
// from any file. What it has computed stands in for points that neither the job nor the file knows better, and is
// marked as measured. Returns the points of the job that the others meet.
std::vector<Punkt> TakeComputedPoints(Session& session, FieldImport& book,
                                      const std::function<bool(const PointLine&)>& isInJob);
// Once they are stored, some under other `numbers` than in the file: the first row of each has given it, so that it
// follows its station or line.
void GiveToRows(platform::Database& job, const FieldImport& book, const NewNumbers& numbers, Given computed);

}  // namespace fieldor
