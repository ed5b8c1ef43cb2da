// The station editor's commands that give readings another kind, or correct them from known coordinates.
#include <QRandomGenerator>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/stations/windows/StationEditorWindow.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

namespace book = station_book;

// --- kinds

void TFPomiary::CalcDBtnClick() {
    const bool level = IsLevel();
    if (Dt.Count() == 0 ||
        !platform::Prompts::The().AskToLose(level ? QStringLiteral("Przeliczyć odległości poziome na skośne ?")
                                                  : QStringLiteral("Przeliczyć odległości skośne na poziome ?")))
        return;
    const TSetup setup = TaskSetup();
    QStringList left;
    EditRows([&] {
        TargetReading reading = Station().Reading();
        const double before = reading.distance.value_or(0);
        if (before <= 0) return;
        if (!reading.vertical) return void(left << PktNrOf(Dt[u"Nr"].Text()));
        reading.aside = reading.along = 0;
        const double d =
            level ? SlopeDistance(setup, reading, before) : GetHorizontalDistance(setup, reading).value_or(0);
        // Straight up or down there is no way back to the measured length.
        if (std::min(d, before) < 0.001 * std::max(d, before))
            throw platform::DataError(
                QStringLiteral("Nie można przeliczyć odległości do pikiety %1: niepoprawny kąt V lub przewyższenie")
                    .arg(Dt[u"Nr"].Text()));
        Dt[book::kDistance].Set(d);
    });
    Ms[book::kHorizontal].Set(level ? 0 : 1);
    Ms.PostIfModified();
    Program().Mesg().warning(u"Nie przeliczono odległości, do których brak kąta V lub przewyższenia", left);
}

void TFPomiary::CalcVBtnClick() {
    const bool differences = HasDifferences();
    if (Dt.Count() == 0 ||
        !platform::Prompts::The().AskToLose(differences ? QStringLiteral("Przeliczyć przewyższenia na katy pionowe ?")
                                                        : QStringLiteral("Przeliczyć kąty pionowe na przewyższenia ?")))
        return;
    const TSetup setup = TaskSetup();
    QStringList left;
    EditRows([&] {
        // Height differences don't tell the face any more.
        const TargetReading reading = InFaceOne(setup, Station().Reading());
        if (!reading.vertical) return;
        const auto d = GetHorizontalDistance(setup, reading);
        if (!d) left << Dt[u"Nr"].Text();
        Dt[book::kDirection].Set(reading.direction);
        Dt[book::kVertical].Set(!d            ? reading.vertical
                                : differences ? VerticalReadingTo(setup, *reading.vertical, *d)
                                              : GetObservedHeightDifference(setup, reading));
    });
    Ms[book::kHeightDifferences].Set(differences ? 0 : 1);
    Ms.PostIfModified();
    if (!left.isEmpty())
        Program().Mesg().warning(QStringLiteral("Nie przeliczono pomiarów bez odległości: ") +
                                 left.join(QStringLiteral(", ")));
}

// --- from known coordinates

// What may be added to a reading, as a whole number of its smallest unit.
double TFPomiary::Noise(int most, int count) { return *losowo ? most - QRandomGenerator::global()->bounded(count) : 0; }

void TFPomiary::AskAboutNoise() {
    if (!losowo) losowo = platform::Prompts::The().AskToLose(QStringLiteral("Dorzucać losowo po parę cm/cc?"));
}

// The job's point of the current row, whose coordinates come into the row.
std::optional<Punkt> TFPomiary::TakePointOfRow(const QString& missing) {
    const QString nr = Dt[u"Nr"].Text();
    Punkt point;
    if (!Program().Points().FindPkt(nr, point) || !Program().Points().IsPlaced(point)) {
        Program().Mesg().error(missing + u'[' + nr + u']');
        return {};
    }
    Dt[u"X"].Set(point.X);
    Dt[u"Y"].Set(point.Y);
    Dt[u"H"].Set(point.HasHeight() ? std::optional(point.H) : std::nullopt);
    return point;
}

bool TFPomiary::Nacignijpomiary1Click() {
    const TSetup setup = TaskSetup();
    Ms.PostIfModified();
    Dt.PostIfModified();
    Punkt station;
    if (!IsKnown(station) || !IsPlaced(setup, station)) {
        Program().Mesg().error(QStringLiteral("Brak współrzędnych stanowiska ") + PktNrOf(Ms[book::kStation].Text()));
        return false;
    }
    AskAboutNoise();
    const auto point = TakePointOfRow(QStringLiteral("Brak współrzędnych pikiety"));
    if (!point) return false;

    TargetReading reading = InFaceOne(setup, Station().Reading());
    const double s = GroundDistPkt(setup, station, *point);
    if (station.HasHeight() && point->HasHeight()) {
        const double dh =
            point->H - station.H - Ms[book::kInstrumentHeight].Number().value_or(0) + reading.targetHeight.value_or(0);
        reading.vertical = reading.isHeightDifference ? dh : VerticalReadingTo(setup, dh, s);
    }
    const double toPrism = std::sqrt(std::max(0.0, s * s - reading.aside * reading.aside)) - reading.along;
    if (s > 0 && toPrism <= 0)
        throw platform::DataError(QStringLiteral("Mimośród celu jest większy od odległości do pikiety ") + point->Nr);
    const double d = reading.isHorizontal ? toPrism : SlopeDistance(setup, reading, toPrism);
    Dt[book::kDirection].Set(reading.direction);
    Dt[book::kDistance].Set(d + Noise(4, 9) / 100);
    if (reading.vertical)
        Dt[book::kVertical].Set(*reading.vertical + Noise(4, 9) / (reading.isHeightDifference ? 1000 : 10000));
    Dt.PostIfModified();
    return true;
}

bool TFPomiary::Nacignijkierunek1Click() {
    const TSetup setup = TaskSetup();
    Ms.PostIfModified();
    Dt.PostIfModified();
    const auto station = OrientStation(Station(), {.asks = false, .verbose = false});
    if (!station) return false;
    AskAboutNoise();
    const auto point = TakePointOfRow(QStringLiteral("Brak współrzędnych pikiety "));
    if (!point) return false;

    const TargetReading reading = Station().Reading();
    const Angle wanted = AzimuthPkt(station->point, *point) - station->OrientOf(Dt);
    // In whichever face it was read, and beside whatever point.
    const Angle before = AngleToRad(setup, reading.direction.value_or(0));
    const Angle after = before + wanted - GetObservedDirection(setup, reading).value_or(before);
    Dt[book::kDirection].Set(RadToAngle(setup, FullCircle(after)) + Noise(40, 90) / 10000);
    Dt.PostIfModified();
    return true;
}

void TFPomiary::NacignijkierunekIpomiary1Click() {
    if (Nacignijpomiary1Click() && Nacignijkierunek1Click()) Dt.Next();
}

}  // namespace fieldor
