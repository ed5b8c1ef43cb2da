#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"

#include <QKeyEvent>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/points/windows/PickPointDialog.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "APPS/Fieldor/core/services/windows/Keystrokes.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HeaderPoints.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/ui/Bound.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {
namespace {

using platform::BoundEdit;
using platform::DataGrid;
using platform::Field;
using platform::Form;
using platform::Table;

BoundEdit* EditOf(Form& form, const Field& field) {
    for (auto* edit : form.findChildren<BoundEdit*>())
        if (edit->Source() == &field) return edit;
    return nullptr;
}

void Clear(const TaskPoint& copy) {
    for (Field* field : {copy.x, copy.y, copy.h})
        if (field) field->Clear();
}

// Where the origin is a position, the user may have meant it: he hears how to say so.
void Take(Session& session, const TaskPoint& copy, const Punkt& point) {
    const TSetup& setup = session.Setup();
    copy.Take(setup, point);
    if (copy.x && !IsPlaced(setup, point) && IsPlaced(setup, Punkt()))
        session.Mesg().warning(NoPosition(setup, point.Nr));
}

// The number has just been typed or chosen: its point's coordinates come into the task. A task never holds a number
// without a point.
void LookUp(Session& session, Form& form, const TaskPoint& copy) {
    const QString item = copy.nr->Text();
    Punkt point;
    if (copy.nr->Tag == kLookUpHeight) {
        if (session.Points().FindPkt(item, point))
            copy.Take(session.Setup(), WithoutOwnResults(copy.nr->Owner(), point));  // no line ends on its own result
        return;
    }
    Clear(copy);
    if (PktNrOf(item).isEmpty()) return;
    if (session.Points().FindPkt(item, point)) return Take(session, copy, point);
    if (session.Points().FindPktAsk(item, point)) return Take(session, copy, point);
    if (auto* edit = EditOf(form, *copy.nr)) edit->setFocus();
    copy.nr->Clear();
}

// A typed height may stand beside any number, but what the job told of one benchmark is not true of the next.
void TypeBenchmark(Session& session, const TaskPoint& copy, const QString& typed) {
    Punkt former;
    const bool isOther = PktNrOf(typed) != PktNrOf(copy.nr->Text());
    if (isOther && session.Points().FindPkt(copy.nr->Text(), former) && copy.h->Number() == former.H) copy.h->Clear();
    copy.nr->Set(typed);
}

// What a number is not, as it was typed: without its comma, in another unit, or in none (98°65' would pass for 99°05',
// and 2.000 m on a staff for 2 mm). Empty: it may be right.
QString WhatItIsNot(const Field& field, AngleUnit unit, const QString& typed, double number) {
    const double size = std::abs(number);
    const bool hasComma = typed.contains(u',') || typed.contains(u'.');
    if (field.Tag == 1 && size >= 2000) return QStringLiteral("kątem: brakuje przecinka");
    if (field.Tag == 1 && !IsReading(unit, number)) return QStringLiteral("kątem: minuty i sekundy są mniejsze od 60");
    if (field.Tag == kHeightOverPoint && size >= 100)
        return QStringLiteral("wysokością instrumentu ani celu: wpisuje się ją w metrach");
    if (field.Tag == kStaffReading && hasComma && size > 0 && size <= 5)
        return QStringLiteral("odczytem z łaty: wpisuje się go w całych jednostkach, nie w metrach");
    return {};
}

void TypeNumber(const TSetup& setup, Table* task, Field& field, const QString& typed) {
    const platform::Value value = field.Typed(typed);
    const AngleUnit unit = task && field.Tag == 1 ? UnitOfTask(*task, setup) : UnitOfAngles(setup);
    const QString wrong = WhatItIsNot(field, unit, typed, platform::ToNumber(value).value_or(0));
    if (!wrong.isEmpty()) throw platform::DataError(QStringLiteral("'%1' nie jest %2").arg(typed, wrong));
    field.Set(value);
}

void SetUpFields(Session& session, Form& form, Table& table) {
    auto* task = form.findChild<Table*>(QStringLiteral("Ms"));
    for (const auto& field : table.Fields()) {
        if (field->type() != Field::Type::Number) continue;
        if (!field->OnGetText)
            field->OnGetText = [&session, task](const Field& f) {
                const bool isOfTask = task && f.Tag == 1;
                return isOfTask ? FormatsOf(*task, session.Setup()).FieldToStrAngle(f)
                                : session.Format().FieldToStrMask(f);
            };
        if (!field->OnSetText)
            field->OnSetText = [&session, task](Field& f, const QString& typed) {
                TypeNumber(session.Setup(), task, f, typed);
            };
    }
    for (const TaskPoint& copy : TaskPoints(table)) {
        copy.nr->Size = kKeySize;
        copy.nr->OnValidate = [&session, &form, copy](Field&) { LookUp(session, form, copy); };
        if (copy.nr->Tag == kLookUpHeight)
            copy.nr->OnSetText = [&session, copy](Field&, const QString& typed) {
                TypeBenchmark(session, copy, typed);
            };
        BoundEdit* edit = copy.nr->Tag == kLookUp ? EditOf(form, *copy.nr) : nullptr;
        if (!edit) continue;
        platform::SetHint(edit, QStringLiteral("Dwuklik = lista punktów"));
        edit->OnDblClick = [&session, &table, name = copy.nr->Name()] { TDlgPickPkt(session).PickPkt(table, name); };
    }
}

void KeepDates(Table& tasks) {
    if (!tasks.Fields().empty())
        for (const char* date : {"DATA", "DATA_M"}) tasks.Stored(QString::fromLatin1(date)).Visible = false;
    tasks.BeforePost = [&tasks, before = tasks.BeforePost] {
        if (before) before();
        if (tasks.Modified() || tasks.state() == Table::State::Insert) StampDate(tasks);
    };
}

void KeepColumnWidths(Form& form, bool load) {
    const auto grids = form.findChildren<DataGrid*>();
    if (grids.isEmpty()) return;
    if (load)
        for (DataGrid* grid : grids) LoadGridLayout(form, *grid, ProgramDirFile(kOptionsFile));
    form.OnClose = [&form, before = form.OnClose] {
        if (before) before();
        for (DataGrid* grid : form.findChildren<DataGrid*>())
            SaveGridLayout(form, *grid, ProgramDirFileToWrite(kOptionsFile));
    };
}

QString SectionOf(const QWidget& form, const DataGrid& grid) {
    return FormSectionName(form.objectName()) + u'.' + grid.objectName();
}

}  // namespace

