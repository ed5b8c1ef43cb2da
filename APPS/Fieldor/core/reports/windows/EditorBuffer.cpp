#include <QDir>
#include <QHash>
#include <QRegularExpression>
#include <algorithm>
#include <set>
#include <stdexcept>

#include "APPS/Fieldor/core/reports/windows/FormerReport.h"
#include "APPS/Fieldor/core/reports/windows/TFEdytor.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;
using platform::Prompts;

namespace fieldor {
namespace {

// The line that names the job and the task.
QString TaskOf(const platform::RtfText& report) {
    for (const auto* part : {&report.header, &report.body})
        for (const platform::TextBlock& block : *part)
            if (const auto* line = std::get_if<platform::Paragraph>(&block);
                line && line->Text().startsWith(u"Obiekt "_s))
                return line->Text();
    return {};
}

// Which report of its task it is. The rest of the title may have been corrected: a number in brackets, or the method.
QString KindOf(const ReportBuffer::Entry& entry) {
    return entry.name.section(u" ["_s, 0, 0).section(u"  "_s, 0, 0).section(u' ', 0, 2);
}

// "Tachimetria [12]"; one of no task has no number.
QString NameOf(const ReportBuffer::Entry& entry, const QString& number) {
    return (entry.name.section(u" ["_s, 0, 0) + u' ' + number).simplified();
}

void TellReports(const QString& what, QStringList names) {
    constexpr qsizetype kMostNamed = 20;  // in a box
    if (names.isEmpty()) return;
    if (names.size() > kMostNamed) names = names.mid(0, kMostNamed) << u"... (razem %1)"_s.arg(names.size());
    Prompts::The().Tell(what + u":\n"_s + names.join(u'\n'), Prompts::Icon::Warning);
}

// Of tasks that were corrected and printed again: the former ones still lie in the buffer.
void TellRepeatedTasks(const std::vector<ReportBuffer::Entry>& entries, const std::vector<platform::RtfText>& reports) {
    QHash<QString, QByteArray> last;
    QStringList tasks;
    for (size_t i = 0; i < entries.size(); ++i) {
        const QString task = TaskOf(reports[i]), number = task.mid(task.lastIndexOf(u'['));
        if (number.size() <= 2 || entries[i].IsFormer()) continue;  // "[]" belongs to none
        const QByteArray& all = entries[i].report;
        const QByteArray report = all.mid(all.indexOf("Obiekt "));  // only the date stands before that
        const QByteArray former = std::exchange(last[task + KindOf(entries[i])], report);
        if (!former.isEmpty() && former != report) tasks << NameOf(entries[i], number);
    }
    tasks.removeDuplicates();
    TellReports(u"Z bufora wczytano różne raporty tych samych zadań. Usuń te sprzed poprawek"_s, tasks);
}

}  // namespace

// A report that the buffer does not take stays in the editor, unsaved.
void TFEdytor::DoBuforaBtnClick() {
    ReportBuffer::Entry report{BufferEntryName(RaportTitle, QDateTime::currentDateTime()), fText.ToRtf()};
    if (fIsFormer) report.BecomeFormer();
    const auto filed = fBuffer.File(
        report, [] { return Prompts::The().AskToLose(u"W buforze są raporty poprzedniej sesji, usunąć je?"_s); });
    if (!filed) {
        fText.SetModified(true);
        ShowEditor();
        throw std::runtime_error(filed.error().toStdString());
    }
    RaportTitle = report.name;
    fText.SetModified(false);
    Close();
}

// "[12]" is a task of the open job. Nothing: the report is of another job. One without a header may be of any.
std::optional<QString> TFEdytor::NumberInJob(const QString& task) const {
    const QString job = u"Obiekt %1 ["_s.arg(QDir::toNativeSeparators(fJobFolder()));
    if (!task.isEmpty() && !task.startsWith(job)) return {};
    return task.mid(job.size() - 1);
}

bool TFEdytor::IsDeleted(const QString& number) const {
    return number.size() > 2 && HasTask && !HasTask(number.mid(1).chopped(1).toLongLong());
}

// Nobody can print those of deleted tasks again. Whoever types a wrong task anew has the reports of both.
void TFEdytor::TellWhichToDelete(const std::vector<ReportBuffer::Entry>& entries,
                                 const std::vector<platform::RtfText>& reports) const {
    QStringList former, deleted;
    for (size_t i = 0; i < entries.size(); ++i) {
        const auto number = NumberInJob(TaskOf(reports[i]));
        if (number && IsDeleted(*number))
            deleted << *number;
        else if (entries[i].IsFormer())
            former << entries[i].name.simplified();
    }
    TellReports(u"Z bufora wczytano raporty sprzed poprawek. Usuń je, a jeżeli nie ma nowszych, wydrukuj ponownie"_s,
                former);
    deleted.removeDuplicates();
    if (!deleted.isEmpty())
        Prompts::The().Tell(
            u"Z bufora wczytano raporty skasowanych zadań: %1. Usuń je, jeżeli są błędne"_s.arg(deleted.join(u' ')),
            Prompts::Icon::Warning);
}

TFEdytor::Filed TFEdytor::ReadFiled(const platform::RtfText& report) {
    static const QRegularExpression betweenWords(u"[\\s|()=]+"_s);
    Filed filed{TaskOf(report), {}};
    for (const QString& word : PlainText(report.body, u" ").split(betweenWords, Qt::SkipEmptyParts)) {
        const QStringList parts = word.split(u',');  // "1,2,3", but also "12,OGR" and "1000,50"
        filed.words << word;
        filed.words += QSet(parts.begin(), parts.size() == 2 ? parts.begin() + 1 : parts.end());
    }
    return filed;
}

// A list of points is of no task. The one that was printed again has all points of the former one that are still there.
bool TFEdytor::IsPrintedAgain(const Filed& former, const Filed& now) const {
    return std::ranges::none_of(
        former.words, [&](const QString& word) { return !now.words.contains(word) && HasPoint && HasPoint(word); });
}

// Those of other jobs may lie there for days. Who was told to print reports again and to compute first hears of all of
// them after that, but of none that was printed since.
QStringList TFEdytor::FindInBuffer(const Report::Words& such) {
    struct Named {
        QString name, kind;
        Filed filed;
        bool isFormer, isShown;
    };
    std::vector<Named> reports;  // the last one of each
    std::vector<ReportBuffer::Entry> former;
    auto read = std::exchange(fFiled, {});
    for (const ReportBuffer::Entry& entry : fBuffer.ReadWhatIsWhole().entries) {
        const size_t hash = qHash(entry.report);
        if (!read.contains(hash)) read[hash] = ReadFiled(platform::ReadRtf(entry.report).value_or(platform::RtfText()));
        const Filed filed = fFiled[hash] = read.value(hash);
        const std::optional<QString> number = NumberInJob(filed.task);
        if (!number || IsDeleted(*number)) continue;  // nobody can print that again
        const bool isOfTask = number->size() > 2, isShown = such(filed.words);
        if (isShown && !entry.IsFormer()) former.push_back(entry);
        const QString kind = KindOf(entry);
        std::erase_if(reports, [&](const Named& report) {
            return report.kind == kind && report.filed.task == filed.task &&
                   (isOfTask || (report.isFormer && IsPrintedAgain(report.filed, filed)));
        });
        reports.push_back({NameOf(entry, isOfTask ? *number : QString()), kind, filed, entry.IsFormer(), isShown});
    }
    if (!former.empty()) fBuffer.MarkAsFormer(former);
    if (std::ranges::none_of(reports, &Named::isShown)) return {};
    QStringList found;
    for (const Named& report : reports)
        if (report.isShown || report.isFormer) found << report.name;
    found.removeDuplicates();
    return found;
}

QStringList TFEdytor::FiledWith(const Report::Words& such) {
    QStringList found = FindInBuffer(such);
    const Filed inSight = isVisible() ? ReadFiled(fText.Content()) : Filed();
    if (!NumberInJob(inSight.task) || !such(inSight.words)) return found;
    fIsFormer = true;
    return found << u"raport w edytorze"_s;
}

// Those that their tasks would print otherwise by now, for whatever reason.
void TFEdytor::FindFormer(std::vector<ReportBuffer::Entry>& entries, const std::vector<platform::RtfText>& reports) {
    if (!PrintNow) return;
    const auto taskOf = [&](size_t i) {  // 0: none that can print it again
        const QString number = NumberInJob(TaskOf(reports[i])).value_or(QString());
        const bool isOfTask = number.size() > 2 && !entries[i].IsFormer() && !IsDeleted(number);
        return isOfTask ? number.mid(1).chopped(1).toLongLong() : 0;
    };
    std::set<std::int64_t> tasks;
    for (size_t i = 0; i < entries.size(); ++i) tasks.insert(taskOf(i));
    tasks.erase(0);
    if (tasks.empty()) return;
    const ReportsOfTasks now = PrintNow({tasks.begin(), tasks.end()});
    std::vector<ReportBuffer::Entry> former;
    for (size_t i = 0; i < entries.size(); ++i) {
        const auto [begin, end] = now.equal_range(taskOf(i));
        if (std::none_of(begin, end, [&](const auto& report) { return IsFormerOf(report.second, reports[i].body); }))
            continue;
        former.push_back(entries[i]);
        entries[i].BecomeFormer();
    }
    if (!former.empty()) fBuffer.MarkAsFormer(former);
}

void TFEdytor::LoadEntries(std::vector<ReportBuffer::Entry> entries) {
    std::vector<platform::RtfText> reports;
    for (const auto& entry : entries) {
        auto report = platform::ReadRtf(entry.report);
        if (!report) throw std::runtime_error((entry.name + u": "_s + report.error()).toStdString());
        reports.push_back(std::move(*report));
    }
    FindFormer(entries, reports);
    Replace([&] { fText.Take(fText.Page(), reports); });
    fIsFormer = std::ranges::any_of(entries, &ReportBuffer::Entry::IsFormer);
    TellWhichToDelete(entries, reports);
    TellRepeatedTasks(entries, reports);
}

void TFEdytor::Wczytaj() {
    if (!fBuffer.Exists()) return Prompts::The().Tell(u"Bufor jest pusty"_s);
    ClearText();
    const ReportBuffer::Readable readable = fBuffer.ReadWhatIsWhole();
    LoadEntries(readable.entries);
    if (!readable.damage.isEmpty()) throw std::runtime_error(readable.damage.toStdString());
}

void TFEdytor::Kasuj() {
    if (!Prompts::The().AskToLose(u"Na pewno skasować wszystkie raporty z bufora?"_s)) return;
    if (const auto deleted = fBuffer.Delete(); !deleted) throw std::runtime_error(deleted.error().toStdString());
}

TBuforListDlg& TFEdytor::BuforList() {
    if (!fBufferList) fBufferList = new TBuforListDlg(fBuffer, this);
    fBufferList->Fill();
    return *fBufferList;
}

void TFEdytor::PokazNaglowki() {
    if (!fBuffer.Exists()) return Prompts::The().Tell(u"Bufor jest pusty"_s);
    TBuforListDlg& list = BuforList();
    if (list.ShowModal() != ModalResult::Ok) return;
    ClearText();
    const auto all = fBuffer.Read();
    if (!all) throw std::runtime_error(all.error().toStdString());
    if (int(all->size()) < list.Count()) throw std::runtime_error("Bufor raportów zmienił się w międzyczasie");
    std::vector<ReportBuffer::Entry> chosen;
    for (const int place : list.Ticked()) chosen.push_back(all->at(place));
    LoadEntries(chosen);
}

void TFEdytor::UsunNiezaznaczone() {
    if (!fBuffer.Exists()) return Prompts::The().Tell(u"Bufor jest pusty"_s);
    TBuforListDlg& list = BuforList();
    list.SetAction(u"Usuń"_s);
    const ModalResult result = list.ShowModal();
    list.SetAction(u"Wczytaj"_s);
    if (result == ModalResult::Ok) list.UsunNiezaznaczone();
}

}  // namespace fieldor
