#pragma once
#include <QString>
#include <QStringList>
#include <functional>

namespace platform {

// Each is true once the other program has started. Texts travel as arguments, never in a command line.
bool OpenFile(const QString& path);      // a file or a folder, by the program that the user has for it
bool ShowInFolder(const QString& file);  // its folder, with the file selected where the desktop can do that
bool OpenAddress(const QString& address);
bool StartProgram(const QString& absolutePath, const QStringList& arguments);  // no other kind of path is looked up

// What starts programs; tests put their own in. An empty one restores the real one.
using Launcher = std::function<bool(const QString& program, const QStringList& arguments)>;
void UseLauncher(Launcher launcher);

}  // namespace platform
