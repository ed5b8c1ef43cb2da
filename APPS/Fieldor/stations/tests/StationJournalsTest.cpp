#include "APPS/Fieldor/stations/StationJournals.h"

#include "APPS/Fieldor/stations/tests/StationJob.h"

using namespace fieldor;

namespace {

struct Journals : StationJob {
    struct Seen {
        const char* target;
        double hz;  // 200 gon more in face two
        bool faceTwo = false;
        double d = 0, rise = 0;
        StationTask::RowType type = StationTask::kReference;
    };
    static RecordedStation Station(const char* nr, const std::vector<Seen>& seen) {
        RecordedStation station{nr, 1.5, {}};
        for (const Seen& s : seen) {
            RecordedSight& sight =
                station.sights.emplace_back(RecordedSight{s.target,
                                                          s.type,
                                                          s.faceTwo,
                                                          Angle::FromGon(s.hz),
                                                          {},
                                                          FullCircle(Angle::FromGon(s.hz - (s.faceTwo ? 200 : 0)))});
            if (s.d > 0) sight.measured = sight.distance = s.d;
            if (s.rise != 0) sight.rise = s.rise;
        }
        KeepCircleStill(station.sights);
        return station;
    }
    std::string Report() { return (u'\n' + ReportLines(session.Report()).join(u'\n').trimmed() + u'\n').toStdString(); }
    const QStringList& Told() { return session.Mesg().Lines; }
};

}  // namespace

TEST_F(Journals, ATraverseInTwoFacesAndInOne) {
    const std::vector<RecordedStation> run{Station("1", {{"B", 399.999, false, 80},
                                                         {"2", 100.002, false, 100.02},
                                                         {"p", 50, false, 10},
                                                         {"2", 300.004, true, 100.04},
                                                         {"B", 200.001, true, 80.02}}),
                                           Station("2", {{"3", 10, false, 50}, {"1", 110, false, 100}}),
                                           Station("3", {{"2", 0, false, 50}})};
    PrintTraverseAngleJournal(session, run, "B");
    EXPECT_EQ(Report(), R"(
Dziennik pomiaru kątów poligonu
|Nr Stanow.|Nr Punktu|Koło I|Koło II|Kąt|
|1|B|399.9990|||
||2|100.0020|||
||2||300.0040||
||B||200.0010|100.0030|
|2|3|10.0000|||
||1|110.0000||300.0000|
|3|2|0.0000|||

Dziennik pomiaru boków poligonu
|Nr Stanow.|Nr Punktu|D pom.|D zred.|D średnie|
|1|B|80.00|80.00||
||2|100.02|100.02||
||2|100.04|100.04|100.03|
||B|80.02|80.02|80.01|
|2|3|50.00|50.00||
||1|100.00|100.00||
|3|2|50.00|50.00||
)");
}

TEST_F(Journals, StationsByThemselves) {
    PrintAngleSideJournal(
        session,
        {Station(
             "1",
             {{"A", 0, false, 10}, {"B", 50}, {"C", 100}, {"C", 300.002, true}, {"B", 250, true}, {"A", 200, true}}),
         Station("2", {{"A", 399.999, false, 10},
                       {"B", 20, false, 20},
                       {"A", 200.001, true, 10.02},
                       {"B", 220.004, true, 20.01}}),
         Station("3", {{"A", 100}, {"x", 5, false, 5, 0, StationTask::kPicket}, {"B", 50}}), Station("4", {{"A", 7}})});
    EXPECT_EQ(Report(), R"(
Dziennik pomiaru kątów
|Nr Stanow.|Nr Punktu|Koło I|Koło II|Kąt|fk|
|1|A|0.0000||||
||B|50.0000||||
||C|100.0000||||
||C||300.0020|100.0010|-0.0020|
||B||250.0000|50.0000|0.0000|
||A||200.0000|||
|2|A|399.9990||||
||B|20.0000||||
||A||200.0010|||
||B||220.0040|20.0020|-0.0020|
|3|A|100.0000||||
||B|50.0000||350.0000||
|4|A|7.0000||||

Dziennik pomiaru boków
|Nr Stanow.|Nr Punktu|D pom.|D zred.|D średnie|fd|
|1|A|10.00|10.00|||
|2|A|10.00|10.00|||
||B|20.00|20.00|||
||A|10.02|10.02|10.01|-0.02|
||B|20.01|20.01|20.00|-0.01|
)");
}

