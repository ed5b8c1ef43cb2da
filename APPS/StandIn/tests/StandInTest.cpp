#include <gmock/gmock.h>

#include <QMenuBar>
#include <QTest>

#include "APPS/StandIn/window/HostWindow.h"
#include "PLATFORM/automation/Socket.h"
#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/ui/testing/WillingUser.h"

namespace cad::standin {
namespace {

using platform::Automation, platform::Prompts;

constexpr double kEast = 7'500'000, kNorth = 5'800'000;
HostValue At(double east, double north) { return ValueOf({kEast + east, kNorth + north}); }

class StandInWindow : public testing::Test {
protected:
    StandInWindow() {
        host.drawing.variables["VIEWCTR"] = At(0, 0);
        window.show();
        window.ZoomAll();
    }

    QPoint Pixel(double east, double north) const {
        return view.Shown().ToScreen({kEast + east, kNorth + north}).toPoint();
    }
    void Trigger(const char* action) { window.findChild<QAction*>(action)->trigger(); }
    void Enter(const QString& text) {
        auto* line = window.findChild<QLineEdit*>("Command");
        line->setText(text);
        QTest::keyClick(line, Qt::Key_Return);
    }
    // How many of the pixels in that box have the hue of `color`.
    int Count(Qt::GlobalColor color, QPointF from, QPointF to) {
        view.PaintNow();
        const QImage part = view.grab(QRect(Pixel(from.x(), to.y()), Pixel(to.x(), from.y()))).toImage();
        int count = 0;
        for (int i = 0; i < part.width() * part.height(); ++i) {
            const QColor seen = part.pixelColor(i % part.width(), i / part.width());
            count += seen.saturation() > 150 && std::abs(std::remainder(seen.hue() - QColor(color).hue(), 360)) < 15;
        }
        return count;
    }

