#include "COMMON/CAD/bridge/Platforms.h"

#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/State.h"

namespace cad {
namespace {

struct PlatformRow {
    TCadPlatformCode code;
    Family family;
    const char *name, *shortName, *longName, *catalogueName;
};

constexpr PlatformRow kPlatforms[] = {
    {kCadNone, Family::None, "", "CAD", "CAD", "CAD"},
    {kCadUstn7, Family::Ustn, "USTN7", "MicroStation", "MicroStation 95/V7/SE/J", "Ustn7"},
    {kCadUstn8, Family::Ustn, "USTN", "MicroStation", "MicroStation V8/XM", "Ustn"},
    {kCadAcadR14, Family::Acad, "ACAD", "AutoCAD", "AutoCAD R14", "Acad"},
    {kCadAcad, Family::Acad, "ACAD", "AutoCAD", "AutoCAD/BricsCAD", "Acad"},
    {kCadIcad, Family::Acad, "ICAD", "IntelliCAD", "IntelliCAD (GstarCAD/ZWCAD/progeCAD...)", "Icad"},
    {kCadTcad, Family::Tcad, "TCAD", "TurboCAD", "TurboCAD", "Tcad"},
    {kCadDcad, Family::Dcad, "DCAD", "DesignCAD", "DesignCAD", "Dcad"},
    {kCadOwnEngine, Family::None, "NVCAD", "CAD", "CAD", "CAD"},
    {kCadCorel, Family::Corel, "CORD", "Corel DRAW", "Corel DRAW", "CorelD"},
};

const PlatformRow& RowOf(TCadPlatformCode code) {
    const auto row = std::ranges::find(kPlatforms, code, &PlatformRow::code);
    return row == std::end(kPlatforms) ? kPlatforms[0] : *row;
}

}  // namespace

Family FamilyOf(TCadPlatformCode code) { return RowOf(code).family; }

QString PlatformCodeToName(TCadPlatformCode code, int versionCode) {
    return code == kCadUstn8 && versionCode == kUstnXm ? "USTNXM" : RowOf(code).name;
}

QString PlatformCodeToShortName(TCadPlatformCode code) { return RowOf(code).shortName; }
QString PlatformCodeToLongName(TCadPlatformCode code) { return RowOf(code).longName; }
QString PlatformCodeToCatalogueName(TCadPlatformCode code) { return RowOf(code).catalogueName; }

void SetSupportedPlatforms(std::initializer_list<TCadPlatformCode> codes) {
    QString& supported = ChangeBridge().Settings.SupportedPlatforms = "\r";
    for (const TCadPlatformCode code : codes) supported += QString::number(code) + u'\r';
}

bool IsPlatformSupported(TCadPlatformCode code) {
    return Bridge().Settings.SupportedPlatforms.contains(u'\r' + QString::number(code) + u'\r');
}

}  // namespace cad
