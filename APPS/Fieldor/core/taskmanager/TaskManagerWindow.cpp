#include "APPS/Fieldor/core/taskmanager/TaskManagerWindow.h"

#include <QPointer>
#include <QToolButton>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/windows/JobsDialog.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/taskmanager/TaskImport.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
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
    MakeLayout({{{"OpenZadBtn", "Otwórz zadanie", "", Do(&This::OpenTask)},
                 {"SBCalc", "Przelicz", "Ponowne przeliczenie zaznaczonych zadań\n(zaznaczanie Ctrl+klik)",
                  Do(&This::Recalculate)},
                 {"PrintBtn", "Drukuj", "Druk zaznaczonych zadań do bufora\n(zaznaczanie Ctrl+klik)", Do(&This::Print)},
                 {"SBClear", "Kasuj", "Kasowanie zaznaczonych zadań\n(zaznaczanie Ctrl+klik)", Do(&This::Delete)}},
                {{"SBSelectAll", "Zaznacz wszystko", "Zaznacz wszystko", Do(&This::SelectAll)},
                 {"SBUnselect", "Odznacz", "Usuń zaznaczenie", Do(&This::Unselect)}},
                {{"FindSB", "Szukaj", "Szukaj wg. numeru pikiety", Do(&This::Find)},
                 {"FindNextSB", "...", "Szukaj dalej", Do(&This::FindNext)}},
                {{"SBNum", "Przenumeruj", "Przenumerowanie punktów w zadaniach", Do(&This::Renumber)},
                 {"ImportBtn", "Import zadań", "", Do(&This::Import)}}},
               {{{"Edydujnroperatu1", "Edytuj nr operatu", "", Do(&This::FileTask)},
                 {"Edytujkomentarz1", "Edytuj komentarz", "", Do(&This::Comment)},
                 {"NadajpikietomnrOperatu1", "Nadaj pikietom nr Operatu", "", Do(&This::FilePoints)}},
                {{"Wytnijwiersz1", "Wytnij wiersz", "", Do(&This::Cut)},
                 {"Wstawwiersz1", "Wstaw wiersz", "", Do(&This::Insert)}}});
    NextBtn = findChild<QToolButton*>(QStringLiteral("FindNextSB"));
    NextBtn->hide();
    Grid->OnDblClick = [this] { OpenTask(); };
    Grid->OnDrawCell = [this](platform::GridCell& cell) {
        if (Ms[u"ID"].Integer() == fOrder.Cut()) cell.ink = Qt::gray;
    };
    TranslateForm(*this);
    Ms.Open();
}

void TManagerZadan::OpenTask() {
    if (const std::int64_t id = Ms.Id()) OpenFormByType(fSession, this, Ms[u"Type"].Text(), id);
}

// "Zaznacz wszystko" marks only what a filter shows, and others may wait for corrected points.
void TManagerZadan::Recalculate() {
    const bool wereAll = std::ssize(Grid->MarkedRows()) == Ms.Count();
    RecalculateTasks(fSession, *Grid);
    Query tasks(Ms.Data(), "select count(*) as n from MASTER");
    tasks.Open();
    if (wereAll && tasks.Integer(u"n") > Ms.Count())
        fSession.Mesg().log(QStringLiteral("Nie przeliczono zadań, które ukrywa filtr listy"));
}
void TManagerZadan::Print() { PrintTasks(fSession, *Grid); }

void TManagerZadan::Delete() {
    const TaskIds tasks = MarkedTasks(*Grid);
    if (tasks.empty() || RefusedAsOpen(fSession, tasks)) return;
    if (!Prompts::The().AskToLose(QStringLiteral("Skasować zaznaczone zadania?"))) return;
    const platform::ControlsDisabled still(Ms);
    DeleteTasks(fSession, tasks, [&] {
        WalkTasks(Ms.Data(), QStringLiteral("Kasowanie zadań"), tasks, [this](std::int64_t id) {
            if (Ms.GoTo(id)) Ms.Delete();
        });
    });
}

