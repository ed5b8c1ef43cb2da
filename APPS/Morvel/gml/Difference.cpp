#include "APPS/Morvel/gml/Difference.h"

#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GeometryWriter.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/tools/Duplicates.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "COMMON/CAD/tools/EntityTests.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

// A new item beside another has that one's prefix.
QString Beside(const Item& item, QStringView name, const QString& value) {
    return item.Key.chopped(item.Name().size()).toString() + ItemText(name, value);
}

// `name` comes to stand right after the item `after`, at any depth, and nowhere else.
void PutAfter(QString& structure, QStringView after, QStringView name, const QString& value) {
    structure = WithLeaves(structure, [&](const Item& item) -> std::optional<QString> {
        if (item.Name() == after) return item.Text.toString() + u';' + Beside(item, name, value);
        return item.Name() == name ? std::optional(QString()) : std::nullopt;
    });
}

QString WithNewVersion(const QString& structure, const QString& timestamp) {
    QString result;
    for (const Item& item : ItemsOf(structure)) {
        if (item.Key == u"gml:identifier") continue;
        QString text = item.Text.toString();
        if (item.Name() == u"idIIP") PutAfter(text, u"przestrzenNazw", u"wersjaId", timestamp);
        Append(result, text);
    }
    return WithLeaves(result, [&](const Item& item) {
        const bool isStart = item.Name() == u"startWersjaObiekt" || item.Name() == u"poczatekWersjiObiektu";
        return isStart ? std::optional(item.With(timestamp)) : std::nullopt;
    });
}

QString Comparable(const QString& structure, const QString& prefix) {
    return WithoutPrefix(WithoutItems(structure, [](const Item& item) { return item.Key == u"gml:identifier"; }),
                         prefix);
}

// The handles of the source are none of the drawing's: the report shows the place.
void ReportOld(const QString& text, int type, const Feature& old) {
    const TCadPoint3D place = cad::GetEntityReferencePoint(*old.Shape).value_or(TCadPoint3D());
    ExchangeReport::The().AddEntryEx(text, type, {}, old.Id, place.X, place.Y);
}

// Another drawing may use the same handle.
bool AreBeside(const Entity& a, const Entity& b) {
    constexpr double kFarthest = 5;  // a symbol that was put right has no place in common with the former one
    const auto one = a.GetBoundingBox(), two = b.GetBoundingBox();
    return one && two &&
           cad::Box::Around(one->Min, one->Max).Distance(cad::Box::Around(two->Min, two->Max)) <= kFarthest;
}

QString ElementOf(const QString& attributes) {
    return u"%1:%2"_s.arg(ValueOf(attributes, kPrefixKey), ValueOf(attributes, kClassKey));
}

// To a centimetre, as files may have it. Many lines begin at the same node, but don't reach as far.
QString PlaceOf(const Entity& entity) {
    const TCadPoint3D first = cad::GetEntityReferencePoint(entity).value_or(TCadPoint3D());
    const auto box = entity.Get_EntityType() == cad::kSymbol ? std::nullopt : entity.GetBoundingBox();
    QString place;
    for (const TCadPoint3D& p : {first, box ? box->Min : first, box ? box->Max : first})
        place += u" %1 %2"_s.arg(p.X, 0, 'f', 2).arg(p.Y, 0, 'f', 2);
    return place;
}

// From which an export made the identifier.
QString FormerHandle(const Entity& old) {
    return Session::HandleIn(misc::GetXDataValueAnyPrefix(old.Get_XDataString(), u"lokalnyId"_s));
}

bool TellsIdentity(const Item& item) {
    static constexpr QStringView kNames[] = {u"idIIP", u"startObiekt", u"startWersjaObiekt", u"cyklZyciaObiektu",
                                             kIdKey};
    return std::ranges::find(kNames, item.Name()) != std::end(kNames) ||
           (item.Name() == u"dataPomiaru" && !GmlUniformMeasurementDate.isEmpty());  // which is for new objects
}

