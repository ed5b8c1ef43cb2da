#include "APPS/Fieldor/network/adjustment/NetworkLoops.h"

#include "APPS/Fieldor/network/adjustment/tests/AdjustmentJob.h"

using namespace fieldor;

TEST_F(AdjustmentJob, LoopsAreClosedWithInnerOrOuterAngles) {
    session.Setup().DecimalSeparator = u'.';
    // A triangle; and a square that shares no point with it, whose angle at 4 nobody measured.
    AddTask("+KT", {"A C B F1=60", "B A C F1=70", "C B A F1=69.99", "1 4 2 F1=300", "2 1 3 F1=300"});
    AddTask("+KR", {"9 F1=10 Type=1", "2 F1=50 Type=1", "4 F1=350 Type=1"}, "3");
    CheckNetworkLoops(session);
    QStringList lines = session.Mesg().Lines;
    for (QString& line : lines)
        if (line.startsWith("Oczko: ")) line = "Oczko: " + QString::number(line.count(u',') + 1);
    EXPECT_EQ(lines.join(u'|').toStdString(),
              "Oczko: 4|Brak kąta: 4 3 1|Oczko: 3|Suma kątów: 1000.0100 Ilość kątów 3|Odchyłka domknięcia: -0.0100");
}

TEST_F(AdjustmentJob, AnOpenChainHasNoLoops) {
    AddTask("+KT", {"2 1 3 F1=200", "3 2 4 F1=200"});
    CheckNetworkLoops(session);
    EXPECT_TRUE(session.Mesg().Lines.isEmpty());
}
