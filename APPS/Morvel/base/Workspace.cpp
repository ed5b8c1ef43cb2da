#include "APPS/Morvel/base/Workspace.h"

#include <QDir>
#include <QFileInfo>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/catalogue/GmlRules.h"
#include "COMMON/CAD/bridge/ActiveProperties.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/DrawingLists.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/CAD/codes/Colors.h"
#include "COMMON/CAD/dxf/DxfReader.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/EntityLabels.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/Misc/async/BusMessages.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Folders.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Prompts;

namespace morvel {
namespace {

Workspace* current = nullptr;

class TCadClientMorvelApplication : public ICadClientApplication {
public:
    explicit TCadClientMorvelApplication(WorkspaceWindow& window) : fWindow(window) {}

    Prompts::Answer MessageDlg(const QString& text, Prompts::Icon icon, std::optional<Prompts::Buttons> buttons,
                               int) override {
        if (buttons) return Prompts::The().Ask(text, *buttons, icon);
        Prompts::The().Tell(text, icon);
        return Prompts::Answer::Ok;
    }
    void AppBringToFront(bool focus) override { fWindow.ShowInFront(true, focus); }
    void AppSendToBack(bool focusToHost) override {
        fWindow.ShowInFront(false, false);
        if (focusToHost) CadActivateWindow();
    }

private:
    WorkspaceWindow& fWindow;
};

void GiveDrawing(misc::TMSB_ICadModelEntitiesWraper& message) {
    Ref<ICadModelApplication> host;
    if (CreateCadModelApplication(host, capAutomatic))
        message.CadModelEntities = host->Get_ActiveDocument()->Get_ModelSpace();
}

bool IsOfKind(const ICadModelEntity& entity, const TCadObjTemplate& t) {
    if (t.GeometryType == u"Text") return entity.Get_EntityType() == kText;
    if (t.GeometryType == u"Symbol") return entity.Get_EntityType() == kSymbol || entity.Get_EntityType() == kPoint;
    return IsLinearEntity(entity) || entity.Get_EntityType() == kComplex || entity.Get_EntityType() == kEllipse;
}

// How well the template suits the entity; 0: not at all.
int Fitness(const ICadModelEntity& entity, const TCadObjTemplate& t, bool isOfItsCode) {
    const auto same = [](const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; };
    const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity);
    const bool isOfKind = IsOfKind(entity, t), hasItsSymbol = !symbol || same(symbol->Get_Name(), t.SymbolName);
    if (!isOfItsCode && !(isOfKind && hasItsSymbol)) return 0;
    const bool isArea = IsClosedShapeEx(entity, true) || entity.Get_EntityType() == kComplex;
    return 1 + 16 * isOfKind + 8 * same(entity.Get_LayerName(), t.CadProperties.Layer) + 4 * hasItsSymbol +
           2 * (isArea == (t.GeometryType == u"Shape")) + same(entity.Get_Linetype(), t.CadProperties.Linetype);
}

const TCadObjTemplate* BestOf(const TCadObjTemplateBase& templates, const std::vector<int>& candidates,
                              const ICadModelEntity& entity, bool areOfItsCode) {
    const TCadObjTemplate* best = nullptr;
    int bestFitness = 0;
    for (const int i : candidates)
        if (const int fitness = Fitness(entity, templates.GetItem(i), areOfItsCode); fitness > bestFitness) {
            best = &templates.GetItem(i);
            bestFitness = fitness;
        }
    return best;
}

// The template's own label, as the template of a text.
TCadObjTemplate LabelTemplateOf(const TCadObjTemplate& t) {
    return {.Code = t.Code,
            .Description = t.Description + u" - opis"_s,
            .GeometryType = u"Text"_s,
            .Category = t.Category,
            .Subcategory = t.Subcategory,
            .CadProperties = t.TextCadProperties,
            .TextCadProperties = t.TextCadProperties,
            .TextProperties = t.TextProperties,
            .Enabled = true};
}

std::optional<Box3D> BoxOfBlock(const Ref<ICadModelDocument>& drawing, const QString& name) {
    const auto block = drawing ? As<ICadModelBlock>(drawing->Get_Blocks()->GetByName(name)) : nullptr;
    return block ? block->GetBoundingBox() : std::nullopt;
}

TCadObjTemplateBase WithUstnColors(const TCadObjTemplateBase& templates) {
    TCadObjTemplateBase converted;
    for (TCadObjTemplate t : templates) {
        for (TCadProperties* look : {&t.CadProperties, &t.TextCadProperties}) {
            look->Color = qint16(AciToUstnColor(look->Color));
            look->IsSelfColor = look->HasExplicitColor();
        }
        converted.Add(t);
    }
    return converted;
}

Ref<ICadModelDocument> ReadSeed(const QString& path) {
    const Ref<ICadModelDocument> seed = CmDocument::Create();
    try {
        TCadModelDxfReader(seed).ReadDXF(path);
    } catch (const DxfError&) {  // a seed in the host's own format: the host is asked instead
    }
    return seed;
}

}  // namespace

