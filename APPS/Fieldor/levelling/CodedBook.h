#pragma once
#include "APPS/Fieldor/levelling/LineTask.h"

// How a line of a digital level lies in the job: with a row for each reading of the staff.
namespace fieldor::coded_book {

using namespace line_task;

constexpr QStringView kTaskCode = u"NWK";

// A row. `kReading` is in units of the task's resolution, `kLength` of the sight in metres. The computation writes the
// place of the row's station into `kEntry`.
constexpr QStringView kKind = u"Nr2", kReading = u"F1", kLength = u"F2", kEntry = u"F6";

// As `kResolution` numbers them; see UnitsPerMetre.
enum class Resolution { HundredthMm, FiveThousandthsMm, FiveHundredthsMm, TenthMm, Mm };

enum class Kind { Back, Ahead, Side, Back2, Ahead2, Side2, Unknown };

// What stands in `kKind`.
constexpr QStringView TextOf(Kind kind) {
    constexpr QStringView kTexts[] = {u"Wstecz",    u"W przód",    u"Pośredni", u"Wstecz 2",
                                      u"W przód 2", u"Pośredni 2", u""};
    return kTexts[int(kind)];
}

}  // namespace fieldor::coded_book
