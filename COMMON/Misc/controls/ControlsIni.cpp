#include "COMMON/Misc/controls/ControlsIni.h"

#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QSpinBox>
#include <QTextEdit>
#include <algorithm>

#include "COMMON/Misc/controls/NvGrid.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Component.h"

using namespace Qt::StringLiterals;
using platform::IniFile;

namespace misc {
namespace {

// ------------------------------------------------------------------------------------------ controls with one value

// The sections are those that files have always had.
struct Kind {
    const QMetaObject& control;
    QString section;
    const char* property;
    QVariant ifMissing;  // what a file that lacks the control is compared with; none: nothing to compare
};

const Kind* KindOf(const QObject& control) {
    static const Kind kinds[] = {
        {QLineEdit::staticMetaObject, u"TEdit"_s, "text", u""_s},
        {QCheckBox::staticMetaObject, u"TCheckBox"_s, "checked", false},
        {QRadioButton::staticMetaObject, u"TRadioButton"_s, "checked", false},
        {QComboBox::staticMetaObject, u"TComboBox"_s, "currentIndex", {}},
        {QAction::staticMetaObject, u"TMenuItem"_s, "checked", false},
        {QSpinBox::staticMetaObject, u"TSpinEdit"_s, "value", 0},
    };
    for (const Kind& kind : kinds)
        if (control.metaObject()->inherits(&kind.control)) return &kind;
    return nullptr;
}

QVariant Stored(const IniFile& file, const Kind& kind, const QString& name, const QVariant& ifMissing) {
    if (ifMissing.typeId() == QMetaType::Bool) return file.ReadBool(kind.section, name, ifMissing.toBool());
    if (ifMissing.typeId() == QMetaType::Int) return file.ReadInteger(kind.section, name, ifMissing.toInt());
    return file.ReadString(kind.section, name, ifMissing.toString());
}

void Save(IniFile& file, const Kind& kind, const QString& name, const QVariant& value) {
    file.WriteString(kind.section, name,
                     value.typeId() == QMetaType::Bool ? QString::number(value.toInt()) : value.toString());
}

void Load(const IniFile& file, const Kind& kind, QObject& control) {
    const QVariant value = Stored(file, kind, control.objectName(), control.property(kind.property));
    const auto* combo = qobject_cast<const QComboBox*>(&control);
    if (!combo || value.toInt() < combo->count()) control.setProperty(kind.property, value);
}

bool Matches(const IniFile& file, const Kind& kind, const QObject& control) {
    const QVariant now = control.property(kind.property);
    return Stored(file, kind, control.objectName(), kind.ifMissing.isValid() ? kind.ifMissing : now) == now;
}

// ------------------------------------------------------------------------------------------------------------ memos

bool IsMemo(const QObject& control) {
    return qobject_cast<const QPlainTextEdit*>(&control) || qobject_cast<const QTextEdit*>(&control);
}

QStringList LinesOf(const QObject& memo) {
    const QStringList lines = platform::ComponentProperty(memo, u"Lines").toStringList();
    return lines == QStringList(QString()) ? QStringList() : lines;
}

QStringList StoredLines(const IniFile& file, const QString& name) {
    QStringList lines;
    for (int i = 0; file.HasKey(name, QString::number(i)); ++i) lines << file.ReadString(name, QString::number(i));
    return lines;
}

void SaveMemo(IniFile& file, const QObject& memo) {
    QStringList lines = LinesOf(memo);
    for (int i = 0; i < lines.size(); ++i) lines[i] = u"%1=\"%2\""_s.arg(i).arg(lines[i]);
    file.EraseSection(memo.objectName());
    file.AppendLines(memo.objectName(), lines);
}

// ------------------------------------------------------------------------------------------------------------ grids

constexpr int kMostRows = 1'000'000, kMostColumns = 1000;  // more is damage

struct Escape {
    QString plain, written;
};
const Escape kEscapes[] = {{u"\""_s, u"%%%034"_s}, {u"\r"_s, u"%%%013"_s}, {u"\n"_s, u"%%%010"_s}};

QStringList BodyOf(const TNvGrid& grid, int firstRow) {
    QStringList lines{u"RowCount=%1"_s.arg(grid.RowCount()), u"ColCount=%1"_s.arg(grid.ColCount())};
    for (int row = firstRow; row < grid.RowCount(); ++row) {
        for (int column = 0; column < grid.ColCount(); ++column) {
            QString text = grid.Cell(column, row);
            for (const Escape& escape : kEscapes) text.replace(escape.plain, escape.written);
            if (!text.isEmpty()) lines << u"%1_%2="_s.arg(column).arg(row) + text;
        }
    }
    return lines;
}

void LoadGrid(const IniFile& file, TNvGrid& grid) {
    const QString name = grid.objectName();
    const int rows = file.ReadInteger(name, u"RowCount"_s), columns = file.ReadInteger(name, u"ColCount"_s);
    if (rows < 1 || rows > kMostRows || columns > kMostColumns) return;
    grid.ClearGrid();
    grid.SetRowCount(rows);
    grid.SetColCount(std::max(columns, grid.ColCount()));  // an older file may lack columns of this window
    for (const QString& line : file.Lines(name)) {
        const qsizetype equals = line.indexOf(u'='), middle = line.indexOf(u'_');
        if (middle < 0 || middle > equals) continue;
        const int column = platform::ReadInt(line.left(middle)).value_or(-1);
        const int row = platform::ReadInt(line.mid(middle + 1, equals - middle - 1)).value_or(-1);
        if (row < 1 || row >= grid.RowCount() || column < 0 || column >= grid.ColCount()) continue;
        QString text = line.mid(equals + 1);
        for (const Escape& escape : kEscapes) text.replace(escape.written, escape.plain);
        grid.SetCell(column, row, text);
    }
}

bool GridMatches(const IniFile& file, const TNvGrid& grid) {
    QStringList stored = file.Lines(grid.objectName());
    stored.removeIf([](const QString& line) { return line.section(u'=', 0, 0).endsWith(u"_0"_s); });
    return stored == BodyOf(grid, 1);
}

}  // namespace

void SaveControlToIni(IniFile& file, const QObject& control) {
    const QString name = control.objectName();
    if (const Kind* kind = KindOf(control)) {
        Save(file, *kind, name, control.property(kind->property));
    } else if (IsMemo(control)) {
        SaveMemo(file, control);
    } else if (const auto* grid = qobject_cast<const TNvGrid*>(&control)) {
        file.EraseSection(name);
        file.AppendLines(name, BodyOf(*grid, 0));
    }
}

void LoadControlFromIni(const IniFile& file, QObject& control) {
    if (const Kind* kind = KindOf(control))
        Load(file, *kind, control);
    else if (IsMemo(control))
        platform::SetComponentProperty(control, u"Lines", StoredLines(file, control.objectName()));
    else if (auto* grid = qobject_cast<TNvGrid*>(&control))
        LoadGrid(file, *grid);
}

bool ReadControlFromIni(const IniFile& file, const QObject& control) {
    const Kind* kind = KindOf(control);
    return kind && file.HasKey(kind->section, control.objectName());
}

bool ControlsMatchIni(const IniFile& file, const QList<QObject*>& controls) {
    return std::ranges::all_of(controls, [&](const QObject* control) {
        if (const Kind* kind = KindOf(*control)) return Matches(file, *kind, *control);
        if (IsMemo(*control)) return StoredLines(file, control->objectName()) == LinesOf(*control);
        const auto* grid = qobject_cast<const TNvGrid*>(control);
        return !grid || GridMatches(file, *grid);
    });
}

void SaveControlsToIni(IniFile& file, const QList<QObject*>& controls) {
    for (const QObject* control : controls) SaveControlToIni(file, *control);
}

void LoadControlsFromIni(const IniFile& file, const QList<QObject*>& controls) {
    for (QObject* control : controls) LoadControlFromIni(file, *control);
}

}  // namespace misc
