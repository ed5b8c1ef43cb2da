#include "APPS/Fieldor/core/data/JobTables.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <iterator>

#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/data/Script.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"

namespace fieldor {
namespace {

using platform::Database;
using platform::DataError;

const QString kTables = QStringLiteral("POINTS.DB");

// The script at place n leads from version n to n + 1. An empty file has version 0.
const char* const kSteps[] = {"create4.sql",   "taskstate.sql", "rowstate.sql", "sharedjob.sql",
                              "givenarea.sql", "fitpoints.sql", "angleunit.sql"};

int Version(Database& db) {
    auto& read = db.Sql("pragma user_version");
    read.Step();
    const int version = int(read.Integer(0));
    read.Reset();
    return version;
}

void WriteOptionsOfProgram(const QString& folder) {
    TSetup setup;  // not the open job's
    ReadOptions(setup, platform::ProgramFile(kOptionsFile), OptionsFile::Program);
    if (const auto written = WriteOptions(setup, folder + u'/' + kOptionsFile); !written)
        throw DataError(QStringLiteral("Nie mogę zapisać opcji w folderze %1: %2").arg(folder, written.error()));
}

}  // namespace

QString JobFile(const QString& folder) {
    const QString shown = QDir::toNativeSeparators(folder);
    if (!QDir(folder).exists())
        throw DataError(QStringLiteral("Nie ma folderu %1.").arg(shown), DataError::Reason::Missing);
    const QString file = platform::ExistingPath(folder + u'/' + kTables);
    if (!QFileInfo(file).isFile())
        throw DataError(QStringLiteral("Folder %1 nie jest obiektem: nie ma w nim pliku %2.").arg(shown, kTables),
                        DataError::Reason::NotData);
    return file;
}

void RunSqlScript(Database& db, const QString& fileName) {
    QFile script(platform::ProgramFile(fileName));
    if (!script.exists()) script.setFileName(QStringLiteral(":/program/") + fileName);
    if (!script.open(QIODevice::ReadOnly))
        throw DataError(QStringLiteral("Nie mogę odczytać skryptu %1: %2").arg(fileName, script.errorString()));
    platform::RunScript(db, script.readAll());
}

void UpdateJobTables(Database& db) {
    const int present = int(std::size(kSteps)), version = Version(db);
    if (version > present)
        throw DataError(QStringLiteral("Plik %1 zapisała nowsza wersja programu. Ta wersja go nie otwiera; pozostał "
                                       "bez zmian.")
                            .arg(QDir::toNativeSeparators(db.File())),
                        DataError::Reason::NewerFormat);
    if (version == present || db.IsReadOnly()) return;
    platform::Command command(db, platform::Command::Whole);
    for (int step = version; step < present; ++step) RunSqlScript(db, QString::fromUtf8(kSteps[step]));
    db.Execute("pragma user_version=" + QByteArray::number(present));
    command.Commit();
}

void CreateJobTables(const QString& folder) {
    const QString file = platform::ExistingPath(folder + u'/' + kTables);
    if (QFileInfo(file).size() > 0)  // an empty one is what a broken creation leaves
        throw DataError(QStringLiteral("W folderze %1 jest już obiekt.").arg(QDir::toNativeSeparators(folder)));
    try {
        Database db(file);
        UpdateJobTables(db);
        WriteOptionsOfProgram(folder);
    } catch (...) {
        QFile::remove(file);
        throw;
    }
}

bool HasTable(Database& db, QStringView name) {
    auto& find = db.Sql("select 1 from sqlite_master where type = 'table' and name = ?1");
    const bool found = find.Bind(1, name).Step();
    find.Reset();
    return found;
}

bool HasCurrentFormat(const QString& folder) {
    Database db(JobFile(folder), Database::Access::ReadOnly);
    for (const platform::Column& column : db.Columns(QStringLiteral("POINTS")))
        if (column.name.compare(u"H2", Qt::CaseInsensitive) == 0) return true;
    return false;
}

}  // namespace fieldor