    platform::ScriptedPrompts prompts;
    QTemporaryDir folder;
    StandIn host{*FindProduct("acad")};
    HostWindow window{host};
    DrawingView& view = *window.findChild<DrawingView*>();
};

TEST_F(StandInWindow, ShowsColoursLineTypesSymbolsTextsAndHatches) {
    Drawing& drawing = host.drawing;
    drawing.AddEntry("LTYPE", "KRESKI", {{49, 2.0}, {49, -2.0}});
    const Ref layer = drawing.AddEntry("LAYER", "A", {{62, 1}, {6, "KRESKI"}});
    drawing.Add("LINE", {{8, "A"}, {10, At(-40, 30)}, {11, At(40, 30)}});
    const Ref block = drawing.AddEntry("BLOCK", "B");
    drawing.Adopt(drawing.New("CIRCLE", {{62, 0}, {10, ValueOf({1, 0})}, {40, 1.0}}), block);
    drawing.Add("INSERT", {{2, "B"}, {62, 3}, {10, At(-30, 0)}, {41, 4.0}, {42, 4.0}, {50, 90.0}});
    drawing.Add("TEXT", {{62, 2}, {10, At(0, 0)}, {40, 5.0}, {1, "Łąka"}});
    drawing.Add("HATCH",
                {{62, 4}, {92, 2}, {10, At(0, -40)}, {10, At(40, -40)}, {10, At(40, -20)}, {75, 0}, {41, 3.0}});

    EXPECT_GT(Count(Qt::red, {-39.5, 29}, {-38.5, 31}), 0);
    EXPECT_EQ(Count(Qt::red, {-37.5, 29}, {-36.5, 31}), 0);
    EXPECT_GT(Count(Qt::green, {-31, 7}, {-29, 9}), 0);
    EXPECT_GT(Count(Qt::yellow, {0, 0}, {14, 5}), 100);
    EXPECT_GT(Count(Qt::cyan, {30, -39}, {39, -30}), 20);
    EXPECT_EQ(Count(Qt::cyan, {1, -30}, {10, -21}), 0);
    layer->Set(62, -1);
    EXPECT_EQ(Count(Qt::red, {-41, 29}, {41, 31}), 0);
}

TEST_F(StandInWindow, TakesCommandsClicksAndSelections) {
    Enter(R"((entmake (list '(0 . "LINE") (cons 10 (getpoint "Skąd?")) (cons 11 (getpoint)))))");
    EXPECT_EQ(window.findChild<QLabel*>("Prompt")->text(), "Skąd?");
    QTest::mouseClick(&view, Qt::LeftButton, {}, Pixel(-20, 10));
    QTest::mouseClick(&view, Qt::LeftButton, {}, Pixel(20, 10));
    ASSERT_EQ(host.drawing.entities.size(), 1u);
    EXPECT_NEAR(host.drawing.Last()->PointAt(10).x, kEast - 20, 0.2);
    EXPECT_NEAR(host.drawing.Last()->PointAt(10).y, kNorth + 10, 0.2);

    QTest::mouseClick(&view, Qt::LeftButton, {}, Pixel(0, 10));
    EXPECT_EQ(host.drawing.selection.size(), 1u);
    for (const auto& [east, selected] : {std::pair{0, 0u}, {30, 1u}}) {
        QTest::mousePress(&view, Qt::LeftButton, {}, Pixel(-30, 0));
        QTest::mouseRelease(&view, Qt::LeftButton, {}, Pixel(east, 20));
        EXPECT_EQ(host.drawing.selection.size(), selected);
    }

    const QPoint under = Pixel(20, 10);
    QWheelEvent wheel(under, {}, {}, {0, 240}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&view, &wheel);
    EXPECT_LT(host.drawing.variables["VIEWSIZE"].Number(), 70);
    EXPECT_LE((Pixel(20, 10) - under).manhattanLength(), 2);
}

TEST_F(StandInWindow, AsksBeforeItDiscards) {
    host.drawing.Add("POINT", {{10, At(1, 2)}});
    prompts.Reply("Zapisać", Prompts::Answer::Cancel);
    EXPECT_FALSE(window.close());

    prompts.Reply("Zapisać", Prompts::Answer::Yes);
    prompts.ReplyFiles("Zapisz", QStringList{folder.filePath("none/a.dxf")});
    EXPECT_FALSE(window.close());
    EXPECT_EQ(prompts.Told().size(), 1);

    const QString file = folder.filePath("a.dxf");
    prompts.ReplyFiles("Zapisz", QStringList{file});
    Trigger("Save");
    host.drawing.Add("POINT", {{10, At(3, 4)}});
    prompts.ReplyFiles("Otwórz", QStringList{file});
    prompts.Reply("Zapisać", Prompts::Answer::No);
    Trigger("Open");
    EXPECT_EQ(host.drawing.entities.size(), 1u);
    EXPECT_TRUE(window.close());
}

TEST_F(StandInWindow, EveryCommandRunsToItsEnd) {
    const QString sample = folder.filePath("a.dxf");
    host.drawing.Save(sample);
    platform::WillingUser user({sample});
    for (const auto& [path, action] : platform::CommandsOf(window.menuBar()->findChildren<QMenu*>())) {
        SCOPED_TRACE(path.toStdString());
        host.drawing.Add("LINE", {{10, At(-40, 30)}, {11, At(40, 35)}});  // not yet saved
        window.show();
        EXPECT_TRUE(action->isEnabled());
        user.Give(*action);
        EXPECT_EQ(user.Told(), QStringList());
    }
}

// The program itself, behind its socket.
class RunningStandIn : public QProcess {
public:
    explicit RunningStandIn(const QStringList& arguments = {}) {
        start(STANDIN_PROGRAM, arguments);
        waitForReadyRead(60'000);
    }
    ~RunningStandIn() override { Kill(); }
    void Kill() {
        kill();
        waitForFinished();
    }
    int Result() {
        waitForFinished(60'000);
        return exitCode();
    }
};

std::optional<HostError::Kind> FailureOf(const std::function<void()>& call) {
    try {
        call();
        return std::nullopt;
    } catch (const HostError& error) {
        return error.kind;
    }
}

TEST(StandInProgram, ServesAloneAndGivesItsPicture) {
    const RunningStandIn first({"--as", "ustn8"});
    EXPECT_EQ(RunningStandIn().Result(), 3);
    EXPECT_EQ(Automation::The().Running("MicroStationDGN.Application")["Name"].Text(), "MicroStation");
    platform::HostWindows none;
    EXPECT_TRUE(platform::RemoteWindows(platform::SocketPath(), none)->FindByClass("MstnTop"));
    EXPECT_FALSE(QFileInfo(QFileInfo(platform::SocketPath()).path()).permissions() &
                 (QFile::ExeGroup | QFile::ExeOther));

    const QTemporaryDir folder;
    EXPECT_EQ(RunningStandIn({"--picture", folder.filePath("a.png")}).Result(), 0);
    EXPECT_GT(QImage(folder.filePath("a.png")).width(), 500);
}

TEST(StandInProgram, IsBusyWhileItAsksGoneWhenKilledAndBackWhenRestarted) {
    const auto queue = [] { return Automation::The().Running("MicroStationDGN.Application")["CadInputQueue"]; };
    RunningStandIn host({"--as", "ustn8"});
    const HostValue asked = queue();
    std::optional<HostError::Kind> secondQuestion;
    QTimer::singleShot(500, [&] {
        const auto other = platform::RemoteAutomation(platform::SocketPath());
        secondQuestion =
            FailureOf([&] { other->Running("MicroStationDGN.Application")["CadInputQueue"]("GetInput", 3); });
        host.Kill();
    });
    EXPECT_EQ(FailureOf([&] { asked("GetInput", 3); }), HostError::Gone);
    EXPECT_EQ(secondQuestion, HostError::Busy);

    const RunningStandIn again({"--as", "ustn8"});
    EXPECT_EQ(FailureOf([&] { queue()("SendReset"); }), std::nullopt);
    EXPECT_EQ(FailureOf([&] { asked("SendReset"); }), HostError::Gone);
}

}  // namespace
}  // namespace cad::standin
