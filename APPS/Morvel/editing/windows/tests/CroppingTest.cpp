#include "APPS/Morvel/editing/testing/TestMap.h"
#include "COMMON/CAD/standin/core/Curve.h"
#include "COMMON/CAD/standin/core/Shapes.h"

using namespace cad::standin;

namespace morvel {
namespace {

// Everything is given in metres from here.
constexpr Point kOrigin{7483500, 5796200};
const Groups kAttributes = {{1000, "KOD=OTOO;id=7"}};

Record Line(const Point& a, const Point& b) { return {"LINE", {{10, ValueOf(a)}, {11, ValueOf(b)}}}; }
Record Open(const std::vector<Point>& points) { return {"LWPOLYLINE", PolylineGroups(points)}; }
Record Rectangle(const Point& a, const Point& b) { return {"LWPOLYLINE", RectangleGroups(a, b)}; }
Record Circle(const Point& centre, double radius) { return {"CIRCLE", {{10, ValueOf(centre)}, {40, radius}}}; }
Record Arc(const Point& centre, double radius, double start, double end) {
    return {"ARC", {{10, ValueOf(centre)}, {40, radius}, {50, start}, {51, end}}};
}
Record Text(const Point& at) { return {"TEXT", {{10, ValueOf(at)}, {40, 2.0}, {1, "Polna 12"}}}; }
Record Symbol(const Point& at) { return {"INSERT", {{2, "BAR"}, {10, ValueOf(at)}}}; }

Record Bulged(Record line, int vertex, double bulge) {
    SetBulge(line, vertex, bulge);
    return line;
}

Record Heavy(const Record& light) {
    Record line("POLYLINE", {{70, light.Get(70)}});
    for (const Point& p : light.Points())
        line.parts.push_back(std::make_shared<Record>("VERTEX", Groups{{10, ValueOf(p)}}));
    return line;
}

Input At(const Point& p) { return Click(kOrigin.x + p.x, kOrigin.y + p.y); }

QString Place(const Point& p) {
    const auto number = [](double value) { return QString::number(std::round(value * 1e4) / 1e4 + 0.0); };
    return number(p.x - kOrigin.x) + ',' + number(p.y - kOrigin.y);
}

// An arc gives its middle too; a closed line ends where it began.
QString Described(const Record& entity) {
    if (entity.kind == u"CIRCLE" || entity.kind == u"INSERT" || entity.kind == u"POINT" || IsText(entity))
        return entity.kind + ' ' + Place(entity.PointAt(10));
    const Curve curve = Curve::Of(entity);
    QStringList places;
    for (int i = 0; i <= curve.End(); ++i) {
        places << Place(curve.At(i));
        if (entity.kind != u"ARC" && i < curve.End() && curve.Between(i, i + 1).front().Bulge != 0)
            places << '(' + Place(curve.At(i + 0.5)) + ')';
    }
    return places.join(' ') + (entity.Get(70, 0).Int() & 1 ? " closed" : "");
}

struct Cropping : testing::Test {
    explicit Cropping(const Road& road = kAcad) : map(road) {
        const Ref bar = drawing.AddEntry("BLOCK", "BAR");
        drawing.Adopt(std::make_shared<Record>(Line({-2, 0}, {2, 0})), bar);
        drawing.AddEntry("LAYER", "Płoty", {{70, 4}});  // locked
        drawing.variables["OSMODE"] = 37;
        drawing.variables["CMDECHO"] = 0;
    }

    Ref Add(const Record& record, bool withAttributes = true) {
        const Ref entity = record.Copy();
        Transform(*entity, Affine::Shift(kOrigin));
        entity->Set(8, "Płoty");
        if (withAttributes) entity->xdata["NORVIK"] = kAttributes;
        drawing.Adopt(entity);
        return entity;
    }

