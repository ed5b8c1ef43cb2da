#include "COMMON/CAD/objects/SlopeEnds.h"

#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/text/Numbers.h"

namespace cad {
namespace {

constexpr double kSamePlace = 0.01;
const QString kVerticesKey = kSlopeVerticesKey.toString();

bool IsSlopeEnd(const QString& key) {
    const QString name = key.section(u':', -1);
    return name.endsWith(u"Skarpy") && (name.startsWith(u"poczatek") || name.startsWith(u"koniec"));
}

// "north east"; empty when one is written otherwise.
TCadPoint3DArray EndsIn(const QString& attributes) {
    TCadPoint3DArray ends;
    for (const auto& [key, qualifier, value] : misc::SplitXDataToKeysValues(attributes)) {
        if (!IsSlopeEnd(key)) continue;
        for (const QString& end : value.split(u'|')) {
            const QStringList numbers = end.split(u' ');
            const auto north = platform::ReadNumber(numbers[0]), east = platform::ReadNumber(numbers.value(1));
            if (!north || !east || numbers.size() != 2) return {};
            ends.emplace_back(*east, *north);
        }
    }
    return ends;
}

QString WithEnds(QString attributes, const TCadPoint3DArray& ends) {
    auto next = ends.begin();
    for (const auto& [key, qualifier, value] : misc::SplitXDataToKeysValues(attributes)) {
        if (!IsSlopeEnd(key)) continue;
        QStringList texts;
        for (qsizetype i = value.count(u'|'); i >= 0; --i, ++next)
            texts += misc::FloatToStrInv(next->Y) + u' ' + misc::FloatToStrInv(next->X);
        misc::SetXDataValue(attributes, key, texts.join(u'|'));
    }
    return attributes;
}

// How many the outline has, and which of them the ends are. Nothing when one lies elsewhere.
QStringList VerticesAt(const TCadPoint3DArray& ends, Vertices outline) {
    QStringList found{QString::number(outline.size())};
    for (const TCadPoint3D& end : ends) {
        const auto vertex = std::ranges::find_if(
            outline, [&](const TCadPoint3D& p) { return p.DistanceHorizontal(end) <= kSamePlace; });
        if (vertex == outline.end()) return {};
        found += QString::number(vertex - outline.begin());
    }
    return found;
}

bool AreAlike(const TCadPoint3DArray& a, const TCadPoint3DArray& b) {
    return std::ranges::equal(a, b, [&](const TCadPoint3D& p, const TCadPoint3D& q) {
        return std::abs(p.DistanceHorizontal(a[0]) - q.DistanceHorizontal(b[0])) <= kSamePlace;
    });
}

}  // namespace

void RememberSlopeEnds(ICadModelEntity& slope) {
    QString attributes = slope.Get_XDataString();
    const auto* outline = dynamic_cast<const ICadModelVertexListEntity*>(&slope);
    if (!outline || !attributes.contains(u"Skarpy=")) return;
    const TCadPoint3DArray ends = EndsIn(attributes);
    const QStringList vertices = ends.size() < 2 ? QStringList() : VerticesAt(ends, outline->Coordinates());
    misc::DeleteXDataValue(attributes, kVerticesKey);
    if (!vertices.isEmpty()) misc::AppendXDataValue(attributes, kVerticesKey, vertices.join(u' '));
    slope.Set_XDataString(attributes);
}

void FollowSlopeEnds(ICadModelEntity& slope) {
    const QString attributes = slope.Get_XDataString();
    const auto* line = dynamic_cast<const ICadModelVertexListEntity*>(&slope);
    if (!line || !attributes.contains(kVerticesKey)) return;
    const Vertices outline = line->Coordinates();
    const TCadPoint3DArray ends = EndsIn(attributes);
    const QStringList vertices = misc::GetXDataValue(attributes, kVerticesKey).split(u' ');
    if (vertices[0] != QString::number(outline.size()) || !VerticesAt(ends, outline).isEmpty()) return;
    TCadPoint3DArray moved;
    for (const QString& vertex : vertices.mid(1))
        if (const size_t i = vertex.toUInt(); i < outline.size()) moved.push_back(outline[i]);
    if (AreAlike(ends, moved)) slope.Set_XDataString(WithEnds(attributes, moved));
}

}  // namespace cad
