#include "APPS/Fieldor/areas/routes/windows/SteppedWindow.h"

#include "APPS/Fieldor/areas/routes/RouteAxis.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

SteppedWindow::SteppedWindow(Session& session, QWidget* owner, const TaskDescription& what,
                             const ChainageColumns& chainages)
    : TaskWindow(session, owner, what), fChainages(chainages) {
    Grid->OnKeyDown = [this](const QKeyEvent& event) {
        AcceptProposed(event);
        return false;
    };
    Dt.BeforeEdit = [this] {
        const QString nr = Dt[u"Nr"].Text();
        fFormerNr = nr;
        fFormerChainage = Dt[kPicketChainage].Number();
        fFollowing = NamesChainage(nr, fFormerChainage.value_or(0)) ? nr : QString();
    };
    Dt[kPicketChainage].OnValidate = [this](const platform::Field& chainage) {
        const QString doubt = chainage.IsNull() ? QString() : DoubtAbout(*chainage.Number());
        if (!doubt.isEmpty()) Program().Mesg().warning(doubt);
    };
    Dt[kPicketChainage].OnChange = [this](platform::Field&) { FollowChainage(); };
}

bool SteppedWindow::AreFalling() { return HeaderValues().OrZero(fChainages.step) < 0; }

double SteppedWindow::FromStart(double chainage) {
    const double along = chainage - HeaderValues().OrZero(fChainages.start);
    return std::abs(along) < kRounded ? 0 : AreFalling() ? -along : along;
}

bool SteppedWindow::HasOtherChainage() {
    return Dt.state() == platform::Table::State::Edit && Dt[kPicketChainage].Number() != fFormerChainage;
}

bool SteppedWindow::HasOtherNumber() {
    return Dt.state() == platform::Table::State::Edit && Dt[u"Nr"].Text() != fFormerNr;
}

// The start may have been corrected since the rows were typed.
void SteppedWindow::SBCalcClick() {
    TaskWindow::SBCalcClick();
    if (!ErrorMsg().isEmpty()) return;
    QStringList doubtful;
    for (int row = 0; row < Dt.Count(); ++row)
        Dt.Peek(row, [&] {
            const auto chainage = Dt[kPicketChainage].Number();
            const QString nr = PktNrOf(Dt[u"Nr"].Text());
            if (chainage && !DoubtAbout(*chainage).isEmpty())
                doubtful << (nr.isEmpty() ? ChainageText(*chainage, true) : nr);
        });
    Program().Mesg().warning(
        u"Bieżące tych punktów leżą przed początkiem lub za końcem. Sprawdź kilometraż i znak kroku", doubtful);
}

void SteppedWindow::FollowChainage() {
    const auto chainage = Dt[kPicketChainage].Number();
    if (!chainage || Dt[u"Nr"].Text() != fFollowing || NamesChainage(fFollowing, *chainage)) return;
    const bool isNew = Dt.state() == platform::Table::State::Insert;
    fFollowing = NumberAt(isNew ? WithoutMainPoint(fFollowing) : fFollowing, *chainage);
    Dt[u"Nr"].Set(fFollowing);
}

void SteppedWindow::AcceptProposed(const QKeyEvent& event) {
    if (event.key() != Qt::Key_Return && event.key() != Qt::Key_Enter && event.key() != Qt::Key_Tab) return;
    const auto typed = [](const TaskColumn& column) { return !column.readOnly; };
    const auto last = std::find_if(fWhat.rows.rbegin(), fWhat.rows.rend(), typed);
    if (Grid->SelectedField() != QString::fromLatin1(last->name)) return;
    const bool storesNothing = fWhat.rowPoint && PktNrOf(Dt[u"Nr"].Text()).isEmpty();
    if (Dt.state() == platform::Table::State::Insert && !Dt[kPicketChainage].IsNull() && !storesNothing) Dt.Post();
}

// A row that waits was proposed for the header as it was before.
void SteppedWindow::GridEnter() {
    TaskWindow::GridEnter();
    if (Dt.state() == platform::Table::State::Insert && !Dt.Modified()) Dt.Append();
}

void SteppedWindow::DtBeforeInsert() {
    TaskWindow::DtBeforeInsert();
    fLastChainage = HeaderValues().OrZero(fChainages.start);
    fFollows = true;  // the last number may be that of a picket elsewhere
    if (Dt.Count() == 0) return;
    Dt.Peek(Dt.Count() - 1, [this] {
        fLastChainage = Dt[kPicketChainage].Number().value_or(fLastChainage);
        fFollows = NamesChainage(Dt[u"Nr"].Text(), fLastChainage);
    });
}

void SteppedWindow::DtNewRecord() {
    TaskWindow::DtNewRecord();
    Dt[u"Nr"].Set(WithoutMainPoint(Dt[u"Nr"].Text()));  // that of the row before
    fFollowing = fFollows ? Dt[u"Nr"].Text() : QString();
    const double step = HeaderValues().OrZero(fChainages.step);
    if (step != 0 && DoubtAbout(fLastChainage + step).isEmpty()) Dt[kPicketChainage].Set(fLastChainage + step);
}

}  // namespace fieldor
