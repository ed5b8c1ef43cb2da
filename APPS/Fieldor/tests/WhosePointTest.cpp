// The table of core/points/README.md: what becomes of a point when a row that gives it, too, is corrected.
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/taskmanager/TaskManagerWindow.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

// S lies 100 m north of the origin and 100 m high, and R north of S. So P lies at 100 and what was read, in X as in H.
struct WhosePoint : TaskFixture {
    const char* reading = nullptr;  // of the part that is looked at
    double Punkt::*value = nullptr;

    void Begin(size_t part) {
        reading = part == kPartXY ? "F2" : "F3";
        value = part == kPartXY ? &Punkt::X : &Punkt::H;
        for (const char* table : {"POINTS", "MASTER", "DETAIL"})
            session.Database().Execute(QByteArray("delete from ") + table);
        Use(kOverwrite);
        AddPoints({{"S", 100, 10, 100}, {"R", 900, 10}});
        Measure();
    }
    void Measure() {
        Open("TFTachim");
        driver.Choose("Typ1", "Przewyższenie + Odl. Poz.");
        FillHeader(driver, "N1=S F1=1.5 N2=R F2=0");
    }
    void Use(CollisionRule rule) { session.Setup().kolizja = rule; }
    void Read(const char* read) {
        platform::Driver::Cells row{{"Nr", "P"}, {"F1", "0"}, {"F2", "50"}, {"F3", "50"}, {"F4", "1.5"}};
        for (auto& [column, text] : row)
            if (column == reading) text = read;
        driver.FillRow("Grid", -1, row);
    }
    void CorrectLast(const char* read) {
        driver.FillRow("Grid", driver.Find<platform::Table>("Dt").Count() - 1, {{reading, read}});
    }
    void DeleteFirst() {
        driver.Find<platform::Table>("Dt").First();
        driver.Press("Kasujwiersz1");
    }
    void TypeInList(double typed) {
        Punkt point{"P"};
        point.*value = typed;
        AddPoints({point});
    }
    void Recalculate() {
        driver.Open(new TManagerZadan(session, &owner));
        driver.Press("SBCalc");
        driver.Close();
    }
    double Now() {
        Punkt point;
        return session.Points().FindPkt(u"P", point) ? point.*value : 0;
    }
    bool IsNamed() { return (driver.Told() + session.Mesg().Lines).join(u'|').contains("inne wartości: P"); }
};

// Its last row has read 50 and is corrected to 60.
const struct {
    const char* whose;
    void (*before)(WhosePoint& job);
    std::array<double, 5> computed;  // by "Oblicz" under each CollisionRule
    double recalculated;             // by "Przelicz", once S and R were moved by 10
    bool isForUser = false;          // with "Dialog" he is asked, and takes the result
    int points = 3;                  // that there are then with "Autonumer"
} kStored[] = {
    {"nobody's: it was deleted",
     [](WhosePoint& job) { job.Read("50"), job.session.Database().Execute("delete from POINTS where Nr = 'P'"); },
     {160, 160, 160, 160, 160},
     160},
    {"that of a deleted row",
     [](WhosePoint& job) { job.Read("40"), job.Use(kKeepOld), job.Read("50"), job.DeleteFirst(); },
     {160, 160, 160, 160, 160},
     160},
    {"the row's own", [](WhosePoint& job) { job.Read("50"); }, {160, 160, 160, 160, 160}, 160},
    {"a mean of two rows",
     [](WhosePoint& job) { job.Use(kAverage), job.Read("70"), job.Read("50"); },
     {165, 165, 165, 165, 165},
     170},
    {"somebody else's, and checked",
     [](WhosePoint& job) { job.TypeInList(140), job.Use(kKeepOld), job.Read("50"); },
     {160, 140, 150, 160, 140},
     140,
     true,
     4},
    {"changed since",
     [](WhosePoint& job) { job.Read("50"), job.TypeInList(140); },
     {140, 140, 140, 160, 140},
     140,
     true},
};

}  // namespace

TEST_F(WhosePoint, OnceARowIsCorrected) {
    for (const auto& stored : kStored)
        for (const size_t part : {kPartXY, kPartH})
            for (const CollisionRule rule : {kOverwrite, kKeepOld, kAverage, kAsk, kNumberAnew}) {
                SCOPED_TRACE(std::string(stored.whose) + (part == kPartH ? ", H, rule " : ", rule ") +
                             std::to_string(rule));
                Begin(part);
                stored.before(*this);
                driver.Told();
                Use(rule);
                if (rule == kAsk && stored.isForUser)
                    driver.OnDialog("TDlgKolizja", [](platform::Driver& d) { d.Press("Zapisz nowy"); });
                CorrectLast("60");
                EXPECT_EQ(Now(), stored.computed[rule]);
                const int points = Count("select count(*) from POINTS");
                EXPECT_EQ(points, rule == kNumberAnew ? stored.points : 3);
                EXPECT_EQ(IsNamed(), stored.computed[rule] == 140 && points == 3) << "it stays as it is";
                driver.Close();
            }
}

TEST_F(WhosePoint, OnceTasksAreRecalculated) {
    for (const auto& stored : kStored)
        for (const size_t part : {kPartXY, kPartH}) {
            SCOPED_TRACE(std::string(stored.whose) + (part == kPartH ? ", H" : ""));
            Begin(part);
            stored.before(*this);
            driver.Close();
            driver.Told();
            Use(kOverwrite);
            AddPoints({{"S", 110, 10, 110}, {"R", 910, 10}});
            const bool stays = stored.recalculated == 140;
            if (stays) driver.Reply("Zastąpić je wynikami zadań ?", Prompts::Answer::No);
            Recalculate();
            EXPECT_EQ(Now(), stored.recalculated);
            if (!stays) continue;
            driver.Reply("Zastąpić je wynikami zadań ?", Prompts::Answer::Yes);
            Recalculate();
            EXPECT_EQ(Now(), 160);
        }
}