void TakeIdentity(Entity& drawn, const QString& attributesOfOld) {
    QString own = drawn.Get_XDataString(), attributes;
    if (own.isEmpty()) own = GmlDefaultAttributes;
    for (const Item& item : ItemsOf(own)) {
        const auto given = TellsIdentity(item) ? FindItem(attributesOfOld, item.Name()) : std::nullopt;
        Append(attributes, given ? given->Text : item.Text);
    }
    for (const Item& item : ItemsOf(attributesOfOld))
        if (TellsIdentity(item) && !FindItem(attributes, item.Name())) Append(attributes, item.Text);
    drawn.Set_XDataString(attributes);
}

// The register may have taken in a difference file of this drawing since, and has other versions.
void FollowVersions(const Entities& source, const Entities& drawing) {
    QSet<QString> identities;
    for (const EntityRef& old : source)
        if (const QString attributes = old->Get_XDataString(); !IsHistory(attributes))
            identities.insert(IdentityOf(attributes));
    QHash<QString, std::vector<EntityRef>> missing;
    for (const EntityRef& entity : drawing)
        if (const QString attributes = entity->Get_XDataString();
            FindItem(attributes, u"idIIP") && !identities.contains(IdentityOf(attributes)) && !IsHistory(attributes))
            missing[UrnOf(attributes)].push_back(entity);
    if (missing.isEmpty()) return;
    const auto isOwnDate = [](const Item& item) { return item.Name() == u"dataPomiaru"; };
    for (const EntityRef& old : source)
        if (const QString attributes = old->Get_XDataString(); !IsHistory(attributes))
            for (const EntityRef& entity : missing.value(UrnOf(attributes)))
                TakeIdentity(*entity, WithoutItems(attributes, isOwnDate));
}

// An import closes surfaces and turns them. The direction of a slope tells its top.
Feature AsImported(Feature feature, bool isSlope) {
    const QString attributes = feature.Shape->Get_XDataString();
    feature.Shape = feature.Shape->Copy();
    feature.Shape->Set_XDataString(attributes);
    if (DimensionOfKind(feature.Kind) != 2) return feature;
    for (const EntityRef& part : PartsOf(feature.Shape)) {
        const auto line = As<cad::ICadModelPolylineEntity>(part);
        if (!line || line->Get_Closed() || !cad::IsClosedShape(*line)) continue;
        line->DeleteVertex(line->CoordinatesCount() - 1);
        line->Set_Closed(true);
    }
    if (!isSlope) Orient(feature.Shape);
    return feature;
}

// Coordinates may be rounded there.
QString GeometryInFile(const Feature& feature) {
    Session session;
    session.GmlIdPrefix.clear();
    const cad::TCadPoint3DArray arcPoints = ReadXyzText(ValueOf(feature.Shape->Get_XDataString(), kArcPointsKey));
    GeometryWriter(session, 0, arcPoints).WriteObject(feature.Shape, feature.Kind);
    return session.Xml;
}

}  // namespace

