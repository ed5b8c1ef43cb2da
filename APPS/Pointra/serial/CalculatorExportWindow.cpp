#include "APPS/Pointra/serial/CalculatorExportWindow.h"

#include "APPS/Pointra/serial/CalculatorSendingWindow.h"
#include "APPS/Pointra/window/Dialog.h"
#include "COMMON/Misc/controls/Dialogs.h"
#include "COMMON/Misc/controls/TextReport.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace pointra {
namespace {

using enum CalculatorKind;

const QString kProgram = u"program geodezyjny"_s, kSection = u"Calculator"_s;

// These questions throw Abort when the user cancels.
int AskCapacity(int count) {
    const QString prompt =
        u"Podaj pojemność zbioru punktów w kalkulatorze (od %1 do %2)"_s.arg(count).arg(kMostListedPoints);
    for (;;) {
        const auto answer = Prompts::The().Input(u"Pojemność zbioru"_s, prompt,
                                                 QString::number(std::min(count + 50, kMostListedPoints)));
        if (!answer) throw platform::Abort();
        const auto capacity = platform::ReadInt(*answer);
        if (!capacity) throw std::invalid_argument(u"\"%1\" nie jest liczbą całkowitą."_s.arg(*answer).toStdString());
        if (*capacity >= count && *capacity <= kMostListedPoints) return *capacity;
    }
}

QString AskNumber(const QString& title, const QString& prompt, const QString& proposed) {
    if (const auto answer = Prompts::The().Input(title, prompt, proposed)) return answer->trimmed();
    Prompts::The().Tell(u"Eksport punktów został przerwany."_s);
    throw platform::Abort();
}

// Gives each point a number that the calculator takes and that no other has.
class Numbering {
public:
    explicit Numbering(CalculatorKind kind) : fKind(kind) {}

    CalculatorPoint PointOf(const RowToSend& row) {
        QString text = row.Nr;
        while (const auto other = Objection(row, text)) text = *other;
        if (text != row.Nr) Changes << row.Nr + u" -> "_s + text;
        const double number = *platform::ReadNumber(text);
        fTaken[number] = row.Nr;
        return {row.Row, number, misc::StrToFloatLoose(row.X), misc::StrToFloatLoose(row.Y)};
    }

    QStringList Changes;

private:
    // The user's next try; nothing when this one will do.
    std::optional<QString> Objection(const RowToSend& row, const QString& text) const {
        const QString head = u"lp=%1:Nr "_s.arg(row.Row);
        const double number = platform::ReadNumber(text).value_or(0);
        if (!IsCalculatorNumber(number, fKind))
            return AskNumber(head + row.Nr + u" nieakceptowalny przez "_s + kProgram,
                             HasShortNumbers(fKind) ? u"Wpisz inny numer z zakresu: 0.01-9999.98"_s
                                                    : u"Wpisz inny numer większy od zera"_s,
                             ProposedCalculatorNumber(text, fKind));
        if (const auto owner = fTaken.find(number); owner != fTaken.end())
            return AskNumber(head + text + u" jest zajęty dla "_s + owner->second,
                             u"Wpisz inny nr dla "_s + row.Nr + u':', text);
        return std::nullopt;
    }

