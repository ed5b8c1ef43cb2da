// The menu items and the templates' keywords of the tools that draw strokes, leaders and rows of symbols.
#include <numbers>

#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/UserCommands.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/strokes/tools/DrawTextLeader.h"
#include "APPS/Morvel/strokes/tools/Fills.h"
#include "APPS/Morvel/strokes/tools/Symbols.h"
#include "APPS/Morvel/strokes/tools/WholeDrawing.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/templates/EntityTemplates.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Prompts;

namespace morvel {
namespace {

double OnGround(double millimetres) { return millimetres * Morvel().Config.DrawingScale / 1000; }
double WallSpacing() { return OnGround(1); }
double StepSpacing() { return OnGround(1); }

void Warn(const QString& text) { Prompts::The().Tell(text, Prompts::Icon::Warning); }

// The look of a fill is that of the template which the command's first argument names.
void ActivateFill(const UserCall& call) { SetHostProperties(call.TemplateOf(0).CadProperties); }

void AddFill(const Strokes& strokes, const QString& group, const UserCall& call, const OnElement& element) {
    if (strokes.empty()) return;
    const TCadObjTemplate look = call.TemplateOf(0);
    for (const auto& [a, b] : strokes) ApplyTemplateToEntity(*element.Result.Add3DPoly(std::array{a, b}), look, false);
    element.Result.Set_Handle(group);
}

// ----------------------------------------------------------------------------------------------------------- slopes

// $SKARPA(fill, pattern, spacing)
int PatternOf(const UserCall& call) { return int(call.Number(1, kSlopeStrokes)); }

void DrawSlope(const UserCall& call) {
    ActivateFill(call);
    DrawSlopeHatchingCommand(PatternOf(call), call.Number(2, 0));
}

void CompleteSlope(const UserCall& call, const OnElement& element) {
    AddFill(SlopeOfOutline(*element.Source, call.Number(2, 0), PatternOf(call)), u"Skarpa"_s, call, element);
}

MenuCommand SlopeItem(const QString& name, const QString& caption, int mode) {
    return {name, caption, [mode] { DrawSlopeHatchingCommand(mode, 0); }};
}

// ------------------------------------------------------------------------------------------------------------ walls

void HatchPickedWall() {
    const HostCommand command(u"Ściana oporowa"_s);
    const auto wall = PickElement(u"Wskaż ścianę oporową"_s);
    if (!wall) return;
    const Strokes strokes = WallOfElement(*wall->Entity, false, WallSpacing());
    if (strokes.empty()) return Warn(u"Nie można narysować kresek."_s);
    DrawFill(strokes, u"ScianaOporowa"_s);
}

// $SCOPOR(fill, spacing), and $SCOPORN with three strokes in a group
UserKeyword WallKeyword(const QString& keyword, bool triple) {
    const auto draw = [triple](const UserCall& call) {
        ActivateFill(call);
        DrawRetainingWallHatchStrokes(triple, call.Number(1, WallSpacing()));
    };
    const auto complete = [triple](const UserCall& call, const OnElement& element) {
        const bool isLine = call.Template.GeometryType == u"Linear";
        AddFill(WallOfElement(*element.Source, triple, call.Number(1, WallSpacing()), isLine), u"ScianaOporowa"_s, call,
                element);
    };
    return {keyword, draw, complete};
}

// ----------------------------------------------------------------------------------------------------------- stairs

std::optional<double> AskStepSpacing(double proposed) {
    QString text = misc::FloatToStrInv(proposed);
    while (const auto typed = Prompts::The().Input(u"Schody"_s, u"Odległość między stopniami (terenowa):"_s, text)) {
        const auto spacing = platform::ReadNumber(*typed, platform::DecimalMark::Either);
        if (spacing >= 0.01) return spacing;
        Warn(u"Odległość między stopniami musi być liczbą nie mniejszą niż 0.01."_s);
        text = *typed;
    }
    return {};
}

TCadPoint3DArray ClickWalkingLine() {
    TCadPoint3DArray line;
    while (const auto point =
               PickPoint(line.empty() ? u"Wskaż początek polilinii kierunkowej (Reset - automatycznie):"_s
                                      : u"Wskaż kolejny punkt:"_s))
        line.push_back(*point);
    return line;
}

void DrawStairs(double proposedSpacing) {
    const auto spacing = AskStepSpacing(proposedSpacing);
    if (!spacing) return;
    const HostCommand command(u"Schody"_s);
    const auto outline = PickElement(u"Wskaż obrys schodów"_s);
    if (!outline) return;
    const Strokes steps = StairsOfOutline(*outline->Entity, *spacing, ClickWalkingLine());
    if (steps.empty()) return Warn(u"Obrys schodów ma nieprawidłową geometrię"_s);
    DrawFill(steps, u"Schody"_s);
}

// $SCHODY(fill, spacing)
void DrawStairsOfTemplate(const UserCall& call) {
    ActivateFill(call);
    DrawStairs(call.Number(1, StepSpacing()));
}

void CompleteStairs(const UserCall& call, const OnElement& element) {
    AddFill(StairsOfOutline(*element.Source, call.Number(1, StepSpacing())), u"Schody"_s, call, element);
}

// ---------------------------------------------------------------------------------------------------------- ditches

// Without a template it has the active properties.
void DrawAxis(Vertices axis, const std::optional<TCadObjTemplate>& look) {
    if (axis.size() < 2) return;
    std::vector<double> north, east;
    for (const TCadPoint3D& point : axis) {
        north.push_back(point.Y);
        east.push_back(point.X);
    }
    DrawWhole({}, [&] {
        if (look) SetHostProperties(look->CadProperties);
        CheckPlaced(CadPlacePolyline(north, east, int(axis.size())));
    });
}

// $ROW(fill, axis, coefficient)
void DrawDitch(const UserCall& call) {
    ActivateFill(call);
    TCadPoint3DArray axis;
    DrawDitchFillAndCenterLine(axis, call.Number(2, 4));
    DrawAxis(axis, call.TemplateOf(1));
}

void DrawRouteCentre() {
    const HostCommand command(u"Środek trasy"_s);
    TCadPoint3DArray axis;
    DrawDitchFillAndCenterLine(axis, kNoDitchFill);
    DrawAxis(axis, {});
}

// ---------------------------------------------------------------------------------------------------------- symbols

// $SYMBOLENAZAL(symbol): the symbol is the template's own unless it is named.
QString SymbolOf(const UserCall& call) {
    const QString named = call.Args.value(0).trimmed();
    return named.isEmpty() ? call.Template.SymbolName : named;
}

double ScaleOf(const TCadObjTemplate& t) {
    return Morvel().DefaultSymbolScale() * (t.SymbolScale > 0 ? t.SymbolScale : 1);
}

double RotationOffset() { return Bridge().IsAcadFamily() ? Morvel().Config.RotationAngleBase() : 0; }

void DrawSymbolsOnLine(const UserCall& call) {
    Morvel().MrvLoadBlockDef(SymbolOf(call));
    PlaceSymbolsAtPolylineSegmentEnds(u"Wskaż linię:"_s, SymbolOf(call), ScaleOf(call.Template), RotationOffset());
}

void DrawSymbolsAtClicks(const UserCall& call) {
    Morvel().MrvLoadBlockDef(SymbolOf(call));
    PlaceSymbolsAtPickedSegmentEnds(SymbolOf(call), ScaleOf(call.Template), RotationOffset());
}

void CompleteWithSymbols(const UserCall& call, const OnElement& element) {
    TCadPoint3DArray line = TracePoints(*element.Source, 0.1);
    if (!line.empty() && IsClosedCurve(*element.Source)) line.push_back(TCadPoint3D(line.front()));
    const double scale = ScaleOf(call.Template);
    for (const auto& [point, angle] : SegmentEnds(line, RotationOffset())) {
        const auto symbol = element.Result.InsertBlock(point, SymbolOf(call), scale, scale, scale,
                                                       NormalizeAngle(-angle * std::numbers::pi / 180));
        symbol->CopyPropertiesFromEntity(*element.Source);
    }
}

void DrawSymbolRow() {
    const auto typed = Prompts::The().Input(u"Szpaler"_s, u"Nazwa symbolu:"_s, Morvel().ActiveTemplate().SymbolName);
    const QString symbol = typed.value_or(QString()).trimmed();
    if (symbol.isEmpty()) return;
    const HostCommand command(u"Szpaler"_s);
    Morvel().MrvLoadBlockDef(symbol);
    PlaceSymbolRow(symbol, false, Morvel().DefaultSymbolScale());
}

// ----------------------------------------------------------------------------------------------------------- tables

UserKeyword LeaderKeyword(const QString& keyword, int mode) {
    return {keyword, [mode](const UserCall&) { DrawTextLeader(mode, true); }};
}

void DrawLeaders() { DrawTextLeader(kLeaderNearerEdge, true, !Morvel().Config.LeaderActiveProperties); }

const UserCommands kKeywords({
    {"SKARPA", DrawSlope, CompleteSlope},
    WallKeyword("SCOPOR", false),
    WallKeyword("SCOPORN", true),
    {"SCHODY", DrawStairsOfTemplate, CompleteStairs},
    LeaderKeyword("ODNOS", kLeaderNearerEdge),
    LeaderKeyword("ODNOSD", kLeaderLowerEdge),
    LeaderKeyword("ODNOSG", kLeaderUpperEdge),
    {"D19UKR", [](const UserCall& call) { DrawTrackFoulingMarks(call.Number(0, 3.5)); }},
    {"ROW", DrawDitch},
    {"SYMBOLENAZAL", DrawSymbolsOnLine, CompleteWithSymbols},
    {"SYMBOLENAZAL2", DrawSymbolsAtClicks, CompleteWithSymbols},
});

const Commands kSlopes(Menu::Drafting, 10,
                       {
                           SlopeItem("Skarpa", "Wypełnienie skarpy - rozstaw automatyczny", kSlopeStrokes),
                           SlopeItem("SkarpaNadkladowa", "Skarpa nadkładowa", kOverburdenStrokes),
                           SlopeItem("SkarpaZlozowa", "Skarpa złożowa", kDepositStrokes),
                           SlopeItem("SkarpaZwalowa", "Skarpa zwałowa", kDumpStrokes),
                       });

const Commands kFills(Menu::Drafting, 20,
                      {
                          {"ScianaOporowa", "Szrafura ściany oporowej", HatchPickedWall},
                          {"ScianaOporowaPojedynczo", "Szrafura ściany oporowej -pojedynczo",
                           [] { DrawRetainingWallHatchStrokes(false, WallSpacing()); }},
                          {"Schody", "Schody", [] { DrawStairs(StepSpacing()); }},
                          {"SrodekTrasy", "Środek trasy", DrawRouteCentre},
                      });

const Commands kSymbols(Menu::Drafting, 30,
                        {
                            {"Szpaler", "Szpaler", DrawSymbolRow},
                            {"WspolrzedneKrzyza", "Współrzędne punktu siatki krzyży", LabelGridCrossCoordinates},
                        });

const Commands kLeaders(
    Menu::Labels, 40,
    {
        {"Odnosnik", "Odnośnik", [] { DrawTextLeader(kLeaderNearerEdge, false); }},
        {"KreslOdnosnik", "Kreśl odnośnik", [] { DrawTextLeader(kLeaderNearerEdge, true); }},
        {"OdnosnikDolny", "Odnośnik od dolnej krawędzi", [] { DrawTextLeader(kLeaderLowerEdge, true); }},
        {"OdnosnikGorny", "Odnośnik od górnej krawędzi", [] { DrawTextLeader(kLeaderUpperEdge, true); }},
    });

const Commands kButtons(Menu::Toolbar, 40, {{"SBOdnosnik", "Kreśl odnosnik", DrawLeaders}});

}  // namespace
}  // namespace morvel
