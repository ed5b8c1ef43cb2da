#include "APPS/Fieldor/measurements/windows/MeasuringLineFields.h"

#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

double ComputedLength(const TaskValues& task) {
    const auto start = task.Point(1), end = task.Point(2);
    return start && end ? GroundDistXY(task.Setup(), start->X, start->Y, end->X, end->Y) : 0;
}

std::expected<MeasuringLine, QString> LineOfTask(const TaskValues& task, QStringView startChainage) {
    const auto start = task.Point(1), end = task.Point(2);
    if (!start) return std::unexpected(QStringLiteral("Brak punktu początkowego ") + PktNrOf(task.Text(kLineStart)));
    if (!end) return std::unexpected(QStringLiteral("Brak punktu końcowego ") + PktNrOf(task.Text(kLineEnd)));
    const double computed = ComputedLength(task);
    if (computed == 0) return std::unexpected(QStringLiteral("Punkty początkowy i końcowy pokrywają się"));
    return MeasuringLine{*start, *end, task.Positive(kMeasuredLength).value_or(computed), *start,
                         task.OrZero(startChainage)};
}

void WarnOfLength(TaskWindow& window) {
    const TaskValues task = window.HeaderValues();
    const double computed = ComputedLength(task);
    const auto measured = task.Number(kMeasuredLength);
    if (computed > 0 && measured && std::abs(*measured - computed) > AllowedLengthDifference(computed))
        window.Program().Mesg().warning(QStringLiteral("Różnica długości większa od dopuszczalnej"));
}

void AskForChainages(TaskWindow& window, QStringView startChainage) {
    platform::Table& task = window.Ms;
    const TaskValues values = window.HeaderValues();
    const auto line = LineOfTask(values, startChainage);
    const auto ask = [&](const char* prompt, double proposed) {
        return AskNumber(QStringLiteral("Offset"), QString::fromUtf8(prompt),
                         window.Program().Format().FloatToStrDist(proposed));
    };
    const auto start = ask("Wprowadź bieżącą punktu początkowego", values.OrZero(startChainage));
    if (!start) return;
    const double proposed = *start + (line ? line->length : 0);
    const auto end = ask("Wprowadź bieżącą punktu końcowego", proposed);
    if (!end) return;
    if (*end < *start)
        throw platform::DataError(
            QStringLiteral("Bieżące muszą rosnąć od początku do końca prostej. Zamień miejscami jej punkty"));
    task[startChainage].Set(*start);
    // Nobody has measured the length that was proposed.
    if (*end != platform::RoundAsShown(proposed, window.Program().Setup().ndig))
        task[kMeasuredLength].Set(*end - *start);
    task.PostIfModified();
}

void DrawOffset(SketchCalls& szkic, const MeasuringLine& line, const RectangularOffset& measured) {
    const PointXY point = PointOf(line, measured), foot = PointOf(line, {measured.chainage, 0});
    szkic.Line(foot.X, foot.Y, point.X, point.Y);
    const bool left = measured.offset < 0;
    szkic.OpisBiezacej(foot.X, foot.Y, measured.chainage, line.Azimuth(), left);
    const PointXY from = left ? point : foot, to = left ? foot : point;
    szkic.OpisDomiaru(from.X, from.Y, to.X, to.Y, measured.offset);
}

}  // namespace fieldor