    const CalculatorKind fKind;
    std::map<double, QString> fTaken;
};

// A calculator has no empty value, and a packed list adds coordinates to other figures, which a minus would change.
std::vector<RowToSend> Expressible(const std::vector<RowToSend>& rows, CalculatorKind kind) {
    const auto fits = [kind](const QString& cell) {
        return misc::IsFloatText(cell) && (kind != PackedLists || misc::StrToFloatLoose(cell) >= 0);
    };
    std::vector<RowToSend> taken;
    QStringList left;
    for (const RowToSend& row : rows) {
        if (fits(row.X) && fits(row.Y))
            taken.push_back(row);
        else
            left << row.Nr;
    }
    constexpr int kNamed = 30;
    if (left.size() > kNamed) left = left.first(kNamed) << u"... (+%1)"_s.arg(left.size() - kNamed);
    if (!left.isEmpty())
        Prompts::The().Tell(u"Pominięto punkty bez współrzędnych, które kalkulator może przyjąć: "_s + left.join(u", "),
                            Prompts::Icon::Warning);
    return taken;
}

std::span<const RowToSend> WithinLimit(std::span<const RowToSend> rows, CalculatorKind kind) {
    const size_t limit = kind == Program ? kMostProgramPoints : kMostListedPoints;
    if (rows.size() <= limit) return rows;
    Prompts::The().Tell(
        u"Zbyt wiele punktów do wyeksportowania. Pominięto punkty od L.p.=%1"_s.arg(rows[limit - 1].Row + 1),
        Prompts::Icon::Warning);
    return rows.first(limit);
}

QByteArray ProgramImage(const std::vector<CalculatorPoint>& points) {
    const CalculatorProgram program = CalculatorProgramOf(points);
    if (!program.HasAllPoints &&
        !Prompts::The().AskToLose(
            u"Zbyt wiele punktów do wyeksportowania (za duży plik danych). Czy mam kontynuować"_s))
        throw platform::Abort();
    return program.Image;
}

void Save(const QByteArray& bytes, const QString& path) {
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.commit())
        throw std::runtime_error(u"Nie można zapisać pliku %1: %2"_s.arg(path, file.errorString()).toStdString());
}

QStringList ChangesReport(const QStringList& changes, const QString& file) {
    if (changes.isEmpty()) return {};
    return QStringList{u"W czasie eksportu do pliku "_s + file +
                           u" konieczna była zamiana numerów dla %1 punktów."_s.arg(changes.size()),
                       u"Zmieniono następujące punkty:"_s, u"stary nr -> nowy nr"_s} +
           changes;
}

void ShowReport(const QString& title, const QStringList& lines) {
    misc::TtxtreportF report;
    report.setWindowTitle(title);
    report.Memo1->setPlainText(lines.join(u'\n'));
    report.ShowModal();
}

}  // namespace

TCasExpFrm::TCasExpFrm(std::vector<RowToSend> rows, Link link)
    : fRows(std::move(rows)), fLink(std::move(link)), ComboBox1(new QComboBox) {
    setWindowTitle(u"Eksport do kalkulatora Casio"_s);
    ComboBox1->setObjectName(u"ComboBox1"_s);
    ComboBox1->addItems({u"CFX9850/Algebra FX (%1 v3)"_s.arg(kProgram), u"CFX9850/Algebra FX (%1 v2)"_s.arg(kProgram),
                         u"FX9700"_s, u"FX9860/GRAPH 85 SD"_s});
    auto* start = Named<QPushButton>("Button2", u"Eksportuj..."_s);
    auto* cancel = Named<QPushButton>("Button3", u"Anuluj"_s);
    platform::OnClick(start, [this] { Export(); });
    SetResultOf(cancel, platform::ModalResult::Cancel);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(start);
    buttons->addWidget(cancel);

    auto* column = new QVBoxLayout(this);
    column->addWidget(new QLabel(u"model kalkulatora (wersja programu):"_s));
    column->addWidget(ComboBox1);
    column->addWidget(Destinations());
    column->addWidget(LinkProgramSettings());
    column->addLayout(buttons);

    ComboBox1->setCurrentIndex(std::clamp(misc::AppIniReadInteger(kSection, u"Model"_s), 0, ComboBox1->count() - 1));
    ComboBox1Change();
    connect(ComboBox1, &QComboBox::currentIndexChanged, this, &TCasExpFrm::ComboBox1Change);
    OnClose = [this] { misc::AppIniWriteInteger(kSection, u"Model"_s, ComboBox1->currentIndex()); };
}

QGroupBox* TCasExpFrm::Destinations() {
    RadioButtonTransmit = Named<QRadioButton>("RadioButtonTransmit", u"Eksport bezpośredni do portu COM"_s);
    RadioButtonDirectExport =
        Named<QRadioButton>("RadioButtonDirectExport", u"Eksport bezpośredni do FA-123 / FA-124"_s);
    RadioButtonSaveToFile = Named<QRadioButton>("RadioButtonSaveToFile", u"Eksport do pliku"_s);
    ComboBoxPort = NewPortList(u"ComboBoxPort"_s);
    auto* group = new QGroupBox(u"Wybierz rodzaj eksportu"_s);
    auto* form = new QFormLayout(group);
    form->addRow(RadioButtonTransmit, ComboBoxPort);
    form->addRow(RadioButtonDirectExport);
    form->addRow(RadioButtonSaveToFile);
    RadioButtonDirectExport->setChecked(true);
    return group;
}

