#include "APPS/Fieldor/network/observations/ObservationReader.h"

#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/core/data/KeptState.h"

namespace fieldor {

namespace {
const QString kDirectionSet = QStringLiteral("+KR");
constexpr char kGiven[] = "given";  // of an uncertain point: its place, and after it the adjusted one that was stored

// Without these a row is no observation. A side without its length is told by the length 0.
constexpr struct {
    const char *code, *column;
} kMeasured[] = {{"+KT", "F1"}, {"+AZ", "F1"}, {"+GP", "F1"}, {"+GP", "F2"}, {"+DH", "F3"}};
}  // namespace

ObservationReader::ObservationReader(platform::Database& job, Points& points, const TSetup& setup)
    : fPoints(points), fSetup(setup), fTasks(job, QStringLiteral("MASTER")), fRows(job, QStringLiteral("DETAIL")) {
    fRows.SetMaster(fTasks, QStringLiteral("Master"));
}

// --- which row

bool ObservationReader::SeekTaskOfType(const QString& code) {
    fTasks.SetRange(QStringLiteral("Type"), code);
    if (!fTasks.IsOpen()) {
        fTasks.Open();
        fRows.Open();
    }
    fTasks.First();
    fWalking = false;
    fCode = fTasks.Count() > 0 ? code : QString();
    return !fCode.isEmpty();
}

bool ObservationReader::NextOf(const char* code) {
    const QString wanted = QString::fromLatin1(code);
    return ((fWalking && fCode == wanted) || SeekTaskOfType(wanted)) && NextRow();
}

bool ObservationReader::NextRow() {
    if (fWalking)
        fRows.Next();
    else
        fRows.First();
    while (!fRows.Eof() && !TakesPart()) fRows.Next();
    fWalking = !fRows.Eof();
    return fWalking;
}

bool ObservationReader::TakesPart() {
    const auto type = Column("Type").Integer();
    if (fCode == kDirectionSet) return type == 1;
    const auto lacks = [this](const auto& value) {
        return fCode == QLatin1String(value.code) && IsEmpty(value.column);
    };
    return type != -1 && std::ranges::none_of(kMeasured, lacks);
}

// --- what stands in it

std::optional<Punkt> ObservationReader::PointOf(const QString& nr) { return fPoints.FindPlaced(nr); }

SideObs ObservationReader::Side(const QString& from, const QString& to) {
    const double d = Number("F2");
    return {from, to, d, IsEmpty("Y") ? DistanceErrorAt(fSetup, d) : Number("Y")};
}

std::optional<SideObs> ObservationReader::ReadNextSideObs() {
    if (!NextOf("+BK")) return {};
    return Side(Nr("Nr"), Nr("Nr1"));
}

std::optional<AngleObs> ObservationReader::ReadNextAngleObs() {
    if (!NextOf("+KT")) return {};
    AngleObs obs{Nr("Nr"), Nr("Nr1"), Nr("Nr2"), AngleIn("F1"), {}};
    if (obs.angle < Angle()) {  // measured from the right target to the left one
        obs.angle = -obs.angle;
        std::swap(obs.left, obs.right);
    }
    obs.mk =
        IsEmpty("X") ? AngleErrorAt(fSetup, PointOf(obs.station), PointOf(obs.left), PointOf(obs.right)) : AngleIn("X");
    return obs;
}

std::optional<AzimuthObs> ObservationReader::ReadNextAzimuthObs() {
    if (!NextOf("+AZ")) return {};
    const QString from = Nr("Nr"), to = Nr("Nr1");
    return AzimuthObs{from, to, AngleIn("F1"),
                      IsEmpty("X") ? AzimuthErrorAt(fSetup, PointOf(from), PointOf(to)) : AngleIn("X")};
}

std::optional<UncertainPointObs> ObservationReader::ReadNextUncertainPoint() {
    if (!NextOf("+NP")) return {};
    UncertainPointObs obs{Nr("Nr"), Number("X"), Number("Y")};
    const auto now = PointOf(obs.nr);
    if (!now) return obs;
    const QVariantList known = StateOf(fRows, kGiven).toList();
    const auto given = [&known](int i, double now) { return known.value(i + 2) == now ? known[i].toDouble() : now; };
    obs.given = PointXY{given(0, now->X), given(1, now->Y)};  // the user may have corrected only one of them
    return obs;
}

void ObservationReader::KeepGivenPlaces(const std::function<void()>& store) {
    std::vector<std::optional<PointXY>> given;
    while (const auto obs = ReadNextUncertainPoint()) given.push_back(obs->given);
    const auto keep = [&] {
        for (const auto& place : given) {
            const auto now = ReadNextUncertainPoint() ? PointOf(Nr("Nr")) : std::nullopt;
            if (!place || !now) continue;
            SetStateOf(fRows, kGiven, QVariantList{place->X, place->Y, now->X, now->Y});
            fRows.PostIfModified();
        }
    };
    try {
        store();
    } catch (...) {  // the user has stopped it: some are stored
        keep();
        throw;
    }
    keep();
}

std::optional<GpsVectorObs> ObservationReader::ReadNextGpsVector() {
    if (!NextOf("+GP")) return {};
    return GpsVectorObs{Nr("Nr"), Nr("Nr1"), Number("F1"), Number("F2"), Number("X"), Number("Y")};
}

std::optional<HeightDiffObs> ObservationReader::ReadNextHeightDiffObs() {
    if (!NextOf("+DH")) return {};
    const double mh = IsEmpty("H") ? fSetup.mdh : std::sqrt(std::abs(Number("H")));
    return HeightDiffObs{Nr("Nr"), Nr("Nr1"), Number("F3"), mh};
}

// --- sets of directions

bool ObservationReader::SeekNextDirectionSet() {
    if (fCode == kDirectionSet)
        fTasks.Next();
    else
        SeekTaskOfType(kDirectionSet);
    for (; !fTasks.Eof(); fTasks.Next()) {  // "Wyczyść" leaves the task of a set
        fRows.First();
        if (!fRows.Eof()) break;
    }
    fWalking = false;
    if (fTasks.Eof()) fCode.clear();
    return !fCode.isEmpty();
}

std::optional<StanT> ObservationReader::ReadDirectionSetStation() {
    const auto at = fPoints.FindPlaced(DirectionSetNr());
    if (!at) return {};
    StanT station{.st = *at};
    fWalking = false;
    while (NextRow()) {
        const auto target = fPoints.FindPlaced(Nr("Nr"));
        if (IsEmpty("F1") || !target) continue;
        station.id = fRows.Id();
        station.zp = AzimuthPkt(station.st, *target) - AngleIn("F1");
        fWalking = false;
        return station;
    }
    return {};
}

std::optional<DirectionObs> ObservationReader::ReadNextDirectionObs() {
    if (!NextRow()) return {};
    const QString target = Nr("Nr");
    DirectionObs obs{target, Nr("Nr1"), {}, {}, Side(DirectionSetNr(), target)};
    if (!IsEmpty("F1")) obs.dir = AngleIn("F1");
    obs.mdir = IsEmpty("X") ? DirectionErrorAt(fSetup, obs.side.d) : AngleIn("X");
    return obs;
}

}  // namespace fieldor
