#include <set>

#include "APPS/Fieldor/sketch/model/ObjectList.h"
#include "APPS/Fieldor/sketch/model/SketchFile.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"
#include "PLATFORM/text/DxfText.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

class Dxf : public platform::DxfText {
public:
    const T_Viewport& View;

    explicit Dxf(const T_Viewport& view) : View(view) {}
    void Entity(const char* name, const T_Node& node);
    void EndVertices() { fText += QStringLiteral(" 0\r\nSEQEND\r\n"); }
};

int ColorNumber(int color) {
    constexpr std::pair<int, int> kNumbers[] = {{0x0000FF, 1}, {0xFF00FF, 1}, {0x00FFFF, 2}, {0x24A0FD, 2},
                                                {0x008000, 3}, {0x000080, 3}, {0x008080, 3}, {0x004080, 3},
                                                {0xFFFF00, 4}, {0xFF0000, 5}, {0x800000, 5}, {0xE81CBF, 6}};
    const auto* found = std::ranges::find(kNumbers, color, &std::pair<int, int>::first);
    return found == std::end(kNumbers) ? 7 : found->second;
}

void Dxf::Entity(const char* name, const T_Node& node) {
    Add(0, name);
    Add(8, "0");
    Add(62, ColorNumber(node.Color));
}

void ExportDxf(Dxf& dxf, const T_Line& line) {
    if (line.VertexList().size() < 2) return;
    dxf.Entity("POLYLINE", line);
    dxf.Add(66, 1);
    dxf.Add(70, 0);
    dxf.Add(39, line.Width / 10000, 6);
    if (line.LineCode != 0) dxf.Add(6, line.LineCode);
    for (const T_Line_Point& vertex : line.VertexList()) {
        dxf.Add(0, "VERTEX");
        dxf.Add(8, "0");
        dxf.Place(line.X + vertex.x, line.Y + vertex.y, 4);
        dxf.Add(30, "0");
    }
    dxf.EndVertices();
}

// "^" begins a control character there.
QString WithoutMarks(const QString& text) {
    QString plain;
    ForEachPiece(text, [&](QStringView piece, bool raised) {
        constexpr QStringView kLetters = u"o23", kRaised = u"°²³";
        const qsizetype known = raised && piece.size() == 1 ? kLetters.indexOf(piece[0]) : -1;
        plain += known < 0 ? piece : kRaised.sliced(known, 1);
    });
    return plain.remove(u'^');
}

void ExportDxf(Dxf& dxf, const T_Text& text) {
    constexpr double kPointsPerMillimetre = 2.83, kScale = 500;
    const double height = text.Font.size / kPointsPerMillimetre / 1000 * kScale;
    double X = text.X, Y = text.Y;      // of its lower left corner
    if (dxf.View.Setup().MirrorRows())  // the sketch shows it turned, so that this was the upper right one
        text.MoveXY(X, Y, 0, -dxf.View.LettersOf(text.Font).PaperSize(text.Text).width() * kScale);
    else
        text.MoveXY(X, Y, -height, 0);
    dxf.Entity("TEXT", text);
    dxf.Place(X, Y, 4);
    dxf.Add(40, height, 4);
    dxf.Add(50, text.Angle.Degrees(), 4);
    dxf.Add(1, text.IsNumber() ? text.Text : WithoutMarks(text.Text));  // "12^1" is not 121
}

void ExportDxf(Dxf& dxf, const T_Free_Point& point) {
    dxf.Entity("POINT", point);
    dxf.Place(point.X, point.Y, 4);
    dxf.Add(30, point.Height, 4);
}

void ExportDxf(Dxf& dxf, const T_Arc& arc) {
    const Angle start = arc.StartAzimuth(), end = arc.EndAzimuth(), east = Angle::FromDegrees(90);
    dxf.Entity(start == end ? "CIRCLE" : "ARC", arc);
    if (start != end) dxf.Add(39, arc.Width / 10, 2);  // mapping programs would make a tube of a circle
    dxf.Place(arc.Centre().X, arc.Centre().Y, 4);
    dxf.Add(40, arc.Radius(), 4);
    if (start == end) return;
    dxf.Add(50, (east - start).Degrees(), 5);
    dxf.Add(51, (east - end).Degrees(), 5);
}

// Lines name their style by its code, and a file that uses a style which it doesn't define is a damaged one.
void AddLineTypes(Dxf& dxf, const T_Object_List& objects) {
    constexpr double kDot = 0.25, kGap = 0.35;  // metres
    std::set<int> codes;
    for (const T_Line* line : objects.All<T_Line>()) codes.insert(line->LineCode);
    codes.erase(0);
    dxf.Table("LTYPE");
    for (const int code : codes) {
        const bool dotted = code == 1;
        dxf.Add(0, "LTYPE"), dxf.Add(2, code), dxf.Add(70, 0), dxf.Add(3, dotted ? "Kropkowana" : "Cienka");
        dxf.Add(72, int('A')), dxf.Add(73, dotted ? 2 : 0), dxf.Add(40, dotted ? kDot + kGap : 0, 2);
        if (dotted) dxf.Add(49, kDot, 2), dxf.Add(49, -kGap, 2);
    }
    dxf.Add(0, "ENDTAB");
}

void AddTables(Dxf& dxf, const T_Object_List& objects) {
    constexpr std::pair<int, int> kView[] = {
        {70, 0}, {10, 0}, {20, 0}, {11, 1},   {21, 1}, {13, 0}, {23, 10},   {14, 10}, {24, 10}, {15, 10}, {25, 10},
        {16, 0}, {26, 0}, {36, 1}, {17, 0},   {27, 0}, {37, 0}, {40, 1000}, {41, 2},  {42, 50}, {43, 0},  {44, 0},
        {50, 0}, {51, 0}, {71, 0}, {72, 100}, {73, 1}, {74, 1}, {75, 0},    {76, 0},  {77, 0},  {78, 0}};
    dxf.Section("TABLES");
    dxf.Table("VPORT");
    dxf.Add(0, "VPORT");
    dxf.Add(2, "*ACTIVE");
    for (const auto& [code, value] : kView) dxf.Add(code, value);
    dxf.Add(0, "ENDTAB");
    AddLineTypes(dxf, objects);
    dxf.Table("LAYER"), dxf.Add(0, "ENDTAB");
    dxf.Add(0, "ENDSEC");
}

}  // namespace

std::expected<void, QString> WriteSketchDxf(const QString& FileName, const T_Object_List& ObjectList,
                                            const T_Viewport& Viewport) {
    Dxf dxf(Viewport);
    dxf.Header();
    AddTables(dxf, ObjectList);
    dxf.Section("BLOCKS"), dxf.Add(0, "ENDSEC");
    dxf.Section("ENTITIES");
    for (const auto& node : ObjectList) Visit(*node, [&](const auto& object) { ExportDxf(dxf, object); });
    dxf.Add(0, "ENDSEC");
    dxf.Add(0, "EOF");
    return platform::WriteFile(FileName, dxf.Bytes());
}

}  // namespace fieldor
