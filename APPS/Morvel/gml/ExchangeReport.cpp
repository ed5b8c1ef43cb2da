#include "APPS/Morvel/gml/ExchangeReport.h"

namespace morvel {

ExchangeReport& ExchangeReport::The() {
    static ExchangeReport report;
    return report;
}

void ExchangeReport::AddEntry(const QString& Desc, int EntryType, const QString& EntityHandle,
                              const QString& EntityID) {
    AddEntryEx(Desc, EntryType, EntityHandle, EntityID, 0, 0);
}

void ExchangeReport::AddEntryEx(const QString& Desc, int EntryType, const QString& EntityHandle,
                                const QString& EntityID, double x, double y) {
    fEntList.push_back({Desc, EntryType, EntityHandle, EntityID, x, y});
    if (OnChange) OnChange();
}

void ExchangeReport::Clear() {
    fEntList.clear();
    if (OnChange) OnChange();
}

}  // namespace morvel
