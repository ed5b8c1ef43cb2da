#pragma once
#include <forward_list>

#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

class CmCollection;
class CmEntity;
class KeyIndex;

// What every object in memory has. Objects are made with std::make_shared, documents with CmDocument::Create().
class CmBaseObject : public virtual ICadModelBaseObject, public std::enable_shared_from_this<CmBaseObject> {
public:
    CmBaseObject() = default;
    CmBaseObject(const CmBaseObject&) = delete;
    CmBaseObject& operator=(const CmBaseObject&) = delete;

    QString Get_Handle() const override { return fHandle; }
    void Set_Handle(const QString& value) override { ChangeKey(Key::Handle, fHandle, value); }
    Ref<ICadModelDocument> Get_Document() const override { return fDocument.lock(); }
    void Set_Document(const Ref<ICadModelDocument>& value) override { fDocument = value; }
    Ref<ICadModelBaseObject> Get_Owner() const override { return fOwner.lock(); }
    void Set_Owner(const Ref<ICadModelBaseObject>& value) override { fOwner = value; }
    QString Get_XDataString() const override { return fXDataString; }
    void Set_XDataString(const QString& value) override;
    void Update() override {}

    virtual CmEntity* AsEntity() { return nullptr; }  // walks need it faster than by a cast

    // What has handles of its own inside: the texts of a symbol, the members of a complex entity.
    virtual const CmCollection* Inside() const { return nullptr; }
    void InsideChanged();

    enum class Key { Handle, Name };  // by which collections find it

protected:
    void ChangeKey(Key which, QString& key, const QString& value);

private:
    friend class KeyIndex;

    std::weak_ptr<ICadModelBaseObject> fOwner;
    std::weak_ptr<ICadModelDocument> fDocument;
    QString fHandle, fXDataString;
    std::forward_list<KeyIndex*> fIndexes;  // that hold it now
};

class CmNamedObject : public CmBaseObject, public virtual ICadModelNamedObject {
public:
    QString Get_Name() const override { return fName; }
    void Set_Name(const QString& nName) override { ChangeKey(Key::Name, fName, nName); }

private:
    QString fName;
};

class CmNamedDescribedObject : public CmNamedObject, public virtual ICadModelNamedDescribedObject {
public:
    QString Get_Description() const override { return fDescription; }
    void Set_Description(const QString& nDescription) override { fDescription = nDescription; }

private:
    QString fDescription;
};

}  // namespace cad
