#include "COMMON/CAD/bridge/ActiveProperties.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/DrawingHelpers.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"

namespace cad {
using namespace drawing;
namespace {

// ------------------------------------------------------------------------------------------------- AutoCAD family

// Makes an object and shapes it. Empty when that failed; nothing half made stays, so another road can be taken.
HostValue AcadAdd(const std::function<HostValue(const HostValue& space)>& create,
                  const std::function<void(const HostValue& object)>& shape = nullptr) {
    HostValue object;
    if (!ByObjects([&] { object = create(AcadSpace()); }) || object.IsEmpty()) return {};
    CadFixNewObjectProps(object);
    if (shape && !Try([&] { shape(object); })) {
        Try([&] { object("Delete"); });
        return {};
    }
    Try([&] { object("Update"); });
    return object;
}

bool TakesVertexLists() { return Bridge().CadVersion != kGstarcad2021 && Bridge().CadVersion != kGstarcad2023; }

void SetPointObject(const HostValue& item, const TCadPoint3D& point) {
    item.Put("x", point.X);
    item.Put("y", point.Y);
    item.Put("z", 0.0);
}

HostValue IcadPoints(Vertices vertices) {
    const HostValue library = Bridge().CadApplication["Library"];
    HostValue points = library("CreatePoints");
    const bool appended = Try([&] {
        for (int index = Bridge().ItemIndexBase; const TCadPoint3D& vertex : vertices) {
            points("Add");
            SetPointObject(points("Item", index++), vertex);
        }
    });
    if (appended) return points;
    // Some hosts count from 0 and add in front.
    points = library("CreatePoints");
    for (auto vertex = vertices.rbegin(); vertex != vertices.rend(); ++vertex) {
        points("Add");
        SetPointObject(points("Item", 0), *vertex);
    }
    return points;
}

HostValue AcadVertexList(Vertices vertices) {
    HostValue points;
    if (Bridge().HasPointObjects() && Try([&] { points = IcadPoints(vertices); })) return points;
    HostArray numbers;
    for (const TCadPoint3D& vertex : vertices) numbers.insert(numbers.end(), {vertex.X, vertex.Y, 0.0});
    return numbers;
}

bool AcadAddPolyline(Vertices vertices, const std::function<void(const HostValue&)>& shape = nullptr) {
    const auto create = [&](const HostValue& space) { return space("AddPolyLine", AcadVertexList(vertices)); };
    return TakesVertexLists() && !AcadAdd(create, shape).IsEmpty();
}

int AcadLine(const TCadPoint3D& a, const TCadPoint3D& b) {
    const HostValue line = AcadAdd(
        [&](const HostValue& space) { return space("AddLine", CadMakePointVariant(a), CadMakePointVariant(b)); });
    if (line.IsEmpty()) return CadSendCommand(CommandLine("{}_LINE {4z} {4z}\r\r", Prefix(), a, b));
    AcadCollect(line, [&] { return TCadRect3D{a, b}; });
    return 1;
}

int AcadPoint(const TCadPoint3D& point) {
    const auto add = [&](const char* method) {
        return !AcadAdd([&](const HostValue& space) { return space(method, CadMakePointVariant(point)); }).IsEmpty();
    };
    if (add("AddPoint") || (Bridge().IsIcad() && add("AddPointEntity"))) return 1;
    return CadSendCommand(CommandLine("{}_POINT {6z}\r", Prefix(), point));
}

struct Multiline {
    int justification;
    QString style;
    double scale = 1;
};

std::optional<Multiline> ActiveMultiline() {
    const QString& style = Bridge().Pen.LastLineStyle;
    if (style.size() <= 2 || style[0] != u'#' || !style[1].isDigit()) return std::nullopt;
    return Multiline{style[1].digitValue(), style.mid(2)};
}

bool AcadAddMultiline(Vertices vertices, const Multiline& line) {
    const auto create = [&](const HostValue& space) {
        CadSetSystemVariable("CMLJUST", line.justification);
        CadSetSystemVariable("CMLSCALE", line.scale);
        CadSetSystemVariable("CMLSTYLE", line.style);
        return space("AddMLine", AcadVertexList(vertices));
    };
    const auto shape = [&](const HostValue& object) {
        Try([&] { object.Put("MLineScale", line.scale); });
        Try([&] { object.Put("Justification", line.justification); });
    };
    return TakesVertexLists() && !AcadAdd(create, shape).IsEmpty();
}

int AcadMultiline(Vertices vertices, const Multiline& line) {
    if (AcadAddMultiline(vertices, line)) return 1;
    CommandLine command("{}\r", AcadMultilineCommand(line.justification, line.style, line.scale));
    for (const TCadPoint3D& vertex : vertices) command.Add("{4} ", vertex);
    return CadSendAnswers(command.Add("\r"));
}

int AcadPolyline(Vertices vertices) {
    if (const auto multiline = ActiveMultiline(); multiline && AcadMultiline(vertices, *multiline) > 0) return 1;
    if (AcadAddPolyline(vertices)) return 1;
    CommandLine command("_PLINE");
    for (const TCadPoint3D& vertex : vertices) command.Add(" {4}", vertex);
    return CadSendAnswers(command.Add("\r\r"));
}

struct Polyarc {
    TCadPoint3DArray vertices;
    std::span<const double> bulges;
    bool isClosed;

