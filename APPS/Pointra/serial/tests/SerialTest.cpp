#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "APPS/Pointra/serial/CalculatorExportWindow.h"
#include "APPS/Pointra/serial/PacedSenders.h"
#include "COMMON/Misc/controls/NvGrid.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace Qt::StringLiterals;
using platform::Clock, platform::Driver, platform::ScriptedLink;

namespace pointra {
namespace {

using enum CalculatorKind;

std::shared_ptr<ScriptedLink> Device(std::vector<ScriptedLink::Step> steps = {}) {
    return std::make_shared<ScriptedLink>(std::move(steps));
}

const std::vector<RowToSend> kRows = {{1, u"12 A"_s, u"5612345.6"_s, u"7412345"_s, {}, u"K 1"_s},
                                      {2, u"7"_s, u"100,5"_s, u"200"_s, u"-3"_s, {}}};

void Await(Driver& driver, const QString& button) {
    EXPECT_TRUE(Clock::The().WaitUntil([&] { return driver.Text(u"btnStop"_s) == button; }, 10000));
}

void StartAtFullPace(Driver& driver) {
    driver.Find<QSpinBox>(u"SpinEdit1"_s).setValue(0);
    driver.Press(u"btnStop"_s);
}

TEST(RowsToSend, AreTheSelectedOnesWithANumber) {
    misc::TNvGrid grid;
    grid.SetColCount(6);
    grid.SetRowCount(4);
    grid.SetCell(1, 1, u"a\r\n>"_s);
    grid.SetCell(1, 3, u"b"_s);
    ASSERT_EQ(RowsToSend(grid).size(), 2u);
    EXPECT_EQ(RowsToSend(grid)[0].Nr, u"a  >"_s);
    grid.SelectRow(2);
    grid.SelectRow(3);
    ASSERT_EQ(RowsToSend(grid).size(), 1u);
    EXPECT_EQ(RowsToSend(grid)[0].Row, 3);
}

TEST(ComPort, ReadsWritesAndTellsEvents) {
    const auto device = Device({{"?", QByteArray("a\0b", 3)}});
    TComPort port(device);
    QString events;
    port.OnRxChar = [&](int count) { events += QString::number(count); };
    port.OnCTS = [&] { events += u'C'; };
    port.Open();
    EXPECT_EQ(port.Write("?", 1, false), 1u);
    EXPECT_EQ(port.WaitForLastIO(), 1u);
    EXPECT_EQ(port.WaitForLastIO(), TComPort::kNothingPending);
    Clock::The().WaitUntil([&] { return !events.isEmpty(); }, 5000);
    device->raised.cts = true;
    EXPECT_TRUE(Clock::The().WaitUntil([&] { return events == u"2C"; }, 5000));
    QByteArray text;
    EXPECT_EQ(port.ReadString(text, 3, true), 2u);
    EXPECT_EQ(text, QByteArray("ab\0", 3));
    device->breaksAfter = 1;
    EXPECT_THROW(port.WriteString("x", true), EComIO);
    device->breaksAfter = 0;
    EXPECT_THROW(port.Open(), EComHandle);
    EXPECT_THROW(port.InQue(), EComStatus);
}

TEST(ComPort, AWriteWaitsForDsrAsLongAsItsLengthAllows) {
    const auto device = Device();
    TComPort port(device);
    port.FlowControl.OutDsrFlow = true;
    port.Timeouts = {.WrTotalTOMultiplier = 10, .WrTotalTOConstant = 0};
    port.Open();
    EXPECT_THROW(port.WriteString("x", true), EComIO);
    EXPECT_EQ(device->sent, "");
    QTimer::singleShot(50, [device] { device->raised.dsr = true; });
    EXPECT_EQ(port.WriteString(QByteArray(500, 'x'), true), 500u);
}

TEST(ComPort, TakesItsSettingsFromItsWindow) {
    Driver driver;
    const auto device = Device();
    TComPort port(device);
    port.SetDataBits(4);
    driver.OnDialog(u"TCommFrm"_s, [](Driver& dialog) {
        dialog.Choose(u"BaudRate"_s, u"19200"_s);
        dialog.Press(u"Hardware (Rts/Cts)"_s);
        dialog.Press(u"OK"_s);
    });
    ASSERT_TRUE(port.ShowPropForm());
    port.Open();
    EXPECT_EQ(device->settings.baud, 19200);
    EXPECT_EQ(device->settings.dataBits, 5);
    EXPECT_EQ(device->settings.rts, platform::SerialSettings::Line::Handshake);
    EXPECT_FALSE(port.ActiveCTS());
}

TEST(Pavex, SendsAfterTheSignalOfATerminal) {
    const int handHeld = posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK);
    ASSERT_TRUE(handHeld >= 0 && grantpt(handHeld) == 0 && unlockpt(handHeld) == 0);
    Driver driver;
    driver.Open(new TPvxxyoutFrm(kRows));
    driver.Find<QComboBox>(u"ComboBox1"_s).setCurrentText(QString::fromLatin1(ptsname(handHeld)));
    StartAtFullPace(driver);
    driver.Press(u"Przerwij"_s);
    driver.Press(u"Start"_s);
    char heard[200];
    EXPECT_LE(read(handHeld, heard, sizeof heard), 0);
    ASSERT_EQ(write(handHeld, "?", 1), 1);
    Await(driver, u"Zamknij"_s);
    QByteArray all;
    const auto hasEnded = [&] {
        return all.append(heard, std::max<ssize_t>(0, read(handHeld, heard, sizeof heard))).endsWith("\x1B\r");
    };
    Clock::The().WaitUntil(hasEnded, 5000);
    EXPECT_EQ(all, "1 1 1 1 1\r12A K1 5612345.600 7412345.000 -99999\r7  100.500 200.000 -3.000\r\x1B\r");
    close(handHeld);
}

TEST(Geodimeter, AdmitsABrokenLineAndStartsAnew) {
    Driver driver;
    const auto device = Device();
    device->breaksAfter = 30;
    driver.Open(new TGeodimxyoutFrm(kRows, device));
    StartAtFullPace(driver);
    Await(driver, u"Start"_s);
    EXPECT_EQ(driver.Text(u"Label1"_s), u"Port jest zajęty. Sprawdź ustawienia i spróbuj jeszcze raz."_s);
    device->breaksAfter = -1;
    device->sent.clear();
    driver.Press(u"Start"_s);
    Await(driver, u"Zamknij"_s);
    EXPECT_EQ(device->sent,
              "LI=file\r\n5=12 A\r\n4=K "
              "1\r\n37=5612345.600\r\n38=7412345.000\r\n5=7\r\n37=100.500\r\n38=200.000\r\n39=-3.000\r\n>\r\n");
    EXPECT_EQ(driver.Text(u"Label1"_s), u"Transmisja zakończona"_s);
    driver.Press(u"Zamknij"_s);
    EXPECT_FALSE(device->isOpen);
}

TEST(Geodimeter, EndsProperlyWhenStoppedAndGivesUpAfterTwoFailedStarts) {
    Driver driver;
    const auto device = Device();
    driver.Open(new TGeodimxyoutFrm(std::vector(1000, kRows[1]), device));
    driver.Find<QSpinBox>(u"SpinEdit1"_s).setValue(20);
    driver.Press(u"Start"_s);
    Clock::The().WaitUntil([&] { return device->sent.contains("39="); }, 5000);
    driver.Press(u"Przerwij"_s);
    Await(driver, u"Zamknij"_s);
    EXPECT_TRUE(device->sent.endsWith("39=-3.000\r\n>\r\n") && device->sent.count("5=7") < 1000);

    device->breaksAfter = 0;
    driver.Open(new TGeodimxyoutFrm(kRows, device));
    driver.Press(u"Start"_s);
    driver.Press(u"Start"_s);
    EXPECT_EQ(driver.Text(u"btnStop"_s), u"Zamknij"_s);
}

TEST(CalculatorFiles, Numbers) {
    for (const double number : {12.345, 0.0, 9999.99}) EXPECT_FALSE(IsCalculatorNumber(number, Program)) << number;
    for (const double number : {9999.98, 0.07, 1.15}) EXPECT_TRUE(IsCalculatorNumber(number, PackedLists)) << number;
    EXPECT_TRUE(IsCalculatorNumber(123456.5, Csv) && !IsCalculatorNumber(-5, Lists));
    EXPECT_EQ(ProposedCalculatorNumber(u"12-3"_s, Lists), u"12.3"_s);
    EXPECT_EQ(ProposedCalculatorNumber(u"12345.678"_s, Program), u"2345.67"_s);
}

TEST(CalculatorFiles, Layouts) {
    const std::vector<CalculatorPoint> points = {{1, 12.5, 5612345.67, 7412345.67}, {2, 1, 0.05, 1234.5}};
    EXPECT_EQ(CalculatorListFile(points, Csv, 2),
              "0,0,0\r1,5E-2,1.2345E3\r1.25E1,5.61234567E6,7.41234567E6\r1E99,0,2\r");
    EXPECT_TRUE(CalculatorListFile(points, Lists, 2)
                    .contains("%Data Record\r\nValue : 1 1 0\r\nValue : 2 1 1\r\nValue : 3 1 1.25\\EE+1\r\nValue : 4 1 "
                              "1\\EE+99\r\n%End\r\n"));
    const QByteArray packed = CalculatorListFile(points, PackedLists, 2);
    EXPECT_TRUE(packed.contains("3 1 1.2501234567\\EE+3\r\nValue : 4 1 1\\EE+11\r\n"));
    EXPECT_TRUE(packed.endsWith("3 1 5.60741234567\\EE+1\r\nValue : 4 1 2\r\n%End\r\n"));

    EXPECT_EQ(CalculatorProgramOf({}).Image.toHex(), "3a50310000030000" + QByteArray(62, 'f') + "9b3aff01");
    EXPECT_EQ(CalculatorProgramOf({{1, 12, 100.5, 200}}).Image.mid(41).chopped(2),
              "12\x0EN:100.5\x0EX:200\x0EY:\xD0:\xED\"G1\"\r");
    const CalculatorProgram full = CalculatorProgramOf(std::vector(600, points[0]));
    EXPECT_TRUE(!full.HasAllPoints && full.Image.size() <= 7003 && full.Image.size() > 6950);
}

struct CalculatorExport : testing::Test {
    CalculatorExport() { Clock::Use(&clock); }
    ~CalculatorExport() override { Clock::Use(nullptr); }

