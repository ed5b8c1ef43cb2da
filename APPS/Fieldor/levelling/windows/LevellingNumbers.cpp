// The numbers of a line's points. Proposed ones are free, and turning points leave theirs to whoever types it elsewhere
// in the line. The last forward sight gets the number of the end in the header, unless the user has typed one there.
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/levelling/windows/LevellingWindow.h"

namespace fieldor {

using namespace line_task;

// By a point of the job, or a row of a line that may not have been computed yet: an adjustment would join them.
bool LevellingWindow::IsTaken(const QString& nr) {
    if (nr == PktNrOf(Ms[kStart].Text()) || nr == PktNrOf(Ms[kEnd].Text())) return true;
    if (Punkt known; Program().Points().FindPkt(nr, known)) return true;
    auto& sights = Program().Database().Sql(
        "select 1 from DETAIL where Nr1 = ?1 and Master in (select ID from MASTER where Type like 'NW%')");
    const bool isSeen = sights.Bind(1, QStringView(nr)).Step();
    sights.Reset();
    return isSeen;
}

bool LevellingWindow::IsNumberTyped() { return !Dt[kPointNr].Text().isEmpty() && !StateOf(Dt, kProposedNr).isValid(); }

void LevellingWindow::RowNumberChanged() { SetStateOf(Dt, kProposedNr, {}); }

void LevellingWindow::ProposeNumber(const QString& nr) {
    Dt[kPointNr].Set(nr);
    SetStateOf(Dt, kProposedNr, true);
}

QString LevellingWindow::FreeNumber(QString nr) {
    while (!nr.isEmpty() && IsTaken(nr)) nr = Program().Points().NextInSeries(nr);
    return nr;
}

void LevellingWindow::DtNewRecord() {
    TaskWindow::DtNewRecord();
    ProposeNumber(FreeNumber(Dt[kPointNr].Text()));
}

// Others have brought such a point into the job since the number was proposed.
bool LevellingWindow::IsNumberOfOthers() {
    Punkt known;
    return Dt[kPointHeight].IsNull() && Program().Points().FindPkt(Dt[kPointNr].Text(), known);
}

void LevellingWindow::SettleNumbers(const LevelSights& sights) {
    const QString end = PktNrOf(Ms[kEnd].Text());
    const int last = CountStations(sights) - 1;
    QSet<QString> typed{end};
    ForEachRow([&] {
        if (sights[Dt.Row()] && IsNumberTyped()) typed << PktNrOf(Dt[kPointNr].Text());
    });
    ForEachRow([&] {
        const auto& sight = sights[Dt.Row()];
        if (!sight || !sight->ahead || IsNumberTyped()) return;
        const QString nr = PktNrOf(Dt[kPointNr].Text());
        if (sight->station == last && !end.isEmpty())
            ProposeNumber(end);
        else if (typed.contains(nr) || IsNumberOfOthers())
            ProposeNumber(FreeNumber(nr));
        Dt.PostIfModified();
    });
}

}  // namespace fieldor