TEST_F(Journals, TheCircleIsMovedBetweenSeries) {
    const RecordedStation station = Station("1", {{"A", 0},
                                                  {"B", 100},
                                                  {"B", 300, true},
                                                  {"A", 200, true},
                                                  {"A", 200.001},
                                                  {"B", 299.999},
                                                  {"B", 99.999, true},
                                                  {"A", 0.001, true}});
    PrintTraverseAngleJournal(session, {station}, "A");
    const std::string traverse = Report();
    EXPECT_NE(traverse.find(R"(
||A||200.0000|100.0000|
||A|200.0010||99.9997|
||B|299.9990||99.9993|
||B||99.9990|99.9992|
||A||0.0010|99.9990|
)"),
              std::string::npos)
        << traverse;
    PrintAngleSideJournal(session, {station});
    EXPECT_NE(Report().find("||A||0.0010|99.9990|0.0013|"), std::string::npos) << Report();

    const RecordedStation closed =
        Station("1", {{"A", 0}, {"B", 100}, {"A", 0.002}, {"A", 50}, {"B", 150}, {"A", 50.002}});
    PrintTraverseAngleJournal(session, {closed}, "A");
    EXPECT_NE(Report().find("||B|150.0000||99.9993|\n||A|50.0020||99.9990|"), std::string::npos) << Report();
    PrintAngleSideJournal(session, {closed});
    EXPECT_NE(Report().find("||A|50.0020||99.9990|0.0013|"), std::string::npos) << Report();

    // Knocked somewhere between the pickets.
    const RecordedStation knocked =
        Station("1", {{"A", 0}, {"B", 100}, {"A", 0}, {"B", 100}, {"p", 7}, {"A", 3}, {"B", 103}});
    PrintTraverseAngleJournal(session, {knocked}, "A");
    EXPECT_NE(Report().find("||A|3.0000||100.0000|\n||B|103.0000||100.0000|"), std::string::npos) << Report();
}

// From A to B it is 100 gon.
TEST_F(Journals, AnglesOfSeveralSeries) {
    std::vector<Seen> threeClosed, fiveClosed;  // more than nine sights to A
    for (const double turn : {0, 66, 133})
        for (const bool faceTwo : {false, true})
            for (const char* target : {"A", "B", "A"})
                threeClosed.push_back({target, turn + (*target == 'B' ? 100 : 0) + (faceTwo ? 200 : 0), faceTwo});
    for (const double turn : {0, 40, 80, 120, 160})
        for (const char* target : {"A", "B", "A"}) fiveClosed.push_back({target, turn + (*target == 'B' ? 100 : 0)});
    const struct {
        const char* name;
        std::vector<Seen> seen;
        double angle = 100;
    } cases[] = {
        {"closed, in two faces", threeClosed},
        {"closed, in one face", fiveClosed},
        {"not closed", {{"A", 0}, {"B", 100}, {"A", 200}, {"B", 300}}},
        {"there and back", {{"A", 0}, {"B", 100}, {"B", 150}, {"A", 50}}},
        {"sighted twice in a row", {{"A", 0}, {"B", 100}, {"B", 100}, {"A", 0}, {"A", 50}, {"A", 50}, {"B", 150}}},
        {"each face from its own zero", {{"A", 0}, {"A", 0, true}, {"B", 100}, {"B", 100, true}}},
        {"face two without V", {{"A", 0}, {"A", 200}, {"B", 100}, {"B", 300}}},
        {"knocked somewhere among pickets", {{"A", 0}, {"B", 100}, {"p", 7}, {"A", 3}, {"B", 103}, {"B", 103}}},
        {"in one of two", {{"A", 0}, {"B", 100}, {"C", 200}, {"a", 50}, {"c", 250}}},
        {"A is missing", {{"C", 300}, {"A", 0}, {"B", 100}, {"C", 350}, {"B", 150}, {"C", 0}, {"A", 100}, {"B", 200}}},
        {"a misread one, read anew", {{"A", 0}, {"B", 100}, {"A", 50}, {"A", 100}, {"B", 200}}},
        {"what follows a misread one is turned with it", {{"A", 0}, {"A", 9}, {"B", 100}, {"B", 100}, {"A", 0}}, 91},
        {"another line of pickets with the same numbers",
         {{"A", 0},
          {"p", 5, false, 100, 0, StationTask::kPicket},
          {"q", 6, false, 110, 0, StationTask::kPicket},
          {"p", 15, false, 103, 0, StationTask::kPicket},
          {"q", 16, false, 114, 0, StationTask::kPicket},
          {"B", 100}}},
    };
    for (const auto& c : cases) {
        const RecordedStation station = Station("1", c.seen);
        const auto a = MeanObservation(station, "A"), b = MeanObservation(station, "B");
        EXPECT_NEAR(FullCircle(b->direction - a->direction).Gon(), c.angle, 1e-9) << c.name;
        EXPECT_NEAR(std::max(a->turned, b->turned).Gon(), 0, 1e-9) << c.name;
    }
}

