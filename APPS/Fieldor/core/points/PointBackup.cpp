#include "APPS/Fieldor/core/points/PointBackup.h"

#include <array>
#include <charconv>
#include <cmath>

#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "PLATFORM/data/LargeCache.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

// What may be a latitude has the decimals of one: the fourth stands for some 10 metres.
void AppendNumber(QByteArray& text, double value) {
    constexpr int kOfMetres = 4, kOfDegrees = 10;
    std::array<char, 400> digits;
    int decimals = std::abs(value) <= 180 ? kOfDegrees : kOfMetres;
    const char* end =
        std::to_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed, decimals).ptr;
    for (; decimals > kOfMetres && end[-1] == '0'; --decimals) --end;
    text.append(' ').append(digits.data(), end - digits.data());
}

QByteArray LinesOf(platform::Database& job) {
    const platform::LargeCache cache(job);  // the order of the numbers leads all over the file
    QByteArray lines;
    platform::Statement& points = job.Sql("select Nr, X, Y, H, Code from POINTS order by NrNum, Nr");
    while (points.Step()) {
        lines += points.Text(0).toUtf8();
        for (int column : {1, 2, 3}) AppendNumber(lines, points.Number(column));
        lines.append(' ').append(points.Text(4).toUtf8()).append("\r\n");
    }
    return lines.replace(',', '.');
}

}  // namespace

std::expected<void, QString> WritePointBackup(platform::Database& job, const QString& file) try {
    const QByteArray lines = LinesOf(job);
    if (lines.isEmpty()) return {};
    if (!BackupToBak(file)) return std::unexpected(QStringLiteral("nie mogę zachować poprzedniej kopii"));
    return platform::WriteFile(file, platform::EncodeFile(QString::fromUtf8(lines)));
} catch (const platform::DataError& damaged) {  // the backup that is there may be all that is left of the points
    return std::unexpected(QString::fromUtf8(damaged.what()));
}

}  // namespace fieldor
