#include "COMMON/Misc/text/WindowsFiles.h"

#include <QDir>
#include <QFile>
#include <QRandomGenerator>

#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/text/TextFile.h"

namespace misc {
namespace {

qsizetype NameBegin(const QString& path) { return std::max(path.lastIndexOf(u'/'), path.lastIndexOf(u'\\')) + 1; }

QString InDosLines(QString text) {
    text.replace(u"\r\n"_qs, u"\n"_qs).replace(u'\r', u'\n');
    if (!text.isEmpty() && !text.endsWith(u'\n')) text += u'\n';
    return text.replace(u'\n', u"\r\n"_qs);
}

}  // namespace

QString ExtractFileBaseName(const QString& path) {
    const QString name = path.mid(NameBegin(path));
    const qsizetype point = name.lastIndexOf(u'.');
    return point < 0 ? name : name.left(name.indexOf(name.mid(point)));
}

QString RemoveFileExt(const QString& path) { return path.left(NameBegin(path)) + ExtractFileBaseName(path); }

QString RemoveDoubleBackslashes(const QString& path) {
    const qsizetype network = path.startsWith(u"\\\\"_qs);
    QString result;
    for (const QChar c : path)
        if (c != u'\\' || !result.endsWith(u'\\') || result.size() == network) result += c;
    return result;
}

QStringList ListFiles(const QString& mask, ListedAs as, Hidden hidden) {
    const QString path = RemoveDoubleBackslashes(mask), pattern = path.mid(NameBegin(path));
    const QDir folder(platform::ExistingPath(path.left(NameBegin(path))));
    QDir::Filters filters = QDir::AllEntries | QDir::NoDotAndDotDot;
    if (hidden == Hidden::Listed) filters |= QDir::Hidden | QDir::System;
    QStringList entries = folder.entryList({pattern == u"*.*"_qs ? u"*"_qs : pattern}, filters);
    for (QString& entry : entries) {
        if (as == ListedAs::BaseName) entry = ExtractFileBaseName(entry);
        if (as == ListedAs::Path) entry = folder.filePath(entry);
    }
    return entries;
}

QString UniqueTempFileName() {
    return platform::TemporaryFolder() + u'/' + QString::number(QRandomGenerator::system()->generate64(), 36);
}

std::expected<void, QString> SaveTextFile(const QString& text, const QString& path) {
    const auto bytes = platform::Encode(text);
    if (!bytes) return std::unexpected(u"nie można zapisać znaków: "_qs + bytes.error());
    return platform::WriteFile(path, *bytes);
}

std::expected<void, QString> SaveStrToTextFile(const QString& path, const QString& text) {
    return SaveTextFile(InDosLines(text), path);
}

std::expected<QString, QString> LoadTextFileToStr(const QString& path) {
    QFile file(path);
    if (!file.exists()) return QString();
    if (!file.open(QIODevice::ReadOnly)) return std::unexpected(file.errorString());
    const QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError) return std::unexpected(file.errorString());
    return InDosLines(platform::DecodeFile(bytes));
}

}  // namespace misc
