// The elements of MicroStation's BASIC.
//
// The record of an MbeElement holds the way down to where it stands: parts[0] is the element itself, and inside a
// complex element there follow the list of its siblings, its header, and so on upwards.
#include "COMMON/CAD/geometry/CadPointList.h"
#include "COMMON/CAD/standin/core/Geometry.h"
#include "COMMON/CAD/standin/ustn/Fence.h"
#include "COMMON/CAD/standin/ustn/UstnElements.h"

namespace cad::standin::dgn {
namespace {

constexpr int kSuccess = 0, kFailure = -1, kPlace = 90;
constexpr int kBeyondLast = 1'000'000'000;

Record& Current(Call c) { return c.self->parts.empty() ? throw HostError("no element was read") : *c.self->parts[0]; }

template <class T>
Member Reads(T (*read)(const Record&)) {
    return [read](Call c) -> HostValue { return read(Current(c)); };
}

Member Fills(std::function<HostValue(Call)> read) {
    return [read](Call c) {
        const HostValue value = read(c);
        if (!value.IsEmpty()) c[0] = value;
        return value.IsEmpty() ? kFailure : kSuccess;
    };
}

// ---- Walking

struct LastRead {
    size_t index = 0;  // a walk through the file goes on from here
};

// File 0 is the active one, the others are its references.
const std::vector<Ref>& ElementsOfFile(const Drawing& drawing, int number) {
    if (number == 0) return drawing.entities;
    const std::vector<Ref> references = drawing.Table("REFERENCE");
    if (size_t(number - 1) >= references.size()) throw HostError("no such file");
    return references[number - 1]->parts;
}

int FileNumber(Call c) {
    Current(c);
    const std::vector<Ref> references = c.host.drawing.Table("REFERENCE");
    const auto found = std::ranges::find(references, c.self->parts.back()->owner, &Record::handle);
    return found == references.end() ? 0 : int(found - references.begin()) + 1;
}

// The element at that position, else the next one. Position 0 is that of the first.
HostValue FromFile(Call c) {
    const Drawing& drawing = c.host.drawing;
    const std::vector<Ref>& all = ElementsOfFile(drawing, c.Optional(1, 0).Int());
    const qint64 position = c[0].Int64();
    Ref element = drawing.ByHandle(position);
    if (!element || all.empty() || element->owner != all[0]->owner ||
        drawing.Entry(element->kind, element->Name()) == element) {
        const auto next = std::ranges::find_if(all, [&](const Ref& e) { return e->handle >= position; });
        if (next == all.end()) return kFailure;
        element = *next;
    }
    c.self->parts = {element};
    return int(element->handle);
}

HostValue EndOfFile(Call c) {
    const std::vector<Ref>& all = c.host.drawing.entities;
    if (all.empty()) return 1;
    Ref last = std::ranges::max(all, {}, &Record::handle);
    while (!last->parts.empty()) last = last->parts.back();
    return int(last->handle) + 1;
}

// It leads to the next element.
HostValue FileSize(Call c) {
    const std::vector<Ref>& all = ElementsOfFile(c.host.drawing, FileNumber(c));
    size_t& index = c.host.State<LastRead>().index;
    const Ref& element = c.self->parts.back();
    if (++index >= all.size() || all[index] != element) index = std::ranges::find(all, element) - all.begin();
    return int((index + 1 < all.size() ? all[index + 1]->handle : kBeyondLast) - element->handle);
}

// Behind the last one stands their header again.
HostValue NextSibling(std::vector<Ref>& way) {
    if (way.size() < 3) return kFailure;
    const size_t next = way[1]->Get(kPlace).Int() + 1;
    if (next >= way[1]->parts.size()) {
        way.erase(way.begin(), way.begin() + 2);
        return kFailure;
    }
    way[1]->Set(kPlace, int(next));
    way[0] = way[1]->parts[next];
    return kSuccess;
}

HostValue NextElement(Call c) {
    return IsComplex(Current(c)) ? NextSibling(c.self->parts) : throw HostError("only from a header");
}

HostValue NextComponent(Call c) {
    if (!IsComplex(Current(c))) return NextSibling(c.self->parts);
    const Ref siblings = std::make_shared<Record>("COMPONENTS", Groups{{kPlace, 0}});
    siblings->parts = ComponentsOf(c.host.drawing, Current(c));
    if (siblings->parts.empty() || c.self->parts.size() > 16) return kFailure;  // a block may hold itself
    c.self->parts.insert(c.self->parts.begin(), {siblings->parts[0], siblings});
    return kSuccess;
}

// ---- Geometry

HostValue Points(Call c) {
    HostArray points;
    std::ranges::transform(PointsOf(Current(c)), std::back_inserter(points), ValueOf);
    return points.empty() ? HostValue() : points;
}

HostValue Origin(Call c) {
    const auto origin = OriginOf(Current(c));
    return origin ? ValueOf(*origin) : HostValue();
}

HostValue Range(Call c) {
    const auto box = BoxOf(c.host.drawing, Current(c));
    return box ? HostArray{box->min.x, box->min.y, box->min.z, box->max.x, box->max.y, box->max.z} : HostValue();
}

HostValue Rotation(Call c) {
    if (c[0].Array().size() != 3) throw HostError("not a matrix");
    const HostArray m = MatrixOf(Current(c));
    return HostArray{HostArray{m[0], m[1], m[2]}, HostArray{m[3], m[4], m[5]}, HostArray{m[6], m[7], m[8]}};
}

HostValue String(Call c) { return TypeOf(Current(c)) == kText ? StringOf(Current(c)) : HostValue(); }

int LevelNumber(Call c) {
    const QString name = Current(c).Get(8, "0").Text();
    bool isNumber = false;
    if (const int number = name.toInt(&isNumber); isNumber) return number;
    const std::vector<Ref> levels = c.host.drawing.Table("LAYER");
    return int(std::ranges::find(levels, c.host.drawing.Entry("LAYER", name)) - levels.begin());
}

const Members kElement("MbeElement",
                       {
                           {"fromFile", FromFile},
                           {"fileSize", FileSize},
                           {"filePos", [](Call c) { return Current(c), int(c.self->parts.back()->handle); }},
                           {"componentFilePos", [](Call c) { return int(Current(c).handle); }},
                           {"fileNum", FileNumber},
                           {"isFromActiveModel", [](Call c) { return FileNumber(c) == 0; }},
                           {"isHeader", [](Call c) { return int(IsComplex(Current(c))); }},
                           {"nextElement", NextElement},
                           {"nextComponent", NextComponent},
                           {"type", [](Call c) { return int(TypeOf(Current(c))); }},
                           {"class", Constant(0)},
                           {"level", LevelNumber},
                           {"levelName", [](Call c) { return Current(c).Get(8, "0"); }},
                           {"color", Reads(ColorOf)},
                           {"weight", Reads(WeightOf)},
                           {"style", Reads(StyleOf)},
                           {"cellName", [](Call c) { return Current(c).Name(); }},
                           {"getRange", Fills(Range)},
                           {"getOrigin", Fills(Origin)},
                           {"getPoints", Fills(Points)},
                           {"getRotation", Fills(Rotation)},
                           {"primaryAxis", Reads(PrimaryAxisOf)},
                           {"secondaryAxis", Reads(SecondaryAxisOf)},
                           {"startAngle", Reads(StartAngleOf)},
                           {"sweepAngle", Reads(SweepAngleOf)},
                           {"getString", Fills(String)},
                           {"charWidth", Reads(CharacterWidthOf)},
                           {"charHeight", [](Call c) { return Current(c).Get(40, 0.0); }},
                           {"font", [](Call c) { return Current(c).Get(7, "").Text().toInt(); }},
                           {"justification", Reads(JustificationOf)},
                           {"display", Constant(kSuccess)},
                       });

const Members kDesign("BasicDgn", {{"endOfFile", EndOfFile}});

// ---- Sets

HostValue Take(Call c, std::vector<Ref> elements) {
    c.self->parts = std::move(elements);
    return c.self->parts.empty() ? kFailure : kSuccess;
}

// What lies wholly inside.
std::vector<Ref> Fenced(Call c) {
    const Fence& fence = c.host.State<Fence>();
    TPointList polygon;
    for (const Point& corner : fence.outline) polygon.AddPoint(corner.x, corner.y);
    const auto sticksOut = [&](const Outline& outline) {
        return std::ranges::any_of(ChordsOf(outline),
                                   [&](const Point& p) { return !polygon.IsPointInPolygon(p.x, p.y); });
    };
    std::vector<Ref> inside = c.host.drawing.entities;
    std::erase_if(inside, [&](const Ref& e) { return std::ranges::any_of(OutlinesOf(c.host.drawing, *e), sticksOut); });
    return inside;
}

HostValue FromFence(Call c) {
    if (!c.host.State<Fence>().isDefined) return kFailure;
    c.self->parts = Fenced(c);
    return kSuccess;
}

HostValue MemberAt(Call c, int place) {
    c.self->Set(kPlace, place);
    if (size_t(place) >= c.self->parts.size()) return kFailure;
    c[0] = HostArray{int(c.self->parts[place]->handle), 0};
    return kSuccess;
}

const Members kSet("MbeElementSet",
                   {
                       {"fromSelectionSet", [](Call c) { return Take(c, c.host.drawing.selection); }},
                       {"fromFence", FromFence},
                       {"getFirst", [](Call c) { return MemberAt(c, 0); }},
                       {"getNext", [](Call c) { return MemberAt(c, c.self->Get(kPlace, -1).Int() + 1); }},
                       {"clear", Does([](Call c) { c.self->parts.clear(), c.host.drawing.selection.clear(); })},
                   });
const Members kFence("UstnFence", {{"GetContents", [](Call c) { return Enumerator(c.host, Fenced(c)); }}});

const Members kConstants("Basic", {
                                      {"MBE_NormalDraw", Constant(0)},
                                      {"MBE_Erase", Constant(1)},
                                      {"MBE_Hilite", Constant(2)},
                                      {"MBE_CellLibraryHdr", Constant(1)},
                                      {"MBE_CellHeader", Constant(2)},
                                      {"MBE_Line", Constant(3)},
                                      {"MBE_LineString", Constant(4)},
                                      {"MBE_Shape", Constant(6)},
                                      {"MBE_TextNode", Constant(7)},
                                      {"MBE_Curve", Constant(11)},
                                      {"MBE_ComplexString", Constant(12)},
                                      {"MBE_Conic", Constant(13)},
                                      {"MBE_ComplexShape", Constant(14)},
                                      {"MBE_Ellipse", Constant(15)},
                                      {"MBE_Arc", Constant(16)},
                                      {"MBE_Text", Constant(17)},
                                      {"MBE_Surface", Constant(18)},
                                      {"MBE_Solid", Constant(19)},
                                      {"MBE_BSplinePole", Constant(21)},
                                      {"MBE_PointString", Constant(22)},
                                      {"MBE_Cone", Constant(23)},
                                      {"MBE_BSplineSurface", Constant(24)},
                                      {"MBE_BSplineBoundary", Constant(25)},
                                      {"MBE_BSplineKnot", Constant(26)},
                                      {"MBE_BSplineCurve", Constant(27)},
                                      {"MBE_BSplineWeight", Constant(28)},
                                      {"MBE_Dimension", Constant(33)},
                                      {"MBE_SharedCellDefinition", Constant(34)},
                                      {"MBE_SharedCell", Constant(35)},
                                      {"MBE_MultiLine", Constant(36)},
                                      {"MBE_Tag", Constant(37)},
                                      {"MBE_RasterHeader", Constant(87)},
                                      {"MBE_RasterComponent", Constant(88)},
                                      {"MBE_TableEntry", Constant(95)},
                                      {"MBE_TableHeader", Constant(96)},
                                      {"MBE_ViewGroup", Constant(97)},
                                      {"MBE_View", Constant(98)},
                                      {"MBE_LevelMask", Constant(99)},
                                      {"MBE_Reference", Constant(100)},
                                      {"MBE_MatrixHeader", Constant(101)},
                                      {"MBE_MatrixIntData", Constant(102)},
                                      {"MBE_MatrixDoubleData", Constant(103)},
                                      {"MBE_MeshHeader", Constant(105)},
                                      {"MBE_RefOverride", Constant(108)},
                                  });

}  // namespace
}  // namespace cad::standin::dgn
