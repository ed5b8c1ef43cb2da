#include "COMMON/CAD/codes/HandleMaps.h"

#include <stdexcept>

namespace cad {

THandleStringList::THandleStringList(QStringList handles) : fHandleStringList(std::move(handles)) {
    fPositions.reserve(fHandleStringList.size());
    for (qsizetype i = fHandleStringList.size(); i-- > 0;) fPositions.insert(fHandleStringList[i].toUpper(), i);
}

std::optional<QString> THandleStringList::Get_Item(qint64 index) const {
    if (index < 0 || index >= fHandleStringList.size()) return std::nullopt;
    return fHandleStringList[index];
}

qint64 THandleStringList::IndexOf(const QString& handle) const { return fPositions.value(handle.toUpper(), -1); }

std::optional<QString> TSimplySequentialHandleStringList::Get_Item(qint64 index) const {
    return QString::number(fStartHandle + index, 16).toUpper();
}

qint64 TSimplySequentialHandleStringList::IndexOf(const QString& handle) const {
    bool isHandle = false;
    const qint64 index = handle.toLongLong(&isHandle, 16) - fStartHandle;
    return isHandle && index >= 0 && index < fCount ? index : -1;
}

THandleDictionary::THandleDictionary(const QStringList& oldHandles, const QStringList& newHandles) {
    if (newHandles.size() < oldHandles.size()) throw std::invalid_argument("fewer new handles than old ones");
    fHandleDict.reserve(oldHandles.size());
    for (qsizetype i = 0; i < oldHandles.size(); ++i) TryAdd(oldHandles[i], newHandles[i]);
}

std::optional<QString> THandleDictionary::TryGetValue(const QString& oldHandle) const {
    const auto found = fHandleDict.constFind(oldHandle);
    return found == fHandleDict.constEnd() ? std::nullopt : std::optional(*found);
}

bool THandleDictionary::TryAdd(const QString& oldHandle, const QString& newHandle) {
    if (fHandleDict.contains(oldHandle)) return false;
    fHandleDict.insert(oldHandle, newHandle);
    return true;
}

std::optional<QString> TGenericHandleDictionary::TryGetValue(const QString& oldHandle) const {
    const qint64 index = fOldHandleStringList->IndexOf(oldHandle);
    return index < 0 ? std::nullopt : fNewHandleStringList->Get_Item(index);
}

}  // namespace cad
