#include "APPS/Fieldor/core/reports/ReportMarks.h"

namespace fieldor {
namespace {

constexpr QStringView kMarks = u"$|¦-";
constexpr char16_t kFirstStandIn = 0xFDD0;  // a noncharacter: no text holds it

}  // namespace

QString AsData(QString text) {
    for (QChar& letter : text)
        if (const qsizetype mark = kMarks.indexOf(letter); mark >= 0) letter = QChar(char16_t(kFirstStandIn + mark));
    return text;
}

QString AsWritten(QString data) {
    for (QChar& letter : data)
        if (const int mark = letter.unicode() - kFirstStandIn; mark >= 0 && mark < kMarks.size()) letter = kMarks[mark];
    return data;
}

QString ReportFormat(QStringView format, std::vector<platform::FormatArg> values, platform::NumberStyle style) {
    for (platform::FormatArg& value : values)
        if (auto* text = std::get_if<QString>(&value)) *text = AsData(std::move(*text));
    return platform::Format(format, values, style);
}

}  // namespace fieldor
