#include "APPS/Fieldor/sketch/model/ObjectList.h"
#include "APPS/Fieldor/sketch/model/SketchFile.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextReader.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

using platform::ReadError;
using platform::TextReader;

// One value from each line. After the first that is wrong all others are 0 or empty, and Error tells of that one.
class Values {
public:
    std::optional<ReadError> Error;

    explicit Values(TextReader file) : fFile(std::move(file)) {}
    bool AtEnd() const { return Error || fFile.AtEnd(); }
    const TextReader& Rest() const { return fFile; }

    QString Text() {
        fLine = fFile.LineNumber();
        if (fFile.AtEnd()) Fail(u"plik jest ucięty"_s);
        return fFile.ReadLine();
    }
    bool Flag() { return Text() == u"True"; }
    double Real() { return Real(Text()); }
    double Real(const QString& text) {
        const auto number = platform::ReadNumber(text);
        return Checked(number && IsSound(*number) ? number : std::nullopt, text);
    }
    int Int() { return Int(Text()); }
    int Int(const QString& text) { return Checked(platform::ReadInt(text), text); }
    void Place(T_Node& node) {
        node.X = Real(), node.Y = Real();
        node.LayerNumber = Int(), node.Color = Int();
    }
    void Fail(const QString& what) {
        if (!Error) Error = ReadError{what, fLine};
    }

private:
    template <class T>
    T Checked(std::optional<T> value, const QString& text) {
        if (!value) Fail(u"„%1” nie jest właściwą liczbą"_s.arg(text.left(40)));
        return value.value_or(0);
    }

    TextReader fFile;
    int fLine = 0;
};

std::unique_ptr<T_Node> ReadFreePoint(Values& in) {
    const QString number = in.Text();
    const double tenths = std::round(in.Real() * 10000);  // of a millimetre; they tell whether the point has a circle
    const double height = std::trunc(tenths / 10) / 1000;
    auto point = std::make_unique<T_Free_Point>(number, 0, 0, height, in.Text(), 0, 0, std::fmod(tenths, 10) != 0);
    in.Place(*point);
    return point;
}

std::vector<T_Line_Point> ReadVertices(Values& in, int count) {
    std::vector<T_Line_Point> vertices;
    if (count < 0) in.Fail(u"ujemna liczba wierzchołków"_s);
    for (; count > 0 && !in.Error; --count) {
        if (in.Int() != 1) in.Fail(u"brak wierzchołka linii"_s);
        vertices.push_back({in.Real(), in.Real()});
    }
    return vertices;
}

std::unique_ptr<T_Node> ReadLine(Values& in) {
    auto line = std::make_unique<T_Line>(0, 0, 0, 0);
    line->LineCode = in.Int();
    line->Width = in.Real();
    QString count = in.Text();
    if (count.contains(u'.')) {  // old files have no height here
        line->ContourHeight = in.Real(count);
        count = in.Text();
    }
    line->SetVertices(ReadVertices(in, in.Int(count)));
    in.Place(*line);
    return line;
}

// Old texts have no display code: the angle comes first. Angles end at 180, codes begin there, so that at 180 the place
// of the first style flag decides.
bool BeginsWithAngle(double first, TextReader rest) {
    if (first != 180) return first < 180;
    for (int i = 0; i < 3; ++i) rest.SkipLine();
    const QString flag = rest.ReadLine();
    return flag == u"True" || flag == u"False";
}

std::unique_ptr<T_Node> ReadText(Values& in) {
    using enum T_Text::Background;
    auto look = Opaque;
    double angle = in.Real();
    if (!BeginsWithAngle(angle, in.Rest())) {
        look = angle == int(Opaque) ? Opaque : angle == int(FixedSize) ? FixedSize : Plain;
        angle = in.Real();
    }
    const QString text = in.Text();
    FontSetup font;
    font.name = in.Text();
    font.size = in.Int();
    for (bool* style : {&font.bold, &font.italic, &font.underline, &font.strikeout}) *style = in.Flag();
    auto label = std::make_unique<T_Text>(0, 0, Angle::FromDegrees(angle), look, font, text, 0, 0);
    in.Place(*label);
    return label;
}

std::unique_ptr<T_Node> ReadArc(Values& in) {
    auto arc = std::make_unique<T_Arc>(PointXY{}, 0, PointXY{}, PointXY{}, 0, 0);
    for (double* value : {&arc->X1, &arc->Y1, &arc->X2, &arc->Y2, &arc->X3, &arc->Y3, &arc->X4, &arc->Y4, &arc->Width})
        *value = in.Real();
    arc->Code = in.Int();
    in.Place(*arc);
    return arc;
}

// What older programs don't know of an object stands behind it.
void ReadExtra(Values& in, T_Node& node, const QString& text) {
    if (text.startsWith(u"Name ")) node.Name = text.sliced(5);
    if (node.kind != T_Node::Kind::Line) return;
    auto& line = static_cast<T_Line&>(node);
    if (text.startsWith(u"Fill ")) line.BrushColor = in.Int(text.sliced(5));
    if (!text.startsWith(u"Heights ")) return;
    const QStringList heights = text.sliced(8).split(u' ');
    std::vector<T_Line_Point> vertices = line.VertexList();
    if (size_t(heights.size()) != vertices.size()) return in.Fail(u"inna liczba wysokości niż wierzchołków"_s);
    for (size_t i = 0; i < vertices.size(); ++i) vertices[i].h = in.Real(heights[i]);
    line.SetVertices(std::move(vertices));
}

T_Object_List::Nodes ReadObjects(Values& in) {
    T_Object_List::Nodes nodes;
    while (!in.AtEnd()) {
        const QString text = in.Text();
        const auto tag = platform::ReadInt(text);
        if (!tag && !nodes.empty()) ReadExtra(in, *nodes.back(), text);
        if (tag == 0) nodes.push_back(ReadFreePoint(in));
        if (tag == 2) nodes.push_back(ReadLine(in));
        if (tag == 4) nodes.push_back(ReadText(in));
        if (tag == 5) nodes.push_back(ReadArc(in));
    }
    return nodes;
}

}  // namespace

std::expected<void, QString> ReadSketchFile(const QString& FileName, T_Object_List& ObjectList, T_Viewport& Viewport) {
    const auto failed = [](const ReadError& error) {
        return std::unexpected(u"Błąd przy odczycie danych z pliku\n"_s + error.Message());
    };
    auto file = TextReader::Open(FileName);
    if (!file) return failed(file.error());

    Values in(std::move(*file));
    in.Text();
    const int scale = in.Int();
    if (scale < 1) in.Fail(u"skala musi być większa od zera"_s);
    TerrainRect stored;
    for (double* value : {&stored.minx, &stored.miny, &stored.maxx, &stored.maxy}) *value = in.Real();
    while (!in.Error && in.Text() != u"[OBJECTS]") {
    }
    T_Object_List::Nodes nodes = ReadObjects(in);
    if (in.Error) return failed(*in.Error);

    ObjectList.RemoveList(std::move(nodes));
    Viewport.SetScale(scale);
    Viewport.minxv = stored.minx, Viewport.minyv = stored.miny;
    Viewport.maxxv = stored.maxx, Viewport.maxyv = stored.maxy;
    if (stored.Height() <= 0 || stored.Width() <= 0 || !Viewport.SetNewWindow(stored))
        Viewport.SetAllObjects(ObjectList);
    return {};
}

}  // namespace fieldor
