#include "APPS/Fieldor/core/tasks/windows/ChooseTask.h"

#include <QHeaderView>
#include <QPushButton>
#include <QVBoxLayout>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using platform::DataGrid;
using platform::ModalResult;
using platform::Prompts;
using platform::Table;

TDlgOpenZad::TDlgOpenZad(Session& session, const QString& code, const TaskListColumns& columns)
    : fSession(session), Ms(session.Database(), QStringLiteral("MASTER"), this) {
    setObjectName(QStringLiteral("DlgOpenZad"));
    setWindowTitle(QStringLiteral("Lista zadań"));
    std::vector<DataGrid::Column> shown;
    for (const auto& [column, caption] : columns)
        if (qstrcmp(column, "ID") != 0)  // always shown
            shown.push_back({.field = QString::fromLatin1(column), .title = QString::fromUtf8(caption), .width = 10});
    shown.push_back({.field = QStringLiteral("ID"), .title = QStringLiteral("ID"), .width = 6});
    shown.push_back({.field = QStringLiteral("COMMENT"), .title = QStringLiteral("Komentarz"), .width = 20});
    for (const DataGrid::Column& column : shown) Ms.Stored(column.field);
    Ms.Stored(QStringLiteral("Type"));
    // In brackets, so that a search for a point number does not find it.
    Ms[u"ID"].OnGetText = [](const platform::Field& id) { return u'[' + id.Text() + u']'; };
    Ms.SetRange(QStringLiteral("Type"), code);

    Grid = new DataGrid(Ms, std::move(shown));
    Grid->setObjectName(QStringLiteral("Grid"));
    Grid->ReadOnly = true;
    Grid->SetMultiSelect(true);
    Grid->horizontalHeader()->setStretchLastSection(true);
    Grid->OnDblClick = [this] { Accept(); };
    auto* all = new QHBoxLayout(this);
    all->addWidget(Grid, 1);
    auto* buttons = new QVBoxLayout;
    MakeButtons(*buttons);
    all->addLayout(buttons);
    MakeMenu();

    Ms.DataChange = [this] {
        const bool any = Ms.Count() > 0;
        OKBtn->setEnabled(any);
        DeleteBtn->setEnabled(any);
    };
    SetUpForm(session.Setup(), *this);
    Ms.Open();
    Ms.DataChange();
    OnShow = [this] {
        Grid->setFocus();
        MarkCurrent();
    };
    setMinimumSize(640, 360);
}

void TDlgOpenZad::MakeButtons(QBoxLayout& to) {
    const auto add = [&](const char* name, const char* caption, void (TDlgOpenZad::*run)()) {
        auto* button = new QPushButton(QString::fromUtf8(caption));
        button->setObjectName(QString::fromLatin1(name));
        if (run)
            platform::OnClick(button, [this, run] {
                GoToMarked();
                (this->*run)();
            });
        to.addWidget(button);
        return button;
    };
    OKBtn = add("OKBtn", "OK", &TDlgOpenZad::Accept);
    SetResultOf(add("CancelBtn", "Anuluj", nullptr), ModalResult::Cancel);
    to.addSpacing(12);
    DeleteBtn = add("DeleteBtn", "Usuń", &TDlgOpenZad::Delete);
    add("CopyBtn", "Kopiuj", &TDlgOpenZad::Copy);
    add("FindBtn", "Szukaj", &TDlgOpenZad::Find);
    add("CommentBtn", "Komentarz", &TDlgOpenZad::Comment);
    add("PrintBtn", "Raport", &TDlgOpenZad::Print);
    to.addStretch();
    Grid->OnKeyDown = [this](QKeyEvent& event) {
        const bool enter = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
        if (enter) OKBtn->click();
        return enter;
    };
}

void TDlgOpenZad::MakeMenu() {
    auto* menu = new QMenu(this);
    platform::AddItem(*menu, "SelectAll1", "Zaznacz wszystkie", "Ctrl+A", [this] { Grid->selectAll(); });
    platform::AddItem(*menu, "UnselectAll1", "Odznacz wszystkie", "", [this] { Grid->clearSelection(); });
    Grid->SetMenu(menu);
}

void TDlgOpenZad::Accept() {
    if (Ms.Count() == 0) return;
    if (OpenTasks(Ms.Data()).contains(Ms.Id()))
        return fSession.Mesg().error(QStringLiteral("To zadanie jest już otwarte"));
    fChosen = Ms.Id();
    SetResult(ModalResult::Ok);
}

void TDlgOpenZad::Delete() {
    if (Ms.Count() == 0) return;
    if (RefusedAsOpen(fSession, {Ms.Id()})) return;
    if (!Prompts::The().AskToLose(TaskCaption(Ms.Data(), Ms.Id()) + QStringLiteral("\nSkasować to zadanie ?"))) return;
    DeleteTasks(fSession, {Ms.Id()}, [this] { DeleteTask(Ms.Data(), Ms.Id()); });
    MarkCurrent();
}

void TDlgOpenZad::Copy() {
    if (const auto id = Ms.Id()) Ms.GoTo(CopyTask(Ms.Data(), id));
    MarkCurrent();
}

// Ctrl+click takes the mark off a task and leaves the table there: a command would be for one that isn't marked.
void TDlgOpenZad::GoToMarked() {
    const TaskIds marked = Grid->MarkedRows();
    if (!marked.empty() && std::ranges::find(marked, Ms.Id()) == marked.end()) Ms.GoTo(marked.front());
}

void TDlgOpenZad::MarkCurrent() { Grid->MarkRows({Ms.Id()}); }

bool TDlgOpenZad::Holds(const QString& text) {
    return std::ranges::any_of(Grid->Columns(), [&](const DataGrid::Column& column) {
        const QString value = Ms[column.field].DisplayText();
        return (value + u',').startsWith(text + u',') || value.split(u' ').contains(text);  // before a code too
    });
}

void TDlgOpenZad::Find() {
    static QString last;  // searched in this run
    const auto text =
        Prompts::The().Input(QStringLiteral("Szukaj zadania"), QStringLiteral("Wprowadź numer punktu"), last);
    if (!text) return;
    last = *text;
    for (Ms.Next(); !Ms.Eof() && !Holds(last);) Ms.Next();
    MarkCurrent();
    if (Ms.Eof()) fSession.Mesg().error(QStringLiteral("Nie znaleziono wśród dalszych zadań"));
}

void TDlgOpenZad::Comment() { CommentTask(Ms); }
void TDlgOpenZad::Print() { PrintTasks(fSession, *Grid); }

bool ChooseTask(Session& session, Table& tasks, const QString& code, const TaskListColumns& columns) {
    TDlgOpenZad dialog(session, code, columns);
    if (dialog.ShowModal() != ModalResult::Ok) return false;
    tasks.PostIfModified();
    return tasks.GoTo(dialog.Chosen());
}

}  // namespace fieldor
