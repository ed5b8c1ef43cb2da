#include "APPS/Fieldor/core/services/windows/Translation.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/BoundChoices.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

TEST(Translation, ReplacesWhatTheFileNames) {
    QTemporaryDir folder;
    const QString file = folder.filePath(u"Polish.ini"_s);
    ASSERT_TRUE(platform::WriteTextFile(file,
                                        uR"([FPunkty]
FPunkty.Caption=Points
FPunkty.Label1.Caption=Number
FPunkty.Label1.Hint=of the point
FPunkty.Label2.Caption=
FPunkty.Memo1.lines[0]=
FPunkty.Memo1.lines[2]=third
FPunkty.Kind.items[1]=second
FPunkty.Combo1.items[0]=first
[Other]
Other.Label1.Caption=wrong
)"_s));

    QWidget form;
    form.setObjectName(u"FPunkty_2"_s);
    QLabel number(u"Numer"_s, &form), code(u"Kod"_s, &form);
    number.setObjectName(u"Label1"_s);
    code.setObjectName(u"Label2"_s);
    QPlainTextEdit memo(u"a\nb\nc"_s, &form);
    memo.setObjectName(u"Memo1"_s);
    QComboBox combo(&form);
    combo.setObjectName(u"Combo1"_s);
    combo.addItems({u"x"_s, u"y"_s});
    QGroupBox kind(u"Typ"_s, &form);
    kind.setObjectName(u"Kind"_s);
    QRadioButton one(u"1"_s, &kind), two(u"2"_s, &kind);

    TranslateForms({&form}, file);
    EXPECT_EQ(form.windowTitle(), u"Points"_s);
    EXPECT_EQ(number.text(), u"Number"_s);
    EXPECT_EQ(number.toolTip(), u"of the point"_s);
    EXPECT_EQ(code.text(), u"Kod"_s) << "an empty value changes nothing";
    EXPECT_EQ(memo.toPlainText(), u"\nb\nthird"_s) << "but a line may become empty";
    EXPECT_EQ(combo.itemText(0) + combo.itemText(1), u"firsty"_s);
    EXPECT_EQ(one.text() + two.text(), u"1second"_s);
}
