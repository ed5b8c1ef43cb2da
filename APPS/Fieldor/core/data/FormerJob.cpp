#include "APPS/Fieldor/core/data/FormerJob.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <filesystem>

#include "APPS/Fieldor/core/data/JobTables.h"
#include "PLATFORM/data/FormerTable.h"
#include "PLATFORM/data/LargeCache.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Progress.h"

namespace fieldor {
namespace {

using platform::Database;
using platform::DataError;
using platform::FormerTable;

const QString kPoints = QStringLiteral("POINTS"), kKept = QStringLiteral(".dawny");

struct Part {
    QString table;
    QStringList needs;  // without these columns it is no table of a job
};
const Part kParts[] = {
    {kPoints, {"NrNum", "Nr", "X", "Y", "H"}},
    {"MASTER", {"ID", "Type"}},
    {"DETAIL", {"ID", "Master"}},
    {"AREA", {"ID", "Master", "Str"}},
};

QString FileOf(const QString& table, const QString& folder) {
    return platform::ExistingPath(folder + u'/' + table + QStringLiteral(".DB"));
}

// A part of the job on its way into the new file.
class Transfer {
public:
    Transfer(const Part& part, const QString& file, Database& target)
        : fFile(QDir::toNativeSeparators(file)),
          fTable(part.table),
          fColumns(ColumnsOf(target, fTable)),
          fRows(Open(file, fColumns)),
          fTarget(target) {
        for (const QString& needed : part.needs)
            if (!fRows.Has(int(fColumns.indexOf(needed))))
                throw DataError(QStringLiteral("Tablica %1 nie ma kolumny %2.").arg(fFile, needed),
                                DataError::Reason::NotData);
    }
    int Count() const { return fRows.Count(); }

    void Run(platform::Progress& progress) {
        KeepLastSerial();
        platform::Statement& insert = fTarget.Sql(InsertSql());
        for (int row = 0; row < Count(); ++row) {
            progress.Step();
            for (int column = 0; column < fColumns.size(); ++column) insert.Bind(column + 1, fRows.At(row, column));
            Store(insert, row);
        }
    }

private:
    static QStringList ColumnsOf(Database& db, const QString& table) {
        QStringList names;
        for (const platform::Column& column : db.Columns(table)) names += column.name;
        return names;
    }
    static FormerTable Open(const QString& file, const QStringList& columns) {
        auto table = FormerTable::Open(file, columns);
        if (!table) throw DataError(table.error(), DataError::Reason::Damaged);
        return std::move(*table);
    }

    QByteArray InsertSql() const {
        // An empty number of a point is a key like others.
        static const QHash<QString, QByteArray> keys{{"NrNum", "ifnull(?, 0)"}, {"Nr", "ifnull(?, '')"}};
        QByteArrayList values;
        for (const QString& column : fColumns) values += fTable == kPoints ? keys.value(column, "?") : "?";
        return "insert into " + platform::Quoted(fTable) + " values (" + values.join(',') + ')';
    }

    void Store(platform::Statement& insert, int row) try { insert.Run(); } catch (const DataError& e) {
        if (e.Why() != DataError::Reason::Duplicate) throw;
        const QString key = fTable == kPoints ? QStringLiteral("Nr") : QStringLiteral("ID");
        throw DataError(QStringLiteral("W tablicy %1 numer %2 powtarza się.")
                            .arg(fFile, platform::ToText(fRows.At(row, int(fColumns.indexOf(key))))),
                        DataError::Reason::Damaged);
    }

    // The numbers of deleted tasks are never given again: rows of theirs may be left.
    void KeepLastSerial() {
        if (fTable == kPoints) return;
        const QByteArray table = platform::Quoted(fTable), last = QByteArray::number(fRows.LastSerial());
        fTarget.Execute("insert into " + table + " (ID) values (" + last + "); delete from " + table);
    }

