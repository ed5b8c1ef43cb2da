#include "APPS/Morvel/gml/GmlWriter.h"

#include <QCoreApplication>
#include <QMap>
#include <QSaveFile>

#include "APPS/Morvel/gml/CoverSurfaces.h"
#include "APPS/Morvel/gml/Difference.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GeometryWriter.h"
#include "APPS/Morvel/gml/GmlReader.h"
#include "APPS/Morvel/gml/Preparation.h"
#include "APPS/Morvel/gml/Presentations.h"
#include "APPS/Morvel/gml/Recognition.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

using namespace gml;

constexpr qsizetype kBuffer = 1 << 16;

QString NameOfSystem(int producer) {
    static const QHash<int, QString> names = {{kGmlTurboEwid, u"TURBOEWID"_s},
                                              {kGmlEwMapa, u"EwMapa"_s},
                                              {kGmlGeoInfo, u"GEO-INFO"_s},
                                              {kGmlWega, u"WEGA"_s}};
    return names.value(producer);
}

struct Order {
    Ref<cad::ICadModelEntities> Drawing, Source;
    QString Scale, Families;
    const SrsNameOfObjects& SrsNameOf;
    const GmlRuleList& Rules;
    std::function<void(const QString&)> ShowPhase;
};

class Export {
public:
    Export(Order order, Session& session, QIODevice& file) : fOrder(std::move(order)), fSession(session), fFile(file) {}

    // Nothing when the drawing has no objects: a difference file would delete all that the register has.
    std::optional<int> Run() {
        Prepare();
        CollectFeatures();
        if (GmlCoverSurfaces) DetectCoverSurfaces();
        ReportLoneMarkers();
        if (fFeatures.empty() && fSurfaces.empty()) return std::nullopt;
        if (fOrder.Source) RecogniseObjects(AllFeatures(), *fOrder.Source, fDrawing);
        Identify();
        ReportSharedNumbers();
        NameSystem();
        std::optional<Difference> difference;
        if (fOrder.Source)
            difference.emplace(fSession, *fOrder.Source, fDrawing, LeftOver(), fOrder.Families)
                .Compare(AllFeatures(), fWriter);

        Show(u"Zapis do pliku..."_s);
        WriteHeader();
        int count = WriteFeatures();
        for (const EntityRef& point : fLoneHeights)
            Report(u"Punkt wysokościowy sztuczny bez relacji"_s, TEntityError::kError, *point);
        if (difference) count += difference->WriteClosedObjects([this] { Flush(kBuffer); });
        fSession.Line(0, u"</gml:FeatureCollection>");
        Flush(0);
        return count;
    }

private:
    void Show(const QString& phase) const {
        if (fOrder.ShowPhase) fOrder.ShowPhase(phase);
    }
    bool Has(QStringView family) const { return fOrder.Families.contains(family); }

    // The file remembers a failure, and refuses to be committed.
    void Flush(qsizetype atLeast) {
        if (fSession.Xml.size() < atLeast) return;
        fFile.write(fSession.Xml.toUtf8());
        fSession.Xml.resize(0);
    }

    void Prepare() {
        fDrawing.DeselectAll();
        if (GmlEditorialElements) cad::ResolveTextLinks(fDrawing);
        PrepareEntitiesForGml(fOrder.Drawing);
        if (fYear < 2021 && Has(u"BDOT500")) fLoneHeights = FindUnreferencedHeightPoints(fDrawing);
        if (!fLoneHeights.empty()) {
            Show(u"Tworzenie brakujących relacji BDOT500..."_s);
            std::vector<EntityRef> all;
            for (const EntityRef& entity : fDrawing) all.push_back(entity);
            RepairHeightPointRelations(all, fLoneHeights, false);
        }
        if (fYear < 2021 && Has(u"GESUT")) RepairManholeChambers(fDrawing);
    }

    // ------------------------------------------------------------------------------------------------ what is written

    using ByLayer = QMap<QString, std::vector<EntityRef>>;

    // One line for each, at the first of its elements.
    static void ReportByLayer(const ByLayer& layers, const QString& text) {
        for (const auto& [layer, entities] : layers.asKeyValueRange())
            Report(text.arg(layer, QString::number(entities.size())), TEntityError::kWarning, *entities[0]);
    }

