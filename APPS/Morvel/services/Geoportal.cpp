#include "APPS/Morvel/services/Geoportal.h"

#include <QScopeGuard>
#include <QXmlStreamReader>

#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/services/DrawingSystem.h"
#include "APPS/Morvel/services/GeoportalGmlReader.h"
#include "APPS/Morvel/services/TerrainSheetsWindow.h"
#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/Misc/settings/TempFiles.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/system/TemporaryFiles.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

const QString kImportTitle = u"Import z GUGiK WFS"_s, kDownloading = u"Pobieram dane..."_s;
constexpr double kPointAreaSide = 5;

QString TitleOf(gis::TGeoportalWfsType type) {
    switch (type) {
        case gis::gwtOsnowaFotogrametryczna:
            return u"Import fotopunktów z GUGiK WFS"_s;
        case gis::gwtOsnowaPodstawowa:
            return u"Import osnowy podstawowej z GUGiK WFS"_s;
        case gis::gwtNazwyGeograficzne:
            return u"Import nazw geograficznych z GUGiK WFS"_s;
        default:
            return u"Import granic z GUGiK WFS"_s;
    }
}

void RequireFeatures(const QString& path) {
    if (const QString report = TMrvGeoportal::ReadServiceException(path); !report.isEmpty())
        throw std::runtime_error(report.toStdString());
    QFile file(path);
    file.open(QIODevice::ReadOnly);
    QXmlStreamReader xml(&file);
    if (xml.readNextStartElement() && xml.name() == u"FeatureCollection") return;
    QString text;
    gis::TGeoportalCommon::StrValueOfError(gis::kServiceRefused, text);
    throw std::runtime_error(text.toStdString());
}

// Runs a request under a progress that can be stopped, which throws Progress::Stopped.
auto Awaiting(const std::invocable<const gis::GoOnWaiting&> auto& request) {
    platform::Progress progress(kDownloading);
    return request([&] {
        progress.Step();
        return true;
    });
}

std::optional<Box3D> PickBox(bool pickPoint) {
    if (pickPoint) {
        const auto p = PickPoint(u"Wskaż miejsce do pobrania:"_s);
        if (!p) return std::nullopt;
        return Box3D{{p->X, p->Y - kPointAreaSide}, {p->X + kPointAreaSide, p->Y}};
    }
    Box3D box;
    if (CadPickRectangle(u"Wskaż obszar do pobrania:"_s, box.Min.Y, box.Min.X, box.Max.Y, box.Max.X) != 1)
        return std::nullopt;
    return box;
}

const Commands kParcelCommands(
    Menu::Services, 10,
    {{u"DzialkaWpunkcie"_s, u"Pobierz działkę z GUGiK ULDK"_s, TMrvGeoportal::DzialkaWpunkcie},
     {u"DzialkaNaLinii"_s, u"Wzdłuż polilinii"_s, TMrvGeoportal::DzialkaNaLinii, {}, u"Pobierz działki"_s},
     {u"DzialkaProstokat"_s, u"Wskazany obszar"_s, TMrvGeoportal::DzialkaProstokat, {}, u"Pobierz działki"_s},
     {u"DzialkaNaPoligonie"_s, u"Wewnątrz poligonu"_s, TMrvGeoportal::DzialkaNaPoligonie, {}, u"Pobierz działki"_s}});

const Commands kLayerCommands(
    Menu::Services, 20,
    {{u"OsnowyFotogrametryczne"_s, u"Pobierz osnowę fotogrametryczną"_s, TMrvGeoportal::OsnowyFotogrametryczne},
     {u"OsnowaPodstawowa"_s, u"Pobierz osnowę podstawową"_s, TMrvGeoportal::OsnowaPodstawowa},
     {u"NazwyGeograficzne"_s, u"Pobierz nazwy geograficzne"_s, TMrvGeoportal::NazwyGeograficzne},
     {u"JednostkaEwidencyjna"_s, u"Pobierz jednostkę ewidencyjną"_s,
      [] { TMrvGeoportal::DownloadAndDrawGeoportalWFS(true, gis::A05_Granice_jednostek_ewidencyjnych, false); }},
     {u"NumerycznyModelTerenu"_s, u"Pobierz numeryczny model terenu"_s, ChooseTerrainSheet},
     {u"OpisTopoOsn"_s, u"Wyświetl opis topograficzny punktu osnowy"_s, TMrvGeoportal::OpisTopoOsn}});

}  // namespace

std::optional<TMrvGeoportal::DownloadArea> TMrvGeoportal::PickDownloadArea(bool pickPoint) {
    const auto box = PickBox(pickPoint);
    const auto system = box ? DrawingSystem::At(box->Min) : std::nullopt;
    if (!system) return std::nullopt;
    // The systems are turned against each other, so two corners would not hold the whole area.
    TPointList corners;
    for (const double east : {box->Min.X, box->Max.X})
        for (const double north : {box->Min.Y, box->Max.Y}) corners.AddPoint(system->To1992({east, north}));
    const auto [min, max] = corners.GetBoundingBox();
    return DownloadArea{min.Y, min.X, max.Y, max.X, system->Name};
}

