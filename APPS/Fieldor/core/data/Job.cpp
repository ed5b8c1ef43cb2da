#include "APPS/Fieldor/core/data/Job.h"

#include <QDir>

#include "APPS/Fieldor/core/data/FormerJob.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Files.h"

namespace fieldor {

void StampDate(platform::Table& tasks) {
    platform::Field& first = tasks[u"DATA"];
    (first.IsNull() ? first : tasks[u"DATA_M"]).Set(QDate::currentDate());
}

Job::Job(const QString& folder, JobSource::Purpose purpose)
    : fFolder(folder),
      fSource(folder, purpose),
      fDb(fSource.File(), fSource.Access()),
      TablePkt(fDb, QStringLiteral("POINTS")),
      TabSt(fDb, QStringLiteral("MASTER")),
      TabObs(fDb, QStringLiteral("DETAIL")),
      InsTable(fDb, QStringLiteral("DETAIL")),
      TabArea(fDb, QStringLiteral("AREA")) {
    OpenJobTables();
    TablePktOsn = RememberedBase(fFolder);  // one that is gone is no reason to refuse the job
}

QString Job::File(const QString& name) const { return platform::ExistingPath(fFolder + u'/' + name); }

QString Job::FileToWrite(const QString& name) const {
    if (IsReadOnly()) throw platform::DataError::OnlyRead();
    return File(name);
}

void Job::OpenJobTables() {
    if (fDb.Columns(TablePkt.Name()).empty())
        throw platform::DataError(QStringLiteral("Plik %1 nie zawiera punktów: to nie jest obiekt.")
                                      .arg(QDir::toNativeSeparators(fDb.File())),
                                  platform::DataError::Reason::NotData);
    UpdateJobTables(fDb);
    TablePkt.SetOrder("NrNum, Nr");
    TabObs.SetMaster(TabSt, QStringLiteral("Master"));
    TabSt.NewRecord = [this] {
        TabSt[u"Type"].Set(QStringLiteral("STN"));
        TabSt[u"Typ1"].Set(0);  // slope distances
        TabSt[u"Typ2"].Set(0);  // readings of the vertical circle
        SetStateOf(TabSt, kMadePoints, QVariantMap());
    };
    TabSt.BeforePost = [this] { StampDate(TabSt); };
    if (!IsReadOnly()) platform::Query(fDb, "delete from DETAIL where Master is null").Execute();
    for (platform::Table* table : {&TablePkt, &TabSt, &TabObs, &InsTable, &TabArea}) table->Open();
}

// A job of a former version is read as a copy. Once it has its new form, the copy would hide what is stored there.
static std::unique_ptr<PointBase> UpToDate(std::unique_ptr<PointBase> base) try {
    if (!base || !base->IsCopy() || IsFormerJob(base->Folder())) return base;
    return std::make_unique<PointBase>(base->Folder());
} catch (const platform::DataError&) {
    return base;
}

void Job::KeepBases(Job& before) {
    if (!TablePktOsn) TablePktOsn = UpToDate(std::move(before.TablePktOsn));
    TablePktOsn1 = UpToDate(std::move(before.TablePktOsn1));
}

}  // namespace fieldor
