#include "COMMON/CAD/parcels/UldkService.h"

#include <set>

#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/GisCommons/services/ParcelLookup.h"
#include "COMMON/Misc/async/BusMessages.h"
#include "COMMON/Misc/async/MessageBus.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using gis::kServiceCancelled, gis::kServiceOk, gis::kServiceRefused, gis::Outline;

namespace cad {
namespace {

using Downloader = gis::TMrvGeoportalDownloader;

const QString kMarkerId = u"{7821FF17-A903-48F3-BC52-20057E7DF053}"_s;
constexpr int kRetries = 20;
// In metres: how far behind a boundary the walk goes on, and how it feels its way over a gap.
constexpr double kStride = 1, kGapStride = 5;
constexpr double kBeside = 0.05;  // from a boundary to a probe for the neighbour

TCadPoint3D Swapped(const TCadPoint3D& p) { return {p.Y, p.X}; }

TCadPoint3DArray InModelAxes(const TPointList& points) {
    TCadPoint3DArray swapped;
    std::ranges::transform(points, std::back_inserter(swapped), Swapped);
    return swapped;
}

QString MakeLocalIdItem(const QString& identifier) { return u"id_localid="_s + identifier; }

void AppendParcelField(QString& attributes, const QString& key, const QString& value) {
    if (!value.isEmpty()) misc::AppendXDataValue(attributes, key, value);
}

QString ParcelAttributes(const QStringList& fields) {
    static const std::pair<QString, QString> names[] = {
        {u"NAZWA_WOJ"_s, u"voivodeship"_s}, {u"NAZWA_POWIATU"_s, u"county"_s}, {u"NAZWA_GMINY"_s, u"commune"_s},
        {u"NAZWA_OBREBU"_s, u"region"_s},   {u"NUMER_DZIALKI"_s, u"parcel"_s},
    };
    QString attributes = u"KOD=GPDZI"_s;
    const QString id = Downloader::Field(fields, u"id"_s);
    AppendParcelField(attributes, u"id_localid"_s, id);
    AppendParcelField(attributes, u"label"_s, id.section(u'.', -1));
    for (const auto& [key, field] : names) AppendParcelField(attributes, key, Downloader::Field(fields, field));
    return attributes;
}

Vertices Corners(const TPointList& ring) {
    return Vertices(ring).first(ring.size() - (ring.size() > 1 && ring.IsClosed()));
}

void MakeBoundary(ICadModelPolylineEntity& ring) {
    ring.Set_LayerName(kParcelLayer);
    ring.Set_Closed(true);
}

void AddParcelPolyline(ICadModelEntities& target, const QStringList& fields, const Outline& outline) {
    if (Corners(outline.Points).size() < 3) return;
    const Ref<ICadModelPolylineEntity> boundary = target.Add3DPoly(Corners(outline.Points));
    MakeBoundary(*boundary);
    boundary->Set_XDataString(ParcelAttributes(fields));
    for (const TPointList& enclave : outline.Enclaves)
        MakeBoundary(*boundary->Interiors()->Add3DPoly(Corners(enclave)));
}

// A host has no polylines with holes: they follow their parcel there as lines without attributes of their own.
std::vector<Outline> ParcelsOf(const ICadModelEntitiesCollection& drawing) {
    std::vector<Outline> parcels;
    for (const Ref<ICadModelEntity>& entity : drawing) {
        const auto line = As<const ICadModelPolylineEntity>(entity);
        if (!line || line->Get_LayerName() != kParcelLayer) continue;
        const QString attributes = line->Get_XDataString();
        if (!attributes.isEmpty() && !attributes.startsWith(u"LINK="))
            parcels.push_back({line->Coordinates()});
        else if (!parcels.empty())
            parcels.back().Enclaves.push_back(line->Coordinates());
    }
    return parcels;
}

template <class Visit>
void ForEachEdge(const Outline& outline, const Visit& visit) {
    const auto ofRing = [&](const TPointList& ring) {
        const Vertices corners = Corners(ring);
        for (size_t i = 0; i < corners.size(); ++i) visit(corners[i], corners[(i + 1) % corners.size()]);
    };
    ofRing(outline.Points);
    std::ranges::for_each(outline.Enclaves, ofRing);
}

// The points of the segment that lie `beyond` its crossings with the boundary, in their order.
TCadPoint3DArray PointsPastBoundary(const Outline& outline, const TCadPoint3D& from, const TCadPoint3D& to,
                                    double beyond) {
    std::set<double> stations;
    ForEachEdge(outline, [&](const TCadPoint3D& a, const TCadPoint3D& b) {
        const LineCrossing crossing = IntersectLines(from, to, a, b);
        if (crossing.Code == CrossingCode::OnBoth) stations.insert(from.DistanceHorizontal(crossing.Point) + beyond);
    });
    TCadPoint3DArray points;
    for (const double station : stations)
        if (station > 0 && station < from.DistanceHorizontal(to) - kZeroLength)
            points.push_back(PointAtDistance(from, to, station));
    return points;
}

// Beside the middle of each edge, and near its ends: a small neighbour may touch only those.
TCadPoint3DArray PointsBesideBoundary(const Outline& outline) {
    TCadPoint3DArray points;
    ForEachEdge(outline, [&](const TCadPoint3D& a, const TCadPoint3D& b) {
        const double length = a.DistanceHorizontal(b), nearEnd = std::min(2 * kBeside, length / 2);
        for (const double station : {length / 2, nearEnd, length - nearEnd})
            for (const double offset : {kBeside, -kBeside})
                points.push_back(PointFromStationOffset(a, b, station, offset));
    });
    return points;
}

}  // namespace

// One run of the service. Its points are in the model's axes, and the first failure ends it.
class TUldkServiceDzialki::Collection {
public:
    Collection(TUldkServiceDzialki& service, ICadModelEntities& target, QStringList* identifiers = nullptr)
        : fService(service), fTarget(target), fIdentifiers(identifiers) {}

