#pragma once
#include <QString>

namespace misc {

// The program that runs; settings, log and data are named after it. A library keeps those of the program that loaded
// it.
QString ExecutablePath();
void SetExecutablePath(const QString& path);

QString GetProgramDataFolder();  // of all users; need not exist

// The settings file: beside the program when there is one that can be written, else in the user's data. There it starts
// as a copy of the one that an earlier version left. Throws std::runtime_error if that copy can't be made, since the
// user's settings would be lost.
QString GetAppIniFileName();

// Single values of the settings file. An empty section means "Other". Each call reads or writes the file at once;
// between OpenAppIni and CloseAppIni they share one reading, and one writing at the end. What can't be written is a
// std::runtime_error.
QString AppIniReadString(const QString& section, const QString& key, const QString& ifMissing = {});
bool AppIniReadBool(const QString& section, const QString& key, bool ifMissing = false);
int AppIniReadInteger(const QString& section, const QString& key, int ifMissing = 0);
double AppIniReadFloat(const QString& section, const QString& key, double ifMissing = 0);
void AppIniWriteString(const QString& section, const QString& key, const QString& value);
void AppIniWriteBool(const QString& section, const QString& key, bool value);
void AppIniWriteInteger(const QString& section, const QString& key, int value);
void AppIniWriteFloat(const QString& section, const QString& key, double value);

bool OpenAppIni();  // true: this call opened it, so that the caller closes it
void CloseAppIni();

}  // namespace misc
