#include <QScopeGuard>

#include "APPS/Pointra/cad/CadCommands.h"
#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/Interactive.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/GisCommons/tables/PointRow.h"
#include "COMMON/Misc/controls/NvGrid.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using namespace cad;
using enum gis::PointColumn;
using misc::TNvGrid, platform::FixedNumber;

namespace pointra {
namespace {

using Numbering = CadOptions::Numbering;

// The host may come to the front as long as the result lives.
[[nodiscard]] auto StepAside(PointWindow& window) {
    window.AppMinimize_();
    return qScopeGuard([&window] { window.AppRestore(); });
}

std::optional<PointFromCad> ClickedPoint() {
    RequireModel();
    PointFromCad point{.Suggestion = u"1"_s};
    if (CadGetPoint(BridgeMessage("msgClickPoint", "Kliknij punkt"), point.X, point.Y, point.H) <= 0)
        return std::nullopt;
    return point;
}

QString AskNumber(const QString& prompt, const QString& proposed) {
    return platform::Prompts::The()
        .Input(BridgeMessage("msgGettingCoordinates", "Pobieranie współrzędnych"), prompt, proposed)
        .value_or(QString());
}

// For a point without a name, in the current row. Nothing when the user gives none.
std::optional<QString> NextNumber(const TNvGrid& grid, Numbering numbering, const QString& suggestion) {
    QString number = grid.Cell(kColNr, grid.Row());
    if (number.isEmpty() && grid.Row() > 1 && !grid.Cell(kColNr, grid.Row() - 1).isEmpty())
        number = misc::IncrementNumberInText(grid.Cell(kColNr, grid.Row() - 1));
    if (numbering == Numbering::None) return QString();
    if (numbering == Numbering::AskEach)
        number = AskNumber(BridgeMessage("msgEnterPointID", "Podaj mumer punktu"), number);
    else if (number.isEmpty())
        number = AskNumber(BridgeMessage("msgEnterIdOfFirstPoint", "Podaj numer pierwszego punktu"), suggestion);
    return number.isEmpty() ? std::nullopt : std::optional(number);
}

// In the model's axes. A row that lacks X or Y is nowhere, not at the origin of a local system.
std::optional<TCadPoint3D> PlaceOf(const misc::GridRow& row) {
    const double north = gis::CoordinateOf(row, kColX), east = gis::CoordinateOf(row, kColY);
    if (north == gis::kEmptyCoordinate || east == gis::kEmptyCoordinate) return {};
    return TCadPoint3D{east, north};
}

void SelectRowsIn(PointWindow& window, const std::function<bool(const TCadPoint3D&)>& contains) {
    std::vector<int> rows;
    for (int row = 1; row < window.Grid().RowCount(); ++row)
        if (const auto place = PlaceOf(window.Grid().Rows()[row]); place && contains(*place)) rows.push_back(row);
    window.ApplySelectionMode(rows);
    window.ShowStatus(BridgeMessage("msgPointsInArea", "W zaznaczonym obszarze znalazło się %s punktów",
                                    {QString::number(rows.size())}));
}

void TellCancelled(PointWindow& window) {
    window.ShowStatus(BridgeMessage("msgSelectionCanceled", "Anulowano zaznaczanie"));
}

// Makes it the current row, and tells its distance. False when no row has a place.
bool GoToNearest(PointWindow& window, const PointFromCad& click) {
    TNvGrid& grid = window.Grid();
    if (grid.IsEmpty()) return false;
    const std::span<const misc::GridRow> rows = grid.Rows();
    const auto distance = [&](const misc::GridRow& row) {
        const auto place = PlaceOf(row);
        return place ? place->DistanceHorizontal({click.Y, click.X}) : HUGE_VAL;
    };
    const auto nearest = std::ranges::min_element(rows.begin() + 1, rows.end(), {}, distance);
    if (!PlaceOf(*nearest)) return false;
    window.ShowStatus(BridgeMessage("msgNearestPointFound", "Znaleziono najbliższy punkt w odległości %s",
                                    {FixedNumber(distance(*nearest), window.Options().XYprec)}));
    grid.GoTo(std::max<int>(grid.Col(), kColNr), int(nearest - rows.begin()));
    return true;
}

bool HasHost() {
    CadEnsureInitialized();
    if (Bridge().CadType == kCadNone) return false;
    RequireModel();
    return true;
}

// A host that is missing was told of by then.
void TellThatNoneIsSelected(PointWindow& window) {
    if (Bridge().LinkOk)
        window.ShowStatus(
            BridgeMessage("msgNothingToRead", "Nie znaleziono zaznaczonych elementów, z których można pobrać punkty"));
}

// A point that is measured anew may keep its height; another one must not inherit it.
bool IsMeasuredAnew(const TNvGrid& grid, int row, const QString& number) {
    const QString known = grid.Cell(kColNr, row);
    if (known.isEmpty()) return false;
    return number.isEmpty() ? grid.Cell(kColX, row).isEmpty() : number == known;
}

}  // namespace

void RequireModel() {
    if (CadIsOnSheet())
        throw std::runtime_error(
            BridgeMessage("msgSheetIsOpen",
                          "W programie CAD otwarty jest arkusz. Przejdź do modelu i powtórz polecenie.")
                .toStdString());
}

void ChooseHost(TCadPlatformCode code) {
    const auto connect = [](TCadPlatformCode type) {
        if (Bridge().ConnectionOpen) CadDisconnect();
        CadAssumePlatform(type);
        CadInitialize();
        return Bridge().LinkOk;
    };
    bool isLinked = false;
    if (code == kCadAcad) {
        const QuietBridge quiet;  // there is another try
        isLinked = connect(code);
    }
    isLinked = isLinked || connect(code == kCadAcad ? kCadAcadR14 : code);
    CadDisconnect();
    if (!isLinked) CadAssumePlatform(kCadNone);
}

void ReadPointsFromCad(ElmType kind, bool skipDuplicateCoordinates, const TAddPointFromCADCallback& callback) {
    if (!HasHost()) return;
    const Connection connection;
    for (const PointFromCad& point : ReadSelectedPoints(kind, skipDuplicateCoordinates))
        if (callback(point)) return;
}

void ReadPointsFromCad(PointWindow& window, ElmType kind) {
    window.Grid().setUpdatesEnabled(false);
    const auto show = qScopeGuard([&] { window.Grid().setUpdatesEnabled(true); });
    bool isAny = false;
    ReadPointsFromCad(kind, window.Options().SkipDuplicateCoordinates, [&](const PointFromCad& point) {
        isAny = true;
        return AddPointFromCAD(window, point, false);
    });
    if (!isAny) TellThatNoneIsSelected(window);
}

void GetPointsFromCAD(PointWindow& window, bool singlePoint) {
    if (!window.Options().CadIsAllowed || !HasHost()) return;
    const auto aside = StepAside(window);
    while (const auto point = ClickedPoint()) {
        AddPointFromCAD(window, *point, singlePoint);
        if (singlePoint) return;
        window.AppMinimize_();  // a question for the number has put it back
    }
}

bool AddPointFromCAD(PointWindow& window, const PointFromCad& point, bool singlePoint) {
    const CadOptions options = window.Options();
    TNvGrid& grid = window.Grid();
    if (!options.Overwrite) grid.GoTo1stEmptyRow(true);
    if (grid.Row() < 1) grid.GoTo(kColNr, 1);
    const auto number = point.Name.isEmpty() ? NextNumber(grid, options.Numbers, point.Suggestion) : point.Name;
    if (!number) return true;

    const int row = grid.Row();
    window.SetTableModified();
    if (!IsMeasuredAnew(grid, row, *number)) grid.SetCell(kColH, row, {});
    grid.SetCell(kColX, row, FixedNumber(point.X, options.XYprec));
    grid.SetCell(kColY, row, FixedNumber(point.Y, options.XYprec));
    grid.SetCell(kColCode, row, point.Code);
    if (point.H != 0 || !options.SkipZeroHeight) grid.SetCell(kColH, row, FixedNumber(point.H, options.Zprec));
    if (options.Numbers != Numbering::None) grid.SetCell(kColNr, row, *number);
    if (options.Numbers != Numbering::None && options.PlaceNumber && point.Name.isEmpty()) {
        ApplyElementProperties(options, true);
        CadPlaceText(*number, point.X + options.CADdx, point.Y + options.CADdy, options.CAD3D ? point.H : 0);
    }
    if (!singlePoint && options.Overwrite) {
        if (row == grid.RowCount() - 1) grid.SetRowCount(row + 2);
        grid.GoTo(grid.Col(), row + 1);
    }
    return false;
}

void SelectRectOnCadDrawing(PointWindow& window) {
    if (!HasHost()) return;
    const auto aside = StepAside(window);
    TCadPoint3D min, max;
    if (CadPickRectangle(BridgeMessage("msgSpecifyRectangle", "Określ prostokąt") + u':', min.Y, min.X, max.Y, max.X) !=
        1)
        return TellCancelled(window);
    SelectRowsIn(window,
                 [&](const TCadPoint3D& p) { return min.X <= p.X && p.X <= max.X && min.Y <= p.Y && p.Y <= max.Y; });
}

void SelectShapeOnCadDrawing(PointWindow& window) {
    if (!HasHost()) return;
    const auto aside = StepAside(window);
    std::vector<double> north, east;
    int count = 0;
    if (CadGetShape(BridgeMessage("msgSpecifyPolygon", "Określ wielobok"), north, count, east) != 1)
        return TellCancelled(window);
    TCadPoint3DArray polygon;
    for (int i = 0; i < count; ++i) polygon.push_back({east[i], north[i]});
    SelectRowsIn(window, [&](const TCadPoint3D& p) { return PointInPolygon(polygon, p); });
}

// Rows match by their texts, and each only once: two elements at one place would undo an inversion.
void SelectBySelectedCadElements(PointWindow& window) {
    const int decimals = window.Options().XYprec;
    QSet<std::pair<QString, QString>> places;
    ReadPointsFromCad(ElmType::Everything, true, [&](const PointFromCad& point) {
        places.insert({FixedNumber(point.X, decimals), FixedNumber(point.Y, decimals)});
        return false;
    });
    const TNvGrid& grid = window.Grid();
    std::vector<int> rows;
    for (int row = 1; row < grid.RowCount(); ++row)
        if (places.contains({grid.Cell(kColX, row), grid.Cell(kColY, row)})) rows.push_back(row);
    window.ApplySelectionMode(rows);
    if (places.isEmpty()) TellThatNoneIsSelected(window);
}

void FindClosestPointInTable(PointWindow& window) {
    if (!window.Options().CadIsAllowed || !HasHost()) return;
    const auto aside = StepAside(window);
    if (const auto click = ClickedPoint()) GoToNearest(window, *click);
}

void ClickAndDrawClosestHeight(PointWindow& window) {
    const auto click = ClickedPoint();
    if (!click || !GoToNearest(window, *click)) return;
    const QString height = window.Grid().Cell(kColH, window.Grid().Row());
    if (height.trimmed().isEmpty())
        return window.ShowStatus(BridgeMessage("msgNearestPointHasNoHeight", "Najbliższy punkt nie ma rzędnej"));
    const CadOptions options = window.Options();
    if (Bridge().IsUstn()) {
        CadSendCommand(Keyins("PLACE CELL ICON"));
        CadSendDataPoint(click->X, click->Y, options.CAD3D ? click->H : 0);
    }
    // The text command of the AutoCAD family takes no ready text.
    const QString text = FixedNumber(misc::StrToFloatLoose(height), options.CadHeightDecimals);
    if (CadStartTextCommand(text, kTextAtPoint, false, {.isDragged = true}) < 0)
        window.ShowStatus(BridgeMessage("msgTheToolNotSupportedByCurrentCAD",
                                        "Narzędzie nie jest obsługiwane przez bieżącą platformę CAD"));
}

}  // namespace pointra