void RecogniseDrawnObjects(const std::vector<Feature*>& features, const Entities& source, const Entities& drawing) {
    FollowVersions(source, drawing);
    QHash<QString, int> uses;
    QHash<QString, QString> formerPlaces;
    for (const EntityRef& old : source)
        if (const QString attributes = old->Get_XDataString(), identity = IdentityOf(attributes);
            !identity.isEmpty() && !IsHistory(attributes))
            formerPlaces[identity] = PlaceOf(*old);
    QHash<QString, const Entity*> originals;  // the first in its place that is no copy keeps the identity
    for (const EntityRef& entity : drawing) {
        const QString identity = IdentityOf(entity->Get_XDataString());
        ++uses[identity];
        if (!cad::IsCopy(*entity) && !originals.contains(identity) && formerPlaces.value(identity) == PlaceOf(*entity))
            originals[identity] = entity.get();
    }
    const auto isNew = [&](const Entity& entity) {  // a copy still has the identity of its original, deleted or not
        const QString identity = IdentityOf(entity.Get_XDataString());
        return !formerPlaces.contains(identity) || uses.value(identity) > 1 || cad::IsCopy(entity);
    };
    const auto isOriginal = [&](const Entity& entity) {  // its double may have been deleted
        return originals.value(IdentityOf(entity.Get_XDataString())) == &entity;
    };
    std::vector<EntityRef> missing;
    for (const EntityRef& old : source)
        if (const QString attributes = old->Get_XDataString();
            !FormerHandle(*old).isEmpty() && !uses.contains(IdentityOf(attributes)) && !IsHistory(attributes))
            missing.push_back(old);

    const auto goesOnAs = [](Entity& drawn, const Entity& old) {
        if (!IdentityOf(drawn.Get_XDataString()).isEmpty()) DropWhatIsOfOriginal(drawn, true);
        TakeIdentity(drawn, old.Get_XDataString());
    };
    // What was pasted has another handle, and maybe one that a neighbour had.
    for (const auto& [byHandle, byPlace] : {std::pair(true, true), {false, true}, {true, false}}) {
        const auto keyOf = [&](const QString& element, const QString& handle, const Entity& shape) {
            return element + (byHandle ? u' ' + handle : QString()) + (byPlace ? PlaceOf(shape) : QString());
        };
        QHash<QString, Feature*> drawn;
        for (Feature* feature : features)
            if (feature->Rule && !feature->IsDrawn && isNew(*feature->Shape) &&
                (byHandle || !isOriginal(*feature->Shape)))
                drawn[keyOf(feature->Rule->XML_ElementName, feature->Shape->Get_Handle(), *feature->Shape)] = feature;
        std::erase_if(missing, [&](const EntityRef& old) {
            Feature* feature = drawn.take(keyOf(ElementOf(old->Get_XDataString()), FormerHandle(*old), *old));
            if (!feature || !AreBeside(*feature->Shape, *old)) return false;
            goesOnAs(*feature->Shape, *old);
            return feature->IsDrawn = true;
        });
    }
    QSet<QString> exported;
    for (const Feature* feature : features) exported << feature->Shape->Get_Handle();
    for (const EntityRef& old : missing)  // it stands, but on a layer that is not exported
        if (const EntityRef drawn = cad::FindEntityByHandle(drawing, FormerHandle(*old), false);
            drawn && !exported.contains(drawn->Get_Handle()) && drawn->Get_XDataString().contains(u"KOD=") &&
            isNew(*drawn) && AreBeside(*drawn, *old))
            goesOnAs(*drawn, *old);
}

Difference::Difference(Session& session, const Entities& source, const Entities& drawing, const QString& families)
    : fSession(session), fFamilies(families), fWriter(session, source) {
    for (const EntityRef& entity : drawing) fInDrawing.insert(IdentityOf(entity->Get_XDataString()));
    platform::Progress progress(u"Analiza pliku źródłowego..."_s, source.Count());
    for (const EntityRef& entity : source) {
        progress.Step();
        const QString attributes = entity->Get_XDataString(), identity = IdentityOf(attributes);
        if (!IsKeptAsRead(*entity) || identity.isEmpty() || fByIdentity.contains(identity)) continue;
        fByIdentity[identity] = fOld.size();
        fOld.push_back(fWriter.AsRead(entity));
    }
}

void Difference::Compare(const std::vector<Feature*>& features, FeatureWriter& writer) {
    std::vector<std::pair<Feature*, size_t>> changed;
    platform::Progress progress(u"Analiza pliku źródłowego..."_s, std::ssize(features));
    for (Feature* feature : features) {
        progress.Step();
        if (feature->Identity.isEmpty()) continue;
        fInDrawing.insert(feature->Identity);  // a detected surface is no entity of the drawing
        const auto found = fByIdentity.constFind(feature->Identity);
        if (found == fByIdentity.cend())
            Report(u"Nie znaleziono obiektu w żródłowym pliku GML"_s, TEntityError::kError, *feature->Shape,
                   feature->Id);
        else if (IsUnchanged(*feature, fOld[*found], writer))
            feature->IsWanted = GmlExportUnchanged;
        else
            changed.emplace_back(feature, *found);
    }
    for (const auto& [feature, old] : changed) {
        if (!MakeNewVersion(*feature, fOld[old])) continue;
        fSuperseded.push_back(old);
        writer.Register(*feature);
    }
}

