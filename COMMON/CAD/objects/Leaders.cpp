/*
 * Finds the line that serves a text as its leader, by the links in their attributes and by their
 * position, and turns it so that the leg along the text comes first. Candidates gathers the short
 * lines once and gives each away at most once, trying the strongest evidence first.
 * ResolveTextLinks finishes each kind of evidence for all texts before it starts the next, so that
 * a weak match cannot take a line that another text has better claim to. Lines leave the
 * collection only after the search, because the search still reads it.
 */
#include "COMMON/CAD/objects/Leaders.h"

#include <QSet>

#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

using Line = Ref<ICadModelPolylineEntity>;

constexpr double kReach = 10, kFarthestLeg = 0.9;  // in heights of the text
// A difference of offsets as a plain length, not scaled by the height of the text.
constexpr double kParallel = 1e-4;

// The text's layer must begin with the line's, or with its first eight characters if it has that
// many: "ABCD_TXT_1" fits "ABCD_TXT_2". A line on a layer with "ODNO" in its name fits any text.
bool AreLayersMatched(const QString& ofText, const QString& ofLine) {
    constexpr qsizetype kStem = 8;
    return ofText.startsWith(ofLine) || ofLine.contains(u"ODNO", Qt::CaseInsensitive) ||
           (ofLine.size() >= kStem && ofText.startsWith(ofLine.left(kStem)));
}

bool IsParallel(const StationAndOffset& a, const StationAndOffset& b) {
    return std::abs(a.Offset - b.Offset) <= kParallel;
}

// Whether not the first but the second segment runs along the text, which stands between `a` and `b`.
bool IsShelfSecond(const ICadModelPolylineEntity& line, const TCadPoint3D& a, const TCadPoint3D& b) {
    const auto place = [&](int i) { return StationOffset(line.Get_Vertex(i), a, b); };
    return line.CoordinatesCount() > 2 && !IsParallel(place(0), place(1)) && IsParallel(place(1), place(2));
}

// The lines of two or three vertices in a collection. Each is given away once.
class Candidates {
public:
    // Collect fills fLines and fLinked while fKnees is being initialized, so these must stay
    // declared before fKnees.
    explicit Candidates(const ICadModelEntitiesCollection& entities) : fEntities(entities), fKnees(Collect()) {}

    // The first round accepts the line that the text names, or a line linked to the text that also
    // runs along it; the second goes by position, the third by the link alone.
    enum By { kLinkAndPlace, kPlace, kLink };  // a link that was pasted may name another text here
    static constexpr std::array kOrder{kLinkAndPlace, kPlace, kLink};
    // Marks the line as taken at once, so a caller who asks must also use it. An empty text gets
    // none.
    Line TakeFor(const ICadModelTextEntity& text, By by) {
        if (text.Get_TextString().isEmpty()) return nullptr;
        const Line leader = Find(text, by);
        if (leader) fTaken.insert(leader.get());
        return leader;
    }

    bool IsTaken(const ICadModelEntity& entity) const { return fTaken.contains(&entity); }

private:
    static constexpr int kNone = std::numeric_limits<int>::max();

    std::vector<Box> Collect() {
        std::vector<Box> knees;
        for (const Ref<ICadModelEntity>& entity : fEntities) {
            const Line line = entity->Get_EntityType() == kPolyline ? As<ICadModelPolylineEntity>(entity) : nullptr;
            // A line with attributes of its own, other than a leading link, is an object and no
            // leader.
            if (!line || line->CoordinatesCount() < 2 || line->CoordinatesCount() > 3) continue;
            if (const QString attributes = line->Get_XDataString(); attributes.startsWith(u"LINK="))
                fLinked[misc::GetXDataValue(attributes, u"LINK")].push_back(int(fLines.size()));
            else if (!attributes.isEmpty())
                continue;
            // Both lists grow together, so that box i in the tree belongs to line i; the link
            // above noted this index before the line was added.
            fLines.push_back(line);
            knees.push_back(Box::Around(line->Get_Vertex(1), line->Get_Vertex(1)));
        }
        return knees;
    }

