#pragma once
#include <QHash>

#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// What an instrument has computed itself of the readings in its file. It only stands in for new points until their task
// is computed: the user may correct a reading, or the benchmark that the instrument was told.
namespace fieldor {

class Points;

// Of the levelling lines, by numbers. Completes the heights between which they run.
using Benchmarks = QHash<QString, double>;
Benchmarks FindBenchmarks(Points& points, FieldImport& book);
void StoreHeights(Points& points, const FieldImport& book, const Benchmarks& benchmarks);

// The numbers of new points whose coordinates the instrument has computed. Those that tasks of the job have computed
// before leave the book, and stay as they are, unless the user has asked for coordinates.
QStringList TakeComputedPoints(Session& session, FieldImport& book);
void LeaveToTasks(Points& points, const QStringList& computed);  // once they are stored

}  // namespace fieldor
