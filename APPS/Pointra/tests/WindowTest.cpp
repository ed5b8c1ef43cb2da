#include "APPS/Pointra/testing/Viewer.h"

using namespace pointra;

TEST_F(Viewer, OpensItsArgument) {
    Restart({Write("a.txt", "1 10 20 30 K\n")});
    EXPECT_EQ(Rows(), QStringList("1;10.00;20.00;30.000;K"));
}