    double Bulge(int i) const { return size_t(i) < bulges.size() ? bulges[i] : 0; }
    TCadPoint3DArray Chords() const {
        return PolyarcToPolyline(vertices, isClosed, std::bind_front(&Polyarc::Bulge, this), kChordDeviation);
    }
};

int AcadPolyarc(const Polyarc& line) {
    const auto shape = [&](const HostValue& object) {
        if (line.isClosed) object.Put("closed", true);
        const int segments = int(line.vertices.size()) - !line.isClosed;
        for (int i = 0; i < segments; ++i)
            if (line.Bulge(i) != 0) object("SetBulge", i, line.Bulge(i));
    };
    if (AcadAddPolyline(line.vertices, shape)) return 1;
    CommandLine command("_PLINE");
    for (const TCadPoint3D& vertex : line.Chords()) command.Add(" {3}", vertex);
    return CadSendAnswers(line.isClosed ? command.Add(" _C\r") : command.Add("\r\r"));
}

int AcadRectangle(const TCadPoint3D& a, const TCadPoint3D& b) {
    const TCadPoint3D corners[] = {a, {a.X, b.Y}, b, {b.X, a.Y}};
    const bool isAllowed = !Bridge().IcadRestricted && Bridge().CadVersion != kProgecad2017;
    if (isAllowed && AcadAddPolyline(corners, [](const HostValue& line) { line.Put("closed", true); })) return 1;
    return CadSendCommand(CommandLine("{}_Rectangle {3}\r{3}\r", Prefix(), a, b));
}

int AcadEllipse(EllipticArc arc) {
    if (arc.secondaryRadius > arc.primaryRadius) {  // these hosts take no ratio above 1
        std::swap(arc.primaryRadius, arc.secondaryRadius);
        arc.rotation += 90;
        arc.start -= 90;
    }
    const auto create = [&](const HostValue& space) {
        const TCadPoint3D majorAxis = PolarDelta(Radians(arc.rotation), arc.primaryRadius);
        return space("AddEllipse", CadMakePointVariant(arc.center), CadMakePointVariant(majorAxis),
                     arc.secondaryRadius / arc.primaryRadius);
    };
    const auto cut = [&](const HostValue& ellipse) {
        if (arc.IsWhole()) return;
        const double end = arc.start + arc.sweep;
        ellipse.Put("StartAngle", NormalizeAngleAroundZero(Radians(std::min(arc.start, end))));
        ellipse.Put("EndAngle", NormalizeAngleAroundZero(Radians(std::max(arc.start, end))));
    };
    return !AcadAdd(create, cut).IsEmpty();
}

// --------------------------------------------------------------------------------------------------- MicroStation

bool UstnAddLine(const TCadPoint3D& a, const TCadPoint3D& b) {
    return ByObjects([&] {
        const HostValue line =
            Bridge().CadApplication("CreateLineElement2", nullptr, CadMakePointVariant(a), CadMakePointVariant(b));
        UstnAddOrCollect(line, [&] { return TCadRect3D{a, b}; });
    });
}

int UstnLine(const TCadPoint3D& a, const TCadPoint3D& b) {
    if (UstnAddLine(a, b)) return 1;
    return CadSendCommandEx(a.Z == 0 && b.Z == 0 ? Keyins("place line;xy={4};xy={4};nocommand", a, b)
                                                 : Keyins("place line;xy={4z};xy={4z};nocommand", a, b),
                            true);
}

// A line without length is MicroStation's point.
int UstnDot(const TCadPoint3D& point) {
    return UstnAddLine(point, point) ? 1 : CadSendCommand(Keyins("place point;xy={6z};nocommand", point));
}

int UstnPolyline(Vertices vertices) {
    if (ByObjects([&] { UstnActiveModel()("AddElement", UstnNewLineString(vertices)); })) return 1;
    Basic macro("Sub main\nDim Point As MbePoint\nMbeSendCommand \"place smartline\"\n");
    for (const TCadPoint3D& vertex : vertices)
        macro.Add("Point.x = {4}#\nPoint.y = {4}#\nPoint.z = 0.0#\nMbeSendDataPoint Point, 1%\n", vertex.X, vertex.Y);
    return UstnRunMacroAndWait(macro.Add("MbeStartDefaultCommand\nEnd Sub"));
}

int UstnPolyarc(const Polyarc& line) {
    TCadPoint3DArray corners = line.Chords();
    if (line.isClosed && corners.back() != corners.front()) corners.push_back(corners.front());
    return corners.size() < 2 ? 0 : UstnPolyline(corners);
}

int UstnEllipse(const EllipticArc& arc) {
    const bool done = ByObjects([&] {
        UstnAddAndRedraw(
            Bridge().CadApplication("CreateArcElement2", nullptr, CadMakePointVariant(arc.center), arc.primaryRadius,
                                    arc.secondaryRadius, UstnRotation(Radians(arc.rotation)),
                                    NormalizeAngle(Radians(arc.start)), Radians(arc.IsWhole() ? 360 : arc.sweep)));
    });
    if (done) return 1;
    if (!arc.IsWhole()) return UstnPolyline(arc.Chords());  // the tool draws only whole ones
    return UstnRunMacroAndWait(Basic(R"bas(Sub main
Dim startPoint As MbePoint
Dim point As MbePoint, point2 As MbePoint
MbeSetAppVariable "IGEN", "tcb->msToolSettings.igen.placeEllipseMode", 0&
MbeSendCommand "PLACE ELLIPSE ICON "
MbeSendCommand "IGEN CONSTRAIN PRIMARY {4}"
MbeSendCommand "IGEN CONSTRAIN SECONDARY {4}"
MbeSendCommand "IGEN CONSTRAIN ROTATION {4}"
point.x = {4}
point.y = {4}
point.z = {4}
MbeSendDataPoint point, 1%
MbeStartDefaultCommand
End Sub)bas",
                                     2 * arc.primaryRadius, 2 * arc.secondaryRadius, NormalizeAngle(arc.rotation, 360),
                                     arc.center.X, arc.center.Y, arc.center.Z));
}

// ------------------------------------------------------------------------------------------------ the other hosts

int TcadLine(const TCadPoint3D& a, const TCadPoint3D& b) {
    return TcadAdd("AddLineSingle", a.X, a.Y, a.Z, b.X, b.Y, b.Z);
}

int TcadEllipse(const EllipticArc& arc) {
    if (arc.IsWhole()) {
        const TCadPoint3D primary = arc.At(0), secondary = arc.At(90);
        return TcadAdd("AddEllipseRotatedEllipse", arc.center.X, arc.center.Y, 0.0, primary.X, primary.Y, 0.0,
                       secondary.X, secondary.Y, 0.0);
    }
    const TCadPoint3DArray corners = arc.Chords();
    for (size_t i = 1; i < corners.size(); ++i) TcadLine(corners[i - 1], corners[i]);
    return 1;
}

TCadPoint3DArray HostVertices(std::span<const double> north, std::span<const double> east, int count) {
    TCadPoint3DArray vertices(std::min({size_t(std::max(count, 0)), north.size(), east.size()}));
    for (size_t i = 0; i < vertices.size(); ++i) vertices[i] = HostPoint(north[i], east[i]);
    return vertices;
}

}  // namespace

