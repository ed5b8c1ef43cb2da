#include "COMMON/CAD/bridge/Settings.h"

#include <QCoreApplication>
#include <QFileInfo>

#include "COMMON/CAD/bridge/BridgeWindows.h"
#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/Server.h"
#include "COMMON/Misc/settings/InstalledPrograms.h"
#include "PLATFORM/system/Shell.h"

namespace cad {
namespace {

using platform::Registry;
using Settings = TCadSettings;

constexpr Registry::Root kRoots[] = {Registry::Root::LocalMachine, Registry::Root::CurrentUser};
constexpr std::array<TCadPlatformCode, 8> kDefaultOrder{2, 1, 21, 12, 11, 41, 31, 60};

struct Setting {
    const char* name;
    std::variant<bool Settings::*, int Settings::*, QString Settings::*> field;
    const char* savedFor = nullptr;  // text codes of platforms; none: all
};

constexpr Setting kHostSettings[] = {
    {"useaxauto", &Settings::UseOleAutomation, "USTN USTN7 ACAD"},
    {"tdGetComObjMode", &Settings::GetComObjMode, "USTN USTN7 USTNXM"},
    {"tdUseVbaMacro", &Settings::UseVbaMacro, "USTN ACAD USTNXM"},
    {"tdPreferVbaMacro", &Settings::PreferVbaMacro, "USTN ACAD USTNXM"},
    {"tdlock", &Settings::KeepConnection},
    {"icadUseDXF", &Settings::IcadUseDXF, "ICAD"},
    {"icadTestRasterObjBug", &Settings::IcadTestRasterObjBug, "ICAD"},
    {"icadOnlyTFW", &Settings::IcadOnlyTFW, "ICAD"},
    {"tdIcadClassString", &Settings::IcadClassString, "ICAD"},
    {"tdDcadEx17DisableMacros", &Settings::DcadEx17DisableMacros, "DCAD"},
};
constexpr Setting kCommonSettings[] = {
    {"tdUseAutoSettings", &Settings::UseAutoSettings},
    {"tdAutoDetectPlatform", &Settings::AutoDetectPlatform},
};

QString CommonKey(const QString& keyName) { return "SOFTWARE\\Norvik\\" + (keyName.isEmpty() ? "Tandem" : keyName); }
QString HostName() { return PlatformCodeToName(Bridge().CadType, Bridge().CadVersion); }
QString HostKey(const QString& keyName) { return CommonKey(keyName) + u'\\' + HostName(); }
QString OrderValue(size_t index) { return "tdPlatform" + QString::number(index + 1); }

// False for a number that is none.
bool Take(const QString& text, bool& field) { return field = RegTextToBool(text), true; }
bool Take(const QString& text, QString& field) { return field = text, true; }
bool Take(const QString& text, int& field) {
    bool ok = false;
    if (const int number = text.toInt(&ok); ok) field = number;
    return ok;
}

QString TextOf(bool field) { return BoolToRegText(field); }
QString TextOf(int field) { return QString::number(field); }
QString TextOf(const QString& field) { return field; }

bool Load(Registry::Root root, const QString& key, std::span<const Setting> settings) {
    return std::ranges::all_of(settings, [&](const Setting& setting) {
        const QString text = ReadRegistryString(root, key, setting.name);
        return text.isEmpty() ||
               std::visit([&](auto field) { return Take(text, ChangeBridge().Settings.*field); }, setting.field);
    });
}

bool LoadOrder(Registry::Root root, const QString& key) {
    for (size_t i = 0; i < kDefaultOrder.size(); ++i) {
        const QString text = ReadRegistryString(root, key, OrderValue(i));
        if (!Take(text.isEmpty() ? TextOf(kDefaultOrder[i]) : text, ChangeBridge().Settings.PreferredPlatforms[i]))
            return false;
    }
    return true;
}

void Save(Registry::Root root, const QString& key, std::span<const Setting> settings) {
    for (const Setting& setting : settings)
        if (!setting.savedFor || QString(setting.savedFor).split(u' ').contains(HostName()))
            WriteRegistryString(root, key, setting.name,
                                std::visit([](auto field) { return TextOf(Bridge().Settings.*field); }, setting.field));
}

void SetDefaults(TCadBridgeState& bridge) {
    bridge.Settings.UseOleAutomation = bridge.CadType != kCadUstn7;
    bridge.Settings.GetComObjMode = 1;
    bridge.Settings.UseVbaMacro = bridge.Settings.PreferVbaMacro = bridge.Settings.IcadUseDXF =
        bridge.Settings.UseAutoSettings = true;
    bridge.Settings.KeepConnection = bridge.Settings.IcadTestRasterObjBug = bridge.Settings.IcadOnlyTFW = false;
    bridge.Settings.IcadClassString = "ICAD.Application";
    bridge.Settings.PreferredPlatforms = kDefaultOrder;
}

constexpr std::pair<const char*, bool Settings::*> kSwitchesOff[] = {{"/cadddde", &Settings::UseOleAutomation},
                                                                     {"/cadnoprefervba", &Settings::PreferVbaMacro},
                                                                     {"/cadnousevba", &Settings::UseVbaMacro}};

// What follows the prefix; nothing for another argument.
std::optional<QString> ValueOf(const QString& argument, QStringView prefix) {
    if (argument.size() < 6 || !argument.startsWith(prefix, Qt::CaseInsensitive)) return std::nullopt;
    return argument.mid(prefix.size());
}

void UsePlatform(TCadPlatformCode code, const QStringList& arguments) {
    TCadBridgeState& bridge = ChangeBridge();
    bridge.CadType = std::max(code, kCadNone);
    if (bridge.CadType == kCadNone) return;
    CadInitialize();
    if (bridge.ConnectionOpen) CadDisconnect();
    for (const auto& [option, field] : kSwitchesOff)
        if (arguments.contains(QString(option), Qt::CaseInsensitive)) bridge.Settings.SwitchedOff.push_back(field);
    for (const auto field : bridge.Settings.SwitchedOff) bridge.Settings.*field = false;
}

QStringList OptionsForSibling() {
    if (Bridge().CadType == kCadNone) return {};
    if (const auto entry = RegisterHostWithServer()) return {"/tdsvr:" + QString::number(*entry)};
    return CadCommandLineOptions().split(u' ');
}

}  // namespace

QString ReadRegistryString(Registry::Root root, const QString& key, const QString& value) {
    return Registry::Read(root, key, value).value_or(QString());
}

void WriteRegistryString(Registry::Root root, const QString& key, const QString& value, const QString& text) {
    Registry::Write(root, key, value, text);
}

void CadUseResources(const TCadResources& resources) { ChangeBridge().Resources = resources; }

void CadAssumePlatform(TCadPlatformCode type, int version) {
    ChangeBridge().CadType = type;
    ChangeBridge().CadVersion = version;
}

void CadLoadSettings(const QString& keyName) {
    TCadBridgeState& bridge = ChangeBridge();
    SetDefaults(bridge);
    for (const Registry::Root root : kRoots)
        if (!Load(root, HostKey(keyName), kHostSettings)) break;
    for (const Registry::Root root : kRoots)
        if (!Load(root, CommonKey(keyName), kCommonSettings) || !LoadOrder(root, CommonKey(keyName))) break;
    if (bridge.CadType == kCadUstn8 && bridge.CadVersion == kUstnXm) bridge.Settings.UseOleAutomation = true;
    for (const auto field : bridge.Settings.SwitchedOff) bridge.Settings.*field = false;
}

void CadSaveSettings(const QString& keyName) {
    for (const Registry::Root root : kRoots) {
        if (!HostName().isEmpty()) Save(root, HostKey(keyName), kHostSettings);
        Save(root, CommonKey(keyName), kCommonSettings);
        for (size_t i = 0; i < kDefaultOrder.size(); ++i)
            WriteRegistryString(root, CommonKey(keyName), OrderValue(i),
                                TextOf(Bridge().Settings.PreferredPlatforms[i]));
    }
}

void ShowCadSettingsDialog(bool showOtherSheets) {
    // The dialog loads and saves through the state. The running settings wait in memory, since the registry has no
    // place for what the initialisation found out about this host.
    const TCadBridgeState running = Bridge();
    const bool saved = BridgeWindows::The().ShowSettings(showOtherSheets);
    ChangeBridge() = running;
    if (saved) BridgeWindows::The().TellRestartNeeded();
}

void CadApplyCommandLine() { CadApplyCommandLine(QCoreApplication::arguments().mid(1)); }

void CadApplyCommandLine(const QStringList& arguments) {
    for (const QString& argument : arguments) {
        if (argument == u"/RecentTdApp") CadAttachMostRecentHost();
        if (const auto code = ValueOf(argument, u"/cad:")) return UsePlatform(code->toInt(), arguments);
        if (const auto entry = ValueOf(argument, u"/tdsvr:")) {
            if (int index = -1; Take(*entry, index) && index >= 0 && AttachServerApp(index + 1)) CadDisconnect();
            return;
        }
    }
}

int CadAttachMostRecentHost() {
    if (!AttachServerApp(TandemServerAppCount())) return 0;
    CadDisconnect();
    return Bridge().LinkOk;
}

QString CadCommandLineOptions() {
    QString options = "/cad:" + QString::number(Bridge().CadType);
    for (const auto& [option, field] : kSwitchesOff)
        if (!(Bridge().Settings.*field)) options += u' ' + QString(option);
    return options;
}

bool CadStartProgramLinked(const QString& programPath, const QStringList& params) {
    CadEnsureInitializedEx(true);
    const QFileInfo program(QFileInfo(programPath).isFile() ? programPath
                                                            : misc::FindRegisteredCadAppPath(programPath));
    return program.isFile() && platform::StartProgram(program.absoluteFilePath(), params + OptionsForSibling());
}

}  // namespace cad
