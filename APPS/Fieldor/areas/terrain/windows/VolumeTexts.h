#pragma once
#include <stdexcept>

#include "APPS/Fieldor/areas/terrain/Measurement.h"
#include "APPS/Fieldor/core/pointlist/AllPoints.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"

namespace fieldor {
class Session;
}

// What the windows of earth volumes read, tell and print alike.
namespace fieldor::terrain {

double NumberIn(const QString& text);  // throws when there is none

// Ends the command with the error.
template <class T>
T OrFail(std::expected<T, QString> result) {
    if (!result) throw std::runtime_error(result.error().toStdString());
    if constexpr (!std::is_void_v<T>) return std::move(*result);
}

bool LieWithinACentimetre(const Punkt& a, const Punkt& b);
// What a volume knows of its points, or the job of all. Older files have no keys.
struct KeyedPoints {
    std::vector<Punkt> points;
    PointKeys keys;
};
// Of points that were renumbered since, or deleted and read anew. `known`: all numbers that the job had, as far as
// known.
NewNumbers NewNumbersOf(const KeyedPoints& before, const KeyedPoints& now, const QStringList& known);
void Renumber(QStringList& list, const NewNumbers& numbers);

// Later points beside one that counts in the list of the job: forgotten ones, or those whose number was corrected.
QStringList LaterBeside(const QStringList& counted, const QStringList& before, const QStringList& now);

void TellVolume(Session& session, QStringView format, double vol, const QStringList& doubts);

inline const QString kPointsFrame = QStringLiteral("+-------------+-------------+-------------+-------------+");
void ReportPoints(Session& session, std::span<const Punkt> points, const QString& frame = kPointsFrame);
void ReportMeanHeight(Session& session, double Hsr, double area);

}  // namespace fieldor::terrain
