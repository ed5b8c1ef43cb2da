// What fills the editor of observations from elsewhere. Every import adds rows; none replaces any.
#include <set>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/AdjustmentTasks.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "APPS/Fieldor/levelling/LineTask.h"
#include "APPS/Fieldor/levelling/NamedDifferences.h"
#include "APPS/Fieldor/levelling/StaffBook.h"
#include "APPS/Fieldor/network/observations/windows/ObservationsWindow.h"
#include "APPS/Fieldor/network/observations/windows/StationSights.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using namespace Qt::StringLiterals;
using platform::Stepping;
using platform::Value;

namespace {

const QString kImporting = u"Import pomiarów"_s;
const QString kRise = observation::kRise.toString();

// The readings of a technical levelling still give what was computed from them.
bool IsUpToDate(const std::vector<StaffRow>& book, const std::vector<std::optional<double>>& measured) {
    // An empty line ends here as well, since none_of holds for no rows; LevelledDifferences then
    // still counts it as up to date.
    if (std::ranges::none_of(measured, [](const auto& dH) { return dH.has_value(); })) return true;  // never computed
    const auto now = SightsOf(book);
    const auto same = [](const std::optional<double>& dH, const std::optional<LevelSight>& sight) {
        // Both values must be there, or both missing, before either is read. A stored 1.23450
        // against a fresh 1.23453 differs by 0.00003 and passes; against 1.23470 it differs by
        // 0.0002, and the whole line is outdated.
        return dH.has_value() == sight.has_value() && (!dH || std::abs(*dH - sight->dH) < 0.0001);
    };
    return now && std::ranges::equal(measured, *now, same);
}

// Of each point. A line that was copied, reversed or joined from others has none of its own.
using StaffReadings = std::set<std::pair<QString, double>>;
// The point that a back reading belongs to is carried along in at: first the start, then the last
// point read ahead. With start A, a row with back 1.2 gives (A, 1.2); a row 5 with ahead 0.8 and
// back 1.5 gives (5, 0.8) and (5, 1.5), so ahead must be handled before back.
StaffReadings ReadingsIn(const std::vector<StaffRow>& book, QString at, const QString& end) {
    StaffReadings readings;
    for (const StaffRow& row : book) {
        // The last row may leave its number empty, since the line itself names its end. Filed
        // under an empty number, its reading would not match that of a copy which names the point.
        const QString nr = row.nr.isEmpty() && &row == &book.back() ? end : row.nr;
        if (row.side) readings.emplace(nr, *row.side);
        if (row.ahead) readings.emplace(at = nr, *row.ahead);
        if (row.back) readings.emplace(at, *row.back);
    }
    return readings;
}

// Of all technical levellings of the job, as they were measured: an adjustment spreads misclosures itself.
std::vector<NamedDifference> LevelledDifferences(platform::Database& job, TaskIds& upToDate, QStringList& outdated,
                                                 QStringList& copied) {
    // These tables are separate from Ms and Dt of the window. SetMaster ties the details to the
    // current line, which is why rows.First() below starts anew for each one.
    platform::Table lines(job, u"MASTER"_s), rows(job, u"DETAIL"_s);
    lines.SetRange(u"Type"_s, u"NWT"_s);
    rows.SetMaster(lines, u"Master"_s);
    lines.Open();
    rows.Open();
    std::vector<NamedDifference> all;
    StaffReadings known;
    for (lines.First(); !lines.Eof(); lines.Next()) {
        std::vector<NamedSight> sights;
        std::vector<StaffRow> book;
        std::vector<std::optional<double>> measured;
        for (rows.First(); !rows.Eof(); rows.Next()) {
            const auto number = [&](QStringView column) { return rows[column].Number(); };
            // The correction is taken off the stored difference: 1.234 with a correction of 0.002
            // gives 1.232. A missing correction counts as 0, a missing difference stays missing.
            const auto corrected = number(line_task::kDifference);
            const auto dH =
                corrected ? std::optional(*corrected - number(staff_row::kCorrection).value_or(0)) : corrected;
            const QString nr = PktNrOf(rows[line_task::kPointNr].Text());
            const StaffRow& read =
                book.emplace_back(nr, number(staff_row::kBack), number(staff_row::kSide), number(staff_row::kAhead));
            sights.push_back({{}, nr, read.ahead.has_value(), dH});
            measured.push_back(dH);
        }
        // Skipped whole: neither its differences nor its id are passed on, and its readings don't
        // enter known, so they can't make a later line look copied.
        if (!IsUpToDate(book, measured)) {
            outdated << TaskCaption(job, lines.Id());
            continue;
        }
        const QString start = PktNrOf(lines[line_task::kStart].Text()), end = PktNrOf(lines[line_task::kEnd].Text());
        const auto ofLine = NamedDifferences(start, sights, end);
        if (book.empty() || !ofLine.empty()) upToDate.push_back(lines.Id());  // others were never computed
        all.insert(all.end(), ofLine.begin(), ofLine.end());
        if (ofLine.empty()) continue;
        const StaffReadings readings = ReadingsIn(book, start, end);
        // Asked before the line's own readings go into known, or it would match itself. The
        // reversal of an earlier line has the same pairs of point and reading and is listed,
        // whereas one fresh reading is enough to clear a line. Of two equal lines the later is
        // named, and its differences have been added above all the same.
        if (std::ranges::all_of(readings, [&](const auto& reading) { return known.contains(reading); }))
            copied << TaskCaption(job, lines.Id());
        known.insert(readings.begin(), readings.end());
    }
    return all;
}

// Those of one import, so that the next one finds its means again.
std::vector<RowContents> Averaged(std::vector<RowContents> rows, double tolerance) {
    std::vector<RepeatedRow> differences;
    for (const RowContents& row : rows) {
        const auto nr = [&](const QString& column) { return PktNrOf(platform::ToText(row.at(column))); };
        // The id is the row's index in rows, so the means lead straight back to it. Each row must
        // come with both numbers and a rise, as ImportStations fills them.
        differences.push_back(
            {std::ssize(differences), nr(u"Nr"_s), nr(u"Nr1"_s), {}, {*platform::ToNumber(row.at(kRise))}});
    }
    for (const MeanOfRows& mean : AverageHeightDiffs(differences, tolerance)) {
        // A mean over rows 0 and 2 empties both rises and then writes the mean into row 0. Row 2
        // is erased only after the loop, since erasing it here would shift the indices that later
        // means use.
        for (const std::int64_t row : mean.rows) rows[row][kRise] = Value();
        rows[mean.rows.front()][kRise] = mean.value[0];
    }
    std::erase_if(rows, [](const RowContents& row) { return platform::IsNull(row.at(kRise)); });
    return rows;
}

}  // namespace

