#include "COMMON/Misc/internet/Internet.h"

#include <QFileInfo>
#include <QNetworkInterface>
#include <algorithm>

#include "PLATFORM/system/Http.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

// Some map servers answer nobody else.
constexpr char kUserAgent[] =
    "Mozilla/4.0 (compatible; MSIE 7.0; Windows NT 10.0; WOW64; Trident/7.0; .NET4.0C; .NET4.0E; .NET CLR 2.0.50727; "
    ".NET CLR 3.0.30729; .NET CLR 3.5.30729; Zoom 3.6.0)";

void AddHeader(platform::HttpRequest& request, const QString& line) {
    const qsizetype colon = line.indexOf(u':');
    if (colon > 0)
        request.headers.emplace_back(line.left(colon).trimmed().toUtf8(), line.mid(colon + 1).trimmed().toUtf8());
}

void SetCredentials(platform::HttpRequest& request, const QString& base64) {
    const QString text = QString::fromUtf8(QByteArray::fromBase64(base64.trimmed().toLatin1()));
    request.user = text.section(u':', 0, 0);
    request.password = text.section(u':', 1);
}

}  // namespace

bool IsInternetConnected() {
    const auto interfaces = QNetworkInterface::allInterfaces();
    return std::ranges::any_of(interfaces, [](const QNetworkInterface& one) {
        const auto flags = one.flags();
        return flags.testFlag(QNetworkInterface::IsRunning) && !flags.testFlag(QNetworkInterface::IsLoopBack) &&
               !one.addressEntries().isEmpty();
    });
}

bool DownloadFile(const QString& address, const QString& file, const QStringList& headers) {
    const QString basic = u"Authorization: Basic"_s;
    platform::HttpRequest request{.address = address, .headers = {{"User-Agent", kUserAgent}}};
    for (const QString& line : headers)
        line.startsWith(basic) ? SetCredentials(request, line.mid(basic.size())) : AddHeader(request, line);
    platform::Progress progress(QFileInfo(file).fileName());
    request.goOn = [&] { return progress.GoOn(); };
    return platform::HttpDownload(request, file).has_value();
}

}  // namespace misc
