// The station editor's commands that change all rows of the station at once.
#include <QScopedValueRollback>
#include <algorithm>
#include <tuple>

#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/stations/windows/StationEditorWindow.h"
#include "APPS/Fieldor/stations/windows/StationRows.h"
#include "PLATFORM/data/Command.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

namespace book = station_book;

namespace {

using Reading = std::optional<double>;

// One number that the user types changes one column. What was not measured is neither added to nor multiplied.
struct NumberEdit {
    const char *name, *caption, *title, *prompt, *proposed, *column;
    Reading (*edit)(Reading old, double typed);
};
Reading Replace(Reading, double typed) { return typed; }
Reading Add(Reading old, double typed) { return old ? Reading(*old + typed) : old; }
Reading Multiply(Reading old, double typed) {
    if (typed <= 0) throw platform::DataError(QStringLiteral("Współczynnik musi być większy od 0"));
    return old ? Reading(*old * typed) : old;
}

QString TextOf(Reading reading) { return reading ? platform::ToText(*reading) : QString(); }

const QString kOfAll = QStringLiteral(" wszystkich punktów stanowiska");
constexpr char kSignalHeight[] = "Wysokość lustra", kNumbering[] = "Przenumerowanie pikiet";
const NumberEdit kNumberEdits[] = {
    {"Zmienwyscelu1", "&Zmień wysokość celu", kSignalHeight, "Podaj nową wysokość lustra", "", "F4", Replace},
    {"Dodajdowyscelu1", "Dodaj do wysokości celu", kSignalHeight, "Ile dodać do wysokości (w m.)", "0", "F4", Add},
    {"Pomnozodl1", "Pomnóż odległość", "Przemnożenie odległości", "Podaj współczynnik mnożenia odległości", "0,3048",
     "F2", Multiply},
    {"Dodajdoodl1", "Dodaj do odległości", "Dodanie do odległości", "Podaj poprawkę dd", "0,1", "F2", Add},
    {"ZmienexcentrS1", "Zmień &excentr S", "Zmiana mimośrodu", "Podaj nowy mimośród długości", "", "F6", Replace},
};

// "1,5m" begins with 1.5. Nothing: the text doesn't begin with a number.
Reading NumberAtStart(const QString& text) {
    for (qsizetype length = text.size(); length > 0; --length)
        if (const auto number = platform::ReadNumber(text.left(length), platform::DecimalMark::Either)) return number;
    return {};
}

// A recorded station, to be compared with another one.
struct Recorded {
    using Row =
        std::tuple<QString, Reading, Reading, Reading, Reading>;  // target, direction, distance, vertical, its height
    std::int64_t id;
    QString nr;
    Reading Hi;
    std::vector<Row> rows;

    Recorded(platform::Database& job, const platform::Query& station)
        : id(station.Integer(u"ID")), nr(PktNrOf(station.Text(u"N1"))), Hi(station.Number(u"F1")) {
        platform::Query row(job, "select Nr, F1, F2, F3, F4 from DETAIL where Master = :id order by ID");
        for (row.Bind("id", id).Open(); !row.Eof(); row.Next())
            rows.emplace_back(row.Text(u"Nr"), row.Number(u"F1"), row.Number(u"F2"), row.Number(u"F3"),
                              row.Number(u"F4"));
    }
    // Nothing is lost without this one.
    bool Repeats(const Recorded& other) const {
        return nr == other.nr && Hi == other.Hi && rows.empty() == other.rows.empty() &&
               std::ranges::all_of(rows, [&](const Row& row) { return std::ranges::count(other.rows, row) > 0; });
    }
};

}  // namespace

// All or none: a second try would change the first ones twice.
void TFPomiary::EditRows(const std::function<void()>& edit) {
    const QScopedValueRollback all(fChangesAllRows, true);
    platform::Command command(Dt.Data());
    ForEachRow([&] {
        edit();
        Dt.PostIfModified();
    });
    command.Commit();
}

void TFPomiary::MakeEdits() {
    QMenu& menu = *Menus().front();
    for (const NumberEdit& e : kNumberEdits)
        platform::AddItem(menu, QString::fromLatin1(e.name), QString::fromUtf8(e.caption), {}, [this, &e] {
            const auto typed = AskNumber(QString::fromUtf8(e.title), QString::fromUtf8(e.prompt) + kOfAll,
                                         QString::fromLatin1(e.proposed));
            platform::Field& field = Dt[QString::fromLatin1(e.column)];
            if (!typed) return;
            if (e.edit == Replace) TellReplacedValues(Program(), Dt, field.Name(), *typed);
            EditRows([&] { field.SetDisplayText(TextOf(e.edit(field.Number(), *typed))); });
        });
    const auto add = [this](QMenu& to, const char* name, const char* caption, auto command) {
        platform::AddItem(to, QString::fromLatin1(name), QString::fromUtf8(caption), {},
                          [this, command] { (this->*command)(); });
    };
    add(menu, "Kopiujkoddomimosr1", "K&opiuj kod do mimośr.", &TFPomiary::CodesToEccentrics);
    add(menu, "Kopiujkoddowyscelu1", "Ko&piuj kod do wys.celu", &TFPomiary::CodesToSignalHeights);
    QMenu& numbers = *menu.addMenu(QStringLiteral("Przenumeruj..."));
    add(numbers, "Przenumerujpikiety1", "&Przenumeruj pikiety", &TFPomiary::Renumber);
    add(numbers, "Dodajprzedrostek1", "Dodaj przedrostek", &TFPomiary::AddPrefix);
    add(numbers, "Dodajprzyrostek1", "Dodaj przyrostek", &TFPomiary::AddSuffix);
    add(menu, "Zmienkodna1", "&Zmień kod na...", &TFPomiary::ChangeCodes);
    add(menu, "Wyczyscpikiety1", "Wyczyść pikiety", &TFPomiary::DeletePickets);
    add(menu, "Znajdznajdluzsza1", "Znajdź najdłuższą celową", &TFPomiary::FindLongestSight);
    add(menu, "OdejmijHzod4001", "Odejmij Hz od 400 g", &TFPomiary::MirrorDirections);

    auto* repeated = new QAction(QStringLiteral("&Usuń podwójne stanowiska"), this);  // only by its keys
    repeated->setObjectName(QStringLiteral("Usunpodwojnestanowiska1"));
    repeated->setShortcut(QKeySequence(QStringLiteral("Ctrl+Alt+2")));
    platform::OnClick(repeated, [this] { DeleteRepeatedStations(); });
    addAction(repeated);
}

