#pragma once
#include "COMMON/CAD/model/KeyIndex.h"

namespace cad {

// Holds objects in memory only; any other throws std::bad_cast.
class CmCollection : public CmBaseObject, public virtual ICadModelCollection {
public:
    CmCollection() = default;
    explicit CmCollection(int aSize) { ObjectsList.reserve(aSize); }  // room for so many items
    ~CmCollection() override;

    int Count() const override { return int(ObjectsList.size()); }
    void AddObject(const Ref<ICadModelBaseObject>& item) override;
    void AddCollection(const ICadModelCollection& items) override;
    int InternalAdd(const Ref<ICadModelBaseObject>& item) override;
    Ref<ICadModelBaseObject> BaseItem(int index) const override { return ObjectsList.at(index); }
    Ref<ICadModelBaseObject> HandleToObject(const QString& handle) const override;
    Ref<ICadModelBaseObject> HandleToObjectInside(const QString& handle) const;  // then also inside of the items
    int IndexOf(const ICadModelBaseObject& item) const override;
    void Remove(const ICadModelBaseObject& item) override { Delete(IndexOf(item)); }
    void Delete(int index) override;
    void Clear() override;
    void Insert(int index, const Ref<ICadModelBaseObject>& item) override;
    void Put(int index, const Ref<ICadModelBaseObject>& item) override;
    bool IsEmpty() const override { return ObjectsList.empty(); }
    Ref<ICadModelCollectionEnumerator> GetBaseEnumerator() override;

    int RemoveObjectsIf(const std::function<bool(CmBaseObject&)>& isUnwanted);

    // The object whose inside this is; null once that is gone.
    void SetContainer(CmBaseObject* container) { fContainer = container; }

protected:
    void Adopt(Ref<CmBaseObject> item);
    CmBaseObject* FindByName(const QString& name) const;

    std::vector<Ref<CmBaseObject>> ObjectsList;

private:
    struct Parts {
        void AddInsideOf(const CmBaseObject& item);

        KeyIndex::Items All;
        KeyIndex Handles{All, Key::Handle};
        int Searched = 0;  // items from the beginning whose inside is here
    };

    void Changed() const {
        if (fContainer) fContainer->InsideChanged();
    }
    void DropIndexes();
    template <class Report>
    void TellIndexes(Report&& report);

    mutable std::unique_ptr<KeyIndex> fHandles, fNames;  // made when first asked
    mutable std::unique_ptr<Parts> fParts;
    CmBaseObject* fContainer = nullptr;
};

class CmNamedObjectCollection : public CmCollection, public virtual ICadModelNamedObjectCollection {
public:
    Ref<ICadModelNamedObject> Add(const QString& name) override;
    Ref<ICadModelNamedObject> GetByName(const QString& name) const override;
    Ref<ICadModelNamedObject> GetOrCreate(const QString& name) override;
};

}  // namespace cad
