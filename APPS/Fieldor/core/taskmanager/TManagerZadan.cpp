#include "APPS/Fieldor/core/taskmanager/TManagerZadan.h"

#include <QScopedValueRollback>
#include <QToolButton>

#include "APPS/Fieldor/core/points/windows/DlgObiekty.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/taskmanager/TaskImport.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

using platform::Prompts;
using platform::Query;

namespace {

const KnownWindow kThis(QStringLiteral("TManagerZadan"),
                        [](Session& session, QWidget* owner) { return new TManagerZadan(session, owner); });

// All task managers go on with the same search.
struct TaskSearch {
    explicit TaskSearch(Session&) {}
    QString text;
    std::int64_t lastRow = 0;  // of DETAIL
    bool fromStart = true;
};

}  // namespace

TManagerZadan::TManagerZadan(Session& session, QWidget* owner) : TaskList(session, owner) {
    setObjectName(QStringLiteral("ManagerZadan"));
    setWindowTitle(QStringLiteral("Menedżer zadań"));
    using This = TManagerZadan;
    MakeLayout({{"OpenZadBtn", "Otwórz zadanie", "", Do(&This::OpenTask)},
                {"SBCalc", "Przelicz", "Ponowne przeliczenie zaznaczonych zadań\n(zaznaczanie Ctrl+klik)",
                 Do(&This::Recalculate)},
                {"PrintBtn", "Drukuj", "Druk zaznaczonych zadań do bufora\n(zaznaczanie Ctrl+klik)", Do(&This::Print)},
                {"SBClear", "Kasuj", "Kasowanie zaznaczonych zadań\n(zaznaczanie Ctrl+klik)", Do(&This::Delete)},
                {"SBSelectAll", "Wszystko", "Zaznacz wszystko", Do(&This::SelectAll)},
                {"SBUnselect", "Nic", "Usuń zaznaczenie", Do(&This::Unselect)},
                {"FindSB", "Szukaj", "Szukaj wg. numeru pikiety", Do(&This::Find)},
                {"FindNextSB", "...", "Szukaj dalej", Do(&This::FindNext)},
                {"SBNum", "Przenumeruj", "Przenumerowanie punktów w zadaniach", Do(&This::Renumber)},
                {"ImportBtn", "Import zadań", "", Do(&This::Import)},
                {"Zamknij", "Zamknij", "Zamknij", Do(&This::CloseIt)}},
               {{"Edydujnroperatu1", "Edytuj nr operatu", "", Do(&This::FileTask)},
                {"Edytujkomentarz1", "Edytuj komentarz", "", Do(&This::CommentTask)},
                {"NadajpikietomnrOperatu1", "Nadaj pikietom nr Operatu", "", Do(&This::FilePoints)},
                {"Wytnijwiersz1", "Wytnij wiersz", "", Do(&This::Cut)},
                {"Wstawwiersz1", "Wstaw wiersz", "", Do(&This::Insert)}});
    NextBtn = findChild<QToolButton*>(QStringLiteral("FindNextSB"));
    NextBtn->hide();
    Grid->OnDblClick = [this] { OpenTask(); };
    TranslateForm(*this);
    Ms.Open();
}

void TManagerZadan::OpenTask() {
    if (const std::int64_t id = Ms.Id()) OpenFormByType(fSession, this, Ms[u"Type"].Text(), id);
}

// Recomputed points replace the stored ones, and moved ones are taken over, without questions.
void TManagerZadan::Recalculate() {
    const QScopedValueRollback collision(fSession.Setup().kolizja, 0);
    const QScopedValueRollback refresh(fSession.Setup().RefreshPoints, true);
    Press(QStringLiteral("SBCalc"));
}

void TManagerZadan::Print() {
    const QScopedValueRollback toBuffer(fSession.Setup().DrukDoBufora, true);
    Press(QStringLiteral("SBPrint"));
}

void TManagerZadan::Press(const QString& button) {
    for (const std::int64_t id : Marked())
        if (Ms.GoTo(id)) RunStoredTask(fSession, this, Ms[u"Type"].Text(), id, button);
}

bool TManagerZadan::Refused(bool isOpen) {
    if (isOpen) fSession.Mesg().error(QStringLiteral("To zadanie jest aktualnie edytowane"));
    return isOpen;
}

void TManagerZadan::Delete() {
    const std::vector<std::int64_t> tasks = Marked();
    const QSet<std::int64_t> open = OpenTasks(Ms.Data());
    if (tasks.empty() || Refused(std::ranges::any_of(tasks, [&](std::int64_t id) { return open.contains(id); })))
        return;
    if (!Prompts::The().AskYesNo(QStringLiteral("Skasować zaznaczone zadania?"))) return;
    const platform::ControlsDisabled still(Ms);
    for (const std::int64_t id : tasks)
        if (Ms.GoTo(id)) Ms.Delete();
}

