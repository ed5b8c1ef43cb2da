#include "APPS/Morvel/gml/BaseMapImport.h"

#include "APPS/Morvel/gml/BaseMapProcessor.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GmlReader.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/objects/SlopeEnds.h"
#include "COMMON/CAD/tools/BulkEdits.h"
#include "COMMON/CAD/tools/EntityKinds.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

using namespace gml;

const QString kLayerPrefix = u"_nierozpoznane_"_s;

void ReportError(const QString& text, const QString& id = {}) {
    ExchangeReport::The().AddEntry(text, TEntityError::kError, {}, id);
}

// Such objects would be written back under the namespaces of the wrong edition.
void ReportOtherEdition(const QStringList& namespaces) {
    const GmlEdition& edition = GmlEdition::The();
    if (std::ranges::any_of(GmlFamilies(), [&](const GmlFamily& family) {
            return !family.IsOf(edition) && namespaces.contains(family.Namespace);
        }))
        ReportError(u"Plik GML zawiera obiekty innej wersji schematu niż wybrana (%1)"_s.arg(edition.Year));
}

// A link to an object outside of the file must not pass for a handle, which would be another object's or nobody's.
void MarkLinksOutOfFile(const Entities& entities, QSet<QString> targets) {
    if (targets.isEmpty()) return;
    for (const EntityRef& entity : entities) targets.remove(entity->Get_Handle());
    if (targets.isEmpty()) return;
    const auto marked = [&](const Item& item) -> std::optional<QString> {
        if (!cad::IsHandleReferenceKey(item.Name())) return std::nullopt;
        QStringList links = item.Value.toString().split(u'|');
        for (QString& link : links)
            if (targets.contains(link)) link.prepend(u'#');
        return item.With(links.join(u'|'));
    };
    for (const EntityRef& entity : entities) entity->Set_XDataString(WithLeaves(entity->Get_XDataString(), marked));
}

// An object with a rule needs no memory of its geometry's kind, unless its shape would pass for another.
void RemoveWorkingKeysOfRecognised(const Entities& entities) {
    for (const EntityRef& entity : entities) {
        if (!entity->Get_Selected()) continue;
        const bool isClosed = cad::IsClosedShape(*PartsOf(entity).at(0));
        entity->Set_XDataString(WithoutItems(entity->Get_XDataString(), [&](const Item& item) {
            return item.Key == kKindKey && (!isClosed || DimensionOfKind(item.Value) == 2);
        }));
    }
    cad::RemoveTemporaryXDataKeysFromSelected(entities);
}

std::vector<QString> AttributesOf(const Entities& entities) {
    std::vector<QString> attributes;
    for (const EntityRef& entity : entities) attributes.push_back(entity->Get_XDataString());
    return attributes;
}

// A catalogue of another edition tells how an object looks, but not which attributes it has.
void RestoreAttributes(const Entities& entities, const std::vector<QString>& asRead) {
    for (int i = 0; i < std::ssize(asRead); ++i) {
        const QString recognised = entities.Item(i)->Get_XDataString();
        if (!recognised.startsWith(u"RULE=")) continue;
        QString attributes = asRead[i];
        for (const QStringView key : {kPresentationKey, kFingerprintKey})
            if (const auto item = FindItem(recognised, key)) Append(attributes, item->Text);
        entities.Item(i)->Set_XDataString(attributes);
    }
}

}  // namespace

TMapaZasGmlReader::TMapaZasGmlReader(Ref<cad::ICadModelEntities> aEntities, GmlRuleList aRules)
    : entities(std::move(aEntities)), Rules(std::move(aRules)) {}

void TMapaZasGmlReader::ReadGML(const QString& fpath) {
    const platform::Progress whole(u"Import GML"_s);
    if (GmlType == kGmlNotDetectedYet) GmlType = DetectGmlProducer(fpath);
    if (!ReadFeatures(fpath)) return entities->Clear();

    TMapaZasCadModelProcessor processor(entities);
    processor.GmlType = GmlType;
    processor.GM_GeoCS = vGM_GeoCS;
    processor.IsOldFile = IsOldFile;
    processor.AllowUnknownEntities = AllowUnknownEntities;
    processor.DefaultSymbolScale = DefaultSymbolScale;
    processor.RotationAngleBase = GmlRotationAngleBase;
    processor.PreProcess(TMapaZasCadModelProcessor::ObiektKartoNameFromGmlType(GmlType));
    const std::vector<QString> asRead = AreOfOtherEdition(Rules) ? AttributesOf(*entities) : std::vector<QString>();
    if (!IsOldFile) AssignRules(processor);
    for (const EntityRef& entity : *entities)
        if (entity->Get_EntityType() == cad::kNoGeometry)
            entity->Set_LayerName(entity->Get_LayerName().mid(kLayerPrefix.size()));
    RemoveWorkingKeysOfRecognised(*entities);
    IsOldFile ? processor.KeepKARTO() : processor.ReadKARTO(Rules, mianownikSkali, ProgressCallbackProc);
    if (ProgressCallbackProc) ProgressCallbackProc(u"Zamykanie pliku..."_s, 100);
    RestoreAttributes(*entities, asRead);
    for (const EntityRef& entity : *entities) {
        if (const QString attributes = entity->Get_XDataString(); attributes.startsWith(u"RULE="))
            entity->Set_XDataString(attributes.mid(attributes.indexOf(u';') + 1));
        cad::RememberSlopeEnds(*entity);
    }
    outTxtAngleBase = processor.txtAngleBase;
    outSmbAngleBase = processor.smbAngleBase;
}

