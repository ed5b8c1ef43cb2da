#pragma once
#include <QByteArray>
#include <QString>
#include <functional>

// Where the national services are, and how one waits for them.
namespace gis {

enum class Endpoint { ParcelRegister, TerrainHeight, Geoportal, ParcelLookup, OpenData };

// "scheme://host". The host is a setting in the section "Geoportal"; one that names a scheme itself keeps it.
QString EndpointAddress(Endpoint endpoint, const QString& scheme);
void SetEndpointHost(Endpoint endpoint, const QString& host);

// Asked many times a second during a request; false gives it up. Empty: the request runs to its end.
using GoOnWaiting = std::function<bool()>;

enum ServiceCode {
    kServiceOk = 0,
    kServiceUnreachable = -1,
    kServiceRefused = -2,
    kServiceCancelled = -3,
    kServiceUnknownError = -9999,
};

struct TGeoportalCommon {
    static bool StrValueOfError(int code, QString& message);  // false for a code that is no known error
};

struct ServiceReply {
    int Code = kServiceOk;  // or unreachable, cancelled, or refused: asked too often
    QByteArray Body;
};
ServiceReply AskService(const QString& address, const GoOnWaiting& goOn = {});
// The file changes only when the answer is complete.
bool DownloadFromService(const QString& address, const QString& file, const GoOnWaiting& goOn = {});

bool IsWebAddress(const QString& link);  // http or https, with a host: the only links of a reply that may be followed

}  // namespace gis
