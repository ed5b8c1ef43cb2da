#include "APPS/Morvel/gml/Recognition.h"

#include "APPS/Morvel/gml/GmlSettings.h"
#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

constexpr double kNearby = 5;  // a symbol that was put right has no place in common with the former one

// The same for all versions, but for closed ones: the register may have taken in a difference file of this drawing
// since.
QString NameOf(const QString& attributes) {
    const bool isLive = FindItem(attributes, u"idIIP") && !IsHistory(attributes);
    const QString urn = isLive ? UrnOf(attributes) : QString();
    return urn.isEmpty() ? IdentityOf(attributes) : urn;
}

struct OldObject {
    EntityRef Shape;
    QString Attributes, Name;
    QString Element = u"%1:%2"_s.arg(ValueOf(Attributes, kPrefixKey), ValueOf(Attributes, kClassKey));
    // From which an export made the identifier.
    QString Handle = Session::HandleIn(misc::GetXDataValueAnyPrefix(Attributes, u"lokalnyId"_s));
};

struct DrawnObject {
    EntityRef Shape;
    Feature* Exported;  // null: it stands, but on a layer that is not exported
    QString Name = NameOf(Shape->Get_XDataString());
    bool IsCopy = cad::IsCopy(*Shape), IsClosed = IsHistory(Shape->Get_XDataString());
    bool GoesOn = false;
};

std::vector<OldObject> ObjectsOf(const Entities& source) {
    std::vector<OldObject> objects;
    for (const EntityRef& entity : source)
        if (const QString attributes = entity->Get_XDataString(), name = NameOf(attributes);
            !name.isEmpty() && !IsHistory(attributes))
            objects.push_back({entity, attributes, name});
    return objects;
}

std::vector<DrawnObject> ObjectsOf(const std::vector<Feature*>& features, const Entities& drawing) {
    std::vector<DrawnObject> objects;
    QSet<const Entity*> exported;
    for (Feature* feature : features) {
        objects.push_back({feature->Shape, feature});
        exported << feature->Shape.get();
    }
    for (const EntityRef& entity : drawing)
        if (const QString attributes = entity->Get_XDataString();
            !exported.contains(entity.get()) && (attributes.contains(u"KOD=") || attributes.contains(u"idIIP=")))
            objects.push_back({entity, nullptr});
    return objects;
}

cad::Box ExtentOf(const Entity& entity) {
    const cad::Box3D box = entity.GetBoundingBox().value_or(cad::Box3D());
    return cad::Box::Around(box.Min, box.Max);
}

double Between(const Entity& a, const Entity& b) {
    const TCadPoint3D nowhere;
    return cad::GetEntityReferencePoint(a).value_or(nowhere).DistanceHorizontal(
        cad::GetEntityReferencePoint(b).value_or(nowhere));
}

// Each counts for more than all before it.
enum Common { kNeighbourhood = 1, kNameOfOriginal = 2, kHandle = 4, kName = 8, kPlace = 16 };

int InCommon(const DrawnObject& drawn, const OldObject& old) {
    // By the register, so that it has nothing to do with the live one in its place, or by the user just now.
    if (drawn.IsClosed) return drawn.Name == IdentityOf(old.Attributes) ? kPlace + kName : 0;
    const bool hasName = drawn.Name == old.Name, hasHandle = drawn.Shape->Get_Handle() == old.Handle;
    const misc::TGM_rule* rule = drawn.Exported ? drawn.Exported->Rule : nullptr;
    const bool isOfClass = drawn.Exported ? rule && rule->XML_ElementName == old.Element : hasHandle;
    if (!hasName && !isOfClass) return 0;
    if (hasName && drawn.IsCopy) return kNameOfOriginal;  // also in its place, from which that may have been moved
    // Pasted with the map, so that its handle tells nothing.
    const bool wasPasted = !drawn.Name.isEmpty() && !drawn.IsCopy;
    return hasName * kName + hasHandle * kHandle + HaveSamePlace(*drawn.Shape, *old.Shape) * kPlace +
           (wasPasted && Between(*drawn.Shape, *old.Shape) < kNearby) * kNeighbourhood;
}

struct Match {
    int Common;
    double Distance;
    size_t Old, Drawn;
};

