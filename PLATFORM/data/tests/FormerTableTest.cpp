#include "PLATFORM/data/FormerTable.h"

#include <QFile>

#include "PLATFORM/data/testing/FormerTables.h"
#include "PLATFORM/data/tests/TestTables.h"
#include "PLATFORM/text/TextFile.h"

namespace platform {
namespace {

constexpr int kHeader = 0x800;

// Earlier versions of the engine kept less room for the table's name, and the first ones had no code page.
QByteArray OfVersion(QByteArray table, char version) {
    const int columns = 0x78, count = table[0x21], name = columns + 2 * count + 4 + 4 * count;
    table[0x39] = version;
    if (version < 12) table.insert(kHeader, QByteArray(261 - 79, 0)).remove(name + 79, 261 - 79);
    if (version < 5) table.insert(kHeader, QByteArray(0x20, 0)).remove(0x58, 0x20).replace(0x25, 4, QByteArray(4, 0));
    return table;
}

struct FormerTableTest : TestTables {
    const QString path = dir.filePath("Master.db");

    QByteArray Written(CodePage page = CodePage::Dos852) {
        WriteFormerTable(db, "MASTER", path, {}, page);
        QFile f(path);
        EXPECT_TRUE(f.open(QIODevice::ReadOnly));
        return f.readAll();
    }
    std::string Read(const QByteArray& bytes, const QStringList& columns) {
        EXPECT_TRUE(WriteFile(path, bytes));
        const auto table = FormerTable::Open(path, columns);
        if (!table) return table.error().toStdString();
        QStringList all;
        for (int row = 0; row < table->Count(); ++row)
            for (int column = 0; column < columns.size(); ++column)
                all << (IsNull(table->At(row, column)) ? "-" : ToText(table->At(row, column)));
        return all.join(' ').toStdString();
    }
};

TEST_F(FormerTableTest, ValuesAreWhatTheyWereAndEmptyOnesAreEmpty) {
    db.Execute(R"(insert into MASTER (ID, Type, N1, X1, F1, DATA) values (7, 'STN', 'Żółw1', 0, -12.5, '2024-02-29'),
                  (9, null, null, null, null, null), (12, 'X', 'ł', 1e20, 1, '0001-01-01'))");
    const QByteArray dos = Written(), windows = Written(CodePage::Windows1250);
    for (const QByteArray& bytes : {dos, windows, OfVersion(dos, 11), OfVersion(windows, 9), OfVersion(dos, 4)})
        EXPECT_EQ(Read(bytes, {"id", "TYPE", "N1", "X1", "F1", "DATA", "H2"}),
                  "7 STN Żółw1 0 -12.5 2024-02-29 - 9 - - - - - - 12 X ł 1e+20 1 0001-01-01 -");
}

TEST_F(FormerTableTest, BlocksFollowEachOtherByTheirNumbersAndDamagedOnesAreRefused) {
    Command many(db);
    for (int i = 0; i < 60; ++i) db.Execute("insert into MASTER (Type) values ('A')");
    many.Commit();
    const QByteArray whole = Written();
    const int first = kHeader, second = first + whole[5] * 1024;
    using Bytes = std::initializer_list<std::pair<int, char>>;
    const auto changed = [&](Bytes bytes) {
        QByteArray copy = whole;
        for (const auto& [at, value] : bytes) copy[at] = value;
        return copy;
    };
    EXPECT_TRUE(Read(whole, {"ID"}).starts_with("1 2 3 "));
    EXPECT_NE(Read(changed({{0x0E, 2}, {second, 1}, {first, 0}}), {"ID"}).find(" 59 60 1 2 "), std::string::npos);
    const struct {
        const char* name;
        QByteArray bytes;
        const char* says;
    } cases[] = {
        {"a password", changed({{0x5C, 1}}), "zabezpieczona hasłem"},
        {"cut off", whole.left(second + 50), "uszkodzona"},
        {"a row too few", changed({{0x06, 61}}), "uszkodzona"},
        {"rows where there are none", changed({{0x06, 0}}), "uszkodzona"},
        {"a ring of blocks", changed({{second, 1}}), "uszkodzona"},
        {"a block that isn't there", changed({{second, 9}}), "uszkodzona"},
        {"rows beyond their block", changed({{first + 5, 0x70}}), "uszkodzona"},
        {"columns longer than their row", changed({{0x7B, 5}}), "uszkodzona"},
        {"no date", changed({{first + 6 + 43, 0x7F}}), "uszkodzona"},
        {"some text", QByteArray(5000, 'x'), "uszkodzona"},
    };
    for (const auto& c : cases) {
        const std::string said = Read(c.bytes, {"ID", "DATA"});
        EXPECT_NE(said.find(c.says), std::string::npos) << c.name << ": " << said.substr(0, 100);
        EXPECT_NE(said.find("Master.db"), std::string::npos) << c.name;
    }
}

}  // namespace
}  // namespace platform