    void CollectFeatures() {
        platform::Progress progress(u"Analizuję obiekty na mapie..."_s, fDrawing.Count());
        ByLayer withoutAttributes, unfit;
        for (const EntityRef& entity : fDrawing) {
            progress.Step();
            if (entity->Get_Selected()) continue;
            if (IsObjectWithoutAttributes(entity))
                withoutAttributes[entity->Get_LayerName()].push_back(entity);
            else if (entity->Get_EntityType() == cad::kText)
                continue;
            else if (IsKeptAsRead(*entity))
                CollectUnrecognizedGmlObject(entity);
            else if (const misc::TGM_rule* rule = RuleOf(entity))
                Collect({entity, rule}, rule->XML_NsId);
            else if (entity->Get_EntityType() == cad::kNoGeometry)
                continue;
            else if (IsUnfit(*entity))
                unfit[entity->Get_LayerName()].push_back(entity);
            else
                ReportLeftOut(*entity);
        }
        const QString text =
            u"Nie wyeksportowano elementów bez atrybutów na warstwie %1: %2. "
            "Jako nowe obiekty zapisze je opcja „Elementy bez zapisanych atrybutów”."_s;
        ReportByLayer(withoutAttributes, text);
        ReportByLayer(unfit,
                      u"Nie wyeksportowano elementów bez atrybutów, które nie pasują do obiektów warstwy %1: %2"_s);
        std::ranges::stable_partition(fFeatures, [](const Feature& feature) { return !feature.Rule; });
        if (!Has(u"EGiB")) return;
        for (const Feature& feature : fFeatures) NameBuildingKey(feature);
        RepairBuildingRelations(fDrawing);
    }

    // A drawn object has no attributes that are empty; its template tells whether it needs a building.
    void NameBuildingKey(const Feature& feature) const {
        for (const QStringView key : {fSession.Edition.PartOfBuildingKey, fSession.Edition.BlockOfBuildingKey})
            if (QString attributes = feature.Shape->Get_XDataString();
                feature.Rule && feature.Rule->XML_ChildElements.contains(key) && !attributes.isEmpty() &&
                !attributes.contains(key) && !misc::HasGeomReference(attributes))
                feature.Shape->Set_XDataString(attributes + u';' + ItemText(key, {}));
    }

    void CollectUnrecognizedGmlObject(const EntityRef& entity) {
        const QString attributes = entity->Get_XDataString();
        const QStringView prefix = ValueOf(attributes, kPrefixKey);
        if (ValueOf(attributes, kClassKey) == fSession.Edition.Presentation && (fOrder.Source || !GmlEditorialElements))
            return;
        const GmlFamily* family = FindGmlFamily(prefix);
        if (!family || family->IsIn(fOrder.Families)) Collect({entity}, prefix);
    }

    // The registers have kept their prefixes through the editions, but not the class of their identifiers.
    void Collect(Feature feature, QStringView prefix) {
        const QString attributes = feature.Shape->Get_XDataString();
        const bool isOfOtherEdition =
            (prefix == u"egb" || prefix == u"ges") &&
            attributes.contains(fYear == 2021 ? u"BT_Identyfikator=(" : u"_IdentyfikatorIIP=(");
        if (!isOfOtherEdition && (FindGmlFamily(prefix) || (prefix == u"bt" && fYear < 2021)))
            return fFeatures.push_back(std::move(feature));
        Report(u"Nie wyeksportowano: obiekt spoza wybranego schematu"_s, TEntityError::kError, *feature.Shape,
               IdentityOf(attributes));
    }

    const misc::TGM_rule* RuleOf(const EntityRef& entity) {
        if (cad::IsOnUnrecognizedLayer(*entity)) return nullptr;
        const bool isLeftOut = GmlOnlyWithAttributes && entity->Get_XDataString().isEmpty();
        for (const misc::TGM_rule* rule : fRules.RulesFitting(*entity)) {
            if (!IsCoverSetObject(*entity, *rule)) continue;
            if (GmlCoverSurfaces && rule->DestType != u"GM_Point" && rule->CoverSet == u"1")
                fBuilder.AddVectors(cad::TracePoints(*entity, 0.01), cad::IsClosedCurve(*entity));
            if (isLeftOut || !CanBe(entity, *rule)) continue;
            if (rule->DestType == u"GM_Surface" && entity->Get_EntityType() == cad::kComplex)
                Report(u"Nieprawidłowa geometria. Obiekt nie powinien być multipowierzchnią."_s, TEntityError::kWarning,
                       *entity);
            return rule;
        }
        return nullptr;
    }