// Best first. Only what an export of a drawing made can go on under another name, or none, and only nearby.
std::vector<Match> MatchesOf(const std::vector<OldObject>& source, const std::vector<DrawnObject>& drawing) {
    QHash<QString, std::vector<size_t>> byName;
    std::vector<cad::Box> extents;
    for (const DrawnObject& drawn : drawing) {
        byName[drawn.Name].push_back(extents.size());
        extents.push_back(ExtentOf(*drawn.Shape));
    }
    const cad::BoxTree tree(std::move(extents));
    std::vector<Match> matches;
    for (size_t i = 0; i < source.size(); ++i) {
        const OldObject& old = source[i];
        const auto add = [&](size_t k) {
            if (const int common = InCommon(drawing[k], old))
                matches.push_back({common, Between(*drawing[k].Shape, *old.Shape), i, k});
        };
        std::ranges::for_each(byName.value(old.Name), add);
        if (old.Handle.isEmpty()) continue;
        tree.AnyNearer(ExtentOf(*old.Shape), kNearby, [&](int k) {
            if (drawing[k].Name != old.Name) add(k);
            return false;
        });
    }
    std::ranges::sort(matches, {}, [](const Match& m) { return std::tuple(-m.Common, m.Distance, m.Old, m.Drawn); });
    return matches;
}

bool TellsIdentity(const Item& item) {
    static constexpr QStringView kNames[] = {u"idIIP", u"startObiekt", u"startWersjaObiekt", u"cyklZyciaObiektu"};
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

void GoOn(const DrawnObject& drawn, const OldObject& old, const Entities& drawing) {
    if (IdentityOf(drawn.Shape->Get_XDataString()) == IdentityOf(old.Attributes)) return;
    const bool isRenamed = drawn.Name != old.Name;
    if (isRenamed && !drawn.Name.isEmpty()) DropWhatIsOfOriginal(drawn.Shape, true, drawing);
    const auto isOwnDate = [&](const Item& item) { return !isRenamed && item.Name() == u"dataPomiaru"; };
    TakeIdentity(*drawn.Shape, WithoutItems(old.Attributes, isOwnDate));
    if (drawn.Exported) drawn.Exported->IsDrawn = isRenamed;
}

// A register may name its objects anew in every file.
void TakeNames(const std::vector<DrawnObject>& drawing, const Entities& source) {
    const auto isName = [](const Item& item) { return item.Key == kIdKey; };
    QHash<QString, QString> names;
    for (const EntityRef& entity : source) {
        const QString attributes = entity->Get_XDataString();
        names[IdentityOf(attributes)] = FindItem(attributes, kIdKey).value_or(Item()).Text.toString();
    }
    for (const DrawnObject& object : drawing) {
        QString attributes = object.Shape->Get_XDataString();
        const auto name = names.constFind(IdentityOf(attributes));
        if (name == names.cend()) continue;
        attributes = WithoutItems(attributes, isName);
        Append(attributes, *name);
        object.Shape->Set_XDataString(attributes);
    }
}

}  // namespace

// Many lines begin at the same node, but don't reach as far.
bool HaveSamePlace(const Entity& a, const Entity& b) {
    const auto isSame = [](double one, double two) { return std::abs(one - two) < kSamePlace; };
    const cad::Box one = ExtentOf(a), two = ExtentOf(b);
    const bool areSymbols = a.Get_EntityType() == cad::kSymbol && b.Get_EntityType() == cad::kSymbol;
    return Between(a, b) < kSamePlace && (areSymbols || (isSame(one.MinX, two.MinX) && isSame(one.MinY, two.MinY) &&
                                                         isSame(one.MaxX, two.MaxX) && isSame(one.MaxY, two.MaxY)));
}

void RecogniseObjects(const std::vector<Feature*>& features, const Entities& source, const Entities& drawing) {
    const std::vector<OldObject> old = ObjectsOf(source);
    std::vector<DrawnObject> drawn = ObjectsOf(features, drawing);
    std::vector<bool> isFound(old.size());
    QSet<QString> names;  // already found: another object with the same one is a copy
    for (const Match& match : MatchesOf(old, drawn)) {
        DrawnObject& object = drawn[match.Drawn];
        if (object.GoesOn || isFound[match.Old]) continue;
        object.GoesOn = isFound[match.Old] = true;
        names << old[match.Old].Name;
        if (!object.IsCopy) names << object.Name;
        GoOn(object, old[match.Old], drawing);
    }
    TakeNames(drawn, source);
    for (const DrawnObject& object : drawn)  // closed ones stay what they are
        if (object.Exported && !object.GoesOn && !object.Name.isEmpty() && !object.IsClosed)
            object.Exported->HasIdentityOfOther = object.IsCopy || names.contains(object.Name);
}

}  // namespace morvel::gml
