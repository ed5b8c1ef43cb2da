#include "APPS/Fieldor/core/services/windows/Keystrokes.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QLineEdit>

using namespace fieldor;
using namespace Qt::StringLiterals;

TEST(Keystrokes, TypeIntoTheFocusedEdit) {
    QWidget form;
    QLineEdit first(&form), second(&form);
    second.move(0, 40);
    form.show();
    form.activateWindow();
    second.setFocus();
    QApplication::processEvents();
    ASSERT_EQ(QApplication::focusWidget(), &second);

    int seen = 0;
    QObject::connect(&second, &QLineEdit::textEdited, [&] { ++seen; });
    SendKeys(nullptr, u"Gł 1/2"_s);
    EXPECT_EQ(second.text(), u"Gł 1/2"_s);
    EXPECT_EQ(seen, 6);

    second.clearFocus();
    EXPECT_EQ(FindKeyTarget(), &first);
    first.setEnabled(false);
    EXPECT_EQ(FindKeyTarget(), &form);
}
