#include "COMMON/CAD/dxf/EntityFactory.h"

#include <gmock/gmock.h>

#include "COMMON/CAD/model/Document.h"

namespace cad {
namespace {

using testing::ElementsAre;
constexpr double kPi = std::numbers::pi;

TCadPoint3DArray VerticesOf(const ICadModelPolylineEntity& line) {
    return {line.Coordinates().begin(), line.Coordinates().end()};
}

struct EntityFactory : testing::Test {
    void Draw(const TCadPoint3DArray& vertices) {
        for (const TCadPoint3D& p : vertices) f.AddVertex3d(p.X, p.Y, p.Z);
    }

    const Ref<CmDocument> document = CmDocument::Create();
    TCadModelEntityFactory f{document};
};

TEST_F(EntityFactory, ItsAnglesRunClockwise) {
    f.SetAngle(30);
    EXPECT_NEAR(f.AddText(1, 2, u"A"_qs)->Get_Rotation(), 11 * kPi / 6, 1e-12);
    const auto arc = f.AddArc(0, 0, 1, kPi / 2, -kPi / 2);
    EXPECT_EQ(arc->Get_StartAngle(), 0);
    EXPECT_EQ(arc->Get_SweepAngle(), kPi / 2);
}

TEST_F(EntityFactory, RingsComeInTheirOrderAndWithoutRepetition) {
    const TCadPoint3D a{0, 0}, b{2, 0}, c{0, 1}, d{2, 1};
    Draw({a, b, c, d});
    EXPECT_THAT(VerticesOf(*f.CloseSolid()), ElementsAre(a, b, d, c));

    f.AddVertexB(0, 0, 0, 0.5);
    Draw({b, c, a});
    const auto ring = As<ICadModelPolyarcEntity>(f.ClosePolyline());
    ASSERT_TRUE(ring) << "the arc must outlast the dropped vertex";
    EXPECT_THAT(VerticesOf(*ring), ElementsAre(a, b, c));
    EXPECT_EQ(ring->GetBulge(0), 0.5);
    EXPECT_FALSE(f.EndPolyline());
}

TEST_F(EntityFactory, TheFirstDefinitionOfABlockStays) {
    f.AddPoint(9, 9, 9);
    for (const double radius : {1, 2}) {
        f.StartCellDef();
        f.AddCircle(10, 20, radius);
        f.EndCellDef(10, 15, u"ZNAK"_qs);
    }
    EXPECT_EQ(f.Entities()->Count(), 1);
    const auto block = As<ICadModelBlock>(document->Get_Blocks()->GetByName(u"ZNAK"_qs));
    EXPECT_EQ(block->GetBoundingBox(), (Box3D{{-1, 4}, {1, 6}}));
}

TEST_F(EntityFactory, WidthsFindTheirPens) {
    for (const auto& [wmm, pen] : {std::pair{0.1, 0}, {0.18, 1}, {0.19, 2}, {2.0, 8}, {2.1, 39}}) {
        f.TSSetLineWeight(wmm);
        EXPECT_EQ(document->Get_ActiveLineweight(), pen) << wmm;
    }
}

}  // namespace
}  // namespace cad
