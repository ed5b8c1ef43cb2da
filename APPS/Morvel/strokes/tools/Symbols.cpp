#include "APPS/Morvel/strokes/tools/Symbols.h"

#include <QScopeGuard>
#include <cmath>
#include <numbers>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/strokes/tools/Fills.h"
#include "APPS/Morvel/strokes/tools/WholeDrawing.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

constexpr int kTopLeft = 6, kTopRight = 8;

double ActiveAngleAlong(const TCadPoint3D& from, const TCadPoint3D& to) {
    return 360 - from.AzimuthTo(to) * 180 / std::numbers::pi;
}

// Runs `place`, which changes the active angle.
void Turning(const std::function<void()>& place) {
    DrawWhole({}, [&] {
        const auto level = qScopeGuard([] { Try([] { CadSetActiveAngle(0); }); });
        place();
    });
}

void PlaceSymbol(const QString& symbol, const TCadPoint3D& at, double scale) {
    if (CadPlaceCell(symbol, at.Y, at.X, at.Z, scale) <= 0)
        throw std::runtime_error(u"Nie można wstawić symbolu %1."_s.arg(symbol).toStdString());
}

void PlaceAtSegmentEnds(Vertices line, const QString& symbol, double scale, double offset) {
    Turning([&] {
        for (const auto& [point, angle] : SegmentEnds(line, offset)) {
            CadSetActiveAngle(angle);
            PlaceSymbol(symbol, point, scale);
        }
    });
}

// Gives each segment that the user clicks to `take`, until he cancels or that gives false. 1 when it took one.
int ForEachClickedSegment(const std::function<bool(const TCadPoint3D&, const TCadPoint3D&)>& take) {
    bool taken = false;
    for (auto from = PickPoint(u"Wskaż punkt:"_s); from; taken = true) {
        const auto to = PickPoint(u"Wskaż kolejny punkt:"_s);
        if (!to || !take(*from, *to)) break;
        from = to;
    }
    return taken;
}

int AskSymbolCount(double proposed) {
    const auto typed =
        platform::Prompts::The().Input(u"Szpaler"_s, u"Liczba symboli:"_s, platform::FixedNumber(proposed, 0));
    return platform::ReadInt(typed.value_or(QString())).value_or(0);
}

void PlaceLabel(double coordinate, double angle, int justification, double north, double east) {
    CadSetActiveAngle(angle);
    CadSetTextJustification(justification);
    CheckPlaced(CadPlaceText(CoordinateLabel(coordinate), north, east, 0));
}

}  // namespace

std::vector<TurnedPlace> SegmentEnds(Vertices line, double offset) {
    std::vector<TurnedPlace> ends;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
        const double angle = ActiveAngleAlong(line[i], line[i + 1]) + offset;
        ends.insert(ends.end(), {{line[i], angle}, {line[i + 1], angle + 180}});
    }
    return ends;
}

int PlaceSymbolsAtPickedSegmentEnds(const QString& symbol, double scale, double offset) {
    const HostCommand command(u"Symbole na załamaniach"_s);
    return ForEachClickedSegment([&](const TCadPoint3D& from, const TCadPoint3D& to) {
        PlaceAtSegmentEnds(std::array{from, to}, symbol, scale, offset);
        return true;
    });
}

int PlaceSymbolsAtPolylineSegmentEnds(const QString& prompt, const QString& symbol, double scale, double offset) {
    const HostCommand command(u"Symbole na załamaniach"_s);
    const auto line = PickLine(prompt);
    if (line) PlaceAtSegmentEnds(*line, symbol, scale, offset);
    return line.has_value();
}

int PlaceSymbolRow(const QString& symbol, bool rotate, double scale) {
    const HostCommand command(u"Szpaler"_s);
    std::optional<double> spacing;  // of the segment before
    return ForEachClickedSegment([&](const TCadPoint3D& from, const TCadPoint3D& to) {
        const double length = from.DistanceHorizontal(to);
        const int count = AskSymbolCount(spacing > 0.0 ? std::max(2.0, std::nearbyint(length / *spacing) + 1) : 2);
        if (count < 2) return false;
        const int first = spacing ? 1 : 0;
        spacing = length / (count - 1);
        const auto place = [&] {
            if (rotate) CadSetActiveAngle(ActiveAngleAlong(from, to) + 90);
            platform::Progress progress(u"Szpaler"_s, count);
            for (int i = first; i < count && progress.GoOn(); ++i)
                PlaceSymbol(symbol, PointAtDistance(from, to, i * *spacing), scale);
        };
        rotate ? Turning(place) : DrawWhole({}, place);
        return true;
    });
}

int LabelGridCrossCoordinates() {
    const HostCommand command(u"Współrzędne punktu siatki krzyży"_s);
    bool labelled = false;
    while (const auto point = PickPoint(u"Wskaż punkt do opisania"_s)) {
        const double north = point->Y, east = point->X;
        Turning([&] {
            PlaceLabel(east, 90, kTopRight, north + 0.1, east - 0.1);
            PlaceLabel(north, 0, kTopLeft, north - 0.1, east + 0.1);
        });
        labelled = true;
    }
    return labelled;
}

QString CoordinateLabel(double coordinate) { return misc::FloatToStrInv(misc::RoundToDigit(coordinate, -2)); }

}  // namespace morvel
