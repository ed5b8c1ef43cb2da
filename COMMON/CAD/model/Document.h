#pragma once
#include <QHash>

#include "COMMON/CAD/model/Tables.h"

namespace cad {

class CmDatabase : public virtual ICadModelDatabase {
public:
    CmDatabase(const CmDatabase&) = delete;
    CmDatabase& operator=(const CmDatabase&) = delete;

    Ref<ICadModelApplication> Get_Application() const override { return nullptr; }
    Ref<ICadModelEntities> Get_ModelSpace() override { return fModelSpace; }
    Ref<ICadModelBlocks> Get_Blocks() override { return fBlocks; }
    Ref<ICadModelLayers> Get_Layers() override { return fLayers; }
    Ref<ICadModelLinetypes> Get_Linetypes() override { return fLinetypes; }
    Ref<ICadModelTextStyles> Get_TextStyles() override { return fTextStyles; }
    Ref<ICadModelSelectionSets> Get_SelectionSets() override { return fSelectionSets; }
    Ref<ICadModelBaseObject> HandleToObject(const QString& handle) override;

    Ref<ICadModelEntities> fModelSpace = std::make_shared<CmEntities>();  // another collection may take its place

protected:
    CmDatabase() = default;

    const Ref<CmBlocks> fBlocks = std::make_shared<CmBlocks>();
    const Ref<CmLayers> fLayers = std::make_shared<CmLayers>();
    const Ref<CmLinetypes> fLinetypes = std::make_shared<CmLinetypes>();
    const Ref<CmTextStyles> fTextStyles = std::make_shared<CmTextStyles>();
    const Ref<CmSelectionSets> fSelectionSets = std::make_shared<CmSelectionSets>();
};

// A drawing without a file. New: layer "0", linetypes "CONTINUOUS", "BYLAYER" and "BYBLOCK", and the two usual blocks,
// which are empty: the drawing's entities are in the model space.
class CmDocument final : public CmDatabase, public virtual ICadModelDocument {
public:
    static Ref<CmDocument> Create();

    Ref<ICadModelLayer> Get_ActiveLayer() override { return fActiveLayer; }
    void Set_ActiveLayer(const Ref<ICadModelLayer>& value) override { fActiveLayer = value; }
    Ref<ICadModelLinetype> Get_ActiveLinetype() override { return fActiveLinetype; }
    void Set_ActiveLinetype(const Ref<ICadModelLinetype>& value) override { fActiveLinetype = value; }
    Ref<ICadModelTextStyle> Get_ActiveTextStyle() override { return fActiveTextStyle; }
    void Set_ActiveTextStyle(const Ref<ICadModelTextStyle>& value) override { fActiveTextStyle = value; }
    Ref<ICadModelViewport> Get_ActiveViewPort() override { return fActiveViewPort; }
    void Set_ActiveViewPort(const Ref<ICadModelViewport>& value) override { fActiveViewPort = value; }
    QString Get_FullName() const override { return {}; }
    QString Get_Name() const override { return {}; }
    QString Get_Path() const override { return {}; }
    // Selected, imported from a file and taken from another document: only the host's drawing knows these.
    Ref<ICadModelSelectionSet> GetSelectedEntities() override { return nullptr; }
    Ref<ICadModelBaseObject> Import(const QString&, const TCadPoint3D&, double) override { return nullptr; }
    void ImportDocument(ICadModelDocument&) override {}
    void ImportEntities(const Ref<ICadModelEntities>&, bool, std::int64_t) override {}

    // "CLAYER", "CELTYPE", "CELTSCALE", "CECOLOR" and "TEXTSIZE" are the active settings, letter case counts. All
    // others are just kept.
    QVariant GetVariable(const QString& name) override;
    void SetVariable(const QString& name, const QVariant& value) override;

    int Get_ActiveColor() override { return fActiveColor; }
    void Set_ActiveColor(int value) override;
    TColor Get_ActiveDisplayColor() override;
    void Set_ActiveDisplayColor(TColor value) override;
    int Get_ActiveLineweight() override { return fActiveLineweight; }
    void Set_ActiveLineweight(int value) override { fActiveLineweight = value; }
    double Get_ActiveFontHeight() override { return fActiveFontHeight; }
    void Set_ActiveFontHeight(double value) override { fActiveFontHeight = value; }
    void SetActiveLayer(const QString& name) override;
    void SetActiveLinetype(const QString& name) override;
    void ApplyActivePropsToEntity(ICadModelEntity& entity) override;

private:
    CmDocument() = default;

    Ref<ICadModelLayer> fActiveLayer;
    Ref<ICadModelLinetype> fActiveLinetype;
    Ref<ICadModelTextStyle> fActiveTextStyle;
    Ref<ICadModelViewport> fActiveViewPort;
    double fActiveLinetypeScale = 1, fActiveFontHeight = 2.5;
    int fActiveColor = kByBlock, fActiveLineweight = 0;
    TColor fActiveDisplayColor = 0;
    QHash<QString, QVariant> fVariables;
};

class CmViewport : public CmBaseObject, public virtual ICadModelViewport {
public:
    TCadPoint3D Get_Center() const override { return fCenter; }
    void Set_Center(const TCadPoint3D& value) override { fCenter = value; }
    double Get_Height() const override { return fHeight; }
    void Set_Height(double value) override { fHeight = value; }
    double Get_Width() const override { return fWidth; }
    void Set_Width(double value) override { fWidth = value; }
    TCadPoint3D Get_MinPoint() const override { return {fCenter.X - fWidth / 2, fCenter.Y - fHeight / 2, fCenter.Z}; }
    TCadPoint3D Get_MaxPoint() const override { return {fCenter.X + fWidth / 2, fCenter.Y + fHeight / 2, fCenter.Z}; }

private:
    TCadPoint3D fCenter;
    double fHeight = 0, fWidth = 0;
};

}  // namespace cad