    static bool CanBe(const EntityRef& entity, const misc::TGM_rule& rule) {
        const int dimension = DimensionOfKind(misc::GetXDataValue(entity->Get_XDataString(), kKindKey));
        return !rule.XML_NsId.isEmpty() && GeometryWriter::CanWrite(entity, rule.DestType) &&
               (dimension < 0 || dimension == DimensionOfKind(rule.DestType));
    }

    // It would be written with the option for those. The boundaries of land cover need no attributes.
    bool IsObjectWithoutAttributes(const EntityRef& entity) const {
        if (!entity->Get_XDataString().isEmpty() || !fRules.RulesFitting(*entity).empty()) return false;
        const auto fits = [&](const misc::TGM_rule* rule) {
            return IsCoverSetObject(*entity, *rule) && CanBe(entity, *rule);
        };
        return std::ranges::any_of(fRules.RulesFitting(*entity, false), fits) ||
               (GmlCoverSurfaces && IsCoverMarker(*entity, fRules, false));
    }

    // On a layer of the register, but no object of it: a road in single lines, or the trees beside it. Land cover has
    // boundaries and markers without attributes.
    bool IsUnfit(const Entity& entity) const {
        if (!entity.Get_XDataString().isEmpty() || !fRules.HasLayer(entity.Get_LayerName())) return false;
        return std::ranges::none_of(fRules.RulesFitting(entity, false), [](const misc::TGM_rule* rule) {
            return IsOfNoRegister(rule) || (GmlCoverSurfaces && rule->CoverSet == u"1");
        });
    }

    static bool IsOfNoRegister(const misc::TGM_rule* rule) {
        return rule->DestType == u"CoverSet" || rule->XML_NsId.isEmpty();
    }

    static bool IsOfArea(const misc::TGM_rule* rule) { return DimensionOfKind(rule->DestType) == 2; }

    // Objects of the registers that were not chosen are not missed, nor what belongs to no register.
    void ReportLeftOut(const Entity& entity) const {
        const QString attributes = entity.Get_XDataString(), code = misc::GetXDataValue(attributes, u"KOD");
        if (attributes.startsWith(u"LINK=")) return ReportLonePart(entity);
        const QString base = misc::GetXDataValueAnyPrefix(attributes, u"przestrzenNazw"_s).section(u'.', -1);
        if ((code.isEmpty() && base.isEmpty()) || entity.Get_LayerName().startsWith(kServiceLayers)) return;
        const auto rules = fRules.RulesFitting(entity);
        if (std::ranges::any_of(rules, IsOfNoRegister)) return;
        const bool isOpen =
            cad::IsLinearEntity(entity) && !cad::IsClosedShape(entity) && std::ranges::any_of(rules, IsOfArea);
        if (fRules.HasCode(code) || (!base.isEmpty() && Has(base)))
            Report(isOpen ? u"Nie wyeksportowano: obszar nie jest zamknięty"_s
                          : u"Nie wyeksportowano: warstwa, styl, symbol lub geometria nie pasują do szablonu obiektu"_s,
                   TEntityError::kError, entity, IdentityOf(attributes));
        else if (Has(u"EGiB") && Has(u"GESUT") && Has(u"BDOT500"))
            Report(u"Nie wyeksportowano: obiekt %1 nie ma klasy GML"_s.arg(code), TEntityError::kWarning, entity,
                   IdentityOf(attributes));
    }

    // The attributes of an object stand on its first part; the others only name that.
    void ReportLonePart(const Entity& part) const {
        const EntityRef owner = OwnerOf(part);
        const auto* line = dynamic_cast<const cad::ICadModelPolylineEntity*>(&part);
        if (GmlEditorialElements && As<cad::ICadModelTextEntity>(owner) && line && line->CoordinatesCount() == 3)
            return Report(u"Nie wyeksportowano drugiego odnośnika opisu"_s, TEntityError::kWarning, part);
        if (IsOnLayerOfRegister(part) && !owner)
            Report(u"Nie wyeksportowano: część obiektu, którego nie ma w rysunku"_s, TEntityError::kWarning, part);
    }