int drawing::PlacePolyline(Vertices vertices) {
    if (vertices.size() < 2) return kTooFewVertices;
    if (!AreFinite(vertices)) return 0;
    return Take({.ustn = [&] { return UstnPolyline(vertices); }, .acad = [&] { return AcadPolyline(vertices); }});
}

int drawing::PlaceEllipse(const EllipticArc& arc) {
    if (!(arc.primaryRadius > 0 && arc.secondaryRadius > 0)) return 0;
    if (!AreFinite({&arc.center, 1}, {arc.primaryRadius, arc.secondaryRadius, arc.rotation, arc.start, arc.sweep}))
        return 0;
    return Take({.ustn = [&] { return UstnEllipse(arc); },
                 .acad = [&] { return AcadEllipse(arc); },
                 .tcad = [&] { return TcadEllipse(arc); }});
}

int CadPlaceLine(double X1, double Y1, double Z1, double X2, double Y2, double Z2) {
    const TCadPoint3D a = HostPoint(X1, Y1, Z1), b = HostPoint(X2, Y2, Z2);
    if (!AreFinite(std::array{a, b})) return 0;
    return Take({.ustn = [&] { return UstnLine(a, b); },
                 .acad = [&] { return AcadLine(a, b); },
                 .tcad = [&] { return TcadLine(a, b); },
                 .dcad =
                     [&] {
                         return DcadDraw("Line", {a, b});
                     },
                 .corel = [&] { return CorelCreate("CreateLineSegment", a.X, a.Y, b.X, b.Y); }});
}

