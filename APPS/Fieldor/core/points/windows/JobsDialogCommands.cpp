#include "APPS/Fieldor/core/points/windows/JobsDialog.h"

#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>

#include "APPS/Fieldor/core/data/FormerJob.h"
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/data/JobLock.h"
#include "APPS/Fieldor/core/pointlist/AllPoints.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {

using platform::DataError;
using platform::Prompts;

namespace {

constexpr int kLongPath = 50;

QString OwnName(const QString& folder) { return QFileInfo(folder).fileName(); }

void Tell(const std::expected<void, QString>& done, TMesg& mesg) {
    if (!done) mesg.error(done.error());
}

}  // namespace

// --- working on jobs

// Or the open one lies in that folder.
bool TDlgObiekty::IsOpenJob(const QString& folder) const {
    const QString path = QFileInfo(folder).canonicalFilePath();
    return fSession.HasJob() && !path.isEmpty() &&
           (QFileInfo(fSession.Job().Folder()).canonicalFilePath() + u'/').startsWith(path + u'/');
}

// Its windows go on writing into the files that they have open, wherever these are by now.
bool TDlgObiekty::RefuseOpenJob(const QString& folder) const {
    if (IsOpenJob(folder))
        fSession.Mesg().error(
            QStringLiteral("Obiekt %1 jest teraz otwarty").arg(QDir::toNativeSeparators(fSession.Job().Folder())));
    return IsOpenJob(folder);
}

QString TDlgObiekty::SelectedJob() const {
    const QString folder = Selected();
    if (folder.isEmpty()) throw platform::Abort();
    if (!IsJob(folder))
        throw DataError(QDir::toNativeSeparators(folder) + QStringLiteral(" to nie jest obiekt Tachyra"));
    return folder;
}

void TDlgObiekty::Create() {
    const auto answer = Prompts::The().Input(QStringLiteral("Nazwa obiektu"), QStringLiteral("Nazwa"));
    if (!answer) return;
    const QString name = answer->trimmed(), path = QDir(fFolder).filePath(name);
    if (path.size() > kLongPath)
        fSession.Mesg().warning(QStringLiteral("Za długa nazwa, mogą być problemy z bazą danych - ") +
                                QDir::toNativeSeparators(path));
    const auto made = CreateJob(fFolder, name);
    if (!made) return fSession.Mesg().error(made.error());
    GoTo(fFolder, *made);
    OKBtn->setFocus();
}

void TDlgObiekty::Delete() {
    const QString folder = SelectedJob();
    QString question = QStringLiteral("Usunąć obiekt [%1]? (do kosza)").arg(QDir::toNativeSeparators(folder));
    if (const QStringList others = JobsWithin(folder); !others.isEmpty())
        question += u'\n' + ForBox(NamePoints(u"Uwaga! Trafią tam też obiekty z jego podkatalogów", others));
    if (!Prompts::The().AskToLose(question)) return;
    const QString open = IsOpenJob(folder) ? fSession.Job().Folder() : QString();
    if (!open.isEmpty() && !fSession.CloseJob()) return;
    Memo->document()->setModified(false);
    const auto gone = DeleteJob(folder);
    Tell(gone, fSession.Mesg());
    if (!gone && !open.isEmpty()) fSession.OpenJob(open);
    Refresh();
}

void TDlgObiekty::Rename() {
    const QString folder = SelectedJob();
    if (RefuseOpenJob(folder)) return;
    const auto answer = Prompts::The().Input(QStringLiteral("Zmiana nazwy obiektu"), QStringLiteral("Podaj nową nazwę"),
                                             QDir::toNativeSeparators(folder));
    if (!answer || answer->trimmed().isEmpty()) return;
    const QString target = FullPath(*answer);
    if (target == folder) return;
    SaveChangedDescription();
    const auto renamed = RenameJob(folder, target);
    Tell(renamed, fSession.Mesg());
    const QString job = renamed ? target : folder;
    GoTo(QFileInfo(job).path(), job);
}

// A name alone stands for a folder of the list.
QString TDlgObiekty::FullPath(const QString& typed) const {
    return QDir::cleanPath(QDir(fFolder).absoluteFilePath(QDir::fromNativeSeparators(typed.trimmed())));
}

void TDlgObiekty::CopyTo() {
    const QString folder = SelectedJob();
    const auto answer = Prompts::The().Input(QStringLiteral("Kopiowanie"), QStringLiteral("Nazwa obiektu docelowego"),
                                             QDir::toNativeSeparators(folder) + QStringLiteral("-kopia"));
    if (answer && !answer->trimmed().isEmpty()) Copy(folder, FullPath(*answer), {});
}

void TDlgObiekty::CopyFrom() {
    const auto source = AskForJob();
    if (!source) return;
    Copy(*source, QDir(fFolder).filePath(OwnName(*source)),
         QStringLiteral("\r\nUwaga! Jeżeli go skopiujesz, zamażesz dane w istniejącym obiekcie!"));
}

void TDlgObiekty::Copy(const QString& source, const QString& target, const QString& warning) {
    if (RefuseOpenJob(target)) return;
    if (target == source)
        throw DataError(
            QStringLiteral("Nie skopiowano: zaznaczony jest obiekt docelowy %1").arg(QDir::toNativeSeparators(target)));
    const QString question =
        QStringLiteral("Obiekt %1 już istnieje, kontynuować ?").arg(QDir::toNativeSeparators(target)) + warning;
    if (IsJob(target) && !Prompts::The().AskToLose(question)) return;
    SaveChangedDescription();
    Tell(CopyJob(source, target), fSession.Mesg());
    GoTo(fFolder, Selected());
}