    EntityRef OwnerOf(const Entity& part) const {
        return cad::FindEntityByHandle(fDrawing, misc::GetXDataValue(part.Get_XDataString(), u"LINK"), true);
    }

    bool IsOnLayerOfRegister(const Entity& entity) const {
        return fRules.HasLayer(entity.Get_LayerName()) || cad::IsOnUnrecognizedLayer(entity);
    }

    // What stands though its object is none any more: its attributes were cleared, or erased with its first part.
    std::vector<EntityRef> LeftOver() const {
        QSet<const Entity*> exported;
        for (const Feature& feature : fFeatures) exported << feature.Shape.get();
        std::vector<EntityRef> elements;
        for (const EntityRef& entity : fDrawing) {
            const QString attributes = entity->Get_XDataString();
            const bool isLeft = attributes.isEmpty() ? !exported.contains(entity.get()) && IsOnLayerOfRegister(*entity)
                                                     : attributes.startsWith(u"LINK=") && !OwnerOf(*entity);
            if (isLeft) std::ranges::move(PartsOf(entity), std::back_inserter(elements));
        }
        return elements;
    }

    void DetectCoverSurfaces() {
        Show(u"Wyszukiwanie powierzchni pokrycia terenu..."_s);
        fSurfaces = FindCoverSurfaces(fBuilder, fRules, fDrawing, fLoneHeights);
    }

    void ReportLoneMarkers() const {
        const QString reason = GmlCoverSurfaces
                                   ? u"znacznik pokrycia terenu nie leży w zamkniętej powierzchni"_s
                                   : u"znacznik pokrycia terenu, a wykrywanie powierzchni jest wyłączone"_s;
        const bool onlyWithAttributes = GmlOnlyWithAttributes && GmlCoverSurfaces;
        for (const EntityRef& entity : fDrawing)
            if (!entity->Get_Selected() && IsCoverMarker(*entity, fRules, onlyWithAttributes))
                Report(u"Nie wyeksportowano: "_s + reason, TEntityError::kWarning, *entity);
    }

    std::vector<Feature*> AllFeatures() {
        std::vector<Feature*> all;
        for (Feature& feature : fFeatures) all.push_back(&feature);
        for (CoverSurface& surface : fSurfaces) all.push_back(&surface.Object);
        return all;
    }

    // An original that was changed since may stand behind its copies, and keeps its identity all the same.
    void Identify() {
        platform::Progress progress(u"Analizuję atrybuty..."_s, std::ssize(fFeatures));
        for (const bool areCopies : {false, true})
            for (Feature& feature : fFeatures) {
                if (cad::IsCopy(*feature.Shape) != areCopies) continue;
                progress.Step();
                fWriter.Identify(feature);
            }
        for (CoverSurface& surface : fSurfaces) fWriter.Identify(surface.Object);
    }

    static QString NumberOf(const QString& attributes) {
        const QString ofParcel = misc::GetXDataValueAnyPrefix(attributes, u"idDzialki"_s);
        return ofParcel.isEmpty() ? misc::GetXDataValueAnyPrefix(attributes, u"idBudynku"_s) : ofParcel;
    }

    // A copy has the number of its original until somebody changes it. What the register has twice is its own affair;
    // whether it or the user gave a number, only a source file tells.
    void ReportSharedNumbers() const {
        QSet<QString> given;
        if (fOrder.Source)
            for (const EntityRef& entity : *fOrder.Source)
                if (const QString attributes = entity->Get_XDataString(), number = NumberOf(attributes);
                    !number.isEmpty())
                    given << IdentityOf(attributes) + u' ' + number;
        QHash<QString, bool> isGiven;
        for (const Feature& feature : fFeatures) {
            const QString number = NumberOf(feature.Structure);
            if (number.isEmpty() || IsHistory(feature.Structure)) continue;
            const bool isOfRegister =
                feature.IsOfRegister() && (!fOrder.Source || given.contains(feature.Identity + u' ' + number));
            const auto other = isGiven.constFind(feature.Element + number);
            if (other != isGiven.cend() && !(*other && isOfRegister))
                Report(u"Ten sam numer mają dwa obiekty: "_s + number, TEntityError::kWarning, *feature.Shape,
                       feature.Id);
            isGiven[feature.Element + number] = isOfRegister;
        }
    }

