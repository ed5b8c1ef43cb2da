#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/pointlist/FieldCondition.h"
#include "APPS/Fieldor/core/pointlist/Screening.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/services/Setup.h"
#include "PLATFORM/testing/Print.h"

using namespace fieldor;

TEST(FieldCondition, FindsTheRecordsThatItDescribes) {
    QTemporaryDir dir;
    CreateJobTables(dir.path());
    platform::Database db(JobFile(dir.path()));
    const struct {
        const char *nr, *code, *date;
        std::optional<double> h;
    } points[] = {{"9", "BUD", "2024-05-01", 9.5}, {"10a", "bud1", "2024-06-01", 100}, {"12", nullptr, nullptr, {}}};
    platform::Table table(db, "POINTS");
    table.Open();
    for (const auto& p : points) {
        table.Append();
        table[u"NrNum"].Set(platform::Value(PktNrNum(QString(p.nr))));
        table[u"Nr"].Set(QString(p.nr));
        table[u"Code"].Set(QString(p.code));
        table[u"DATA"].Set(QDate::fromString(p.date, Qt::ISODate));
        table[u"H"].Set(p.h);
        table.Post();
    }
    using C = FieldOperator;
    const struct {
        FieldCondition condition;
        QString found;
    } cases[] = {
        {{"Code", C::Equal, "bud"}, "9"},
        {{"Code", C::Equal, "bud", {}, true}, ""},
        {{"Code", C::Equal, ""}, "12"},
        {{"Code", C::Contains, "UD"}, "9 10a"},
        {{"Code", C::Pattern, "b*1"}, "10a"},
        {{"Code", C::Differs, "BUD"}, "10a 12"},
        {{"Nr", C::AtMost, "10a"}, "9 10a"},
        {{"Nr", C::Between, "12", "10"}, "10a 12"},
        {{"H", C::Equal, "9,50"}, "9"},
        {{"H", C::AtMost, "9.5"}, "9 12"},
        {{"H", C::AtLeast, "9.5"}, "9 10a"},
        {{"H", C::Between, "100", "50"}, "10a"},
        {{"DATA", C::AtLeast, "15.5.2024"}, "10a"},
        {{"DATA", C::Equal, ""}, "12"},
    };
    for (const auto& c : cases) {
        const auto matches = c.condition.FieldMatch(table);
        QStringList found;
        for (table.First(); !table.Eof(); table.Next())
            if (matches()) found << table[u"Nr"].Text();
        EXPECT_EQ(found.join(u' '), c.found) << c.condition.field.toStdString() << int(c.condition.how);
    }
    for (const FieldCondition& wrong :
         {FieldCondition{"H", C::AtMost, "wysoko"}, FieldCondition{"DATA", C::Equal, "maj"}})
        EXPECT_THROW(wrong.FieldMatch(table), platform::DataError);
}

TEST(Screening, EveryConditionMustHold) {
    using S = Screening;
    const struct {
        const char* name;
        Screening screening;
        bool passes;
    } cases[] = {
        {"everywhere", {}, true},
        {"no rectangle given", {S::Rectangle}, true},
        {"on its edge", {S::Rectangle, 100, 150, 300, 250}, true},
        {"corners the wrong way round", {S::Rectangle, 300, 250, 50, 150}, false},
        {"beside it", {S::Rectangle, 101, 150, 300, 250}, false},
        {"no radius", {S::Circle, 0, 0}, true},
        {"on the circle", {S::Circle, 70, 160, 0, 0, 50}, true},
        {"outside", {S::Circle, 70, 160, 0, 0, 49.9}, false},
        {"a letter in the number", {.digitsOnly = true}, false},
        {"another code", {.code = "KT*"}, false},
        {"its code", {S::Circle, 70, 160, 0, 0, 50, false, "BU?"}, true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.screening.przesiane(TSetup(), {"12a", 100, 200, 0, "BUD"}), c.passes) << c.name;
}
