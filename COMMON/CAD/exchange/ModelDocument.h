#pragma once
#include "COMMON/CAD/dxf/SkippedElements.h"
#include "COMMON/CAD/exchange/ModelApplication.h"

namespace cad {

class TTandemModelDatabase : public virtual ICadModelDatabase {
public:
    Ref<ICadModelApplication> Get_Application() const override { return nullptr; }
    Ref<ICadModelEntities> Get_ModelSpace() override;
    Ref<ICadModelBlocks> Get_Blocks() override { return Drawing().Get_Blocks(); }
    Ref<ICadModelLayers> Get_Layers() override;
    Ref<ICadModelLinetypes> Get_Linetypes() override { return Drawing().Get_Linetypes(); }
    Ref<ICadModelTextStyles> Get_TextStyles() override { return Drawing().Get_TextStyles(); }
    Ref<ICadModelSelectionSets> Get_SelectionSets() override { return Drawing().Get_SelectionSets(); }
    Ref<ICadModelBaseObject> HandleToObject(const QString& handle) override;

    TtdCadApplicationPurpose CadAppPurpose = capAutomatic;

protected:
    ICadModelDocument& Drawing();  // an empty one where the host can't give it

    Ref<ICadModelDocument> fDocument;

private:
    Ref<ICadModelEntities> fModelSpace;
    Ref<ICadModelLayers> fLayers;
    SkippedElements fUntold;  // whoever wants only the tables has lost nothing
};

// The drawing that is open in the host.
class TTandemModelDocument final : public TTandemModelDatabase, public virtual ICadModelDocument {
public:
    Ref<ICadModelLayer> Get_ActiveLayer() override { return Settings().Get_ActiveLayer(); }
    void Set_ActiveLayer(const Ref<ICadModelLayer>&) override {}
    Ref<ICadModelLinetype> Get_ActiveLinetype() override { return Settings().Get_ActiveLinetype(); }
    void Set_ActiveLinetype(const Ref<ICadModelLinetype>&) override {}
    Ref<ICadModelTextStyle> Get_ActiveTextStyle() override { return Settings().Get_ActiveTextStyle(); }
    void Set_ActiveTextStyle(const Ref<ICadModelTextStyle>&) override {}
    Ref<ICadModelViewport> Get_ActiveViewPort() override;  // asks the host at most twice a second
    void Set_ActiveViewPort(const Ref<ICadModelViewport>& value) override;
    QString Get_FullName() const override;
    QString Get_Name() const override;
    QString Get_Path() const override;
    Ref<ICadModelSelectionSet> GetSelectedEntities() override;
    // Only DXF files; others are passed over. The user is told of entities that could not be carried.
    Ref<ICadModelBaseObject> Import(const QString& fileName, const TCadPoint3D& insertionPoint,
                                    double scaleFactor) override;
    QVariant GetVariable(const QString& name) override { return Drawing().GetVariable(name); }
    void SetVariable(const QString&, const QVariant&) override {}
    int Get_ActiveColor() override { return Settings().Get_ActiveColor(); }
    void Set_ActiveColor(int) override {}
    TColor Get_ActiveDisplayColor() override { return Settings().Get_ActiveDisplayColor(); }
    void Set_ActiveDisplayColor(TColor) override {}
    int Get_ActiveLineweight() override { return Settings().Get_ActiveLineweight(); }
    void Set_ActiveLineweight(int) override {}
    double Get_ActiveFontHeight() override { return Settings().Get_ActiveFontHeight(); }
    void Set_ActiveFontHeight(double) override {}
    void SetActiveLayer(const QString&) override {}
    void SetActiveLinetype(const QString&) override {}
    void ApplyActivePropsToEntity(ICadModelEntity& entity) override { Settings().ApplyActivePropsToEntity(entity); }
    void ImportDocument(ICadModelDocument& document) override { ImportEntities(document.Get_ModelSpace(), false, 0); }
    void ImportEntities(const Ref<ICadModelEntities>& entities, bool aUpdateXdataRelations,
                        std::int64_t aStartDxfHandle) override;

private:
    ICadModelDocument& Settings();  // the drawing once it is read, until then a document of the active settings alone

    Ref<ICadModelDocument> fTemplateDocument;
    Ref<ICadModelViewport> fActiveViewPort;
    std::optional<qint64> fActiveViewPortAge;
};

}  // namespace cad