    void NameSystem() {
        std::vector<EntityRef> placed;
        for (const Feature& feature : fFeatures)
            if (feature.Kind != u"GM_Unknown") placed.push_back(feature.Shape);
        for (const CoverSurface& surface : fSurfaces) placed.push_back(surface.Object.Shape);
        const QString name = fOrder.SrsNameOf ? fOrder.SrsNameOf(placed) : QString();
        if (!name.isEmpty()) fSession.SrsAttr = u" srsName=\""_s + XmlText(name) + u'"';
    }

    // ------------------------------------------------------------------------------------------------------- the file

    int WriteFeatures() {
        PresentationWriter presentations(fSession, fDrawing, fOrder.Scale);
        platform::Progress progress(u"Zapis do pliku..."_s, std::ssize(fFeatures) + std::ssize(fSurfaces));
        int count = 0;
        std::vector<EntityRef> withOtherLabels;
        const auto write = [&](Feature& feature, const std::vector<Text>* labels) {
            progress.Step();
            if (!feature.Unchanged && !fWriter.Write(feature, GmlEditorialElements)) return;
            QString shown;
            if (GmlEditorialElements) shown = labels ? presentations.Of(feature, *labels) : presentations.Of(feature);
            if (feature.Unchanged) {
                if (GmlEditorialElements && !presentations.AreAsIn(*feature.Unchanged, shown))
                    withOtherLabels.push_back(feature.Shape);
                return;
            }
            ++count;
            presentations.Write(feature, shown);
            fWriter.ReportProblems(*feature.Shape, feature.Id);
            Flush(kBuffer);
        };
        for (Feature& feature : fFeatures) write(feature, nullptr);
        for (CoverSurface& surface : fSurfaces) write(surface.Object, &surface.Labels);
        const QString text =
            u"Plik różnicowy nie zawiera opisów i obrotów symboli, które różnią się od pliku źródłowego, "
            "gdy sam obiekt jest bez zmian. Takich obiektów: %1. "
            "Zapisze je eksport bez opcji „Bez niezmienionych elementów w pliku różnicowym”."_s;
        if (!withOtherLabels.empty())
            Report(text.arg(withOtherLabels.size()), TEntityError::kWarning, *withOtherLabels[0]);
        if (GmlEditorialElements) ReportLoneTexts();
        return count;
    }

    // On the layers of labels. What has a link is told of when the map is read.
    void ReportLoneTexts() const {
        QSet<QString> labelLayers;
        for (const misc::TGM_rule& rule : fOrder.Rules) labelLayers << misc::GetXDataValue(rule.EntityProps, u"LA_");
        ByLayer lone;
        for (const EntityRef& entity : fDrawing)
            if (const auto text = As<cad::ICadModelTextEntity>(entity);
                text && !text->Get_Selected() && text->Get_Visible() && !text->Get_TextString().isEmpty() &&
                text->Get_XDataString().isEmpty() && labelLayers.contains(text->Get_LayerName()))
                lone[text->Get_LayerName()].push_back(text);
        const QString text =
            u"Nie wyeksportowano tekstów na warstwie %1, które nie są opisami żadnego obiektu: %2. "
            "Opisy kreśli polecenie „Wstaw opis elementu”."_s;
        ReportByLayer(lone, text);
    }

    std::vector<const GmlFamily*> DeclaredFamilies() const {
        std::vector<const GmlFamily*> families;
        for (const GmlFamily& family : GmlFamilies())
            if (family.IsOf(fSession.Edition) &&
                (family.IsIn(fOrder.Families) || (family.Prefix == u"ot" && GmlEditorialElements)))
                families.push_back(&family);
        return families;
    }

