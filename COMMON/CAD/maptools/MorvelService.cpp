#include "COMMON/CAD/maptools/MorvelService.h"

#include <QScopeGuard>
#include <cmath>

#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/ElementHelpers.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "COMMON/CAD/bridge/Waiting.h"
#include "COMMON/CAD/maptools/ElevationTextsWindow.h"
#include "COMMON/CAD/maptools/MapCropping.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

namespace cad {
namespace {

constexpr double kOnePlace = 0.015;  // each may be rounded to a centimetre

std::unique_ptr<TMorvelService> instance;

// Only all moves together leave the drawing on the ground. Whatever breaks them off takes them back.
int FlattenInAcad() {
    // So far away a number has no digits left for the height that it had. Without anything to move the command ends at
    // once.
    Lisp moves("(sssetfirst nil nil)(setq nv_moves 0)");
    for (const Lisp& height : {Lisp("1E99"), Lisp("-1E99"), Lisp("-1E99"), Lisp("1E99")})
        moves.Add(
            R"((command "_.MOVE" "_ALL" "")(if (> (logand 3 (getvar "CMDACTIVE")) 0)(command "_D" "_non" '(0 0 {}))))"
            "(setq nv_moves (1+ nv_moves))",
            height);
    if (CadCancelCommandEx(false) != 1 || CadBeginUndoGroup() != 1)
        throw std::runtime_error("Program CAD jest zajęty. Zakończ w nim polecenie i spróbuj jeszcze raz.");
    const bool isFlat = CadRunLispChecked(Lisp("(= nv_moves 4)"), moves) == 1;
    CadEndUndoGroup();
    if (isFlat) return 1;
    throw std::runtime_error(CadUndoToMark() == 1
                                 ? "Nie udało się spłaszczyć rysunku. Pozostał bez zmian."
                                 : "Nie udało się spłaszczyć rysunku. Cofnij jego zmiany w programie CAD.");
}

}  // namespace

TMorvelService& TMorvelService::Create(std::shared_ptr<IMorvelService> callback) {
    if (instance) throw std::logic_error("there is a TMorvelService already");
    instance.reset(new TMorvelService(std::move(callback)));
    return *instance;
}

TMorvelService* TMorvelService::Instance() { return instance.get(); }

void TMorvelService::FreeInstance() { instance.reset(); }

bool TMorvelService::CoordFilesEnabled() const {
    gis::TAbstractGeoTable* table = fCallback->GetCoordTable();
    return table && table->First();
}

bool TMorvelService::AskHowToChangeElevations() { return TTransHfrm::Ask(misc::NewStdFormOwner(nullptr), *this); }

void TMorvelService::TranslacjaZaokraglenieRzednych(const std::function<void()>& beginUndoStep) {
    fListed.clear();
    std::vector<gis::PointTree::Place> places;
    if (gis::TAbstractGeoTable* table = fCallback->GetCoordTable())
        gis::ForEachGeoPoint(*table, [&](const gis::TGeoPoint& point) {
            if (!point.IsPlaced() || !point.HasZ() || !std::isfinite(point.X + point.Y)) return;
            places.push_back({point.X, point.Y, int(fListed.size())});
            fListed.push_back(point);
        });
    fByPlace = gis::PointTree(std::move(places));
    TTransHfrm::The().ChangeSelection(*this, beginUndoStep);
}

std::vector<gis::TGeoPoint> TMorvelService::ListedWithin(double x, double y, double reach) const {
    std::vector<gis::TGeoPoint> found;
    const auto distance = [&](const gis::TGeoPoint& point) { return std::hypot(point.X - x, point.Y - y); };
    fByPlace.Around(x, y, reach, [&](const gis::PointTree::Place& place) {
        if (distance(fListed[place.id]) <= reach) found.push_back(fListed[place.id]);
    });
    std::ranges::sort(found, {}, distance);
    return found;
}

std::optional<double> TMorvelService::HeightOfNearest(const std::vector<gis::TGeoPoint>& listed, double former) {
    if (listed.empty()) return std::nullopt;
    double height = listed[0].H;
    for (const gis::TGeoPoint& other : listed)
        if (std::hypot(other.X - listed[0].X, other.Y - listed[0].Y) <= kOnePlace &&
            std::abs(other.H - former) < std::abs(height - former))
            height = other.H;
    return height;
}

bool TMorvelService::TranslateSingleH(double x, double y, double /*z*/, QString& text, double& newZ) const {
    const auto listed = [&]() -> std::optional<double> {
        const int nearest = fByPlace.Nearest(x, y, [](int) { return true; });
        if (nearest < 0) return std::nullopt;
        const gis::TGeoPoint& point = fListed[nearest];
        if (std::hypot(point.X - x, point.Y - y) > fCallback->GetSearchRadius()) return std::nullopt;
        return HeightOfNearest(ListedWithin(point.X, point.Y, kOnePlace), misc::StrToFloatLoose(text));
    };
    const auto changed = ChangedElevation(text, TTransHfrm::The().Change(), listed);
    if (changed) std::tie(text, newZ) = std::tie(changed->Text, changed->Height);
    return changed.has_value();
}

void TMorvelService::SplaszczRysunek() {
    const Connection connection;
    int sent = 0;
    if (Bridge().CadType == kCadUstn8) {
        if (Bridge().HasObjects() && !UstnActiveModel()["Is3D"].Bool()) {
            CadShowCommandPrompt(
                {}, BridgeMessage("msgToolNotApplicableTo2Ddrawing", "Narzędzie to nie ma zastosowania dla pliku 2D"));
            return;
        }
        SetCadBatchMode(true);
        const auto end = qScopeGuard([] { SetCadBatchMode(false); });  // which restores the user's scale
        NoteUsersScale();
        sent = CadSendCommandEx(Keyins("view on 1;vi=top;selv 1;az=0;selv 1;xs=1;ys=1;zs=0.0000001;choose all;scale;"
                                       "xy=0,0,0;choose none;as=1;null"),
                                true);
    } else if (Bridge().IsAcadOrIcad()) {
        sent = FlattenInAcad();
    }
    if (sent > 0) CadShowCommandPrompt({}, BridgeMessage("msgFinished", "Zakończono"));
}

void TMorvelService::CropMap() {
    const Connection connection;
    CadActivateWindow();
    if (CadRunLisp(CookieCutterProgram()) > 0) CadSendCommand(CommandLine("CookieCutter2\r"));
}

}  // namespace cad
