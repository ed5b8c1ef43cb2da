#include "COMMON/Misc/settings/windows/FormTranslation.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QPlainTextEdit>
#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"

using namespace misc;
using namespace Qt::StringLiterals;

TEST(FormTranslation, SetsThePropertiesOfTheNamedForm) {
    QTemporaryDir folder;
    TLanguage language;
    language.LanguageFile = folder.filePath(u"en.ini"_s);
    ASSERT_TRUE(platform::WriteTextFile(language.LanguageFile,
                                        uR"([Translations]
AboutBox.Caption=About
AboutBox.label1.Caption=one;two#13three
AboutBox.Memo1.Lines=one;two; 
AboutBox.Label2.Caption=
AboutBox.Label2.Margin=4
AboutBox.Label2.Nothing=5
OtherFrm.Label2.Caption=wrong
Label2.Hint=all
)"_s));
    QWidget form;
    QLabel first(u"pierwszy"_s, &form), second(u"drugi"_s, &form);
    QPlainTextEdit memo(&form);
    first.setObjectName(u"Label1"_s);
    second.setObjectName(u"Label2"_s);
    memo.setObjectName(u"Memo1"_s);

    language.OnTranslate = [&](QObject& component, const QString& property, const QString& old, QString& text) {
        if (&component != &first) return;
        EXPECT_EQ(property + old, u"Captionpierwszy"_s);
        text += u'!';
    };
    Translate(language, &form, u"AboutBox"_s);
    EXPECT_EQ(form.windowTitle(), u"About"_s);
    EXPECT_EQ(first.text(), u"one;two\nthree!"_s);
    EXPECT_EQ(memo.toPlainText(), u"one\ntwo"_s);
    EXPECT_EQ(second.text(), u"drugi"_s);
    EXPECT_EQ(second.margin(), 4);
    EXPECT_EQ(second.toolTip(), u"all"_s);

    language.OnTranslate = {};
    form.setObjectName(u"AboutBox"_s);
    form.setWindowTitle(u"O programie"_s);
    Translate(language, nullptr, {});
    EXPECT_EQ(form.windowTitle(), u"About"_s);
}
