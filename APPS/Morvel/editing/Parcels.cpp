#include "APPS/Morvel/editing/Parcels.h"

#include <QFile>
#include <QFileInfo>
#include <set>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polygonizer.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/GisCommons/kernel/Reduction2000.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Stepping;

namespace morvel {
namespace {

const QString kTitle = u"Obliczenia powierzchni"_s;

BoxTree TreeOfPoints(Vertices points) {
    std::vector<Box> boxes;
    for (const TCadPoint3D& p : points) boxes.push_back(Box::Around(p, p));
    return BoxTree(std::move(boxes));
}

Box BoxOfRing(Vertices ring) {
    const auto [min, max] = TPointListTools::GetBoundingBox(ring);
    return Box::Around(min, max);
}

bool Contains(const Parcel& parcel, const TCadPoint3D& p) {
    const auto holds = [&](const TCadPoint3DArray& ring) { return PointInPolygon(ring, p); };
    return holds(parcel.Outlines[0]) && std::none_of(parcel.Outlines.begin() + 1, parcel.Outlines.end(), holds);
}

// The lowest index among those near `box` that pass the test; -1 for none.
int FirstThat(const BoxTree& tree, const Box& box, const std::function<bool(int)>& test) {
    int first = -1;
    tree.AnyOf(box, [&](int i) {
        if ((first < 0 || i < first) && test(i)) first = i;
        return false;
    });
    return first;
}

// Boundaries for the polygon builder, which knows only segments. An arc goes in as chords, and what each cuts off is
// remembered, so that the areas are those of the arcs.
class BoundaryNet {
public:
    void Add(const ICadModelEntity& entity) {
        if (const auto* arc = dynamic_cast<const ICadModelArcEntity*>(&entity))
            AddArc({arc->Get_InsertionPoint(), arc->Get_Radius(), arc->Get_StartAngle(), arc->Get_SweepAngle()});
        else if (const auto* circle = dynamic_cast<const ICadModelCircleEntity*>(&entity))
            AddArc({circle->Get_InsertionPoint(), circle->Get_Radius(), 0, 2 * std::numbers::pi});
        else if (const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity))
            AddLine(*line);
    }

    const TNvPolygonizer::Polygons& Polygons() {
        if (!fArcs.empty()) {
            const BoxTree corners = TreeOfPoints(fCorners);
            for (const BoundaryArc& arc : fArcs) Trace(arc, corners);
        }
        fBuilder.CreatePolygons();
        return fBuilder.ResultPolygonsList();
    }

    bool IsCorner(const TCadPoint3D& p) const { return !fTracing.contains(NodeOf(p)); }

    double AreaOf(Vertices counterClockwise) const {
        double area = std::abs(TPointListTools::Area(counterClockwise));
        const Edges sides(counterClockwise, true);
        for (int i = 0; i < sides.Count(); ++i)
            if (const auto cut = fCutOff.find({NodeOf(sides.Start(i)), NodeOf(sides.End(i))}); cut != fCutOff.end())
                area += cut->second;
        return area;
    }

private:
    static constexpr double kNodesInMetre = 1e4, kDeviation = 0.001;
    using Node = std::pair<qint64, qint64>;
    struct BoundaryArc {
        Arc arc;
        TCadPoint3D from, to;
    };

    static Node NodeOf(const TCadPoint3D& p) {
        return {std::llround(p.X * kNodesInMetre), std::llround(p.Y * kNodesInMetre)};
    }

    void AddLine(const ICadModelPolylineEntity& line) {
        const auto* polyarc = dynamic_cast<const ICadModelPolyarcEntity*>(&line);
        const Edges sides(line.Coordinates(), line.Get_Closed());
        for (int i = 0; i < sides.Count(); ++i) {
            if (const auto arc = ArcFromBulge(sides.Start(i), sides.End(i), polyarc ? polyarc->GetBulge(i) : 0))
                fArcs.push_back({*arc, sides.Start(i), sides.End(i)});
            else
                fBuilder.AddVector(sides.Start(i), sides.End(i));
        }
        fCorners.insert(fCorners.end(), line.Coordinates().begin(), line.Coordinates().end());
        if (const auto holes = line.Interiors())
            for (const Ref<ICadModelEntity>& hole : *holes) Add(*hole);
    }

    void AddArc(const Arc& arc) {
        fArcs.push_back({arc, arc.At(arc.Start), arc.At(arc.Start + arc.Sweep)});
        fCorners.insert(fCorners.end(), {fArcs.back().from, fArcs.back().to});
    }

