#pragma once
#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

namespace morvel {

QString ShippedFolder();
QString ShippedConfiguration();
void UseShippedProjections(const QString& programFolder);  // an empty folder becomes the program's, and gets them

// Morvel without its window, with the configuration that we ship, beside a host with an empty drawing.
//
//     TestMorvel morvel(cad::standin::kAcad);
//     morvel.host.user = {Click(10, 20), kReset};
//     EXPECT_TRUE(morvel.Run("Schody"));
class TestMorvel {
public:
    explicit TestMorvel(const cad::standin::Road& road);

    bool Run(const QString& command);  // by its name in the table, in the guard: false when it was broken off or failed
    cad::TCadObjTemplate Template(const QString& description) const;  // the first; throws when there is none

    cad::standin::TestHost host;
    platform::ScriptedPrompts prompts;
    Workspace workspace;
};

}  // namespace morvel
