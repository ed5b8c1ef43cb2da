#include "COMMON/CAD/tools/DuplicateEntities.h"

#include <QHash>
#include <array>

#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/SamePlaces.h"
#include "PLATFORM/system/Progress.h"

namespace cad {
namespace {

bool SameInPlan(const TCadPoint3D& a, const TCadPoint3D& b) { return SameXY(a.X, a.Y, b.X, b.Y); }

// The vertices, and between them the middles of the segments, which tell an arc from its chord. A closed line has the
// middle of its closing segment at both ends, so that it reads the same in both directions.
TCadPoint3DArray VerticesAndMiddles(const ICadModelPolylineEntity& line, bool isClosed, int count) {
    const auto* polyarc = dynamic_cast<const ICadModelPolyarcEntity*>(&line);
    const Edges edges(Vertices(line.Coordinates()).first(count), isClosed);
    const auto middle = [&](int i) {
        return BulgeArcMidPoint(edges.Start(i), edges.End(i), polyarc ? polyarc->GetBulge(i) : 0);
    };
    TCadPoint3DArray points;
    if (isClosed && edges.Count() > 0) points.push_back(middle(edges.Count() - 1));
    for (int i = 0; i < count; ++i) {
        points.push_back(line.Get_Vertex(i));
        if (i < edges.Count()) points.push_back(middle(i));
    }
    return points;
}

// Whether an open line goes once round the closed one and ends where it began.
bool GoesRound(const ICadModelPolylineEntity& open, const ICadModelPolylineEntity& closed) {
    const int count = closed.CoordinatesCount();
    return count > 0 && open.CoordinatesCount() == count + 1 &&
           SameCadPoint3D(open.Get_Vertex(0), open.Get_Vertex(count)) &&
           TPointListTools::Equals(VerticesAndMiddles(open, true, count), VerticesAndMiddles(closed, true, count),
                                   false);
}

bool SameOutline(const ICadModelPolylineEntity& a, const ICadModelPolylineEntity& b) {
    if (a.Get_Closed() != b.Get_Closed()) return a.Get_Closed() ? GoesRound(b, a) : GoesRound(a, b);
    const int count = a.CoordinatesCount();
    return count == b.CoordinatesCount() && TPointListTools::Equals(VerticesAndMiddles(a, a.Get_Closed(), count),
                                                                    VerticesAndMiddles(b, a.Get_Closed(), count), true);
}

template <class Collection>
bool SameItems(const Ref<Collection>& a, const Ref<Collection>& b) {
    const int count = a ? a->Count() : 0;
    if (count != (b ? b->Count() : 0)) return false;
    for (int i = 0; i < count; ++i)
        if (!SameEntityGeometry(*a->Item(i), *b->Item(i))) return false;
    return true;
}

bool SameCircle(const ICadModelEntity& a, const ICadModelEntity& b) {
    const auto &one = dynamic_cast<const ICadModelCircleEntity&>(a),
               &two = dynamic_cast<const ICadModelCircleEntity&>(b);
    return SameInPlan(one.Get_InsertionPoint(), two.Get_InsertionPoint()) &&
           SameCoordinate(one.Get_Radius(), two.Get_Radius());
}

bool SameArc(const ICadModelEntity& a, const ICadModelEntity& b) {
    if (!SameCircle(a, b)) return false;
    const auto &one = dynamic_cast<const ICadModelArcEntity&>(a), &two = dynamic_cast<const ICadModelArcEntity&>(b);
    const double start = NormalizeAngleAroundZero(one.Get_StartAngle() - two.Get_StartAngle());
    const double sweep = one.Get_SweepAngle() - two.Get_SweepAngle();
    return SameXY(start * one.Get_Radius(), sweep * one.Get_Radius(), 0, 0);
}

Ref<ICadModelEntity> OnlyMember(const ICadModelEntity& entity) {
    const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&entity);
    return complex && complex->Get_Members()->Count() == 1 ? complex->Get_Members()->Item(0) : nullptr;
}

// -----------------------------------------------------------------------------------------------------------
// duplicates

// All that duplicates have exactly alike.
struct Traits {
    int Type = 0;
    QString Layer, Content;
    int Color = 0;
    TColor DisplayColor = 0;
    double LinetypeScale = 0;
    std::array<double, 3> Size{};

    bool operator==(const Traits&) const = default;
};

size_t qHash(const Traits& t, size_t seed) {
    return qHashMulti(seed, t.Type, t.Layer, t.Content, t.Color, t.DisplayColor, t.LinetypeScale, t.Size[0], t.Size[1],
                      t.Size[2]);
}

Traits TraitsOf(const ICadModelEntity& entity, const DuplicateRules& rules) {
    Traits traits{.Type = entity.Get_EntityType()};
    if (rules.SameLayer) traits.Layer = entity.Get_LayerName();
    if (rules.SameColor) traits.Color = entity.Get_Color();
    if (traits.Color == kDirectColor) traits.DisplayColor = entity.Get_DisplayColor();
    if (rules.SameScale) traits.LinetypeScale = entity.Get_LinetypeScale();
    if (const auto* text = dynamic_cast<const ICadModelTextEntity*>(&entity)) {
        traits.Content = text->Get_TextString();
        traits.Size = {text->Get_Height(), text->Get_ScaleFactor()};
    } else if (const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity)) {
        traits.Content = symbol->Get_Name();
        if (rules.SameScale) traits.Size = {symbol->Get_XScale(), symbol->Get_YScale(), symbol->Get_ZScale()};
    }
    return traits;
}

