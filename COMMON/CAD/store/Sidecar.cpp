#include "COMMON/CAD/store/Sidecar.h"

#include <QFileInfo>

namespace cad {
namespace {

const QByteArray kVersionKey = "_VERSION_", kVersion = "1";

using Opened = std::expected<std::unique_ptr<KeyedRecordStore>, QString>;

QString CantBeRead(const QString& path) { return u"Nie można odczytać pliku z danymi dodatkowymi: "_qs + path; }

Opened Converted(std::unique_ptr<RecordStore> old, const QString& path) {
    auto store = KeyedRecordStore::Replace(path);
    store->Add(kVersion, kVersionKey);
    for (const int id : old->GetAllIDs(RecordStore::Order::Physical)) {
        const auto data = old->Get(id);
        if (!data) return std::unexpected(CantBeRead(path));
        store->Add(*data, QByteArray::number(id));
    }
    old.reset();
    if (const auto written = store->UpdateToFile(); !written) return std::unexpected(written.error());
    return store;
}

QString SetAside(const QString& path) {
    const QString message = u"Uszkodzony plik z danymi dodatkowymi: "_qs + path;
    for (int i = 1; i < 1000; ++i) {
        const QString name = path + u".uszkodzony"_qs + (i > 1 ? QString::number(i) : QString());
        if (!QFileInfo::exists(name) && QFile::rename(path, name))
            return message + u" (zachowany jako "_qs + QFileInfo(name).fileName() + u')';
    }
    return message;
}

}  // namespace

Opened OpenAttributeSidecarStore(const QString& path) {
    const qint64 size = QFileInfo(path).size();
    if (size > 0 && size < RecordStore::kSmallestFile) return std::unexpected(SetAside(path));
    auto store = KeyedRecordStore::Open(path);
    if (store) {
        (*store)->Add(kVersion, kVersionKey);  // does nothing when it is there
        return std::move(*store);
    }
    if (store.error() == StoreError::NoAccess) return std::unexpected(CantBeRead(path));
    if (store.error() == StoreError::OtherLayout)
        if (auto old = RecordStore::Open(path)) return Converted(std::move(*old), path);
    return std::unexpected(SetAside(path));
}

}  // namespace cad
