#include <QDir>

#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "APPS/Morvel/shell/MainWindow.h"
#include "COMMON/CAD/bridge/windows/BridgeSession.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/testing/WillingUser.h"

using namespace cad::standin;

namespace morvel {
namespace {

constexpr int kShares = 4;  // of the commands, for each host
const Road kRoads[] = {kAcad, kUstn8, kIcad, kAcadDde, kUstn10, kUstn7};

// How a command may find the host, or lose it. Each meets each command on some of the roads.
enum Situation { kStreet, kUsersCommandOpen, kNewDrawing, kOtherDrawingOpened, kSituations };
// Many commands change them for a moment.
constexpr std::pair<const char*, int> kUsersSettings[] = {
    {"OSMODE", 37}, {"FILEDIA", 0}, {"CMDECHO", 0}, {"ATTREQ", 1}};
const QString kSample = TEST_DATA "/../sample/Olszynek.gml";

// Its user does what he has in mind for as long as he is asked, and then turns everything down, so that no command
// waits for ever.
struct WillingHost : TestHost {
    explicit WillingHost(const Road& road) : TestHost(road) {
        AwaitUser = [this] { FromUser(Next()); };
    }
    void Wait(int milliseconds) override {
        TestHost::Wait(milliseconds);
        if (AsksUser()) FromUser(Next());
    }
    Input Next() {
        if (done == 2 && OnSecond) OnSecond();
        return done < plan.size() ? plan[done++] : kEscape;
    }

    // On the first line of that layer, a third of the way along the side.
    Input ClickOn(const QString& layer, size_t side) const {
        for (const Ref& entity : drawing.entities)
            if (const auto points = entity->Points(); entity->Get(8).Text() == layer && points.size() > side + 1)
                return Click((2 * points[side].x + points[side + 1].x) / 3,
                             (2 * points[side].y + points[side + 1].y) / 3);
        throw std::runtime_error("no line on " + layer.toStdString());
    }

    std::vector<Input> plan;
    size_t done = 0;
    std::function<void()> OnSecond;
};

struct AskedUser : platform::WillingUser {
    using WillingUser::WillingUser;
    Answer OnAsk(const QString& question, Buttons buttons, Icon icon) override {
        if (OnQuestion) OnQuestion();
        return WillingUser::OnAsk(question, buttons, icon);
    }
    std::optional<QString> OnInput(const QString& title, const QString& prompt, const QString& proposed) override {
        if (OnQuestion) OnQuestion();
        return WillingUser::OnInput(title, prompt, proposed);
    }
    std::function<void()> OnQuestion;
};

// The whole program, and a drawing as new for every command. In each the user has drawn something himself since the
// last mark to undo, and something on a sheet, and he goes on drawing while the program asks him something. It must all
// be there afterwards.
struct EveryCommand : testing::TestWithParam<std::tuple<int, int>> {
    void SetUp() override {
        ASSERT_TRUE(QFile::copy(ShippedConfiguration(), configuration));
        ASSERT_TRUE(QFile::link(ShippedFolder() + "/Mapa2021", dir.filePath("Mapa2021")));
        ASSERT_TRUE(platform::WriteFile(points, "1 5796200.25 7483500.50 118.20\n2 5796210.75 7483520.25 118.45\n"));
        ASSERT_TRUE(window.LoadConfiguration(configuration));
        services.AddParcel({"1", {{gis::LocalServices::Rectangle(-22000, 3000, -12000, 13000)}}});  // the whole town
        window.show();
        window.OpenFile(points);
        window.OpenFile(kSample);
        host.Save(street);
        Drawing().Save(empty);
        const Input a = host.ClickOn("EGBU", 0), b = host.ClickOn("EGBU", 1), c = host.ClickOn("EGBU", 2),
                    d = host.ClickOn("EGBU", 3);
        host.plan = {a, b, c, d, kReset, a, c, b, kReset, d, kReset};
    }

    void OpenCopy(const QString& drawing) {
        const QString copy = dir.filePath(QString::number(++copies) + ".dxf");
        ASSERT_TRUE(QFile::copy(drawing, copy));
        host.Open(copy);
    }

