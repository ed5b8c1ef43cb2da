// Commands that change other fields of many points, or delete them.
#include <QApplication>
#include <QClipboard>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgPktColumnData.h"
#include "APPS/Fieldor/core/pointview/PointEdits.h"
#include "APPS/Fieldor/core/pointview/PointImport.h"
#include "APPS/Fieldor/core/pointview/windows/DlgPkt2Col.h"
#include "APPS/Fieldor/core/pointview/windows/ImportDlg.h"
#include "APPS/Fieldor/core/pointview/windows/PunktyCommands.h"
#include "APPS/Fieldor/core/pointview/windows/TFPunkty.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Tokenizer.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {
namespace {

using platform::DataError;
using platform::Field;
using platform::Prompts;
using platform::Table;

const KnownRoutine kDelete(QStringLiteral("DeletePointList"),
                           [](const KnownRoutine::Call& call) { DeletePointList(call.session); });

QString Text(const char* text) { return QString::fromUtf8(text); }

// The points without a height that the user wants to be changed too. All are asked for before the first change.
QSet<std::int64_t> AskAboutNoHeight(TFPunkty& window, const QString& question) {
    QSet<std::int64_t> agreed;
    for (const ViewPoint& point : window.View())
        if (point.H == 0 && window.Program().Mesg().AskOnce(question)) agreed.insert(point.id);
    return agreed;
}

}  // namespace

void RunEdit(TFPunkty& window, const PointEdit& edit) {
    window.NeedOwnPoints();
    PointEdit::Answer answer{.ndig = window.Program().Setup().ndig};
    if (edit.input != PointEdit::Nothing) {
        const auto text = Prompts::The().Input(Text(edit.title), Text(edit.prompt), Text(edit.proposed));
        if (!text || (text->isEmpty() && edit.input == PointEdit::Number)) return;
        answer = ReadAnswer(edit, *text, answer.ndig);
    }
    Table& points = window.Ms();
    if (!*edit.aboutNoHeight) return window.EditPoints([&] { edit.change(points, answer); }, edit.stampsAll);
    const QSet<std::int64_t> agreed = AskAboutNoHeight(window, Text(edit.aboutNoHeight));
    window.EditPoints([&] {
        if (points[u"H"].Number().value_or(0) != 0 || agreed.contains(points.Id())) edit.change(points, answer);
    });
}

// --- columns

// A column of numbers that go into `field`'s place, and perhaps the other way round.
static void TakeNumbersFrom(TFPunkty& window, const QString& field, bool exchange) {
    Table& points = window.Ms();
    QHash<std::int64_t, QString> texts, before;
    for (points.First(); !points.Eof(); points.Next()) {
        texts.insert(points.Id(), points[field].DisplayText());
        before.insert(points.Id(), points[u"Nr"].Text());
    }
    ChangeNumbers(window, [&](const ViewPoint& point) { return texts.value(point.id); });
    if (!exchange) return;
    window.EditPoints([&] {
        const QString old = before.value(points.Id());
        if (points[u"Nr"].Text() != old) PutWhole(old, points[field]);
    });
}

void CopyColumns(TFPunkty& window) {
    window.NeedOwnPoints();
    const auto choice = window.Program().The<TDlgPkt2Col>().Ask(window.Ms());
    if (!choice || choice->from == choice->to) return;
    if (choice->to == u"Nr") return TakeNumbersFrom(window, choice->from, choice->exchange);
    if (choice->from == u"Nr" && choice->exchange) return TakeNumbersFrom(window, choice->to, true);
    Field &from = window.Ms()[choice->from], &to = window.Ms()[choice->to];
    window.EditPoints([&] { CopyColumn(from, to, choice->exchange); }, true);
}

void SetAnyField(TFPunkty& window) {
    window.NeedOwnPoints();
    const auto chosen = window.Program().The<TDlgPktColumnData>().Ask(window.Ms());
    if (!chosen) return;
    Field& field = window.Ms()[chosen->field];
    Prompts& prompts = Prompts::The();
    if (!prompts.AskYesNo(
            QStringLiteral("Ustawić wszystkie pola %1 na wartość %2 ?").arg(field.DisplayLabel, chosen->value)))
        return;
    if (chosen->field == u"Nr") return ChangeNumbers(window, [&](const ViewPoint&) { return chosen->value; });

    Table& points = window.Ms();
    points.Refresh();
    bool filled = false;
    for (points.First(); !filled && !points.Eof(); points.Next()) filled = !field.IsNull();
    const bool all = filled && prompts.AskYesNo(QStringLiteral("Pola które nie są puste też?"));
    window.EditPoints(
        [&] {
            if (all || field.IsNull()) field.SetDisplayText(chosen->value);
        },
        true);
}

