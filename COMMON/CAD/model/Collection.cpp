#include "COMMON/CAD/model/Collection.h"

#include <algorithm>
#include <stdexcept>

namespace cad {
namespace {

Ref<CmBaseObject> InMemory(const Ref<ICadModelBaseObject>& object) {
    if (const auto own = As<CmBaseObject>(object)) return own;
    throw std::bad_cast();
}

class CmCollectionEnumerator : public ICadModelCollectionEnumerator {
public:
    explicit CmCollectionEnumerator(Ref<const ICadModelCollection> collection) : fCollection(std::move(collection)) {}

    bool MoveNext() override {
        if (fIndex + 1 >= fCollection->Count()) return false;
        ++fIndex;
        return true;
    }
    Ref<ICadModelBaseObject> GetCurrent() const override { return fCollection->BaseItem(fIndex); }

private:
    const Ref<const ICadModelCollection> fCollection;
    int fIndex = -1;
};

}  // namespace

CmCollection::~CmCollection() = default;

void CmCollection::AddObject(const Ref<ICadModelBaseObject>& item) { Adopt(InMemory(item)); }

void CmCollection::Adopt(Ref<CmBaseObject> item) {
    item->Set_Document(Get_Document());
    item->Set_Owner(shared_from_this());
    ObjectsList.push_back(std::move(item));
    Changed();
}

void CmCollection::AddCollection(const ICadModelCollection& items) {
    for (int i = 0, count = items.Count(); i < count; ++i) AddObject(items.BaseItem(i));
}

int CmCollection::InternalAdd(const Ref<ICadModelBaseObject>& item) {
    ObjectsList.push_back(InMemory(item));
    Changed();
    return Count() - 1;
}

Ref<ICadModelBaseObject> CmCollection::HandleToObject(const QString& handle) const {
    if (handle.isEmpty()) return nullptr;
    if (!fHandles) fHandles = std::make_unique<KeyIndex>(ObjectsList, Key::Handle);
    CmBaseObject* found = fHandles->Find(handle);
    return found ? found->shared_from_this() : nullptr;
}

void CmCollection::Parts::AddInsideOf(const CmBaseObject& item) {
    const CmCollection* inside = item.Inside();
    if (!inside) return;
    for (const Ref<CmBaseObject>& part : inside->ObjectsList) {
        All.push_back(part);
        AddInsideOf(*part);
    }
}

Ref<ICadModelBaseObject> CmCollection::HandleToObjectInside(const QString& handle) const {
    if (const auto object = HandleToObject(handle)) return object;
    if (handle.isEmpty()) return nullptr;
    const bool isOutOfDate = fHandles->TakeInsideChanged() || (fParts && fParts->Handles.TakeInsideChanged());
    if (!fParts || isOutOfDate) fParts = std::make_unique<Parts>();
    for (; fParts->Searched < Count(); ++fParts->Searched) fParts->AddInsideOf(*ObjectsList[fParts->Searched]);
    CmBaseObject* found = fParts->Handles.Find(handle);
    return found ? found->shared_from_this() : nullptr;
}

CmBaseObject* CmCollection::FindByName(const QString& name) const {
    if (!fNames) fNames = std::make_unique<KeyIndex>(ObjectsList, Key::Name);
    return fNames->Find(name);
}

int CmCollection::IndexOf(const ICadModelBaseObject& item) const {
    const auto* own = dynamic_cast<const CmBaseObject*>(&item);
    const auto found = std::ranges::find(ObjectsList, own, &Ref<CmBaseObject>::get);
    return found == ObjectsList.end() ? -1 : int(found - ObjectsList.begin());
}

template <class Report>
void CmCollection::TellIndexes(Report&& report) {
    for (KeyIndex* index : {fHandles.get(), fNames.get()})
        if (index) report(*index);
}

void CmCollection::Delete(int index) {
    const Ref<CmBaseObject> item = ObjectsList.at(index);
    ObjectsList.erase(ObjectsList.begin() + index);
    TellIndexes([&](KeyIndex& keys) { keys.Removed(index, *item); });
    Changed();
}

int CmCollection::RemoveObjectsIf(const std::function<bool(CmBaseObject&)>& isUnwanted) {
    // The test may look into this collection, so nothing changes until it has seen all.
    std::vector<bool> goes;
    for (const Ref<CmBaseObject>& item : ObjectsList) goes.push_back(isUnwanted(*item));
    const int count = int(std::ranges::count(goes, true));
    if (count == 0) return 0;
    DropIndexes();
    std::size_t kept = 0;
    for (std::size_t i = 0; i < goes.size(); ++i)
        if (!goes[i]) ObjectsList[kept++] = std::move(ObjectsList[i]);
    ObjectsList.resize(kept);
    Changed();
    return count;
}

void CmCollection::Clear() {
    DropIndexes();
    ObjectsList.clear();
    Changed();
}

void CmCollection::DropIndexes() {
    fHandles = nullptr;
    fNames = nullptr;
    fParts = nullptr;
}

void CmCollection::Insert(int index, const Ref<ICadModelBaseObject>& item) {
    if (index < 0 || index > Count()) throw std::out_of_range("CmCollection::Insert");
    ObjectsList.insert(ObjectsList.begin() + index, InMemory(item));
    TellIndexes([&](KeyIndex& keys) { keys.Inserted(index); });
    Changed();
}

void CmCollection::Put(int index, const Ref<ICadModelBaseObject>& item) {
    const Ref<CmBaseObject> before = std::exchange(ObjectsList.at(index), InMemory(item));
    TellIndexes([&](KeyIndex& keys) {
        keys.Removed(index, *before);
        keys.Inserted(index);
    });
    Changed();
}

Ref<ICadModelCollectionEnumerator> CmCollection::GetBaseEnumerator() {
    return std::make_shared<CmCollectionEnumerator>(As<const ICadModelCollection>(shared_from_this()));
}

Ref<ICadModelNamedObject> CmNamedObjectCollection::Add(const QString& name) {
    const Ref<ICadModelNamedObject> item = CreateItem();
    item->Set_Name(name);
    item->Set_Document(Get_Document());
    InternalAdd(item);
    return item;
}

Ref<ICadModelNamedObject> CmNamedObjectCollection::GetByName(const QString& name) const {
    CmBaseObject* found = FindByName(name);
    return found ? As<ICadModelNamedObject>(found->shared_from_this()) : nullptr;
}

Ref<ICadModelNamedObject> CmNamedObjectCollection::GetOrCreate(const QString& name) {
    const Ref<ICadModelNamedObject> item = GetByName(name);
    return item ? item : Add(name);
}

}  // namespace cad
