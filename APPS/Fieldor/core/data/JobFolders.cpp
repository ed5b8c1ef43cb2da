#include "APPS/Fieldor/core/data/JobFolders.h"

#include <QDir>
#include <QDirIterator>
#include <QFileInfo>
#include <algorithm>
#include <memory>

#include "APPS/Fieldor/core/data/FormerJob.h"
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobLock.h"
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

QStringList JobsWithin(const QString& folder) {
    QStringList jobs;
    for (QDirIterator file(folder, {kPoints}, QDir::Files, QDirIterator::Subdirectories); file.hasNext();)
        if (const QString job = QDir(folder).relativeFilePath(QFileInfo(file.next()).path()); job != u".") jobs += job;
    jobs.sort();
    return jobs;
}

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

std::unique_ptr<StillDatabase> KeepStill(const QString& folder) try {
    return std::make_unique<StillDatabase>(platform::ExistingPath(folder + u'/' + kPoints));
} catch (const platform::DataError&) {  // a damaged job is copied as it is
    return {};
}

// Files on their way into a folder, where they take the places of others. These come back unless Keep() is called.
class Exchange {
public:
    explicit Exchange(const QString& folder)
        : fFolder(folder), fRoom(folder + QStringLiteral("/fieldor-niedokonczona-kopia")) {
        fRoom.removeRecursively();  // what a killed program left
        for (const char* part : {"nowe", "dawne"}) fRoom.mkpath(QLatin1String(part));
    }
    ~Exchange() {
        bool isBack = true;
        for (const auto& [file, kept] : fChanged)
            isBack &= kept.isEmpty() ? QFile::remove(file) : platform::ReplaceFile(kept, file).has_value();
        if (isBack) fRoom.removeRecursively();  // else it has the only copy
    }

    QString Arriving(const QString& name) const { return fRoom.filePath(QStringLiteral("nowe/") + name); }
    std::expected<void, QString> Bring(const QString& name) {
        const QString place = platform::ExistingPath(fFolder + u'/' + name);
        QString kept;
        if (QFileInfo::exists(place)) {
            kept = Kept(place);
            if (auto done = platform::KeepFile(place, kept); !done) return done;
        }
        if (auto done = platform::ReplaceFile(Arriving(name), place); !done) return done;
        fChanged.emplace_back(place, kept);
        return {};
    }
    std::expected<void, QString> TakeAway(const QString& name) {
        const QString place = platform::ExistingPath(fFolder + u'/' + name);
        if (!QFileInfo::exists(place)) return {};
        if (auto done = platform::ReplaceFile(place, Kept(place)); !done) return done;
        fChanged.emplace_back(place, Kept(place));
        return {};
    }
    void Keep() { fChanged.clear(); }

private:
    QString Kept(const QString& place) const {
        return fRoom.filePath(QStringLiteral("dawne/") + QFileInfo(place).fileName());
    }
    QString fFolder;
    QDir fRoom;
    std::vector<std::pair<QString, QString>> fChanged;  // and where the old file waits; empty: there was none
};

// POINTS.DB makes a folder a job, and comes last: with its options and its other tables.
QStringList NamesIn(const QString& folder) {
    QStringList names;
    for (const QString& file : platform::FilesIn(folder)) names += QFileInfo(file).fileName();
    names.removeAll(kJobLock);
    std::stable_partition(names.begin(), names.end(),
                          [](const QString& name) { return !name.startsWith(kPoints, Qt::CaseInsensitive); });
    return names;
}

// Files that would be taken for a part of the job that comes, unless it brings its own.
QStringList Misleading(const QString& source) {
    QStringList names{kPoints + QStringLiteral("-journal")};
    if (IsFormerJob(source)) names += {"MASTER.DB", "DETAIL.DB", "AREA.DB"};
    return names;
}

}  // namespace

static std::expected<void, QString> CopyFiles(const QString& source, const QString& target) {
    try {
        for (const QString& folder : {source, target}) CheckClosedInFormer(folder);
    } catch (const platform::DataError& e) {
        return std::unexpected(QString::fromUtf8(e.what()));
    }
    const JobLock lock = LockJob(target);
    if (!lock) return std::unexpected(lock.error());
    const auto still = KeepStill(source);
    Exchange exchange(target);
    const auto failed = [](const QString& name, const QString& why) {
        return std::unexpected(QStringLiteral("Nie mogę skopiować pliku: %1\r\n%2").arg(name, why));
    };
    const QStringList names = NamesIn(source);
    for (const QString& name : names)
        if (const auto copied = platform::CopyFileWithDate(source + u'/' + name, exchange.Arriving(name)); !copied)
            return failed(name, copied.error());
    KeepStill(target);  // repaired, the old file needs no journal, which would damage the new one
    for (const QString& name : Misleading(source)) {
        if (names.contains(name, Qt::CaseInsensitive)) continue;
        if (const auto gone = exchange.TakeAway(name); !gone) return failed(name, gone.error());
    }
    for (const QString& name : names)
        if (const auto come = exchange.Bring(name); !come) return failed(name, come.error());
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

// Nobody works in it, nor in those in its subfolders. The locks don't last: they would stand in the way.
static std::expected<void, QString> CheckFree(const QString& folder) {
    QStringList jobs{folder};
    for (const QString& job : JobsWithin(folder)) jobs += folder + u'/' + job;
    for (const QString& job : jobs)
        if (const JobLock lock = LockJob(job); !lock) return std::unexpected(lock.error());
    return {};
}

std::expected<void, QString> DeleteJob(const QString& folder) {
    if (auto free = CheckFree(folder); !free) return free;
    return platform::MoveToTrash(folder);
}

std::expected<void, QString> RenameJob(const QString& folder, const QString& target) {
    if (auto free = CheckFree(folder); !free) return free;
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
