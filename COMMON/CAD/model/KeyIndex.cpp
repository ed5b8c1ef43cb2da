#include "COMMON/CAD/model/KeyIndex.h"

namespace cad {

KeyIndex::~KeyIndex() {
    for (int i = 0; i < fCount; ++i) Unlink(*fItems[i]);
}

QString KeyIndex::KeyOf(const CmBaseObject& item) const {
    return fKey == Key::Handle ? item.Get_Handle() : dynamic_cast<const ICadModelNamedObject&>(item).Get_Name();
}

CmBaseObject* KeyIndex::Find(const QString& key) {
    if (fCount == 0) fFirst.reserve(fItems.size());
    for (; fCount < int(fItems.size()); ++fCount) {
        Enter(*fItems[fCount], true);
        Link(*fItems[fCount]);
    }
    if (CmBaseObject* first = fFirst.value(key)) return first;
    if (!fRepeated.contains(key)) return nullptr;
    Resolve();
    return fFirst.value(key);
}

// All at once: whoever numbers a drawing anew mixes up many keys before the next question.
void KeyIndex::Resolve() {
    fFirst.clear();
    fRepeated.clear();
    for (int i = 0; i < fCount; ++i) Enter(*fItems[i], true);
}

void KeyIndex::Enter(CmBaseObject& item, bool isLast) {
    const QString key = KeyOf(item);
    if (!fRepeated.contains(key)) {
        CmBaseObject*& first = fFirst[key];
        if (!first) {
            first = &item;
            return;
        }
        fRepeated.insert(key);
    }
    if (!isLast) fFirst.remove(key);
}

void KeyIndex::Forget(const QString& key, const CmBaseObject& item) {
    if (fFirst.value(key) == &item) fFirst.remove(key);
}

void KeyIndex::Unlink(CmBaseObject& item) {
    auto& indexes = item.fIndexes;
    auto before = indexes.before_begin();
    while (*std::next(before) != this) ++before;
    indexes.erase_after(before);
}

void KeyIndex::Inserted(int position) {
    fInsideChanged = true;
    if (position >= fCount) return;
    ++fCount;
    Enter(*fItems[position], false);
    Link(*fItems[position]);
}

void KeyIndex::Removed(int position, CmBaseObject& item) {
    fInsideChanged = true;
    if (position >= fCount) return;
    --fCount;
    Forget(KeyOf(item), item);
    Unlink(item);
}

void KeyIndex::Rekeyed(Key which, CmBaseObject& item, const QString& before) {
    if (which != fKey) return;
    Forget(before, item);
    Enter(item, false);
}

}  // namespace cad
