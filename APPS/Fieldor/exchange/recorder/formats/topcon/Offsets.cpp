// SSS: a line is a point, or a chainage and an offset with the ends of their measuring line.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/topcon/Topcon.h"

namespace fieldor {

using namespace raw;

void ParseOffsetsFile(const QByteArray& file, FieldImport& import) {
    import.lastMessage = QStringLiteral("KONIEC - Dane zapisano jako zadania w formularzu Domiary");
    import.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty()) return;
    const Record record = Record::Split(line, u",");
    const QString start = record.Text(6), end = record.Text(7);
    if (start.isEmpty() && end.isEmpty()) return Take(import, Role::Point, Read(import, record, "nxyhk"));
    auto& lines = import.measuringLines;
    if (lines.empty() || lines.back().start != start || lines.back().end != end) lines.push_back({start, end});
    lines.back().rows.push_back(
        {NumberWithCode(record.Text(1), record.Text(5)), import.Length(record[2]), import.Length(record[3])});
});
}  // namespace fieldor

}  // namespace fieldor
