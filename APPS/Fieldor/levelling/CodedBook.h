#pragma once
#include <QStringView>

// How a line of a digital level lies in the job: one task, and a row for each reading of the staff.
namespace fieldor::coded_book {

constexpr QStringView kTaskCode = u"NWK";

// The task. Without `kEndHeight` the line is open.
constexpr QStringView kStart = u"N1", kStartHeight = u"H1", kEnd = u"N2", kEndHeight = u"H2";
constexpr QStringView kMeasuredDifference = u"F1", kResolution = u"Typ1";

// A row. `kReading` is in units of the task's resolution, `kLength` of the sight in metres. The computation writes
// `kHeight`, and into `kEntry` the place of the row's station.
constexpr QStringView kPoint = u"Nr1", kKind = u"Nr2", kReading = u"F1", kLength = u"F2";
constexpr QStringView kHeight = u"H", kEntry = u"F6";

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
