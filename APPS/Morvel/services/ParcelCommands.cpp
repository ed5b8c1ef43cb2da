#include "APPS/Morvel/services/ParcelCommands.h"

#include <QScopeGuard>
#include <map>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/services/DrawingSystem.h"
#include "APPS/Morvel/services/Geoportal.h"
#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/Misc/async/MessageBus.h"
#include "COMMON/Misc/async/windows/ProgressBar.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

using Methods = TStdMrvGeoportalCad;

const QString kTitle = u"Pobieranie działek z ULDK"_s;
constexpr int kDonePosition = 100, kFailedPosition = 255, kErrorPosition = -1;
constexpr int kTopCentre = 7, kBottomCentre = 13;

TCadPoint3D Swapped(const TCadPoint3D& p) { return {p.Y, p.X, p.Z}; }

QString AttributeOf(const ICadModelEntity& entity, QStringView key) {
    return misc::UnescapeXDataValue(misc::GetXDataValue(entity.Get_XDataString(), key));
}

QString FailureText(int code) {
    switch (code) {
        case gis::kServiceCancelled:
            return u"Przerwano pobieranie działek. "_s;
        case gis::kServiceRefused:
            return u"Usługa GUGiK zwróciła błąd. "_s;
        case gis::kServiceUnreachable:
            return u"Problem z połączeniem internetowym. "_s;
        default:
            return u"Pobieranie nie powiodło się (kod błędu %1). "_s.arg(code);
    }
}

// A parcel may have several parts.
qsizetype CountParcels(const ICadModelEntities& boundaries) {
    QSet<QString> identifiers;
    for (const Ref<ICadModelEntity>& boundary : boundaries) identifiers << AttributeOf(*boundary, u"id_localid");
    return identifiers.size();
}

// MicroStation V7 keeps neither the names of layers nor attributes, by which the service knows a drawn parcel. There it
// is one whose identifier is written in the drawing, and whose extent a line has.
void RemoveParcelsDrawnWithoutAttributes(ICadModelEntities& parcels) {
    constexpr double kTolerance = 0.02;
    const Ref<ICadModelEntities> drawing = CadReadAllElements();
    if (!drawing) return;
    QSet<QString> texts;
    std::multimap<double, Box3D> linesByWest;
    for (const Ref<ICadModelEntity>& entity : *drawing) {
        if (const auto text = As<ICadModelTextEntity>(entity)) texts << text->Get_TextString();
        if (const auto box = As<ICadModelPolylineEntity>(entity) ? entity->GetBoundingBox() : std::nullopt)
            linesByWest.emplace(box->Min.X, *box);
    }
    parcels.RemoveIf([&](const ICadModelEntity& parcel) {
        const Box3D own = parcel.GetBoundingBox().value();
        const auto hasSameExtent = [&](const auto& line) {
            return own.Min.DistanceHorizontal(line.second.Min) < kTolerance &&
                   own.Max.DistanceHorizontal(line.second.Max) < kTolerance;
        };
        return texts.contains(AttributeOf(parcel, u"id_localid")) &&
               std::any_of(linesByWest.lower_bound(own.Min.X - kTolerance),
                           linesByWest.upper_bound(own.Min.X + kTolerance), hasSameExtent);
    });
}

// Never in an enclave, which has a number of its own: then halfway between it and the western boundary.
TCadPoint3D LabelPointOf(const ICadModelPolylineEntity& parcel) {
    const TCadPoint3D point = PolygonLabelPoint(parcel.Coordinates()).value();
    const auto holes = parcel.Interiors();
    for (int i = 0; holes && i < holes->Count(); ++i) {
        const auto hole = As<const ICadModelPolylineEntity>(holes->Item(i));
        if (!hole->Coordinates().IsPointInPolygon(point)) continue;
        const TCadPoint3D west = std::ranges::min(Vertices(hole->Coordinates()), {}, &TCadPoint3D::X);
        if (const auto chord = LineChordInPolygon(parcel.Coordinates(), west, 0))
            return MidPoint(west, chord->first.X < chord->second.X ? chord->first : chord->second);
    }
    return point;
}

// Picks and draws in the host. `pick` is false when the user has finished.
class TMrvGeoportalStdTandem : public Methods::ITandem {
public:
    explicit TMrvGeoportalStdTandem(bool (*pick)(TPointList&)) : fPick(pick) {}