void TManagerZadan::Import() {
    auto& jobs = fSession.The<TDlgObiekty>();
    if (jobs.ShowModal() == platform::ModalResult::Ok) (new TaskImport(fSession, *this, jobs.CurrSel()))->Show();
}

// --- searching

void TManagerZadan::Find() {
    if (Ms.Count() == 0) return;
    auto& search = fSession.The<TaskSearch>();
    const auto text =
        Prompts::The().Input(QStringLiteral("Szukaj zadania"), QStringLiteral("Wprowadź numer pikiety"), search.text);
    if (!text) return;
    search.text = *text;
    search.lastRow = 0;
    search.fromStart = true;
    FindNext();
}

void TManagerZadan::FindNext() {
    const bool found = FindInRows() || FindInList();
    NextBtn->setVisible(found);
    if (!found) fSession.Mesg().error(QStringLiteral("Nie znaleziono"));
}

bool TManagerZadan::FindInRows() {
    auto& search = fSession.The<TaskSearch>();
    Query rows(Ms.Data(), "select ID, Master from DETAIL where ID > :last and :text in (Nr, Nr1, Nr2) order by ID");
    for (rows.Bind("last", search.lastRow).Bind("text", search.text).Open(); !rows.Eof(); rows.Next()) {
        search.lastRow = rows.Integer(u"ID");
        if (Ms.GoTo(rows.Integer(u"Master"))) return true;
    }
    return false;
}

bool TManagerZadan::FindInList() {
    auto& search = fSession.The<TaskSearch>();
    const auto holds = [&](const platform::DataGrid::Column& column) {
        return column.field != u"ID" && Ms[column.field].DisplayText() == search.text;
    };
    const platform::ControlsDisabled still(Ms);
    const std::int64_t before = Ms.Id();
    std::exchange(search.fromStart, false) ? Ms.First() : Ms.Next();
    for (; !Ms.Eof(); Ms.Next())
        if (std::ranges::any_of(Grid->Columns(), holds)) return true;
    Ms.GoTo(before);
    return false;
}

// --- numbers and texts

void TManagerZadan::Renumber() {
    if (Ms.Count() == 0) return;
    const QString title = QStringLiteral("Przenumerowanie");
    const auto before = Prompts::The().Input(title, QStringLiteral("Wprowadź stary numer"));
    const auto now = before ? Prompts::The().Input(title, QStringLiteral("Wprowadź nowy numer")) : std::nullopt;
    if (!now || before->isEmpty() || now->isEmpty()) return;  // an empty number is every field without a point
    const int count = RenumberInTasks(Ms.Data(), {{*before, *now}});
    fSession.Mesg().msg(QStringLiteral("Ilość wymian = %1 (Uwaga - należy wykonać ponowne przeliczenia)").arg(count));
}

void TManagerZadan::CommentTask() {
    EditText("COMMENT", QStringLiteral("Komentarz do zadania"), QStringLiteral("Wpisz komentarz"));
}

void TManagerZadan::FileTask() {
    EditText("OPERAT", QStringLiteral("Nr operatu zadania"), QStringLiteral("Wpisz nr operatu"));
}

void TManagerZadan::EditText(const char* column, const QString& title, const QString& prompt) {
    if (Ms.Count() == 0) return;
    platform::Field& field = Ms[QString::fromLatin1(column)];
    const auto text = Prompts::The().Input(title, prompt, field.Text());
    if (!text) return;
    field.Set(*text);
    Ms.Post();
}

// The points in the rows of a task are filed with the task.
void TManagerZadan::FilePoints() {
    QHash<std::int64_t, QString> numbers;
    for (int row = 0; row < Ms.Count(); ++row) {
        const std::int64_t id = Ms.IdAt(row);
        Ms.Peek(row, [&] {
            if (const QString number = Ms[u"OPERAT"].Text(); !number.isEmpty()) numbers[id] = number;
        });
    }
    Query rows(Ms.Data(), "select Master, Nr from DETAIL order by ID");
    for (rows.Open(); !rows.Eof(); rows.Next())
        if (const auto number = numbers.constFind(rows.Integer(u"Master")); number != numbers.constEnd())
            fSession.Points().SetPktField(rows.Text(u"Nr"), u"Operat", *number);
}

// --- order

void TManagerZadan::Cut() {
    if (!Refused(OpenTasks(Ms.Data()).contains(Ms.Id()))) fOrder.CutTaskRow(Ms);
}

void TManagerZadan::Insert() {
    const auto moves = [here = Ms.Id()](std::int64_t id) { return here != 0 && id >= here; };
    if (!Refused(std::ranges::any_of(OpenTasks(Ms.Data()), moves))) fOrder.InsertTaskRow(Ms);
}

}  // namespace fieldor