void TMrvGeoportal::DownloadAndDrawGeoportalWFS(bool pickPoint, gis::TGeoportalWfsType type, bool zoom) {
    const HostCommand command(TitleOf(type));
    const auto area = PickDownloadArea(pickPoint);
    if (!area) return;
    command.Prompt(kDownloading);
    std::vector<gis::TGeoportalWfsType> layers{type};
    if (type == gis::gwtOsnowaPodstawowa) layers.push_back(gis::gwtOsnowaFundamentalna);
    QStringList files;
    const auto remove = qScopeGuard([&] {
        for (const QString& file : files) QFile::remove(file);
    });
    try {
        for (const gis::TGeoportalWfsType layer : layers) {
            files << platform::NewTemporaryFile(u"wfs"_s, u".gml"_s);
            const bool downloaded = Awaiting([&](const gis::GoOnWaiting& goOn) {
                return gis::TGeoportalUtils::PobierzWFS(files.last(), area->Nmin, area->Emin, area->Nmax, area->Emax,
                                                        layer, goOn);
            });
            if (!downloaded) return command.Prompt(u"Pobieranie nie powiodło się."_s);
        }
        DrawGeoportalGML(files, area->DrawingSystem, zoom);
    } catch (const platform::Progress::Stopped&) {
        command.Prompt(u"Przerwano."_s);
    } catch (const std::exception& error) {
        command.Prompt(u"Nie wykonano z powodu błędu. "_s + QString::fromUtf8(error.what()));
    }
}

void TMrvGeoportal::DrawGeoportalGML(const QStringList& files, const QString& desiredSystem, bool zoom) {
    const Ref<ICadModelDocument> document = CmDocument::Create();
    document->Set_ActiveColor(kByLayer);
    CadShowCommandPrompt(kImportTitle, u"Analizuję otrzymane dane..."_s);
    std::ranges::for_each(files, RequireFeatures);
    TGeoportalGmlReader reader(document);
    reader.DesiredCSname = desiredSystem;
    reader.SymbolScale = Morvel().DefaultSymbolScale();
    for (const QString& file : files) reader.ReadGML(file);
    const Ref<ICadModelEntities> entities = document->Get_ModelSpace();
    if (entities->IsEmpty()) return void(CadShowCommandPrompt(kImportTitle, u"Brak obiektów we wskazanym obszarze."_s));

    FlattenComplexEntities(entities);
    AllOrNothing drawing;
    if (const TransferResult drawn = CadCreateEntities(entities, true, true, reader.HasBlocks(), kImportTitle, 0);
        !drawn)
        throw std::runtime_error(drawn.Message.toStdString());
    drawing.Keep();
    if (const auto box = entities->GetBoundingBox(); box && zoom)
        CadZoomWindow(box->Min.Y, box->Min.X, box->Max.Y, box->Max.X);
    CadShowCommandPrompt(kImportTitle, u"Zakończono. Wczytano %1 obiektów."_s.arg(reader.ObjectsCount()));
}

void TMrvGeoportal::OpisTopoOsn() {
    const HostCommand command(u"Opis topograficzny"_s);
    const auto picked = PickElement(u"Wskaż punkt osnowy:"_s);
    if (!picked) return command.Prompt(u"Nie wskazano elementu."_s);
    const auto symbol = As<ICadModelSymbolEntity>(picked->Entity);
    if (!symbol || symbol->Get_Name().isEmpty())
        return command.Prompt(u"Niewłaściwy element. Oczekiwano symbolu osnowy."_s);
    const auto system = DrawingSystem::At(symbol->Get_InsertionPoint());
    if (!system) return;

    const TCadPoint3D place = system->To1992(symbol->Get_InsertionPoint());
    command.Prompt(kDownloading);
    const QString document = Awaiting([&](const gis::GoOnWaiting& goOn) {
        return gis::TGeoportalUtils::PobierzOpisTopograficznyPunktuOsnowy(place.Y, place.X, goOn);
    });
    CadShowCommandPrompt({}, {});
    if (document.isEmpty()) return WarnOfService(u"Brak informacji o opisie topograficznym."_s);
    misc::RegisterTempFile(document, misc::TempFileKind::Old);
    if (!platform::OpenFile(document)) WarnOfService(u"Nie można otworzyć pliku %1"_s.arg(document));
}

QString TMrvGeoportal::ReadServiceException(const QString& file) {
    constexpr qint64 kLongestReport = 64 * 1024;
    QFile reply(file);
    return reply.open(QIODevice::ReadOnly) ? gis::ServiceExceptionOf(reply.read(kLongestReport)) : QString();
}

}  // namespace morvel
