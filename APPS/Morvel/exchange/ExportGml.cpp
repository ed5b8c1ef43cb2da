#include <QDir>
#include <QScopedValueRollback>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/SystemOfDrawing.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/catalogue/GmlRules.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "APPS/Morvel/exchange/ImportedObjects.h"
#include "APPS/Morvel/exchange/LabelUpdate.h"
#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/BaseMapImport.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/Features.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/GmlWriter.h"
#include "APPS/Morvel/gml/Identity.h"
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/WatchedWork.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/objects/Schema.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;
using namespace cad::objects;
using platform::Prompts;

namespace morvel {
namespace {

const QString kTitle = u"Eksport GML"_s;
using Entities = Ref<ICadModelEntities>;

void KeepVisibleLayers(MapReading& map) {
    const VisibleLayers visible;
    for (const Ref<ICadModelEntity>& entity : *map.Entities) {  // a height may stand in a text of a hidden layer
        QString attributes = entity->Get_XDataString();
        ResolveTextHandleReferences(*map.Entities, *entity, attributes);
        entity->Set_XDataString(attributes);
    }
    map.Entities->RemoveIf([&](const ICadModelEntity& e) { return !visible.Has(e.Get_LayerName()); });
    std::erase_if(map.Lost, [&](const SkippedElement& e) { return !visible.Has(e.Layer); });
}

void ReportLost(const SkippedElements& lost) {
    for (const SkippedElement& element : lost)
        ExchangeReport::The().AddEntry(
            u"Pominięto obiekt, którego nie można odczytać: %1 na warstwie \"%2\""_s.arg(element.Kind, element.Layer),
            TEntityError::kWarning, element.Handle, {});
}

// The store of MicroStation's long attributes doesn't follow a drawing that is saved under another name.
void SetAsideWhatLacksItsAttributes(MapReading& map) {
    if (!Bridge().HasUstnObjects()) return;
    const ExportRuleIndex rules(Morvel().ExportRules());
    QStringList handles;
    for (const Ref<ICadModelEntity>& entity : *map.Entities)
        if (entity->Get_XDataString().isEmpty() && rules.HasLayer(entity->Get_LayerName()))
            handles << entity->Get_Handle();
    const QStringList beginnings = UstnBeginningsOfSidecarTexts(handles);
    QHash<QString, QString> lost;
    for (qsizetype i = 0; i < handles.size(); ++i)
        if (!beginnings[i].isEmpty()) lost.insert(handles[i], beginnings[i]);
    if (lost.isEmpty()) return;
    const QString kind =
        u"element, którego długich atrybutów nie ma w pliku %1,"_s.arg(QFileInfo(UstnSidecarPath()).fileName());
    map.Entities->RemoveIf([&](const ICadModelEntity& entity) {
        const QString handle = entity.Get_Handle();
        if (!lost.contains(handle)) return false;
        map.Lost.push_back({kind, handle, entity.Get_LayerName(), lost[handle]});
        return true;
    });
}

// Others name them, and they are still in the drawing, though they can't be written.
void AddIdentitiesOf(const SkippedElements& lost, ICadModelEntities& entities) {
    for (const SkippedElement& element : lost) {
        QString identity;
        for (const gml::Item& item : gml::ItemsOf(element.Attributes))
            if (item.Name() == u"idIIP" || item.Key == gml::kIdKey) gml::Append(identity, item.Text);
        if (identity.isEmpty()) continue;
        const auto entity = std::make_shared<CmEntity>();
        entity->Set_Handle(element.Handle);
        entity->Set_XDataString(identity);
        entities.AddObject(entity);
    }
}

void ReportLoneLabels(const MapReading& map) {
    for (const gml::Text& label : gml::GiveLoneLabelsToCopies(*map.Entities, ExportRuleIndex(Morvel().ExportRules()))) {
        const QString owner = misc::GetXDataValue(label->Get_XDataString(), u"LINK");
        if (std::ranges::find(map.Lost, owner, &SkippedElement::Handle) == map.Lost.end())
            ExchangeReport::The().AddEntry(
                u"Przy opisie \"%1\" nie ma obiektu, do którego należał. W pliku ma go obszar tego samego rodzaju, w "
                "którym leży, jeśli nie ma własnego. Inaczej tego opisu w pliku nie ma"_s.arg(label->Get_TextString()),
                TEntityError::kWarning, label->Get_Handle(), {});
    }
}

// A store of attributes that is found damaged is kept beside the drawing. What it held is missing from then on.
void ReportDamagedStores() {
    const QFileInfo drawing(Bridge().HasUstnObjects() ? CadGetActiveFileName() : QString());
    if (!drawing.isFile()) return;
    for (const QFileInfo& file : drawing.dir().entryInfoList(QDir::Files))
        if (file.fileName().startsWith(drawing.fileName() + u".nvb.uszkodzony"_s))
            ExchangeReport::The().AddEntry(
                u"Plik z długimi atrybutami obiektów był uszkodzony, więc obiektów może brakować. Zachowano go jako "_s +
                    file.filePath(),
                TEntityError::kError, {}, {});
}

// Told by all objects that are written; those that lie elsewhere are reported.
QString SrsNameOf(const std::vector<Ref<ICadModelEntity>>& written) {
    TCadPoint3DArray places;
    for (const Ref<ICadModelEntity>& entity : written)
        places.push_back(GetEntityReferencePoint(*entity).value_or(TCadPoint3D()));
    const misc::TProjectionData system = SystemOfDrawing(places);
    const QString strayed = u"Obiekt leży poza układem współrzędnych pliku (%1)"_s.arg(system.Name);
    if (system.EPSGcode <= 0 && !written.empty())
        ExchangeReport::The().AddEntry(u"Nie rozpoznano układu współrzędnych rysunku. Plik nie podaje układu."_s,
                                       TEntityError::kWarning, {}, {});
    if (system.EPSGcode <= 0) return {};
    for (size_t i = 0; i < places.size(); ++i)
        if (!system.Contains(places[i].Y, places[i].X))
            ExchangeReport::The().AddEntry(strayed, TEntityError::kError, written[i]->Get_Handle(), {});
    return u"urn:ogc:def:crs:EPSG::"_s + QString::number(system.EPSGcode);
}

// Null when it holds no objects. The writer takes over its order of the axes and its angle bases.
Entities ReadSource(const HostCommand& command, const QString& path, int gmlType) {
    const Entities source = std::make_shared<CmEntities>();
    command.Prompt(u"Analiza pliku źródłowego..."_s);
    const unsigned errorLine = ImportBaseMapGml(
        path, source, {{}}, 1, 1, true, ProgressToPrompt(u"Eksport GML - odczyt pliku źródłowego"_s), gmlType, 0);
    if (errorLine != 0)
        throw std::runtime_error("Eksport GML: Plik źródłowy jest uszkodzony, wiersz " + std::to_string(errorLine) +
                                 ".");
    return source->IsEmpty() ? nullptr : source;
}

// The window still names the file of the map before. All its objects would be closed for good.
void AskBeforeClosingOtherMap(const ICadModelEntities& source, const ICadModelEntities& drawing,
                              const std::vector<Ref<ICadModelEntity>>& written, const QString& path) {
    QSet<QString> inDrawing, inSource;
    for (const Ref<ICadModelEntity>& entity : drawing) inDrawing << gml::IdentityOf(entity->Get_XDataString());
    for (const Ref<ICadModelEntity>& object : written)  // detected land cover is no element of the drawing
        inDrawing << gml::IdentityOf(object->Get_XDataString());
    for (const Ref<ICadModelEntity>& entity : source) inSource << gml::IdentityOf(entity->Get_XDataString());
    inSource.remove({});
    const QString question =
        u"W rysunku nie ma żadnego obiektu z pliku źródłowego %1. Plik różnicowy zgłosi je wszystkie jako usunięte.\n"
        "Czy to właściwy plik źródłowy?"_s;
    if (!inSource.isEmpty() && !inSource.intersects(inDrawing) &&
        !Prompts::The().AskToLose(question.arg(QFileInfo(path).fileName())))
        throw platform::Abort();
}

// Without a cartographic object it was upright.
bool IsTurnedAsRead(const ICadModelSymbolEntity& symbol) {
    const QString attributes = symbol.Get_XDataString();
    if (misc::HasGeomReference(attributes) && !gml::FindItem(attributes, gml::kPresentationKey))
        return symbol.Get_Rotation() == 0;
    return gml::Fingerprint::In(attributes).Rotation ==
           gml::Fingerprint::Of(symbol, {}, GmlTextAngleBase, GmlSymbolAngleBase).Rotation;
}

// As that producer's files count. A symbol that nobody has turned since it was read goes out as it was read.
void TurnSymbolsFor(int gmlType, const ICadModelEntities& entities) {
    std::vector<std::pair<Ref<ICadModelSymbolEntity>, double>> asRead;
    for (const Ref<ICadModelEntity>& entity : entities)
        if (const auto symbol = As<ICadModelSymbolEntity>(entity); symbol && IsTurnedAsRead(*symbol))
            asRead.emplace_back(symbol, symbol->Get_Rotation());
    AdjustSymbolOrientation(gmlType, entities, kBeforeWriting);
    for (const auto& [symbol, rotation] : asRead) symbol->Set_Rotation(rotation);
}

// The edition is chosen apart from the catalogue, whose rows for another one would give new objects the wrong
// attributes.
void CheckEditionOfCatalogue(const ICadModelEntities& entities) {
    if (!AreOfOtherEdition(Morvel().ExportRules())) return;
    const QString text = u"Szablon obiektu jest z innej wersji schematu niż wybrana (%1)"_s.arg(GmlEdition::The().Year);
    for (const Ref<ICadModelEntity>& entity : entities)
        if (const QString attributes = entity->Get_XDataString();
            attributes.contains(u"KOD=") && !misc::HasGeomReference(attributes))
            ExchangeReport::The().AddEntry(text, TEntityError::kError, entity->Get_Handle(), {});
}

void Write(const HostCommand& command, const Entities& entities, const GmlExportRequest& request) {
    const Configuration& config = Morvel().Config;
    GmlRotationAngleBase = GmlTextAngleBase = GmlSymbolAngleBase = config.RotationAngleBase();
    command.Prompt(u"Tworzę listę obsługiwanych obiektów..."_s);
    const GmlRuleList rules = GmCreateExportRules(Morvel().Templates(), request.Bases);
    CheckEditionOfCatalogue(*entities);
    int gmlType = request.GmlType;
    Entities source;
    if (!request.SourcePath.isEmpty()) {
        gmlType = DetectGmlProducer(request.SourcePath, GmlNamespaceCodes);
        source = ReadSource(command, request.SourcePath, gmlType);
        TurnSymbolsFor(gmlType, *entities);
    }
    if (Schema() == k2015) {
        command.Prompt(u"Sprawdzanie poprawności atrybutów..."_s);
        CheckGesutAttributes(*entities, request.Bases);
    }
    command.Prompt(u"Zapis do pliku..."_s);
    const auto srsNameOf = [&](const std::vector<Ref<ICadModelEntity>>& objects) {
        // Only now do objects that were drawn here, or have a newer version, bear the names of the source.
        if (source) AskBeforeClosingOtherMap(*source, *entities, objects, request.SourcePath);
        return SrsNameOf(objects);
    };
    const auto written =
        WriteGmlFile(request.Path, entities, source, gmlType, QString::number(qRound(config.DrawingScale)),
                     request.Bases, srsNameOf, rules, [&](const QString& phase) { command.Prompt(phase); });
    if (written) return;
    if (ExchangeReport::The().EntriesCount() > 0) ShowExchangeReport();
    throw std::runtime_error((kTitle + u": "_s + written.error()).toStdString());
}

// False: there is nothing to export.
bool Export(const GmlExportRequest& request) {
    const HostCommand command(kTitle, HostCommand::kPaletteStays);
    platform::Progress progress(kTitle);
    const QScopedValueRollback watched(HostWorkIsWatched, true);
    command.Prompt(u"Analizuję obiekty na mapie..."_s);
    MapReading map = ReadMapFromHost();
    progress.Step();  // throws if the reading was stopped, which looks like an empty drawing
    SetAsideWhatLacksItsAttributes(map);
    ReportLoneLabels(map);
    ReportOtherLabels(*map.Entities);
    if (request.OnlyVisibleLayers && request.SourcePath.isEmpty()) KeepVisibleLayers(map);
    ReportLost(map.Lost);
    ReportDamagedStores();
    const bool mayHaveAttributes = !ReportIfAttributesAreOutOfReach();
    const bool isAny = !map.Entities->IsEmpty() && (mayHaveAttributes || !GmlOnlyWithAttributes);
    AddIdentitiesOf(map.Lost, *map.Entities);
    if (isAny) Write(command, map.Entities, request);
    command.Prompt(isAny ? u"Zakończono."_s : u"Brak obiektów do wyeksportowania."_s);
    return isAny;
}

void RepairNewUtility(QString& attributes, const QString& handle) {
    const auto has = [&](const char* text) { return attributes.contains(QLatin1String(text)); };
    if (has("wiazka=false")) misc::DeleteXDataValue(attributes, u"liczbaPrzewodow"_s);
    if (has("dataPomiaru=") && !has("zrodlo=pomiarNaOsnowe") && !has("zrodlo=pomiarWykrywaczemPrzewodow") &&
        !has("zrodlo=dokumentacjaZWytyczenia"))
        misc::SetXDataValue(attributes, u"dataPomiaru"_s, u"inapplicable"_s);
    if (has("KOD=SUPS01") && misc::GetXDataValue(attributes, u"idMaterialu").isEmpty())
        ExchangeReport::The().AddEntry(MissingAttribute(u"idMaterialu"_s), TEntityError::kError, handle, {});
    else if (has("KOD=SUUS22_1a") || has("KOD=SUUS22_1b"))
        misc::SetXDataValue(attributes, u"srednica"_s, u"inapplicable"_s);
}

void PutPointKindBeforeGeometry(QString& attributes) {
    const QString& key = misc::SharedAttributeSettings().GesutHeightAttribute;
    const auto kind = misc::FindXDataValue(attributes, key);
    if (!kind) return;
    misc::DeleteXDataValue(attributes, key);
    attributes.replace(u"$geom"_s, key + u'=' + *kind + u";$geom"_s);
}

}  // namespace

void CheckGesutAttributes(const ICadModelEntitiesCollection& entities, const QString& bases) {
    if (!bases.contains(u"GESUT") || Schema() >= k2021) return;
    for (const Ref<ICadModelEntity>& entity : entities) {
        QString attributes = entity->Get_XDataString();
        if (!attributes.contains(u"KOD=SU")) continue;
        if (attributes.contains(u"$geom"))
            PutPointKindBeforeGeometry(attributes);
        else
            RepairNewUtility(attributes, entity->Get_Handle());
        entity->Set_XDataString(attributes);
    }
}

void ExportGml(const GmlExportRequest& request) {
    ExchangeReport::The().Clear();
    const bool isAny = Export(request);
    if (!isAny) Prompts::The().Tell(u"Eksport GML: Brak obiektów do wyeksportowania."_s, Prompts::Icon::Warning);
    if (ExchangeReport::The().EntriesCount() > 0)
        ShowExchangeReport();
    else if (isAny)
        Prompts::The().Tell(u"Eksport GML: Zakończono."_s);
}

}  // namespace morvel
