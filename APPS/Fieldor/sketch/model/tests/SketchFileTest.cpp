#include "APPS/Fieldor/sketch/model/SketchFile.h"

#include <QFile>
#include <QTemporaryDir>

#include "APPS/Fieldor/sketch/model/tests/Sketch.h"
#include "PLATFORM/text/CodePage.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

class SketchFile : public testing::Test {
protected:
    QTemporaryDir folder;
    const QString path = folder.filePath(u"szkic.tsp"_s);

    QString Text(const QString& name) const {
        QFile file(name);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return platform::DecodeFile(file.readAll());
    }
    QStringList Written(const Sketch& s) const {
        const auto result = WriteSketchFile(path, s.objects, s.view);
        EXPECT_TRUE(result) << result.error().toStdString();
        return Text(path).split(u"\r\n"_s);
    }
    // A file with these lines as its objects.
    void Put(const QStringList& objects, const QString& scale = u"500"_s) {
        const QStringList head{u"[PARAMETERS]"_s, scale,       u"0.0000"_s,   u"0.0000"_s,
                               u"0.0000"_s,       u"0.0000"_s, u"[OBJECTS]"_s};
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(*platform::Encode((head + objects).join(u"\r\n"_s)));
    }
};

TEST_F(SketchFile, EmptySketchHasItsHeader) {
    const QStringList lines = Written(Sketch());
    EXPECT_EQ(lines.size(), 28 + 1);
    EXPECT_EQ(lines.mid(0, 9).join(u' '), u"[PARAMETERS] 500 0.0000 0.0000 0.0000 0.0000 [LAYERS] [Layer] 1");
    EXPECT_EQ(lines[27], u"[OBJECTS]");
}

TEST_F(SketchFile, DrawingComesBackAsItWas) {
    Sketch s;
    s.AddPoint(u"12a"_s, 5500100.25, 6500200.5, 101.25, true).Code = u"gr"_s;
    T_Line& border = s.AddLine({{10, 20}, {30, 20}, {30, 60}, {10, 20}});
    border.Name = u"123/4 ż"_s, border.BrushColor = 0xFF00, border.ContourHeight = 1, border.LineCode = 1;
    border.SetVertices({{10, 20, 101.123}, {30, 20, -5}, {30, 60, 0}, {10, 20, 101.123}});
    const FontSetup font{.name = u"Arial"_s, .size = 8, .bold = true, .strikeout = true};
    for (const auto look : {T_Text::Background::Opaque, T_Text::Background::Plain, T_Text::Background::FixedSize})
        s.objects.Add(std::make_unique<T_Text>(1, 2, Angle::FromDegrees(180), look, font, u" pole 5 m² "_s, 2, 0xFF));
    s.objects.Add(std::make_unique<T_Arc>(PointXY{50, 50}, 5, PointXY{55, 50}, PointXY{50, 45}, kDrawing, 0xFF0000, 1));
    s.view.SetScale(250);

    const QStringList before = Written(s);
    Sketch back;
    const auto read = ReadSketchFile(path, back.objects, back.view);
    ASSERT_TRUE(read) << read.error().toStdString();
    EXPECT_EQ(Written(back), before);
    EXPECT_FALSE(back.objects.Modified);
    EXPECT_EQ(back.view.Scale(), 250);

    const T_Free_Point& point = *back.objects.FindPoint(u"12a"_s);
    EXPECT_EQ(point.Height, 101.25);
    EXPECT_TRUE(point.Typ);
    EXPECT_EQ(point.Code, u"gr");
    const T_Line& line = *back.objects.All<T_Line>().at(0);
    EXPECT_EQ(line.GetPoint(0).Z, 101.123);
    EXPECT_EQ(line.Name, u"123/4 ż");
    EXPECT_EQ(line.BrushColor, 0xFF00);
    const auto texts = back.objects.All<T_Text>();
    EXPECT_EQ(texts.at(0)->Text, u" pole 5 m² ");
    EXPECT_EQ(texts.at(1)->HideBackground, T_Text::Background::Plain);
    EXPECT_NEAR(texts.at(1)->Angle.Degrees(), 180, 1e-9);
    EXPECT_TRUE(texts.at(2)->Font.strikeout);
}