bool TMapaZasGmlReader::ReadFeatures(const QString& path) {
    TCadModelGmlReader reader(entities);
    reader.GM_GeoCS = vGM_GeoCS;
    reader.gmlCsNotChecked = !TMapaZasCadModelProcessor::TryCheckCSfromGmlType(GmlType, reader.GM_GeoCS);
    reader.RemovePrefixFromElementName = reader.RemovePrefixFromAttributeName = false;
    reader.XDataFormatVersion = 1;
    reader.AllowUnknownEntities = reader.AllowGmlGeometriesWithEmptyGmlID = true;
    reader.ConvertMultiPointToPolyline = reader.KeepArcPoints = true;
    reader.KeepPointDescription = GmlEdition::The().Year < 2021;
    reader.LayerPrefix = kLayerPrefix;
    reader.DefaultLineTypeScale = DefaultLineTypeScale;
    reader.DefaultSymbolScale = DefaultSymbolScale;
    reader.OnDescriptionReadEvent = [&](const QString& text) {
        if (!text.contains(u"Ukl.Geod.") && !text.contains(u"Ukl.Mat.")) return;
        reader.GM_GeoCS = text.contains(u"Ukl.Geod.");
        reader.gmlCsNotChecked = false;
    };
    reader.ReadFile(path);

    errorLineNumber = reader.errorLineNumber;
    if (errorLineNumber != 0) {
        ReportError(u"Uszkodzony plik GML, wiersz %1: %2"_s.arg(QString::number(errorLineNumber), reader.ErrorReason));
        return false;
    }
    vGM_GeoCS = reader.GM_GeoCS;
    for (const auto& [line, id] : reader.OmittedGeometries)
        ReportError(u"Pominięto nieprawidłową lub nieobsługiwaną geometrię w wierszu %1"_s.arg(line), id);
    ReportOtherEdition(reader.FeatureNamespaces);
    MarkLinksOutOfFile(*entities, reader.LinksLikeHandles);
    return true;
}

void TMapaZasGmlReader::AssignRules(TMapaZasCadModelProcessor& processor) {
    LinkHeightPointRulesToLineRules(Rules);
    const TCadModelRulesProcessor rulesProcessor{kLayerPrefix,
                                                 [&](const EntityRef& entity, const misc::TGM_rule& rule, bool& apply) {
                                                     apply = processor.GM_ExamineSpecialAttr(*entity, rule, Rules);
                                                 }};
    rulesProcessor.AssignRulesToEntities(*entities, Rules, GmlType, ProgressCallbackProc);
}

unsigned ImportBaseMapGml(const QString& path, const Ref<cad::ICadModelEntities>& entities, const GmlRuleList& rules,
                          double lineTypeScale, double symbolScale, bool isOldFile, const GmlProgressProc& progress,
                          int gmlType, int scaleDenominator) {
    TMapaZasGmlReader reader(entities, rules);
    reader.DefaultLineTypeScale = lineTypeScale;
    reader.DefaultSymbolScale = symbolScale;
    reader.IsOldFile = isOldFile;
    reader.ProgressCallbackProc = progress;
    reader.GmlType = gmlType;
    reader.mianownikSkali = scaleDenominator;
    reader.vGM_GeoCS = GmlGeodeticAxisOrder;
    reader.ReadGML(path);
    if (reader.errorLineNumber != 0) return reader.errorLineNumber;
    GmlGeodeticAxisOrder = reader.vGM_GeoCS;
    GmlTextAngleBase = reader.outTxtAngleBase;
    GmlSymbolAngleBase = reader.outSmbAngleBase;
    return 0;
}

}  // namespace morvel
