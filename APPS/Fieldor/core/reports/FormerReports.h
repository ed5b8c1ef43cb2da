#pragma once
#include <functional>
#include <optional>

#include "APPS/Fieldor/core/points/PointTexts.h"
#include "PLATFORM/document/Rtf.h"

// Tells whether a report still holds. The options may have changed since: other decimals make no difference, nor do
// columns that only one of them shows, and what the user has written between the lines or above the title.
namespace fieldor {

struct FiledReport {
    QString name;
    platform::RtfText text;  // its subject is the origin
    bool isTold = false;     // the user knows what has become of it
};

// Several reports of a job may be filed as one, whose origin names all their tasks: "/jobs/Lipowa [3,12]". Nothing:
// they are of several jobs; the user has taken some out.
QString JointOrigin(const std::vector<FiledReport>& reports);
std::vector<FiledReport> PartsOf(const FiledReport& report);

enum class ReportState { Present, Former, OfDeletedTask, OfOtherJob };

// A point as reports show it.
struct ReportedPoint : PointTexts {
    QString Code;

    ReportedPoint(const Formats& format, const Punkt& point) : PointTexts(format, point), Code(point.kod) {}
};
using ReportedPoints = std::function<std::vector<ReportedPoint>(const QString& nr)>;

// Nothing: it is another kind of report, or it shows more of its points than now.
std::optional<bool> SaysTheSame(const std::vector<platform::TextBlock>& filed,
                                const std::vector<platform::TextBlock>& now);

// For reports that can't be compared so: whether the points in them are, in all that they show, among those that `now`
// gives for their numbers. The first one is that of the job. The others are as measured, which only journals show.
bool HasFormerPoints(const std::vector<platform::TextBlock>& report, const ReportedPoints& now);

// The same of journals that show only readings. `wasRead`: from a station to a target.
using ReportedReadings = std::function<bool(const QString& station, const QString& target, const QString& reading)>;
bool HasFormerReadings(const std::vector<platform::TextBlock>& report, const ReportedReadings& wasRead);

}  // namespace fieldor
