// Point files that are lines of text.
#include "COMMON/Misc/pointfiles/PointFiles.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/PointReader.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

platform::PointTextFormat FormatOf(const TextImportSetup& setup) {
    if (setup.automatic) return {};
    return {.columns = setup.columns.toStdString(),
            .separator = setup.separator.toStdString(),
            .joined = setup.joinSeparators};
}

QString Refusal(const QString& source, const platform::ReadError& error, std::string_view line) {
    if (error.line == 0) return source + u": "_s + error.what;
    return u"%1: linia %2 nie jest punktem (%3): %4"_s.arg(source, QString::number(error.line), error.what,
                                                           QString::fromUtf8(QByteArrayView(line)).left(200));
}

}  // namespace

std::expected<void, QString> ReadPointText(const QByteArray& bytes, const QString& source, const TextImportSetup& setup,
                                           const AddPointRecord& add) {
    const QByteArray all = platform::Utf8OfFile(bytes);
    constexpr int kBytesPerStep = 1 << 16;
    platform::Progress progress(u"Wczytywanie punktów"_s, all.size() / kBytesPerStep + 1);
    platform::PointReader reader(FormatOf(setup));
    bool any = false;
    for (std::string_view rest(all.data(), all.size()); !rest.empty();) {
        if ((rest.data() - all.data()) / kBytesPerStep >= progress.Done()) progress.Step();
        const std::string_view line = platform::TakeLine(rest);
        const auto read = reader.Read(line);
        if (!read) return std::unexpected(Refusal(source, read.error(), line));
        if (const platform::PointText* point = *read) {
            add({point->number, point->code, point->X.value_or(kEmptyCoordinate), point->Y.value_or(kEmptyCoordinate),
                 point->H.value_or(kEmptyCoordinate), point->decimals});
            any = true;
        }
    }
    if (const auto whole = reader.Finish(); !whole) return std::unexpected(Refusal(source, whole.error(), {}));
    if (!any) return std::unexpected(source + u": plik nie zawiera punktów"_s);
    return {};
}

}  // namespace misc