void TManagerZadan::Import() {
    const QPointer that = this;  // goes with the open job, should that be deleted in the chooser
    auto& jobs = fSession.The<TDlgObiekty>();
    if (jobs.ShowModal() == platform::ModalResult::Ok && that)
        (new TaskImport(fSession, *this, jobs.CurrSel()))->Show();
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
    if (!found) return fSession.Mesg().error(QStringLiteral("Nie znaleziono"));
    // A click has left its mark somewhere out of sight, and the next command would be meant for the task found.
    if (Grid->MarkedRows().size() <= 1) Grid->MarkRows({Ms.Id()});
}

bool TManagerZadan::FindInRows() {
    auto& search = fSession.The<TaskSearch>();
    // The code of a point stands behind its number and a comma.
    Query rows(Ms.Data(),
               "select ID, Master from DETAIL where ID > :last and (instr(Nr || ',', :text || ',') = 1 or "
               "instr(Nr1 || ',', :text || ',') = 1 or instr(Nr2 || ',', :text || ',') = 1) order by ID");
    for (rows.Bind("last", search.lastRow).Bind("text", search.text).Open(); !rows.Eof(); rows.Next()) {
        search.lastRow = rows.Integer(u"ID");
        if (Ms.GoTo(rows.Integer(u"Master"))) return true;
    }
    return false;
}

bool TManagerZadan::FindInList() {
    auto& search = fSession.The<TaskSearch>();
    const auto holds = [&](const platform::DataGrid::Column& column) {
        return column.field != u"ID" && (Ms[column.field].DisplayText() + u',').startsWith(search.text + u',');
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
    if (PktNrOf(*now) != *now)                                // no point can have it
        return fSession.Mesg().error(QStringLiteral("\"%1\" nie może być numerem punktu").arg(*now));
    const NewNumbers numbers{{*before, *now}};
    NeedTasksReadyFor(Ms.Data(), numbers);
    const int count = RenumberInTasks(Ms.Data(), numbers);
    fSession.Mesg().msg(QStringLiteral("Ilość wymian = %1 (Uwaga - należy wykonać ponowne przeliczenia)").arg(count));
}

void TManagerZadan::Comment() { CommentTask(Ms); }

void TManagerZadan::FileTask() {
    EditTaskText(Ms, u"OPERAT", QStringLiteral("Nr operatu zadania"), QStringLiteral("Wpisz nr operatu"));
}

// The points in the rows of a task are filed with the task.
void TManagerZadan::FilePoints() {
    Query rows(Ms.Data(),
               "select Nr, Operat from DETAIL join MASTER on MASTER.ID = Master where Master = :id and Operat <> ''");
    WalkTasks(Ms.Data(), QStringLiteral("Nadawanie nr operatu"), Listed(), [&](std::int64_t id) {
        for (rows.Bind("id", id).Open(); !rows.Eof(); rows.Next())
            fSession.Points().SetPktField(rows.Text(u"Nr"), u"Operat", rows.Text(u"Operat"));
    });
}

TaskIds TManagerZadan::Listed() {
    TaskIds tasks;
    for (int row = 0; row < Ms.Count(); ++row) tasks.push_back(Ms.IdAt(row));
    return tasks;
}

// --- order

void TManagerZadan::Cut() {
    if (RefusedAsOpen(fSession, {Ms.Id()})) return;
    fOrder.CutTaskRow(Ms);
    Grid->Changed();
}

void TManagerZadan::Insert() {
    TaskIds moving{fOrder.Cut()};
    for (const std::int64_t open : OpenTasks(Ms.Data()))
        if (Ms.Id() != 0 && open >= Ms.Id()) moving.push_back(open);
    if (RefusedAsOpen(fSession, moving)) return;
    fOrder.InsertTaskRow(Ms);
    Grid->MarkRows({Ms.Id()});  // other marks would stand beside other tasks now
}

}  // namespace fieldor