    Line Find(const ICadModelTextEntity& text, By by) const {
        // A line named by the text is accepted without measuring, whatever its attributes, and its
        // ends are swapped instead of being tested for the shelf.
        if (const Line named = by == kLinkAndPlace ? FindNamed(text) : nullptr) {
            named->Coordinates().Exchange(0, named->CoordinatesCount() - 1);
            return named;
        }
        const TextBox box = text.GetTextBox();
        // The centre line of the text, from the middle of its left side to the middle of its right
        // side; stations and offsets are measured from it.
        const TCadPoint3D a = MidPoint(box.BottomLeft, box.TopLeft), b = MidPoint(box.BottomRight, box.TopRight);
        const int first = by == kPlace ? FirstAlong(text, a, b) : FirstLinked(text, [&](const auto& line) {
            return by == kLink || IsLeaderAlongTextBase(text, line, a, b) != LeaderLeg::None;
        });
        if (first == kNone) return nullptr;
        if (IsShelfSecond(*fLines[first], a, b)) fLines[first]->Coordinates().Reverse();
        return fLines[first];
    }

    Line FindNamed(const ICadModelTextEntity& text) const {
        const auto named = FindEntityByHandle(fEntities, misc::GetXDataValue(text.Get_XDataString(), u"LOD"), true);
        if (!named || named->Get_EntityType() != kPolyline || IsTaken(*named)) return nullptr;
        const Line line = As<ICadModelPolylineEntity>(named);
        // The caller swaps the first and last vertices, so there must be at least one.
        return line->CoordinatesCount() > 0 ? line : nullptr;
    }

    int FirstLinked(const ICadModelTextEntity& text, const auto& fits) const {
        int first = kNone;
        for (const int i : fLinked.value(text.Get_Handle()))  // a placement that was broken off left a mere underline
            if (!IsTaken(*fLines[i]) && fits(*fLines[i]) &&
                (first == kNone || fLines[i]->CoordinatesCount() > fLines[first]->CoordinatesCount()))
                first = i;
        return first;
    }

    int FirstAlong(const ICadModelTextEntity& text, const TCadPoint3D& a, const TCadPoint3D& b) const {
        const auto box = text.GetBoundingBox();
        if (!box) return kNone;
        const double reach = kReach * text.Get_Height();
        int first = kNone;
        // The tree gives no promise of order, so the callback returns false to see every hit and
        // keeps the lowest index. The tree searches a square, which the distance then narrows to a
        // circle: for height 2 the reach is 20, and a knee 18 away in both x and y is 25.5 off and
        // drops out.
        fKnees.AnyOf(Box::Around(box->Min, box->Min, reach), [&](int i) {
            const ICadModelPolylineEntity& line = *fLines[i];
            if (i < first && !IsTaken(line) && line.Get_Vertex(1).DistanceHorizontal(box->Min) <= reach &&
                MayBelongTo(text, line) && IsLeaderAlongTextBase(text, line, a, b) != LeaderLeg::None)
                first = i;
            return false;
        });
        return first;
    }

    // A copied leader still names the text of its original, if that was moved since, or one that was written anew. A
    // pasted one names anything.
    bool MayBelongTo(const ICadModelTextEntity& text, const ICadModelPolylineEntity& line) const {
        const QString attributes = line.Get_XDataString();
        if (attributes.isEmpty()) return AreLayersMatched(text.Get_LayerName(), line.Get_LayerName());
        if (text.Get_LayerName() == line.Get_LayerName()) return true;
        const auto named = FindEntityByHandle(fEntities, misc::GetXDataValue(attributes, u"LINK"), true);
        // A link to nothing, or to another text, may be left over from a copy; one that names some
        // other kind of entity rules the line out.
        return !named || named->Get_EntityType() == kText;
    }

