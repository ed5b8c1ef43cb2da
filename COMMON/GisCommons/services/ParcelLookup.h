#pragma once
#include <QStringList>

#include "COMMON/GisCommons/services/Endpoints.h"
#include "COMMON/GisCommons/services/Outlines.h"

namespace gis {

// Finds the parcel at a point of 1992 (x east, y north), and keeps what it received for the rest of the run. For the
// thread of the windows. Results are ServiceCodes.
class TMrvGeoportalDownloader {
public:
    struct TParcelInfo {
        QStringList Other;           // "id=146501_1.0001.12/3", named by the "result" of the request
        std::vector<Outline> Parts;  // one as a rule

        // From the reply's text behind its status line; nothing when that is damaged.
        static std::optional<TParcelInfo> Create(const QString& url, const QString& data);
    };
    static QString Field(const QStringList& other, const QString& name);

    // Both are called once for each part of the parcel. What they are given belongs to the cache.
    using ResultProc = std::function<void(const QStringList& other, const Outline& part)>;
    using AsyncResultProc = std::function<void(int code, const QStringList* other, const Outline* part)>;

    struct Download {
        int Code = kServiceCancelled;
        bool IsGap = false;  // refused in plain words: there is no parcel at that place
        TParcelInfo ParcelInfo = {};
    };

    // An empty `url` is the usual request for that point.
    static int GetParcelAtPoint(double x, double y, const QString& url, const ResultProc& proc,
                                const GoOnWaiting& goOn = {}, bool* isGap = nullptr);
    // Answers later, also from the cache; after a failure once, with nulls.
    static void GetParcelAtPointAsync(double x, double y, const QString& url, AsyncResultProc proc);

    static int FindCachedParcel(double x, double y);  // its index, or -1
    static Download DownloadParcel(const QString& url, const GoOnWaiting& goOn = {});
    static void ForgetParcels();
};

}  // namespace gis