    QString fFile, fTable;
    QStringList fColumns;
    FormerTable fRows;
    Database& fTarget;
};

// The new file until it takes the place of the former one.
class Unfinished {
public:
    explicit Unfinished(const QString& former) : fFile(former + QStringLiteral(".nowy")) { Remove(); }
    ~Unfinished() { Remove(); }
    const QString& File() const { return fFile; }

private:
    void Remove() {  // also what a killed program has left
        for (const char* part : {"", "-journal"}) QFile::remove(fFile + QLatin1String(part));
    }
    const QString fFile;
};

DataError Failed(const char16_t* problem, const QString& file, const QString& why) {
    return DataError(QString::fromUtf16(problem).arg(QDir::toNativeSeparators(file), why));
}

// The table that was converted last has the name that the user is told. Others before it get numbers.
void Keep(const QString& file, const QString& kept) {
    const auto path = [](const QString& name) { return QFileInfo(name).filesystemFilePath(); };
    std::error_code error;
    if (std::filesystem::equivalent(path(file), path(kept), error)) return;  // a program was killed right after this
    int n = 2;
    while (QFileInfo::exists(kept + QString::number(n))) ++n;
    QFile before(kept);
    if (before.exists() && !before.rename(kept + QString::number(n)))
        throw Failed(u"Nie mogę zmienić nazwy pliku %1: %2", kept, before.errorString());
    if (const auto done = platform::KeepFile(file, kept); !done)
        throw Failed(u"Nie mogę zapisać pliku %1: %2", kept, done.error());
}

void Replace(const QString& file, const QString& finished) {
    const QString kept = file + kKept;
    Keep(file, kept);
    const auto done = platform::ReplaceFile(finished, file);
    if (done) return;
    QFile::remove(kept);
    throw Failed(u"Nie mogę zastąpić pliku %1: %2", file, done.error());
}

}  // namespace

bool IsFormerJob(const QString& folder) { return platform::IsFormerTable(FileOf(kPoints, folder)); }

QString WayBackToFormer(const QString& folder) {
    return QStringLiteral(
               "Obiekt %1 był zapisany przez dawną wersję programu. Ma teraz nową postać, której dawna wersja nie "
               "otworzy.\n\nDawne dane pozostały w jego folderze. Aby do nich wrócić, zamknij obiekt, usuń plik "
               "POINTS.DB i nadaj tę nazwę plikowi POINTS.DB.dawny. Stracisz wtedy to, co zapiszesz od tej chwili.")
        .arg(QDir::toNativeSeparators(folder));
}

void CheckClosedInFormer(const QString& folder) {
    if (!IsFormerJob(folder)) return;
    constexpr qint64 kDay = 24 * 60 * 60;
    for (const char* name : {"PDOXUSRS.LCK", "PARADOX.LCK"}) {
        const QFileInfo lock(platform::ExistingPath(folder + u'/' + QLatin1String(name)));
        // Left by a program that broke down, it grows old.
        if (!lock.exists() ||
            (lock.lastModified().secsTo(QDateTime::currentDateTime()) > kDay && !platform::IsLocked(lock.filePath())))
            continue;
        throw DataError(
            QStringLiteral("Obiekt %1 jest otwarty w dawnej wersji programu. Zamknij go tam. Jeżeli nikt go "
                           "nie używa, usuń z jego folderu plik %2.")
                .arg(QDir::toNativeSeparators(folder), lock.fileName()),
            DataError::Reason::Locked);
    }
}

void CopyFormerTables(const QString& folder, const QString& file) try {
    Database target(file);
    UpdateJobTables(target);
    std::vector<Transfer> transfers;
    int rows = 0;
    for (const Part& part : kParts) {
        const QString from = FileOf(part.table, folder);
        if (!QFileInfo::exists(from)) continue;
        rows += transfers.emplace_back(part, from, target).Count();
    }
    platform::Progress progress(QStringLiteral("Odczyt obiektu dawnej wersji"), rows);
    platform::Command command(target, platform::Command::Whole);
    const platform::LargeCache cache(target);
    for (Transfer& transfer : transfers) transfer.Run(progress);
    RunSqlScript(target, QStringLiteral("fitpoints.sql"));  // there were no rows yet
    command.Commit();
} catch (const DataError&) {
    CheckClosedInFormer(folder);  // what looks damaged may just be being written
    throw;
}

void ConvertFormerJob(const QString& folder) {
    const QString file = JobFile(folder), shown = QDir::toNativeSeparators(folder);
    CheckClosedInFormer(folder);
    for (const char* needed : {"MASTER", "DETAIL"})  // a base of points may do without, but its tasks may also be lost
        if (const QString table = FileOf(QLatin1String(needed), folder); !QFileInfo::exists(table))
            throw DataError(QStringLiteral("W folderze %1 nie ma pliku %2.").arg(shown, QFileInfo(table).fileName()),
                            DataError::Reason::Missing);
    const Unfinished finished(file);
    CopyFormerTables(folder, finished.File());
    CheckClosedInFormer(folder);  // nobody has opened it meanwhile
    Replace(file, finished.File());
}

}  // namespace fieldor