// A kind's own imports are enabled; those always shown stay greyed in the other windows. The
// window for angles thus lists levelling, angles, sides and GPS, with only the angles enabled, and
// leaves out RW5, JXL, text dH and the bulk points.
void TFEditWyr::MakeImports(ObservationKind kind, QMenu& menu) {
    using enum ObservationKind;
    const auto file = [this](ObservationFile (*read)(platform::TextReader&)) {
        return [this, read] { ImportFile(read); };
    };
    const struct {
        const char *name, *caption;
        ObservationKind of;
        bool isAlwaysShown;
        std::function<void()> run;
    } imports[] = {
        {"ImportNiwelacji1", "Import dH z Niwelacja Techniczna", DH, true, [this] { ImportLevellings(); }},
        {"ImportDh1", "&Import tekstowy dH", DH, false, file(ReadHeightDiffText)},
        {"ImportKatow1", "Import tekstowy kąty L C P Kąt", Katy, true, file(ReadAngleText)},
        {"ImportBokow1", "Imort tekstowy boki P K Bok", Boki, true, file(ReadSideText)},
        {"ImportGps1", "Import tekstowy GPS: P K dx dy", WektoryGPS, true, file(ReadVectorText)},
        {"ImportRw51", "Import dx dy z pliku RW5", WektoryGPS, false, file(ReadRw5Vectors)},
        {"ImportJxl1", "Import dx dy z pliku JXL (Trimble)", WektoryGPS, false, file(ReadJobXmlVectors)},
        {"Masowe1", "Masowe wstawienie punktów", Punkty, false, [this] { AddUncertainPoints(); }},
    };
    menu.addSeparator();
    for (const auto& import : imports)
        if (import.of == kind || import.isAlwaysShown)
            platform::AddItem(menu, QString::fromLatin1(import.name), QString::fromUtf8(import.caption), {}, import.run)
                ->setEnabled(import.of == kind);
}