// The type of a point rides in the fourth decimal of its height.
TEST_F(SketchFile, HeightsKeepTheirMillimetres) {
    struct {
        double height;
        bool typ;
        double back;
    } cases[] = {
        {101.2505, false, 101.25}, {101.2509, true, 101.251}, {-5.123, true, -5.123}, {0, true, 0}, {0, false, 0}};
    for (const auto& c : cases) {
        Sketch s, back;
        s.AddPoint(u"1"_s, 1, 1, c.height, c.typ);
        Written(s);
        ASSERT_TRUE(ReadSketchFile(path, back.objects, back.view));
        const T_Free_Point& point = *back.objects.FindPoint(u"1"_s);
        EXPECT_EQ(point.Height, c.back) << c.height;
        EXPECT_EQ(point.Typ, c.typ) << c.height;
    }
}

TEST_F(SketchFile, ReadsOlderSketches) {
    const QStringList font{u"Arial"_s, u"8"_s, u"False"_s, u"False"_s, u"False"_s, u"False"_s};
    const QStringList place{u"1.0000"_s, u"2.0000"_s, u"2"_s, u"0"_s};
    QStringList lines{u"xyz"_s, u"9"_s};
    lines << QStringList{u"2"_s,      u"0"_s,      u"1.3000"_s, u"2"_s,      u"1"_s,
                         u"0.0000"_s, u"0.0000"_s, u"1"_s,      u"5.0000"_s, u"0.0000"_s}
          << place;
    lines << QStringList{u"4"_s, u"45.0000"_s, u"angle only"_s} << font << place;
    lines << QStringList{u"4"_s, u"180.0000"_s, u"upside down"_s} << font << place;
    lines << QStringList{u"4"_s, u"180.0000"_s, u"0.0000"_s, u"101.25"_s} << font << place;  // of a terrain model
    Put(lines);
    Sketch s;
    const auto read = ReadSketchFile(path, s.objects, s.view);
    ASSERT_TRUE(read) << read.error().toStdString();
    ASSERT_EQ(s.objects.Count(), 4);
    EXPECT_EQ(s.objects.All<T_Line>().at(0)->ContourHeight, T_Line::kNoHeight);
    using enum T_Text::Background;
    const std::tuple<QString, double, T_Text::Background> texts[] = {
        {u"angle only"_s, 45, Opaque}, {u"upside down"_s, 180, Opaque}, {u"101.25"_s, 0, Plain}};
    for (int i = 0; i < 3; ++i) {
        const T_Text& text = *s.objects.All<T_Text>().at(i);
        EXPECT_EQ(text.Text, std::get<0>(texts[i]));
        EXPECT_NEAR(text.Angle.Degrees(), std::get<1>(texts[i]), 1e-9);
        EXPECT_EQ(text.HideBackground, std::get<2>(texts[i]));
    }
}

TEST_F(SketchFile, DamageIsNamedAndTheOpenDrawingStays) {
    const QStringList point{u"0"_s, u"1"_s, u"101.2500"_s, {}, u"1.0000"_s, u"2.0000"_s, u"3"_s, u"0"_s};
    QStringList damaged = point;
    damaged[5] = u"nan"_s;
    struct {
        QStringList objects;
        QString scale, error;
    } cases[] = {{point + damaged, u"500"_s, u"Linia 21: „nan”"_s},
                 {point.mid(0, 6), u"500"_s, u"Linia 13: plik jest ucięty"_s},
                 {{u"2"_s, u"0"_s, u"1.3"_s, u"0.0"_s, u"2000000000"_s}, u"500"_s, u"Linia 12: plik jest ucięty"_s},
                 {point, u"0"_s, u"Linia 2: skala"_s}};
    for (const auto& c : cases) {
        Put(c.objects, c.scale);
        Sketch s;
        s.AddPoint(u"open"_s, 1, 1);
        const auto read = ReadSketchFile(path, s.objects, s.view);
        ASSERT_FALSE(read) << c.error.toStdString();
        EXPECT_TRUE(read.error().contains(c.error)) << read.error().toStdString();
        EXPECT_TRUE(read.error().startsWith(u"Błąd przy odczycie danych z pliku"));
        EXPECT_EQ(s.Numbers(), QStringList(u"open"_s));
        EXPECT_TRUE(s.objects.CanUndo() && s.objects.Modified);
        EXPECT_EQ(s.view.Scale(), 500);
    }
}

