#include "PLATFORM/system/Files.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>
#include <filesystem>
#ifdef Q_OS_UNIX
#include <fcntl.h>
#endif

#include "PLATFORM/system/Folders.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

constexpr qint64 kBlock = 1 << 20;

// Qt adds what the one who asks may do; for root that is everything.
constexpr auto kOfTheReader = QFile::ReadUser | QFile::WriteUser | QFile::ExeUser;

// The entry of `folder` that is `name` but for the case of its letters; `name` itself when there is none.
QString EntryNamed(const QString& folder, const QString& name) {
    if (QFileInfo::exists(folder + name)) return name;
    const QDir dir(folder.isEmpty() ? u"."_s : folder);
    for (const QString& entry : dir.entryList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot))
        if (entry.compare(name, Qt::CaseInsensitive) == 0) return entry;
    return name;
}

std::filesystem::path FilePath(const QString& file) { return QFileInfo(file).filesystemFilePath(); }

}  // namespace

QString ExistingPath(const QString& path) {
    QString wanted = path;
    wanted.replace(u'\\', u'/');
    if (QFileInfo::exists(wanted)) return wanted;
    QString found;
    for (const QString& step : wanted.split(u'/')) {
        if (!found.isEmpty() || wanted.startsWith(u'/')) found += found.endsWith(u'/') ? u""_s : u"/"_s;
        if (!step.isEmpty()) found += EntryNamed(found, step);
    }
    return found;
}

QStringList FilesIn(const QString& folder, const QString& pattern) {
    const QDir dir(ExistingPath(folder));
    QStringList files;
    // Qt's name filters ignore letter case unless told otherwise.
    for (const QString& name : dir.entryList({pattern}, QDir::Files | QDir::Hidden, QDir::Name))
        files += dir.filePath(name);
    return files;
}

std::expected<void, QString> CopyFileWithDate(const QString& source, const QString& target) {
    if (QFileInfo(source) == QFileInfo(target)) return std::unexpected(u"plik kopiowany na siebie"_s);
    QFile from(source);
    if (!from.open(QIODevice::ReadOnly)) return std::unexpected(from.errorString());
    QSaveFile to(target);
    if (!to.open(QIODevice::WriteOnly)) return std::unexpected(WritingError(to));
    for (QByteArray block = from.read(kBlock); !block.isEmpty(); block = from.read(kBlock))
        if (to.write(block) != block.size()) return std::unexpected(WritingError(to));
    if (from.error() != QFile::NoError) return std::unexpected(from.errorString());
    // What is written after the date is set would change it.
    if (!to.flush()) return std::unexpected(WritingError(to));
    to.setFileTime(from.fileTime(QFileDevice::FileModificationTime), QFileDevice::FileModificationTime);
    to.setPermissions(from.permissions() & ~kOfTheReader);
    if (!to.commit()) return std::unexpected(WritingError(to));
    return {};
}

std::expected<void, QString> ClearReadOnly(const QString& path) {
    QFile file(path);
    const auto rights = file.permissions();
    if (rights & QFile::WriteOwner || file.setPermissions(rights | QFile::WriteOwner | QFile::WriteUser)) return {};
    return std::unexpected(file.errorString());
}

std::expected<void, QString> KeepFile(const QString& file, const QString& kept) {
    std::error_code error;
    std::filesystem::create_hard_link(FilePath(file), FilePath(kept), error);
    return error ? CopyFileWithDate(file, kept) : std::expected<void, QString>();
}

std::expected<void, QString> ReplaceFile(const QString& finished, const QString& file) {
    std::error_code error;
    std::filesystem::rename(FilePath(finished), FilePath(file), error);
    if (error) return std::unexpected(QString::fromStdString(error.message()));
    return {};
}

bool IsLocked(const QString& path) {
    QFile file(path);
#ifdef Q_OS_UNIX
    struct flock lock = {.l_type = F_WRLCK, .l_whence = SEEK_SET};  // all of it
    return file.open(QIODevice::ReadOnly) && fcntl(file.handle(), F_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
#else
    return file.exists() && !file.open(QIODevice::ReadWrite);
#endif
}

std::expected<void, QString> MoveToTrash(const QString& path) {
    QDir().mkpath(PathOf(SpecialFolder::LocalUserData));  // where the trash is made at its first use
    QFile file(path);
    if (!file.moveToTrash()) return std::unexpected(file.errorString());
    // Without a trash Qt moves the file below the current folder and is content.
    const QString now = file.fileName();
    if (QFileInfo(now).isAbsolute()) return {};
    QDir().rename(now, path);
    QFile::remove(u"info/"_s + QFileInfo(now).fileName() + u".trashinfo"_s);
    return std::unexpected(u"nie ma kosza"_s);
}

}  // namespace platform