    void WriteHeader() {
        fSession.Line(0, u"<?xml version=\"1.0\" encoding=\"UTF-8\"?>");
        WriteComment();
        fSession.Line(0, u"<gml:FeatureCollection gml:id=\"", fCollectionId, u"\"");
        const auto declare = [&](QStringView prefix, QStringView name = {}) {
            fSession.Prefixes.push_back(prefix);
            fSession.Line(0, u"xmlns:", prefix, u"=\"", name.isEmpty() ? NamespaceOfPrefix(prefix) : name, u"\"");
        };
        for (const auto* prefix : {u"xlink", u"xsi", u"gml", u"gco", u"gmd"}) declare(prefix);
        if (fYear < 2021)
            for (const auto* prefix : {u"gsr", u"gss", u"gts"}) declare(prefix);
        for (const GmlFamily* family : DeclaredFamilies()) declare(family->Prefix, family->Namespace);
        if (fYear < 2021 || Has(u"PRG") || Has(u"BDSOG") || Has(u"PRPOG")) declare(u"bt");
        WriteSchemaLocations();
        fSession.Line(1, u"<gml:description>", Description(), u"</gml:description>");
    }

    void WriteComment() {
        fSession.Line(0, u"<!--");
        fSession.Line(0, u"Morvel ", QCoreApplication::applicationVersion());
        if (!GmlMakerAddress.isEmpty()) fSession.Line(0, XmlText(GmlMakerAddress).replace(u"--"_s, u"-%2D"_s));
        if (const QString system = NameOfSystem(fSession.TargetSystem); fOrder.Source)
            fSession.Line(0, u"Eksport pliku roznicowego", system.isEmpty() ? system : u" dla systemu "_s + system);
        fSession.Line(0, u"-->");
    }

    void WriteSchemaLocations() {
        fSession.Line(0, u"xsi:schemaLocation=\"");
        fSession.Line(0, NamespaceOfPrefix(u"gml"));
        fSession.Line(0, u"http://schemas.opengis.net/gml/3.2.1/gml.xsd");
        const bool isSecond = fYear == 2015 || (fYear == 2021 && fSession.TargetSystem == kGmlTurboEwid);
        for (const GmlFamily* family : DeclaredFamilies()) {
            if (family->SchemaFiles[isSecond].isEmpty()) continue;
            fSession.Line(0, family->Namespace);
            fSession.Line(0, family->SchemaFiles[isSecond]);
        }
        fSession.Line(0, u"\">");
    }

    // By this line an import knows the file for ours.
    QString Description() const {
        QString text = GmlGeodeticAxisOrder ? u"Ukl.Geod."_s : u"Ukl.Mat."_s;
        if (fYear < 2021 && GmlTextAngleBase == 90) text += u" Obr.Tekst.90";
        if (fYear < 2021 && GmlSymbolAngleBase == 90) text += u" Obr.Symb.90";
        return fOrder.Source ? text + u" Roznicowy"_s : text;
    }

    const Order fOrder;
    Session& fSession;
    QIODevice& fFile;
    cad::ICadModelEntities& fDrawing = *fOrder.Drawing;
    const int fYear = fSession.Edition.Year;
    const QString fCollectionId = fSession.NextGmlId();
    const ExportRuleIndex fRules{fOrder.Rules};
    FeatureWriter fWriter{fSession, fDrawing};
    cad::TNvPolygonizer fBuilder;
    std::vector<Feature> fFeatures;
    std::vector<CoverSurface> fSurfaces;
    std::vector<EntityRef> fLoneHeights;
};

}  // namespace

std::expected<int, QString> WriteGmlFile(const QString& path, const Ref<cad::ICadModelEntities>& entities,
                                         const Ref<cad::ICadModelEntities>& source, int targetSystem,
                                         const QString& scaleDenominator, const QString& families,
                                         const SrsNameOfObjects& srsNameOf, const GmlRuleList& rules,
                                         const std::function<void(const QString&)>& showPhase) {
    const std::unexpected nothing(u"Brak obiektów do wyeksportowania."_s);
    if (entities->IsEmpty()) return nothing;
    QSaveFile file(path);
    const auto failure = [&] {
        return std::unexpected(u"Nie można zapisać pliku %1: %2"_s.arg(path, file.errorString()));
    };
    if (!file.open(QIODevice::WriteOnly)) return failure();

    const platform::Progress whole(u"Eksport GML"_s);
    Session session({}, targetSystem);
    const std::optional<int> count =
        Export({entities, source, scaleDenominator, families, srsNameOf, rules, showPhase}, session, file).Run();
    if (!count || (*count == 0 && !source)) return nothing;
    // Only before commit() does the file still tell why something was not written.
    if (file.error() != QFileDevice::NoError || !file.flush() || !file.commit()) return failure();
    return *count;
}

}  // namespace morvel
