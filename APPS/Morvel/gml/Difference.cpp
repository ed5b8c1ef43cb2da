#include "APPS/Morvel/gml/Difference.h"

#include <cmath>

#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GeometryWriter.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Recognition.h"
#include "COMMON/CAD/tools/DuplicateEntities.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/EntityQueries.h"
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

void LeaveOut(Feature& feature, const QString& text) {
    Report(text, TEntityError::kWarning, *feature.Shape, feature.Id);
    feature.Unchanged = feature.Shape;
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

bool IsInCentimetres(const EntityRef& entity) {
    const auto isWhole = [](double value) { return cad::SameCoordinate(value * 100, std::round(value * 100)); };
    return std::ranges::all_of(PartsOf(entity), [&](const EntityRef& part) {
        const bool isRound = As<cad::ICadModelCircleEntity>(part) != nullptr;  // its centre was computed
        return isRound ||
               std::ranges::all_of(PointsOf(part), [&](const TCadPoint3D& p) { return isWhole(p.X) && isWhole(p.Y); });
    });
}

bool AreWithinHalfACentimetre(const QString& one, const QString& two) {
    return one == two || (misc::IsFloatText(one) && misc::IsFloatText(two) &&
                          std::abs(misc::StrToFloatInv(one) - misc::StrToFloatInv(two)) < 0.0051);
}

// Word by word. Coordinates may be rounded there.
QStringList GeometryInFile(const Feature& feature) {
    Session session;
    session.GmlIdPrefix.clear();
    const cad::TCadPoint3DArray arcPoints = ReadXyzText(ValueOf(feature.Shape->Get_XDataString(), kArcPointsKey));
    GeometryWriter(session, 0, arcPoints).WriteObject(feature.Shape, feature.Kind);
    return session.Xml.replace(u'<', u' ').replace(u'>', u' ').split(u' ');
}

}  // namespace

Difference::Difference(Session& session, const Entities& source, const Entities& drawing,
                       const std::vector<EntityRef>& leftOver, const QString& families)
    : fSession(session), fFamilies(families), fWriter(session, source), fLeftOver(leftOver) {
    for (const EntityRef& entity : drawing) fInDrawing.insert(IdentityOf(entity->Get_XDataString()));
    platform::Progress progress(u"Analiza pliku źródłowego..."_s, source.Count());
    for (const EntityRef& entity : source) {
        progress.Step();
        const QString attributes = entity->Get_XDataString(), identity = IdentityOf(attributes);
        if (!IsKeptAsRead(*entity) || identity.isEmpty() || fByIdentity.contains(identity)) continue;
        fKeepsCentimetres = fKeepsCentimetres && IsInCentimetres(entity);
        fByIdentity[identity] = fOld.size();
        fOld.push_back(fWriter.AsRead(entity));
    }
}

void Difference::Compare(const std::vector<Feature*>& features, FeatureWriter& writer) {
    std::vector<std::pair<Feature*, size_t>> changed;
    platform::Progress progress(u"Analiza pliku źródłowego..."_s, std::ssize(features));
    for (Feature* feature : features) {
        progress.Step();
        const auto found = fByIdentity.constFind(feature->Identity);
        if (found == fByIdentity.cend() && IsHistory(feature->Structure)) {  // the register has closed it too
            LeaveOut(*feature, u"Pominięto zamkniętą wersję obiektu, której nie ma w źródłowym pliku GML"_s);
            continue;
        }
        if (feature->Identity.isEmpty()) continue;
        fInDrawing.insert(feature->Identity);  // a detected surface is no entity of the drawing
        if (found == fByIdentity.cend())
            Report(u"Nie znaleziono obiektu w żródłowym pliku GML"_s, TEntityError::kError, *feature->Shape,
                   feature->Id);
        else if (!IsUnchanged(*feature, fOld[*found], writer))
            changed.emplace_back(feature, *found);
        else if (!GmlExportUnchanged)
            feature->Unchanged = fOld[*found].Shape;
    }
    for (const auto& [feature, old] : changed) {
        if (!MakeNewVersion(*feature, fOld[old])) continue;
        fSuperseded.push_back(old);
        writer.Register(*feature);
    }
}

bool Difference::IsUnchanged(const Feature& feature, const Feature& old, FeatureWriter& writer) {
    Feature asInDrawing = feature;
    if (!feature.Unordered.isEmpty()) asInDrawing.Structure = feature.Unordered;
    const QString now = Comparable(writer.Resolved(asInDrawing), old.Prefix),
                  before = Comparable(fWriter.Resolved(old), old.Prefix);
    fSession.Problems.clear();  // they are told when the object is written
    if (!AttributeStringsEqual(now, before)) return false;
    if (old.Kind == u"GM_Unknown" || cad::SameEntityGeometry(*feature.Shape, *old.Shape)) return true;
    const bool isSlope = IsSlope(old.Shape->Get_XDataString());
    const Feature one = AsImported(feature, isSlope), two = AsImported(old, isSlope);
    if (cad::SameEntityGeometry(*one.Shape, *two.Shape)) return true;
    const QStringList inFile = GeometryInFile(one), inSource = GeometryInFile(two);
    return inFile == inSource || (fKeepsCentimetres && std::ranges::equal(inFile, inSource, AreWithinHalfACentimetre));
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
    const bool wasClosed = IsHistory(old.Structure);
    if (IsHistory(feature.Structure) && wasClosed) {  // the register gives it its own dates
        LeaveOut(feature, u"Pominięto zmianę w zamkniętej wersji obiektu"_s);
        return false;
    }
    if (IsHistory(feature.Structure)) {  // the user has closed it, and says when
        Report(u"Zmodyfikowany obiekt"_s, TEntityError::kWarning, *feature.Shape, feature.Id);
        if (HasEnded(feature.Structure) != HasVersionEnded(feature.Structure))
            Report(u"Podano datę końca tylko obiektu albo tylko jego wersji. Usunięty obiekt ma obie"_s,
                   TEntityError::kError, *feature.Shape, feature.Id);
        return false;
    }
    if (wasClosed)
        Report(u"Obiekt jest zamknięty w źródłowym pliku GML"_s, TEntityError::kError, *feature.Shape, feature.Id);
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
    if (AreaAttributesOf(feature.Shape) != AreaAttributesOf(old.Shape)) ReportFormerAreas(feature);
    if (GmlRemoveDuplicateVertices) RemoveDuplicateVertices(feature.Shape, false, feature.Id);
    return true;
}

bool Difference::CloseDeleted(Feature& old) {
    const GmlFamily* family = FindGmlFamily(old.Prefix);
    if (fInDrawing.contains(old.Identity) || old.Kind == u"GM_Unknown" || IsHistory(old.Structure) || !family ||
        !family->IsIn(fFamilies) || IsLeftInDrawing(old))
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

bool Difference::IsLeftInDrawing(const Feature& old) const {
    // By the handle is known what gave it its identifier, as the marker of a surface.
    const QString handle =
        Session::HandleIn(misc::GetXDataValueAnyPrefix(old.Shape->Get_XDataString(), u"lokalnyId"_s));
    for (const EntityRef& part : PartsOf(old.Shape))
        for (const EntityRef& left : fLeftOver.Near(*part, kSamePlace)) {
            if (!HaveSamePlace(*left, *part) && left->Get_Handle() != handle) continue;
            const QString text =
                u"Nie zamknięto obiektu, bo w rysunku został element bez jego atrybutów. "
                "Usuń go, jeśli obiektu już nie ma"_s;
            Report(text, TEntityError::kError, *left, old.Id);
            return true;
        }
    return false;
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