// What another task gives is no change of the user's. Once he has typed the point anew, the last of both gives it.
TEST_F(WhosePoint, APointOfTwoTasksIsOnlyNamed) {
    for (const bool isTyped : {false, true}) {
        SCOPED_TRACE(isTyped);
        Begin(kPartXY);
        Read("50");
        driver.Close();
        Measure();
        Use(kKeepOld);
        Read("52");
        driver.Close();
        driver.Told();
        Use(kOverwrite);
        if (isTyped) TypeInList(140);
        if (isTyped) driver.Reply("Pozostały bez zmian: P (X, Y).", Prompts::Answer::Yes);
        driver.Open(new TManagerZadan(session, &owner));
        driver.Press("SBSelectAll");
        driver.Press("SBCalc");
        driver.Close();
        EXPECT_EQ(Now(), isTyped ? 152 : 150);
        EXPECT_EQ(driver.Told(),
                  QStringList("Zadanie nie zmieniło punktów, które mają w bazie inne wartości: P (X, Y)"));
    }
}

// It was levelled before the height of its target was typed.
TEST_F(WhosePoint, AnotherHeightMakesNoOtherPointOfTheRowsOwn) {
    Begin(kPartH);
    reading = "F4";
    Read("");
    AddPoints({{"P", 0, 0, 140}});
    Use(kNumberAnew);
    CorrectLast("1.5");
    EXPECT_EQ(Stored("P"), "150 10 140");
    EXPECT_EQ(Count("select count(*) from POINTS"), 3);
    EXPECT_TRUE(IsNamed());
}

// The height of the target was forgotten.
TEST_F(WhosePoint, AHeightThatItsRowGivesNoMoreGoes) {
    for (const CollisionRule rule : {kOverwrite, kKeepOld, kAverage, kAsk, kNumberAnew}) {
        SCOPED_TRACE(rule);
        Begin(kPartH);
        Read("50");
        Use(rule);
        driver.FillRow("Grid", 0, {{"F4", ""}});
        EXPECT_EQ(Stored("P"), "150 10 0");
        driver.Close();
    }
}

// A control shot to the backsight, which has no height yet.
TEST_F(WhosePoint, AKnownPointOfTheTaskOnlyGetsItsMissingHeight) {
    for (const CollisionRule rule : {kOverwrite, kKeepOld, kAverage, kAsk, kNumberAnew}) {
        SCOPED_TRACE(rule);
        Begin(kPartXY);
        Use(rule);
        driver.FillRow("Grid", -1, {{"Nr", "R"}, {"F1", "0"}, {"F2", "799.9"}, {"F3", "7"}, {"F4", "1.5"}});
        EXPECT_EQ(Stored("R"), "900 10 107");
        EXPECT_TRUE(session.Mesg().Lines.join(u'|').contains("odległe o 0.10 m"));
        driver.FillRow("Grid", 0, {{"F3", "8"}});
        EXPECT_EQ(Stored("R"), "900 10 108");
        driver.Close();
    }
}

TEST_F(WhosePoint, OnceItsRowGoes) {
    struct Left {
        const char* stored;
        bool isNamed;  // nobody gives it any more
    };
    const struct {
        const char* whose;
        void (*before)(WhosePoint& job);
        Left renumbered, deleted;
    } cases[] = {
        {"the row's alone", [](WhosePoint& job) { job.Read("50"); }, {"150 10 150", true}, {"150 10 150", true}},
        {"typed before, without a height",
         [](WhosePoint& job) {
             job.AddPoints({{"P", 140, 20}}), job.Read("50");
         },
         {"140 20 0", false},
         {"140 20 150", true}},
        {"a mean of two rows",
         [](WhosePoint& job) { job.Use(kAverage), job.Read("70"), job.Read("50"); },
         {"170 10 150", false},
         {"170 10 150", false}},
        {"levelled since",
         [](WhosePoint& job) {
             job.Read("50"), job.AddPoints({{"P", 0, 0, 140}});
         },
         {"150 10 140", true},
         {"150 10 140", true}},
        {"typed since",
         [](WhosePoint& job) {
             job.Read("50"), job.AddPoints({{"P", 140, 20, 140}});
         },
         {"140 20 140", false},
         {"140 20 140", false}},
    };
    for (const auto& c : cases)
        for (const bool isDeleted : {false, true}) {
            SCOPED_TRACE(c.whose + std::string(isDeleted ? ", deleted" : ", renumbered"));
            Begin(kPartXY);
            c.before(*this);
            driver.Told(), session.Mesg().Lines.clear();
            platform::Table& rows = driver.Find<platform::Table>("Dt");
            rows.Last();
            isDeleted ? driver.Press("Kasujwiersz1") : driver.FillRow("Grid", rows.Count() - 1, {{"Nr", "Q"}});
            const Left& left = isDeleted ? c.deleted : c.renumbered;
            EXPECT_EQ(Stored("P"), left.stored);
            const QString heard = (driver.Told() + session.Mesg().Lines).join(u'|');
            EXPECT_EQ(heard.contains("z usuniętych wierszy"), left.isNamed) << heard.toStdString();
            driver.Close();
        }
}
