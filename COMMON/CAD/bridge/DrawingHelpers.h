#pragma once
#include <functional>
#include <numbers>

#include "COMMON/CAD/bridge/ElementHelpers.h"

// What the operations that draw, or prepare for drawing, have in common.
namespace cad::drawing {

// An operation as each family of hosts does it.
struct Roads {
    std::function<int()> ustn, acad, tcad, dcad, corel;
};
// Takes the connected host's road within a connection. A host that has none is not even connected to; one that can't be
// reached gives 0.
int Take(const Roads& roads);

// What is no number must not reach a drawing: it spoils its extent for good.
bool AreFinite(Vertices points, std::initializer_list<double> numbers = {});

constexpr double Radians(double degrees) { return degrees * std::numbers::pi / 180; }
constexpr double Degrees(double radians) { return radians * 180 / std::numbers::pi; }
inline double ActiveRotation() { return Radians(360 - Bridge().Pen.ActiveAngle); }  // counter-clockwise

inline bool IsOldAcad() { return Bridge().CadType == kCadAcadR14; }

// Whether the host has an object model and took all the steps.
bool ByObjects(const std::invocable auto& steps) { return Bridge().HasObjects() && Try(steps); }

QStringList TextLines(QString text);  // parted by CR, LF or both

// Corners of chords that stray from the curve by a millimetre at most. Angles as for CadPlaceEllipse().
inline constexpr double kChordDeviation = 0.001;
struct EllipticArc {
    TCadPoint3D center;
    double primaryRadius = 0, secondaryRadius = 0, rotation = 0, start = 0, sweep = 0;

    bool IsWhole() const { return std::fmod(sweep, 360) == 0; }
    TCadPoint3D At(double degrees) const;
    TCadPoint3DArray Chords() const;
};
// The operations of Placing.h for points of the host.
int PlacePolyline(Vertices vertices);
int PlaceEllipse(const EllipticArc& arc);

// Passes on the result of a placement; outside a batch a successful one sets LastElementHandle.
int NotingLastElement(const std::function<int()>& place);

// MicroStation.
inline HostValue UstnSettings() { return Bridge().CadApplication["ActiveSettings"]; }
inline HostValue UstnFile() { return Bridge().CadApplication["ActiveDesignFile"]; }
HostValue UstnRotation(double radians);
QString UstnLevelName(const QString& name);
QString UstnLineStyleName(const QString& style);
// Elements that are in no model yet.
HostValue UstnNewLineString(Vertices vertices);
HostValue UstnNewText(const QString& text, const TCadPoint3D& at, double rotation);
HostValue UstnNewCell(const QString& name, const TCadPoint3D& at, double scale, double rotation);
void UstnAddAndRedraw(const HostValue& element);
// Statements of a macro that start the text tool. Unlike a key-in they carry a semicolon.
Basic UstnTextInEditor(const QString& text);

// Gives the active text style a background while it lives, or a switch for one.
class UstnTextBackground {
public:
    explicit UstnTextBackground(bool on);
    ~UstnTextBackground();
    Q_DISABLE_COPY_MOVE(UstnTextBackground)
    void Keep() { fBefore.clear(); }  // beyond its life

private:
    void Change(const char* property, const HostValue& value);
    HostValue fStyle;
    std::vector<std::pair<const char*, HostValue>> fBefore;
};
inline HostValue UstnTextMargins(double margin) { return HostArray{margin, margin}; }
inline constexpr double kMarginPerTextHeight = 0.2;

// An open collection gets the new element. MicroStation's go there instead of into the model.
void UstnAddOrCollect(const HostValue& element, const std::function<TCadRect3D()>& box);
void AcadCollect(const HostValue& object, const std::function<TCadRect3D()>& box);

// The AutoCAD family.
inline const HostValue& AcadSpace() { return Bridge().CadModelSpace; }
HostValue AcadEntry(const char* table, const QString& name);  // empty when the drawing has none of that name
std::optional<int> AcadObjectCount();

// Made before a command that may draw nothing. Unless it did, the last object is the user's, and must not be deleted,
// exploded or wrapped in its place. Works without an object model too.
class AcadGrowth {
public:
    AcadGrowth();
    bool HasNewObject() const;
    Lisp NewObject() const;  // once that was true: by then the user may have drawn another one

private:
    std::optional<int> fCountBefore;
};

// The file `start` + `name` in any letter case; empty when there is none, or the name leads out of the folder.
QString FindSymbolFile(const QString& start, const QString& name);
// False for what the insertion command would take for an order to redefine or explode, or to open a list or a window.
bool IsPlainBlockName(const QString& name);
int AcadInsertByCommand(const QString& nameOrFile, const TCadPoint3D& at, double scale, double angle);  // degrees
QString WithUnderline(const QString& text);        // if the state asks for it
QString AcadParagraphs(const QStringList& lines);  // the contents of a multi-line text
void AcadMask(const HostValue& paragraph);         // gives a multi-line text a background
void LearnTextStyleHeight();
int AcadStyleWithoutHeight(const QString& name);  // makes it the active text style; empty: the one that is
CommandLine AcadMultilineCommand(int justification, const QString& style, double scale);  // but for its last Enter
CommandLine AcadLayerCommand();
QString AcadLayerName(const QString& name);
QString AcadLinetypeName(const QString& style);
struct Linetype {
    HostValue entry;
    int result;  // 1, or 2 for "CONTINUOUS" in place of the one asked for
};
Linetype AcadFindLinetype(const QString& name);  // loads it if need be; throws when the table doesn't answer

// TurboCAD, DesignCAD and CorelDRAW. The first two throw what the host refuses.
int TcadAdd(const char* method, const auto&... arguments) {
    Bridge().CadDocument["Graphics"](method, arguments...);
    return 1;
}
int DcadDraw(const char* tool, const TCadPoint3DArray& points, const QString& text = {});
int CorelCreate(const char* method, const auto&... arguments) {
    if (!Try([&] { Bridge().CadDocument["ActiveLayer"](method, arguments...); })) return 0;
    Try([] { Bridge().CadDocument["ActiveShape"].Put("Selected", false); });
    return 1;
}

}  // namespace cad::drawing
