#include "APPS/Fieldor/measurements/stations/Parts.h"

#include "APPS/Fieldor/core/tasks/windows/CopiedReadings.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

const QString kReference = QStringLiteral("Naw"), kCheckPoint = QStringLiteral("Kon");
constexpr QStringView kReadings[] = {u"F1", u"F2", u"F3", u"F4"};

double NumberIn(const QString& text) {
    const auto number = platform::ReadNumber(text, platform::DecimalMark::Either);
    if (!number) throw platform::DataError(QStringLiteral("'%1' nie jest liczbą").arg(text));
    return *number;
}

QString NameOf(const TargetReading& kind) {
    return QStringLiteral("%1 %2").arg(kind.isHorizontal).arg(kind.isHeightDifference);
}

}  // namespace

QString MarkOf(const platform::Field& type) {
    const auto kind = type.Integer();
    return kind == StationTask::kReference ? kReference : kind == StationTask::kCheckPoint ? kCheckPoint : QString();
}

void TakeMark(platform::Field& type, const QString& typed) {
    const QString mark = typed.trimmed();
    if (mark.isEmpty()) return type.Clear();
    type.Set(int(mark == kCheckPoint ? StationTask::kCheckPoint : StationTask::kReference));
}

void CopyReadings(Session& session, platform::Table& rows, const TargetReading& kind) {
    QString text = QStringLiteral(";");
    for (const QStringView column : kReadings) text += rows[column].DisplayText() + u';';
    const TSetup& setup = session.Setup();
    const auto direction = GetObservedDirection(setup, kind);
    const auto number = [](std::optional<double> value) {
        return value ? platform::GeneralNumber(*value, 12) : QString();
    };
    CopyReadings(session, rows, text, NameOf(kind),
                 QStringLiteral(";%1;%2;").arg(
                     number(direction ? std::optional(RadToAngle(setup, FullCircle(*direction))) : std::nullopt),
                     number(GetHorizontalDistance(setup, kind))));
}

void PasteReadings(Session& session, platform::Table& rows, const TargetReading& kind, bool turned) {
    const QString text = CopiedReadings(session, rows, NameOf(kind));
    if (text.isEmpty()) return;
    std::array<std::optional<double>, std::size(kReadings)> values;
    for (size_t i = 0; i < values.size(); ++i)
        if (const QString part = text.section(u';', int(i) + 1, int(i) + 1).trimmed(); !part.isEmpty())
            values[i] = NumberIn(part);
    if (turned) {
        TargetReading reading = kind;
        reading.direction = values[0];
        reading.vertical = values[2];
        reading = InFaceOne(session.Setup(), reading);
        values[0] = reading.direction;
        values[2] = reading.vertical;
    }
    for (size_t i = 0; i < values.size(); ++i) rows[kReadings[i]].Set(values[i]);
    rows.PostIfModified();
}

QString StartOfTraverse(const std::vector<RecordedStation>& run) {
    const RecordedStation& first = run.front();
    const QString found = FindOtherReference(first, run.size() > 1 ? run[1].nr : QString());
    if (!found.isEmpty()) return found;
    const auto typed = platform::Prompts::The().Input(
        QStringLiteral("Tworzenie poligonu"),
        QStringLiteral("Brak nawiązania początkowego na stanowisku %1\r\nPodaj numer punktu nawiązania:")
            .arg(first.nr));
    if (!typed) throw platform::Abort();
    return PktNrOf(*typed);
}

}  // namespace fieldor
