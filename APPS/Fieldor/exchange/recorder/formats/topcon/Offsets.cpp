// SSS: a line is a point, or a chainage and an offset with the ends of their measuring line.
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/topcon/Topcon.h"

namespace fieldor {

using namespace raw;

void ParseOffsetsFile(const QByteArray& file, FieldImport& book) {
    book.lastMessage = QStringLiteral("KONIEC - Dane zapisano jako zadania w formularzu Domiary");
    book.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty()) return;
        const Record record = Record::Split(line, u",");
        const QString start = record.Text(6), end = record.Text(7);
        // With neither end named, the line is a point with its coordinates.
        if (start.isEmpty() && end.isEmpty()) return Take(book, Role::Point, Read(book, record, "nxyhk"));
        auto& lines = book.measuringLines;
        // Only neighbouring rows share a measuring line. Rows on 1-2, 1-3 and 1-2 again give three
        // lines, so the order of the file is kept.
        if (lines.empty() || lines.back().start != start || lines.back().end != end) lines.push_back({start, end});
        // Number and code are stored as one text. If no code can be read back from it, the code
        // did not fit; that is remarked on, and the row is stored all the same.
        const QString code = record.Text(5), item = PktItem(record.Text(1), code);
        if (!code.isEmpty() && PktKodOf(item).isEmpty())
            book.Remark(QStringLiteral("kod %1 nie mieści się obok numeru %2").arg(code, item));
        lines.back().rows.push_back({item, book.Length(record[2]), book.Length(record[3])});
    });
}

}  // namespace fieldor
