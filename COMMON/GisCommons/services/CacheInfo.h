#pragma once
#include <QDateTime>
#include <QString>
#include <functional>

class QIODevice;

namespace gis {

// Downloaded files, kept on disk under a name until a date. For the thread of the windows.
//
// The index, cache.dat, is read and written under a lock at each call, so that a killed program loses nothing and two
// programs share the folder. An index that came from a stream is this program's own, and only Done writes it. A damaged
// index costs the cached files and nothing else.
struct TCacheInfo {
    using TOnDeleteProc = std::function<void(const QString& name)>;

    // Drops what has expired, and has a thread delete the files that belong to no entry. Without a folder: the user's.
    static void Init(QIODevice* stream = nullptr, const QString& folder = {});
    static bool IsOpen();
    static void Done(QIODevice* stream = nullptr);

    static void AddOnDeleteProc(const QString& name, TOnDeleteProc proc);

    // Empty unless there is a valid file. Throws std::runtime_error when an expired one can't be deleted.
    static QString GetFileName(const QString& name);
    // Where the caller is to write the file; it must appear there whole or not at all.
    static QString SaveFile(const QString& name, const QDateTime& validUntil);
    static QString Reset(const QString& name);  // always empty
    static QString Delete(const QString& name) { return Reset(name); }
};

}  // namespace gis
