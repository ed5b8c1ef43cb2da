// The pickets that TFPktGl sets out along a whole route, and the points beside them.
#include "APPS/Fieldor/areas/routes/windows/CurveMainPointsWindow.h"
#include "APPS/Fieldor/areas/routes/windows/RouteTask.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {

constexpr char kIsTyped[] = "typed";  // of a picket: the others are set out anew with their route

void TFPktGl::DtBeforePost() {
    if (Dt.Id() == 0 && !StateOf(Dt, kIsTyped).isValid()) SetStateOf(Dt, kIsTyped, true);
    SettingOutWindow::DtBeforePost();
}

void TFPktGl::BuildRouteAxis() {
    const auto route = ChosenRoute();
    if (!route || (route->IsAlone() && Refused())) return;
    const QString former = FirstPicket(*route);
    const auto staking = Program().The<TDlgTrasa>().Ask(StartOf(*route), former);
    if (!staking || (!former.isEmpty() && !platform::Prompts::The().AskToLose(
                                              QStringLiteral("Dane osi są już wyliczone, muszę je usunąć, czy mogę?"))))
        return;
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    StoreAndTell([&] {
        if (!ComputeRoute(*route, true)) return;
        StakeOut(*route, *staking);
        if (!route->IsAlone()) Notebook->setCurrentIndex(kWholeRoute);  // the next command is for all of it too
    });
}

void TFPktGl::StakeOut(RouteRows route, const Staking& staking) {
    PicketWalk walk(staking.steps.start);
    QMap<QString, QString> former = ClearPickets(route);
    const QSet<QString> taken = PicketNumbers();
    QString counter = staking.firstNumber;
    const auto next = [&] { return std::exchange(counter, Program().Points().NextPktNr(counter, true)); };
    const auto number = [&](double chainage) {
        if (staking.numberedByChainage) return ChainageText(chainage, staking.centimetres);
        while (taken.contains(PktNrOf(counter))) next();
        return next();
    };
    bool hasPickets = false, hasBend = false;
    ForEachOf(route, [&] {
        const auto axis = AxisOf(HeaderValues());
        hasBend = !axis && Ms.Row() != route.last;
        if (hasBend)
            Program().Mesg().error(axis.error() + QStringLiteral(": dalej nie wyznaczono pikiet, podaj promień"));
        if (!axis) return false;
        Notebook->setCurrentIndex(kPickets);
        const auto pickets = PicketsAlong(*axis, staking.steps, walk);
        hasPickets |= !pickets.empty();
        for (const Picket& picket : platform::Stepping(windowTitle(), pickets)) {
            const QString nr = number(picket.chainage) + picket.suffix;
            Dt.Append();
            Dt[kPicketChainage].Set(picket.chainage);
            Dt[u"Nr"].Set(nr);
            Dt[u"State"].Set(former.take(nr));  // it goes on with its point, and those beside it
            SetStateOf(Dt, kIsTyped, false);
            Dt.Post();
            Program().Points().NextPktNr(WithoutMainPoint(PktNrOf(Dt[u"Nr"].Text())));  // for other windows
        }
        return true;
    });
    for (const QString& state : former)
        for (const Share& given : PointsIn(state)) Program().Points().GiveUp(given, Points::RowGoes::ForGood);
    if (hasPickets || !hasBend) TellStart(staking.steps.start, StartOf(route), hasPickets);
}

void TFPktGl::TellStart(double ofPickets, double ofRoute, bool hasPickets) {
    if (!hasPickets)
        Program().Mesg().warning(QStringLiteral("Na trasie nie ma kilometrażu %1, nie obliczono żadnej pikiety")
                                     .arg(ChainageText(ofPickets, true)));
    else if (std::abs(ofPickets - ofRoute) > 0.5)  // shown to a metre at least
        Program().Mesg().warning(QStringLiteral("Pikiety wyznaczono od kilometrażu %1, a trasa zaczyna się od %2. "
                                                "Początek trasy zmień w jej pierwszym wierszu")
                                     .arg(ChainageText(ofPickets, true), ChainageText(ofRoute, true)));
}

// Their route was counted anew, or has become shorter.
void TFPktGl::TellPicketsElsewhere(RouteRows rows) {
    platform::Query pickets(
        Ms.Data(),
        "select Nr from DETAIL where Master between :first and :last and F1 is not null and X is null "
        "and Master in (select ID from MASTER where Type = 'PGL') order by ID");
    QStringList elsewhere;
    for (pickets.Bind("first", Ms.IdAt(rows.first)).Bind("last", Ms.IdAt(rows.last)).Open(); !pickets.Eof();
         pickets.Next())
        elsewhere << PktNrOf(pickets.Text(u"Nr"));
    Program().Mesg().warning(
        u"Na trasie nie ma kilometrażu tych pikiet i ich punkty pozostały na dawnych miejscach. Użyj ponownie "
        u"\"Pikiety...\"",
        elsewhere);
}

// Those that were set out.
void TFPktGl::ForEachPicket(RouteRows route, const std::function<void()>& work) {
    ForEachOf(route, [&] {
        for (int row = Dt.Count(); row-- > 0;) {
            Dt.GoToRow(row);
            if (!StateOf(Dt, kIsTyped).toBool()) work();
        }
        return true;
    });
}

QString TFPktGl::FirstPicket(RouteRows route) {
    std::pair<double, QString> first(HUGE_VAL, {});
    ForEachPicket(route, [&] {
        first = std::min(first, std::pair(Dt[kPicketChainage].Number().value_or(0), PktNrOf(Dt[u"Nr"].Text())));
    });
    return first.second;
}

// Returns what they kept, by their numbers.
QMap<QString, QString> TFPktGl::ClearPickets(RouteRows route) {
    QMap<QString, QString> former;
    ForEachPicket(route, [&] {
        former[PktNrOf(Dt[u"Nr"].Text())] = Dt[u"State"].Text();
        Dt.Delete();
    });
    return former;
}

// Of all routes.
QSet<QString> TFPktGl::PicketNumbers() {
    QSet<QString> numbers;
    platform::Query pickets(
        Ms.Data(), "select DETAIL.Nr from DETAIL join MASTER on MASTER.ID = DETAIL.Master where MASTER.Type = 'PGL'");
    for (pickets.Open(); !pickets.Eof(); pickets.Next()) numbers << PktNrOf(pickets.Text(u"Nr"));
    return numbers;
}

void TFPktGl::AddOffsetPoints() {
    if (CurrentPage() == kWholeRoute) return AddBesideRows();
    Notebook->setCurrentIndex(kPickets);
    SettingOutWindow::AddOffsetPoints();
}

void TFPktGl::ForEachTask(const std::function<void()>& work) {
    if (CurrentPage() != kWholeRoute) return work();
    if (const auto route = ChosenRoute()) ForEachOf(*route, [&] { return work(), true; });
}

}  // namespace fieldor