TEST_F(Journals, ReadingsStandInTheUnitOfTheirAngles) {
    session.Setup().jk = int(AngleUnit::Degrees);
    PrintAngleSideJournal(session, {Station("1", {{"A", 0}, {"B", 100}})});
    EXPECT_NE(Report().find("||B|90.0000||90.0000||"), std::string::npos) << Report();
}

TEST_F(Journals, HeightsBothWays) {
    const std::vector<RecordedStation> run{Station("1", {{"2", 0, false, 250, 1.5}}),
                                           Station("2", {{"1", 0, false, 250, -1.49}, {"3", 0, false, 100, 2}}),
                                           Station("3", {{"4", 0, false, 100}}), Station("4", {})};
    PrintReferenceHeightJournal(session, {run.begin(), run.begin() + 3});
    const char* lines = R"(
Przewyższenia punktów nawiązania pomiaru tachimetrycznego
|Stanowisko|Cel|dH1|dH2|Róznica dH|Średnia dH|L(m)|fdH(m)|
|1|2|1.500|1.490|0.010|1.495|250.00|0.075|
|2|3|2.000|||2.000|100.00|0.047|
)";
    EXPECT_EQ(Report(), lines);
    // A sight without a height is none; the report ends before it.
    PrintReferenceHeightJournal(session, run);
    EXPECT_EQ(Report(), lines);
    PrintReferenceHeightJournal(session, {run.front()});
    PrintTraverseAngleJournal(session, {run[0], Station("", {})}, "B");
    EXPECT_EQ(Told(), QStringList({"Pomiar z punktu 3 na 4 nie ma odległości, kąta V lub wysokości celu",
                                   "Za mało stanowisk", "Pusty numer stanowiska"}));
}

TEST_F(Journals, MeansOfRepeatedSights) {
    using T = StationTask;
    const RecordedStation station = Station("1", {{"a", 399.99, false, 10, 1},
                                                  {"A", 0.01},
                                                  {"a", 50, false, 99, 9, T::kPicket},
                                                  {"p", 5, false, 20, 3, T::kPicket},
                                                  {"k", 5, false, 20, 3, T::kCheckPoint}});
    const auto a = MeanObservation(station, "A");
    EXPECT_NEAR(std::remainder(a->direction.Gon(), 400), 0, 1e-9);
    EXPECT_EQ(a->distance, 10);
    EXPECT_EQ(a->rise, 1);
    EXPECT_EQ(MeanObservation(station, "p")->rise, 3);
    EXPECT_FALSE(MeanObservation(station, "k"));
    EXPECT_EQ(FindOtherReference(station, "a"), "");
    EXPECT_EQ(FindCommonTarget(station, Station("2", {{"P", 0}, {"x", 0}})), "P");
}
