#include "APPS/Fieldor/stations/References.h"

#include <algorithm>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/stations/StationBook.h"

namespace fieldor {

namespace book = station_book;

namespace {

// Some instruments write rows without a number or a reading.
bool IsMeasured(platform::Table& rows) {
    return !PktNrOf(rows[book::kTarget].Text()).isEmpty() && !rows[book::kDirection].IsNull();
}

bool Hold(const ReferenceRules& rules, platform::Table& row, int place, int count) {
    const QString item = row[book::kTarget].Text(), nr = PktNrOf(item);
    const auto hasCode = [&] { return row[book::kCode].Text() == *rules.code || PktKodOf(item) == *rules.code; };
    const auto isInRange = [&] {
        const auto [from, to] = *rules.range;
        return PktNrNum(nr) >= PktNrNum(from) && PktNrNum(nr) <= PktNrNum(to);
    };
    const bool hold[] = {
        rules.first && place == 0,
        rules.second && place == 1,
        rules.last && place == count - 1,
        rules.withoutDistance && row[book::kDistance].Number().value_or(0) == 0,
        rules.code && hasCode(),
        rules.range && isInRange(),
        rules.pattern && !rules.pattern->isEmpty() && MatchPattern(nr, *rules.pattern),
        rules.numbers && rules.numbers->contains(nr),
    };
    return std::ranges::any_of(hold, std::identity());
}

}  // namespace

bool MarkReferences(const StationTask& task, const ReferenceRules& rules) {
    platform::Table& rows = task.rows;
    int count = 0, place = 0;
    bool has = false;
    task.ForEachRow([&] { count += IsMeasured(rows); });
    task.ForEachRow([&] {
        if (!IsMeasured(rows) || !Hold(rules, rows, place++, count)) return;
        rows[book::kType].Set(int(StationTask::kReference));
        rows.PostIfModified();
        has = true;
    });
    return has;
}

}  // namespace fieldor
