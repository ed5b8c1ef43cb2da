#include "COMMON/GisCommons/services/CacheInfo.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLockFile>
#include <QRegularExpression>
#include <QSaveFile>
#include <QUuid>
#include <thread>

#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Folders.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

const QString kIndexFile = u"cache.dat"_s, kLockFile = u"cache.dat.lock"_s;
constexpr int kLockMilliseconds = 2000;

struct Entry {
    QString key, fn;
    qint64 vu = 0;

    bool IsExpired() const { return vu == 0 || vu < platform::Clock::The().Now().toMSecsSinceEpoch(); }
    bool operator==(const Entry&) const = default;
};
using Index = std::vector<Entry>;

// Only names of our own making count: the file of an entry gets opened and deleted.
Index ParseIndex(const QByteArray& json) {
    static const QRegularExpression ours(uR"(\A[0-9A-Fa-f]{32}\z)"_s);
    Index index;
    for (const QJsonValue item : QJsonDocument::fromJson(json).array()) {
        const Entry entry{item[u"key"].toString(), item[u"fn"].toString(), item[u"vu"].toInteger()};
        if (ours.match(entry.fn).hasMatch()) index.push_back(entry);
    }
    return index;
}

Index ReadIndex(const QDir& folder) {
    QFile file(folder.filePath(kIndexFile));
    return file.open(QIODevice::ReadOnly) ? ParseIndex(file.readAll()) : Index();
}

QByteArray JsonOf(const Index& index) {
    QJsonArray array;
    for (const Entry& entry : index)
        array.append(QJsonObject{{u"key"_s, entry.key}, {u"fn"_s, entry.fn}, {u"vu"_s, entry.vu}});
    QByteArray ascii;
    for (const QChar c : QString::fromUtf8(QJsonDocument(array).toJson(QJsonDocument::Compact)))
        ascii += c.unicode() < 128 ? QByteArray(1, c.toLatin1())
                                   : "\\u" + QByteArray::number(c.unicode(), 16).rightJustified(4, '0');
    return ascii;
}

bool WriteIndex(const QDir& folder, const Index& index) {
    QSaveFile file(folder.filePath(kIndexFile));
    return file.open(QIODevice::WriteOnly) && file.write(JsonOf(index)) >= 0 && file.commit();
}

// The index is read after the listing, so it holds whatever another program had begun to save by then. A file that is
// still being written has a suffix behind its name.
void DeleteStrayFiles(const QString& path, Index kept) {
    const QDir folder(path);
    const QStringList files = folder.entryList(QDir::Files);
    std::ranges::copy(ReadIndex(folder), std::back_inserter(kept));
    QSet<QString> names = {u"cache"_s};
    for (const Entry& entry : kept) names << entry.fn.toLower();
    for (const QString& file : files)
        if (!names.contains(file.section(u'.', 0, 0).toLower())) QFile::remove(folder.filePath(file));
}

using TDeleteFileThread = std::jthread;

struct Cache {
    std::optional<QDir> folder;
    Index index;
    bool isShared = true;  // false: it came from a stream
    bool isDirty = false;
    QHash<QString, TCacheInfo::TOnDeleteProc> onDelete;
    TDeleteFileThread cleaner;

    // Runs `steps` on the index as it is now, and stores what they changed.
    void Transact(const std::function<void()>& steps) {
        if (cleaner.joinable()) cleaner.join();
        QLockFile lock(folder.value().filePath(kLockFile));
        if (isShared) {
            lock.tryLock(kLockMilliseconds);  // without it an entry may get lost, which costs one download
            index = ReadIndex(*folder);
        }
        const Index before = index;
        steps();
        if (index == before) return;
        isDirty = true;
        if (isShared) WriteIndex(*folder, index);
    }

    Index::iterator Find(const QString& name) { return std::ranges::find(index, name, &Entry::key); }
} cache;

}  // namespace

void TCacheInfo::Init(QIODevice* stream, const QString& folder) {
    cache.folder =
        QDir(folder.isEmpty() ? PathOf(platform::SpecialFolder::LocalUserData) + u"/Halvane/cache"_s : folder);
    cache.folder->mkpath(u"."_s);
    cache.isDirty = false;
    cache.isShared = !stream;
    if (stream) cache.index = ParseIndex(stream->readAll());
    cache.Transact([] { std::erase_if(cache.index, std::mem_fn(&Entry::IsExpired)); });
    cache.cleaner = TDeleteFileThread(DeleteStrayFiles, cache.folder->path(), cache.index);
}

bool TCacheInfo::IsOpen() { return cache.folder.has_value(); }

void TCacheInfo::Done(QIODevice* stream) {
    if (cache.cleaner.joinable()) cache.cleaner.join();
    if (!std::exchange(cache.isDirty, false)) return;
    if (stream)
        stream->write(JsonOf(cache.index));
    else if (!cache.isShared)
        WriteIndex(*cache.folder, cache.index);
}

void TCacheInfo::AddOnDeleteProc(const QString& name, TOnDeleteProc proc) { cache.onDelete[name] = std::move(proc); }

QString TCacheInfo::GetFileName(const QString& name) {
    std::optional<Entry> entry;
    cache.Transact([&] {
        if (const auto found = cache.Find(name); found != cache.index.end()) entry = *found;
    });
    if (!entry) return {};
    QFile file(cache.folder->filePath(entry->fn));
    if (!file.exists()) return Reset(name);
    if (!entry->IsExpired()) return file.fileName();
    if (!file.remove()) throw std::runtime_error(file.errorString().toStdString());
    cache.isDirty = true;
    return {};
}

QString TCacheInfo::SaveFile(const QString& name, const QDateTime& validUntil) {
    const Entry entry{name, QUuid::createUuid().toString(QUuid::Id128).toUpper(), validUntil.toMSecsSinceEpoch()};
    cache.Transact([&] {
        const auto found = cache.Find(name);
        (found == cache.index.end() ? cache.index.emplace_back() : *found) = entry;
    });
    return cache.folder->filePath(entry.fn);
}

QString TCacheInfo::Reset(const QString& name) {
    bool removed = false;
    cache.Transact([&] { removed = std::erase_if(cache.index, [&](const Entry& e) { return e.key == name; }) > 0; });
    if (const TOnDeleteProc proc = cache.onDelete.value(name); removed && proc) proc(name);
    return {};
}

}  // namespace gis
