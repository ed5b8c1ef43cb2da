#include "APPS/Fieldor/stations/Orientation.h"

#include <cmath>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/text/Format.h"

namespace fieldor {

std::expected<HeaderOrientation, QString> OrientHeader(const TaskValues& header) {
    const auto station = header.Point(1), first = header.Point(2), second = header.Point(3);
    if (!station) return std::unexpected(QStringLiteral("Brak współrzędnych stanowiska ") + PktNrOf(header.Text("N1")));
    if (!first)
        return std::unexpected(QStringLiteral("Brak współrzędnych punktu nawiązania ") + PktNrOf(header.Text("N2")));
    const auto distance = [&](const PointXY& p) {
        return GroundDistXY(header.Setup(), station->X, station->Y, p.X, p.Y);
    };
    const auto orientation = [&](const PointXY& p, const char* direction) {
        return AzimuthXY(station->X, station->Y, p.X, p.Y) - header.AngleOrZero(direction);
    };
    HeaderOrientation found{.Ori = orientation(*first, "F2"), .d1 = distance(*first), .d2 = {}, .difference = {}};
    if (found.d1 == 0) return std::unexpected(QStringLiteral("Punkty Stanowiska i Nawiązania 1 pokrywają się"));
    if (!second) return found;
    found.d2 = distance(*second);
    if (found.d2 == 0) return std::unexpected(QStringLiteral("Punkty Stanowiska i Nawiązania 2 pokrywają się"));
    if (header.Number("F3")) {
        const AzimuthMean mean = MeanAzimuth(found.Ori, orientation(*second, "F3"));
        found.Ori = mean.mean;
        found.difference = mean.difference;
    }
    return found;
}

QString DeviationOver(double limit, const Formats& format, platform::Table& header) {
    const auto deviation = header[u"VOri"].Number();
    if (!deviation || std::abs(*deviation) < limit) return {};
    return QStringLiteral("Za duża odchyłka orientacji") +
           platform::Format(u" :%10s", {format.FloatToStrAngle(*deviation)});
}

void TellFormerCoordinates(Session& session, platform::Table& row) {
    if (row[u"X"].IsNull()) return;
    session.Mesg().log(QStringLiteral("Punkt %1: brakuje odczytu, w wierszu pozostały dawne współrzędne")
                           .arg(PktNrOf(row[u"Nr"].Text())));
}

}  // namespace fieldor