    // Gives the prompt after each input.
    QStringList Crop(const std::vector<Input>& inputs) {
        EXPECT_TRUE(map.Run("PrzycinanieMapy"));
        QStringList prompts;
        for (const Input& input : inputs) {
            EXPECT_TRUE(map.host.AsksUser());
            map.host.FromUser(input);
            prompts << map.Prompt();
        }
        EXPECT_FALSE(map.host.AsksUser()) << map.Prompt().toStdString();
        return prompts;
    }

    std::string AllBut(const Ref& boundary) const {
        QStringList all;
        for (const Ref& entity : drawing.entities)
            if (entity != boundary) all << Described(*entity);
        all.sort();
        return all.join(" | ").toStdString();
    }

    QStringList Settings() const {
        QStringList settings{drawing.Entry("LAYER", "Płoty")->Get(70).Text()};
        for (const auto& [name, value] : drawing.variables.asKeyValueRange())
            settings << name + '=' + (value.If<HostArray>() ? Place(PointOf(value)) : value.Text());
        settings.sort();
        return settings;
    }

    TestMap map;
    Drawing& drawing = map.host.drawing;
};

const Record kBoundary = Rectangle({0, 0}, {100, 60});
const Input kOnBoundary = At({3, 0}), kOutside = At({-30, 10}), kInside = At({30, 10});
const Input kYes = Typed("T"), kNo = kReset;

TEST_F(Cropping, KeepsWhatLiesOnTheOtherSideWithItsAttributes) {
    const struct {
        const char* name;
        Record entity;
        const char *inside, *outside;  // what is left there
    } cases[] = {
        {"line inside", Line({10, 10}, {20, 15}), "10,10 20,15", ""},
        {"line outside", Line({110, 10}, {120, 15}), "", "110,10 120,15"},
        {"line round a corner", Line({95, 70}, {110, 55}), "", "95,70 110,55"},
        {"line across", Line({90, 10}, {110, 20}), "90,10 100,15", "100,15 110,20"},
        {"line through", Line({-10, 20}, {110, 20}), "0,20 100,20", "-10,20 0,20 | 100,20 110,20"},
        {"line through corners", Line({-10, -6}, {110, 66}), "0,0 100,60", "-10,-6 0,0 | 100,60 110,66"},
        {"line ending on it from outside", Line({120, 20}, {100, 20}), "", "120,20 100,20"},
        {"line ending on it from inside", Line({80, 20}, {100, 20}), "80,20 100,20", ""},
        {"line along it", Line({20, 60}, {40, 60}), "20,60 40,60", "20,60 40,60"},
        {"corner touching it", Open({{120, 10}, {100, 20}, {120, 30}}), "", "120,10 100,20 120,30"},
        {"zigzag", Open({{10, 50}, {20, 70}, {30, 50}, {40, 70}, {50, 50}}),
         "10,50 15,60 | 25,60 30,50 35,60 | 45,60 50,50", "15,60 20,70 25,60 | 35,60 40,70 45,60"},
        {"out and back to it", Open({{90, 10}, {110, 10}, {100, 20}}), "90,10 100,10", "100,10 110,10 100,20"},
        {"bulge", Bulged(Open({{90, 30}, {110, 30}}), 0, 1), "90,30 (92.9289,22.9289) 100,20",
         "100,20 (107.071,22.9289) 110,30"},
        {"arc", Arc({100, 30}, 10, 0, 180), "100,40 92.9289,37.0711 90,30", "110,30 107.071,37.0711 100,40"},
        {"circle across", Circle({100, 30}, 10), "100,40 90,30 100,20", "100,20 110,30 100,40"},
        {"circle touching it", Circle({110, 30}, 10), "", "CIRCLE 110,30"},
        {"circle round it", Circle({50, 30}, 80), "", "CIRCLE 50,30"},
        {"building across", Rectangle({110, 10}, {90, 20}), "100,20 90,20 90,10 100,10",
         "100,10 110,10 | 110,10 110,20 100,20"},
        {"heavy polyline", Heavy(Rectangle({110, 10}, {90, 20})), "100,20 90,20 90,10 100,10",
         "100,10 110,10 | 110,10 110,20 100,20"},
        {"parcel with a corner on it",
         {"LWPOLYLINE", PolylineGroups({{80, 10}, {100, 20}, {80, 30}}, true)},
         "80,10 100,20 80,30 80,10 closed",
         ""},
        {"text inside", Text({10, 10}), "TEXT 10,10", ""},
        {"text across", Text({95, 10}), "TEXT 95,10", "TEXT 95,10"},
        {"symbol outside", Symbol({110, 10}), "", "INSERT 110,10"},
        {"symbol on it", Symbol({100, 10}), "INSERT 100,10", "INSERT 100,10"},
        {"object without geometry",
         {"POINT", {{10, ValueOf({-kOrigin.x, -kOrigin.y})}}},
         "POINT -7.4835e+06,-5.7962e+06",
         "POINT -7.4835e+06,-5.7962e+06"},
    };
    const Ref boundary = Add(kBoundary);
    for (const auto& c : cases)
        for (const auto& [side, left] : {std::pair{kOutside, c.inside}, {kInside, c.outside}}) {
            SCOPED_TRACE(c.name);
            Add(c.entity);
            const size_t before = drawing.Fingerprint();
            Crop({kOnBoundary, side, kYes});
            EXPECT_EQ(AllBut(boundary), left);
            for (const Ref& piece : drawing.entities) {
                EXPECT_EQ(piece->Get(8).Text(), "Płoty");
                EXPECT_TRUE(piece->xdata.contains("NORVIK") && IsVisible(drawing, *piece));
            }
            map.host.Type("_U\r");
            ASSERT_EQ(drawing.Fingerprint(), before);
            drawing.Erase(drawing.Last());
        }
}

TEST_F(Cropping, CutsAlongEveryKindOfBoundary) {
    const struct {
        Record boundary;
        Point pick;
        const char* left;
    } cases[] = {
        {Circle({50, 30}, 40), {50, 70}, "10,30 90,30"},
        {Bulged(kBoundary, 2, -1), {3, 0}, "0,30 130,30"},
        {Heavy(kBoundary), {3, 0}, "0,30 100,30"},
        {Open({{0, 0}, {100, 0}, {100, 60}, {0, 60}, {0, 0}}), {3, 0}, "0,30 100,30"},
        {{"ELLIPSE", {{10, ValueOf({50, 30})}, {11, ValueOf({45, 0})}, {40, 0.5}}}, {50, 52.5}, "5,30 95,30"},
    };
    for (const auto& c : cases) {
        const Ref boundary = Add(c.boundary);
        Add(Line({-50, 30}, {150, 30}));
        Add(Text({-9, 65}));
        const QStringList prompts = Crop({At(c.pick), kOutside, kYes});
        EXPECT_EQ(prompts[1], "Skasować obiekty na zewnątrz? [Tak/Nie] <N>:");
        EXPECT_EQ(AllBut(boundary), c.left);
        map.host.Type("_U\r");
        EXPECT_TRUE(Crop({At(c.pick), At({50, 35}), kYes})[1].startsWith("Skasować obiekty wewnątrz?"));
        EXPECT_EQ(drawing.entities.size(), 4);
        while (drawing.Last()) drawing.Erase(drawing.Last());
    }
}

struct CroppingOn : Cropping, testing::WithParamInterface<Road> {
    CroppingOn() : Cropping(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Hosts, CroppingOn, testing::Values(kAcad, kAcadDde, kIcad),
                         [](const auto& info) { return info.param.name; });

TEST_P(CroppingOn, WithoutErasingItOnlyTrimsAndLeavesTheSettings) {
    const Ref boundary = Add(kBoundary);
    for (const Record& entity :
         {Rectangle({110, 40}, {90, 50}), Text({120, 5}), Open({{120, 10}, {100, 20}, {120, 30}})})
        Add(entity);
    const QStringList settings = Settings();
    Crop({kOnBoundary, kOutside, kNo});
    EXPECT_EQ(AllBut(boundary), "100,50 90,50 90,40 100,40 | 120,10 100,20 120,30 | TEXT 120,5");
    EXPECT_EQ(Settings(), settings);
}

TEST_P(CroppingOn, NeitherASelectionNorASheetMatters) {
    const Ref boundary = Add(kBoundary);
    drawing.selection = {Add(Rectangle({92, 5}, {98, 40}))};
    Add(Line({90, 10}, {110, 20}));
    drawing.Add("TEXT", {{67, 1}, {10, ValueOf({20, 100})}, {40, 3.5}, {1, "Tabliczka"}});
    Crop({kOnBoundary, kOutside, kYes});
    EXPECT_EQ(AllBut(boundary), "90,10 100,15 | 92,5 92,40 98,40 98,5 92,5 closed");
}

TEST_F(Cropping, PlainBlocksAndFillsAreExplodedAndTrimmed) {
    const Ref boundary = Add(kBoundary);
    Record label = Text({90, 40});
    label.kind = "ATTRIB";
    label.Set(70, 0);
    Record symbol = Symbol({100, 40});
    symbol.parts.push_back(label.Copy());
    Add(symbol, false);
    Crop({kOnBoundary, kOutside, kYes});
    EXPECT_EQ(AllBut(boundary), "98,40 100,40 | TEXT 90,40");

    Record fill("HATCH", {{70, 1}, {92, 2}});
    for (const Point& p : Rectangle({99, 10}, {101, 11}).Points()) fill.groups.push_back({10, HostArray{p.x, p.y}});
    const Ref kept = Add(fill, false);
    EXPECT_TRUE(Crop({kOnBoundary, kOutside, kYes, kNo})[2].startsWith("Skonwertować solid hatch na linie?"));
    EXPECT_FALSE(kept->erased);
    Crop({kOnBoundary, kOutside, kYes, kYes});
    EXPECT_TRUE(kept->erased);
    EXPECT_GT(drawing.entities.size(), 8);
    EXPECT_NEAR(ExtentOf(drawing)->max.x, kOrigin.x + 101.2, 1e-6);  // the end of the text
}

TEST_F(Cropping, RefusalsAndEscapeChangeNothing) {
    for (const Record& entity : {kBoundary, Line({90, 10}, {110, 20}), Open({{0, 80}, {10, 80}, {10, 90}}),
                                 Record("LWPOLYLINE", PolylineGroups({{20, 80}, {30, 90}, {30, 80}, {20, 90}}, true)),
                                 Rectangle({0, -20}, {100, -20.001})})
        Add(entity);
    const size_t before = drawing.Fingerprint();
    const QStringList settings = Settings();
    // Nothing, a line, an open polyline, one that crosses itself.
    for (const QString& prompt : Crop({At({50, 30}), At({110, 20}), At({5, 80}), At({22, 82}), kEscape}))
        EXPECT_TRUE(prompt.startsWith("Wskaż okrąg")) << prompt.toStdString();
    const std::vector<Input> runs[] = {
        {kOnBoundary, kEscape},
        {kOnBoundary, kInside, kEscape},
        {At({50, -20}), At({50, -20.0005})},  // no room for the parallel
    };
    for (const std::vector<Input>& inputs : runs) {
        EXPECT_FALSE(Crop(inputs).last().startsWith("Error"));
        EXPECT_EQ(drawing.Fingerprint(), before);
        EXPECT_EQ(Settings(), settings);
    }
    EXPECT_TRUE(map.Prompt().startsWith("Wystąpił problem z wybranym obiektem."));
}

TEST(MissingTools, SaySoInAWindow) {
    for (const auto& [road, command] :
         {std::pair(kUstn8Dde, "PrzycinanieMapy"), {kUstn8, "PrzycinanieMapy"}, {kUstn7, "SplaszczRysunek"}}) {
        TestMap map(road);
        EXPECT_TRUE(map.Run(command));
        EXPECT_EQ(map.user.Told(), QStringList("Narzędzie nie jest dostępne w tym programie CAD.")) << road.name;
    }
}

}  // namespace
}  // namespace morvel
