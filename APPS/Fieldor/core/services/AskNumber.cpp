#include "APPS/Fieldor/core/services/AskNumber.h"

#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

std::optional<double> AskNumber(const QString& title, const QString& prompt, const QString& proposed) {
    const auto typed = platform::Prompts::The().Input(title, prompt, proposed);
    if (!typed) return {};
    const auto number = platform::ReadNumber(*typed, platform::DecimalMark::Either);
    if (!number) throw platform::DataError(QStringLiteral("'%1' nie jest liczbą").arg(*typed));
    return number;
}

}  // namespace fieldor
