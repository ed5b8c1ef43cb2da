#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/Guard.h"

using namespace fieldor;
using platform::Driver;

struct KryteriaNaw : TaskFixture {
    void Run(const QByteArray& sql) { session.Database().Execute(sql); }
    std::string Marked() {
        Run("update DETAIL set H = (select count(*) from DETAIL d where d.ID <= DETAIL.ID)");
        QString marks;
        for (int row = 1; row <= 7; ++row)
            marks += QString::number(Count("select Type from DETAIL where H = " + QByteArray::number(row)));
        return marks.toStdString();
    }
};

TEST_F(KryteriaNaw, OneRuleIsEnough) {
    const struct {
        const char* rule;
        std::vector<std::pair<const char*, const char*>> texts;
        const char*
            marked;  // the first row names no target, the last one is that of another station, which isn't chosen
    } cases[] = {
        {"", {}, "0000020"},
        {"Pom1", {}, "0100020"},
        {"Pom2", {}, "0010020"},
        {"PomOst", {}, "0000010"},
        {"PomBezOdl", {}, "0010020"},
        {"PomKod", {}, "0011020"},
        {"PomNr", {{"Poczatek", "9"}, {"Koniec", "10"}}, "0100120"},
        {"PomWzorzec", {}, "0111110"},
        {"PomWzorzec", {{"Wzorzec", "1?"}}, "0110120"},
        {"PomWzorzec", {{"Wzorzec", ""}}, "0000020"},
        {"PomStan", {}, "0001020"},
    };
    // As many stations as nobody lists by hand before the one that counts.
    Run("insert into MASTER (ID, Type, N1) with recursive n(i) as (select 200 union all select i + 1 from n where i < "
        "320) select i, 'STN', i from n");
    Run("insert into MASTER (ID, Type, N1) values (1, 'STN', 'S'), (400, 'STN', '77')");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.rule);
        Run("delete from DETAIL");
        Run("insert into DETAIL (Master, Nr, Nr1, F1, F2, Type) values (1, '', '', 0, null, null), (1, '10', '', 0, 5, "
            "null), (1, '11,OSJ', '', 0, null, null), (1, '77', 'OSJ', 0, 5, null), (1, '10', 'OSJA', 0, 5, null), (1, "
            "'x', '', 0, 5, 2), (400, '10', 'OSJ', 0, 0, null)");
        driver.OnDialog("TDlgKryteriaNaw", [&](Driver& d) {
            for (const char* rule : {"Pom1", "Pom2", "PomOst", "PomBezOdl", "PomKod", "PomNr", "PomWzorzec", "PomStan"})
                d.Check(rule, qstrcmp(rule, c.rule) == 0);
            for (const auto& [edit, text] : c.texts) d.Fill(edit, text);
            if (qEnvironmentVariableIsSet("PICTURES"))
                d.Picture(qEnvironmentVariable("PICTURES") + "/DlgKryteriaNaw.png");
            d.Press("OK");
        });
        driver.OnDialog("TDlgWyborSt", [](Driver& d) {
            if (!d.Find("ExcludeBtn").isEnabled()) {
                auto& stations = d.Find<QAbstractItemView>("SrcList");
                stations.setCurrentIndex(stations.model()->index(0, 0));
                d.Press("IncludeBtn");
            }
            d.Press("OK");
        });
        platform::Guard([&] { KnownRoutine::Find("TDlgKryteriaNaw")({session, &owner, {}}); });
        EXPECT_EQ(Marked(), c.marked);
        EXPECT_EQ(driver.Told().isEmpty(), qstrcmp(c.marked, "0000020") != 0);
    }
}
