#include "COMMON/CAD/objects/Relations.h"

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/objects/Schema.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/EntityQueries.h"

namespace cad {
namespace {

using namespace objects;

constexpr double kPi = std::numbers::pi;

const QString& HeightKey() { return misc::SharedAttributeSettings().GesutHeightAttribute; }

QStringList HandlesUnder(const QString& key, const QString& attributes) {
    return misc::GetXDataValueAnyPrefix(attributes, key).split(u'|', Qt::SkipEmptyParts);
}

void AddOnce(EntityList& list, const Ref<ICadModelEntity>& entity) {
    if (std::ranges::find(list, entity) == list.end()) list.push_back(entity);
}

Ref<const ICadModelEntitiesCollection> PartsOf(const ICadModelEntity& entity) {
    if (const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity)) return line->Interiors();
    const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&entity);
    return complex ? complex->Get_Members() : nullptr;
}

class Split {
public:
    Split(const ICadModelEntitiesCollection& entities, const Ref<ICadModelEntity>& first,
          const Ref<ICadModelEntity>& second)
        : fEntities(entities), fFirst(first), fSecond(second), fKeeper(IsSecondLarger() ? second : first) {}

    // It notes its own handle, or it would pass for a copy of the larger one.
    void TakeIdentityFromSmaller() {
        const Ref<ICadModelEntity>& smaller = fKeeper == fFirst ? fSecond : fFirst;
        const QString before = smaller->Get_XDataString();
        QString attributes = misc::HasGeomReference(fFirst->Get_XDataString()) ? WithoutIdentity(before) : before;
        if (misc::FindXDataValue(attributes, kOwnHandleKey))
            misc::SetXDataValue(attributes, kOwnHandleKey.toString(), smaller->Get_Handle());
        if (attributes == before) return;
        smaller->Set_XDataString(attributes);
        AddOnce(Changed, smaller);
    }

    void ShareHeightSymbols() {
        const auto item = misc::TryGetXDataValuePrefixed(fFirst->Get_XDataString(), HeightKey());
        if (!item || item->Value.isEmpty()) return;
        QStringList ofFirst, ofSecond;
        for (const QString& handle : item->Value.split(u'|', Qt::SkipEmptyParts))
            (IsSymbolOnOutline(fSecond, FindEntityByHandle(fEntities, handle, false)) ? ofSecond : ofFirst) << handle;
        SetList(fFirst, item->Key, ofFirst);
        SetList(fSecond, item->Key, ofSecond);
    }

    // The placeholder shows who refers to the object, even where its handle stays.
    void RedirectReferences(const QString& handleBefore) {
        const QString placeholder = u"~!0^1!~"_qs;
        for (const auto& entity : RemapModelHandleReferencesByLists(fEntities, {handleBefore}, {placeholder}, false)) {
            const QString handle = PartFor(*entity).Get_Handle();
            entity->Set_XDataString(entity->Get_XDataString().replace(placeholder, handle));
            if (handle != handleBefore) AddOnce(Changed, entity);
        }
    }

    EntityList Changed;

private:
    bool IsSecondLarger() const {
        const auto a = As<ICadModelPolylineEntity>(fFirst), b = As<ICadModelPolylineEntity>(fSecond);
        if (!a || !b || a->Get_EntityType() != kPolyline) return false;
        return a->Get_Closed() ? std::abs(b->Area()) > std::abs(a->Area()) : b->Length() > a->Length();
    }

    void SetList(const Ref<ICadModelEntity>& part, const QString& key, const QStringList& handles) {
        QString attributes = part->Get_XDataString();
        misc::SetXDataValue(attributes, key, handles.join(u'|'));
        part->Set_XDataString(attributes);
        AddOnce(Changed, part);
    }

    const ICadModelEntity& PartFor(const ICadModelEntity& referrer) const {
        const auto* text = dynamic_cast<const ICadModelTextEntity*>(&referrer);
        const auto line = As<ICadModelPolylineEntity>(fFirst);
        if (!text || !line) return *fKeeper;
        const TCadPoint3D place = text->GetDestinationPoint();
        if (line->Get_Closed()) return IsPointInsideEntity(*fSecond, place.X, place.Y) ? *fSecond : *fFirst;
        const auto distance = [&](const ICadModelEntity& part) {
            const auto nearest = part.GetClosestPoint(place);
            return nearest ? nearest->DistanceHorizontal(place) : HUGE_VAL;
        };
        return distance(*fFirst) <= distance(*fSecond) ? *fFirst : *fSecond;
    }

