#include "COMMON/CAD/model/LinetypePattern.h"

#include <algorithm>
#include <stdexcept>

#include "COMMON/CAD/model/Entities.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"

namespace cad {
namespace {

enum Step : std::int8_t { kPenUp = -1, kPenDown = -2, kDot = -3 };

constexpr int kLongestName = 20;
constexpr double kUnits = 100;  // in one drawing unit

double AskSegmentLength(double proposed) {
    const auto answer = platform::Prompts::The().Input(u"Potwierdź długość segmentu linii"_qs, u"dy="_qs,
                                                       misc::FloatToStrInv(proposed));
    if (!answer) throw platform::Abort();
    if (!misc::IsFloatText(*answer)) throw std::invalid_argument("The length of the segment must be a number");
    return misc::StrToFloatInv(*answer);
}

// Across the line a step says where it is, along the line how far it is from the one before.
class Pattern {
public:
    void Add(Step kind, const TCadPoint3D& p) {
        const double y = p.Y * kUnits - fWritten;
        Elements.push_back({kind, -p.X * kUnits, y});
        fWritten += y;
        Last = p;
    }

    std::vector<TLDfElement> Elements;
    TCadPoint3D Last;

private:
    double fWritten = 0;
};

}  // namespace

PLDf BuildLinetypeDefinition(const ICadModelEntitiesCollection& entities, const QString& name, double baseX,
                             double baseY, double segmentLength) {
    const PLDf definition = std::make_shared<TLDf>();
    definition->name = name.left(kLongestName);
    if (entities.IsEmpty()) return definition;

    const auto drawn = std::make_shared<CmEntities>();
    for (const Ref<ICadModelEntity>& entity : entities)
        if (entity->Get_Selected() && (entity->Get_EntityType() == kPolyline || entity->Get_EntityType() == kPoint))
            drawn->InternalAdd(entity->Copy());
    drawn->Move({-baseX, -baseY, 0});

    Pattern pattern;
    for (const Ref<ICadModelEntity>& entity : *drawn) {
        if (const auto polyline = As<ICadModelPolylineEntity>(entity))
            for (int i = 0; i < polyline->CoordinatesCount(); ++i)
                pattern.Add(i == 0 ? kPenUp : kPenDown, polyline->Get_Vertex(i));
        else
            pattern.Add(kDot, As<ICadModelInsertionPointEntity>(entity)->Get_InsertionPoint());
    }
    if (segmentLength == -1) segmentLength = AskSegmentLength(pattern.Last.Y);
    if (segmentLength > 0) pattern.Elements.push_back({kPenUp, 0, (segmentLength - pattern.Last.Y) * kUnits});

    definition->ElLLst = std::move(pattern.Elements);
    double size = 0;
    const auto box = drawn->GetBoundingBox();
    if (box) size = std::max(box->Max.X - box->Min.X, box->Max.Y - box->Min.Y);
    definition->size = box ? size : segmentLength;
    return definition;
}

}  // namespace cad
