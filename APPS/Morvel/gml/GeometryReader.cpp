#include "APPS/Morvel/gml/GeometryReader.h"

#include <QRegularExpression>
#include <QScopedValueRollback>
#include <charconv>
#include <cmath>

#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/PointEntities.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using std::numbers::pi;

namespace morvel::gml {
namespace {

bool IsOneOf(QStringView name, std::initializer_list<QStringView> names) {
    return std::ranges::find(names, name) != names.end();
}

bool HoldsMembers(QStringView name) {
    return name.endsWith(u"Member") || name.endsWith(u"Members") ||
           IsOneOf(name, {u"segments", u"patches", u"baseCurve"});
}

bool OnlyDescribes(QStringView name) {
    return IsOneOf(name, {u"description", u"descriptionReference", u"identifier", u"name", u"metaDataProperty"});
}

// What every two further points add is an arc; a point that is left over, a straight piece.
Path PathThroughArcs(const cad::TCadPoint3DArray& points, cad::TCadPoint3DArray& middles) {
    Path path;
    size_t i = 0;
    for (; i + 2 < points.size(); i += 2) {
        const double sweep =
            cad::ArcFromThreePoints(points[i], points[i + 1], points[i + 2]).value_or(cad::Arc()).Sweep;
        if (sweep == 0 || std::abs(sweep) > 2 * pi - 1e-6) {  // no single bulge can say a full circle
            path.Vertices.push_back({points[i], std::tan(sweep / 8)});
            path.Vertices.push_back({points[i + 1], std::tan(sweep / 8)});
        } else {
            path.Vertices.push_back({points[i], std::tan(sweep / 4)});
            middles.push_back(points[i + 1]);
        }
    }
    for (; i < points.size(); ++i) path.Vertices.push_back({points[i]});
    return path;
}

EntityRef CircleOf(const TCadPoint3D& center, double radius) {
    const auto circle = std::make_shared<cad::CmCircleEntity>();
    circle->Set_InsertionPoint(center);
    circle->Set_Radius(radius);
    return circle;
}

EntityRef EntityOf(const cad::Arc& arc) {
    const auto entity = std::make_shared<cad::CmArcEntity>();
    entity->Set_InsertionPoint(arc.Center);
    entity->Set_Radius(arc.Radius);
    entity->Set_StartAngle(arc.Start);
    entity->Set_SweepAngle(arc.Sweep);
    return entity;
}

EntityRef OneOf(const std::vector<EntityRef>& parts) {
    return parts.empty() ? nullptr : parts.size() == 1 ? parts[0] : ComplexOf(parts);
}

EntityRef Chained(const std::vector<EntityRef>& parts, bool pointsToo) {
    const EntityRef all = OneOf(parts);
    const EntityRef chain = parts.size() > 1 ? cad::ComplexEntityToPolyarc(all, pointsToo) : nullptr;
    return chain ? chain : all;
}

// Pieces that miss each other are joined by straight lines.
EntityRef Closed(const EntityRef& ring) {
    if (!ring || cad::IsClosedShapeEx(*ring, false)) return ring;
    Path path;
    for (const EntityRef& part : PartsOf(ring)) {
        const cad::ChainLink next = PathOf(*part).Vertices;
        if (next.empty()) return nullptr;
        if (!path.Vertices.empty() && cad::SameCadPoint3D(path.Vertices.back().Point, next[0].Point))
            path.Vertices.pop_back();
        path.Vertices.insert(path.Vertices.end(), next.begin(), next.end());
    }
    path.Close();
    return path.Vertices.size() > 2 || path.HasArcs() ? LineOf(path, path.HasArcs()) : nullptr;
}

bool AskWhetherNorthIsFirst() {
    using platform::Prompts;
    return Prompts::The().Ask(
               u"Nie udało się określić kolejności współrzędnych w pliku GML.\n"
               "Kliknij [TAK] jeśli współrzędne są zapisane w kolejności geodezyjnej (północ, wschód),\n"
               "Kliknij [NIE] jeśli współrzędne są zapisane w kolejności matematycznej (wschód, północ)."_s,
               Prompts::Buttons::YesNo, Prompts::Icon::Warning) == Prompts::Answer::Yes;
}

}  // namespace

struct GeometryReader::Kind {
    QStringView Name;
    EntityRef (GeometryReader::*Read)();
};

const GeometryReader::Kind* GeometryReader::KindOf(QStringView name) {
    using R = GeometryReader;
    static constexpr Kind kinds[] = {{u"Point", &R::ReadPoint},
                                     {u"LineString", &R::ReadLine},
                                     {u"LineStringSegment", &R::ReadLine},
                                     {u"LinearRing", &R::ReadLinearRing},
                                     {u"Polygon", &R::ReadPolygon},
                                     {u"PolygonPatch", &R::ReadPolygon},
                                     {u"Rectangle", &R::ReadPolygon},
                                     {u"Triangle", &R::ReadPolygon},
                                     {u"Curve", &R::ReadCurve},
                                     {u"CompositeCurve", &R::ReadCurve},
                                     {u"OrientableCurve", &R::ReadCurve},
                                     {u"MultiCurve", &R::ReadCurve},
                                     {u"MultiLineString", &R::ReadCurve},
                                     {u"Ring", &R::ReadCurve},
                                     {u"Arc", &R::ReadArc},
                                     {u"ArcString", &R::ReadArcString},
                                     {u"ArcByCenterPoint", &R::ReadArcByCenter},
                                     {u"Circle", &R::ReadCircle},
                                     {u"CircleByCenterPoint", &R::ReadCircleByCenter},
                                     {u"Surface", &R::ReadSurface},
                                     {u"CompositeSurface", &R::ReadSurface},
                                     {u"MultiPoint", &R::ReadMultiPoint},
                                     {u"MultiSurface", &R::ReadCollection},
                                     {u"MultiPolygon", &R::ReadCollection},
                                     {u"MultiGeometry", &R::ReadCollection}};
    const auto found = std::ranges::find(kinds, name, &Kind::Name);
    return found == std::end(kinds) ? nullptr : found;
}

bool GeometryReader::Knows(QStringView name) { return KindOf(name); }

EntityRef GeometryReader::ReadGeometry() {
    const unsigned line = fXml.Line();
    const size_t omitted = OmittedLines.size();
    if (fSettings.gmlCs.isEmpty()) ApplySrsName(fXml.GetAttributeValue(u"srsName"));
    const QScopedValueRollback dimension(fDimension, DimensionHere());
    EntityRef entity;
    if (const Kind* kind = KindOf(fXml.GetLocalName()))
        entity = (this->*kind->Read)();
    else
        fXml.GoToEndElement();
    if (!entity && OmittedLines.size() == omitted) OmittedLines.push_back(line);
    return entity;
}

GeometryReader::Parts GeometryReader::ReadGeometryMembers() {
    Parts parts;
    while (fXml.NextChild()) {
        if (OnlyDescribes(fXml.GetLocalName())) {
            fXml.GoToEndElement();
        } else if (HoldsMembers(fXml.GetLocalName())) {
            if (!fXml.GetAttributeValue(u"href").isEmpty()) OmittedLines.push_back(fXml.Line());
            std::ranges::move(ReadGeometryMembers(), std::back_inserter(parts));
        } else if (const EntityRef member = ReadGeometry()) {
            std::ranges::move(PartsOf(member), std::back_inserter(parts));
        }
    }
    return parts;
}

// ------------------------------------------------------------------------------------------------------------- kinds

EntityRef GeometryReader::ReadPoint() {
    const Content content = ReadCoordinates();
    if (content.Points.size() != 1) return nullptr;
    const auto symbol = SymbolAt(content.Points[0]);
    if (!content.Description.isEmpty())
        symbol->Set_XDataString(
            ItemText(fSettings.RemovePrefixFromElementName ? u"description"_s : u"gml:description"_s,
                     EscapeText(content.Description)));
    return symbol;
}

EntityRef GeometryReader::ReadLine() {
    cad::TCadPoint3DArray points = ReadCoordinates().Points;
    if (points.size() < 2) return nullptr;
    const auto line = LineOf({}, false);
    line->Coordinates().Assign(std::move(points));
    return line;
}

EntityRef GeometryReader::ReadLinearRing() {
    const auto ring = As<cad::ICadModelPolylineEntity>(ReadLine());
    if (!ring) return nullptr;
    if (ring->Coordinates().IsClosed(cad::kSamePointTolerance)) ring->DeleteVertex(ring->CoordinatesCount() - 1);
    ring->Set_Closed(true);
    return ring->CoordinatesCount() > 2 ? ring : nullptr;
}

EntityRef GeometryReader::ReadArc() {
    cad::TCadPoint3DArray p = ReadCoordinates().Points;
    if (p.size() != 3) return nullptr;
    // Some write the middle of the arc last. In a ring that would tear the arc from its neighbours.
    const bool isMiddleLast = std::abs(p[0].DistanceHorizontal(p[2]) - p[2].DistanceHorizontal(p[1])) <= 1e-5;
    if (isMiddleLast && !fIsInPolygon) std::swap(p[1], p[2]);
    if (fSettings.KeepArcPoints) return LineOf(PathThroughArcs(p, ArcPoints), true);
    auto arc = cad::ArcFromThreePoints(p[0], p[1], p[2]);
    if (!arc) return nullptr;
    arc->Center.Z = p[1].Z;
    return EntityOf(*arc);
}

EntityRef GeometryReader::ReadArcString() {
    const cad::TCadPoint3DArray points = ReadCoordinates().Points;
    return points.size() < 2 ? nullptr : LineOf(PathThroughArcs(points, ArcPoints), true);
}

EntityRef GeometryReader::ReadCircle() {
    const cad::TCadPoint3DArray p = ReadCoordinates().Points;
    const auto arc = p.size() == 3 ? cad::ArcFromThreePoints(p[0], p[1], p[2]) : std::nullopt;
    if (!arc) return nullptr;
    ArcPoints.insert(ArcPoints.end(), p.begin(), p.end());
    return CircleOf(arc->Center, arc->Radius);
}

EntityRef GeometryReader::ReadCircleByCenter() {
    const Content c = ReadCoordinates();
    return c.Points.size() == 1 && c.Radius ? CircleOf(c.Points[0], *c.Radius) : nullptr;
}

EntityRef GeometryReader::ReadArcByCenter() {
    const Content c = ReadCoordinates();
    if (c.Points.size() != 1 || !c.Radius || !c.StartAngle || !c.EndAngle) return nullptr;
    // They are azimuths, so the arc that runs counter-clockwise begins at the end.
    const double from = cad::NormalizeAngle(pi / 2 - *c.EndAngle), to = cad::NormalizeAngle(pi / 2 - *c.StartAngle);
    return EntityOf({c.Points[0], *c.Radius, from, to > from ? to - from : to - from + 2 * pi});
}

EntityRef GeometryReader::ReadCurve() { return Chained(ReadGeometryMembers(), true); }

EntityRef GeometryReader::ReadPolygon() {
    const QScopedValueRollback inPolygon(fIsInPolygon, true);
    EntityRef outline;
    while (fXml.NextChild()) {
        const bool isOutline = IsOneOf(fXml.GetLocalName(), {u"exterior", u"outerBoundaryIs"});
        if (!isOutline && !(outline && IsOneOf(fXml.GetLocalName(), {u"interior", u"innerBoundaryIs"}))) {
            fXml.GoToEndElement();
            continue;
        }
        const EntityRef ring = Closed(OneOf(ReadGeometryMembers()));
        if (isOutline) outline = ring;
        if (isOutline || !ring) continue;
        if (!cad::IsPolylineEntity(*outline)) outline = LineOf(PathOf(*outline), true);  // a circle has no holes
        As<cad::ICadModelPolylineEntity>(outline)->Interiors()->AddObject(ring);
    }
    return outline;
}

EntityRef GeometryReader::ReadSurface() { return OneOf(ReadGeometryMembers()); }

EntityRef GeometryReader::ReadMultiPoint() {
    return Chained(ReadGeometryMembers(), fSettings.ConvertMultiPointToPolyline);
}

EntityRef GeometryReader::ReadCollection() {
    const Parts parts = ReadGeometryMembers();
    return parts.empty() ? nullptr : ComplexOf(parts);
}

// ------------------------------------------------------------------------------------------------------- coordinates

GeometryReader::Content GeometryReader::ReadCoordinates() {
    Content content;
    while (fXml.NextChild()) {
        const QStringView name = fXml.GetLocalName();
        if (IsOneOf(name, {u"pos", u"posList", u"coordinates"}))
            ReadPositions(content.Points, name != u"pos");
        else if (IsOneOf(name, {u"pointProperty", u"pointRep"}))
            std::ranges::copy(PointsOf(ComplexOf(ReadGeometryMembers())), std::back_inserter(content.Points));
        else if (name == u"radius")
            content.Radius = ReadNumber(QStringView(fXml.ReadText()).trimmed());
        else if (name == u"startAngle")
            content.StartAngle = ReadAngle();
        else if (name == u"endAngle")
            content.EndAngle = ReadAngle();
        else if (name == u"description")
            content.Description = fXml.ReadText();
        else
            fXml.GoToEndElement();
    }
    return content;
}

void GeometryReader::ReadPositions(cad::TCadPoint3DArray& points, bool isList) {
    if (fSettings.gmlCs.isEmpty()) ApplySrsName(fXml.GetAttributeValue(u"srsName"));
    const bool hasCommas = fXml.GetLocalName() == u"coordinates";
    size_t dimension = DimensionHere() == 3 ? 3 : 2;
    QString text = fXml.ReadText();
    if (hasCommas) {
        if (text.simplified().section(u' ', 0, 0).count(u',') == 2) dimension = 3;
        text.replace(u',', u' ');
    }
    QVarLengthArray<double, 64> numbers;
    const auto isBlank = [](QChar c) { return c <= u' '; };
    for (auto begin = text.cbegin(); (begin = std::find_if_not(begin, text.cend(), isBlank)) != text.cend();) {
        const auto end = std::find_if(begin, text.cend(), isBlank);
        numbers.append(ReadNumber({begin, end}));
        begin = end;
    }
    if (!isList && numbers.size() == 1) return points.push_back({0, 0, numbers[0]});
    if (!isList) dimension = numbers.size() == 3 ? 3 : 2;
    if (numbers.size() % dimension != 0) fXml.Refuse(u"niepełna lista współrzędnych"_s);
    if (points.empty()) points.reserve(numbers.size() / dimension);  // the entity keeps this very array
    for (qsizetype i = 0; i < numbers.size(); i += dimension)
        points.push_back(PointOf(numbers[i], numbers[i + 1], dimension == 3 ? numbers[i + 2] : 0));
}

double GeometryReader::ReadNumber(QStringView text) const {
    QVarLengthArray<char, 64> digits;
    for (const QChar c : text.mid(text.startsWith(u'+'))) digits.append(c == u',' ? '.' : c.toLatin1());
    double value = 0;
    const auto [end, error] = std::from_chars(digits.cbegin(), digits.cend(), value);
    if (error != std::errc() || end != digits.cend() || !std::isfinite(value))
        fXml.Refuse(u"\"%1\" nie jest liczbą"_s.arg(text.left(40)));
    return value;
}

double GeometryReader::ReadAngle() {
    const QString unit = fXml.GetAttributeValue(u"uom").toString().toLower();
    const bool isGon = unit.contains(u"gon") || unit.contains(u"grad") || unit.endsWith(u"9105");
    const bool isDegree = unit.contains(u"deg") || unit.endsWith(u"9102");
    return ReadNumber(QStringView(fXml.ReadText()).trimmed()) * (isGon ? pi / 200 : isDegree ? pi / 180 : 1);
}

int GeometryReader::DimensionHere() const {
    const QStringView given = fXml.GetAttributeValue(u"srsDimension");
    const int own = given.isEmpty() ? 0 : given.toInt();
    return own > 0 ? own : fDimension;
}

TCadPoint3D GeometryReader::PointOf(double first, double second, double z) {
    if (fSettings.gmlCsNotChecked)
        fSettings.GM_GeoCS ? ResolveAxisOrder(second, first) : ResolveAxisOrder(first, second);
    return fSettings.GM_GeoCS ? TCadPoint3D{second, first, z} : TCadPoint3D{first, second, z};
}

void GeometryReader::ApplySrsName(QStringView srsName) {
    if (!fSettings.gmlCs.isEmpty() || srsName.isEmpty()) return;
    static const QRegularExpression code(uR"((?:EPSG\b.*|/gml/srs/epsg\.xml)[:/#](\d+)$)"_s);
    const auto match = code.match(srsName.toString());
    fSettings.gmlCs = match.hasMatch() ? u"EPSG:"_s + match.captured(1) : srsName.toString();
    if (srsName.contains(u"/gml/srs/epsg.xml#")) fSettings.GM_GeoCS = fSettings.gmlCsNotChecked = false;
}

void GeometryReader::ResolveAxisOrder(double x, double y) {
    const QString named = misc::ProjectionNameFromEPSG(fSettings.gmlCs.section(u"EPSG:"_s, 1));
    const auto fits = [&](double north, double east) {
        const QString found = misc::FindProjectionNameByNE(north, east);
        return !found.isEmpty() && (fSettings.gmlCs.isEmpty() || found == named);
    };
    const bool asRead = fits(y, x), swapped = fits(x, y);
    const bool isTold = fSettings.gmlCs.isEmpty() ? asRead != swapped : asRead || swapped;
    if (!isTold)
        fSettings.GM_GeoCS = AskWhetherNorthIsFirst();
    else if (!asRead)
        fSettings.GM_GeoCS = !fSettings.GM_GeoCS;
    fSettings.gmlCsNotChecked = false;
}

}  // namespace morvel::gml
