#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QDir>
#include <QTemporaryDir>
#include <random>

#include "COMMON/CAD/store/Sidecar.h"

namespace cad {
namespace {

class Store : public testing::Test {
protected:
    QByteArray Bytes(const QString& name = u"a.nvb"_qs) const {
        QFile file(fFolder.filePath(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "?";
    }
    void Write(const QByteArray& bytes) const {
        QFile file(fPath);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
    }
    std::unique_ptr<RecordStore> Open() const { return std::move(RecordStore::Open(fPath).value()); }
    std::unique_ptr<KeyedRecordStore> OpenKeyed() const { return std::move(KeyedRecordStore::Open(fPath).value()); }

    const QTemporaryDir fFolder;
    const QString fPath = fFolder.filePath(u"a.nvb"_qs);
};

using IDs = std::vector<int>;
using enum RecordStore::Order;

// Written out by hand from the layout of the file.
TEST_F(Store, KeepsItsFileFormat) {
    OpenAttributeSidecarStore(fPath).value();
    const QByteArray sidecar = QByteArray::fromHex(
        "31"      // the record "1"
        "010000"  // one record, none deleted or updated
        "0101"
        "01000000"
        "01"  // the keys' IDs: 1
        "0109"
        "09000000"
        "5f56455253494f4e5f"  // the keys: _VERSION_
        "01"                  // the last ID
        "0103"
        "04000000"
        "01000000"  // the records' IDs: 1
        "000000"    // deleted, updated, their newest
        "00"
        "010401"  // offsets of 32 bits: 1
        "33000000"
        "0700abab");
    EXPECT_EQ(Bytes().toHex().toStdString(), sidecar.toHex().toStdString());

    Write({});
    auto store = Open();
    for (int i = 0; i < 300; ++i) store->Add("ab");
    store->Delete(2);
    ASSERT_TRUE(store->UpdateToFile());
    const QByteArray trailer = QByteArray::fromHex(
        "ab020000"  // 299 records
        "ac02"      // 300
        "ab0203"
        "08000000"
        "01000000"
        "02"
        "fe2901"  // 1, then 2 more, then 297 in a row
        "000000"
        "00"
        "ab02040202"  // 2, 4, 6 ...
        "26000000"
        "0600abab");
    EXPECT_EQ(Bytes().mid(598).toHex().toStdString(), trailer.toHex().toStdString());
    store->Delete(1);
    ASSERT_TRUE(store->UpdateToFile());

    Write({});
    store = Open();
    store->Delete(store->Add("x"));
    ASSERT_TRUE(store->UpdateToFile());
    EXPECT_EQ(Bytes().size(), 18);
    store.reset();
    EXPECT_EQ(Open()->Add("y"), 1);
}

TEST_F(Store, FollowsUpdatesAndDeletions) {
    auto store = Open();
    EXPECT_EQ(Bytes(), "");
    for (const auto data : {"a", "b", "c"}) store->Add(data);
    EXPECT_TRUE(store->Update(3, "cc"));
    ASSERT_TRUE(store->UpdateToFile());
    EXPECT_EQ(store->GetAllIDs(Physical), (IDs{1, 2, 3}));

    for (const auto data : {"aa", "aaa", ""}) {
        EXPECT_TRUE(store->Update(1, data));
        ASSERT_TRUE(store->UpdateToFile());
        store = Open();
        EXPECT_EQ(store->Get(1), data);
        EXPECT_EQ(store->Get(3), "cc");
        EXPECT_EQ(store->Count(), 3);
        EXPECT_EQ(store->GetAllIDs(Physical), (IDs{2, 3, 1}));
        EXPECT_EQ(store->GetAllIDs(ID), (IDs{1, 2, 3}));
    }
    for (const int id : {0, -1, 99}) EXPECT_EQ(store->Get(id), std::nullopt);
    EXPECT_FALSE(store->Delete(6));  // the newest data of 1
    EXPECT_TRUE(store->Delete(1));
    EXPECT_FALSE(store->Delete(1));
    EXPECT_FALSE(store->Update(1, "x"));
    EXPECT_EQ(store->Count(), 2);

    ASSERT_TRUE(store->Pack());
    EXPECT_TRUE(Bytes().startsWith(QByteArray("bcc\x02", 4) + '\0'));
    EXPECT_EQ(Open()->GetAllIDs(Physical), (IDs{2, 3}));
}

TEST_F(Store, FindsRecordsByKey) {
    auto store = OpenKeyed();
    for (const auto key : {"2", "_VERSION_", "-1", "10", "1"}) EXPECT_GT(store->Add(key, key), 0);
    EXPECT_EQ(store->Add("x", "2"), 0);
    EXPECT_EQ(store->Add("x", ""), 0);
    EXPECT_TRUE(store->Update("new", "10"));
    EXPECT_FALSE(store->Update("new", "11"));
    EXPECT_TRUE(store->Delete("1"));
    store.reset();
    EXPECT_TRUE(
        Bytes().contains("\x02-1\x02"
                         "10\x01"
                         "2\x09_VERSION_"));  // ordered by their bytes
    store = OpenKeyed();
    EXPECT_EQ(store->Count(), 4);
    EXPECT_EQ(store->Get("2"), "2");
    EXPECT_EQ(store->Get("10"), "new");
    EXPECT_EQ(store->Get("1"), std::nullopt);
    EXPECT_EQ(store->IDToString(store->StringToID("-1")), "-1");
}

// Whatever is done, in memory and through the file: the store answers as a plain map does.
TEST_F(Store, AgreesWithAMap) {
    std::mt19937 random(6);
    std::map<int, QByteArray> expected;
    auto store = Open();
    for (int step = 0; step < 4000; ++step) {
        const int id = int(random() % 300) + 1;
        const QByteArray data(random() % 5, char('a' + random() % 20));
        switch (random() % 5) {
            case 0:
            case 1:
                expected[store->Add(data)] = data;
                break;
            case 2:
                EXPECT_EQ(store->Update(id, data), expected.contains(id));
                if (expected.contains(id)) expected[id] = data;
                break;
            case 3:
                EXPECT_EQ(store->Delete(id), expected.erase(id) > 0);
                break;
            default:
                if (random() % 20 > 0) break;
                ASSERT_TRUE(random() % 4 ? store->UpdateToFile() : store->Pack());
                store = Open();
        }
    }
    IDs ids;
    for (const auto& [id, data] : expected) {
        ids.push_back(id);
        EXPECT_EQ(store->Get(id), data);
    }
    EXPECT_EQ(store->GetAllIDs(ID), ids);
}

TEST_F(Store, WritesIDsThatLieFarApart) {
    StoreIndex index;
    index.currentID = 500000;
    index.ids = {1, 2, 300, 70000, 500000};
    index.ends = {5, 5, 9, 1LL << 31, 1LL << 33};
    const QByteArray trailer = WriteStoreTrailer(index, StoreLayout::Numbered);
    const auto read = ReadStoreTrailer(trailer, StoreLayout::Numbered, 1LL << 33);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->ids, index.ids);
    EXPECT_EQ(read->ends, index.ends);
}

// The system kills the process at the given byte of the new file.
void WriteAndDie(const QString& path, rlim_t byte) {
    const rlimit limit{byte, byte};
    auto store = OpenAttributeSidecarStore(path).value();
    store->Update("new", "7");
    store->Add("more", "8");
    signal(SIGXFSZ, SIG_DFL);
    setrlimit(RLIMIT_FSIZE, &limit);
    _exit(store->UpdateToFile() ? 0 : 1);
}

TEST_F(Store, KeepsTheOldOrTheNewWhenItIsKilled) {
    {
        auto store = OpenAttributeSidecarStore(fPath).value();
        store->Add("old", "7");
    }
    const QByteArray old = Bytes();
    int killed = 0;
    for (rlim_t byte = 0;; ++byte) {
        const pid_t child = fork();
        if (child == 0) WriteAndDie(fPath, byte);
        int status = 0;
        waitpid(child, &status, 0);
        if (WIFEXITED(status) && WEXITSTATUS(status) == 0) break;
        killed += WIFSIGNALED(status);
        ASSERT_EQ(Bytes(), old) << byte;
    }
    EXPECT_GT(killed, old.size());
    const auto store = OpenAttributeSidecarStore(fPath).value();
    EXPECT_EQ(store->Get("7"), "new");
    EXPECT_EQ(store->Get("8"), "more");
}

TEST_F(Store, SetsDamagedFilesAside) {
    {
        auto store = OpenAttributeSidecarStore(fPath).value();
        store->Add("text", "7");
        ASSERT_TRUE(store->UpdateToFile());
        store->Update("longer text", "7");
    }
    const QByteArray whole = Bytes();
    for (qsizetype size = 1; size < whole.size(); ++size) {
        Write(whole.first(size));
        const auto store = OpenAttributeSidecarStore(fPath);
        ASSERT_FALSE(store) << size;
        EXPECT_TRUE(store.error().startsWith(u"Uszkodzony plik z danymi dodatkowymi: "_qs + fPath));
        EXPECT_FALSE(QFile::exists(fPath));
        const QString name = u"a.nvb.uszkodzony"_qs + (size > 1 ? QString::number(size) : QString());
        EXPECT_EQ(Bytes(name), whole.first(size));
    }
    EXPECT_EQ(OpenAttributeSidecarStore(fPath).value()->Count(), 1);
}

TEST_F(Store, SurvivesWrongBytes) {
    auto store = OpenKeyed();
    for (int i = 0; i < 40; ++i) store->Add(QByteArray(i % 7, 'x'), QByteArray::number(i * i));
    ASSERT_TRUE(store->UpdateToFile());
    for (int i = 0; i < 10; ++i) store->Update("new", QByteArray::number(i * i));
    store.reset();
    const QByteArray whole = Bytes();
    std::mt19937 random(8);
    for (int round = 0; round < 1000; ++round) {
        QByteArray bytes = whole;
        for (int n = 1 + random() % 3; n > 0; --n) bytes[qsizetype(random() % bytes.size())] = char(random());
        Write(bytes);
        const auto damaged = KeyedRecordStore::Open(fPath);
        if (damaged)
            for (const int id : (*damaged)->GetAllIDs(Physical)) (*damaged)->Get((*damaged)->IDToString(id));
    }
}

TEST_F(Store, ConvertsTheOlderLayout) {
    {
        auto old = Open();
        for (const auto data : {"a", "b", "c"}) old->Add(data);
        ASSERT_TRUE(old->UpdateToFile());
        old->Update(1, "aa");
        old->Delete(2);
    }
    EXPECT_EQ(KeyedRecordStore::Open(fPath).error(), StoreError::OtherLayout);
    const auto store = OpenAttributeSidecarStore(fPath).value();
    EXPECT_EQ(store->Count(), 3);
    EXPECT_EQ(store->Get("1"), "aa");
    EXPECT_EQ(store->Get("3"), "c");
    EXPECT_EQ(OpenKeyed()->Get("_VERSION_"), "1");
}

TEST_F(Store, DoesNotOverwriteWhatOthersWrote) {
    auto first = OpenKeyed(), second = OpenKeyed();
    first->Add("1", "a");
    second->Add("2", "b");
    ASSERT_TRUE(first->UpdateToFile());
    EXPECT_FALSE(second->UpdateToFile());
    second.reset();
    EXPECT_EQ(OpenKeyed()->Get("a"), "1");
    EXPECT_FALSE(KeyedRecordStore::Open(fFolder.path() + u"/brak/a.nvb"_qs));
}

}  // namespace
}  // namespace cad
