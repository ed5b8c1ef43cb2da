#pragma once
#include <QString>
#include <initializer_list>

namespace cad {

// The kinds of CAD program. The numbers stand in the registry and on command lines.
using TCadPlatformCode = int;
inline constexpr TCadPlatformCode kCadNone = 0, kCadUstn7 = 1, kCadUstn8 = 2, kCadAcadR14 = 11, kCadAcad = 12,
                                  kCadIcad = 21, kCadTcad = 31, kCadDcad = 41, kCadOwnEngine = 50, kCadCorel = 60;

enum class Family { Ustn, Acad, Tcad, Dcad, Corel, None };  // IntelliCAD belongs to AutoCAD's
Family FamilyOf(TCadPlatformCode code);

// Products and versions that need a treatment of their own: the values of TCadBridgeState::CadVersion.
enum ProductCode {
    kAcadLtHandedOver = 121,
    kAcadLt = 122,
    kBricscad17 = 126,
    kUstnXm = 201,
    kProgecad2010 = 210,
    kZwcad2007 = 212,
    kZwcad2008 = 213,
    kZwcad2009 = 214,
    kZwcad2010 = 215,  // to 2015
    kZwcad2017 = 216,
    kZwcad2019 = 217,
    kZwcad2022 = 218,
    kGstarcad2010 = 222,
    kGstarcad2012 = 223,
    kGstarcad2021 = 224,
    kGstarcad2023 = 225,
    kProgecad2013 = 233,
    kProgecad2017 = 237,
    kNanocad = 250,
    kIntersoft = 260,
    kCarlson2019 = 261,
    kCarlson2021 = 262,
    kDcadExpress = 411,
};

QString PlatformCodeToName(TCadPlatformCode code, int versionCode);  // of its registry key; empty for an unknown code
QString PlatformCodeToShortName(TCadPlatformCode code);              // in messages
QString PlatformCodeToLongName(TCadPlatformCode code);               // in lists
QString PlatformCodeToCatalogueName(TCadPlatformCode code);          // in the table of object definitions

// What the running program offers; at its start, all that the bridge can reach.
void SetSupportedPlatforms(std::initializer_list<TCadPlatformCode> codes);
bool IsPlatformSupported(TCadPlatformCode code);

}  // namespace cad