void Recode(TFPunkty& window) {
    window.NeedOwnPoints();
    Prompts::FileQuestion question{
        .title = QStringLiteral("Plik z tabelą przekodowań o strukturze: StaryKod [spacja] NowyKod"),
        .folder = window.Program().Job().Folder(),
        .filter = QStringLiteral("Wszystkie pliki (*);;Pliki tekstowe (*.txt)")};
    const auto file = Prompts::The().OpenFile(question);
    if (!file) return;
    const RecodeTable codes = RecodeTable::LoadRecodeTable(*file);
    const bool intoComment = Prompts::The().AskYesNo(QStringLiteral("Nowe kody wpisywać do kolumny komentarz?"));
    Field &code = window.Ms()[u"Code"], &target = intoComment ? window.Ms()[u"COMMENT"] : code;
    window.EditPoints([&] { target.Set(codes.RecodeLookup(code.Text())); }, true);
}

// --- whole points

void DeleteUnused(TFPunkty& window) {
    window.NeedOwnPoints();
    const PktNrUsedInTasks used(window.Program().Database());
    QStringList unused;
    for (const ViewPoint& point : window.View())
        if (!used(PktNrOf(point.Nr))) unused << point.Nr;
    auto& list = window.Program().The<TDlgListPkt>();
    list.ClearSelection();
    list.MakeSelected(unused);
    DeletePointList(window.Program());
    window.Ms().Refresh();
}

void ClearPoints(TFPunkty& window) {
    window.NeedOwnPoints();
    window.Ms().Refresh();
    if (Prompts::The().AskYesNo(QStringLiteral("Uwaga! Skasujesz bezpowrotnie wszystkie punkty")))
        ClearTableAsk(window.Ms());
}

void ImportPoints(TFPunkty& window) {
    window.NeedOwnPoints();
    Session& session = window.Program();
    Prompts::FileQuestion question{.title = QStringLiteral("Otwórz"),
                                   .folder = session.Job().Folder(),
                                   .filter = QStringLiteral("Wszystkie pliki (*);;Pliki tekstowe (*.txt)")};
    const auto path = Prompts::The().OpenFile(question);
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
    if (!order) return;
    const auto others = session.The<TImportDlg2>().Ask(dialog.LeftFields());
    if (!others) return;

    PointImport import;
    for (const QString& label : *order) import.columns << names.value(label);
    for (auto value = others->begin(); value != others->end(); ++value)
        import.values[names.value(value.key())] = value.value();
    QStringList refused;
    window.WithAllPoints([&] {
        const platform::BusyCursor busy;
        refused = import.GenericImport(
            points, *file, [&] { return session.Mesg().AskOnce(QStringLiteral("Punkt już jest w bazie, zamienić?")); });
    });
    if (refused.isEmpty()) return;
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    session.Mesg().msg(refused.join(u'\n'));
}

// --- the clipboard

void CopyXYH(TFPunkty& window) {
    const Formats& format = window.Program().Format();
    Table& points = window.Ms();
    QApplication::clipboard()->setText(QStringList{format.FieldToStrXY(points[u"X"]), format.FieldToStrXY(points[u"Y"]),
                                                   format.FieldToStrH(points[u"H"])}
                                           .join(u' '));
}

// The user sees the coordinates before they are stored. What the point has already stays.
void PasteXYH(TFPunkty& window) {
    window.NeedOwnPoints();
    const QString delimiters = QStringLiteral("\t ,;").remove(window.Program().Format().DecimalSep());
    platform::Tokenizer tokens(QApplication::clipboard()->text());
    Table& points = window.Ms();
    points.Edit();
    for (const QStringView name : {u"X", u"Y", u"H"}) {
        const QString token = tokens.NextToken(delimiters);
        if (Field& field = points[name]; field.IsNull()) field.SetDisplayText(token);
    }
}

}  // namespace fieldor
