/*
 * Checks the file that collects reports: its bytes, what becomes of older reports when a new run
 * begins to file, batches, rearranging, and the refusal of a damaged file. The tests go through a
 * real file in a temporary folder, and most of them read it back as a string of entry names.
 * ForgetRun lets one buffer object play several runs of the program.
 */
#include "APPS/Fieldor/core/reports/ReportBuffer.h"

#include <gmock/gmock.h>

#include <QFile>
#include <QTemporaryDir>
#include <functional>

namespace fieldor {
namespace {

struct BufferTest : testing::Test {
    QTemporaryDir dir;
    QString path = dir.filePath(QStringLiteral("bufor.rap"));
    ReportBuffer buffer{[this] { return path; }};

    QByteArray Bytes(const QString& file) {
        QFile f(file);
        return f.open(QIODevice::ReadOnly) ? f.readAll() : QByteArray("none");
    }
    void Put(const QByteArray& bytes) {
        QFile f(path);
        ASSERT_TRUE(f.open(QIODevice::WriteOnly));
        f.write(bytes);
    }
    // The answer of discard decides about reports left from an earlier run; by default they stay.
    ReportBuffer::Result<void> File(
        const char* name, std::function<bool()> discard = [] { return false; }) {
        return buffer.File({QString::fromLatin1(name), QByteArray("report ") + name}, discard);
    }
    // Checks on the way that each report still belongs to its name, which a wrong order alone
    // would not show. A failed read gives the error text instead, so it can be matched like names.
    std::string Names() const {
        std::string names;
        const auto entries = buffer.Read();
        if (!entries) return entries.error().toStdString();
        for (const auto& entry : *entries) {
            EXPECT_EQ(entry.report, "report " + entry.name.toLatin1());
            names += entry.name.toStdString() + " ";
        }
        return names;
    }
};

TEST_F(BufferTest, HoldsItsFormat) {
    ASSERT_TRUE(File("ab"));
    // Lengths are four bytes, lowest first: 2 for the name ab, 9 for its report.
    EXPECT_EQ(Bytes(path).toHex(), QByteArray("e1e2e3e4"
                                              "02000000"
                                              "6162"
                                              "09000000") +
                                       QByteArray("report ab").toHex());
    // The other accepted mark goes with a zero byte after the name, which the length of 1 does not
    // count.
    Put(QByteArray::fromHex("e2e2e3e4"
                            "01000000"
                            "6100"
                            "08000000") +
        "report a");
    EXPECT_EQ(Names(), "a ");
}

TEST_F(BufferTest, OldReportsStayOrBecomeABackup) {
    ASSERT_TRUE(File("a"));
    ASSERT_TRUE(File("b", [] {
        ADD_FAILURE() << "asked twice in a run";
        return true;
    }));
    buffer.ForgetRun();
    ASSERT_TRUE(File("c"));
    EXPECT_EQ(Names(), "a b c ");
    const QByteArray before = Bytes(path);
    buffer.ForgetRun();
    ASSERT_TRUE(File("d", [] { return true; }));
    EXPECT_EQ(Names(), "d ");
    EXPECT_EQ(Bytes(dir.filePath(QStringLiteral("bufor.BAK"))), before);
}

TEST_F(BufferTest, ABatchIsFiledWholeOrNotAtAll) {
    ASSERT_TRUE(File("a"));
    buffer.ForgetRun();
    // The batch takes no buffer as argument and still holds back what is filed while it lives, so
    // Names shows only the old report. The first round lets it end without File, which drops b and
    // c; the second files them in place of a.
    for (const bool whole : {false, true}) {
        ReportBuffer::Batch batch;
        ASSERT_TRUE(File("b", [] { return true; }));
        ASSERT_TRUE(File("c"));
        EXPECT_EQ(Names(), "a ");
        ASSERT_TRUE(!whole || batch.File());
    }
    EXPECT_EQ(Names(), "b c ");
}

// Equal names happen when a batch files several reports within a second.
TEST_F(BufferTest, ArrangesByPlaceNotByName) {
    for (const char* name : {"a", "b", "b", "c"}) ASSERT_TRUE(File(name));
    ASSERT_TRUE(buffer.Arrange({3, 2, 1, 0}, 4));
    EXPECT_EQ(Names(), "c b b a ");
    ASSERT_TRUE(File("late"));
    // The second number tells how many entries the caller knew. Position 4 came later and is kept
    // at the end; 1 and 3 of c b b a late leave b and a. Knowing 9 of 3 entries is an error that
    // changes nothing.
    ASSERT_TRUE(buffer.Arrange({1, 3}, 4));
    EXPECT_EQ(Names(), "b a late ");
    EXPECT_FALSE(buffer.Arrange({0}, 9));
    EXPECT_EQ(Names(), "b a late ");
    ASSERT_TRUE(buffer.Arrange({}, 3));
    EXPECT_FALSE(buffer.Exists()) << "there is nothing to ask about";
}

TEST_F(BufferTest, DamagedFileIsToldAndKept) {
    ASSERT_TRUE(File("a"));
    ASSERT_TRUE(File("b"));
    const QByteArray whole = Bytes(path);
    QByteArray mark = whole, name = whole, data = whole;
    // The first entry takes 4 + 4 + 1 + 4 + 8 = 21 bytes. So 24 is the last byte of the second
    // mark, and 28 and 33 are the highest bytes of its two lengths, which then reach far beyond
    // the end of the file.
    mark[24] = 'x';
    name[28] = 101;
    data[33] = '\xff';
    for (const QByteArray& damaged : {whole.chopped(1), whole + "x", mark, name, data}) {
        Put(damaged);
        EXPECT_THAT(Names(), testing::HasSubstr("Zły format pliku"));
        EXPECT_FALSE(File("c"));
        EXPECT_FALSE(buffer.Arrange({0}, 1));
        EXPECT_EQ(Bytes(path), damaged);
    }
}

TEST(BufferNames, AreShortAndPlain) {
    const QDateTime filed(QDate(2024, 5, 6), QTime(7, 8, 9));
    // Polish letters lose their accents, the comma and the quotes become underscores, and the
    // colon, ½ and é become spaces. The last two and the space before the bracket make three.
    const QString name = BufferEntryName(QStringLiteral("Żółć: pkt 12a, 'ą' $_-½é"), filed);
    EXPECT_TRUE(name.startsWith(QStringLiteral("Zolc  pkt 12a_ _a_ $_-   ["))) << name.toStdString();
    EXPECT_TRUE(name.endsWith(QStringLiteral("07:08:09]")));
    const QString cut = BufferEntryName(QString(200, u'x'), filed);
    EXPECT_EQ(cut.size(), 100);
    EXPECT_TRUE(cut.endsWith(QStringLiteral("07:08:09]")));
}

}  // namespace
}  // namespace fieldor