bool Difference::IsUnchanged(const Feature& feature, const Feature& old, FeatureWriter& writer) {
    const QString now = Comparable(writer.Resolved(feature), old.Prefix),
                  before = Comparable(fWriter.Resolved(old), old.Prefix);
    fSession.Problems.clear();  // they are told when the object is written
    if (!AttributeStringsEqual(now, before)) return false;
    if (old.Kind == u"GM_Unknown" || cad::SameEntityGeometry(*feature.Shape, *old.Shape)) return true;
    const bool isSlope = IsSlope(old.Shape->Get_XDataString());
    const Feature one = AsImported(feature, isSlope), two = AsImported(old, isSlope);
    return cad::SameEntityGeometry(*one.Shape, *two.Shape) || GeometryInFile(one) == GeometryInFile(two);
}

bool Difference::CloseVersion(QString& structure) const {
    if (FindItemInside(structure, u"poczatekWersjiObiektu"))
        PutAfter(structure, u"poczatekWersjiObiektu", u"koniecWersjiObiektu", fSession.GmlTimestamp);
    else if (FindItem(structure, u"startWersjaObiekt"))
        PutAfter(structure, u"startWersjaObiekt", u"koniecWersjaObiekt", fSession.GmlTimestamp);
    else
        return false;
    return true;
}

bool Difference::MakeNewVersion(Feature& feature, Feature& old) {
    if (!CloseVersion(old.Structure)) {
        Report(u"Nieprawidłowy obiekt - brak atrybutów cyklu życia obiektu"_s, TEntityError::kError, *feature.Shape,
               feature.Id);
        return false;
    }
    old.Id = feature.Id;  // which the file has kept for it
    feature.Structure = WithNewVersion(feature.Structure, fSession.GmlTimestamp);
    if (feature.IsDrawn && !GmlUniformMeasurementDate.isEmpty())
        feature.Structure = WithLeaves(feature.Structure, [](const Item& item) {
            return item.Name() == u"dataPomiaru" ? std::optional(item.With(GmlUniformMeasurementDate)) : std::nullopt;
        });
    feature.Id = GmlIdOf(feature.Structure);
    if (!fSession.Claim(feature.Id)) feature.Id = fSession.NextGmlId();
    Report(u"Zmodyfikowany obiekt"_s, TEntityError::kWarning, *feature.Shape, feature.Id);
    if (GmlRemoveDuplicateVertices) RemoveDuplicateVertices(feature.Shape, false, feature.Id);
    return true;
}

bool Difference::CloseDeleted(Feature& old) {
    const GmlFamily* family = FindGmlFamily(old.Prefix);
    if (fInDrawing.contains(old.Identity) || old.Kind == u"GM_Unknown" || IsHistory(old.Structure) || !family ||
        !family->IsIn(fFamilies))
        return false;
    if (!CloseVersion(old.Structure)) {
        ReportOld(u"Obiekt z pliku źródłowego niezgodny z modelem podstawowym"_s, TEntityError::kError, old);
        return false;
    }
    old.Structure =
        WithoutItems(old.Structure, [](const Item& item) { return item.Name() == u"koniecObiekt"; });  // nil
    if (const auto cycle = FindItem(old.Structure, u"cyklZyciaObiektu"))
        old.Structure.insert(cycle->Text.end() - old.Structure.constData(),
                             u';' + Beside(*cycle, u"koniecObiekt", fSession.GmlTimestamp.section(u'T', 0, 0)));
    else
        PutAfter(old.Structure, u"koniecWersjaObiekt", u"koniecObiekt", fSession.GmlTimestamp);
    if (!fSession.Claim(old.Id)) old.Id = fSession.NextGmlId();
    ReportOld(u"Usunięty obiekt"_s, TEntityError::kInformation, old);
    return true;
}

int Difference::WriteClosedObjects(const std::function<void()>& afterEach) {
    std::ranges::sort(fSuperseded);
    int count = 0;
    for (size_t i = 0; i < fOld.size(); ++i) {
        if (std::ranges::binary_search(fSuperseded, i) || CloseDeleted(fOld[i])) count += fWriter.Write(fOld[i], false);
        afterEach();
    }
    return count;
}

}  // namespace morvel::gml
