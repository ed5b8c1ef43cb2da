// Commands that change the numbers of many points.
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/pointview/Renumbering.h"
#include "APPS/Fieldor/core/pointview/windows/PunktyCommands.h"
#include "APPS/Fieldor/core/pointview/windows/TFPunkty.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

using platform::DataError;
using platform::Prompts;

bool Ask(const char* question) { return Prompts::The().AskYesNo(QString::fromUtf8(question)); }

bool AskToGoOn() { return Ask("Uwaga! Zmiany numerów nie można cofnąć, kontynuować ?"); }

std::optional<QString> AskStart() {
    return Prompts::The().Input(QStringLiteral("Przenumerowanie"), QStringLiteral("Numer początkowy"),
                                QStringLiteral("1"));
}

void Tell(TFPunkty& window, const QStringList& lines) {
    if (lines.isEmpty()) return;
    const MessageMode collecting(window.Program().Mesg(), TMsgType::mtWsad);
    window.Program().Mesg().msg(lines.join(u'\n'));
}

// The last question comes before the first change: points and tasks change together.
void Apply(TFPunkty& window, const Renumbering& plan) {
    if (plan.changes.empty()) return;
    const bool inTasks = Ask("Przenumerować też numery punktów w pomiarach w archiwum zadań?");
    Renumber(window.Ms().Data(), plan, inTasks);
    window.Ms().Refresh();
    window.Ms().First();
}

void ShowAndApply(TFPunkty& window, const Renumbering& plan, QStringList lines) {
    Tell(window, lines + plan.refused);
    if (Ask("Akceptujesz takie przenumerowanie?")) Apply(window, plan);
}

}  // namespace

void RenumberView(TFPunkty& window) {
    window.NeedOwnPoints();
    const auto start = AskStart();
    if (!start) return;
    Points& points = window.Program().Points();
    if (const QString second = points.NextPktNr(*start); second.isEmpty() || second == *start)
        return window.Program().Mesg().error(QStringLiteral("Nie potrafię dodać 1 do numeru typu: ") + *start);
    if (!AskToGoOn()) return;

    QStringList lines;
    QString next = *start;
    const Renumbering plan = PlanRenumbering(window.Ms().Data(), window.View(), [&](const ViewPoint& point) {
        lines << point.Nr + QStringLiteral(" -> ") + next;
        return std::exchange(next, points.NextPktNr(next));
    });
    ShowAndApply(window, plan, lines);
}

void RenumberChosen(TFPunkty& window) {
    window.NeedOwnPoints();
    const std::vector<Punkt> chosen = window.Program().The<TDlgListPkt>().Choose();
    if (chosen.empty()) return;
    const auto start = AskStart();
    if (!start || !AskToGoOn()) return;
    const auto first = platform::ReadInteger(*start);
    if (!first) throw DataError(QStringLiteral("\"%1\" nie jest liczbą całkowitą").arg(*start));

    QHash<QString, std::int64_t> view;
    for (const ViewPoint& point : window.View()) view.insert(point.Nr, point.id);
    QStringList lines;
    std::vector<NewNumber> wanted;
    qint64 next = *first;
    for (const Punkt& point : chosen) {
        const QString to = QString::number(next);
        lines << point.Nr + QStringLiteral(" -> ") + to;
        const auto found = view.constFind(point.Nr);
        if (found == view.constEnd()) continue;
        if (to != point.Nr) wanted.push_back({*found, point.Nr, to});
        ++next;
    }
    ShowAndApply(window, PlanRenumbering(window.Ms().Data(), std::move(wanted)), lines);
}

// --- prefixes and suffixes

const std::vector<NumberEdit> kNumberEdits = {
    {"SBPrzedrostek", "&Dodanie przedrostka nr", "Dodanie przedrostka do numerów",
     [](const QString& nr, const QString& text) { return text + nr; }},
    {"Usunicieprzedrostkanr1", "&Usunięcie przedrostka nr", "Usunięcie przedrostka numerów",
     [](const QString& nr, const QString& text) {
         return nr.startsWith(text) && nr != text ? nr.mid(text.size()) : nr;
     }},
    {"Dodanieprzyrostka1", "Dodanie prz&yrostka", "Dodanie przyrostka do numerów",
     [](const QString& nr, const QString& text) { return nr + text; }},
    {"Usunicieprzyrostka1", "U&sunięcie przyrostka", "Usunięcie przyrostka numerów",
     [](const QString& nr, const QString& text) {
         return nr.endsWith(text) && nr != text ? nr.chopped(text.size()) : nr;
     }},
};

void ChangeNumbers(TFPunkty& window, const std::function<QString(const ViewPoint&)>& number) {
    const Renumbering plan = PlanRenumbering(window.Ms().Data(), window.View(), number);
    Apply(window, plan);
    Tell(window, plan.refused);
}

void RenameNumbers(TFPunkty& window, const NumberEdit& edit) {
    window.NeedOwnPoints();
    const auto text = Prompts::The().Input(QStringLiteral("Zmiana numerów"), QString::fromUtf8(edit.prompt));
    if (!text || text->isEmpty() || !AskToGoOn()) return;
    ChangeNumbers(window, [&](const ViewPoint& p) { return edit.transform(p.Nr, *text); });
}

void ChangeCase(TFPunkty& window, bool upper) {
    window.NeedOwnPoints();
    ChangeNumbers(window, [&](const ViewPoint& p) { return InCase(p.Nr, upper); });
    platform::Field& code = window.Ms()[u"Code"];
    window.EditPoints([&] { code.Set(InCase(code.Text(), upper)); });
}

void ListFreeNumbers(TFPunkty& window) {
    const auto start =
        Prompts::The().Input(QStringLiteral("Poszukiwanie nie użytego numeru"),
                             QStringLiteral("Podaj nr od którego zacząć poszukiwanie"), window.Ms()[u"Nr"].Text());
    if (!start) return;
    Points& points = window.Program().Points();
    Punkt found;
    Tell(window, FreeNumbers(
                     start->left(kKeySize), [&](const QString& nr) { return points.NextPktNr(nr); },
                     [&](const QString& nr) { return points.FindPkt(nr, found); }));
}

}  // namespace fieldor
