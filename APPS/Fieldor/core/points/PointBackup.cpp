#include "APPS/Fieldor/core/points/PointBackup.h"

#include <array>
#include <charconv>

#include "APPS/Fieldor/core/services/Files.h"
#include "PLATFORM/data/LargeCache.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

void AppendNumber(QByteArray& text, double value) {
    std::array<char, 400> digits;
    const auto end = std::to_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed, 4);
    text.append(' ').append(digits.data(), end.ptr - digits.data());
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
