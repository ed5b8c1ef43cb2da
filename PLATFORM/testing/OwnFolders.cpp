#include "PLATFORM/testing/OwnFolders.h"

#include <QDir>

namespace platform {

// The path is short, because the name of a local socket has room for a hundred letters only.
OwnFolders::OwnFolders() : fRoot(QDir::tempPath() + QStringLiteral("/tXXXXXX")) {
    if (!fRoot.isValid()) qFatal("No folder for the test: %s", qUtf8Printable(fRoot.errorString()));
    // Some tests go on as another user.
    QFile::setPermissions(fRoot.path(), QFile::permissions(fRoot.path()) | QFile::ExeGroup | QFile::ExeOther);
    // Without these, the user's data and settings stand below his home.
    for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"}) qunsetenv(variable);
    // Nor has his desktop a say in how large windows are.
    for (const char* variable : {"QT_QPA_PLATFORMTHEME", "QT_SCALE_FACTOR", "QT_SCREEN_SCALE_FACTORS", "QT_FONT_DPI"})
        qunsetenv(variable);
    const std::pair<const char*, const char*> folders[] = {{"TMPDIR", "tmp"}, {"HOME", "home"}, {"ProgramData", "all"}};
    for (const auto& [variable, name] : folders) {
        const QString path = fRoot.filePath(QLatin1String(name));
        QDir().mkpath(path);
        qputenv(variable, QFile::encodeName(path));
    }
}

}  // namespace platform