TEST_F(SketchFile, IsWrittenWholeOrNotAtAll) {
    Sketch s, back;
    s.drawing.TextOut(1, 1, u"two\nlines"_s);
    Written(s);
    Written(s);
    EXPECT_TRUE(QFile::exists(folder.filePath(u"szkic.BAK"_s)));
    EXPECT_FALSE(WriteSketchFile(folder.filePath(u"none/szkic.tsp"_s), s.objects, s.view));
    s.AddPoint(u"later"_s, 1, 1);
    s.AddLine({{0, 0}, {std::nan(""), 0}});
    EXPECT_FALSE(WriteSketchFile(path, s.objects, s.view)) << "no reader would take it";
    ASSERT_TRUE(ReadSketchFile(path, back.objects, back.view));
    ASSERT_EQ(back.objects.Count(), 1);
    EXPECT_EQ(back.objects.All<T_Text>().at(0)->Text, u"two lines");
}

// Whatever a damaged file holds, it is refused with its line, or it can be shown and stored.
TEST_F(SketchFile, SurvivesAnyDamage) {
    platform::ScriptedPrompts prompts;
    std::mt19937 random(1);
    Sketch whole;
    for (int i = 0; i < 12; ++i) whole.AddAnything(random);
    const QStringList lines = Written(whole).mid(28);
    const QStringList junk =
        u"|x|0|1|2|4|5|-1|180|2147483647|-2147483648|99999999999999.0|1e308|nan|Heights 1"_s.split(u'|');
    int taken = 0;
    for (int round = 0; round < 300; ++round) {
        QStringList damaged = lines;
        const int at = random() % lines.size(), how = random() % 8;
        if (how == 0) damaged.removeAt(at);
        if (how == 1) damaged.resize(at);
        if (how > 1) damaged[at] = junk[random() % junk.size()];
        Put(damaged);
        Sketch s;
        s.view.Resize({200, 150});
        if (const auto read = ReadSketchFile(path, s.objects, s.view); !read) {
            EXPECT_TRUE(read.error().contains(u"Linia "));
            continue;
        }
        ++taken;
        s.Picture();
        s.view.SetWindow(1100, 1100, 1);
        s.Picture();
        s.objects.FindItem(s.view, {100, 75});
        Written(s);
    }
    EXPECT_GT(taken, 50);
}

// Every state that a step leaves is met again, however the walk goes back and forth.
TEST_F(SketchFile, IsTheSameAfterUndoAndRedo) {
    std::mt19937 random(2);
    Sketch s;
    const auto any = [&]() -> T_Node& { return *s.objects.GetItems(random() % s.objects.Count()); };
    const auto change = [&] {
        const int what = s.objects.Count() < 3 ? 0 : random() % 8;
        if (what < 4) return s.AddAnything(random);
        T_Node& node = any();
        if (what == 4) return void(s.objects.Remove(node));
        if (what == 5) return node.Selected = any().Selected = true, void(s.objects.RemoveSelectedNode());
        s.objects.AddUndo(node, udModify);
        node.X += 1;
        if (auto* line = dynamic_cast<T_Line*>(&node))
            line->AddVertex({1, 2, 3}), line->Name += u'+', ++line->BrushColor;
    };
    std::vector<QStringList> states{Written(s)};
    size_t now = 0;
    for (int move = 0; move < 400; ++move) {
        const int what = random() % 3;
        if (what == 0) {
            const int changes = random() % 2 ? 1 : 6;
            std::optional<UndoStep> step;
            if (changes > 1) step.emplace(s.objects);
            for (int i = 0; i < changes; ++i) change();
            states.resize(++now);
            states.push_back(Written(s));
        }
        for (int i = random() % 4; what == 1 && i > 0; --i) s.objects.Undo(), now -= now > 0;
        for (int i = random() % 8; what == 2 && i > 0; --i) s.objects.Redo(), now += now + 1 < states.size();
        ASSERT_EQ(Written(s), states[now]) << move;
        ASSERT_EQ(s.objects.CanUndo(), now > 0);
        ASSERT_EQ(s.objects.CanRedo(), now + 1 < states.size());
    }
    EXPECT_GT(now, 10u);

    Sketch back;
    ASSERT_TRUE(ReadSketchFile(path, back.objects, back.view));
    EXPECT_EQ(Written(back), states[now]);
    while (now > 0) {
        s.objects.Undo();
        ASSERT_EQ(Written(s), states[--now]);
    }
}