Workspace& Morvel() {
    if (!current) throw std::logic_error("there is no workspace");
    return *current;
}

Workspace::Workspace(WorkspaceWindow* window) : fWindow(window ? *window : fNoWindow) {
    if (current) throw std::logic_error("there is a workspace already");
    current = this;
    SetCadClientApplication(std::make_shared<TCadClientMorvelApplication>(fWindow));
    using Request = misc::TMSB_ICadModelEntitiesWraper;
    fSubscriptions.Subscribe<Request>(Request::kTopic, GiveDrawing);
}

Workspace::~Workspace() {
    SetCadClientApplication(nullptr);
    current = nullptr;
}

std::expected<void, QString> Workspace::LoadConfiguration(const QString& path) {
    const auto config = Configuration::Read(path);
    if (!config) return std::unexpected(config.error());
    auto grid = TMorvelCsvGrid::Read(config->TemplateFile);
    if (!grid) return std::unexpected(grid.error());

    Config = *config;
    fGrid = std::move(*grid);
    fUstnTemplates = WithUstnColors(fGrid.Templates());
    misc::LoadDictionaries(Config.ResourceFolder + u"/dictionaries.csv"_s);
    ApplyConfiguration();
    IndexTemplates();
    fActive = {};
    fPreparedDrawing.reset();
    fSeed = nullptr;
    fBlockBoxes.clear();
    return {};
}

void Workspace::ApplyConfiguration() {
    misc::SetGesutSchemaVersion(Config.SchemaYear == 2021 ? 3 : Config.SchemaYear == 2015 ? 2 : 1);
    fExportRules = GmCreateExportRules(Templates());
    TransferAllowBlockAttributes = !Config.NoBlockAttributes;
    CadUseResources({Config.CellLibrary, Config.SymbolPath, Config.LinetypeFile, Config.GroupAsBlock});
}

cad::ByUser Workspace::ByUser() const {
    return {.isAwaited = Config.AttributeMode || (Config.BlockedWhileDrawing && Bridge().CadType != kCadUstn7),
            .is3d = Config.Use3dPolyline,
            .isDragged = Config.UseSmartText};
}

QString Workspace::GetReportsPath() const {
    const QString folder = PathOf(platform::SpecialFolder::CommonDocuments) + u"/Halvane/Morvel/Raporty/"_s;
    QDir().mkpath(folder);
    return folder;
}

const TCadObjTemplateBase& Workspace::Templates() const {
    return Bridge().IsUstn() ? fUstnTemplates : fGrid.Templates();
}

void Workspace::IndexTemplates() {
    fByCode = fByLayer = fByLabelLayer = {};
    for (int i = 0; i < Templates().Count(); ++i) {
        const Template& t = Templates().GetItem(i);
        if (!t.Enabled) continue;
        fByCode[t.Code].push_back(i);
        fByLayer[t.CadProperties.Layer.toUpper()].push_back(i);
        if (HasTemplateTextHeight(t)) fByLabelLayer[t.TextCadProperties.Layer.toUpper()].push_back(i);
    }
}

TCadObjTemplate Workspace::GetTemplateForEntity(const Entity& entity, bool useAttributes) const {
    const QString layer = entity.Get_LayerName().toUpper();
    const QString code = useAttributes ? misc::GetXDataValue(entity.Get_XDataString(), u"KOD") : QString();
    if (const Template* t = code.isEmpty() ? nullptr : BestOf(Templates(), fByCode.value(code), entity, true))
        return *t;
    if (const Template* t = BestOf(Templates(), fByLayer.value(layer), entity, false)) return *t;
    const std::vector<int> labelled = fByLabelLayer.value(layer);
    return entity.Get_EntityType() == kText && !labelled.empty() ? Templates().GetItem(labelled.front()) : Template();
}

bool Workspace::GetTemplatesForEntity(const Entity& entity, Template& main, Template& label) const {
    main = GetTemplateForEntity(entity, Config.AttributeMode);
    label = {};
    if (!IsTemplateAssigned(main) || !HasTemplateTextHeight(main)) return false;
    if (main.GeometryType == u"Text")
        label = main;
    else
        label = main.TextCadProperties.Layer.isEmpty() ? Templates().FindTextTemplate(main) : LabelTemplateOf(main);
    return IsTemplateAssigned(label);
}

QString Workspace::GetActiveDesignPath() {
    const QString path = CadGetActiveFileName();
    fWindow.ShowDesignPath(path);
    return path;
}

// An unsaved drawing is called like the unsaved one before it.
bool Workspace::IsPrepared(const std::optional<QString>& drawing) const {
    return drawing && drawing == fPreparedDrawing && (fSymbolOfPrepared.isEmpty() || CadBlockExists(fSymbolOfPrepared));
}