QGroupBox* TCasExpFrm::LinkProgramSettings() {
    Label2 = new QLabel(misc::AppIniReadString(u"PATH"_s, u"fa123"_s, u"c:\\FA-123"_s));
    Label2->setObjectName(u"Label2"_s);
    Label2->setTextFormat(Qt::PlainText);
    auto* change = Named<QPushButton>("Button1", u"Zmień..."_s);
    platform::OnClick(change, [this] { ChooseLinkFolder(); });
    auto* group = new QGroupBox(u"Ustawienia FA123 / FA-124"_s);
    auto* grid = new QGridLayout(group);
    grid->addWidget(new QLabel(u"folder programu FA-123 / FA-124:"_s), 0, 0);
    grid->addWidget(Label2, 1, 0);
    grid->addWidget(change, 1, 1);
    grid->setColumnStretch(0, 1);
    return group;
}

CalculatorKind TCasExpFrm::Kind() const { return CalculatorKind(ComboBox1->currentIndex()); }

void TCasExpFrm::ComboBox1Change() {
    const bool byPort = Kind() == Program, byLinkProgram = Kind() == Lists || Kind() == PackedLists;
    RadioButtonTransmit->setEnabled(byPort);
    ComboBoxPort->setEnabled(byPort);
    RadioButtonDirectExport->setEnabled(byLinkProgram);
    if (RadioButtonSaveToFile->isChecked()) return;
    (byPort ? RadioButtonTransmit : byLinkProgram ? RadioButtonDirectExport : RadioButtonSaveToFile)->setChecked(true);
}

void TCasExpFrm::ChooseLinkFolder() {
    const QString folder = misc::BrowseForFolder(u"Folder programu FA-123 / FA-124"_s, Label2->text());
    if (folder.isEmpty()) return;
    Label2->setText(folder);
    misc::AppIniWriteString(u"PATH"_s, u"fa123"_s, folder);
}

QString TCasExpFrm::LinkProgram() const {
    for (const QString& name : {u"/Fa123.exe"_s, u"/Fa124.exe"_s})
        if (const QFileInfo program(platform::ExistingPath(Label2->text() + name)); program.isFile())
            return program.absoluteFilePath();
    return {};
}

std::optional<QString> TCasExpFrm::ChooseFile() {
    if (RadioButtonTransmit->isChecked()) return QString();
    if (RadioButtonDirectExport->isChecked()) {
        if (LinkProgram().isEmpty()) {
            Prompts::The().Tell(
                u"Nie odnalazłem programu FA-123/FA-124 w podanej lokalizacji. Kliknij OK, następnie wskaż "
                "prawidłowy katalog z programem FA-123/FA-124."_s,
                Prompts::Icon::Error);
            ChooseLinkFolder();
        }
        if (LinkProgram().isEmpty()) return std::nullopt;
        return platform::TemporaryFolder() + u"/PUNKTY.CAT"_s;
    }
    const auto [filter, extension] = Kind() == Csv       ? std::pair(u"pliki CSV (*.CSV)"_s, u"CSV"_s)
                                     : Kind() == Program ? std::pair(u"pliki Casio CAS (*.cas)"_s, u"cas"_s)
                                                         : std::pair(u"pliki Casio CAT (*.cat)"_s, u"cat"_s);
    Prompts::FileQuestion question{.title = windowTitle(), .filter = filter, .extension = extension};
    std::optional<QString> file = Prompts::The().SaveFile(question);
    if (file && !file->endsWith(u'.' + extension, Qt::CaseInsensitive)) *file += u'.' + extension;
    return file;
}

void TCasExpFrm::Export() {
    const std::optional<QString> file = ChooseFile();
    if (!file) return;
    const auto close = qScopeGuard([this] { QTimer::singleShot(0, this, &Form::Close); });
    BuildCalculatorTransferFile(*file, Kind());
}