// --- codes

void TFPomiary::CodesToEccentrics() {
    EditRows([this] {
        if (const auto number = NumberAtStart(Dt[book::kCode].Text())) Dt[book::kAside].Set(number);
    });
}

void TFPomiary::CodesToSignalHeights() {
    EditRows([this] {
        const auto number = NumberAtStart(Dt[book::kCode].Text());
        if (!number) return;  // the code would be lost
        Dt[book::kTargetHeight].Set(number);
        Dt[book::kCode].Clear();
    });
}

void TFPomiary::ChangeCodes() {
    const auto kod = platform::Prompts::The().Input(QStringLiteral("Kod"), QStringLiteral("Podaj nowy kod") + kOfAll);
    std::vector<Punkt> points;
    ForEachRow([&] { points.push_back({.Nr = PktNrOf(Dt[u"Nr"].Text()), .kod = Dt[book::kCode].Text()}); });
    if (kod && AgreesToCode(*kod, points)) EditRows([&] { Dt[book::kCode].Set(*kod); });
}

// --- numbers

void TFPomiary::Renumber() {
    const auto first = platform::Prompts::The().Input(QString::fromUtf8(kNumbering),
                                                      QStringLiteral("Podaj numer początkowy"), QStringLiteral("1"));
    if (!first || PktNrOf(*first).isEmpty()) return;
    bool any = false;
    ForEachRow([&] { any |= Station().TypeOfRow() == StationTask::kReference; });
    const bool all = any && platform::Prompts::The().AskToLose(QStringLiteral("Czy przenumerowac też nawiązania?"));
    QString nr = PktNrOf(*first);
    EditRows([&] {
        if (!all && Station().TypeOfRow() == StationTask::kReference) return;
        TakeStoredNr(Dt[u"Nr"], nr);
        nr = Program().Points().NextPktNr(nr, true);
    });
}

void TFPomiary::AddPrefix() {
    const auto text =
        platform::Prompts::The().Input(QString::fromUtf8(kNumbering), QStringLiteral("Podaj przedrostek"));
    if (text) ChangeNumbers([&](const QString& nr) { return *text + nr; });
}

void TFPomiary::AddSuffix() {
    const auto text = platform::Prompts::The().Input(QString::fromUtf8(kNumbering), QStringLiteral("Podaj przyrostek"));
    if (text) ChangeNumbers([&](const QString& nr) { return nr + *text; });
}

void TFPomiary::ChangeNumbers(const std::function<QString(const QString&)>& change) {
    EditRows([&] {
        if (Station().TypeOfRow() == StationTask::kReference) return;
        const QString nr = change(PktNrOf(Dt[u"Nr"].Text()));
        if (!nr.isEmpty() && !WhatIsWrongWithNumber(nr).isEmpty())
            throw platform::DataError(QStringLiteral("Numer \"%1\" jest za długi lub zawiera odstępy").arg(nr));
        TakeStoredNr(Dt[u"Nr"], nr);
    });
}

// --- rows and stations

void TFPomiary::DeletePickets() {
    std::vector<std::int64_t> pickets;
    ForEachRow([&] {
        if (Station().TypeOfRow() == StationTask::kPicket) pickets.push_back(Dt.Id());
    });
    const QString question = QStringLiteral("Skasować pikiety tego stanowiska (%1) ?").arg(pickets.size());
    if (pickets.empty() || !platform::Prompts::The().AskToLose(question)) return;
    DeleteRows(Program(), Dt, pickets);
    Ms.PostIfModified();
}

// As a recorder leaves them that was read twice. Another visit to the same point stays.
void TFPomiary::DeleteRepeatedStations() {
    Ms.PostIfModified();
    Dt.PostIfModified();
    platform::Database& job = Program().Database();
    platform::Query station(job, "select ID, N1, F1 from MASTER where Type = 'STN' order by ID");
    std::optional<Recorded> kept;
    for (station.Open(); !station.Eof(); station.Next()) {
        Recorded next(job, station);
        if (kept && next.Repeats(*kept))
            DeleteTask(job, next.id);
        else
            kept = std::move(next);
    }
}

void TFPomiary::FindLongestSight() {
    std::int64_t longest = 0;
    double most = 0;
    ForEachRow([&] {
        const double d = Dt[book::kDistance].Number().value_or(0);
        if (Station().TypeOfRow() == StationTask::kReference || d <= most) return;
        most = d;
        longest = Dt.Id();
    });
    Dt.GoTo(longest);
}

// As if the circle had been read the other way round.
void TFPomiary::MirrorDirections() {
    const TSetup setup = TaskSetup();
    EditRows([&] {
        if (const auto hz = Dt[book::kDirection].Number())
            Dt[book::kDirection].Set(RadToAngle(setup, FullCircle(-AngleToRad(setup, *hz))));
    });
}

}  // namespace fieldor
