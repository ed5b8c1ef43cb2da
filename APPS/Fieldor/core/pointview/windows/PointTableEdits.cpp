// Commands that change other fields of many points, or delete them.
#include <QApplication>
#include <QClipboard>
#include <QStatusTipEvent>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/pointlist/windows/ColumnValuesDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/pointview/PointEdits.h"
#include "APPS/Fieldor/core/pointview/PointImport.h"
#include "APPS/Fieldor/core/pointview/windows/ImportOrderDialog.h"
#include "APPS/Fieldor/core/pointview/windows/PointColumnsToShowDialog.h"
#include "APPS/Fieldor/core/pointview/windows/PointTableCommands.h"
#include "APPS/Fieldor/core/pointview/windows/PointTableWindow.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/PointReader.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

using platform::DataError;
using platform::Field;
using platform::Prompts;
using platform::Table;

QString Text(const char* text) { return QString::fromUtf8(text); }

// The points without a height that the user wants to be changed too. All are asked for before the first change.
QSet<std::int64_t> AskAboutNoHeight(TFPunkty& window, const QString& question) {
    QSet<std::int64_t> agreed;
    for (const ViewPoint& point : window.View())
        if (point.H == 0 && window.Program().Mesg().AskOnce(question, Prompts::Icon::Loss)) agreed.insert(point.id);
    return agreed;
}

Field& StoredField(TFPunkty& window, const QString& name) {
    Field& field = window.Ms()[name];
    if (field.IsCalculated())
        throw DataError(QStringLiteral("Kolumna %1 jest wyliczana, nie można do niej pisać").arg(field.DisplayLabel));
    return field;
}

// The texts of `field` become the numbers, and perhaps the other way round.
void TakeNumbersFrom(TFPunkty& window, Field& field, bool exchange) {
    Table& points = window.Ms();
    QHash<std::int64_t, QString> texts;
    WalkView(points, QStringLiteral("Odczyt punktów"), [&] { texts.insert(points.Id(), field.DisplayText()); });
    ChangeNumbers(
        window, [&](const ViewPoint& point) { return texts.value(point.id); },
        [&](bool renumbered) {
            if (exchange && renumbered) field.SetDisplayText(points[u"Nr"].Text());
        });
}

std::optional<QString> AskFile(TFPunkty& window) {
    Prompts::FileQuestion question{.title = QStringLiteral("Otwórz"),
                                   .filter = QStringLiteral("Wszystkie pliki (*);;Pliki tekstowe (*.txt)")};
    return AskFileToOpen(window.Program(), question);
}

bool ShowsAll(TFPunkty& window) {
    platform::Query all(window.Program().Database(), "select count(*) as Points from POINTS");
    all.Open();
    return all.Integer(u"Points") == std::ssize(window.View());
}

// Enter alone would clear the codes or types of all points in view, and another code replace different ones.
bool AgreesTo(const PointEdit& edit, const PointEdit::Answer& answer, TFPunkty& window) {
    const bool isCode = edit.input == PointEdit::Text, isType = edit.input == PointEdit::Whole;
    if (!isCode && !(isType && answer.number == 0)) return true;
    const std::vector<ViewPoint> view = window.View();
    std::vector<Punkt> points(view.begin(), view.end());
    if (isCode) return AgreesToCode(answer.text, std::move(points), ShowsAll(window));
    std::erase_if(points, [](const Punkt& point) { return point.typ == 0; });
    return points.empty() || AskToLoseChosen(u"Skasować typy punktów", NumbersOf(points));
}

}  // namespace

void RunEdit(TFPunkty& window, const PointEdit& edit) {
    window.NeedModifiable();
    const TSetup& setup = window.Program().Setup();
    PointEdit::Answer answer{.ndig = setup.ndig};
    if (edit.input != PointEdit::Nothing) {
        const auto text = Prompts::The().Input(Text(edit.title), Text(edit.prompt), Text(edit.proposed));
        if (!text || (text->isEmpty() && edit.input == PointEdit::Number)) return;
        answer = ReadAnswer(edit, *text, answer.ndig);
        if (!AgreesTo(edit, answer, window)) return;
    }
    Table& points = window.Ms();
    if (!*edit.aboutNoHeight) {
        window.EditPoints([&] { ApplyEdit(edit, setup, points, answer); }, edit.stampsAll);
        return;
    }
    const QSet<std::int64_t> agreed = AskAboutNoHeight(window, Text(edit.aboutNoHeight));
    window.EditPoints(
        [&] {
            if (points[u"H"].Number().value_or(0) != 0 || agreed.contains(points.Id()))
                ApplyEdit(edit, setup, points, answer);
        },
        false);
}

// --- columns

void CopyColumns(TFPunkty& window) {
    window.NeedModifiable();
    const auto choice = window.Program().The<TDlgPkt2Col>().Ask(window.Ms());
    if (!choice || choice->from == choice->to) return;
    Field& from = choice->exchange ? StoredField(window, choice->from) : window.Ms()[choice->from];
    Field& to = StoredField(window, choice->to);
    if (to.Name() == u"Nr") return TakeNumbersFrom(window, from, choice->exchange);
    if (from.Name() == u"Nr" && choice->exchange) return TakeNumbersFrom(window, to, true);
    window.EditPoints([&] { CopyColumn(from, to, choice->exchange); });
}

