#include "COMMON/Misc/controls/ColorPicker.h"

#include <gtest/gtest.h>

#include <QColorDialog>

#include "PLATFORM/system/Registry.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace misc;
using namespace Qt::StringLiterals;
using platform::Driver;
using platform::Registry;

namespace {

class ColorButton : public testing::Test {
protected:
    ColorButton() : button(driver.Open(new TColorBtn)) {
        qputenv("XDG_DATA_HOME", home.path().toUtf8());
        button.OnClick = [this] { ++clicks; };
    }
    ~ColorButton() override { qunsetenv("XDG_DATA_HOME"); }

    TColPickDlg& Open() {
        button.findChildren<QToolButton*>().last()->click();
        auto* palette = button.findChild<TColPickDlg*>();
        driver.Use(*palette);
        return *palette;
    }
    std::optional<QString> Stored(const QString& value) {
        return Registry::Read(Registry::Root::CurrentUser, u"Software\\Norvik"_s, value);
    }

    QTemporaryDir home;
    Driver driver;
    TColorBtn& button;
    int clicks = 0;
};

}  // namespace

TEST_F(ColorButton, ChoosesAColour) {
    Open();
    driver.Press("ColBtn18");
    EXPECT_EQ(button.ActiveColor(), 0x0000FFu);
    EXPECT_EQ(button.TargetColor, 0x0000FFu);
    EXPECT_FALSE(button.AutoClicked());
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(Stored(u"ColorP"_s), u"FFFFFF"_s);

    EXPECT_TRUE(Open().findChild<TColBtn*>(u"ColBtn18"_s)->isChecked());
    driver.Key(Qt::Key_Return);
    EXPECT_EQ(button.ActiveColor(), 0x0000FFu);
    button.AutomaticColor = 0x123456;
    Open();
    driver.Press("Automatyczny");
    EXPECT_EQ(button.ActiveColor(), 0x123456u);
    EXPECT_TRUE(button.AutoClicked());

    EXPECT_EQ(Open().findChild<TColBtn*>(u"OtherColBtn"_s)->Color(), 0x123456u) << "it is none of the others";
    driver.Key(Qt::Key_Escape);
    EXPECT_EQ(button.findChild<TColPickDlg*>(), nullptr);
    EXPECT_EQ(clicks, 3);
}

TEST_F(ColorButton, KeepsTheColoursOfTheUser) {
    Registry::Write(Registry::Root::CurrentUser, u"SoftWare\\Norvik"_s, u"ColorB"_s, u"00FF00"_s);
    Registry::Write(Registry::Root::CurrentUser, u"SoftWare\\Norvik"_s, u"ColorC"_s, u"xyz"_s);
    const auto colour = [](TColPickDlg& palette, int i) {
        return palette.findChild<TColBtn*>(u"CustColBtn%1"_s.arg(i))->Color();
    };
    TColPickDlg& palette = Open();
    EXPECT_EQ(colour(palette, 1), 0x00FF00u);
    EXPECT_EQ(colour(palette, 2), 0xFFFFFFu);

    driver.OnDialog("QColorDialog", [](Driver& dialog) {
        dynamic_cast<QColorDialog&>(dialog.Window()).setCurrentColor(QColor(1, 2, 3));
        dialog.Key(Qt::Key_Return);
    });
    emit palette.findChild<TColBtn*>(u"CustColBtn0"_s)->customContextMenuRequested({});
    EXPECT_EQ(colour(palette, 0), 0x030201u);
    EXPECT_EQ(Stored(u"ColorA"_s), std::nullopt);
    driver.Press("CustColBtn0");
    EXPECT_EQ(button.ActiveColor(), 0x030201u);
    EXPECT_EQ(Stored(u"ColorA"_s), u"030201"_s);
}

TEST_F(ColorButton, IsAsWideAsItsTwoButtons) {
    EXPECT_EQ(button.sizeHint(), QSize(34, 22));
    button.SetDDArrowWidth(3);
    EXPECT_EQ(button.DDArrowWidth(), 7);
    button.SetRegKey(u"X"_s);
    button.SetRegKey({});
    EXPECT_EQ(button.RegKey(), u"Norvik"_s);
}