    void Open(const std::vector<RowToSend>& rows, CalculatorKind kind, const Link& device = Device()) {
        driver.Open(new TCasExpFrm(rows, device));
        driver.Find<QComboBox>(u"ComboBox1"_s).setCurrentIndex(int(kind));
    }
    void ExpectReport() {
        driver.OnDialog(u"TtxtreportF"_s, [this](Driver& dialog) {
            report = dialog.Find<QPlainTextEdit>(u"Memo1"_s).toPlainText();
            dialog.Close();
        });
    }

    platform::StandingClock clock;
    Driver driver;
    QString report;
    QTemporaryDir folder;
};

TEST_F(CalculatorExport, RenumbersAndStartsTheLinkProgram) {
    QFile(folder.filePath(u"FA124.EXE"_s)).open(QIODevice::WriteOnly);
    QStringList started;
    platform::UseLauncher([&](const QString& program, const QStringList& arguments) {
        return !(started << program << arguments).isEmpty();
    });
    Open(kRows, Lists);
    driver.Check(u"RadioButtonDirectExport"_s);
    driver.ReplyFiles(u"FA-123"_s, QStringList(folder.path()));
    for (const QString& capacity : {u"1"_s, u"254"_s, u"2"_s}) driver.ReplyInput(u"pojemność"_s, capacity);
    driver.ReplyInput(u"lp=1:Nr 12 A nieakceptowalny"_s, u"7"_s);
    driver.ReplyInput(u"lp=2:Nr 7 jest zajęty dla 12 A"_s, u"8"_s);
    ExpectReport();
    driver.Press(u"Button2"_s);
    platform::UseLauncher({});
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_TRUE(report.contains(u"stary nr -> nowy nr\n12 A -> 7\n7 -> 8\n \n-W menu"));
    ASSERT_EQ(started.size(), 2);
    QFile file(started[1]);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), CalculatorListFile({{1, 7, 5612345.6, 7412345}, {2, 8, 100.5, 200}}, Lists, 2));
}

