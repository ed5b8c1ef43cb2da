#pragma once
#include <QStringList>

#include "COMMON/CAD/bridge/State.h"
#include "PLATFORM/system/Registry.h"

// The bridge's settings in the registry and on the command line.
namespace cad {

void CadUseResources(const TCadResources& resources);
// That host is connected to next, without a search.
void CadAssumePlatform(TCadPlatformCode type, int version = 0);

// Those of the chosen platform and the common ones; the user's override the machine's. No key name means "Tandem".
void CadLoadSettings(const QString& keyName = {});
void CadSaveSettings(const QString& keyName = {});

// What is saved there holds from the next start; the running program keeps its settings.
void ShowCadSettingsDialog(bool showOtherSheets);

// /cad:N with /cadddde, /cadnoprefervba and /cadnousevba; /tdsvr:N; /RecentTdApp. Without arguments: the program's.
void CadApplyCommandLine();
void CadApplyCommandLine(const QStringList& arguments);

int CadAttachMostRecentHost();
QString CadCommandLineOptions();  // that give another program the same host and channel

// Starts a program of the suite, by its path or its registered name, for the same host. False when it did not start.
bool CadStartProgramLinked(const QString& programPath, const QStringList& params = {});

QString ReadRegistryString(platform::Registry::Root root, const QString& key, const QString& value);
void WriteRegistryString(platform::Registry::Root root, const QString& key, const QString& value, const QString& text);
inline QString BoolToRegText(bool flag) { return flag ? "1" : "0"; }
inline bool RegTextToBool(const QString& text) { return text == u"1"; }

}  // namespace cad