void SetAnyField(TFPunkty& window) {
    window.NeedModifiable();
    const auto chosen = window.Program().The<TDlgPktColumnData>().Ask(window.Ms());
    if (!chosen) return;
    Field& field = StoredField(window, chosen->field);
    Prompts& prompts = Prompts::The();
    if (!prompts.AskToLose(
            QStringLiteral("Ustawić wszystkie pola %1 na wartość %2 ?").arg(field.DisplayLabel, chosen->value)))
        return;
    bool filled = false;
    WalkView(window.Ms(), QStringLiteral("Odczyt punktów"), [&] { filled = filled || !field.DisplayText().isEmpty(); });
    const bool all = filled && prompts.AskToLose(QStringLiteral("Pola które nie są puste też?"));
    if (field.Name() == u"Nr")
        return ChangeNumbers(window, [&](const ViewPoint& point) { return all ? chosen->value : point.Nr; });
    window.EditPoints([&] {
        if (all || field.DisplayText().isEmpty()) field.SetDisplayText(chosen->value);
    });
}

void Recode(TFPunkty& window) {
    window.NeedModifiable();
    QStatusTipEvent hint(
        QStringLiteral("Należy podać nazwę pliku z tabelą przekodowań o strukturze: StaryKod [spacja] NowyKod"));
    QApplication::sendEvent(window.window(), &hint);
    const auto file = AskFile(window);
    if (!file) return;
    const RecodeTable codes = RecodeTable::LoadRecodeTable(*file);
    const bool intoComment = Prompts::The().AskToLose(QStringLiteral("Nowe kody wpisywać do kolumny komentarz?"));
    Field &code = window.Ms()[u"Code"], &target = intoComment ? window.Ms()[u"COMMENT"] : code;
    window.EditPoints([&] { target.Set(codes.RecodeLookup(code.Text()).left(target.Size)); });
}

// --- whole points

// The list offers the points of the job, and only those are deleted, whichever the window shows.
void DeleteUnused(TFPunkty& window) {
    const PktNrUsedInTasks used(window.Program().Database());
    QStringList unused;
    for (const ViewPoint& point : window.View())
        if (!used(PktNrOf(point.Nr))) unused << point.Nr;
    auto& list = window.Program().The<TDlgListPkt>();
    list.ClearSelection();
    list.MakeSelected(unused);
    const platform::KeptRow here(window.Ms());
    window.Ms().First();
    DeletePointList(window.Program());
}

void ClearPoints(TFPunkty& window) {
    window.NeedModifiable();
    window.Ms().PostIfModified();
    if (Prompts::The().AskToLose(QStringLiteral("Uwaga! Skasujesz bezpowrotnie wszystkie punkty")))
        ClearTableAsk(window.Ms());
}

void ImportPoints(TFPunkty& window) {
    window.NeedModifiable();
    Session& session = window.Program();
    const auto path = AskFile(window);
    if (!path) return;
    auto file = platform::TextReader::Open(*path);
    if (!file) throw DataError(file.error().Message());

    QHash<QString, QString> names;  // of the fields, by their labels
    QStringList labels;
    Table& points = window.Ms();
    for (size_t i = 1; i < points.Fields().size(); ++i) {
        const Field& field = *points.Fields()[i];
        if (field.IsCalculated()) continue;
        labels << field.DisplayLabel;
        names.insert(field.DisplayLabel, field.Name());
    }
    auto& dialog = session.The<TImportDlg>();
    const auto order = dialog.Ask(labels);
    if (!order || order->isEmpty()) return;
    const auto others = session.The<TImportDlg2>().Ask(dialog.LeftFields());
    if (!others) return;

    PointImport import;
    for (const QString& label : *order) import.columns << names.value(label);
    for (auto value = others->begin(); value != others->end(); ++value)
        import.values[names.value(value.key())] = value.value();
    window.Ms().PostIfModified();
    const platform::BusyCursor busy;
    const platform::ControlsDisabled still(points);
    const auto lines = import.Read(points.Data(), *file, [&] {
        return session.Mesg().AskOnce(QStringLiteral("Punkt już jest w bazie, zamienić?"), Prompts::Icon::Loss);
    });
    const QStringList refused = lines.refused + import.GenericImport(points.Data(), session.Setup(), lines.points);
    if (!refused.isEmpty()) window.List(refused);
}

// --- the clipboard

// What the point lacks keeps its place: a height alone must not come back as X.
void CopyXYH(TFPunkty& window) {
    Table& points = window.Ms();
    QStringList texts{points[u"X"].DisplayText(), points[u"Y"].DisplayText(), points[u"H"].DisplayText()};
    for (QString& text : texts)
        if (text.isEmpty()) text = u'-';
    QApplication::clipboard()->setText(texts.join(u' '));
}

// The user sees the coordinates before they are stored. What the point has already stays.
void PasteXYH(TFPunkty& window) {
    window.NeedModifiable();
    const QString copied = QApplication::clipboard()->text();  // it may begin with an empty cell
    const std::string text = copied.section(u'\n', 0, 0, QString::SectionSkipEmpty).remove(u'\r').toStdString();
    platform::PointReader reader({.columns = platform::ReadMeasure(text) ? "X" : "XYH"});
    const auto read = reader.Read(text);
    if (!read) throw DataError(read.error().what);
    if (!*read) return;
    const platform::PointText& point = **read;
    Table& points = window.Ms();
    points.Edit();
    for (const auto& [name, value] : {std::pair(u"X", point.X), {u"Y", point.Y}, {u"H", point.H}})
        if (Field& field = points[name]; field.DisplayText().isEmpty() && value) field.Set(value);
}

}  // namespace fieldor