// A place that two entities of the same geometry share, whichever way they run. None for those that equal no other.
std::optional<TCadPoint3D> AnchorOf(const ICadModelEntity& entity) {
    if (const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity)) {
        if (line->CoordinatesCount() == 0) return TCadPoint3D{};
        const auto [min, max] = line->Coordinates().GetBoundingBox();
        return MidPoint(min, max);
    }
    if (const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&entity))
        return complex->Get_Members()->IsEmpty() ? TCadPoint3D{} : AnchorOf(*complex->Get_Members()->Item(0));
    if (entity.Get_EntityType() == kEllipse) return {};
    const auto* placed = dynamic_cast<const ICadModelInsertionPointEntity*>(&entity);
    return placed ? std::optional(placed->Get_InsertionPoint()) : std::nullopt;
}

}  // namespace

bool SameEntityGeometry(const ICadModelEntity& a, const ICadModelEntity& b) {
    if (IsPolylineEntity(a) && IsPolylineEntity(b)) {
        const auto &one = dynamic_cast<const ICadModelPolylineEntity&>(a),
                   &two = dynamic_cast<const ICadModelPolylineEntity&>(b);
        return SameOutline(one, two) && SameItems(one.Interiors(), two.Interiors());
    }
    if (a.Get_EntityType() != b.Get_EntityType()) {
        if (const auto member = OnlyMember(a)) return SameEntityGeometry(*member, b);
        if (const auto member = OnlyMember(b)) return SameEntityGeometry(a, *member);
        return false;
    }
    switch (a.Get_EntityType()) {
        case kCircle:
            return SameCircle(a, b);
        case kArc:
            return SameArc(a, b);
        case kSymbol:
        case kPoint:
        case kText:
            return SameInPlan(dynamic_cast<const ICadModelInsertionPointEntity&>(a).Get_InsertionPoint(),
                              dynamic_cast<const ICadModelInsertionPointEntity&>(b).Get_InsertionPoint());
        case kComplex:
            return SameItems(dynamic_cast<const ICadModelComplexEntity&>(a).Get_Members(),
                             dynamic_cast<const ICadModelComplexEntity&>(b).Get_Members());
        default:
            return false;
    }
}

bool SameLineweight(const ICadModelEntity& a, const ICadModelEntity& b) {
    constexpr int kOfLayer = -1;
    const int one = a.Get_Lineweight(), two = b.Get_Lineweight();
    return one == two || one == kOfLayer || two == kOfLayer;
}

bool SameLinetype(const ICadModelEntity& a, const ICadModelEntity& b) {
    static const QStringList kOfLayer = {"-1", "ByLayer", "ByLevel"};  // as the hosts call it
    const QString one = a.Get_Linetype(), two = b.Get_Linetype();
    return one == two || kOfLayer.contains(one, Qt::CaseInsensitive) || kOfLayer.contains(two, Qt::CaseInsensitive);
}

Ref<ICadModelEntities> FindDuplicateEntities(const ICadModelEntitiesCollection& entities, const DuplicateRules& rules,
                                             const Repeats& repeats) {
    QHash<Traits, int> groups;
    std::vector<Ref<ICadModelEntity>> candidates;
    std::vector<SamePlaces::Place> places;
    platform::Progress progress(u"Wyszukiwanie duplikatów"_qs, 2 * qint64(entities.Count()));
    for (const Ref<ICadModelEntity>& entity : entities) {
        progress.Step();
        if (const auto anchor = AnchorOf(*entity)) {
            int& group = groups[TraitsOf(*entity, rules)];
            if (group == 0) group = int(groups.size());
            candidates.push_back(entity);
            places.push_back({*anchor, group});
        }
    }

    const auto isRepeated = [&](const ICadModelEntity& a, const ICadModelEntity& b) {
        return (!rules.SameLineweight || SameLineweight(a, b)) && (!rules.SameLinetype || SameLinetype(a, b)) &&
               SameEntityGeometry(a, b) && (!repeats || repeats(a, b));
    };
    std::vector<std::pair<int, int>> repeated;     // the earlier one and its duplicate
    std::vector<bool> stays(places.size(), true);  // when all duplicates are deleted
    const SamePlaces table(places);
    for (int k = 0; k < int(places.size()); ++k) {
        progress.Step();
        const int earlier = table.First(places[k], [&](int i) {
            return i >= k ||
                   (stays[i] && places[i].Group == places[k].Group && isRepeated(*candidates[i], *candidates[k]));
        });
        if (earlier >= k) continue;
        repeated.emplace_back(earlier, k);
        stays[k] = false;
    }
    std::ranges::sort(repeated);
    const auto duplicates = std::make_shared<CmEntities>(int(repeated.size()));
    for (const auto& [earlier, k] : repeated) duplicates->InternalAdd(candidates[k]);
    return duplicates;
}

}  // namespace cad