    // Always counter-clockwise and from corner to corner: two neighbours then give their common arc the same chords,
    // and a boundary that ends on it meets them.
    void Trace(BoundaryArc whole, const BoxTree& corners) {
        Arc& arc = whole.arc;
        if (arc.Sweep < 0) {
            arc = {arc.Center, arc.Radius, arc.Start + arc.Sweep, -arc.Sweep};
            std::swap(whole.from, whole.to);
        }
        std::map<double, TCadPoint3D> stops{{arc.Sweep, whole.to}};
        const auto [min, max] = ArcBoundingBox(arc);
        corners.AnyOf(Box::Around(min, max, kDeviation), [&](int i) {
            const double angle = NormalizeAngle(arc.Center.AzimuthTo(fCorners[i]) - arc.Start);
            if (std::abs(arc.Center.DistanceHorizontal(fCorners[i]) - arc.Radius) <= kDeviation &&
                std::min(angle, arc.Sweep - angle) * arc.Radius > kDeviation)
                stops.emplace(angle, fCorners[i]);
            return false;
        });
        double done = 0;
        for (const auto& [angle, corner] : stops) {
            AddChords({{arc.Center, arc.Radius, arc.Start + done, angle - done}, whole.from, corner});
            whole.from = corner;
            done = angle;
        }
    }

    void AddChords(const BoundaryArc& piece) {
        const auto& [arc, from, to] = piece;
        const double widest = 2 * std::acos(std::max(0.0, 1 - kDeviation / arc.Radius));
        const int count = int(std::clamp(std::ceil(arc.Sweep / widest), 1.0, 1e5));
        const double angle = arc.Sweep / count, cutOff = arc.Radius * arc.Radius * (angle - std::sin(angle)) / 2;
        TCadPoint3D last = from;
        for (int i = 1; i <= count; ++i) {
            const Node node = NodeOf(i == count ? to : arc.At(arc.Start + i * angle));
            const TCadPoint3D next =
                i == count ? to : TCadPoint3D{node.first / kNodesInMetre, node.second / kNodesInMetre};
            if (i < count) fTracing.insert(node);
            fBuilder.AddVector(last, next);
            fCutOff[{NodeOf(last), node}] = cutOff;
            fCutOff[{node, NodeOf(last)}] = -cutOff;
            last = next;
        }
    }