int CadPlacePoint(double X, double Y, double Z) {
    const TCadPoint3D point = HostPoint(X, Y, Z);
    if (!AreFinite({&point, 1})) return 0;
    const auto noted = [](auto place) { return [=] { return NotingLastElement(place); }; };
    return Take({.ustn = noted([&] { return UstnDot(point); }),
                 .acad = noted([&] { return AcadPoint(point); }),
                 .tcad = noted([&] { return TcadAdd("AddDot", point.X, point.Y, point.Z); }),
                 .dcad = noted([&] { return DcadDraw("PointMark", {point}); })});
}

int CadPlacePolyline(std::span<const double> X, std::span<const double> Y, int Count) {
    return PlacePolyline(HostVertices(X, Y, Count));
}

int CadPlacePolyarc(std::span<const double> X, std::span<const double> Y, std::span<const double>,
                    std::span<const double> Bulges, int Count, bool Closed) {
    const Polyarc line{HostVertices(X, Y, Count), Bulges, Closed};
    if (line.vertices.size() < 2) return kTooFewVertices;
    if (!AreFinite(line.vertices, {std::reduce(Bulges.begin(), Bulges.end())})) return 0;
    return Take({.ustn = [&] { return UstnPolyarc(line); }, .acad = [&] { return AcadPolyarc(line); }});
}

int CadPlaceRectangle(double X1, double Y1, double X2, double Y2) {
    const TCadPoint3D a = HostPoint(X1, Y1), b = HostPoint(X2, Y2);
    if (!AreFinite(std::array{a, b})) return 0;
    const Keyins keyins("active fill off;place block orthogonal;xy={6};xy={6};null", a, b);
    return Take({.ustn = [&] { return CadSendCommandEx(keyins, true); },
                 .acad = [&] { return AcadRectangle(a, b); },
                 .tcad = [&] { return Try([&] { TcadAdd("AddLineRectangle", a.X, a.Y, 0.0, b.X, b.Y, 0.0); }); }});
}

int CadPlaceEllipse(double X, double Y, double Z, double PrimaryAxis, double SecondaryAxis, double Rotation,
                    double StartAngle, double SweepAngle) {
    return PlaceEllipse({HostPoint(X, Y, Z), PrimaryAxis / 2, SecondaryAxis / 2, Rotation, StartAngle, SweepAngle});
}

int CadPlaceCircle(double X, double Y, double Z, double Radius) {
    if (Radius <= 0 || !AreFinite({}, {X, Y, Z, Radius})) return 0;
    const EllipticArc circle{HostPoint(X, Y, Z), Radius, Radius};
    const auto acad = [&] {
        return AcadEllipse(circle)
                   ? 1
                   : CadSendCommand(CommandLine("{}_CIRCLE {4z} {4}\r", Prefix(), circle.center, Radius));
    };
    return Take(
        {.ustn = [&] { return UstnEllipse(circle); }, .acad = acad, .tcad = [&] { return TcadEllipse(circle); }});
}

}  // namespace cad
