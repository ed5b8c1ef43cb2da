#include <QPointer>
#include <QScopedValueRollback>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/catalogue/GmlRules.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "APPS/Morvel/exchange/ImportedObjects.h"
#include "APPS/Morvel/exchange/ValidatorWindow.h"
#include "APPS/Morvel/gml/BaseMapImport.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/windows/ReportWindow.h"
#include "COMMON/CAD/bridge/ActiveProperties.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Groups.h"
#include "COMMON/CAD/bridge/WatchedWork.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/Tags.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/objects/Schema.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;
using namespace cad::objects;
using platform::Prompts;

namespace morvel {
namespace {

const QString kTitle = u"Import GML"_s;
using Entities = Ref<ICadModelEntities>;

Entities Read(const HostCommand& command, const QString& path, int gmlType) {
    const Configuration& config = Morvel().Config;
    command.Prompt(u"Tworzę listę obsługiwanych obiektów..."_s);
    const GmlRuleList rules = GmCreateImportRules(Morvel().Templates()).rules;
    GmlGeodeticAxisOrder = true;
    GmlRotationAngleBase = config.RotationAngleBase();
    command.Prompt(u"Analizuję plik GML..."_s);
    const Entities entities = std::make_shared<CmEntities>();
    ImportBaseMapGml(path, entities, rules, config.EffectiveLinetypeScale(), Morvel().DefaultSymbolScale(), false,
                     ProgressToPrompt(kTitle), gmlType, qRound(config.DrawingScale));
    command.Prompt(u"..."_s);
    return entities;
}

// A pipe drawn as a double line is as wide as it is in the ground.
void ScalePipeStyle(const ICadModelEntity& pipe) {
    if (!IsOneOf(pipe.Get_Linetype(), {u"SUP", u"SUPP", u"#1SUP", u"#1SUPP"})) return;
    const QString attributes = pipe.Get_XDataString();
    auto width = misc::FindXDataValue(attributes, u"srednica");
    if (!width) width = misc::FindXDataValue(attributes, u"wymiarPoziomy");
    if (IntegerOf(width) <= 0 || !misc::FindXDataValue(attributes, u"KOD")) return;
    CadClearSelection();
    CadSelectElementsByHandles({pipe.Get_Handle()});
    CadSendCommand(u"change linestyle scale "_s + misc::FloatToStrFixedInv(IntegerOf(width) / 1000.0, 3) +
                   u";xy=0,0;choose none"_s);
}

void GroupInHost(const ICadModelComplexEntity& group) {
    CadBeginObjectGroup();
    for (const Ref<ICadModelEntity>& member : *group.Get_Members()) {
        const auto [min, max] = member->GetBoundingBox().value_or(Box3D());
        CadAddObjectToGroup(CadGetElementByHandle(member->Get_Handle()), min.Y, min.X, min.Z, max.Y, max.X, max.Z);
    }
    CadEndObjectGroup(u"*"_s, group.Get_Handle(), true);
}

void FinishImportedElements(const HostCommand& command, const ICadModelEntities& entities,
                            const ICadModelEntities& groups) {
    if (Bridge().IsAcadOrIcad()) return;
    command.Prompt(u"Końcowe dostosowywanie obiektów..."_s);
    const HostBatch batch;
    const bool isV8 = Bridge().CadType == kCadUstn8;
    QSet<QString> withoutGeometry;
    for (const Ref<ICadModelEntity>& entity : entities) {
        if (!IsCurrentObject(*entity)) continue;
        if (entity->Get_EntityType() == kNoGeometry) withoutGeometry << entity->Get_LayerName();
        if (isV8 && As<ICadModelPolylineEntity>(entity)) ScalePipeStyle(*entity);
    }
    if (!groups.IsEmpty()) command.Prompt(u"Grupowanie wypełnień..."_s);
    for (const Ref<ICadModelEntity>& group : groups) Try([&] { GroupInHost(*As<ICadModelComplexEntity>(group)); });
    if (isV8 && !withoutGeometry.isEmpty()) Try([&] { UstnSetLevelsDisplayed(withoutGeometry.values(), false); });
    RequireHost();
}

// Throws when the host has not taken everything; what could not be carried as it is goes into the report.
void Check(const TransferResult& transfer) {
    if (!transfer) throw std::runtime_error((kTitle + u": "_s + transfer.Message).toStdString());
    if (!transfer.Message.isEmpty()) ExchangeReport::The().AddEntry(transfer.Message, TEntityError::kWarning, {}, {});
}

// Once the objects are in the drawing with their relations, the import is no longer stopped.
TransferResult CreateWatched(const Entities& entities) {
    const QScopedValueRollback watched(HostWorkIsWatched, Bridge().HasObjects());  // else none could be taken back
    const Configuration& config = Morvel().Config;
    return CadCreateEntities(entities, true, config.ColorByLayer, true, kTitle, 0,
                             {NewImportMark(), config.EffectiveLinetypeScale()});
}

void Transfer(const HostCommand& command, const Entities& entities, int gmlType) {
    const Configuration& config = Morvel().Config;
    const Entities groups = std::make_shared<CmEntities>();
    if (gmlType == kGmlAdv)
        AddAdvPrecisionMarkers(*entities);
    else
        AddTemplateDrawings(*entities, *groups, Morvel().DefaultSymbolScale());
    const bool groupsGoWhole = config.GroupFills && Bridge().IsAcadOrIcad();
    if (!groupsGoWhole)
        for (const Ref<ICadModelEntity>& group : *groups)
            entities->AddCollection(*As<ICadModelComplexEntity>(group)->Get_Members());
    if (!config.GroupFills) groups->Clear();
    FlattenComplexEntities(entities);

    HostCommand::BeginUndoStep();
    Check(CreateWatched(entities));
    if (groupsGoWhole && !groups->IsEmpty()) Check(CadInsertEntities(groups, 0));
    if (gmlType != kGmlAdv) FinishImportedElements(command, *entities, *groups);
}

// False: something is wrong with the file.
bool Import(const QString& path) {
    const HostCommand command(kTitle, HostCommand::kPaletteStays);
    const platform::Progress progress(kTitle);
    command.Prompt(u"Analizuję plik GML..."_s);
    const int gmlType = DetectGmlProducer(path);
    const Entities entities = Read(command, path, gmlType);
    if (entities->IsEmpty()) {
        command.Prompt(u"Nie zaimportowano żadnego elementu."_s);
        return false;
    }
    const bool wasReadWhole = ExchangeReport::The().EntriesCount() == 0;  // what the host loses is not the file's fault
    Morvel().PrepareDrawing();
    Transfer(command, entities, gmlType);
    ReportIfAttributesAreOutOfReach();
    command.Prompt(u"Zakończono."_s);
    if (AreOfOtherEdition(Morvel().ExportRules())) return wasReadWhole;  // they don't know all classes of the file
    for (const Ref<ICadModelEntity>& entity : *entities)
        if (IsOnUnrecognizedLayer(*entity)) return false;
    return wasReadWhole;
}

}  // namespace

void ShowExchangeReport() {
    static QPointer<TEntityErrorListFrm> window;
    if (!window) window = new TEntityErrorListFrm(Morvel().Window().Widget());
    window->Show();
}

bool ReportIfAttributesAreOutOfReach() {
    if (!Bridge().IsUstn() || Bridge().HasObjects()) return false;
    ExchangeReport::The().AddEntry(
        u"To połączenie z programem CAD nie przenosi atrybutów, identyfikatorów ani relacji obiektów. "
        u"Wymiana GML wymaga wersji V8 i ustawienia „użyj OLE Automation”."_s,
        TEntityError::kError, {}, {});
    return true;
}

void ImportGml(const QString& path) {
    ExchangeReport::The().Clear();
    const bool isSound = Import(path);
    if (ExchangeReport::The().EntriesCount() > 0) ShowExchangeReport();
    if (isSound || Schema() == k2013) return;
    const QString question =
        u"Nie rozpoznano wszystkich danych z pliku GML. Czy chcesz przeprowadzić walidację składniową?"_s;
    if (Prompts::The().Ask(question, Prompts::Buttons::YesNo, Prompts::Icon::Warning) == Prompts::Answer::Yes)
        TXmlValidFrmMain::Shown().XmlOpen(path);
}

}  // namespace morvel
