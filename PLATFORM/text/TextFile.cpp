#include "PLATFORM/text/TextFile.h"

#include <QDir>
#include <QFileInfo>
#include <QSaveFile>
#include <QStorageInfo>

using namespace Qt::StringLiterals;

namespace platform {

// Where only a part of the bytes finds room, Qt knows no error.
QString WritingError(const QFileDevice& file) {
    const QStorageInfo disk(QFileInfo(file.fileName()).path());
    if (disk.bytesAvailable() != 0) return file.errorString();
    return u"Brak miejsca na dysku "_s + QDir::toNativeSeparators(disk.rootPath());
}

std::expected<void, QString> WriteFile(const QString& path, const QByteArray& bytes) {
    QSaveFile file(path);
    // Without flush() Qt may put a shorter file in place of the old one when the disk is full.
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.flush() || !file.commit())
        return std::unexpected(WritingError(file));
    return {};
}

static QString WithFileEnds(QString text) { return text.replace(u"\r\n"_s, u"\n"_s).replace(u'\n', u"\r\n"_s); }

std::expected<void, QString> WriteTextFile(const QString& path, const QString& text, CodePage page) {
    const auto bytes = Encode(WithFileEnds(text), page);
    if (!bytes) return std::unexpected(u"nie można zapisać znaków: "_s + bytes.error());
    return WriteFile(path, *bytes);
}

std::expected<void, QString> WriteNotes(const QString& path, const QString& text) {
    return WriteFile(path, EncodeFile(WithFileEnds(text)));
}

}  // namespace platform
