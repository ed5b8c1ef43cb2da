#include <QScopeGuard>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/services/DrawingSystem.h"
#include "APPS/Morvel/services/Geoportal.h"
#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/GisCommons/services/CacheInfo.h"
#include "COMMON/GisCommons/services/UrlBuilder.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/TemporaryFiles.h"

using namespace Qt::StringLiterals;
using gis::TCacheInfo;

namespace morvel {
namespace {

using Sheet = TNumerycznyModelTerenu;
using Place = INumerycznyModelTerenuInfo::Place;

const QString kTitle = u"Numeryczny Model Terenu"_s, kDownloading = u"Pobieram dane..."_s;
constexpr int kValidMonths = 12;

class TNumerycznyModelTerenuInfo : public INumerycznyModelTerenuInfo {
public:
    void Prepare() override { fCommand.emplace(kTitle); }
    void Unprepare() override { fCommand.reset(); }
    void ShowPrompt(const QString& title, const QString& message) override {
        cad::CadShowCommandPrompt(title, message);
    }
    std::optional<Place> GetPoint() override {
        const auto point = PickPoint(u"Wskaż miejsce do pobrania:"_s);
        const auto system = point ? DrawingSystem::At(*point) : std::nullopt;
        if (!system) return std::nullopt;
        return Place{*point, system->To1992(*point)};
    }

private:
    std::optional<HostCommand> fCommand;
};

gis::TURLBuilder IndexRequest(const QString& request) {
    gis::TURLBuilder url(gis::EndpointAddress(gis::Endpoint::Geoportal, u"http"_s) +
                             u"/wss/service/PZGIK/NMT/WMS/SkorowidzeUkladEVRF2007"_s,
                         u',');
    return url.AddParam(u"service"_s, u"WMS"_s).AddParam(u"request"_s, request).AddParam(u"version"_s, u"1.3.0"_s);
}

// One for each year, and one for those before. They change every year, and the index refuses a name it doesn't know.
QString LayersIn(const QByteArray& capabilities) {
    static const QRegularExpression name(u"<Name>(SkorowidzeNMT\\d\\w*)</Name>"_s);
    QStringList layers;
    for (const QRegularExpressionMatch& match : name.globalMatch(QString::fromUtf8(capabilities)))
        layers << match.captured(1);
    return layers.join(u',');
}

QString IndexQuery(const cad::TCadPoint3D& point, const QString& layers) {
    using gis::WholeMetres;
    constexpr double kSide = 50;
    gis::TURLBuilder url = IndexRequest(u"GetFeatureInfo"_s);
    url.AddParam(u"layers"_s, layers).AddParam(u"CRS"_s, u"EPSG:2180"_s);
    url.BeginValueArray(WholeMetres(point.Y)).AddValueArray(WholeMetres(point.X));
    url.AddValueArray(WholeMetres(point.Y + kSide))
        .AddValueArray(WholeMetres(point.X + kSide))
        .AddParamArray(u"bbox"_s);
    url.AddParam(u"width"_s, u"101"_s).AddParam(u"height"_s, u"101"_s);
    url.AddParam(u"format"_s, u"image/png"_s).AddParam(u"transparent"_s, u"true"_s);
    url.AddParam(u"query_layers"_s, layers);
    return url.AddParam(u"i"_s, u"50"_s).AddParam(u"j"_s, u"50"_s).AddParam(u"info_format"_s, u"text/html"_s).Build();
}

// The index answers with a page whose script has one line for each sheet.
std::vector<Sheet> SheetsOf(const QByteArray& page, const Place& place) {
    static const QRegularExpression item(uR"re((\w+)\s*:\s*(?|"([^"]*)"|([^,}]*)))re"_s);
    const QString start = u"skor_NMT_wg_akt.push({url:\"%1/NumDaneWys/NMT"_s.arg(
        gis::EndpointAddress(gis::Endpoint::OpenData, u"https"_s));
    std::vector<Sheet> sheets;
    for (const QString& line : QString::fromUtf8(page).split(u'\n')) {
        if (!line.trimmed().startsWith(start)) continue;
        QHash<QString, QString> values;
        for (const QRegularExpressionMatch& match : item.globalMatch(line))
            values[match.captured(1)] = match.captured(2).trimmed();
        Sheet& sheet = sheets.emplace_back(Sheet::ReadFromStrings(values));
        sheet.Transformated = place.Picked.X != place.In1992.X && place.Picked.Y != place.In1992.Y;
        sheet.XSource = place.In1992.Y;
        sheet.YSource = place.In1992.X;
    }
    return sheets;
}

// `report` gets the service's own words for a refusal.
int AskIndex(const Place& place, std::vector<Sheet>& sheets, QString& report) try {
    platform::Progress progress(kDownloading);
    const auto goOn = [&] { return progress.GoOn(); };
    gis::ServiceReply reply = gis::AskService(IndexRequest(u"GetCapabilities"_s).Build(), goOn);
    if (const QString layers = LayersIn(reply.Body); !layers.isEmpty())
        reply = gis::AskService(IndexQuery(place.In1992, layers), goOn);
    if (reply.Code != gis::kServiceOk) return reply.Code;
    const std::vector<Sheet> found = SheetsOf(reply.Body, place);
    sheets.insert(sheets.end(), found.begin(), found.end());
    report = gis::ServiceExceptionOf(reply.Body);
    return found.empty() ? gis::kServiceRefused : gis::kServiceOk;
} catch (const std::invalid_argument&) {
    return gis::kServiceRefused;
} catch (const std::exception&) {
    return gis::kServiceUnknownError;
}

// No format of the sheets is markup, but a server in trouble sends its page with a status of success.
bool LooksLikeSheet(const QString& path) {
    QFile file(path);
    const QByteArray start = file.open(QIODevice::ReadOnly) ? file.read(256).trimmed() : QByteArray();
    return !start.isEmpty() && !start.startsWith('<') && !start.startsWith("\xEF\xBB\xBF<");
}

}  // namespace

Sheet Sheet::ReadFromStrings(const QHash<QString, QString>& values) {
    const QDate date = QDate::fromString(values[u"aktualnosc"_s], u"yyyy-MM-dd"_s);
    if (!date.isValid()) throw std::invalid_argument("Niepoprawny format danych");
    return {.Aktualnosc = date,
            .CalyArkuszWypelnionyTrescia = values[u"calyArkuszWypelnionyTrescia"_s].toUpper() == u"TAK",
            .FileURL = values[u"url"_s],
            .Godlo = values[u"godlo"_s],
            .Format = values[u"format"_s],
            .CharakterystykaPrzestrzenna = values[u"charakterystykaPrzestrzenna"_s],
            .BladSredniWysokosci = values[u"bladSredniWysokosci"_s],
            .UkladWspolrzednychPoziomych = values[u"ukladWspolrzednychPoziomych"_s],
            .UkladWspolrzednychPionowych = values[u"ukladWspolrzednychPionowych"_s],
            .ModulArchiwizacji = values[u"modulArchiwizacji"_s],
            .NumerZgloszeniaPracy = values[u"numerZgloszeniaPracy"_s],
            .ZrDanych = values[u"zrDanych"_s]};
}

int TMrvGeoportal::NumerycznyModelTerenuInfo(std::vector<Sheet>& sheets, INumerycznyModelTerenuInfo* source) {
    TNumerycznyModelTerenuInfo host;
    if (!source) source = &host;
    source->Prepare();
    const auto end = qScopeGuard([&] { source->Unprepare(); });
    const std::optional<Place> place = source->GetPoint();
    if (!place) return gis::kServiceCancelled;
    source->ShowPrompt(kTitle, kDownloading);
    QString message;
    const int code = AskIndex(*place, sheets, message);
    if (code == gis::kServiceOk) message = u"Zakończono pobieranie informacji NMT."_s;
    if (message.isEmpty()) gis::TGeoportalCommon::StrValueOfError(code, message);
    source->ShowPrompt(kTitle, message);
    return code;
}

int TMrvGeoportal::NumerycznyModelTerenuDownload(Sheet& sheet, const QString& target) {
    if (!TCacheInfo::IsOpen()) TCacheInfo::Init();
    const QString download = platform::NewTemporaryFile(u"nmt"_s, u".tmp"_s);
    const auto remove = qScopeGuard([&] { QFile::remove(download); });

    // The sheet's own name is the key, whatever the target is called.
    QString file = TCacheInfo::GetFileName(sheet.Url2FileName()), destination = target;
    if (file.isEmpty()) {
        platform::Progress progress(kDownloading);
        if (!gis::DownloadFromService(sheet.FileURL, download, [&] { return progress.GoOn(); }) ||
            !LooksLikeSheet(download))
            return gis::kServiceUnreachable;
        file = download;
        if (target.isEmpty())
            destination =
                TCacheInfo::SaveFile(sheet.Url2FileName(), platform::Clock::The().Now().addMonths(kValidMonths));
    }
    if (!destination.isEmpty() && !platform::CopyFileWithDate(file, destination)) return gis::kServiceUnreachable;
    sheet.FileName = destination.isEmpty() ? file : destination;
    return gis::kServiceOk;
}

}  // namespace morvel