    const ICadModelEntitiesCollection& fEntities;
    std::vector<Line> fLines;  // in the order of the collection
    QHash<QString, std::vector<int>> fLinked;
    const BoxTree fKnees;  // their second vertices
    // Bare pointers: the collection and fLines keep the lines alive, so nothing may be removed
    // from the collection while Candidates is in use.
    QSet<const ICadModelEntity*> fTaken;
};

}  // namespace

void ResolveTextLinks(ICadModelEntitiesCollection& entities) {
    Candidates candidates(entities);
    for (const auto by : Candidates::kOrder) {
        const auto attach = [&](const Ref<ICadModelEntity>& entity) {
            if (const auto text = As<ICadModelTextEntity>(entity); text && !text->Get_Leader())
                text->Set_Leader(candidates.TakeFor(*text, by));
        };
        // Goes from the last entity to the first, so of two texts that fit the same line in one
        // round the later one gets it.
        for (int i = entities.Count() - 1; i >= 0; --i) {
            const auto entity = entities.Item(i);
            if (entity->Get_EntityType() == kText) attach(entity);
            const auto symbol = entity->Get_EntityType() == kSymbol ? As<ICadModelSymbolEntity>(entity) : nullptr;
            if (const auto texts = symbol && symbol->HasAttributes() ? symbol->GetAttributes() : nullptr)
                for (const Ref<ICadModelEntity>& text : *texts) attach(text);
        }
    }
    // The texts hold their leaders by now, so the lines stay alive when the collection lets go of
    // them.
    entities.RemoveIf([&](const ICadModelEntity& entity) { return candidates.IsTaken(entity); });
}

void AttachTextLeader(ICadModelTextEntity& text, ICadModelEntitiesCollection& entities) {
    if (const Line leader = text.Get_Leader() ? nullptr : FindTextLinkTarget(text, entities)) {
        text.Set_Leader(leader);
        entities.Remove(*leader);
    }
}

// No other text competes here, so the line may be one that ResolveTextLinks would give elsewhere.
// Although the collection is const, the line found is turned in place; for one named by "LOD" a
// second call would swap its ends back.
Ref<ICadModelPolylineEntity> FindTextLinkTarget(const ICadModelTextEntity& text,
                                                const ICadModelEntitiesCollection& entities) {
    Candidates candidates(entities);
    Line leader;
    for (const auto by : Candidates::kOrder)
        if (!leader) leader = candidates.TakeFor(text, by);
    return leader;
}

LeaderLeg IsLeaderAlongTextBase(const ICadModelTextEntity& text, const ICadModelPolylineEntity& polyline,
                                const TCadPoint3D& a, const TCadPoint3D& b) {
    if (polyline.CoordinatesCount() < 2) return LeaderLeg::None;
    const auto place = [&](int i) { return StationOffset(polyline.Get_Vertex(i), a, b); };
    const StationAndOffset knee = place(1);
    const bool isSecond = IsShelfSecond(polyline, a, b);
    const StationAndOffset end = place(isSecond ? 2 : 0);
    const double length = a.DistanceHorizontal(b), leg = end.Station - knee.Station;
    // The leg may run either way but must be within 30% of the text's length, with its middle
    // within 20% of the text's middle. For length 10, a knee at station 0 and an end at 9 differ
    // by 1 of the allowed 3, and the middles by 0.5 of 2. The test for a positive length keeps out
    // a text without width.
    const bool fits = std::abs(knee.Offset) <= kFarthestLeg * text.Get_Height() && IsParallel(knee, end) &&
                      length > 0 && std::abs(length - std::abs(leg)) <= 0.3 * length &&
                      std::abs(knee.Station + leg / 2 - length / 2) <= 0.2 * length;
    return !fits ? LeaderLeg::None : isSecond ? LeaderLeg::SecondSegment : LeaderLeg::FirstSegment;
}

}  // namespace cad
