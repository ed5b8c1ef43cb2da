#include "COMMON/CAD/exchange/ModelDocument.h"

#include <QScopedValueRollback>

#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/CAD/bridge/WatchedWork.h"
#include "COMMON/CAD/codes/Colors.h"
#include "COMMON/CAD/dxf/DxfReader.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/Document.h"
#include "PLATFORM/system/Clock.h"

namespace cad {
namespace {

qsizetype LastSeparator(const QString& path) { return std::max(path.lastIndexOf(u'/'), path.lastIndexOf(u'\\')); }

void TellOfSkipped(const SkippedElements& skipped) {
    if (!skipped.empty()) platform::Prompts::The().Tell(SkippedMessage(skipped), platform::Prompts::Icon::Warning);
}

ICadModelLayer& LayerOf(ICadModelLayers& layers, const HostValue& entry) {
    return *As<ICadModelLayer>(layers.GetOrCreate(entry["name"].Text()));
}

void ReadLevel(ICadModelLayers& layers, const HostValue& level) {
    ICadModelLayer& layer = LayerOf(layers, level);
    layer.Set_Description(level["Description"].Text());
    layer.Set_LayerOn(level["IsDisplayed"].Bool());
    layer.Set_Freeze(level["IsFrozen"].Bool());
    layer.Set_Lineweight(UstnWeightToLineweight(level["ElementLineWeight"].Int()));
    layer.Set_Linetype(level["ElementLineStyle"]["Name"].Text());
    layer.Set_Color(level["ElementColor"].Int());
}

void ReadLevels(ICadModelLayers& layers) {
    CadRefreshAutomationObjects();
    const HostValue levels = Bridge().CadApplication["ActiveDesignFile"]["Levels"];
    for (int i = 1, count = levels["Count"].Int(); i <= count; ++i) Try([&] { ReadLevel(layers, levels("Item", i)); });
}

// Products count from 0 or from 1; some have no descriptions, and some give an object for the colour.
void ReadAcadLayers(ICadModelLayers& layers) {
    const HostValue entries = Bridge().CadDocument["Layers"];
    bool hasDescriptions = true, isColorNumber = true;
    for (int i = 0, count = entries["Count"].Int(); i <= count; ++i) {
        Try([&] {
            const HostValue entry = entries("Item", i);
            ICadModelLayer& layer = LayerOf(layers, entry);
            hasDescriptions = hasDescriptions && Try([&] { layer.Set_Description(entry["Description"].Text()); });
            layer.Set_LayerOn(entry["LayerOn"].Bool());
            layer.Set_Freeze(entry["Freeze"].Bool());
            layer.Set_Lineweight(entry["Lineweight"].Int());
            layer.Set_Linetype(entry["Linetype"].Text());
            isColorNumber = isColorNumber && Try([&] { layer.Set_Color(entry["Color"].Int()); });
            if (!isColorNumber) layer.Set_Color(entry["Color"]["ColorIndex"].Int());
        });
    }
}

}  // namespace

Ref<ICadModelLayers> CadReadLayers() {
    const Connection connection;
    if (!connection) return nullptr;
    const auto layers = std::make_shared<CmLayers>();
    if (Bridge().HasUstnObjects()) ReadLevels(*layers);
    if (Bridge().HasAcadObjects()) ReadAcadLayers(*layers);
    return layers->IsEmpty() ? nullptr : layers;
}

// -------------------------------------------------------------------------------------------------------------
// database

ICadModelDocument& TTandemModelDatabase::Drawing() {
    if (fDocument) return *fDocument;
    fDocument = CadReadDrawingToDocument(false, &fUntold);
    if (fDocument)
        fModelSpace = fDocument->Get_ModelSpace();
    else
        fDocument = CmDocument::Create();
    return *fDocument;
}

Ref<ICadModelEntities> TTandemModelDatabase::Get_ModelSpace() {
    if (!fModelSpace && CadAppPurpose == capDocumentReading) Drawing();
    if (!fModelSpace) fModelSpace = CadReadAllElements();
    if (!fModelSpace) fModelSpace = std::make_shared<CmEntities>();
    TellOfSkipped(std::exchange(fUntold, {}));
    return fModelSpace;
}

Ref<ICadModelLayers> TTandemModelDatabase::Get_Layers() {
    if (!fLayers) fLayers = fDocument ? fDocument->Get_Layers() : CadReadLayers();
    if (!fLayers) fLayers = std::make_shared<CmLayers>();
    return fLayers;
}

Ref<ICadModelBaseObject> TTandemModelDatabase::HandleToObject(const QString& handle) {
    if (const auto known = fModelSpace ? fModelSpace->HandleToObject(handle) : nullptr) return known;
    return CadReadElementByHandle(handle);
}

// -------------------------------------------------------------------------------------------------------------
// document

// The bridge tells the settings of every host in MicroStation's numbers.
ICadModelDocument& TTandemModelDocument::Settings() {
    if (fDocument) return *fDocument;
    if (fTemplateDocument) return *fTemplateDocument;
    fTemplateDocument = CmDocument::Create();
    if (TCadActiveSettings active; CadGetActiveSettings(active) > 0) {
        fTemplateDocument->SetActiveLayer(active.Level);
        fTemplateDocument->SetActiveLinetype(active.LineStyle);
        fTemplateDocument->SetVariable(u"TEXTSIZE"_qs, active.TextHeight);
        fTemplateDocument->Set_ActiveColor(UstnColorToAci(active.Color));
        fTemplateDocument->Set_ActiveLineweight(UstnWeightToLineweight(int(std::lrint(active.Weight))));
    }
    return *fTemplateDocument;
}

Ref<ICadModelViewport> TTandemModelDocument::Get_ActiveViewPort() {
    constexpr qint64 kFreshMilliseconds = 500;
    if (!fActiveViewPort) fActiveViewPort = std::make_shared<CmViewport>();
    const qint64 now = platform::Clock::The().Milliseconds();
    if (fActiveViewPortAge && now - *fActiveViewPortAge <= kFreshMilliseconds) return fActiveViewPort;
    if (double north = 0, east = 0, width = 0, height = 0; CadGetActiveViewWindow(north, east, width, height) > 0) {
        fActiveViewPort->Set_Center({east, north});
        fActiveViewPort->Set_Width(width);
        fActiveViewPort->Set_Height(height);
        fActiveViewPortAge = now;
    }
    return fActiveViewPort;
}

void TTandemModelDocument::Set_ActiveViewPort(const Ref<ICadModelViewport>& value) {
    fActiveViewPort = value;
    fActiveViewPortAge = platform::Clock::The().Milliseconds();
    const TCadPoint3D min = value->Get_MinPoint(), max = value->Get_MaxPoint();
    CadZoomWindow(min.Y, min.X, max.Y, max.X);
}

QString TTandemModelDocument::Get_FullName() const { return CadGetActiveFileName(); }

QString TTandemModelDocument::Get_Name() const {
    const QString path = Get_FullName();
    return path.mid(LastSeparator(path) + 1);
}

QString TTandemModelDocument::Get_Path() const {
    const QString path = Get_FullName();
    return path.left(std::max<qsizetype>(LastSeparator(path), 0));
}

Ref<ICadModelSelectionSet> TTandemModelDocument::GetSelectedEntities() {
    const auto selection = std::make_shared<CmSelectionSet>();
    if (const auto selected = CadReadSelectedElements()) selection->AddCollection(*selected);
    return selection;
}

// A DXF file numbers colours as AutoCAD does, a model on its way to the host as the host.
static void NumberColorsAsHost(const ICadModelEntities& entities) {
    if (!Bridge().IsUstn()) return;
    for (const Ref<ICadModelEntity>& entity : entities)
        if (const int color = entity->Get_Color(); color > kByBlock && color < kByLayer)
            entity->Set_Color(AciToUstnColor(color));
}

Ref<ICadModelBaseObject> TTandemModelDocument::Import(const QString& fileName, const TCadPoint3D& insertionPoint,
                                                      double scaleFactor) {
    if (!fileName.endsWith(u".dxf", Qt::CaseInsensitive)) return nullptr;
    const auto document = CmDocument::Create();
    TCadModelDxfReader reader(document);
    reader.ReadDXF(fileName);
    if (scaleFactor != 1) document->Get_ModelSpace()->Scale({}, scaleFactor);
    if (!insertionPoint.IsZero()) document->Get_ModelSpace()->Move(insertionPoint);
    NumberColorsAsHost(*document->Get_ModelSpace());
    ImportDocument(*document);
    TellOfSkipped(reader.SkippedEntities);
    return nullptr;
}

void TTandemModelDocument::ImportEntities(const Ref<ICadModelEntities>& entities, bool aUpdateXdataRelations,
                                          std::int64_t aStartDxfHandle) {
    const Connection connection;
    const QScopedValueRollback watched(HostWorkIsWatched, Bridge().HasObjects());  // else none could be taken back
    const TransferResult result =
        aUpdateXdataRelations ? CadInsertEntitiesWithRelations(entities) : CadInsertEntities(entities, aStartDxfHandle);
    if (!result) throw std::runtime_error(result.Message.toStdString());
    if (!result.Message.isEmpty()) platform::Prompts::The().Tell(result.Message, platform::Prompts::Icon::Warning);
}

}  // namespace cad
