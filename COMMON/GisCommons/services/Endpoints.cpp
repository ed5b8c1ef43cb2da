#include "COMMON/GisCommons/services/Endpoints.h"

#include <QUrl>
#include <map>
#include <mutex>

#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Http.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

struct HostSetting {
    const char *key, *host;
};

constexpr HostSetting kHosts[] = {
    {"ParcelRegisterHost", "integracja.gugik.gov.pl"}, {"TerrainHeightHost", "services.gugik.gov.pl"},
    {"GeoportalHost", "mapy.geoportal.gov.pl"},        {"ParcelLookupHost", "uldk.gugik.gov.pl"},
    {"OpenDataHost", "opendata.geoportal.gov.pl"},
};

const QString kSection = u"Geoportal"_s;

}  // namespace

QString EndpointAddress(Endpoint endpoint, const QString& scheme) {
    static std::mutex settings;
    const std::scoped_lock lock(settings);
    const HostSetting& setting = kHosts[int(endpoint)];
    QString host = misc::AppIniReadString(kSection, QString::fromLatin1(setting.key)).trimmed();
    if (host.isEmpty()) host = QString::fromLatin1(setting.host);
    while (host.endsWith(u'/')) host.chop(1);
    return host.contains(u"://") ? host : scheme + u"://"_s + host;
}

void SetEndpointHost(Endpoint endpoint, const QString& host) {
    misc::AppIniWriteString(kSection, QString::fromLatin1(kHosts[int(endpoint)].key), host);
}

bool TGeoportalCommon::StrValueOfError(int code, QString& message) {
    static const std::map<int, QString> texts = {
        {kServiceUnreachable, u"Problem z dostępem do internetu."_s},
        {kServiceRefused, u"Dla przyjętych kryteriów serwis nie zwrócił poprawnej odpowiedzi."_s},
        {kServiceCancelled, u"Proces przerwany przez uzytkownika."_s},
        {kServiceUnknownError, u"Nierozpoznany błąd."_s},
    };
    const auto found = texts.find(code);
    message = found == texts.end() ? QString() : found->second;
    return found != texts.end();
}

ServiceReply AskService(const QString& address, const GoOnWaiting& goOn) {
    if (!IsWebAddress(address)) return {kServiceUnreachable};
    bool cancelled = false, refused = false;
    platform::HttpRequest request{.address = address};
    if (goOn) request.goOn = [&] { return !(cancelled = !goOn()); };
    // A service that is asked too often says so by the status, or sends on to an answer without an end.
    request.accepts = [&](int status, const QUrl& from) {
        return !(refused = status == 429 || from.path().contains(u"/resp/"));
    };
    const auto body = platform::HttpGet(request);
    if (!body) return {cancelled ? kServiceCancelled : refused ? kServiceRefused : kServiceUnreachable};
    return {kServiceOk, *body};
}

bool DownloadFromService(const QString& address, const QString& file, const GoOnWaiting& goOn) {
    return IsWebAddress(address) && platform::HttpDownload({.address = address, .goOn = goOn}, file);
}

bool IsWebAddress(const QString& link) {
    const QUrl url(link);
    return (url.scheme() == u"http" || url.scheme() == u"https") && !url.host().isEmpty();
}

}  // namespace gis
