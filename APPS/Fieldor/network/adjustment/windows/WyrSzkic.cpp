// "Szkic sieci": the observations of the plane network, and the error ellipses of its adjusted points.
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/AdjustmentTasks.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/network/adjustment/NetworkResults.h"
#include "APPS/Fieldor/sketch/SketchCalls.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {
namespace {

using platform::Stepping;

const QString kTitle = QStringLiteral("Szkic sieci");

// An observation of a point without a position is left out.
class WyrSzkicT {
public:
    static void WyrSzkic(const KnownRoutine::Call& call) {
        const auto& editor = KnownSketchEditor::Now();
        if (!editor) return;
        editor(call.session, *call.owner).SetSzkic([&session = call.session](SketchCalls& szkic) {
            WyrSzkicT(session, szkic).szkicProc();
        });
    }

private:
    WyrSzkicT(Session& session, SketchCalls& szkic) : fSession(session), szkicFrm(szkic) {}

    void szkicProc() {
        const PlaneObservations all = ReadPlaneObservations(fSession);
        szkicFrm.SetPen(Qt::DotLine);
        for (const AngleObs& angle : Stepping(kTitle, all.angles)) DrawAngle(angle);
        for (const AzimuthObs& azimuth : Stepping(kTitle, all.azimuths)) DrawAzimuth(azimuth);
        for (const DirectionSet& set : Stepping(kTitle, all.sets)) DrawSet(set);
        szkicFrm.SetPen(Qt::SolidLine);
        for (const SideObs& side : Stepping(kTitle, all.sides)) DrawLine(side.from, side.to, LengthText(side.d));
        for (const GpsVectorObs& vector : Stepping(kTitle, all.vectors)) DrawLine(vector.from, vector.to, {});
        if (fSession.Setup().rysujElipsy) DrawErrorEllipse();
    }

    void DrawAngle(const AngleObs& angle) {
        const auto station = At(angle.station), left = At(angle.left), right = At(angle.right);
        if (!station || !left || !right) return;
        DrawNetworkObservation(*station, *right, {});
        DrawNetworkObservation(*station, *left, {});
        szkicFrm.Luk(station->X, station->Y, left->X, left->Y, right->X, right->Y, AngleText(angle.angle));
    }

    void DrawAzimuth(const AzimuthObs& azimuth) {
        const auto from = At(azimuth.from), to = At(azimuth.to);
        if (!from || !to) return;
        DrawNetworkObservation(*from, *to, {});
        DrawDirection(*from, Angle(), *to, azimuth.az);
    }

    void DrawSet(const DirectionSet& set) {
        if (!set.station) return;
        for (const DirectionObs& direction : set.directions) {
            const auto target = At(direction.target);
            if (!target) continue;
            DrawNetworkObservation(set.station->st, *target, LengthText(direction.side.d));
            if (direction.dir) DrawDirection(set.station->st, set.station->zp, *target, *direction.dir);
        }
    }

    // The arc from the azimuth `zero` to the target.
    void DrawDirection(const Punkt& from, Angle zero, const Punkt& to, Angle value) {
        constexpr double kArm = 100;
        szkicFrm.Luk(from.X, from.Y, from.X + kArm * std::cos(zero.Radians()), from.Y + kArm * std::sin(zero.Radians()),
                     to.X, to.Y, AngleText(value));
    }

    void DrawLine(const QString& from, const QString& to, const QString& label) {
        if (const auto P = At(from), Q = At(to); P && Q) DrawNetworkObservation(*P, *Q, label);
    }

    void DrawNetworkObservation(const Punkt& P, const Punkt& Q, const QString& label) {
        szkicFrm.Line(P.X, P.Y, Q.X, Q.Y, label);
        for (const Punkt* point : {&P, &Q}) szkicFrm.Pkt(point->Nr, point->X, point->Y, point->H, point->typ >= 0);
    }

    void DrawErrorEllipse() {
        const TSetup& setup = fSession.Setup();
        if (setup.skalaElips == 0) return;
        platform::Database& job = fSession.Database();
        const auto rows =
            ReadRows(job, QStringLiteral("DETAIL"), "Master", OnlyTaskOf(job, ResultsTask(NetworkKind::Plane)));
        for (const RowContents& row : Stepping(kTitle, rows)) {
            const auto number = [&](const char* column) { return platform::ToNumber(ValueIn(row, column)); };
            const auto point = At(platform::ToText(ValueIn(row, "Nr")));
            const auto a = number("F5"), b = number("F6"), turn = number("H");
            if (!point || number("Type") == kFixedPointRow || !a || !b || !turn) continue;
            szkicFrm.elipsa(point->X, point->Y, *a / setup.skalaElips, *b / setup.skalaElips, AngleToRad(setup, *turn));
        }
    }

    static const platform::Value& ValueIn(const RowContents& row, const char* column) {
        return row.at(QString::fromLatin1(column));
    }
    std::optional<Punkt> At(const QString& nr) { return fSession.Points().FindPlaced(nr); }
    QString LengthText(double d) { return d > 0 ? fSession.Format().FloatToStrDist(d) : QString(); }
    QString AngleText(Angle angle) { return fSession.Format().FloatToStrAngle(angle); }

    Session& fSession;
    SketchCalls& szkicFrm;
};

const KnownRoutine kThis("WyrSzkic", &WyrSzkicT::WyrSzkic);

}  // namespace
}  // namespace fieldor
