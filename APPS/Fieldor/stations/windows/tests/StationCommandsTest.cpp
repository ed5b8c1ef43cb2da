#include "APPS/Fieldor/core/tasks/testing/KnownTerrain.h"

using namespace fieldor;

namespace {

struct KnownStations : KnownTerrain {
    void MarkAsReference(int row) {
        auto& grid = driver.Find<platform::DataGrid>("Grid");
        driver.Enter("Grid");
        grid.GoToCell(row, grid.IndexOf(u"Type"));
        QKeyEvent x(QEvent::KeyPress, Qt::Key_X, {}, "x");
        QApplication::sendEvent(&grid, &x);
    }
};

constexpr double kZero = 0.7;  // azimuth of the circle's zero
constexpr double kHi = 1.52, kHt = 1.8;

}  // namespace

TEST_F(KnownStations, TachimetryFindsThePoints) {
    for (const Conditions& c : kAllConditions) {
        SCOPED_TRACE(c.name);
        Use(c);
        for (const char* nr : {"1", "2", "3"}) Know(nr);
        for (const auto& [kind, name] : kAllMeasured) {
            SCOPED_TRACE(name);
            TaskWindow& window = Open("TFTachim");
            driver.Choose("Typ1", name);
            driver.Fill("N1", "1");
            driver.Fill("F1", Number(kHi));
            driver.Fill("N2", "2");
            driver.Fill("F2", Azimuth("1", "2", kZero));
            driver.Fill("N3", "3");
            driver.Fill("F3", Azimuth("1", "3", kZero));
            driver.Enter("Grid");
            for (const char* nr : {"5", "8"})
                driver.FillRow("Grid", -1,
                               {{"Nr", nr},
                                {"F1", Azimuth("1", nr, kZero)},
                                {"F2", kind == Measured::Slope ? Slope("1", nr, kHi, kHt) : Level("1", nr)},
                                {"F3", kind == Measured::Difference ? Number(At(nr).H + kHt - At("1").H - kHi)
                                                                    : Vertical("1", nr, kHi, kHt)},
                                {"F4", Number(kHt)}});
            EXPECT_EQ(driver.Told(), QStringList());
            const std::int64_t id = window.Ms.Id();
            for (const char* nr : {"5", "8"}) ExpectFound(nr);
            driver.Close();
            EXPECT_TRUE(RunInBatch("TAH", id, "SBCalc"));
            for (const char* nr : {"5", "8"}) ExpectFound(nr);
        }
    }
}

TEST_F(KnownStations, FreeStationsFindTheirPlace) {
    for (const Conditions& c : kAllConditions)
        for (const char* kind : {"TFFreest", "TFFreest3d"}) {
            SCOPED_TRACE(testing::Message() << c.name << ' ' << kind);
            const bool heights = QByteArray(kind).endsWith("3d");
            Use(c);
            for (const char* nr : {"1", "2", "3", "4"}) Know(nr);
            Open(kind);
            driver.Fill("N1", "5");
            if (heights) driver.Fill("F3", Number(1.6));
            for (const char* nr : {"1", "2", "3", "4"}) {
                platform::Driver::Cells cells{{"Nr", nr}, {"F1", Azimuth("5", nr, kZero)}, {"F2", Level("5", nr)}};
                if (heights) cells.insert(cells.end(), {{"F5", Vertical("5", nr, 1.6, 1.3)}, {"F6", Number(1.3)}});
                driver.FillRow("Grid", -1, cells);
            }
            driver.Press("SBCalc");
            EXPECT_EQ(driver.Told(), QStringList());
            ExpectFound("5", heights);
            driver.Close();
        }
}

TEST_F(KnownStations, RecordedStationsGiveTheirPoints) {
    for (const Conditions& c : kAllConditions) {
        SCOPED_TRACE(c.name);
        Use(c);
        for (const char* nr : {"1", "2", "3"}) Know(nr);
        Open("TFPomiary");
        driver.Press("SBNowy");
        driver.Fill("N1", "1");
        driver.Fill("F1", Number(kHi));
        int row = 0;
        for (const char* nr : {"2", "3", "5", "8"}) {
            driver.FillRow("Grid", -1,
                           {{"Nr", nr},
                            {"F1", Azimuth("1", nr, kZero)},
                            {"F2", Slope("1", nr, kHi, kHt)},
                            {"F3", Vertical("1", nr, kHi, kHt)},
                            {"F4", Number(kHt)}});
            if (row < 2) MarkAsReference(row);
            ++row;
        }
        driver.Reply("Czy odchyłki są w porządku? Liczyć pikiety?", platform::Prompts::Answer::Yes);
        driver.Press("SBCalc");
        EXPECT_EQ(driver.Told(), QStringList());
        for (const char* nr : {"5", "8"}) ExpectFound(nr);
        driver.Close();
    }
}