    const ICadModelEntitiesCollection& fEntities;
    const Ref<ICadModelEntity> fFirst, fSecond, fKeeper;
};

// ----------------------------------------------------------------------------------------------------------
// escarpments

// Where the first line begins and ends.
std::optional<std::pair<TCadPoint3D, TCadPoint3D>> MarkersOf(const QString& attributes) {
    auto start = misc::FindXDataValue(attributes, u"poczatekDoluSkarpy"),
         end = misc::FindXDataValue(attributes, u"koniecDoluSkarpy");
    if (Schema() != k2013 || !start || !end) {
        start = misc::FindXDataValue(attributes, u"koniecGorySkarpy");
        end = misc::FindXDataValue(attributes, u"poczatekGorySkarpy");
    }
    const auto a = misc::ParseCoordinateText(start.value_or(QString())),
               b = misc::ParseCoordinateText(end.value_or(QString()));
    if (!a || !b) return std::nullopt;
    return std::pair{TCadPoint3D{a->X, a->Y}, TCadPoint3D{b->X, b->Y}};
}

const ICadModelPolylineEntity* OutlineOf(const ICadModelEntity& entity) {
    const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&entity);
    const bool hasMembers = complex && !complex->Get_Members()->IsEmpty();
    return dynamic_cast<const ICadModelPolylineEntity*>(hasMembers ? complex->Get_Members()->Item(0).get() : &entity);
}

// Whether the piece from `corner` to `next` is a short side of the escarpment rather than a piece of its top.
// `sense` is negative when the four points turn the other way round.
bool IsShortSide(const TCadPoint3D& before, const TCadPoint3D& corner, const TCadPoint3D& next,
                 const TCadPoint3D& after, double sense) {
    const auto angle = [&](const TCadPoint3D& at, const TCadPoint3D& from, const TCadPoint3D& to) {
        return sense < 0 ? 2 * kPi - SweepAngleCCW(at, from, to) : SweepAngleCCW(at, from, to);
    };
    return next.DistanceHorizontal(corner) < before.DistanceHorizontal(corner) / 2 &&
           angle(next, corner, after) < kPi / 2 + 0.1 && angle(corner, before, next) > kPi / 2 - 0.4;
}

void TrimShortSides(const TCadPoint3DArray& first, TCadPoint3DArray& second, double area) {
    const double sense = area < 0 ? -1 : 1;
    if (second.size() > 2 && IsShortSide(first.end()[-2], second[0], second[1], second[2], sense))
        second.erase(second.begin());
    if (second.size() > 2 && IsShortSide(first[1], second.back(), second.end()[-2], second.end()[-3], -sense))
        second.pop_back();
}

}  // namespace

bool IsSymbolOnOutline(const Ref<ICadModelEntity>& first, const Ref<ICadModelEntity>& second) {
    constexpr double kReach = 0.3;
    if (!first || !second) return false;
    const bool isFirstLine = IsPolylineEntity(*first);
    const auto outline = As<ICadModelPolylineEntity>(isFirstLine ? first : second);
    const auto symbol = As<ICadModelSymbolEntity>(isFirstLine ? second : first);
    if (!outline || !symbol) return false;
    const TCadPoint3D p = symbol->Get_InsertionPoint();
    return IsPointNearPolyline(*outline, p.X, p.Y, kReach) ||
           (IsClosedShape(*outline) && IsPointInsideEntity(*outline, p.X, p.Y));
}

RelationIndex::RelationIndex(const ICadModelEntitiesCollection& entities) : fEntities(entities) {
    for (const Ref<ICadModelEntity>& entity : entities) {
        const QString attributes = entity->Get_XDataString();
        if (attributes.startsWith(u"LINK=")) fLinked[misc::GetXDataValue(attributes, u"LINK")].push_back(entity);
        if (!attributes.contains(HeightKey())) continue;
        for (const QString& handle : HandlesUnder(HeightKey(), attributes))
            if (!fOwners.contains(handle)) fOwners.insert(handle, entity);
    }
}