    void DrawEntities(const Ref<ICadModelEntities>& entities) override {
        AllOrNothing drawing;
        if (const TransferResult drawn = CadInsertEntities(entities, 0); !drawn)
            throw std::runtime_error(drawn.Message.toStdString());
        drawing.Keep();
    }
    void ShowPrompt(const QString& title, const QString& message) override { CadShowCommandPrompt(title, message); }
    bool Prepare() override {
        fCommand.emplace(kTitle, HostCommand::kPaletteStays);
        RequireModel();
        return true;
    }
    void Unprepare() override { fCommand.reset(); }
    int GetPoints(TPointList& points) override { return fPick(points) ? 0 : -1; }
    bool DrawLabel() const override { return true; }

private:
    bool (*const fPick)(TPointList&);
    std::optional<HostCommand> fCommand;
};

bool PickPlace(TPointList& points) {
    const auto point = PickPoint(u"Wskaż miejsce do pobrania:"_s);
    if (point) points.AddPoint(Swapped(*point));
    return point.has_value();
}

// Arcs are followed. A closed line ends on its first vertex again, so that its last side is walked too.
bool PickLine(TPointList& points) {
    constexpr double kDeviation = 0.05;
    const auto picked = PickElement(u"Wskaż polilinię:"_s);
    const auto line = picked ? As<ICadModelPolylineEntity>(picked->Entity) : nullptr;
    if (!line || line->CoordinatesCount() == 0) return false;
    for (const TCadPoint3D& vertex : TracePoints(*line, kDeviation)) points.AddPoint(vertex.Y, vertex.X);
    if (line->Get_Closed() && !points.IsClosed()) points.AddPoint(points.FirstPoint());
    return true;
}

bool PickArea(TPointList& points) {
    TCadPoint3D min, max;
    if (CadPickRectangle(u"Wskaż obszar:"_s, min.X, min.Y, max.X, max.Y) != 1) return false;
    points.Assign({min, {min.X, max.Y}, max, {max.X, min.Y}});
    return true;
}

// Gives its area once, and keeps what would be drawn.
class TPobierzDziałkiZGeoportaluWObszarzeCallback : public Methods::ITandem {
public:
    TPobierzDziałkiZGeoportaluWObszarzeCallback(Vertices area, bool drawLabel) : fDrawLabel(drawLabel) {
        for (const TCadPoint3D& corner : area) fObszar.AddPoint(Swapped(corner));
    }

    void DrawEntities(const Ref<ICadModelEntities>& entities) override { Model = entities; }
    void ShowPrompt(const QString&, const QString&) override {}
    bool Prepare() override { return false; }
    void Unprepare() override {}
    int GetPoints(TPointList& points) override {
        points = std::exchange(fObszar, {});
        return points.Count() > 0 ? 0 : -1;
    }
    bool DrawLabel() const override { return fDrawLabel; }

    Ref<ICadModelEntities> Model;

private:
    TPointList fObszar;
    const bool fDrawLabel;
};

void RunPicking(Methods::TGetPointBy by, bool (*pick)(TPointList&)) {
    TMrvGeoportalStdTandem tandem(pick);
    TMrvGeoportalCad().Run(*Methods::StdMethodsFactory(by, tandem));
}

}  // namespace

struct TMrvGeoportalCad::Outcome {
    QString message;
    int position = kFailedPosition;
    bool needsNotice = false;  // the next pick replaces the host's prompt at once
};

void TMrvGeoportalCad::Run(IMethods& methods) {
    const Ref<ICadClientApplication> application = GetCadClientApplication();
    const bool prepared = methods.Prepare();
    const auto end = qScopeGuard([&] {
        platform::Try([&] { methods.ShowPrompt({}, {}); });
        application->AppBringToFront(false);
        if (prepared) methods.Unprepare();
    });
    for (;;) {
        application->AppSendToBack(true);
        TPointList points;
        if (methods.GetPoints(points) != 0 || points.Count() == 0) return;
        methods.ShowPrompt(kTitle, u"... "_s);
        application->AppBringToFront(true);
        if (points.Count() == 1) {
            RunBatch(methods, points);
        } else {
            misc::TfrmProgressBar progress([&] { RunBatch(methods, points); });
            progress.setWindowTitle(kTitle);
            progress.ShowModal();
        }
    }
}

void TMrvGeoportalCad::RunBatch(IMethods& methods, TPointList& points) {
    Outcome outcome;
    try {
        outcome = Collect(methods, points);
    } catch (const std::exception& error) {
        outcome = {u"Nie wykonano z powodu nierozpoznanego błędu. "_s + QString::fromUtf8(error.what()), kErrorPosition,
                   true};
    }
    // The work is over, so nobody is asked any more whether to stop it.
    misc::TMSB_ProgressBar last{.Message = outcome.message, .Position = outcome.position};
    misc::GetMessageBus().Post(last.kTopic, last);
    methods.ShowPrompt(kTitle, outcome.message);
    if (outcome.needsNotice) WarnOfService(outcome.message.trimmed());
}

