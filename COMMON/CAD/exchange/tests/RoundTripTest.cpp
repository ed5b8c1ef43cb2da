// Every kind of entity goes into every host by each of its roads, and is read again. It comes back the same, or the
// user is told.
#include "COMMON/CAD/dxf/tests/Sample.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/standin/core/Shapes.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "PLATFORM/testing/Print.h"

namespace cad::test {
namespace {

using standin::Road, standin::TestHost;
using Entity = Ref<ICadModelEntity>;

// What can't be carried, and is said instead.
enum Loss { kNone = 0, kHeights = 1, kAttributes = 2, kNotDrawn = 4, kNotRead = 8 };

template <class T>
Ref<CmEntity> With(const Ref<T>& entity, const std::type_identity_t<std::function<void(T&)>>& change) {
    change(*entity);
    return entity;
}

Ref<CmPolylineEntity> Area(double z = 0) { return Line({At(0, 0, z), At(20, 1, z), At(21, 9, z), At(1, 8, z)}, true); }

Ref<CmPolyarcEntity> Bent(bool isClosed, double z = 0, double lastZ = 0) {
    const TCadPoint3D p = At(0, 0);
    return Polyarc({{p.X, p.Y, 0, z}, {p.X + 9, p.Y + 1, -0.5, z}, {p.X + 9, p.Y - 7, 0.25 * isClosed, lastZ}},
                   isClosed);
}

Ref<CmEntity> Ellipse(double sweep) {
    const auto ellipse = std::make_shared<CmEntities>()->AddEllipse(At(1, 2), {5, 2, 1}, {0.5, 0, 1}, 0, 0);
    ellipse->Set_SweepAngle(sweep);
    return As<CmEntity>(ellipse);
}

Ref<CmEntity> Label(int alignment, bool isMasked) {
    return With(Text(u"Łąka \"12\""_qs, At(1, 2), 1.8), [&](auto& text) {
        text.Set_Rotation(1);
        text.Set_Alignment(alignment);
        text.Set_Mask(isMasked);
    });
}

Ref<CmSymbolEntity> Pole(double z = 0) {
    const auto symbol = Symbol(u"SLUP"_qs, At(1, 2, z));
    symbol->Set_Rotation(0.5);
    symbol->ScaleEntity(At(1, 2, z), 2);
    return symbol;
}

struct Kind {
    const char* name;
    Ref<CmEntity> (*make)();
};

const Kind kKinds[] = {
    {"point", [] { return Ref<CmEntity>(Point(At(1, 2, 99.75))); }},
    {"no geometry", [] { return std::make_shared<CmEntity>(); }},
    {"segment",
     [] {
         return Ref<CmEntity>(Line({At(0, 0), At(5, 1)}));
     }},
    {"line with heights",
     [] {
         return Ref<CmEntity>(Line({At(0, 0, 101.5), At(9, 0, 102), At(9, 7, 103)}));
     }},
    {"area", [] { return Ref<CmEntity>(Area()); }},
    {"level area", [] { return Ref<CmEntity>(Area(7)); }},
    {"area with holes",
     [] {
         return With(Area(), [](auto& area) {
             area.Interiors()->AddObject(Line({At(3, 3), At(5, 3), At(5, 6)}, true));
             area.Interiors()->AddObject(Circle(At(12, 5), 2));
         });
     }},
    {"multiline",
     [] {
         return With(Line({At(0, 0), At(9, 0), At(9, 7)}), [](auto& e) { e.Set_Linetype("#1SUP"); });
     }},
    {"solid", [] { return With(Area(), [](auto& e) { e.Set_PolyType(kSolidFill); }); }},
    {"hatch", [] { return With(Area(), [](auto& e) { e.Set_PolyType(kHatchFill); }); }},
    {"face", [] { return With(Area(), [](auto& e) { e.Set_PolyType(k3dFace); }); }},
    {"triangular face",
     [] {
         return With(Line({At(0, 0), At(9, 0), At(9, 7)}, true), [](auto& e) { e.Set_PolyType(k3dFace); });
     }},
    {"polyarc", [] { return Ref<CmEntity>(Bent(false)); }},
    {"closed polyarc", [] { return Ref<CmEntity>(Bent(true)); }},
    {"level polyarc", [] { return Ref<CmEntity>(Bent(false, 7, 7)); }},
    {"polyarc with heights", [] { return Ref<CmEntity>(Bent(false, 7, 8)); }},
    {"circle", [] { return Ref<CmEntity>(Circle(At(1, 2, 8), 2.5)); }},
    {"arc", [] { return Ref<CmEntity>(ArcOf(At(1, 2), 3, 1, 2)); }},
    {"clockwise arc with a height", [] { return Ref<CmEntity>(ArcOf(At(1, 2, 9), 3, 1, -4)); }},
    {"ellipse", [] { return Ellipse(0); }},
    {"elliptic arc", [] { return Ellipse(2); }},
    {"text", [] { return Label(0, false); }},
    {"centred text", [] { return Label(10, false); }},
    {"masked text", [] { return Label(7, true); }},
    {"text with a leader",
     [] { return With(Text("a", At(1, 2)), [](auto& text) {
              text.Set_Leader(Line({At(1, 2), At(5, 7)}));
          }); }},
    {"symbol", [] { return Ref<CmEntity>(Pole(3)); }},
    {"symbol with a text",
     [] {
         return With(Pole(), [](auto& e) { e.GetAttributes()->AddObject(Named({}, Text("12", At(3, 4)), "AT=NR")); });
     }},
    {"complex",
     [] {
         return Ref<CmEntity>(Complex({Area(), Circle(At(40, 5), 2)}));
     }},
};

// The entity and all that depends on it, each of which is an element in the host.
void Spread(const Entity& entity, std::vector<Entity>& parts) {
    const auto spreadAll = [&](const Ref<ICadModelEntitiesCollection>& all) {
        for (int i = 0; all && i < all->Count(); ++i) Spread(all->Item(i), parts);
    };
    if (const auto complex = As<ICadModelComplexEntity>(entity)) return spreadAll(complex->Get_Members());
    parts.push_back(entity);
    if (const auto area = As<ICadModelPolylineEntity>(entity)) spreadAll(area->Interiors());
    if (const auto symbol = As<ICadModelSymbolEntity>(entity)) spreadAll(symbol->GetAttributes());
    if (const auto text = As<ICadModelTextEntity>(entity); text && text->Get_Leader())
        Spread(text->Get_Leader(), parts);
}

constexpr double kTolerance = 0.005;

bool LiesOn(const TCadPoint3DArray& points, const Entity& curve, bool withHeights) {
    const auto line = Line(TracePoints(*curve, kTolerance / 10), IsClosedCurve(*curve));
    return std::ranges::all_of(points, [&](const TCadPoint3D& p) {
        const TCadPoint3D vertex = *line->GetClosestKeyPoint(p);
        return line->GetClosestPoint(p)->DistanceHorizontal(p) < kTolerance &&
               (!withHeights || std::abs(vertex.Z - p.Z) < kTolerance);
    });
}

// Where a host has no arcs, chords may stand in.
bool IsSame(const Entity& went, const Entity& came, bool withHeights) {
    const TCadPoint3DArray there = TracePoints(*went, 0.5), back = TracePoints(*came, 0.5);
    if (there.empty() || back.empty()) return Shape(went) == Shape(came);
    const auto isRing = [](const Entity& e, const TCadPoint3DArray& points) {
        return IsClosedCurve(*e) || points.front().EqualsWithin(points.back(), 1e-6);
    };
    return LiesOn(there, came, withHeights) && LiesOn(back, went, withHeights) &&
           isRing(went, there) == isRing(came, back);
}

using Losses = std::map<std::string, int>;  // by kind

const Losses kOfAcadFile = {{"polyarc with heights", kHeights},
                            {"solid", kNotRead},
                            {"hatch", kNotRead},
                            {"ellipse", kNotRead},
                            {"elliptic arc", kNotRead}};
const Losses kOfUstnFile = {{"polyarc with heights", kHeights},
                            {"solid", kNotRead},
                            {"hatch", kNotRead},
                            {"face", kNotRead},
                            {"triangular face", kNotRead}};
const Losses kOfUstnObjects = {{"line with heights", kHeights},
                               {"level area", kHeights},
                               {"level polyarc", kHeights},
                               {"polyarc with heights", kHeights}};

Losses Besides(Losses losses, const Losses& more) { return losses.insert(more.begin(), more.end()), losses; }

const Losses kOfKeyins = Besides(kOfUstnObjects, {{"clockwise arc with a height", kHeights}});
const Losses kOfCommands = Besides(kOfKeyins, {{"text", kNotDrawn},
                                               {"centred text", kNotDrawn},
                                               {"masked text", kNotDrawn},
                                               {"text with a leader", kNotDrawn},
                                               {"symbol with a text", kNotDrawn}});

struct Way {
    const char* name;
    Road road;
    Losses losses;
    int lossOfAll = kNone;
    const char* version = nullptr;
};

const Way kWays[] = {
    {"Acad", standin::kAcad, kOfAcadFile},
    {"AcadByCommand", standin::Refusing(standin::kAcad, {u"Import"_qs}), kOfAcadFile},
    {"AcadDde", standin::kAcadDde, kOfAcadFile},
    {"Icad", standin::kIcad, kOfAcadFile},
    {"Acad14", standin::kAcad14, kOfCommands, kAttributes},
    {"Ustn10", standin::kUstn10, kOfUstnFile},
    {"Ustn10ByObjects", standin::kUstn10, kOfUstnObjects, kNone, "10.05.00.40"},
    {"Ustn8", standin::kUstn8, kOfUstnFile},
    {"Ustn8Dde", standin::kUstn8Dde, kOfKeyins, kAttributes},
    {"Ustn7", standin::kUstn7, kOfKeyins, kAttributes},
    {"Ustn7Ole", standin::kUstn7Ole, kOfKeyins, kAttributes},
};

void ExpectSameShapes(const std::vector<Entity>& went, const std::vector<Entity>& came, bool withHeights) {
    EXPECT_EQ(came.size(), went.size());
    for (const Entity& part : went) {
        const auto isIt = [&](const Entity& other) { return IsSame(part, other, withHeights); };
        EXPECT_TRUE(std::ranges::any_of(came, isIt)) << Shape(part).left(200).toStdString() << " is not "
                                                     << (came.empty() ? "" : Shape(came[0]).left(200).toStdString());
    }
}

// One kind in the host, after a point that names it and is named by it.
struct Sent {
    TransferResult result;
    QStringList handles;  // of the elements that came with it
};

Sent Send(TestHost& host, const Kind& kind) {
    const auto object = Named(u"21"_qs, kind.make(), u"KOD=Ż;rodzajPunkt=22"_qs);
    std::vector<Entity> parts{object};
    if (object->Get_EntityType() == kComplex) Spread(object, parts);
    for (const Entity& part : parts) {
        part->Set_LayerName(u"Działki"_qs);
        part->Set_Color(1);
    }
    const size_t before = host.drawing.entities.size();
    Sent sent{
        CadInsertEntitiesWithRelations(Entities({Named(u"22"_qs, Point(At(-9, -8)), u"ges:obiekt=21"_qs), object}))};
    for (const standin::Ref& record : std::span(host.drawing.entities).subspan(before))
        sent.handles << (Bridge().IsUstn() ? QString::number(record->handle) : record->Handle());
    return sent;
}

int LossesOf(const Sent& sent, const SkippedElements& skipped) {
    const bool isSkipped = std::ranges::any_of(skipped, [&](const auto& e) { return sent.handles.contains(e.Handle); });
    return kHeights * sent.result.Message.contains(u"bez wysokości") |
           kAttributes * sent.result.Message.contains(u"bez atrybutów") | kNotDrawn * !sent.result |
           kNotRead * isSkipped;
}

void ExpectBack(const Kind& kind, const Sent& sent, const ICadModelEntities& back, int losses) {
    std::vector<Entity> went, came;
    Spread(kind.make(), went);
    for (const Entity& entity : back)
        if (sent.handles.indexOf(entity->Get_Handle()) > 0) Spread(entity, came);
    ExpectSameShapes(went, came, !(losses & kHeights));
    ASSERT_FALSE(came.empty());
    if (Bridge().CadType != kCadUstn7) EXPECT_EQ(came[0]->Get_LayerName(), u"Działki"_qs);
    if (came[0]->Get_EntityType() != kNoGeometry) EXPECT_EQ(came[0]->Get_Color(), 1);
    if (losses & kAttributes) return;
    EXPECT_EQ(back.HandleToObject(sent.handles[0])->Get_XDataString(), u"ges:obiekt="_qs + sent.handles[1]);
    EXPECT_EQ(came[0]->Get_XDataString(), u"KOD=Ż;rodzajPunkt="_qs + sent.handles[0]);
}

using RoundTrip = testing::TestWithParam<Way>;
INSTANTIATE_TEST_SUITE_P(Ways, RoundTrip, testing::ValuesIn(kWays), [](const auto& info) { return info.param.name; });

TEST_P(RoundTrip, EveryKindComesBackOrItsLossIsSaid) {
    Way way = GetParam();
    TestHost host(way.road);
    if (way.version) host.product.version = way.version;
    host.drawing.Adopt(std::make_shared<standin::Record>("POINT", standin::Groups{{10, standin::ValueOf({})}}),
                       host.drawing.AddEntry("BLOCK", "SLUP"));
    std::vector<Sent> sent;
    for (const Kind& kind : kKinds) sent.push_back(Send(host, kind));
    SkippedElements skipped;
    const auto back = CadReadDrawingElements(false, skipped);
    ASSERT_TRUE(back);

    for (size_t i = 0; i < sent.size(); ++i) {
        SCOPED_TRACE(kKinds[i].name);
        const int losses = LossesOf(sent[i], skipped);
        EXPECT_EQ(losses, way.lossOfAll | way.losses[kKinds[i].name]);
        if (!(losses & (kNotDrawn | kNotRead))) ExpectBack(kKinds[i], sent[i], *back, losses);
    }
}

}  // namespace
}  // namespace cad::test
