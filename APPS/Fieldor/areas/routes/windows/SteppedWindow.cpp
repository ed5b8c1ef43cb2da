#include "APPS/Fieldor/areas/routes/windows/SteppedWindow.h"

namespace fieldor {

SteppedWindow::SteppedWindow(Session& session, QWidget* owner, const TaskDescription& what,
                             const ChainageColumns& chainages)
    : TaskWindow(session, owner, what), fChainages(chainages) {
    Grid->OnKeyDown = [this](const QKeyEvent& event) {
        AcceptProposed(event);
        return false;
    };
}

void SteppedWindow::AcceptProposed(const QKeyEvent& event) {
    if (event.key() != Qt::Key_Return && event.key() != Qt::Key_Enter && event.key() != Qt::Key_Tab) return;
    const auto typed = [](const TaskColumn& column) { return !column.readOnly; };
    const auto last = std::find_if(fWhat.rows.rbegin(), fWhat.rows.rend(), typed);
    if (Grid->SelectedField() != QString::fromLatin1(last->name)) return;
    if (Dt.state() == platform::Table::State::Insert && !Dt[u"F1"].IsNull()) Dt.Post();
}

void SteppedWindow::DtBeforeInsert() {
    TaskWindow::DtBeforeInsert();
    fLastChainage = HeaderValues().OrZero(fChainages.start);
    if (Dt.Count() > 0) Dt.Peek(Dt.Count() - 1, [this] { fLastChainage = RowValues().OrZero("F1"); });
}

void SteppedWindow::DtNewRecord() {
    TaskWindow::DtNewRecord();
    const double step = HeaderValues().OrZero(fChainages.step);
    if (step != 0 && Reaches(fLastChainage + step)) Dt[u"F1"].Set(fLastChainage + step);
}

}  // namespace fieldor
