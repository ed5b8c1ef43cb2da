#include "APPS/Fieldor/core/session/Session.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/data/Query.h"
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

TEST_F(SessionTest, ObservationsChangeWithTheStoredAngleUnitAndOnce) {
    const struct {
        const QTemporaryDir& full;  // no options can be written there
        int unit;
        double angle;
    } cases[] = {{jobA, 1, 100}, {program, 2, 90}};
    for (const auto& c : cases) {
        Session session;
        session.OpenJob(jobA.path());
        platform::Database& job = session.Database();
        for (const char* sql : {"delete from DETAIL", "insert or replace into MASTER (ID, Type) values (1, '+KT')",
                                "insert into DETAIL (Master, F1) values (1, 100)"})
            platform::Query(job, sql).Execute();
        ASSERT_EQ(session.Setup().jk, 1);
        QDir inItsPlace(c.full.filePath(kOptionsFile));
        QFile::remove(inItsPlace.path());
        ASSERT_TRUE(inItsPlace.mkpath("a folder"));
        for (int i = 0; i < 2; ++i) {
            session.Setup().jk = 2;
            EXPECT_FALSE(session.SaveOptions());
            EXPECT_EQ(session.Setup().jk, c.unit);
            platform::Query angle(job, "select F1 from DETAIL");
            angle.Open();
            EXPECT_NEAR(angle.Number(u"F1").value_or(0), c.angle, 1e-9);
        }
        inItsPlace.removeRecursively();
    }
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
