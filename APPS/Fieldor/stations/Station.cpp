#include "APPS/Fieldor/stations/Station.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HeaderPoints.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/stations/RecordedStation.h"
#include "APPS/Fieldor/stations/StationBook.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Abort.h"

namespace fieldor {

namespace book = station_book;

QString StationTask::Nr() const { return StationHeader(header).Nr(); }
TSetup StationTask::Setup() const { return SetupOf(header, session.Setup()); }
Formats StationTask::Format() const { return FormatsOf(header, session.Setup()); }

void RenameStation(platform::Table& header, const QString& nr) {
    const QString before = StationHeader(header).Nr();
    if (!before.isEmpty() && PktNrOf(nr) != before)
        for (const QStringView column :
             {book::kX, book::kY, book::kH, book::kPositionError, book::kHeightError, book::kUnitError})
            header[column].Clear();
    header[book::kStation].Set(nr);
}

void TakeStoredNr(platform::Field& item, const QString& nr) {
    const QString text = item.Text();
    if (!nr.isEmpty() && nr != PktNrOf(text)) item.Set(PktItem(nr, PktKodOf(text), PktTypeOf(text)));
}

TargetReading StationTask::CheckedReading() const {
    const TargetReading reading = Reading();
    if (reading.IsImpossible()) session.Mesg().error(QStringLiteral("dH Error"));
    return reading;
}

StationTask::RowType StationTask::TypeOfRow() const { return RowType(rows[book::kType].Integer()); }

void StationTask::ForEachRow(const std::function<void()>& work) const {
    const platform::ControlsDisabled still(rows);
    const platform::KeptRow row(rows);
    for (rows.First(); !rows.Eof(); rows.Next()) work();
}

std::optional<Punkt> PointTowards(const TSetup& setup, const TachStation& station, Angle direction,
                                  const TargetReading& reading) {
    constexpr double kNone = 0.001;  // a circle that reads 0 has not been read: no point lies at the station itself
    const auto distance = GetHorizontalDistance(setup, reading);
    if (!distance || *distance < kNone) return {};
    const double d = GroundToGridDist(setup, *distance, station.point.X, station.point.Y);
    const double azimuth = (station.Orient + direction).Radians();
    Punkt point;
    point.X = station.point.X + d * std::cos(azimuth);
    point.Y = station.point.Y + d * std::sin(azimuth);
    const auto dh = GetObservedHeightDifference(setup, reading);
    if (dh && station.Hi && GivesHeight(setup, reading) && station.point.HasHeight())
        point.H = station.point.H + *station.Hi - *reading.targetHeight + *dh;
    return point;
}

void StationTask::ForEachReference(const std::function<void()>& work) const {
    rows.PostIfModified();
    std::vector<std::int64_t> references;
    platform::Query marked(session.Database(),
                           "select ID from DETAIL where Master = :station and Type = 1 order by ID");
    for (marked.Bind("station", header.Id()).Open(); !marked.Eof(); marked.Next())
        references.push_back(marked.Integer(u"ID"));
    const platform::ControlsDisabled still(rows);
    const platform::KeptRow row(rows);
    for (const std::int64_t reference : references)
        if (rows.GoTo(reference)) work();
}

// --- orientation

namespace {

// Throws Abort when the user does not enter a missing point either.
bool LookUp(Session& session, const QString& item, Punkt& point, bool asks) {
    const bool found = asks ? session.Points().FindPktAsk(item, point) : session.Points().FindPkt(item, point);
    if (asks && !found) throw platform::Abort();
    return found && session.Points().IsPlaced(point);
}

void Tell(const StationTask& task, Asking asking, const QString& text) {
    if (asking.verbose) task.session.Mesg().msg(text);
}

// Typed beside the number of a known station, say.
void TellWhatIsReplaced(const StationTask& task, const Punkt& station) {
    const auto isOther = [&](QStringView column, double known) {
        const double shown =
            task.header[column].Number().value_or(0);  // 0 is none: stations come with it from elsewhere
        return shown != 0 && std::abs(shown - known) > 0.01;
    };
    if (!isOther(book::kX, station.X) && !isOther(book::kY, station.Y) && !isOther(book::kH, station.H)) return;
    const bool losesHeight = isOther(book::kH, 0) && !station.HasHeight();
    task.session.Mesg().msg(
        QStringLiteral("Stanowisko %1: zamiast współrzędnych z nagłówka wzięto te z bazy punktów").arg(station.Nr) +
        (losesHeight ? QStringLiteral(", gdzie nie ma jego wysokości") : QString()));
}

// A sight to a known reference.
struct OrientingSight {
    Punkt target;
    Angle orientation;   // turns a direction into an azimuth
    double tooLong = 0;  // the distance, by so much
};

// Those that the station itself has placed would turn it back to its former orientation, and count only where no others
// are.
std::vector<OrientingSight> SightsToReferences(const StationTask& task, Asking asking, const RecordedStation& recorded,
                                               TachStation& station) {
    Session& session = task.session;
    std::vector<OrientingSight> known, own;
    for (const RecordedSight& read : recorded.sights) {
        if (read.type != StationTask::kReference) continue;
        Punkt target;
        if (!LookUp(session, read.target, target, asking.asks)) {
            Tell(task, asking, QStringLiteral("Brak współrzędnych punktu nawiązania ") + read.target);
        } else if (DistPkt(station.point, target) == 0) {
            Tell(task, asking, QStringLiteral("Punkty Stanowiska i Nawiązania %1 pokrywają się").arg(read.target));
        } else if (read.direction) {
            const bool isOwn = session.Points().IsPlacedBy(target.Nr, task.header.Id());
            OrientingSight sight{target, AzimuthPkt(station.point, target) - *read.direction};
            if (read.distance) sight.tooLong = *read.distance - GroundDistPkt(session.Setup(), station.point, target);
            station.restsOn << target.Nr;
            if (isOwn) station.gives << target.Nr;
            (isOwn ? own : known).push_back(sight);
        }
    }
    if (!known.empty()) return known;
    for (const OrientingSight& sight : own) station.gives.remove(sight.target.Nr);
    return own;
}

void Orient(TachStation& station, std::vector<OrientingSight>& sights) {
    constexpr Angle kHalf = Angle::FromGon(200);
    station.Orient = sights.front().orientation;
    for (OrientingSight& sight : sights) {
        // In face two, which no vertical reading tells.
        if (kHalf - AngleApart(sights.front().orientation, sight.orientation) < kAngleBlunder)
            sight.orientation = sight.orientation + kHalf;
        const AzimuthMean mean = MeanAzimuth(station.Orient, sight.orientation);
        station.Orient = mean.mean;
        station.LastDiff = mean.difference;
    }
}

// The reference that lies farthest from where it was seen. Centimetres at a near one are no blunder.
QString FarthestApart(const StationTask& task, const TachStation& station, const std::vector<OrientingSight>& sights) {
    const Formats format = task.Format();
    QString which;
    double most = kBlunder;
    for (const OrientingSight& sight : sights) {
        const QString &first = sights.front().target.Nr, &nr = sight.target.Nr;
        const Angle turn = AngleApart(sights.front().orientation, sight.orientation);
        const double aside = turn > kAngleBlunder ? turn.Radians() * DistPkt(station.point, sight.target) : 0;
        if (aside > std::max(most, std::abs(sight.tooLong)))
            which = (first == nr ? QStringLiteral("dwa odczyty nawiązania ") + nr
                                 : QStringLiteral("nawiązania %1 i %2").arg(first, nr)) +
                    QStringLiteral(" różnią się o %1, co przesuwa pikiety nawet o %2 m na 100 m")
                        .arg(format.FloatToStrAngle(turn), format.FloatToStrDist(200 * std::sin(turn.Radians() / 2)));
        else if (std::abs(sight.tooLong) > most)
            which = QStringLiteral("odległość do nawiązania %1 różni się od obliczonej ze współrzędnych o %2 m")
                        .arg(nr, format.FloatToStrDist(sight.tooLong));
        most = std::max({most, aside, std::abs(sight.tooLong)});
    }
    return which;
}

QString DoubtAbout(const StationTask& task, const TachStation& station, const std::vector<OrientingSight>& sights) {
    const QString apart = FarthestApart(task, station, sights);
    if (apart.isEmpty()) return {};
    const bool isFree = StationHeader(task.header).IsFree();  // it may lie where its former references have put it
    return QStringLiteral("Stanowisko %1: %2. Sprawdź odczyt, numer i współrzędne").arg(task.Nr(), apart) +
           (isFree ? QStringLiteral(", a stanowisko swobodne oblicz ponownie") : QString());
}

// References that have their heights from here say nothing.
bool HasOtherHeight(const StationTask& task, const std::vector<ReferenceDeviation>& references) {
    double lowest = HUGE_VAL, highest = -HUGE_VAL;
    for (const ReferenceDeviation& reference : references) {
        if (!reference.height || task.session.Points().IsPlacedBy(reference.point.Nr, task.header.Id(), kPartH))
            continue;
        lowest = std::min(lowest, *reference.height);
        highest = std::max(highest, *reference.height);
    }
    return lowest <= highest && (lowest > kBlunder || highest < -kBlunder) && StationHeader(task.header).GivesHeights();
}

// Of the instrument, or of the station where others have one.
void WarnOfEmptyHeight(const StationTask& task, const TachStation& station, const RecordedStation& recorded,
                       const std::vector<ReferenceDeviation>& references) {
    if ((station.point.HasHeight() && station.Hi) || !StationHeader(task.header).GivesHeights()) return;
    if (std::ranges::none_of(recorded.sights, [](const RecordedSight& sight) { return sight.rise.has_value(); }))
        return;
    platform::Query heights(task.session.Database(), "select 1 from POINTS where H <> 0 limit 1");
    const auto hasHeight = [](const ReferenceDeviation& reference) { return reference.point.HasHeight(); };
    if (heights.Open(); heights.Eof() && std::ranges::none_of(references, hasHeight)) return;
    const auto text = station.Hi
                          ? QStringLiteral(
                                "Stanowisko %1 nie ma H: nie policzono wysokości. Otwórz je i użyj \"Oblicz H "
                                "stanowiska\" i \"Oblicz\"")
                          : QStringLiteral("Stanowisko %1 nie ma wysokości instrumentu: nie policzono wysokości");
    task.session.Mesg().warning(text.arg(task.Nr()));
}

void AskAboutDeviations(TMesg& mesg) {
    mesg.msg(QStringLiteral("Czy odchyłki są w porządku? Liczyć pikiety?"));
    if (!mesg.askMsg()) throw platform::Abort();
}

std::vector<ReferenceDeviation> DeviationsAt(const StationTask& task, const RecordedStation& recorded) {
    Points& points = task.session.Points();
    const TSetup& setup = task.session.Setup();
    std::vector<ReferenceDeviation> deviations;
    Punkt station;
    if (!points.FindPkt(recorded.nr, station) || !points.IsPlaced(station)) return deviations;
    std::optional<Angle> first;  // orientation
    for (const RecordedSight& sight : recorded.sights) {
        ReferenceDeviation d;
        if (sight.type != StationTask::kReference || !points.FindPkt(sight.target, d.point)) continue;
        if (!points.IsPlaced(d.point)) continue;
        if (sight.distance) d.distance = *sight.distance - GroundDistPkt(setup, station, d.point);
        if (sight.direction && DistPkt(station, d.point) > 0) {
            const Angle orientation = AzimuthPkt(station, d.point) - *sight.direction;
            d.angle = MeanAzimuth(first.value_or(orientation), orientation).difference;
            if (!first) first = orientation;
        }
        if (recorded.Hi && sight.rise && sight.givesHeight && station.HasHeight() && d.point.HasHeight())
            d.height = *sight.rise - (d.point.H - station.H);
        deviations.push_back(std::move(d));
    }
    return deviations;
}

QStringList LinesOf(const StationTask& task, const std::vector<ReferenceDeviation>& deviations, int numberWidth,
                    bool withHeights) {
    if (deviations.empty()) return {};
    const Formats format = task.Format();
    const auto line = [&](const QString& nr, const QString& distance, const QString& angle, const QString& height) {
        const QString text = platform::Format(u"%-*s %-8s %-8s ", {qint64(numberWidth), nr, distance, angle});
        return (withHeights ? text + height : text).trimmed();
    };
    QStringList lines{QStringLiteral("Odchyłki nawiązań:"), line(QStringLiteral("Nr"), QStringLiteral("Odległ."),
                                                                 QStringLiteral("Kąt"), QStringLiteral("Wysokość"))};
    for (const ReferenceDeviation& d : deviations)
        lines << line(d.point.Nr, d.distance ? format.FloatToStrDist(*d.distance) : QString(),
                      d.angle ? format.FloatToStrAngle(*d.angle) : QString(),
                      d.height ? format.FloatToStrH(*d.height) : QString());
    return lines;
}

void Show(const StationTask& task, std::vector<ReferenceDeviation> deviations) {
    std::erase_if(deviations, [](const ReferenceDeviation& d) { return !d.angle; });
    const QStringList lines = LinesOf(task, deviations, 16, true);
    if (lines.isEmpty()) return;
    TMesg& mesg = task.session.Mesg();
    mesg.FontOn();
    for (const QString& line : lines) mesg.msg(line);
    mesg.msg({});
}

}  // namespace

std::optional<TachStation> OrientStation(const StationTask& task, Asking asking) {
    Session& session = task.session;
    const auto giveUp = [&](const QString& why) {
        if (asking.verbose) session.Mesg().error(why + task.Nr());
        return std::nullopt;
    };
    TachStation station{.Hi = StationHeader(task.header).Hi(), .others = NumbersOfStations(session.Database())};
    if (!LookUp(session, task.Nr(), station.point, asking.asks))
        return giveUp(QStringLiteral("Brak współrzędnych stanowiska "));
    station.restsOn << station.point.Nr;
    if (asking.asks) TellWhatIsReplaced(task, station.point);

    const RecordedStation recorded = ReadStation(task);
    std::vector<OrientingSight> sights = SightsToReferences(task, asking, recorded, station);
    if (sights.empty()) return giveUp(QStringLiteral("Nie ma żadnego pomiaru nawiązania dla stanowiska "));
    Orient(station, sights);
    auto sight = recorded.sights.begin();
    if (!recorded.turns.isEmpty()) task.ForEachRow([&] { station.turned.insert(task.rows.Id(), (sight++)->turn); });
    const std::vector<ReferenceDeviation> deviations = DeviationsAt(task, recorded);
    station.doubt = DoubtAbout(task, station, sights);
    station.hasOtherHeight = HasOtherHeight(task, deviations);
    if (!asking.verbose) return station;

    task.ForEachReference([&] { task.CheckedReading(); });
    if (task.run.asks) Show(task, deviations);
    WarnOfEmptyHeight(task, station, recorded, deviations);
    TellTurns(session, recorded.turns);
    if (station.hasOtherHeight) TellOtherHeights(session, {task.Nr()});
    if (!station.doubt.isEmpty()) session.Mesg().warning(station.doubt);  // where the log ends: the table may be long
    if (asking.asks) AskAboutDeviations(session.Mesg());
    return station;
}

void TellOtherHeights(Session& session, const QStringList& stations) {
    session.Mesg().warning(
        u"Pikiety mogą mieć fałszywe H, bo z nawiązań wynika inna wysokość stanowisk. Sprawdź wysokości instrumentu, "
        u"celu, nawiązań i stanowisk",
        stations);
}

// --- deviations

std::vector<ReferenceDeviation> ReferenceDeviations(const StationTask& task) {
    return DeviationsAt(task, ReadStation(task));
}

QStringList DeviationLines(const StationTask& task, int numberWidth, bool withHeights) {
    return LinesOf(task, ReferenceDeviations(task), numberWidth, withHeights);
}

void ShowReferenceDeviations(const StationTask& task) { Show(task, ReferenceDeviations(task)); }

// --- the height of the station

bool HasHeightOfOthers(const StationTask& task, const Punkt& station) {
    return station.HasHeight() && !task.session.Points().IsPlacedBy(station.Nr, task.header.Id(), kPartH);
}

bool RestsOn(const StationTask& station, const QString& reference, size_t part) {
    platform::Query there(station.session.Database(),
                          "select distinct MASTER.ID as ID from MASTER join DETAIL on Master = MASTER.ID where "
                          "MASTER.Type = 'STN' and N1 = :reference and DETAIL.Type = 1 and DETAIL.Nr = :station");
    for (there.Bind("reference", reference).Bind("station", station.Nr()).Open(); !there.Eof(); there.Next())
        if (station.session.Points().IsPlacedBy(reference, there.Integer(u"ID"), part)) return true;
    return false;
}

std::optional<MeanHeight> MeanOfHeights(Session& session, const std::vector<double>& heights) {
    if (heights.empty()) return {};
    const auto [lowest, highest] = std::ranges::minmax(heights);
    if (highest - lowest > kBlunder)
        session.Mesg().warning(QStringLiteral("Wysokości stanowiska obliczone z nawiązań różnią się o %1 m")
                                   .arg(session.Format().FloatToStrH(highest - lowest)));
    const double n = double(heights.size());
    const double mean = std::accumulate(heights.begin(), heights.end(), 0.0) / n;
    double squares = 0;
    for (double h : heights) squares += (h - mean) * (h - mean);
    return MeanHeight{mean, heights.size() > 1 ? std::sqrt(squares / (n - 1)) : 0};
}

std::optional<MeanHeight> ComputeStationHeight(const StationTask& task) {
    const TSetup setup = task.Setup();
    const auto Hi = StationHeader(task.header).Hi();
    if (!Hi || (!setup.ObliczHt0 && *Hi == 0)) return {};
    std::vector<double> heights, given;
    task.ForEachReference([&] {
        Punkt point;
        if (!task.session.Points().FindPkt(task.rows[book::kTarget].Text(), point) || !point.HasHeight()) return;
        const TargetReading reading = task.CheckedReading();
        const auto dh = GetObservedHeightDifference(setup, reading);
        if (!dh || !GivesHeight(setup, reading)) return;
        const bool isKnown = WithoutOwnResults(task.header, point).HasHeight() && !RestsOn(task, point.Nr, kPartH);
        (isKnown ? heights : given).push_back(point.H + *reading.targetHeight - *dh - *Hi);
    });
    const auto mean = MeanOfHeights(task.session, heights.empty() ? given : heights);
    const bool mustAgree = StationHeader(task.header).GivesHeights();
    return !mustAgree && mean && mean->mH >= kOtherPlace ? std::nullopt : mean;
}

}  // namespace fieldor
