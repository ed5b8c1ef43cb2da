#pragma once
#include <QHash>
#include <QString>
#include <QStringList>
#include <memory>
#include <optional>

// Handles are texts: hexadecimal in drawings of the AutoCAD family, decimal in those of MicroStation.
namespace cad {

class IHandleStringList {
public:
    virtual ~IHandleStringList() = default;
    virtual std::optional<QString> Get_Item(qint64 index) const = 0;
    virtual qint64 IndexOf(const QString& handle) const = 0;  // -1 when absent
};

// The first position of each handle, in any letter case.
class THandleStringList : public IHandleStringList {
public:
    explicit THandleStringList(QStringList handles);
    std::optional<QString> Get_Item(qint64 index) const override;
    qint64 IndexOf(const QString& handle) const override;

private:
    QStringList fHandleStringList;
    QHash<QString, qint64> fPositions;
};

// Consecutive hexadecimal handles that stand in no list.
class TSimplySequentialHandleStringList : public IHandleStringList {
public:
    TSimplySequentialHandleStringList(qint64 start, qint64 count) : fStartHandle(start), fCount(count) {}
    std::optional<QString> Get_Item(qint64 index) const override;
    qint64 IndexOf(const QString& handle) const override;

private:
    qint64 fStartHandle, fCount;
};

// New handles by old ones.
class IHandleDictionary {
public:
    virtual ~IHandleDictionary() = default;
    virtual std::optional<QString> TryGetValue(const QString& oldHandle) const = 0;
    virtual bool TryAdd(const QString& oldHandle, const QString& newHandle) = 0;  // false when the old one is known
};

class THandleDictionary : public IHandleDictionary {
public:
    THandleDictionary() = default;
    // Of a repeated old handle the first counts. Throws std::invalid_argument when there are fewer new ones than old.
    THandleDictionary(const QStringList& oldHandles, const QStringList& newHandles);
    std::optional<QString> TryGetValue(const QString& oldHandle) const override;
    bool TryAdd(const QString& oldHandle, const QString& newHandle) override;

private:
    QHash<QString, QString> fHandleDict;
};

// Two lists in which an element has the same position. Takes no further pairs.
class TGenericHandleDictionary : public IHandleDictionary {
public:
    using List = std::shared_ptr<const IHandleStringList>;
    TGenericHandleDictionary(List oldHandles, List newHandles)
        : fOldHandleStringList(std::move(oldHandles)), fNewHandleStringList(std::move(newHandles)) {}
    std::optional<QString> TryGetValue(const QString& oldHandle) const override;
    bool TryAdd(const QString&, const QString&) override { return false; }

private:
    List fOldHandleStringList, fNewHandleStringList;
};

}  // namespace cad