int RelationIndex::CollectRelatedEntities(const Ref<ICadModelEntity>& entity, EntityList& related) const {
    const std::size_t before = related.size();
    for (const QStringView key : kOwnedReferenceKeys)
        for (const QString& handle : HandlesUnder(key.toString(), entity->Get_XDataString()))
            if (const auto found = FindEntityByHandle(fEntities, handle, true)) AddOnce(related, found);
    for (const Ref<ICadModelEntity>& linked : fLinked.value(entity->Get_Handle()))
        if (linked != entity) AddOnce(related, linked);
    const int count = int(related.size() - before);
    if (const auto parts = PartsOf(*entity))
        for (const Ref<ICadModelEntity>& part : *parts) related.push_back(part);
    return count;
}

Ref<ICadModelEntity> RelationIndex::FindOwnerEntity(const ICadModelEntity& entity) const {
    const QString named = Schema() == k2013 ? misc::GetXDataValue(entity.Get_XDataString(), u"ges:obiekt2") : QString();
    const auto owner = FindEntityByHandle(fEntities, named, false);
    return owner ? owner : fOwners.value(entity.Get_Handle());
}

int CollectRelatedEntities(const ICadModelEntitiesCollection& entities, const Ref<ICadModelEntity>& entity,
                           EntityList& related) {
    return RelationIndex(entities).CollectRelatedEntities(entity, related);
}

Ref<ICadModelEntity> FindOwnerEntity(const ICadModelEntity& entity, const ICadModelEntitiesCollection& entities) {
    return RelationIndex(entities).FindOwnerEntity(entity);
}

bool LeaveOutFormerPoints(const ICadModelEntitiesCollection& entities, ICadModelEntity& parcel,
                          const EntityList& formerOutlines) {
    QString attributes = parcel.Get_XDataString();
    const auto item = misc::TryGetXDataValuePrefixed(attributes, u"punktGranicyDzialki"_qs);
    if (!item) return false;
    QStringList points = item->Value.split(u'|');
    const auto isFormer = [&](const QString& handle) {
        const auto point = FindEntityByHandle(entities, handle, false);
        const auto p = point ? GetEntityReferencePoint(*point) : std::nullopt;
        const auto liesOn = [&](const ICadModelEntity& outline) {
            const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&outline);
            return line && IsPointNearPolyline(*line, p->X, p->Y, 0.01);
        };
        return p && !liesOn(parcel) && std::ranges::any_of(formerOutlines, [&](const auto& e) { return liesOn(*e); });
    };
    if (points.removeIf(isFormer) == 0) return false;
    misc::SetXDataValue(attributes, item->Key, points.join(u'|'));
    parcel.Set_XDataString(attributes);
    return true;
}

EntityList UpdateLinksAfterSplit(const ICadModelEntitiesCollection& entities, const QString& handleBefore,
                                 const Ref<ICadModelEntity>& first, const Ref<ICadModelEntity>& second) {
    Split split(entities, first, second);
    split.TakeIdentityFromSmaller();
    split.ShareHeightSymbols();
    split.RedirectReferences(handleBefore);
    return std::move(split.Changed);
}

EscarpmentResult SplitEscarpmentOutline(const ICadModelEntity& entity, TCadPoint3DArray& first,
                                        TCadPoint3DArray& second) {
    first.clear();
    second.clear();
    auto markers = MarkersOf(entity.Get_XDataString());
    if (!markers) return kNoMarkers;
    const ICadModelPolylineEntity* outline = OutlineOf(entity);
    if (!outline) return kNoOutline;

    const auto isAt = [](const TCadPoint3D& marker) {
        return [marker](const TCadPoint3D& vertex) { return vertex.DistanceHorizontal(marker) <= 0.01; };
    };
    TCadPoint3DArray ring(outline->Coordinates().begin(), outline->Coordinates().end());
    const auto isOnRing = [&](const TCadPoint3D& marker) { return std::ranges::any_of(ring, isAt(marker)); };
    // An import writes north first, however the user types.
    if (!isOnRing(markers->first) || !isOnRing(markers->second)) {
        markers->first.SwapXY();
        markers->second.SwapXY();
    }
    const auto start = std::ranges::find_if(ring, isAt(markers->first));
    if (start == ring.end()) return kMarkersNotOnOutline;
    std::ranges::rotate(ring, start);
    ring.push_back(TCadPoint3D(ring.front()));
    const auto end = std::ranges::find_if(ring, isAt(markers->second));
    if (end == ring.end()) return kMarkersNotOnOutline;

    first.assign(ring.begin(), end + 1);
    second.assign(end, ring.end());
    if (first.size() < 2 || second.size() < 2) return kEscarpmentTooShort;
    TrimShortSides(first, second, outline->Area());
    return kEscarpmentSplit;
}

}  // namespace cad