    void StartAnew(Situation situation) {
        OpenCopy(situation == kNewDrawing ? empty : street);
        host.drawing.Begin(Drawing::Step::Mark);
        for (const auto& [name, value] : kUsersSettings) host.drawing.variables[name] = value;
        own.clear();
        DrawOwn();
        if (!cad::Bridge().IsUstn())
            Remember(*host.drawing.Add("TEXT", {{67, 1}, {10, ValueOf({20, 100})}, {40, 3.5}, {1, "12.5"}}));
        host.FromUser(host.plan.front());  // selects the building
        Morvel().SetActiveTemplate(Morvel().Templates().GetItemByCode("EGBU"), true, true);
        if (situation == kUsersCommandOpen)
            host.FromUser(Typed(cad::Bridge().IsUstn() ? "place line" : "_TEXT 7483300,5796000 2 0"));
        host.done = 0;
        otherDrawing.reset();
        host.OnSecond = [=, this] {
            const bool isRunning = !window.centralWidget()->isEnabled();
            if (situation != kOtherDrawingOpened || !isRunning || otherDrawing) return;
            OpenCopy(street);  // in which the elements have the same handles
            otherDrawing = host.drawing.Fingerprint();
        };
        user.OnQuestion = [=, this] { situation == kOtherDrawingOpened ? host.OnSecond() : DrawOwn(); };
    }
    void DrawOwn() {
        Remember(*host.drawing.Add(
            "LINE", {{8, "MOJE"}, {10, ValueOf({7483400, 5796100})}, {11, ValueOf({7483410, 5796100})}}));
    }
    void Remember(const Record& record) { own[record.handle] = record.Fingerprint(); }

    void ExpectOwn() {
        if (otherDrawing) {
            EXPECT_EQ(host.drawing.Fingerprint(), *otherDrawing) << "the command went on in another drawing";
            return;
        }
        for (const auto& [name, value] : kUsersSettings) EXPECT_EQ(host.drawing.variables[name].Int(), value) << name;
        for (const auto& [handle, fingerprint] : own) {
            const Ref record = host.drawing.ByHandle(handle);
            EXPECT_TRUE(record && record->Fingerprint() == fingerprint)
                << "what the user has drawn is " << (record ? "changed" : "gone");
        }
    }

    const QTemporaryDir dir;
    const QString configuration = dir.filePath("Mapa.cfg"), points = dir.filePath("punkty.txt"),
                  street = dir.filePath("ulica.dxf"), empty = dir.filePath("pusty.dxf");
    const bool hasProjections = (UseShippedProjections(dir.path()), true);
    gis::LocalServices services;
    const cad::BridgeSession bridge;  // its dialogs
    const int road = std::get<0>(GetParam());
    WillingHost host{kRoads[road]};
    AskedUser user{{kSample, configuration, points, street}};
    TMorvelFrm window;
    int copies = 0;
    std::map<qint64, size_t> own;        // what the user has drawn, by handle
    std::optional<size_t> otherDrawing;  // as it was when he opened it
};

// The palette, with one object for each way to draw.
void AddObjects(std::vector<platform::MenuCommand>& commands, QObject& owner) {
    QSet<QString> seen;
    for (const cad::TCadObjTemplate& t : Morvel().Templates()) {
        const QString way = t.GeometryType + t.UserCommand.section('(', 0, 0) + t.UserCommandAfter.section('(', 0, 0) +
                            QString::number(t.PlacementMode);
        if (!t.Enabled || seen.contains(way)) continue;
        seen << way;
        commands.push_back({"Obiekty>" + t.Description, new QAction(t.Description, &owner)});
        platform::OnClick(commands.back().action, [t] { Morvel().ExecuteTemplate(t); });
    }
}

TEST_P(EveryCommand, IsBuiltRunsToItsEndAndLeavesTheProgramUsable) {
    auto commands = platform::CommandsOf(window.MainMenus());
    AddObjects(commands, window);
    for (size_t i = std::get<1>(GetParam()); i < commands.size(); i += kShares) {
        const auto& [path, action] = commands[i];
        if (path.endsWith("Wyjście") || path.contains("Styl kolorów")) continue;
        const auto situation = Situation((i / kShares + road) % kSituations);
        SCOPED_TRACE(path.toStdString() + ", situation " + std::to_string(situation));
        StartAnew(situation);
        EXPECT_TRUE(action->isEnabled()) << "grey, because nobody has built it";
        user.Give(*action);
        while (host.AsksUser() && host.done < host.plan.size()) host.FromUser(host.Next());  // the host's own tool
        EXPECT_EQ(std::exchange(host.gaps, {}).join('\n').toStdString(), "");
        ExpectOwn();
        EXPECT_TRUE(window.centralWidget()->isEnabled());
        EXPECT_FALSE(cad::Bridge().BatchMode || cad::Bridge().GroupActive);
    }
}

INSTANTIATE_TEST_SUITE_P(Menus, EveryCommand,
                         testing::Combine(testing::Range(0, int(std::size(kRoads))), testing::Range(0, kShares)),
                         [](const auto& info) {
                             return kRoads[std::get<0>(info.param)].name +
                                    ("_" + std::to_string(std::get<1>(info.param)));
                         });

}  // namespace
}  // namespace morvel
