#pragma once
#include <QHash>
#include <QSet>

#include "COMMON/CAD/model/BaseObject.h"

namespace cad {

// Finds the first item of a collection by its handle or its name. It follows every change of the collection, which
// reports them, and of the keys, which the items report.
class KeyIndex {
public:
    using Items = std::vector<Ref<CmBaseObject>>;
    using Key = CmBaseObject::Key;

    KeyIndex(const Items& items, Key key) : fItems(items), fKey(key) {}
    KeyIndex(const KeyIndex&) = delete;
    KeyIndex& operator=(const KeyIndex&) = delete;
    ~KeyIndex();

    CmBaseObject* Find(const QString& key);

    // To be told after it was done. Appending needs no report.
    void Inserted(int position);
    void Removed(int position, CmBaseObject& item);
    void Rekeyed(Key which, CmBaseObject& item, const QString& before);
    void InsideChanged() { fInsideChanged = true; }

    // Whether there was a change inside of the items, or one among them other than appending, since it was last asked.
    bool TakeInsideChanged() { return std::exchange(fInsideChanged, false); }

private:
    QString KeyOf(const CmBaseObject& item) const;
    void Enter(CmBaseObject& item, bool isLast);
    void Forget(const QString& key, const CmBaseObject& item);
    void Resolve();
    void Link(CmBaseObject& item) { item.fIndexes.push_front(this); }
    void Unlink(CmBaseObject& item);

    const Items& fItems;
    const Key fKey;
    bool fInsideChanged = false;
    int fCount = 0;  // items from the beginning that are indexed
    QHash<QString, CmBaseObject*> fFirst;
    QSet<QString> fRepeated;  // keys that several items may have; one that is missing above is not resolved yet
};

}  // namespace cad
