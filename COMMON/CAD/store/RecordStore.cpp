#include "COMMON/CAD/store/RecordStore.h"

#include <QFileInfo>
#include <QSaveFile>
#include <algorithm>

namespace cad {
namespace {

constexpr qint64 kBlock = 1 << 20;
constexpr qint64 kLargestPending = 256LL << 20;

}  // namespace

std::expected<std::unique_ptr<RecordStore>, StoreError> RecordStore::Open(const QString& path) {
    std::unique_ptr<RecordStore> store(new RecordStore(path, StoreLayout::Numbered));
    if (const auto error = store->Load()) return std::unexpected(*error);
    return store;
}

RecordStore::~RecordStore() { (void)UpdateToFile(); }

std::optional<StoreError> RecordStore::Load() {
    // A store that can't be written may still be read.
    if (!fFile.open(QIODevice::ReadWrite) && !fFile.open(QIODevice::ReadOnly)) return StoreError::NoAccess;
    NoteFileState();
    if (fFileSize < kSmallestFile) return std::nullopt;

    fFile.seek(fFileSize - StoreFooter::kSize);
    const StoreFooter footer = ReadStoreFooter(fFile.read(StoreFooter::kSize));
    if (footer.magic != quint32(fLayout))
        return footer.magic == quint32(StoreLayout::Numbered) || footer.magic == quint32(StoreLayout::Keyed)
                   ? StoreError::OtherLayout
                   : StoreError::Damaged;
    const qint64 dataEnd = fFileSize - footer.trailerLength;
    if (dataEnd < 0 || !fFile.seek(dataEnd)) return StoreError::Damaged;
    auto index = ReadStoreTrailer(fFile.read(footer.trailerLength), fLayout, dataEnd);
    if (!index) return StoreError::Damaged;
    fIndex = std::move(*index);
    return std::nullopt;
}

void RecordStore::NoteFileState() {
    const QFileInfo file(fFile.fileName());
    fFileSize = file.size();
    fFileTime = file.lastModified();
}

int RecordStore::Add(const QByteArray& data) {
    fPending.push_back({++fIndex.currentID, data});
    fPendingBytes += data.size();
    fModified = true;
    const int id = fIndex.currentID;
    if (fWritesUnasked && fPendingBytes > kLargestPending)
        (void)UpdateToFile();  // the caller's own call will tell if that goes on failing
    return id;
}

int RecordStore::Target(int id) const {
    const auto alias = fIndex.aliases.find(id);
    return alias == fIndex.aliases.end() ? id : alias->second;
}

std::optional<size_t> RecordStore::Position(int id) const {
    if (fIndex.deleted.contains(id) || fIndex.visible.contains(id)) return std::nullopt;
    const int target = Target(id);
    const auto inFile = std::ranges::lower_bound(fIndex.ids, target);
    if (inFile != fIndex.ids.end() && *inFile == target) return inFile - fIndex.ids.begin();
    const auto pending = std::ranges::lower_bound(fPending, target, {}, &Pending::id);
    if (pending != fPending.end() && pending->id == target) return fIndex.ids.size() + (pending - fPending.begin());
    return std::nullopt;
}

std::optional<QByteArray> RecordStore::Get(int id) const {
    const auto position = Position(id);
    if (!position) return std::nullopt;
    if (*position >= fIndex.ids.size()) return fPending[*position - fIndex.ids.size()].data;
    const qint64 begin = *position == 0 ? 0 : fIndex.ends[*position - 1], size = fIndex.ends[*position] - begin;
    if (!fFile.seek(begin)) return std::nullopt;
    const QByteArray data = fFile.read(size);
    return data.size() == size ? std::optional(data) : std::nullopt;
}

bool RecordStore::Update(int id, const QByteArray& data) {
    const auto position = Position(id);
    if (!position) return false;
    if (*position >= fIndex.ids.size()) {
        fPending[*position - fIndex.ids.size()].data = data;
        fModified = true;
        return true;
    }
    const int oldTarget = Target(id);
    if (oldTarget != id) fIndex.deleted.insert(oldTarget);
    fIndex.SetAlias(id, fIndex.currentID + 1);
    Add(data);
    return true;
}

bool RecordStore::Delete(int id) {
    if (!Position(id)) return false;
    if (const int target = Target(id); target != id) {
        fIndex.deleted.insert(target);
        fIndex.RemoveAlias(id);
    }
    fIndex.deleted.insert(id);
    fModified = true;
    return true;
}

int RecordStore::Count() const {
    return int(fIndex.ids.size() + fPending.size() - fIndex.deleted.size() - fIndex.aliases.size());
}

std::vector<int> RecordStore::GetAllIDs(Order order) const {
    std::vector<int> ids;
    const auto add = [&](int id) {
        if (const auto alias = fIndex.visible.find(id); alias != fIndex.visible.end())
            ids.push_back(alias->second);
        else if (!fIndex.deleted.contains(id) && !fIndex.aliases.contains(id))
            ids.push_back(id);
    };
    for (const int id : fIndex.ids) add(id);
    for (const Pending& pending : fPending) add(pending.id);
    if (order == Order::ID) std::ranges::sort(ids);
    return ids;
}

std::expected<void, QString> RecordStore::UpdateToFile() {
    if (!fModified) return {};
    return ReplaceFile(fIndex, [this](QSaveFile& file, StoreIndex& index) {
        if (!CopyData(file)) return false;
        for (const Pending& pending : fPending) {
            if (index.deleted.erase(pending.id) > 0) continue;
            if (file.write(pending.data) != pending.data.size()) return false;
            index.ids.push_back(pending.id);
            index.ends.push_back(file.pos());
        }
        return true;
    });
}

std::expected<void, QString> RecordStore::Pack() {
    StoreIndex packed;
    packed.currentID = fIndex.currentID;
    packed.keys = fIndex.keys;
    return ReplaceFile(std::move(packed), [this](QSaveFile& file, StoreIndex& index) {
        for (const int id : GetAllIDs(Order::ID)) {
            const auto data = Get(id);
            if (!data || file.write(*data) != data->size()) return false;
            index.ids.push_back(id);
            index.ends.push_back(file.pos());
        }
        return true;
    });
}

bool RecordStore::CopyData(QSaveFile& target) {
    if (fIndex.DataEnd() > 0 && !fFile.seek(0)) return false;
    for (qint64 left = fIndex.DataEnd(); left > 0;) {
        const QByteArray block = fFile.read(std::min(left, kBlock));
        if (block.isEmpty() || target.write(block) != block.size()) return false;
        left -= block.size();
    }
    return true;
}

std::expected<void, QString> RecordStore::ReplaceFile(StoreIndex index, const DataWriter& write) {
    const QFileInfo now(fFile.fileName());
    if (now.exists() && (now.size() != fFileSize || now.lastModified() != fFileTime))
        return std::unexpected(u"Plik zmienił w tym czasie inny program: "_qs + fFile.fileName());
    QSaveFile file(fFile.fileName());
    if (!file.open(QIODevice::WriteOnly)) return std::unexpected(file.errorString());
    if (!write(file, index)) return std::unexpected(file.errorString());
    const QByteArray trailer = WriteStoreTrailer(index, fLayout);
    if (file.write(trailer) != trailer.size()) return std::unexpected(file.errorString());

    fFile.close();  // an open file can't be replaced everywhere
    const bool done = file.flush() && file.commit();
    const bool isOpen = fFile.open(QIODevice::ReadWrite) || fFile.open(QIODevice::ReadOnly);
    if (!done) return std::unexpected(file.errorString());
    fIndex = std::move(index);
    fPending.clear();
    fPendingBytes = 0;
    fModified = false;
    NoteFileState();
    return isOpen ? std::expected<void, QString>() : std::unexpected(fFile.errorString());
}

std::expected<std::unique_ptr<KeyedRecordStore>, StoreError> KeyedRecordStore::Open(const QString& path) {
    std::unique_ptr<KeyedRecordStore> store(new KeyedRecordStore(path));
    if (const auto error = store->Load()) return std::unexpected(*error);
    return store;
}

std::unique_ptr<KeyedRecordStore> KeyedRecordStore::Replace(const QString& path) {
    std::unique_ptr<KeyedRecordStore> store(new KeyedRecordStore(path));
    store->NoteFileState();
    store->fModified = true;
    return store;
}

int KeyedRecordStore::Add(const QByteArray& data, const QByteArray& key) {
    // The key comes first: adding may write the file, and each of its records needs one.
    if (key.isEmpty() || !fIndex.keys.emplace(key, fIndex.currentID + 1).second) return 0;
    return RecordStore::Add(data);
}

std::optional<QByteArray> KeyedRecordStore::Get(const QByteArray& key) const {
    return RecordStore::Get(StringToID(key));
}

bool KeyedRecordStore::Update(const QByteArray& data, const QByteArray& key) {
    return RecordStore::Update(StringToID(key), data);
}

bool KeyedRecordStore::Delete(const QByteArray& key) {
    return RecordStore::Delete(StringToID(key)) && fIndex.keys.erase(key) > 0;
}

int KeyedRecordStore::StringToID(const QByteArray& key) const {
    const auto found = fIndex.keys.find(key);
    return found == fIndex.keys.end() ? 0 : found->second;
}

QByteArray KeyedRecordStore::IDToString(int id) const {
    const auto found = std::ranges::find_if(fIndex.keys, [id](const auto& key) { return key.second == id; });
    return found == fIndex.keys.end() ? QByteArray() : found->first;
}

}  // namespace cad