TMrvGeoportalCad::Outcome TMrvGeoportalCad::Collect(IMethods& methods, TPointList& points) {
    const auto system = DrawingSystem::At(Swapped(points.FirstPoint()));
    if (!system) return {};
    UklWsp = system->Name;
    Epsg = system->Epsg;
    CadModel = std::make_shared<CmEntities>();
    for (int i = 0; i < points.Count(); ++i) points.Set_Item(i, Swapped(system->To1992(Swapped(points[i]))));
    methods.SetOriginalCoordSys(UklWsp, Epsg);
    if (const int code = methods.Run(*CadModel, points); code != gis::kServiceOk)
        return {FailureText(code), kFailedPosition, code != gis::kServiceCancelled};
    if (!system->Is1992()) SystemChange::ToDrawing(UklWsp).Apply(*CadModel);
    if (Bridge().CadType == kCadUstn7) RemoveParcelsDrawnWithoutAttributes(*CadModel);
    if (CadModel->IsEmpty()) return {};

    QString message = u"Zakończono. Wczytano %1 działek. "_s.arg(CountParcels(*CadModel));
    if (methods.HasMetGaps()) message += u"Dla części wskazanego terenu usługa nie podała żadnej działki. "_s;
    for (int i = 0; i < CadModel->Count(); ++i) methods.AddEntities(*this, *CadModel->Item(i));
    methods.DrawEntities(CadModel);
    return {message, kDonePosition, methods.HasMetGaps()};
}

void TMrvGeoportalCad::ProgressUpdate(double percent, const QString& description, bool& goOn) {
    // Above 0, or the window would neither appear nor ask while the first request lasts.
    misc::TMSB_ProgressBar step{.Message = description,
                                .Position = std::max(1, int(std::nearbyint(percent))),
                                .CancelConfirmation = u"Czy na pewno przerwać pobieranie danych o działkach ?"_s};
    misc::GetMessageBus().Post(step.kTopic, step);
    goOn = !step.IsCancel;
}

std::unique_ptr<TMrvGeoportalCad::IMethods> Methods::StdMethodsFactory(TGetPointBy by, ITandem& tandem) {
    return std::make_unique<Methods>(by, tandem);
}

int Methods::Run(ICadModelEntities& entities, TPointList& points) {
    TUldkServiceDzialki service;
    service.OnProgressUpdate = TMrvGeoportalCad::ProgressUpdate;
    service.SetOriginalCoordSys(fOryginalUklWsp, fOryginalEpsg);
    const int code = fBy == gpbPoint  ? service.RunInPoint(entities, points)
                     : fBy == gpbLine ? service.RunOnLine(entities, points)
                                      : service.RunInPolygon(entities, points);
    service.Clean(entities);
    fHasMetGaps = service.HasMetGaps();
    return code;
}

void Methods::AddEntities(TMrvGeoportalCad& sender, const ICadModelEntity& entity) {
    const auto* parcel = dynamic_cast<const ICadModelPolylineEntity*>(&entity);
    if (!parcel || !fTandem.DrawLabel()) return;
    const TCadPoint3D point = LabelPointOf(*parcel);
    const auto label = [&](QStringView key, double height, int alignment, const QString& layer) {
        const Ref<ICadModelTextEntity> text = sender.CadModel->AddText(AttributeOf(entity, key), point, height);
        text->Set_Alignment(alignment);
        text->Set_LayerName(layer);
    };
    label(u"id_localid", 0.5, kTopCentre, u"Geoportal_dzialki-ID"_s);
    label(u"label", 2.5, kBottomCentre, u"Geoportal_dzialki-numery"_s);
}

void Methods::SetOriginalCoordSys(const QString& name, const QString& epsg) {
    fOryginalUklWsp = name;
    fOryginalEpsg = epsg;
}

void TMrvGeoportal::DzialkaWpunkcie() { RunPicking(Methods::gpbPoint, PickPlace); }
void TMrvGeoportal::DzialkaNaLinii() { RunPicking(Methods::gpbLine, PickLine); }
void TMrvGeoportal::DzialkaProstokat() { RunPicking(Methods::gpbSelection, PickArea); }
void TMrvGeoportal::DzialkaNaPoligonie() { RunPicking(Methods::gpbPolygon, PickLine); }

Ref<ICadModelEntities> TMrvGeoportal::PobierzDziałkiZGeoportaluWObszarze(Vertices area, bool addLabels) {
    TPobierzDziałkiZGeoportaluWObszarzeCallback callback(area, addLabels);
    TMrvGeoportalCad().Run(*Methods::StdMethodsFactory(Methods::gpbPolygon, callback));
    return callback.Model;
}

}  // namespace morvel
