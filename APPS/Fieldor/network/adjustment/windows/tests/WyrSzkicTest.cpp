#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/Database.h"

using namespace fieldor;

namespace {

struct WyrSzkic : TaskFixture {
    void Run(const QByteArray& statements) {
        for (const QByteArray& sql : statements.split(';')) session.Database().Execute(sql);
    }
    std::string Drawn(const char* call) {
        sketch.Calls.clear();
        KnownRoutine::Find("WyrSzkic")({session, &owner, {}});
        return sketch.Calls.filter(call).join(u'|').toStdString();
    }
};

}  // namespace

TEST_F(WyrSzkic, DrawsWhatHasItsPointsAndTheEllipsesOfAdjustedOnes) {
    AddPoints({{"1", 100, 100, 0, "", 1}, {"2", 100, 150, 0, "", -1}, {"3", 150, 100, 0, "", 1}, {"R", 0, 0, 50}});
    Run("insert into MASTER (ID, Type, N1) values (1, '+KR', '1'), (2, '+BK', null), (3, '+PT', null), (4, '+AZ', "
        "null),"
        "  (5, '+KT', null);"
        "insert into DETAIL (Master, Type, Nr, F1, F2) values (1, 1, '2', 50, null), (1, 1, '3', null, 50.01);"
        "insert into DETAIL (Master, Nr, Nr1, F2) values (2, '2', '3', 70.7), (2, '2', '9', 5), (2, '2', 'R', 5);"
        "insert into DETAIL (Master, Nr, Nr1, Nr2, F1) values (4, '1', '2', null, 100), (5, '1', '3', '2', 100);"
        "insert into DETAIL (Master, Type, Nr, F5, F6, H) values (3, 1, '2', 0.05, 0.02, 30), (3, -1, '1', 1, 1, 1)");
    EXPECT_EQ(Drawn("Luk"),
              "Luk 100 100 150 100 100 150 100.0000|Luk 100 100 200 100 100 150 100.0000|"
              "Luk 100 100 170.711 170.711 100 150 50.0000");
    EXPECT_TRUE(Drawn("Line").ends_with("Line 100 100 150 100 50.01|Line 100 150 150 100 70.70"));
    EXPECT_TRUE(Drawn("Pkt").ends_with("Pkt 100 150 0 0 2|Pkt 150 100 0 1 3"));
    EXPECT_EQ(Drawn("elipsa"), "");
    session.Setup().rysujElipsy = true;
    EXPECT_EQ(Drawn("elipsa"), "elipsa 100 150 0.005 0.002 30");
    session.Setup().skalaElips = 0;
    EXPECT_EQ(Drawn("elipsa"), "");
}