// Empty numbers and missing values become nulls, which the editor tells apart from 0: an own error
// that is null gives way to the assumed one.
void TFEditWyr::Add(const std::vector<ObservationRow>& observations) {
    const auto text = [](const QString& nr) { return nr.isEmpty() ? Value() : Value(nr); };
    const auto number = [](std::optional<double> value) { return value ? Value(*value) : Value(); };
    std::vector<RowContents> rows;
    for (const ObservationRow& row : observations)
        rows.push_back({{u"Nr"_s, text(row.Nr)},
                        {u"Nr1"_s, text(row.Nr1)},
                        {u"Nr2"_s, text(row.Nr2)},
                        {u"F1"_s, number(row.F1)},
                        {u"F2"_s, number(row.F2)},
                        {u"F3"_s, number(row.F3)},
                        {u"X"_s, number(row.X)},
                        {u"Y"_s, number(row.Y)},
                        {u"H"_s, number(row.H)}});
    AddObservations(fSession, Ms[u"Type"].Text(), rows);
}

void TFEditWyr::ImportStations() {
    const platform::KeptRow here(Dt);
    const auto chosen = ChooseSights(fSession, TDlgImpKier::HeightDifferences);
    if (!chosen) return;
    std::vector<RowContents> rows;
    for (const StationSights& station : Stepping(kImporting, chosen->stations)) {
        // Without the height of the instrument the rises can't be referred to the station point,
        // so the whole station is passed over with a warning. A single sight without a rise is
        // dropped silently.
        if (!station.Hi) {
            fSession.Mesg().warning(u"Stanowisko %1 nie ma wysokości instrumentu: pominięto"_s.arg(station.nr));
            continue;
        }
        for (const StationSights::Sight& sight : station.sights) {
            if (!sight.rise) continue;
            // H takes the length in kilometres, so a sight of 250 m gets 0.25. Without a distance,
            // or when no weights were asked for, it stays empty.
            const bool isWeighted = chosen->how.weighted && sight.distance;
            rows.push_back({{u"Nr"_s, station.nr},
                            {u"Nr1"_s, sight.target},
                            {kRise, *sight.rise + *station.Hi},
                            {u"H"_s, isWeighted ? Value(*sight.distance / 1000) : Value()},
                            {u"Type"_s, sight.type}});
        }
    }
    const ObservationImport& how = chosen->how;
    // There are two rounds of averaging: first among the new rows in memory, then, through
    // MergeHeightDiffs, over the detail table. The code is fixed because this command exists only
    // in the window for DH.
    AddObservations(fSession, u"+DH"_s, how.average ? Averaged(std::move(rows), how.maxDh) : rows);
    HandedOver(fSession, NetworkKind::Levelling, chosen->tasks);
    if (how.average) MergeHeightDiffs(how.maxDh);
}

void TFEditWyr::ImportLevellings() {
    const platform::KeptRow here(Dt);
    TaskIds upToDate;
    QStringList outdated, copied;
    const std::vector<NamedDifference> differences =
        LevelledDifferences(fSession.Database(), upToDate, outdated, copied);
    std::vector<RowContents> taken;
    for (const auto& [from, to, dH] : differences) taken.push_back({{u"Nr"_s, from}, {u"Nr1"_s, to}, {kRise, dH}});
    AddObservations(fSession, u"+DH"_s, taken);
    HandedOver(fSession, NetworkKind::Levelling, upToDate);
    MarkLevelled(fSession, upToDate, taken);
    if (!copied.isEmpty())
        fSession.Mesg().warning(
            u"Te ciągi mają te same odczyty co inne. Usuń ich przewyższenia, bo liczą się podwójnie:\n"_s +
            copied.join(u'\n'));
    // That nothing was found is said only when no line was outdated, since outdated lines already
    // explain a missing result.
    if (!outdated.isEmpty())
        fSession.Mesg().warning(u"Pominięto ciągi zmienione po obliczeniu, użyj w nich \"Oblicz\":\n"_s +
                                outdated.join(u'\n'));
    else if (differences.empty())
        fSession.Mesg().warning(u"Nie znaleziono obliczonych ciągów niwelacji technicznej"_s);
}