void InitCalcForm(Session& session, Form& form) {
    KeepColumnWidths(form, session.Setup().SetColumnSize);
    SetUpForm(session.Setup(), form);
    form.EnterMovesFocus = true;
    form.OnKeyDown = [&session](QKeyEvent& event) { return TypeTextOfKey(session.Setup(), event); };
    for (Table* table : form.findChildren<Table*>()) {
        if (table->Name().contains(u"MASTER", Qt::CaseInsensitive)) KeepDates(*table);
        SetUpFields(session, form, *table);
    }
}

QString FormSectionName(const QString& name) { return name.section(u'_', 0, 0); }

void SaveGridLayout(const QWidget& form, DataGrid& grid, const QString& file) {
    platform::IniFile ini(file);
    for (const DataGrid::Column& column : grid.Columns()) {
        const int width = grid.Width(column.field);
        ini.WriteInteger(SectionOf(form, grid), column.field, column.visible ? width : -width);
    }
    KeepSettings(ini);
}

void LoadGridLayout(const QWidget& form, DataGrid& grid, const QString& file) {
    const platform::IniFile ini(file);
    for (const DataGrid::Column& column : grid.Columns()) {
        const int width = ini.ReadInteger(SectionOf(form, grid), column.field, grid.Width(column.field));
        grid[column.field].visible = width >= 0;
        grid.SetWidth(column.field, std::abs(width));
    }
    grid.Redraw();
}

}  // namespace fieldor
