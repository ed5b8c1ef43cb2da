#include "APPS/Fieldor/core/session/Session.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "PLATFORM/system/Folders.h"

using namespace fieldor;

namespace {

struct SessionTest : testing::Test {
    QTemporaryDir program, jobA, jobB;
    SessionTest() {
        platform::SetProgramFolder(program.path());
        CreateJobTables(jobA.path());
        CreateJobTables(jobB.path());
    }
    ~SessionTest() override { platform::SetProgramFolder({}); }
};

TEST_F(SessionTest, EveryJobHasItsOwnOptionsAndSharesThoseOfTheMachine) {
    Session session;
    session.OpenJob(jobA.path());
    session.Setup().ndig = 4;
    session.Setup().comPort = 9;
    ASSERT_TRUE(session.SaveOptions());
    session.OpenJob(jobB.path());
    EXPECT_EQ(session.Setup().ndig, 2);
    EXPECT_EQ(session.Setup().comPort, 9);
    session.OpenJob(jobA.path());
    EXPECT_EQ(session.Setup().ndig, 4);
    EXPECT_EQ(Session().Setup().ndig, 2);
    EXPECT_EQ(Session().Setup().comPort, 9);
}

TEST_F(SessionTest, AJobThatCantBeOpenedLeavesTheOpenOneAlone) {
    Session session;
    session.OpenJob(jobA.path());
    session.Setup().ndig = 5;
    EXPECT_THROW(session.OpenJob(jobA.filePath("none")), std::exception);
    EXPECT_EQ(session.Job().Folder(), jobA.path());
    EXPECT_EQ(session.Setup().ndig, 5);
}

}  // namespace
