/*
 * Gives each test a fresh database in a temporary folder, with three empty tables made by a
 * script. Tests fill tables through the table helpers and read back the rows, either by a query or
 * by walking a table, as one string with spaces between the values, so that a single comparison
 * checks both content and order.
 */
#pragma once
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "PLATFORM/data/Query.h"
#include "PLATFORM/data/Script.h"
#include "PLATFORM/data/Table.h"

namespace platform {

// A file with points, tasks and their rows, small enough to read at a glance.
struct TestTables : testing::Test {
    // Built in this order and destroyed in reverse, so the database is gone before its folder is
    // removed.
    QTemporaryDir dir;
    QString file = dir.filePath("POINTS.DB");
    Database db{file};

    TestTables() {
        RunScript(db, R"(
create table POINTS (ID integer primary key autoincrement, NrNum int, Nr text(20), X real, H real, unique (NrNum, Nr))
;
create table MASTER (ID integer primary key autoincrement, Type text(3), N1 text(20), X1 real, F1 real, DATA date)
;
create table DETAIL (ID integer primary key autoincrement, Master int, Nr text(20), F1 real)
;
)");
    }

    // All values of the answer's column "v".
    static std::string Values(Database& from, const char* sql) {
        Query rows(from, sql);
        QStringList all;
        for (rows.Open(); !rows.Eof(); rows.Next()) all << rows.Text(u"v");
        return all.join(' ').toStdString();
    }
    std::string Values(const char* sql) { return Values(db, sql); }

    static void Add(Table& table, std::initializer_list<std::pair<const char*, Value>> values) {
        table.Append();
        for (auto& [name, value] : values) table[QString::fromUtf8(name)].Set(value);
        table.Post();
    }
    static void AddTasks(Table& master, std::initializer_list<const char*> types) {
        for (const char* type : types) Add(master, {{"Type", QString(type)}});
    }
    // Moves the table's own position and leaves it at the end.
    static std::string Walk(Table& table, QStringView field) {
        QStringList all;
        for (table.First(); !table.Eof(); table.Next()) all << table[field].Text();
        return all.join(' ').toStdString();
    }
};

}  // namespace platform
