#pragma once
#include <QTcpServer>
#include <QUrlQuery>
#include <deque>

#include "COMMON/GisCommons/services/Outlines.h"

namespace gis {

// A web server on this machine that stands for all national services as long as it lives. It answers while its thread
// processes events, which every request made there does.
class LocalServices {
public:
    struct Reply {
        QByteArray body;  // of a redirect (302): where to
        int status = 200;
        enum { Whole, CutShort, Silent } manner = Whole;
    };
    struct Parcel {
        QString number;
        std::vector<Outline> parts;
    };

    LocalServices();
    ~LocalServices();
    QString Address() const;  // "http://127.0.0.1:port"

    void AddParcel(const Parcel& parcel);
    // Nine parcels within 120 m east and 60 m north of kCorner; see the source for the map.
    void AddDistrict();
    static constexpr cad::TCadPoint3D kCorner = {637000, 486000};  // east, north
    static cad::TCadPoint3D At(double east, double north) { return {kCorner.X + east, kCorner.Y + north}; }
    static cad::TPointList Rectangle(double west, double south, double east, double north);  // from the corner

    static QByteArray Wkb(const std::vector<Outline>& parts, bool littleEndian = true);
    static QByteArray LookupReply(const Parcel& parcel);

    std::deque<Reply> next;  // given first, whatever is asked. Else parcels are looked up, and the rest is not found
    QStringList requests;    // path and query of each

private:
    void Serve(QTcpSocket& socket);
    Reply Answer(const QUrlQuery& query);

    QTcpServer fServer;
    std::vector<Parcel> fParcels;
    OutlineList fParts;
    std::vector<size_t> fParcelOfPart;
};

}  // namespace gis
