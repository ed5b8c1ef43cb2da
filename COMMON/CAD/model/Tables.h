#pragma once
#include "COMMON/CAD/model/Entities.h"

// What a document lists by name: layers, linetypes, text styles, blocks and selection sets.
namespace cad {

class CmLayer : public CmNamedDescribedObject, public virtual ICadModelLayer {
public:
    int Get_Color() const override { return fColor; }
    void Set_Color(int value) override;
    bool Get_Freeze() const override { return fFreeze; }
    void Set_Freeze(bool value) override { fFreeze = value; }
    bool Get_LayerOn() const override { return fLayerOn; }
    void Set_LayerOn(bool value) override { fLayerOn = value; }
    QString Get_Linetype() const override { return fLinetype; }
    void Set_Linetype(const QString& value) override { fLinetype = value; }
    int Get_Lineweight() const override { return fLineweight; }
    void Set_Lineweight(int value) override { fLineweight = value; }
    TColor Get_DisplayColor() const override { return fDisplayColor; }
    void Set_DisplayColor(TColor value) override;
    PLDf GetLinetypeDefinition() const override;

private:
    QString fLinetype = u"CONTINUOUS"_qs;
    int fColor = 0;
    TColor fDisplayColor = 0;
    int fLineweight = -3;
    bool fLayerOn = true, fFreeze = false;
};

class CmLinetype : public CmNamedDescribedObject, public virtual ICadModelLinetype {
public:
    PLDf GetDefinition() const override { return fDefinition; }

    PLDf fDefinition;  // readers fill it
};

class CmTextStyle : public CmNamedObject, public virtual ICadModelTextStyle {};

// Its entities are in coordinates of their own: the origin is where a symbol stands.
class CmBlock : public CmEntities, public virtual ICadModelBlock, public virtual ICadModelNamedObject {
public:
    QString Get_Name() const override { return fName; }
    void Set_Name(const QString& value) override { ChangeKey(Key::Name, fName, value); }

private:
    QString fName;
};

class CmSelectionSet : public CmBlock, public virtual ICadModelSelectionSet {
public:
    using CmBlock::Delete;
    void Select(int mode, const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) override;
    void SelectByPolygon(int mode, Vertices pointList) override;
    void Select(int mode, const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint, bool includeLinear,
                bool includeTexts, bool includeSymbols) override;
    void SelectByPolygon(int mode, Vertices pointList, bool includeLinear, bool includeTexts,
                         bool includeSymbols) override;
    void Delete() override;

private:
    struct Kinds {
        bool Linear = true, Texts = true, Symbols = true;
        bool Have(const ICadModelEntity& entity) const;
    };
    template <class Matches>
    void AddFromModelSpace(const Kinds& kinds, Matches&& matches);
};

template <class Table, class Entry, class CmEntry>
class CmTable : public CmNamedObjectCollection, public virtual Table {
public:
    Ref<Entry> Item(int index) const override { return As<Entry>(BaseItem(index)); }
    Ref<ICadModelNamedObject> CreateItem() const override { return std::make_shared<CmEntry>(); }
};

using CmBlocks = CmTable<ICadModelBlocks, ICadModelBlock, CmBlock>;
using CmLayers = CmTable<ICadModelLayers, ICadModelLayer, CmLayer>;
using CmTextStyles = CmTable<ICadModelTextStyles, ICadModelTextStyle, CmTextStyle>;

class CmLinetypes : public CmTable<ICadModelLinetypes, ICadModelLinetype, CmLinetype> {
public:
    void Load(const QString&, const QString&) override {}
};

class CmSelectionSets : public CmNamedObjectCollection, public virtual ICadModelSelectionSets {
public:
    Ref<ICadModelNamedObject> CreateItem() const override { return std::make_shared<CmSelectionSet>(); }
};

}  // namespace cad