TEST_F(SketchFile, DxfHoldsEveryObject) {
    Sketch s;
    s.objects.Add(std::make_unique<T_Free_Point>(u"1"_s, 5.254, 7.5, 1.506, QString(), kDrawing, 0x0000FF, false));
    s.AddLine({{0, 0}, {1, 2}}).LineCode = 1;
    s.AddLine({{0, 0}});
    s.drawing.Font = {.name = u"Arial"_s, .size = 10};
    s.drawing.TextOut(10, 20, u"m²"_s);
    s.drawing.Okrag(50, 60, 5);
    s.drawing.Luk(0, 0, 0, -10, 10, 0, {});  // from west to north
    ASSERT_TRUE(WriteSketchDxf(path, s.objects, s.view));
    const QString dxf = Text(path).replace(u"\r\n"_s, u"|"_s);
    const QString entities = dxf.section(u"ENTITIES|"_s, 1);
    EXPECT_EQ(entities,
              u"  0|POINT|  8|0| 62|1| 10|7.5000| 20|5.2540| 30|1.5060|"
              u"  0|POLYLINE|  8|0| 62|7| 66|1| 70|0| 39|0.000130|  6|1|"
              u"  0|VERTEX|  8|0| 10|0.0000| 20|0.0000| 30|0|  0|VERTEX|  8|0| 10|2.0000| 20|1.0000| 30|0| 0|SEQEND|"
              u"  0|TEXT|  8|0| 62|7| 10|20.0000| 20|8.2332| 40|1.7668| 50|0.0000|  1|m\\U+00B2|"
              u"  0|CIRCLE|  8|0| 62|7| 10|60.0000| 20|50.0000| 40|5.0000|"
              u"  0|ARC|  8|0| 62|7| 39|0.13| 10|0.0000| 20|0.0000| 40|5.0000| 50|90.00000| 51|-180.00000|"
              u"  0|ENDSEC|  0|EOF|");
    EXPECT_TRUE(dxf.contains(u"  9|$DWGCODEPAGE|  3|ANSI_1250|  0|ENDSEC|  0|SECTION|  2|TABLES|  0|TABLE|  2|VPORT|"));
    EXPECT_TRUE(dxf.contains(u"  0|LTYPE|  2|1|")) << "the dotted line's style";
}

TEST_F(SketchFile, DxfTextsStandWhereTheSketchHasThem) {
    struct {
        int system;
        double degrees;
        QString text, groups;
        int layer = kDescriptions;
        T_Text::Background look = T_Text::Background::Plain;
    } cases[] = {{0, 90, u"12.5^g"_s, u" 10|21.7668| 20|10.0000| 40|1.7668| 50|90.0000|  1|12.5g|"_s},
                 {0, 180, u"12.5^o"_s, u" 10|20.0000| 20|11.7668| 40|1.7668| 50|180.0000|  1|12.5°|"_s},
                 {9, 0, u"Łąka"_s, u" 20|10.0000| 40|1.7668| 50|0.0000|  1|Łąka|"_s},
                 {9, 0, u"12^1"_s, u"  1|12^ 1|"_s, kNumbers, T_Text::Background::FixedSize}};
    for (const auto& c : cases) {
        Sketch s;
        s.setup.nr_strefy = c.system;
        s.objects.Add(
            std::make_unique<T_Text>(10, 20, Angle::FromDegrees(c.degrees), c.look, FontSetup(), c.text, c.layer, 0));
        ASSERT_TRUE(WriteSketchDxf(path, s.objects, s.view));
        EXPECT_TRUE(Text(path).replace(u"\r\n"_s, u"|"_s).contains(c.groups)) << c.text.toStdString();
    }
}

}  // namespace
}  // namespace fieldor