    int Result() const { return fCode == kServiceOk && fParcels.Count() == 0 && fStep > 0 ? kServiceRefused : fCode; }

    // Takes the parcel at the point from the drawing, or else from the service.
    int Take(const TCadPoint3D& point, const gis::GoOnWaiting& goOn, bool* isGap = nullptr) {
        const gis::OutlineList& drawn = fService.DrawnParcels();
        if (const int index = drawn.IndexAt(point); index >= 0) {
            Add({u"id="_s + kMarkerId}, drawn[index]);
            return kServiceOk;
        }
        return Downloader::GetParcelAtPoint(point.X, point.Y, {}, std::bind_front(&Collection::Add, this), goOn, isGap);
    }

    void Walk(TPointList& line) {
        const TCadPoint3DArray route = InModelAxes(line);
        if (!Report(1, u"Rozpoczęcie pobierania..."_s)) return;
        for (int c = 0; c < line.Count() - 1 && fCode == kServiceOk; ++c) {
            const TCadPoint3D from = Swapped(line[c]), to = Swapped(line[c + 1]);
            Probe(from, c * 100.0 / line.Count() - 1);
            int at = c;
            for (const TCadPoint3D& next : NextProbes(from, to)) line.InsertPoint(++at, Swapped(next));
        }
        // A stride passes over narrow parcels, and over one that begins just before the end.
        if (!route.empty() && fParcels.IndexAt(route.back()) < 0) Probe(route.back(), 99);
        Sweep([&](const Outline& parcel) {
            TCadPoint3DArray probes;
            for (size_t i = 1; i < route.size(); ++i)
                for (const double beyond : {kBeside, -kBeside})
                    std::ranges::copy(PointsPastBoundary(parcel, route[i - 1], route[i], beyond),
                                      std::back_inserter(probes));
            return probes;
        });
    }

    void Fill(Vertices polygon) {
        const PolygonTester area(polygon);
        Sweep([&](const Outline& parcel) {
            TCadPoint3DArray probes = PointsBesideBoundary(parcel);
            std::erase_if(probes, [&](const TCadPoint3D& probe) { return !area.Contains(probe); });
            return probes;
        });
    }

private:
    void Add(const QStringList& fields, const Outline& part) {
        if (part.Points.Count() == 0) return;
        const QString id = Downloader::Field(fields, u"id"_s);
        const auto [min, max] = part.Points.GetBoundingBox();
        if (!fTaken.insert({id, min.X, min.Y, max.X, max.Y, part.Points.Area()}).second) return;
        if (fIdentifiers && id != kMarkerId && !fIdentifiers->contains(id)) *fIdentifiers << id;
        AddParcelPolyline(fTarget, fields, fParcels.Add(part));
    }

    TCadPoint3DArray NextProbes(const TCadPoint3D& from, const TCadPoint3D& to) const {
        if (const int parcel = fParcels.IndexAt(from); parcel >= 0)
            return PointsPastBoundary(fParcels[parcel], from, to, kStride);
        if (from.DistanceHorizontal(to) > kGapStride) return {PointAtDistance(from, to, kGapStride)};
        return {};
    }

