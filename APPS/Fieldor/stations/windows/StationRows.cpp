#include "APPS/Fieldor/stations/windows/StationRows.h"

#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/windows/CopiedReadings.h"
#include "APPS/Fieldor/stations/StationBook.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

namespace book = station_book;

namespace {

const QString kReference = QStringLiteral("Naw"), kCheckPoint = QStringLiteral("Kon");
constexpr QStringView kReadings[] = {book::kDirection, book::kDistance, book::kVertical, book::kTargetHeight};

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

bool IsMarkTyped(const platform::DataGrid& grid, QStringView column, const QKeyEvent& event) {
    const QString typed = event.text();
    return grid.SelectedField() == column && !typed.isEmpty() && typed[0].isPrint() &&
           !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
}

namespace {
struct RowsTold {  // last, with the numbers of their jobs: the user goes on there
    explicit RowsTold(Session&) {}
    QSet<std::pair<int, std::int64_t>> rows;
    QHash<std::pair<int, std::int64_t>, double> own;  // before all rows got one height: the user puts some back
};
}  // namespace

void TellFormerTargetHeights(Session& session, platform::Table& rows) {
    if (rows.state() != platform::Table::State::Edit) return;
    const std::int64_t corrected = rows.Id();
    const std::pair row(session.JobNumber(), corrected);
    const auto now = rows[book::kTargetHeight].Number();
    auto& [told, own] = session.The<RowsTold>();
    platform::Query stored(session.Database(), "select F4 from DETAIL where ID = :row");
    stored.Bind("row", corrected).Open();
    const auto former = stored.Eof() ? std::nullopt : stored.Number(u"F4");
    if (!former || former == now || told.contains(row) || (own.contains(row) && own[row] == now)) return;
    platform::AtCommandEnd([&session, &told, &own, corrected, former] {  // the command may correct them all
        if (!session.HasJob()) return;
        platform::Query all(session.Database(),
                            "select ID, Nr, F4 from DETAIL where Master = (select Master from DETAIL where ID = :row) "
                            "order by ID");
        bool isTakenOver = false;  // then it was typed further up
        QStringList behind;
        told.clear();
        for (all.Bind("row", corrected).Open(); !all.Eof(); all.Next()) {
            const std::int64_t row = all.Integer(u"ID");
            const bool hasFormer = all.Number(u"F4") == former;
            if (row < corrected) isTakenOver = hasFormer && !own.contains({session.JobNumber(), row});
            if (row <= corrected) continue;
            if (!hasFormer) break;
            if (!isTakenOver) behind << PktNrOf(all.Text(u"Nr"));
            told.insert({session.JobNumber(), row});
        }
        session.Mesg().log(QStringLiteral("Następne punkty mają nadal dawną wysokość celu %1 m. Jeżeli i "
                                          "tam jest błędna, popraw ją")
                               .arg(session.Format().FloatToStrH(*former)),
                           behind);
    });
}

void TellReplacedValues(Session& session, platform::Table& rows, const QString& column, double now) {
    const auto marked = rows[column].Number();
    platform::Query all(session.Database(), "select * from DETAIL where Master = :task order by ID");
    auto& own = session.The<RowsTold>().own;
    if (column == book::kTargetHeight) own.clear();
    QStringList others;
    for (all.Bind("task", rows.Master()->Id()).Open(); !all.Eof(); all.Next()) {
        const auto value = all.Number(column);
        if (!value || value == now) continue;
        if (column == book::kTargetHeight) own[{session.JobNumber(), all.Integer(u"ID")}] = *value;
        if (value != marked)
            others << QStringLiteral("%1 (%2)").arg(PktNrOf(all.Text(u"Nr")), session.Format().FloatToStrH(*value));
    }
    session.Mesg().log(u"Zmieniono też punkty, które miały inną wartość niż zaznaczony", others);
}

void CopyReadings(Session& session, platform::Table& rows, const TargetReading& kind) {
    QString text = QStringLiteral(";");
    for (const QStringView column : kReadings) text += rows[column].DisplayText() + u';';
    const TSetup setup = SetupOf(*rows.Master(), session.Setup());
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
        reading = InFaceOne(SetupOf(*rows.Master(), session.Setup()), reading);
        values[0] = reading.direction;
        values[2] = reading.vertical;
    }
    for (size_t i = 0; i < values.size(); ++i) rows[kReadings[i]].Set(values[i]);
    rows.PostIfModified();
}

}  // namespace fieldor
