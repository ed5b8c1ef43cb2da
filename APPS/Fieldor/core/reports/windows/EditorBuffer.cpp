#include <QDir>
#include <stdexcept>

#include "APPS/Fieldor/core/reports/windows/TFEdytor.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;
using platform::Prompts;

namespace fieldor {
namespace {

void TellReports(const QString& what, QStringList names) {
    constexpr qsizetype kMostNamed = 20;  // in a box
    if (names.isEmpty()) return;
    if (names.size() > kMostNamed) names = names.mid(0, kMostNamed) << u"... (razem %1)"_s.arg(names.size());
    Prompts::The().Tell(what + u":\n"_s + names.join(u'\n'), Prompts::Icon::Warning);
}

// Older versions have written the origin only where the user reads it. Several reports in one have no common one.
QString OriginIn(const platform::RtfText& report) {
    QStringList origins, titles;
    for (const auto* part : {&report.header, &report.body})
        for (const platform::TextBlock& block : *part)
            if (const auto* line = std::get_if<platform::Paragraph>(&block)) {
                const QString text = line->Text();
                if (text.startsWith(u"Obiekt "_s)) origins << QDir::fromNativeSeparators(text.mid(7));
                if (line->format.alignment() & Qt::AlignHCenter && !text.isEmpty()) titles << text;
            }
    return origins.size() == 1 && titles.size() == 1 ? origins.front() : QString();
}

std::expected<platform::RtfText, QString> ReadFiled(const ReportBuffer::Entry& entry) {
    auto text = platform::ReadRtf(entry.report);
    if (text && text->subject.isEmpty()) text->subject = OriginIn(*text);
    return text;
}

}  // namespace

// A report that the buffer does not take stays in the editor, unsaved.
void TFEdytor::DoBuforaBtnClick() {
    platform::RtfText text = fText.Content();
    text.subject = JointOrigin(fReports);
    const ReportBuffer::Entry report{BufferEntryName(RaportTitle, QDateTime::currentDateTime()),
                                     platform::WriteRtf(text)};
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

// Of each once, before it leaves the editor.
void TFEdytor::TellFormer() {
    using enum ReportState;
    static const std::pair<ReportState, QString> kTold[] = {
        {Former,
         u"W edytorze są raporty niezgodne z obiektem. Usuń je, a jeżeli nie ma nowszych, wydrukuj ponownie. Jeżeli to "
         "nie pomoże, popraw w zadaniach punkty, które w bazie zmieniono lub usunięto"_s},
        {OfDeletedTask, u"W edytorze są raporty skasowanych zadań. Usuń je, jeżeli są błędne"_s},
        {OfOtherJob,
         u"Raportów innych obiektów nie sprawdzono. Jeżeli poprawiono w nich coś po wydruku, otwórz obiekt "
         "i wczytaj bufor ponownie"_s}};
    std::vector<ReportState> states;
    TellOutdatedIn([&] { states = Check(fReports); });
    for (const auto& [state, what] : kTold) {
        QStringList names;
        for (size_t i = 0; i < fReports.size(); ++i) {
            FiledReport& report = fReports[i];
            if (states[i] != state || std::exchange(report.isTold, true)) continue;
            names << (state == OfOtherJob ? report.text.subject.section(u" ["_s, 0, -2) : report.name.simplified());
        }
        names.removeDuplicates();
        TellReports(what, names);
    }
}

void TFEdytor::LoadEntries(const std::vector<ReportBuffer::Entry>& entries) {
    Reports reports;
    std::vector<platform::RtfText> texts;
    for (const auto& entry : entries) {
        auto text = ReadFiled(entry);
        if (!text) throw std::runtime_error((entry.name + u": "_s + text.error()).toStdString());
        std::ranges::move(PartsOf({entry.name, *text}), std::back_inserter(reports));
        texts.push_back(std::move(*text));
    }
    Replace([&] { fText.Take(fText.Page(), texts); });
    fReports = std::move(reports);
    TellFormer();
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
    const auto entries = fBuffer.ReadWhatIsWhole().entries;
    Reports reports;
    std::vector<ReportBuffer::Entry> holders;
    for (const auto& entry : entries) {
        std::ranges::move(PartsOf({entry.name, ReadFiled(entry).value_or(platform::RtfText())}),
                          std::back_inserter(reports));
        holders.resize(reports.size(), entry);
    }
    const std::vector<ReportState> states = Check(reports);
    fBufferList->Former.clear();
    for (size_t i = 0; i < reports.size(); ++i)
        if (states[i] == ReportState::Former) fBufferList->Former.push_back(holders[i]);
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
