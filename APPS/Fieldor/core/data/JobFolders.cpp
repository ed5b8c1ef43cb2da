#include "APPS/Fieldor/core/data/JobFolders.h"

#include <QDir>
#include <QFileInfo>
#include <QTemporaryDir>
#include <algorithm>

#include "APPS/Fieldor/core/data/FormerJob.h"
#include "APPS/Fieldor/core/data/Job.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/text/TextReader.h"

namespace fieldor {
namespace {

const QString kPoints = QStringLiteral("POINTS.DB");

bool IsPlainName(const QString& name) {
    static const QString forbidden = QStringLiteral("/\\:*?\"<>|");
    return !name.isEmpty() && name != u"." && name != u".." &&
           std::none_of(name.begin(), name.end(), [](QChar c) { return c < u' ' || forbidden.contains(c); });
}

}  // namespace

bool IsJob(const QString& folder) { return QFileInfo(platform::ExistingPath(folder + u'/' + kPoints)).isFile(); }

std::expected<QString, QString> CreateFolder(const QString& parent, const QString& name) {
    if (!IsPlainName(name) || !QDir(parent).mkdir(name))
        return std::unexpected(QStringLiteral("Niedozwolona nazwa: %1\r\nlub obiekt już istnieje").arg(name));
    return QDir(parent).filePath(name);
}

std::expected<QString, QString> CreateJob(const QString& parent, const QString& name) {
    const auto folder = CreateFolder(parent, name);
    if (!folder) return folder;
    try {
        CreateJobTables(*folder);
        return folder;
    } catch (const std::exception& e) {
        QDir(*folder).removeRecursively();
        return std::unexpected(QStringLiteral("Błąd przy tworzeniu obiektu\r\n%1").arg(QString::fromUtf8(e.what())));
    }
}

namespace {

// While it lives, no other program can store. What a killed one left half-done is repaired first.
class StillDatabase {
public:
    explicit StillDatabase(const QString& file) : fDb(file, platform::Database::Access::ReadOnly) {
        fDb.Sql("begin").Run();
        auto& read = fDb.Sql("select count(*) from sqlite_schema");
        read.Step();
        read.Reset();
    }

private:
    platform::Database fDb;
};

// A folder whose files give way to others, until Keep() is called or everything is put back.
class Exchange {
public:
    explicit Exchange(const QString& folder) : fFolder(folder), fAside(folder + QStringLiteral("/kopia-XXXXXX")) {}
    ~Exchange() {
        if (fKept) return;
        for (const QString& file : fBrought) QFile::remove(file);
        for (const QString& name : fGone) QFile::rename(fAside.filePath(name), fFolder + u'/' + name);
    }
    bool TakeAway(const QString& name) {
        const QFileInfo old(platform::ExistingPath(fFolder + u'/' + name));
        if (!old.exists()) return true;
        if (!old.isFile()) return false;
        fGone += old.fileName();
        return fAside.isValid() && QFile::rename(old.filePath(), fAside.filePath(old.fileName()));
    }
    bool Bring(const QString& file) {
        fBrought += fFolder + u'/' + QFileInfo(file).fileName();
        return QFile::rename(file, fBrought.back());
    }
    void Keep() { fKept = true; }

private:
    QString fFolder;
    QTemporaryDir fAside;
    QStringList fGone, fBrought;
    bool fKept = false;
};

}  // namespace

static std::expected<void, QString> CopyFiles(const QString& source, const QString& target) {
    std::optional<StillDatabase> still;
    try {
        CheckClosedInFormer(source);
    } catch (const platform::DataError& e) {
        return std::unexpected(QString::fromUtf8(e.what()));
    }
    try {
        still.emplace(platform::ExistingPath(source + u'/' + kPoints));
    } catch (const platform::DataError&) {  // a damaged job is copied as it is
    }
    const QTemporaryDir arriving(target + QStringLiteral("/kopia-XXXXXX"));
    QStringList files;
    for (const QString& file : platform::FilesIn(source)) {
        const QString name = QFileInfo(file).fileName();
        files += arriving.filePath(name);
        if (const auto copied = platform::CopyFileWithDate(file, files.back()); !copied)
            return std::unexpected(QStringLiteral("Nie mogę skopiować pliku: %1\r\n%2").arg(name, copied.error()));
    }
    Exchange exchange(target);
    for (const QString& file : files) {
        const QString name = QFileInfo(file).fileName();
        // The journal of the file that goes would damage the one that comes.
        if (!exchange.TakeAway(name) || !exchange.TakeAway(name + QStringLiteral("-journal")) || !exchange.Bring(file))
            return std::unexpected(QStringLiteral("Nie mogę skopiować pliku: %1").arg(name));
    }
    exchange.Keep();
    return {};
}

std::expected<void, QString> CopyJob(const QString& source, const QString& target) {
    if (!QFileInfo(source).isDir()) return std::unexpected(QStringLiteral("Nie ma folderu %1").arg(source));
    const bool isNew = !QFileInfo::exists(target);
    if (!QDir().mkpath(target)) {
        const QString error = QString::number(errno);
        return std::unexpected(QStringLiteral("Nie mogę utworzyć katalogu %1 Błąd: %2").arg(target, error));
    }
    auto copied = CopyFiles(source, target);
    if (!copied && isNew) QDir(target).removeRecursively();
    return copied;
}

std::expected<void, QString> RenameJob(const QString& folder, const QString& target) {
    if (!QFileInfo::exists(target) && QDir().rename(folder, target)) return {};
    return std::unexpected(QStringLiteral("Nie mogę zmienić nazwy %1 na %2").arg(folder, target));
}

static QString DescriptionFile(const QString& folder) {
    return platform::ExistingPath(folder + QStringLiteral("/Tachyra.dsc"));
}

QString JobDescription(const QString& folder) {
    QStringList lines;
    if (auto file = platform::TextReader::Open(DescriptionFile(folder)))
        while (!file->AtEnd()) lines += file->ReadLine();
    return lines.join(u'\n');
}

std::expected<void, QString> DescribeJob(const QString& folder, const QString& text) {
    return platform::WriteNotes(DescriptionFile(folder), text);
}

}  // namespace fieldor
