#include "COMMON/GisCommons/services/testing/LocalServices.h"

#include <QTcpSocket>

#include "COMMON/GisCommons/services/ParcelLookup.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

void SetAllHosts(const QString& host) {
    using enum Endpoint;
    for (const Endpoint endpoint : {ParcelRegister, TerrainHeight, Geoportal, ParcelLookup, OpenData})
        SetEndpointHost(endpoint, host);
}

cad::TPointList Ring(std::initializer_list<std::pair<double, double>> corners) {
    cad::TPointList ring;
    for (const auto& [east, north] : corners) ring.AddPoint(LocalServices::At(east, north));
    ring.AddPoint(ring.FirstPoint());
    return ring;
}

}  // namespace

LocalServices::LocalServices() {
    fServer.listen(QHostAddress::LocalHost);
    QObject::connect(&fServer, &QTcpServer::newConnection, [this] {
        while (QTcpSocket* socket = fServer.nextPendingConnection()) {
            QObject::connect(socket, &QTcpSocket::readyRead, socket, [this, socket] { Serve(*socket); });
            QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
        }
    });
    SetAllHosts(Address());
    TMrvGeoportalDownloader::ForgetParcels();
}

LocalServices::~LocalServices() { SetAllHosts({}); }

QString LocalServices::Address() const { return u"http://127.0.0.1:%1"_s.arg(fServer.serverPort()); }

void LocalServices::Serve(QTcpSocket& socket) {
    if (!socket.peek(socket.bytesAvailable()).contains("\r\n\r\n")) return;
    requests << QString::fromUtf8(socket.readAll().split(' ').value(1));
    const Reply reply = Answer(QUrlQuery(QUrl(requests.last())));
    if (reply.manner == Reply::Silent) return;
    socket.write("HTTP/1.1 " + QByteArray::number(reply.status) + " Status\r\nConnection: close\r\n" +
                 (reply.status == 302 ? "Location: " + reply.body + "\r\n" : QByteArray()) +
                 "Content-Length: " + QByteArray::number(reply.body.size()) + "\r\n\r\n");
    socket.write(reply.manner == Reply::CutShort ? reply.body.chopped(2) : reply.body);
    socket.disconnectFromHost();
}

LocalServices::Reply LocalServices::Answer(const QUrlQuery& query) {
    if (!next.empty()) {
        const Reply reply = next.front();
        next.pop_front();
        return reply;
    }
    if (query.queryItemValue(u"request"_s) != u"GetParcelByXY") return {"<html><body>Not found</body></html>", 404};
    const QStringList xy = query.queryItemValue(u"xy"_s).split(u',');
    const int part = fParts.IndexAt({xy.value(0).toDouble(), xy.value(1).toDouble()});
    return {part < 0 ? "-1 brak wyników\n" : LookupReply(fParcels[fParcelOfPart[part]])};
}

void LocalServices::AddParcel(const Parcel& parcel) {
    for (const Outline& part : parcel.parts) fParts.Add(part);
    fParcelOfPart.resize(fParts.Count(), fParcels.size());
    fParcels.push_back(parcel);
}

cad::TPointList LocalServices::Rectangle(double west, double south, double east, double north) {
    return Ring({{west, south}, {west, north}, {east, north}, {east, south}});
}

//  60 +-------------------------------+
//     |               9               |
//  40 +-------+-------+-------+-------+     5 is an enclave of 4,
//     |   7   | 4 [5] |  gap  |  8/1 /|     7 has two parts,
//     |       |       |       | / 8/2 |     8/1 and 8/2 have three corners,
//  20 +------++-------+-------+-------+     2 is 40 cm wide.
//     |  1   2|       3       |   7   |
//   0 +------++---------------+-------+
//     0      30      60      90     120
void LocalServices::AddDistrict() {
    const cad::TPointList enclave = Rectangle(40, 25, 50, 35);
    for (const Parcel& parcel : std::vector<Parcel>{
             {u"1"_s, {{Rectangle(0, 0, 29.6, 20)}}},
             {u"2"_s, {{Rectangle(29.6, 0, 30, 20)}}},
             {u"3"_s, {{Rectangle(30, 0, 90, 20)}}},
             {u"4"_s, {{Rectangle(30, 20, 60, 40), {enclave}}}},
             {u"5"_s, {{enclave}}},
             {u"7"_s, {{Rectangle(0, 20, 30, 40)}, {Rectangle(90, 0, 120, 20)}}},
             {u"8/1"_s, {{Ring({{90, 20}, {120, 40}, {90, 40}})}}},
             {u"8/2"_s, {{Ring({{90, 20}, {120, 20}, {120, 40}})}}},
             {u"9"_s, {{Rectangle(0, 40, 120, 60)}}},
         })
        AddParcel(parcel);
}

QByteArray LocalServices::Wkb(const std::vector<Outline>& parts, bool littleEndian) {
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    out.setByteOrder(littleEndian ? QDataStream::LittleEndian : QDataStream::BigEndian);
    const auto writeRing = [&](const cad::TPointList& ring) {
        out << qint32(ring.Count());
        for (const cad::TCadPoint3D& point : ring) out << point.X << point.Y;
    };
    const bool several = parts.size() > 1;
    out << quint8(littleEndian) << quint32(several ? 0x20000006 : 0x20000003) << qint32(2180);
    if (several) out << qint32(parts.size());
    for (const Outline& part : parts) {
        if (several) out << quint8(littleEndian) << quint32(3);
        out << qint32(1 + part.Enclaves.size());
        writeRing(part.Points);
        std::ranges::for_each(part.Enclaves, writeRing);
    }
    return bytes.toHex().toUpper();
}

QByteArray LocalServices::LookupReply(const Parcel& parcel) {
    return "0\n" + Wkb(parcel.parts) +
           u"|149901_2.0007.%1|mazowieckie|powiat łąkowy|Żabno|Górki (Dolne)|%1\n"_s.arg(parcel.number).toUtf8();
}

}  // namespace gis
