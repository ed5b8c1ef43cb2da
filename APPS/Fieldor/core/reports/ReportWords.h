#pragma once
#include <QSet>
#include <QString>

namespace fieldor {

// Such a report has coordinates for each corner. A number without them is that of a plot, or an area.
inline bool IsOfAreas(const QSet<QString>& words) { return words.contains(QStringLiteral("powierzchni:")); }

}  // namespace fieldor