TEST_F(CalculatorExport, LeavesTheOldFileWhenTheProgramIsRefused) {
    std::vector<RowToSend> rows;
    for (int row = 1; row <= 601; ++row) rows.push_back({row, QString::number(row), u"1"_s, u"2"_s});
    QFile old(folder.filePath(u"p.cas"_s));
    ASSERT_TRUE(old.open(QIODevice::WriteOnly) && old.write("old") && old.flush());
    Open(rows, Program);
    driver.Check(u"RadioButtonSaveToFile"_s);
    driver.ReplyFiles({}, QStringList(folder.filePath(u"p"_s)));
    driver.Reply(u"za duży plik"_s, platform::Prompts::Answer::No);
    driver.Press(u"Button2"_s);
    EXPECT_EQ(driver.Told(), QStringList(u"Zbyt wiele punktów do wyeksportowania. Pominięto punkty od L.p.=601"_s));
    EXPECT_EQ(QFileInfo(old.fileName()).size(), 3);
}

TEST_F(CalculatorExport, NamesThePointsThatWouldArriveFalse) {
    Open({{1, u"5"_s, {}, {}, u"118"_s}, {2, u"6"_s, u"-10"_s, u"20"_s}, kRows[1]}, PackedLists);
    driver.Check(u"RadioButtonSaveToFile"_s);
    driver.ReplyFiles({}, QStringList(folder.filePath(u"p.cat"_s)));
    driver.ReplyInput(u"pojemność"_s, u"1"_s);
    ExpectReport();
    driver.Press(u"Button2"_s);
    EXPECT_TRUE(driver.Told().value(0).endsWith(u": 5, 6"));
    QFile file(folder.filePath(u"p.cat"_s));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), CalculatorListFile({{2, 7, 100.5, 200}}, PackedLists, 1));
}

TEST_F(CalculatorExport, SendsAfterTheHandshakeAndAdmitsAFailure) {
    const QByteArray whole = "\x16\x16\x16" + CalculatorProgramOf({{2, 7, 100.5, 200}}).Image;
    for (const qsizetype breaksAfter : {-1, 50, 0}) {
        const auto device = Device({{"\x16\x16\x16", "\x13"}});
        device->breaksAfter = breaksAfter;
        Open({kRows[1]}, Program, device);
        ExpectReport();
        driver.OnDialog(u"TPutCasFrm"_s, [](Driver& dialog) { dialog.Wait(); });
        driver.Press(u"Button2"_s);
        EXPECT_EQ(device->sent, breaksAfter < 0 ? whole : whole.left(breaksAfter));
        EXPECT_EQ(driver.Told().join(u' ').section(u'\n', 0, 0),
                  breaksAfter < 0 ? u"Transmisja zakończona pomyślnie."_s : u"Transmisja nie powiodła się."_s);
        EXPECT_FALSE(device->isOpen);
    }
}

}  // namespace
}  // namespace pointra
