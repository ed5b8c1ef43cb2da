#include "COMMON/GisCommons/services/ParcelLookup.h"

#include "COMMON/GisCommons/services/Wkb.h"
#include "COMMON/Misc/async/AsyncTask.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

using Downloader = TMrvGeoportalDownloader;

struct ParcelCache {
    struct Parcel {
        QStringList other;
        int firstPart, endPart;
    };
    OutlineList parts;
    std::vector<int> parcelOfPart;
    std::deque<Parcel> parcels;

    int Add(const Downloader::TParcelInfo& parcel) {
        const int index = int(parcels.size()), first = parts.Count();
        for (const Outline& part : parcel.Parts) parts.Add(part);
        parcelOfPart.resize(parts.Count(), index);
        parcels.push_back({parcel.Other, first, parts.Count()});
        return index;
    }

    void Deliver(int index, const Downloader::ResultProc& proc) const {
        const Parcel& parcel = parcels.at(index);
        for (int part = parcel.firstPart; part < parcel.endPart; ++part) proc(parcel.other, parts[part]);
    }
} cache;

QString RequestFor(double x, double y, const QString& given) {
    if (!given.isEmpty()) return given;
    return EndpointAddress(Endpoint::ParcelLookup, u"https"_s) +
           u"/?request=GetParcelByXY&xy=%1,%2&result=geom_wkb,id,voivodeship,county,commune,region,parcel"_s.arg(
               misc::FloatToStrFixedInv(x, 2), misc::FloatToStrFixedInv(y, 2));
}

std::optional<Outline> OutlineOf(const TParcelRec& polygon) {
    constexpr double kFarthest = 1e7;
    Outline outline;
    for (const auto& ring : polygon.verices) {
        if (ring.size() < 3) return std::nullopt;
        cad::TPointList& points = outline.Points.Count() == 0 ? outline.Points : outline.Enclaves.emplace_back();
        for (const auto [east, north] : ring) {
            if (std::abs(east) > kFarthest || std::abs(north) > kFarthest) return std::nullopt;
            points.AddPoint(east, north);
        }
    }
    return outline;
}

}  // namespace

std::optional<Downloader::TParcelInfo> Downloader::TParcelInfo::Create(const QString& url, const QString& data) {
    const QStringList names =
        url.section(u"&result="_s, 1, 1, QString::SectionCaseInsensitiveSeps).section(u'&', 0, 0).split(u',');
    const QStringList values = data.section(u'\n', 0, 0).trimmed().split(u'|');  // further lines are further parcels
    const auto polygons = DecodeWkbPolygons(values.first());
    if (!polygons || polygons->empty() || values.size() < names.size()) return std::nullopt;
    TParcelInfo parcel;
    for (const TParcelRec& polygon : *polygons) {
        const auto outline = OutlineOf(polygon);
        if (!outline) return std::nullopt;
        parcel.Parts.push_back(*outline);
    }
    for (qsizetype i = 1; i < names.size(); ++i) parcel.Other << names[i] + u'=' + values[i];
    return parcel;
}

QString Downloader::Field(const QStringList& other, const QString& name) {
    for (const QString& line : other)
        if (line.startsWith(name + u'=')) return line.mid(name.size() + 1);
    return {};
}

int Downloader::FindCachedParcel(double x, double y) {
    const int part = cache.parts.IndexAt({x, y});
    return part < 0 ? -1 : cache.parcelOfPart[part];
}

Downloader::Download Downloader::DownloadParcel(const QString& url, const GoOnWaiting& goOn) {
    const ServiceReply reply = AskService(url, goOn);
    if (reply.Code != kServiceOk) return {reply.Code};
    const QString text = QString::fromUtf8(reply.Body).trimmed();
    if (!text.startsWith(u'0'))
        return {kServiceRefused, text.startsWith(u"-1") && text.contains(u"brak wynik", Qt::CaseInsensitive)};
    auto parcel = TParcelInfo::Create(url, text.mid(1).trimmed());
    if (!parcel) return {kServiceRefused};
    return {kServiceOk, false, std::move(*parcel)};
}

int Downloader::GetParcelAtPoint(double x, double y, const QString& url, const ResultProc& proc,
                                 const GoOnWaiting& goOn, bool* isGap) {
    if (isGap) *isGap = false;
    int index = FindCachedParcel(x, y);
    if (index < 0) {
        const Download download = DownloadParcel(RequestFor(x, y, url), goOn);
        if (isGap) *isGap = download.IsGap;
        if (download.Code != kServiceOk) return download.Code;
        index = cache.Add(download.ParcelInfo);
    }
    if (proc) cache.Deliver(index, proc);
    return kServiceOk;
}

void Downloader::GetParcelAtPointAsync(double x, double y, const QString& url, AsyncResultProc proc) {
    if (!proc) throw std::invalid_argument("GetParcelAtPointAsync needs a result procedure");
    const auto deliver = [proc](int index) {
        cache.Deliver(index, [&](const QStringList& other, const Outline& part) { proc(kServiceOk, &other, &part); });
    };
    if (const int index = FindCachedParcel(x, y); index >= 0) return misc::AsyncExec([=] { deliver(index); });
    misc::TAsyncTask<QString, Download>{
        .DoInBackground =
            [](QString& request, const misc::ICancelable& task) {
                return DownloadParcel(request, [&] { return !task.IsCanceled(); });
            },
        .OnPostExecute =
            [=](Download& download) {
                if (download.Code != kServiceOk) return proc(download.Code, nullptr, nullptr);
                deliver(cache.Add(download.ParcelInfo));
            },
        .OnCanceled = [proc](Download&, int) { proc(kServiceCancelled, nullptr, nullptr); },
    }
        .Start(RequestFor(x, y, url));
}

void Downloader::ForgetParcels() { cache = {}; }

}  // namespace gis
