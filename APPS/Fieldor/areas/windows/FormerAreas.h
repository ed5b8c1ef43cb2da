#pragma once
#include "APPS/Fieldor/core/reports/ReportWords.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"

namespace fieldor {

// The boundary of a plot was corrected. Names the reports that still have its former area.
inline void TellFormerArea(Session& session, const QString& plot, const QString& area) {
    const Report::Words showIt = [&](const QSet<QString>& words) {
        return words.contains(plot) && words.contains(area) && IsOfAreas(words);
    };
    TellFormerReports(session, showIt, QStringLiteral("pole działki ") + plot);
}

}  // namespace fieldor