void TCasExpFrm::BuildCalculatorTransferFile(const QString& file, CalculatorKind kind) {
    const std::vector<RowToSend> expressible = Expressible(fRows, kind);
    const std::span<const RowToSend> rows = WithinLimit(expressible, kind);
    const int capacity = kind == Program ? 0 : AskCapacity(int(rows.size()));
    Numbering numbering(kind);
    std::vector<CalculatorPoint> points;
    for (const RowToSend& row : rows) points.push_back(numbering.PointOf(row));
    const QByteArray bytes = kind == Program ? ProgramImage(points) : CalculatorListFile(points, kind, capacity);

    if (!file.isEmpty()) Save(bytes, file);
    if (kind == Program && !file.isEmpty()) return;
    if (RadioButtonDirectExport->isChecked() && !platform::StartProgram(LinkProgram(), {file}))
        Prompts::The().Tell(u"Nie można uruchomić programu %1"_s.arg(LinkProgram()), Prompts::Icon::Error);
    ShowReport(windowTitle(), ChangesReport(numbering.Changes, file) << u" "_s << Steps(kind));
    if (file.isEmpty()) Transmit(bytes);
}

QStringList TCasExpFrm::Steps(CalculatorKind kind) const {
    const QString link = u"-W menu glównym kalkulatora wybierz opcje LINK"_s,
                  receive = u"-Uruchom w kalkulatorze tryb RECEIVE [F2]"_s;
    if (kind == Program)
        return {link + u" [B]"_s,
                u"-Sprawdź parametry transmisji, powinno być:"_s,
                u" PARITY:EVEN"_s,
                u" BPS   :9600"_s,
                receive,
                u"-Wybierz pozycję \"Program\" wciskając strzałkę w dół, a następnie [EXE]"_s,
                u"-Wybierz opcję \"ONE\" [F2]"_s,
                u"-Wybierz dowolną pozycję wciskając [EXE]"_s,
                u"Teraz kliknij OK aby zamknąć to okno i rozpocząć transmisję."_s};
    if (kind == Csv)
        return {
            u"-Zainicjuj połączenie pomiędzy kalkulatorem a programem FA-124"_s,
            u"-Zaimportuj do FA-124 plik CSV ze współrzędnymi [File => CSV => Load from CSV]"_s,
            u"-W ustawieniach importu wybierz opcję \"List file\" wybierz numer pliku (1-6) i kliknij OK"_s,
            u"-W oknie FA-124 pojawi się nowy element \"No title\" który należy przeciągnąć myszą na ikonę kalkulatora."_s};
    QStringList steps = {link, receive};
    if (RadioButtonSaveToFile->isChecked())
        steps << u"-Uruchom na PC program Casio FA-123 lub FA-124"_s
              << u"-Otwórz plik CAT zawierający współrzędne [File => Open]"_s;
    steps << u"-W programie FA-123 uruchom opcję TRANSMIT [Link => Transmit] i kliknij OK"_s;
    for (const int list : kind == Lists ? std::vector{1, 2, 3} : std::vector{5, 6})
        steps << u"-Gdy pojawi się pytanie \"Over write List %1 ?\" kliknij TAK"_s.arg(list);
    return steps
           << u"-Gdy na wyświetlaczu kalkulatora pojawi się napis \"Communication Complete!\" wciśnij przycisk [AC] i [MENU]"_s;
}

void TCasExpFrm::Transmit(const QByteArray& image) {
    const QString port = ComboBoxPort->currentText().trimmed();
    if (ComboBoxPort->findText(port, Qt::MatchFixedString) < 0 && !port.startsWith(u"/dev/"))
        return Prompts::The().Tell(u"Nieprawidłowa nazwa portu COM"_s, Prompts::Icon::Error);
    if (TransmitToCalculator(image, port, fLink))
        Prompts::The().Tell(
            u"Transmisja zakończona pomyślnie.\nUruchom w kalkulatorze program wybrany podczas transmisji, aby "
            "dołączyć przesłane punkty do zbioru. Po wykonaniu ten program można usunąć."_s);
}

}  // namespace pointra
