#include "COMMON/CAD/exchange/ModelApplication.h"

#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/CAD/exchange/ModelDocument.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/Document.h"

namespace cad {
namespace {

// The bridge takes and gives north first, so every call here exchanges the two.
class TTandemModelApplication final : public ICadModelApplication {
public:
    TTandemModelApplication(TtdCadApplicationPurpose purpose, bool disConnectOnRelease)
        : CadAppPurpose(purpose), DisConnectOnRelease(disConnectOnRelease) {}
    ~TTandemModelApplication() override {
        if (DisConnectOnRelease) CadDisconnect();
    }

    Ref<ICadModelDocument> Get_ActiveDocument() override {
        if (!fActiveDocument) {
            fActiveDocument = std::make_shared<TTandemModelDocument>();
            fActiveDocument->CadAppPurpose = CadAppPurpose;
        }
        return fActiveDocument;
    }
    void Refresh() override {}
    void Update() override {}
    void Quit() override {}

    void ZoomExtents() override {
        if (const auto box = Get_ActiveDocument()->Get_ModelSpace()->GetBoundingBox()) ZoomWindow(box->Min, box->Max);
    }
    void ZoomCenter(const TCadPoint3D& center, double zoomFactor) override {
        CadZoomCenterHeight(center.Y, center.X, center.Z, zoomFactor);
    }
    void ZoomWindow(const TCadPoint3D& lowerLeft, const TCadPoint3D& upperRight) override {
        CadZoomWindow(lowerLeft.Y, lowerLeft.X, upperRight.Y, upperRight.X);
    }

    bool GetPoint(const QString& prompt, TCadPoint3D& p) override { return GetPoint(prompt, p.X, p.Y, p.Z); }
    bool GetPoint(const QString& prompt, double& x, double& y, double& z) override {
        return CadGetPoint(prompt, y, x, z) > 0;
    }

    bool GetEntity(const QString& prompt, Ref<ICadModelEntity>& entity, TCadPoint3D& p) override {
        return GetEntity(prompt, entity, p.X, p.Y, p.Z);
    }
    bool GetEntity(const QString& prompt, Ref<ICadModelEntity>& entity, double& x, double& y, double& z) override {
        entity = CadPickModelEntityAt(prompt, y, x, z);
        return entity != nullptr;
    }
    bool GetEntity(const QString& prompt, Ref<ICadModelEntity>& entity) override {
        TCadPoint3D unused;
        return GetEntity(prompt, entity, unused);
    }

    void Prompt(const QString& aPrompt) override { Prompt({}, aPrompt); }
    void Prompt(const QString& aCommandDesc, const QString& aPrompt) override {
        CadShowCommandPrompt(aCommandDesc, aPrompt);
    }
    void SendDataPoint(double x, double y, double z) override { CadSendDataPoint(y, x, z); }

    bool GetRect(const QString& prompt, TCadPoint3D& minPoint, TCadPoint3D& maxPoint) override {
        return GetRect(prompt, minPoint.X, minPoint.Y, maxPoint.X, maxPoint.Y);
    }
    bool GetRect(const QString& prompt, double& xmin, double& ymin, double& xmax, double& ymax) override {
        return CadPickRectangle(prompt, ymin, xmin, ymax, xmax) > 0;
    }
    bool GetShape(const QString& prompt, TCadPoint3DArray& verticesList) override {
        verticesList.clear();
        std::vector<double> xs, ys;
        if (int count = 0; CadGetShape(prompt, ys, count, xs) <= 0) return false;
        for (std::size_t i = 0; i < xs.size(); ++i) verticesList.push_back({xs[i], ys[i]});
        return true;
    }

    Ref<ICadModelDocument> GetSelectedEntitiesDocument() override { return CadReadDrawingToDocument(true); }
    Ref<ICadModelDocument> GetEmptyDocument() override { return CmDocument::Create(); }
    Ref<ICadModelEntities> GetEmptyEntities() override { return std::make_shared<CmEntities>(); }

private:
    const TtdCadApplicationPurpose CadAppPurpose;
    const bool DisConnectOnRelease;
    Ref<TTandemModelDocument> fActiveDocument;
};

Ref<ICadClientApplication>& ClientApplication() {
    static Ref<ICadClientApplication> application;
    return application;
}

}  // namespace

bool CreateCadModelApplication(Ref<ICadModelApplication>& App, TtdCadApplicationPurpose Purpose) {
    App = nullptr;
    CadEnsureInitialized();
    if (Bridge().CadType == kCadNone) return false;
    const bool opened = CadConnect();
    App = std::make_shared<TTandemModelApplication>(Purpose, opened);
    if (Bridge().ConnectionOpen && !opened) CadRefreshAutomationObjects();  // the user may have gone to another drawing
    return Bridge().ConnectionOpen && Bridge().LinkOk;
}

void SetCadClientApplication(Ref<ICadClientApplication> App) { ClientApplication() = std::move(App); }
Ref<ICadClientApplication> GetCadClientApplication() { return ClientApplication(); }

}  // namespace cad