// A file with an error still delivers the rows and points that were read: these are stored first,
// then the remarks are shown, and the error comes last, without a second message that nothing was
// found.
void TFEditWyr::ImportFile(ObservationFile (*read)(platform::TextReader&)) {
    const platform::KeptRow here(Dt);
    const auto path = AskFileToOpen(fSession);
    if (!path) return;
    auto reader = platform::TextReader::Open(*path);
    if (!reader) throw platform::DataError(reader.error().Message());
    ObservationFile file = read(*reader);
    RefuseUnfitNumbers(file);
    const QString brokenOff = RunImport(fSession.Points(), [&] {
        Add(file.rows);
        // A point that WhatIsWrongWith objects to becomes a remark and the loop goes on, so it
        // doesn't hold up the others.
        for (const Punkt& point : Stepping(kImporting, file.points))
            if (const QString why = fSession.Points().WhatIsWrongWith(point); !why.isEmpty())
                file.remarks.push_back({u"pominięto punkt %1: %2"_s.arg(point.Nr, why)});
            else
                fSession.Points().SavePkt(point);
    });
    if (!brokenOff.isEmpty()) file.remarks.push_back({brokenOff});

    TMesg& mesg = fSession.Mesg();
    if (!file.remarks.empty()) {
        const MessageMode collecting(mesg, TMsgType::mtWsad);
        for (const platform::ReadError& remark : file.remarks) mesg.warning(remark.Message());
    }
    if (file.error) return mesg.error(file.error->Message());
    if (file.rows.empty()) mesg.warning(u"Nie znaleziono pomiarów w pliku"_s);
}

void TFEditWyr::AddUncertainPoints() {
    constexpr double kUsualError = 0.02;
    const platform::KeptRow here(Dt);
    const auto typed =
        platform::Prompts::The().Input(u"Parametry dokładności mx i my"_s, u"Wprowadź domyślny błąd punktu (mx=my)"_s,
                                       fSession.Format().FloatToStrXY(kUsualError));
    if (!typed) return;
    // Zero or a negative number falls back to the usual error, as the editor itself accepts only
    // errors above 0: "0" gives 0.02.
    const double error = StrToFloatComma(*typed) > 0 ? StrToFloatComma(*typed) : kUsualError;
    const std::vector<Punkt> points = fSession.The<TDlgListPkt>().Choose();
    std::vector<ObservationRow> rows;
    // X and Y of an observation are the errors mx and my here, not the coordinates of the point.
    for (const Punkt& point : points) rows.push_back({.Nr = point.Nr, .X = error, .Y = error});
    Add(rows);
}

// Runs when a column of the grid for vectors is left. A typed dx or dy is kept, and the question
// comes only once both points are found with coordinates.
void TFEditWyr::OfferVector() {
    const ObservationRow row = Row();
    if (row.F1 || row.F2) return;
    const auto from = fSession.Points().FindPlaced(row.Nr), to = fSession.Points().FindPlaced(row.Nr1);
    const auto unmeasured = platform::Prompts::Icon::Loss;  // it would pass for an observation
    if (!from || !to || !fSession.Mesg().AskOnce(u"Wyliczyć dx i dy z XY punktów?"_s, unmeasured)) return;
    // End minus start: from X 100.00 to X 130.50 gives a dx of 30.50. The row is not posted here.
    Dt[observation::kDx].Set(to->X - from->X);
    Dt[observation::kDy].Set(to->Y - from->Y);
}

}  // namespace fieldor