void TDlgObiekty::Upgrade() {
    const QString folder = Selected();
    if (!Valid || !Prompts::The().AskToLose(QStringLiteral("Uaktualnić strukturę obiektu do najnowszej wersji?")))
        return;
    QString why;
    try {
        const bool isFormer = IsFormerJob(folder);
        if (isFormer || !HasCurrentFormat(folder)) {
            const JobLock lock = LockJob(folder);
            if (!lock) throw DataError(lock.error());
            if (isFormer) {
                ConvertFormerJob(folder);
                return Prompts::The().Tell(WayBackToFormer(folder));
            }
            platform::Database job(JobFile(folder));
            return UpdateJobTables(job);
        }
    } catch (const DataError& e) {
        why = QStringLiteral("\r (%1)").arg(QString::fromUtf8(e.what()));
    }
    fSession.Mesg().error(QStringLiteral("Ta baza już jest w formacie nowej wersji lub wystąpił błąd bazy danych") +
                          why);
}

void TDlgObiekty::ShowFolder() {
    if (!platform::OpenFile(Selected())) throw DataError(QStringLiteral("Nie mogę wyświetlić katalogu ") + Selected());
}

void TDlgObiekty::NameToClipboard() { QApplication::clipboard()->setText(OwnName(Selected())); }

// --- searching

void TDlgObiekty::FindByName() {
    Find(QStringLiteral("Szukaj obiektu"), QStringLiteral("Podaj nazwę obiektu (lub jej fragment)"),
         QStringLiteral("Szukac dalej?"), [](const QString& folder) { return OwnName(folder); });
}

void TDlgObiekty::FindByDescription() {
    Find(QStringLiteral("Szukaj obiektu po opisie"), QStringLiteral("Podaj fragment opisu obiektu"),
         QStringLiteral("Szukać dalej?"), JobDescription);
}

void TDlgObiekty::Find(const QString& title, const QString& prompt, const QString& goOn,
                       QString (*text)(const QString&)) {
    const auto part = Prompts::The().Input(title, prompt);
    if (!part) return;
    bool found = false;
    for (int row = 0; row < Lista->count(); ++row) {
        if (!text(Lista->item(row)->data(Qt::UserRole).toString()).contains(*part, Qt::CaseInsensitive)) continue;
        found = true;
        Lista->setCurrentRow(row);
        if (!Prompts::The().AskYesNo(goOn)) return;
    }
    if (!found) fSession.Mesg().msg(QStringLiteral("Nie znaleziono"));
}

// --- the points of all jobs as text

void TDlgObiekty::Report() {
    const QString proposed = QDir(platform::PathOf(platform::SpecialFolder::Documents)).filePath("export.txt");
    const auto answer =
        Prompts::The().Input(QStringLiteral("Export"), QStringLiteral("Podaj nazwe pliku do zapisu raportu"),
                             QDir::toNativeSeparators(proposed));
    if (!answer || answer->trimmed().isEmpty()) return;
    const QFileInfo file(FullPath(*answer));
    const QString base = file.path() + u'/' + file.completeBaseName();
    struct Listing {
        QString path;
        int decimals;  // of the height; -1: without it
        QString text = {};
    } listings[] = {{file.filePath(), -1}, {base + QStringLiteral(".h1"), 1}, {base + QStringLiteral(".h2"), 2}};
    if (std::any_of(std::begin(listings), std::end(listings), [](const Listing& l) { return QFile::exists(l.path); }) &&
        !Prompts::The().AskToLose(QStringLiteral("Plik %1 już istnieje, zastąpić go ?").arg(*answer)))
        return;

    const platform::NumberStyle style = fSession.Format().Style();
    const MessageMode collected(fSession.Mesg(), TMsgType::mtWsad);
    for (int row = 0; row < Lista->count(); ++row) {
        const QString folder = Lista->item(row)->data(Qt::UserRole).toString();
        try {
            PointBase job(folder);
            std::vector<Punkt> points = AllPoints(job.Database());
            TSetup ofJob;
            ReadOptions(ofJob, platform::ExistingPath(job.Folder() + u'/' + kOptionsFile));
            KeepPlaced(points, ofJob, fSession.Mesg());
            for (const Punkt& point : points) {
                const auto value = [&](double v, int decimals) {
                    return u' ' + platform::FixedNumber(v, decimals, style);
                };
                const QString line = point.Nr + u'#' + OwnName(folder) + value(point.X, 2) + value(point.Y, 2);
                for (Listing& listing : listings)
                    listing.text +=
                        line +
                        (listing.decimals < 0 || !point.HasHeight() ? QString() : value(point.H, listing.decimals)) +
                        u'\n';
            }
        } catch (const DataError& e) {
            const QString shown = QDir::toNativeSeparators(folder);
            Prompts::The().Tell(IsJob(folder) ? shown + QStringLiteral(" pominięto: ") + QString::fromUtf8(e.what())
                                              : shown + QStringLiteral(" to nie jest obiekt Tachyra"));
        }
    }
    for (const Listing& listing : listings)
        if (const auto written = platform::WriteTextFile(listing.path, listing.text); !written)
            throw DataError(listing.path + QStringLiteral(": ") + written.error());
}

}  // namespace fieldor
