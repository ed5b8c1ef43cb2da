#include "COMMON/Misc/controls/ControlsIni.h"

#include <gtest/gtest.h>

#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QPlainTextEdit>
#include <QSpinBox>

#include "COMMON/Misc/controls/NvGrid.h"
#include "COMMON/Misc/controls/ValEdit.h"

using namespace misc;
using namespace Qt::StringLiterals;
using platform::IniFile;

namespace {

struct Window {
    Window() {
        const std::pair<QObject*, QString> names[] = {
            {&height, u"ValEditH"_s}, {&check, u"CheckBoxSzUS"_s}, {&combo, u"ComboBox1"_s}, {&spin, u"SpinEdit1"_s},
            {&item, u"Item1"_s},      {&memo, u"MemoTxtConst"_s},  {&grid, u"MLG"_s}};
        for (const auto& [control, name] : names) {
            control->setObjectName(name);
            controls << control;
        }
        combo.addItems({u"a"_s, u"b"_s, u"c"_s});
        item.setCheckable(true);
        grid.SetNaglowek({u"L.p."_s, u"Nr"_s, u"Stałe"_s});
    }
    TValEdit height;
    QCheckBox check;
    QComboBox combo;
    QSpinBox spin;
    QAction item;
    QPlainTextEdit memo;
    TNvGrid grid;
    QList<QObject*> controls;
};

}  // namespace

TEST(ValEdit, ShowsACommaAndTheChosenDecimals) {
    TValEdit edit;
    const struct {
        int precision;
        QString typed, shown;
        double value;
    } cases[] = {
        {2, u"3.14159"_s, u"3,14"_s, 3.14}, {-1, u"12.5"_s, u"12,5"_s, 12.5}, {2, u"12,5"_s, u"12,50"_s, 12.5}};
    for (const auto& c : cases) {
        edit.SetPrecision(c.precision);
        edit.setText(c.typed);
        emit edit.editingFinished();
        EXPECT_EQ(edit.text(), c.shown);
        EXPECT_EQ(edit.Value(), c.value);
    }
    edit.setText(u"1,234"_s);
    edit.SetPrecision(1);
    EXPECT_EQ(edit.text(), u"1,2"_s);
    edit.setText(u"2,5"_s);
    EXPECT_EQ(edit.RoundValue(), 2);
    edit.setText(u"3,5"_s);
    EXPECT_EQ(edit.RoundValue(), 4);
}

TEST(ControlsIni, AWindowComesBackAsItWas) {
    Window saved;
    saved.height.setText(u" 12,5"_s);
    saved.check.setChecked(true);
    saved.combo.setCurrentIndex(2);
    saved.spin.setValue(7);
    saved.item.setChecked(true);
    saved.memo.setPlainText(u"  firma1=\"XX\"\n\nŁódź"_s);
    saved.grid.SetRowCount(3);
    saved.grid.SetCell(1, 2, u" \"Arkusz\"\nA1=2 "_s);

    IniFile file;
    SaveControlsToIni(file, saved.controls);
    SaveControlsToIni(file, saved.controls);
    EXPECT_EQ(file.Text().count(u"[MLG]"_s), 1);
    EXPECT_TRUE(file.Text().contains(u"\r\n1_2= %%%034Arkusz%%%034%%%010A1=2 \r\n"_s)) << file.Text().toStdString();
    EXPECT_TRUE(file.Text().contains(u"0=\"  firma1=\"XX\"\"\r\n"_s));
    EXPECT_TRUE(ControlsMatchIni(file, saved.controls));

    Window loaded;
    EXPECT_FALSE(ControlsMatchIni(file, loaded.controls));
    LoadControlsFromIni(IniFile::FromText(file.Text()), loaded.controls);
    EXPECT_EQ(loaded.height.text(), u" 12,5"_s);
    EXPECT_TRUE(loaded.check.isChecked() && loaded.item.isChecked());
    EXPECT_EQ(loaded.combo.currentIndex(), 2);
    EXPECT_EQ(loaded.spin.value(), 7);
    EXPECT_EQ(loaded.memo.toPlainText(), saved.memo.toPlainText());
    EXPECT_EQ(loaded.grid.Cell(1, 2), saved.grid.Cell(1, 2));
    EXPECT_TRUE(ControlsMatchIni(file, loaded.controls));

    loaded.grid.SetCell(1, 0, u"Numer"_s);
    EXPECT_TRUE(ControlsMatchIni(file, loaded.controls));
    const std::pair<const char*, std::function<void(Window&)>> changes[] = {
        {"edit", [](Window& w) { w.height.clear(); }},
        {"check box", [](Window& w) { w.check.setChecked(false); }},
        {"combo box", [](Window& w) { w.combo.setCurrentIndex(1); }},
        {"memo", [](Window& w) { w.memo.appendPlainText(u"x"_s); }},
        {"grid", [](Window& w) { w.grid.SetCell(2, 1, u"x"_s); }},
    };
    for (const auto& [name, change] : changes) {
        Window window;
        LoadControlsFromIni(file, window.controls);
        change(window);
        EXPECT_FALSE(ControlsMatchIni(file, window.controls)) << name;
    }
}

TEST(ControlsIni, DamagedOrMissingValuesChangeNothing) {
    Window window;
    window.height.setText(u"1"_s);
    window.check.setChecked(true);
    window.spin.setValue(7);
    window.grid.SetCell(1, 1, u"A"_s);
    const auto expectUnchanged = [&] {
        EXPECT_EQ(window.height.text(), u"1"_s);
        EXPECT_TRUE(window.check.isChecked());
        EXPECT_EQ(window.combo.currentIndex(), 0);
        EXPECT_EQ(window.spin.value(), 7);
        EXPECT_EQ(window.grid.Cell(1, 1), u"A"_s);
        EXPECT_EQ(window.grid.ColCount(), 3);
    };
    LoadControlsFromIni(IniFile(), window.controls);
    expectUnchanged();
    EXPECT_FALSE(ReadControlFromIni(IniFile(), window.height));
    const auto damaged = IniFile::FromText(
        u"[TCheckBox]\nCheckBoxSzUS=?\n[TComboBox]\nComboBox1=99\n[TSpinEdit]\nSpinEdit1=x\n"
        u"[MLG]\nRowCount=2000000000\nColCount=3\n1_1=B\n"_s);
    LoadControlsFromIni(damaged, window.controls);
    expectUnchanged();
    LoadControlsFromIni(IniFile::FromText(u"[MLG]\nRowCount=2\nColCount=1\n1_1=B\nx_1=C\n9_9=D\n1_1\n"_s),
                        window.controls);
    EXPECT_EQ(window.grid.Cell(1, 1), u"B"_s);
}
