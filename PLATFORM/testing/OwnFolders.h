#pragma once
#include <QTemporaryDir>

namespace platform {

// Gives this process, and those that it starts, a fresh temporary folder, home, data folder and registry. Test programs
// run side by side, and some files have fixed names.
class OwnFolders {
public:
    OwnFolders();

private:
    QTemporaryDir fRoot;
};

}  // namespace platform
