#pragma once
#include <QString>
#include <functional>
#include <vector>

namespace morvel {

struct TEntityError {
    enum Type { kInformation = 0, kError = 1, kWarning = 2 };

    QString Desc;
    int EntryType = kInformation;
    QString EntityHandle, EntityID;  // in the drawing and in GML; may be empty
    double x = 0, y = 0;             // of the drawing
};

// What an import, an export or another command on many objects has to say, a line for each. The command clears it
// before its work and shows it afterwards (TEntityErrorListFrm) if it has entries.
class ExchangeReport {
public:
    static ExchangeReport& The();

    void AddEntry(const QString& Desc, int EntryType, const QString& EntityHandle, const QString& EntityID);
    void AddEntryEx(const QString& Desc, int EntryType, const QString& EntityHandle, const QString& EntityID, double x,
                    double y);
    void Clear();
    int EntriesCount() const { return int(fEntList.size()); }
    const std::vector<TEntityError>& EntList() const { return fEntList; }

    std::function<void()> OnChange;  // the window's

private:
    std::vector<TEntityError> fEntList;
};

}  // namespace morvel
