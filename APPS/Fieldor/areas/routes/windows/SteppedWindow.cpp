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
        fFormerChainage = Dt[u"F1"].Number();
        fFollowing = NamesChainage(nr, fFormerChainage.value_or(0)) ? nr : QString();
    };
    Dt[u"F1"].OnValidate = [this](const platform::Field& chainage) {
        const QString doubt = chainage.IsNull() ? QString() : DoubtAbout(*chainage.Number());
        if (!doubt.isEmpty()) Program().Mesg().warning(doubt);
    };
    Dt[u"F1"].OnChange = [this](platform::Field&) { FollowChainage(); };
    Ms.BeforeEdit = [this] {
        fFormerStart = HeaderValues().OrZero(fChainages.start);
        fHadTurned = fTurnedTask == Ms.Id();
    };
    Ms[QString::fromLatin1(fChainages.start)].OnChange = [this](platform::Field&) { TellWhoTurn(); };
}

double SteppedWindow::FromStart(double chainage) {
    const double along = chainage - HeaderValues().OrZero(fChainages.start);
    return std::abs(along) > kRounded ? along : 0;
}

double SteppedWindow::OtherFromStart(bool mayBeginAtFarEnd) {
    const int typed = Dt.state() == platform::Table::State::Edit ? Dt.Row() : -1;
    const auto look = [&](int row, int step) {
        double along = 0;
        for (; along == 0 && row >= 0 && row < Dt.Count(); row += step)
            if (row != typed) Dt.Peek(row, [&] { along = Dt[u"F1"].IsNull() ? 0 : FromStart(*Dt[u"F1"].Number()); });
        return along;
    };
    const double first = look(0, 1), middle = look(Dt.Count() / 2, 1), last = look(Dt.Count() - 1, -1);
    const double median = std::clamp(middle, std::min(first, last), std::max(first, last));
    if (median != middle) return median;
    const bool areInOrder = last >= first || (middle != first && middle != last);
    return (areInOrder && !mayBeginAtFarEnd) || std::abs(last) > std::abs(first) ? last : first;
}

bool SteppedWindow::HasOtherChainage() {
    return Dt.state() == platform::Table::State::Edit && Dt[u"F1"].Number() != fFormerChainage;
}

bool SteppedWindow::HasOtherNumber() {
    return Dt.state() == platform::Table::State::Edit && Dt[u"Nr"].Text() != fFormerNr;
}

// The start may have been corrected since the rows were typed.
void SteppedWindow::SBCalcClick() {
    TaskWindow::SBCalcClick();
    if (ErrorMsg().isEmpty())
        TellThose(u"Bieżące tych punktów leżą przed początkiem lub za końcem. Sprawdź kilometraż i znak kroku",
                  [this](double chainage) { return !DoubtAbout(chainage).isEmpty(); });
}

// Chainages may fall along the element, so rows that all come to lie on the other side of a corrected start often look
// right.
void SteppedWindow::TellWhoTurn() {
    bool allTurn = true;
    for (int row = 0; row < Dt.Count(); ++row)
        Dt.Peek(row, [&] {
            const double chainage = Dt[u"F1"].Number().value_or(fFormerStart);
            allTurn &= (chainage - fFormerStart) * FromStart(chainage) <= 0;
        });
    const auto tell = [&] {
        return TellThose(
            u"Bieżące tych punktów leżą teraz po drugiej stronie początku. Sprawdź jego kilometraż",
            [this](double chainage) { return FromStart(chainage) != 0 && DoubtAbout(chainage).isEmpty(); });
    };
    const bool haveTurned = allTurn ? !fHadTurned && tell() : fHadTurned;  // those that turn back were a slip
    fTurnedTask = haveTurned ? Ms.Id() : 0;
}

bool SteppedWindow::TellThose(QStringView doubt, const std::function<bool(double chainage)>& isDoubtful) {
    QStringList doubtful;
    for (int row = 0; row < Dt.Count(); ++row) {
        std::optional<double> chainage;
        QString nr;
        Dt.Peek(row, [&] { chainage = Dt[u"F1"].Number(), nr = PktNrOf(Dt[u"Nr"].Text()); });
        if (chainage && isDoubtful(*chainage)) doubtful << (nr.isEmpty() ? ChainageText(*chainage, true) : nr);
    }
    Program().Mesg().warning(doubt, doubtful);
    return !doubtful.isEmpty();
}

void SteppedWindow::FollowChainage() {
    const auto chainage = Dt[u"F1"].Number();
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
    if (Dt.state() == platform::Table::State::Insert && !Dt[u"F1"].IsNull() && !storesNothing) Dt.Post();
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
        fLastChainage = Dt[u"F1"].Number().value_or(fLastChainage);
        fFollows = NamesChainage(Dt[u"Nr"].Text(), fLastChainage);
    });
}

void SteppedWindow::DtNewRecord() {
    TaskWindow::DtNewRecord();
    Dt[u"Nr"].Set(WithoutMainPoint(Dt[u"Nr"].Text()));  // that of the row before
    fFollowing = fFollows ? Dt[u"Nr"].Text() : QString();
    const double step = HeaderValues().OrZero(fChainages.step);
    if (step != 0 && DoubtAbout(fLastChainage + step).isEmpty()) Dt[u"F1"].Set(fLastChainage + step);
}

}  // namespace fieldor