    // Tries each probe of each parcel once, also those of the parcels that come meanwhile.
    void Sweep(const std::function<TCadPoint3DArray(const Outline&)>& probesOf) {
        for (int i = 0; i < fParcels.Count() && fCode == kServiceOk; ++i)
            for (const TCadPoint3D& probe : probesOf(fParcels[i]))
                if (fParcels.IndexAt(probe) < 0) Probe(probe, 1 + i * 98.0 / fParcels.Count());
    }

    // One step, with its retries.
    void Probe(const TCadPoint3D& point, double percent) {
        for (int attempt = 0; fCode == kServiceOk; ++attempt) {
            const auto goOn = [&] { return ReportStep(attempt, percent); };
            if (attempt > 0) platform::Clock::The().WaitUntil(std::not_fn(goOn), 1000 + 300 * attempt);
            if (!goOn()) break;
            bool isGap = false;
            const int code = Take(point, goOn, &isGap);
            fService.fHasMetGaps |= isGap;
            if (code == kServiceOk || isGap) break;
            if (code != kServiceRefused || attempt == kRetries) fCode = code;
        }
        ++fStep;
    }

    bool ReportStep(int attempt, double percent) {
        return Report(percent, attempt == 0
                                   ? u"Pobieram działki (krok nr %1)"_s.arg(fStep + 1)
                                   : u"Pobieram działki (krok nr %1, próba %2)"_s.arg(fStep + 1).arg(attempt + 1));
    }

    bool Report(double percent, const QString& description) {
        bool goOn = false;
        if (fCode == kServiceOk && fService.OnProgressUpdate) fService.OnProgressUpdate(percent, description, goOn);
        if (!goOn) fCode = kServiceCancelled;
        return goOn;
    }

    TUldkServiceDzialki& fService;
    ICadModelEntities& fTarget;
    QStringList* const fIdentifiers;
    gis::OutlineList fParcels;
    std::set<std::tuple<QString, double, double, double, double, double>> fTaken;  // identifier, box and area
    int fCode = kServiceOk, fStep = 0;
};

void TUldkServiceDzialki::SetOriginalCoordSys(const QString& name, const QString& epsg) {
    fOryginalUklWsp = name;
    fOryginalEpsg = epsg;
}

const gis::OutlineList& TUldkServiceDzialki::DrawnParcels() {
    if (fEntities) return *fEntities;
    misc::TMSB_ICadModelEntitiesWraper drawing;
    misc::GetMessageBus().Post(drawing.kTopic, drawing);
    if (!drawing.CadModelEntities) throw std::logic_error("Brak źródła Entities!!");
    gis::OutlineList drawn;
    const bool isElsewhere = fOryginalEpsg != kServicesEpsg;
    const auto change = SystemChange::FromDrawing(isElsewhere ? fOryginalUklWsp : kServicesSystem);
    const auto transform = [&](TPointList& ring) {
        for (int i = 0; i < ring.Count(); ++i) ring.Set_Item(i, change.Of(ring[i]));
    };
    for (Outline& parcel : ParcelsOf(*drawing.CadModelEntities)) {
        if (isElsewhere) {
            transform(parcel.Points);
            std::ranges::for_each(parcel.Enclaves, transform);
        }
        drawn.Add(std::move(parcel));
    }
    return fEntities.emplace(std::move(drawn));
}

int TUldkServiceDzialki::RunInPoint(ICadModelEntities& target, const TPointList& points) {
    platform::Progress waiting(u"Pobieram działkę"_s);
    return Collection(*this, target).Take(Swapped(points.FirstPoint()), [&] { return waiting.GoOn(); });
}

int TUldkServiceDzialki::RunOnLine(ICadModelEntities& target, TPointList& line, QStringList* identifiers) {
    Collection collection(*this, target, identifiers);
    collection.Walk(line);
    return collection.Result();
}

int TUldkServiceDzialki::RunInPolygon(ICadModelEntities& target, TPointList& polygon) {
    if (polygon.Count() > 0 && !polygon.IsClosed()) polygon.AddPoint(polygon.FirstPoint());
    const TCadPoint3DArray area = InModelAxes(polygon);
    Collection collection(*this, target);
    collection.Walk(polygon);
    collection.Fill(area);
    return collection.Result();
}

void TUldkServiceDzialki::Clean(ICadModelEntities& target) {
    const QString marker = MakeLocalIdItem(kMarkerId);
    target.RemoveIf([&](const ICadModelEntity& entity) { return entity.Get_XDataString().contains(marker); });
}

}  // namespace cad