    TNvPolygonizer fBuilder;
    TCadPoint3DArray fCorners;
    std::vector<BoundaryArc> fArcs;
    std::set<Node> fTracing;
    std::map<std::pair<Node, Node>, double> fCutOff;  // what an area gains that has the chord as a side, run this way
};

// ---------------------------------------------------------------------------------------------------------- documents

QString TwoDecimals(double value) { return misc::FloatToStrFixedInv(value, 2); }
QString Hectares(double squareMetres) { return misc::FloatToStrFixedInv(squareMetres / 10'000, 4) + u" ha"_s; }

QString Columns(QStringList cells) {
    for (QString& cell : cells) cell = misc::PadStr(cell, 10);
    return cells.join(u'\t');
}

QStringList Summary(const Parcel& parcel) {
    const TCadPoint3DArray& outline = parcel.Outlines[0];
    const double area = misc::RoundToDigit(parcel.Area, 0);
    QStringList lines{u"Numer działki: "_s + parcel.Number, u"Powierzchnia analityczna: "_s + Hectares(area)};
    if (parcel.AreaOfHoles > 0) lines << u"Odjęto enklawy: "_s + Hectares(misc::RoundToDigit(parcel.AreaOfHoles, 0));
    const TCadPoint3D centre = TPointListTools::CenterOfMass(outline);
    if (const auto reduced = ReducedAreaIn2000Zone(parcel.Area, centre.X, centre.Y))
        lines << u"Powierzchnia zredukowana: "_s + Hectares(*reduced)
              << u"Poprawka odwzorowawcza: "_s + Hectares(area - *reduced);
    return lines << u"Obwód działki: "_s + TwoDecimals(TPointListTools::LengthHorizontal(outline, true));
}

void Describe(const Parcel& parcel, BoundaryPoints& points, AreaDocuments& to) {
    const TCadPoint3DArray& outline = parcel.Outlines[0];
    to.Report << Summary(parcel) << QString() << Columns({u"Numer"_s, u"X"_s, u"Y"_s, u"Czoł.obl."_s});
    QStringList vertices;
    for (size_t i = 0; i < outline.size(); ++i) {
        const gis::TGeoPoint p =
            parcel.IsCorner[i] ? points.At(outline[i]) : gis::TGeoPoint{u"?"_s, {}, outline[i].Y, outline[i].X};
        vertices << misc::PadStr(p.name, -20) + u' ' + misc::PadStr(TwoDecimals(p.X), -11) + u' ' +
                        misc::PadStr(TwoDecimals(p.Y), -11);
        if (!parcel.IsCorner[i]) continue;
        size_t next = i;
        do next = (next + 1) % outline.size();
        while (!parcel.IsCorner[next]);
        to.Report << Columns(
            {p.name, TwoDecimals(p.X), TwoDecimals(p.Y), TwoDecimals(outline[next].DistanceHorizontal({p.Y, p.X}))});
    }
    to.Report << QString() << QString();
    to.Batch << misc::PadStr(parcel.Number, -20) << u"  0.00  0.00"_s << QString::number(vertices.size() + 1)
             << vertices << vertices.front() << QString();
}

// -------------------------------------------------------------------------------------------------------- the command

void Check(const std::expected<void, QString>& done) {
    if (!done) throw std::runtime_error(done.error().toStdString());
}

void AppendLines(const QString& path, const QStringList& lines) {
    QFile before(path);
    if (before.exists() && !before.open(QIODevice::ReadOnly))
        Check(std::unexpected(path + u": "_s + before.errorString()));
    const QByteArray old = before.isOpen() ? before.readAll() : QByteArray();
    before.close();
    Check(platform::WriteFile(path, old + platform::EncodeReplacing(QString(lines.join(u"\r\n") + u"\r\n"_s))));
}

void Warn(const QString& text) { GetCadClientApplication()->MessageDlg(text, platform::Prompts::Icon::Warning, {}, 0); }

std::vector<Parcel> ParcelsOfLayers(const ICadModelEntities& drawing, const AreaOptions& options,
                                    const HostCommand& command) {
    std::vector<Ref<ICadModelEntity>> boundaries;
    std::vector<Ref<ICadModelTextEntity>> numbers;
    for (const Ref<ICadModelEntity>& entity : drawing) {
        if (IsLinearEntity(*entity) && entity->Get_LayerName() == options.BoundaryLayer) boundaries.push_back(entity);
        if (entity->Get_EntityType() == kText && entity->Get_LayerName() == options.NumberLayer)
            numbers.push_back(As<ICadModelTextEntity>(entity));
    }
    if (boundaries.empty() && numbers.empty()) {
        Warn(u"Brak zgodnych elementów"_s);
        return {};
    }
    command.Prompt(u"Wyszukiwanie działek..."_s);
    std::vector<Parcel> parcels = FindParcels(boundaries, numbers);
    command.Prompt(u"Analiza działek..."_s);
    if (parcels.empty()) Warn(u"Nie znaleziono żadnych powierzchni."_s);
    return parcels;
}

void AssignInputPoints(const QString& folder, const std::vector<Parcel>& parcels) {
    const QString input = folder + u"_input.txt"_s;
    if (!QFileInfo::exists(input)) return;
    const auto table = gis::CreateMemoryGeoTable();
    Check(table->ImportFile(input));
    if (table->IsEmpty()) return;
    const QStringList lines = AssignPointsToParcels(gis::GetGeoPointList(*table), parcels);
    Check(platform::WriteNotes(folder + u"_output.txt"_s, lines.join(u'\n') + u'\n'));
}

}  // namespace

std::vector<Parcel> FindParcels(const std::vector<Ref<ICadModelEntity>>& boundaries,
                                const std::vector<Ref<ICadModelTextEntity>>& numbers) {
    BoundaryNet net;
    for (const Ref<ICadModelEntity>& boundary : Stepping(kTitle, boundaries)) net.Add(*boundary);
    TCadPoint3DArray places;
    for (const auto& number : numbers) places.push_back(number->Get_InsertionPoint());
    const BoxTree texts = TreeOfPoints(places);

    std::vector<Parcel> parcels;
    for (const auto& polygon : Stepping(kTitle, net.Polygons())) {
        Parcel& parcel = parcels.emplace_back();
        parcel.Outlines.emplace_back(polygon->Outline.begin(), polygon->Outline.end());
        for (const TCadPoint3D& p : polygon->Outline) parcel.IsCorner.push_back(net.IsCorner(p));
        for (const TNvPolygonizer::Polygon* hole : polygon->Holes) {
            parcel.Outlines.emplace_back(hole->Outline.begin(), hole->Outline.end());
            parcel.AreaOfHoles += net.AreaOf(hole->Outline);
        }
        parcel.Area = net.AreaOf(polygon->Outline) - parcel.AreaOfHoles;
        const int text =
            FirstThat(texts, BoxOfRing(polygon->Outline), [&](int i) { return Contains(parcel, places[i]); });
        if (text >= 0) parcel.Number = numbers[text]->Get_TextString().simplified();
    }
    return parcels;
}

std::optional<double> ReducedAreaIn2000Zone(double area, double e, double n) {
    const qsizetype zone =
        QStringList{u"2000/5"_s, u"2000/6"_s, u"2000/7"_s, u"2000/8"_s}.indexOf(misc::FindProjectionNameByNE(n, e));
    if (zone < 0) return std::nullopt;
    return misc::RoundToDigit(gis::ReduceAreaFor2000Projection(5 + int(zone), n, e, area), 0);
}

QStringList AssignPointsToParcels(const std::vector<gis::TGeoPoint>& points, const std::vector<Parcel>& parcels) {
    std::vector<Box> boxes;
    for (const Parcel& parcel : parcels) boxes.push_back(BoxOfRing(parcel.Outlines[0]));
    const BoxTree tree(std::move(boxes));
    QStringList lines;
    for (const gis::TGeoPoint& point : Stepping(kTitle, points)) {
        if (!point.IsPlaced()) continue;
        const TCadPoint3D p{point.Y, point.X};
        const int found = FirstThat(tree, Box::Around(p, p), [&](int i) { return Contains(parcels[i], p); });
        lines << QStringList{point.name, TwoDecimals(point.X), TwoDecimals(point.Y),
                             found < 0 ? u"???"_s : parcels[found].Number}
                     .join(u' ');
    }
    return lines;
}

gis::TGeoPoint BoundaryPoints::At(const TCadPoint3D& corner) {
    gis::TGeoPoint rounded{u"?"_s, {}, misc::RoundToDigit(corner.Y, -2), misc::RoundToDigit(corner.X, -2)};
    // One that an earlier run has numbered stands in the table rounded.
    for (const gis::NearestQuery& place : {gis::NearestQuery{corner.Y, corner.X}, {rounded.X, rounded.Y}})
        if (const auto known = gis::FindNearestGeoPoint(fTable, place, kSamePointTolerance)) return *known;
    if (!NextNumber) return rounded;

    const auto [entry, isNew] = fNumberedAt.try_emplace({rounded.X, rounded.Y}, Numbered.size());
    if (isNew) {
        do rounded.name = std::exchange(*NextNumber, misc::IncrementNumberInText(*NextNumber));
        while (fTable.GetPointByName(rounded.name));
        Numbered.push_back(rounded);
    }
    return Numbered[entry->second];
}

AreaDocuments DescribeParcels(const std::vector<Parcel>& parcels, BoundaryPoints& points) {
    AreaDocuments documents{.Report = {u"OBLICZENIA POWIERZCHNI DZIAŁEK"_s, QString()}};
    for (const Parcel& parcel : Stepping(kTitle, parcels)) Describe(parcel, points, documents);
    return documents;
}

void ComputeParcelAreas(AreaOptions& options) {
    const HostCommand command(kTitle, HostCommand::kPaletteStays);
    const platform::Progress whole(kTitle);
    command.Prompt(u"Analiza rysunku..."_s);
    const Ref<ICadModelEntities> drawing = editing::ReadDrawing();
    if (drawing->IsEmpty()) return;
    std::vector<Parcel> parcels = ParcelsOfLayers(*drawing, options, command);
    if (parcels.empty()) return command.Prompt(u"Zakończono."_s);

    const QString folder = Morvel().GetReportsPath();
    AssignInputPoints(folder, parcels);
    if (options.OnlyWithNumber) std::erase_if(parcels, [](const Parcel& p) { return p.Number == kNoParcelNumber; });
    BoundaryPoints points(Morvel().Tables, options.NextPointNumber);
    const AreaDocuments documents = DescribeParcels(parcels, points);

    const QString report = folder + u"Obliczenia powierzchni.txt"_s, batch = folder + u"DZIALKI.txt"_s;
    Check(platform::WriteNotes(report, documents.Report.join(u'\n') + u'\n'));
    for (const gis::TGeoPoint& point : points.Numbered) Morvel().Tables.AddPoint(point);
    options.NextPointNumber = points.NextNumber;
    if (options.WritesBatch && !parcels.empty()) AppendLines(batch, documents.Batch);
    command.Prompt(u"Zakończono."_s);
    platform::OpenFile(report);
    if (options.WritesBatch && !parcels.empty()) platform::ShowInFolder(batch);
}

}  // namespace morvel
