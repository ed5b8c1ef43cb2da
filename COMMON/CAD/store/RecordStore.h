#pragma once
#include <QByteArray>
#include <QDateTime>
#include <QFile>
#include <expected>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "COMMON/CAD/store/Trailer.h"

class QSaveFile;

namespace cad {

enum class StoreError { NoAccess, OtherLayout, Damaged };

// Byte strings under numbers that only grow, in one file. Changes stay in memory until UpdateToFile(), so a batch costs
// one write: keep the store open for it. The file is replaced as a whole, and an interrupted write leaves the old one.
class RecordStore {
public:
    // A missing file is created; a smaller one holds nothing and counts as new.
    static constexpr qint64 kSmallestFile = 16;
    static std::expected<std::unique_ptr<RecordStore>, StoreError> Open(const QString& path);
    ~RecordStore();  // writes what is pending; only UpdateToFile() tells whether that succeeds

    int Add(const QByteArray& data);
    std::optional<QByteArray> Get(int id) const;
    bool Update(int id, const QByteArray& data);
    bool Delete(int id);

    int Count() const;
    enum class Order { Physical, ID };  // as their newest data stand in the file, or ascending
    std::vector<int> GetAllIDs(Order order) const;

    // The error is a text for the user. The changes stay pending then.
    std::expected<void, QString> UpdateToFile();
    std::expected<void, QString> Pack();  // also drops what was deleted or updated

    // A great amount of changes is written without being asked, each time with a copy of the file. A caller who holds
    // all the data in memory anyway spares himself that, and his batch is written whole or not at all.
    void WriteOnlyWhenAsked() { fWritesUnasked = false; }

protected:
    RecordStore(const QString& path, StoreLayout layout) : fFile(path), fLayout(layout) {}
    std::optional<StoreError> Load();
    void NoteFileState();

    StoreIndex fIndex;
    bool fModified = false;

private:
    struct Pending {
        int id;
        QByteArray data;
    };
    using DataWriter = std::function<bool(QSaveFile&, StoreIndex&)>;

    int Target(int id) const;
    std::optional<size_t> Position(int id) const;  // of its record: those of the file, then the pending ones
    std::expected<void, QString> ReplaceFile(StoreIndex index, const DataWriter& write);
    bool CopyData(QSaveFile& target);

    mutable QFile fFile;
    StoreLayout fLayout;
    std::vector<Pending> fPending;
    qint64 fPendingBytes = 0;
    bool fWritesUnasked = true;
    qint64 fFileSize = 0;  // this and its time when it was read: what others wrote since is not overwritten
    QDateTime fFileTime;
};

// The same under text keys, which are compared byte for byte.
class KeyedRecordStore : private RecordStore {
public:
    static std::expected<std::unique_ptr<KeyedRecordStore>, StoreError> Open(const QString& path);

    // An empty one that takes the place of whatever file is there, once it is written.
    static std::unique_ptr<KeyedRecordStore> Replace(const QString& path);

    int Add(const QByteArray& data, const QByteArray& key);  // 0 for an empty key and one that is there already
    std::optional<QByteArray> Get(const QByteArray& key) const;
    bool Update(const QByteArray& data, const QByteArray& key);
    bool Delete(const QByteArray& key);

    int StringToID(const QByteArray& key) const;  // 0 when there is none
    QByteArray IDToString(int id) const;

    using RecordStore::Count;
    using RecordStore::GetAllIDs;
    using RecordStore::Order;
    using RecordStore::Pack;
    using RecordStore::UpdateToFile;
    using RecordStore::WriteOnlyWhenAsked;

private:
    explicit KeyedRecordStore(const QString& path) : RecordStore(path, StoreLayout::Keyed) {}
};

}  // namespace cad
