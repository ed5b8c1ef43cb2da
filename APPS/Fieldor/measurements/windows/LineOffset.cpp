#include "APPS/Fieldor/measurements/windows/LineOffset.h"

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/measurements/LineCrossing.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

void PassThrough(TaskWindow& window, const LineFields& line, const char* offset) {
    const auto nr = platform::Prompts::The().Input(QStringLiteral("Prosta przechodząca przez punkt"),
                                                   QStringLiteral("Podaj nr punktu"));
    if (!nr || PktNrOf(*nr).isEmpty()) return;
    const auto point = window.Program().Points().FindPlacedAsk(*nr);
    if (!point) return;
    const auto through = OffsetThrough(window.Program().Setup(), line, {point->X, point->Y});
    if (!through) throw platform::DataError(through.error());
    window.Ms[QString::fromLatin1(offset)].Set(*through);
}

}  // namespace fieldor
