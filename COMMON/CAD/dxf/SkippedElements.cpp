#include "COMMON/CAD/dxf/SkippedElements.h"

#include <QMap>
#include <QStringList>

namespace cad {

QString SkippedMessage(const SkippedElements& skipped) {
    if (skipped.empty()) return {};
    QMap<QString, int> counts;
    for (const SkippedElement& element : skipped) ++counts[element.Kind];
    QStringList kinds;
    for (const auto& [kind, count] : counts.asKeyValueRange()) kinds << u"%1 (%2)"_qs.arg(kind, QString::number(count));
    const SkippedElement& first = skipped.front();
    return u"Pominięto obiekty, których nie można odczytać: %1, m.in. na warstwie \"%2\"%3."_qs.arg(
        kinds.join(u", "), first.Layer, first.Handle.isEmpty() ? QString() : u" (uchwyt %1)"_qs.arg(first.Handle));
}

}  // namespace cad