void Workspace::PrepareDrawing() {
    const HostCommand command({}, HostCommand::kPaletteStays);
    const auto drawing = CadIdentifyDrawing();
    if (IsPrepared(drawing)) return;
    fPreparedDrawing = drawing;
    fSymbolOfPrepared.clear();
    fSeenLineStyles.clear();
    Try([this] { GetActiveDesignPath(); });
    command.Prompt(u"Dostosowuję ustawienia aktywnego rysunku..."_s);
    if (Config.EmbedLineStyles) LoadLineStyles();
    if (Bridge().IsUstn()) {
        CadAttachCellLibrary();  // operations in a batch don't attach it, and their symbols would be missing
    } else if (Bridge().IsAcadOrIcad()) {
        CadLoadBlockDefinition(Config.SeedFile, true);
        for (const Template& t : Templates())
            if (!t.SymbolName.isEmpty() && fSymbolOfPrepared.isEmpty() && CadBlockExists(t.SymbolName))
                fSymbolOfPrepared = t.SymbolName;
    }
    command.Prompt({});
}

void Workspace::LoadLineStyles() {
    if (Bridge().CadType == kCadUstn8) UstnImportLineStyles(Config.ResourceFolder + u'/', Config.LineStyleNames);
}

void Workspace::UseLineStyle(const QString& name) {
    const bool isOrdinary = name.isEmpty() || name.startsWith(u'#') || name == u"0" || name == u"-1";
    CadSetLineStyle(name);
    if (isOrdinary || fSeenLineStyles.contains(name) || Bridge().BatchMode) return;
    fSeenLineStyles << name;
    if (CadHasActivated(name)) return;
    LoadLineStyles();
    CadSetLineStyle(name);
    if (CadHasActivated(name)) return;
    Prompts::The().Tell(u"Program CAD nie zna stylu linii „%1”. Zamiast niego rysuje linię ciągłą."_s.arg(name),
                        Prompts::Icon::Warning);
}

void Workspace::EntitiesCacheUpdate() {
    EntitiesCache = CadReadAllElements();
    if (!EntitiesCache) RequireHost();  // throws if the host has gone, which looks like an empty drawing
}

std::vector<Ref<ICadModelTextEntity>> Workspace::MrvFindLabels(const Entity& entity,
                                                               ICadModelEntitiesCollection* source) {
    if (!source) source = EntitiesCache.get();
    if (!source) return {};
    const QString layer = GetTemplateForEntity(entity).TextCadProperties.Layer;
    return FindEntityLabels(entity, *source, layer.isEmpty() ? entity.Get_LayerName() : layer, true);
}

bool Workspace::GetBoundingBoxOfBlock(const QString& name, TCadPoint3D& min, TCadPoint3D& max) {
    if (!fBlockBoxes.contains(name)) {
        if (!fSeed) fSeed = ReadSeed(Config.SeedFile);
        const auto shipped = BoxOfBlock(fSeed, name);
        fBlockBoxes[name] = shipped ? shipped : BoxOfBlock(CadReadDrawingToDocument(false), name);
    }
    const std::optional<Box3D> box = fBlockBoxes[name];
    if (box) std::tie(min, max) = std::tie(box->Min, box->Max);
    return box.has_value();
}

void Workspace::MrvLoadBlockDef(const QString& name) {
    const Connection connection;
    if (Bridge().IsUstn()) CadAttachCellLibrary();
    if (!Bridge().IsAcadFamily() || CadBlockExists(name)) return;
    CadLoadMissingBlocks({name});
    if (!CadBlockExists(name)) CadLoadBlockDefinition(Config.SeedFile, true);
}

void Workspace::ReadChangedTables() {
    const QString warning =
        u"Wykaz współrzędnych zmieniono, ale nie można go odczytać. "
        "Program używa poprzednich współrzędnych.\n%1"_s;
    for (const QString& error : Tables.ReadChangedFiles())
        Prompts::The().Tell(warning.arg(error), Prompts::Icon::Warning);
}

std::optional<double> Workspace::FindPointHeightInTables(double X, double Y) {
    const auto point = gis::FindNearestGeoPoint(Tables, {.X = X, .Y = Y, .requireHeight = true}, kListedWithin);
    return point ? std::optional(point->H) : std::nullopt;
}

void Workspace::ShowElement(const Ref<Entity>& element) {
    ShownElement = element;
    const Connection connection;
    const bool isInDrawing = element && connection;
    fDrawingOfShown = isInDrawing ? CadIdentifyDrawing() : std::nullopt;
    fDocumentOfShown = isInDrawing ? CadOpenDocument() : HostValue();
    fWindow.ShowElement();
}

void Workspace::RequireShownElement() {
    const Connection connection;
    RequireHost();  // one that doesn't answer shows no other drawing
    if (fDrawingOfShown && !CadIsStillOpen(fDrawingOfShown, fDocumentOfShown))
        throw std::runtime_error("Ten element jest w innym rysunku. Wróć do niego albo wskaż element jeszcze raz.");
}

QString MrvCzolowka(int mode, double length) {
    constexpr int kToFiveHundredths = 50;
    const QString number = std::abs(mode) == kToFiveHundredths
                               ? misc::FloatToStrFixedInv(std::round(length * 20) / 20, 2)
                               : misc::FloatToStrFixedInv(length, std::abs(mode));
    return mode < 0 ? u'-' + number + u'-' : number;
}

}  // namespace morvel
