#include "APPS/Fieldor/core/points/windows/JobsDialog.h"

#include <QListWidget>
#include <QMenu>
#include <QPlainTextEdit>

#include "APPS/Fieldor/core/data/FormerJob.h"
#include "APPS/Fieldor/core/data/testing/FormerJobs.h"
#include "APPS/Fieldor/core/points/windows/tests/JobFixture.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/text/TextFile.h"

using namespace fieldor;
using platform::Driver;
using platform::ModalResult;
using platform::Prompts;

namespace {

struct Chooser : JobFixture {
    QDir jobs{dir.filePath("prace")};
    TDlgObiekty* dialog = nullptr;

    Chooser() {
        qputenv("HOME", dir.path().toUtf8());
        for (const char* name : {"alfa", "beta"}) {
            const QString folder = NewJob("prace/" + QString(name));
            Job job(folder);
            TSetup setup;
            Points(job, setup).SavePkt({name, 1, 2, 3});
        }
        jobs.mkdir("puste");
        QDir::setCurrent(jobs.path());
        dialog = &session.The<TDlgObiekty>();
        driver.Use(*dialog);
        dialog->show();
        driver.Wait();
    }
    ~Chooser() override { QDir::setCurrent("/"); }

    void Select(const QString& name) { driver.Choose("Lista", name); }
    QStringList Listed() {
        QStringList names;
        auto& list = driver.Find<QListWidget>("Lista");
        for (int i = 0; i < list.count(); ++i) names += list.item(i)->text();
        return names;
    }
    // The number of the only point tells the jobs apart.
    QString PointOf(const QString& name) {
        PointBase base(jobs.filePath(name));
        base.Points().Open();
        return base.Points()[u"Nr"].Text();
    }
};

}  // namespace

TEST_F(Chooser, OnlyJobsCanBeChosen) {
    EXPECT_EQ(Listed(), QStringList({"alfa", "beta", "puste"}));
    EXPECT_TRUE(driver.Find("OKBtn").isEnabled());
    Select("puste");
    EXPECT_FALSE(driver.Find("OKBtn").isEnabled());
    EXPECT_EQ(driver.Text("Memo"), "To nie jest obiekt Tachyra");
    driver.Press("DirDownBtn");
    EXPECT_EQ(driver.Text("Memo"), "Pusta lista obiektów - naciśnij przycisk \"Utwórz\"");
    driver.Press("DirUpBtn");
    Select("beta");
    driver.Type("Memo", "Zażółć gęślą jaźń");
    driver.Press("OKBtn");
    EXPECT_EQ(dialog->Result(), ModalResult::Ok);
    EXPECT_EQ(dialog->CurrSel(), jobs.filePath("beta"));
    dialog->show();
    driver.Wait();
    EXPECT_EQ(driver.Text("Memo"), "Zażółć gęślą jaźń");
}

TEST_F(Chooser, NewJobsStayInTheirFolder) {
    driver.ReplyInput("Nazwa", "gamma");
    driver.Press("Utworz");
    EXPECT_EQ(dialog->CurrSel(), jobs.filePath("gamma"));
    EXPECT_TRUE(driver.Find("OKBtn").isEnabled());
    for (const char* name : {"..", "../obca", "a/b", "c:\\x", "", "alfa"}) {
        driver.ReplyInput("Nazwa", name);
        driver.Press("Utworz");
        EXPECT_EQ(driver.Told().filter("Niedozwolona nazwa: " + QString(name)).size(), 1) << name;
    }
    EXPECT_EQ(Listed(), QStringList({"alfa", "beta", "gamma", "puste"}));
    EXPECT_FALSE(QFileInfo::exists(dir.filePath("obca")));
    EXPECT_EQ(PointOf("alfa"), "alfa");
}

TEST_F(Chooser, CopiesAreWholeOrNotThere) {
    Select("alfa");
    driver.ReplyInput("Nazwa obiektu docelowego", "alfa-kopia");
    driver.Press("CopyToBtn");
    EXPECT_EQ(PointOf("alfa-kopia"), "alfa");
    Select("alfa-kopia");  // of which a newer copy was wanted
    driver.ReplyInput("Nazwa obiektu docelowego", "alfa-kopia");
    driver.Press("CopyToBtn");
    EXPECT_EQ(driver.Told().filter("Nie skopiowano").size(), 1);

    // Over an existing job, which has files that the source lacks.
    QFile(jobs.filePath("beta/szkic.tsp")).open(QIODevice::WriteOnly);
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        Select("alfa");
        driver.ReplyInput("Nazwa obiektu docelowego", jobs.filePath("beta"));
        driver.Reply("już istnieje, kontynuować ?", answer);
        driver.Press("CopyToBtn");
        EXPECT_EQ(PointOf("beta"), answer == Prompts::Answer::Yes ? "alfa" : "beta");
    }
    EXPECT_TRUE(QFileInfo::exists(jobs.filePath("beta/szkic.tsp")));
    EXPECT_EQ(QDir(jobs.filePath("beta")).entryList(QDir::Dirs | QDir::NoDotAndDotDot), QStringList());

    // The second file can't be read: the target keeps all that it had.
    QFile::link("/nowhere/at/all", jobs.filePath("puste/x"));
    session.OpenJob(jobs.filePath("alfa"));
    Select("beta");
    driver.ReplyInput("Nazwa obiektu docelowego", "alfa");
    driver.Press("CopyToBtn");
    EXPECT_EQ(driver.Told().filter("jest teraz otwarty").size(), 1);
}

TEST_F(Chooser, RenamingNeverReplacesAJob) {
    Select("alfa");
    driver.ReplyInput("Podaj nową nazwę", jobs.filePath("beta"));
    driver.Press("Zmień nazwę");
    EXPECT_EQ(driver.Told().size(), 1);
    driver.ReplyInput("Podaj nową nazwę", jobs.filePath("omega"));  // "alfa" is still selected
    driver.Press("Zmień nazwę");
    EXPECT_EQ(Listed(), QStringList({"beta", "omega", "puste"}));
    EXPECT_EQ(PointOf("beta"), "beta");
    EXPECT_EQ(PointOf("omega"), "alfa");
    driver.ReplyInput("Podaj nową nazwę", jobs.filePath("puste/omega"));
    driver.Press("Zmień nazwę");
    EXPECT_EQ(dialog->CurrSel(), jobs.filePath("puste/omega"));
}

TEST_F(Chooser, JobsOfFormerVersionsAreUpdated) {
    MakeFormer(jobs.filePath("beta"));
    Select("beta");
    EXPECT_TRUE(driver.Find("OKBtn").isEnabled());
    driver.Reply("Uaktualnić", Prompts::Answer::Yes);
    driver.Press("Aktualizacja do 4.0");
    EXPECT_FALSE(IsFormerJob(jobs.filePath("beta")));
    EXPECT_EQ(PointOf("beta"), "beta");
}

TEST_F(Chooser, DeletedJobsLieInTheTrash) {
    session.OpenJob(jobs.filePath("alfa"));
    Select("alfa");
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        driver.Reply("Usunąć obiekt [", answer);
        driver.Press("DelBtn");
    }
    EXPECT_EQ(Listed(), QStringList({"beta", "puste"}));
    EXPECT_FALSE(session.HasJob());
}

// Such as copies of it, or all jobs of the user, in whose folder one was archived by a slip.
TEST_F(Chooser, JobsWithinADeletedOneAreNamedBefore) {
    session.OpenJob(NewJob("prace/alfa/2024/Lipowa"));
    Select("alfa");
    driver.Press("Zmień nazwę");
    EXPECT_TRUE(driver.Told().value(0).endsWith("Lipowa jest teraz otwarty"));
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        EXPECT_TRUE(session.HasJob());
        driver.Reply("Uwaga! Trafią tam też obiekty z jego podkatalogów (1): 2024/Lipowa", answer);
        driver.Press("DelBtn");
    }
    EXPECT_EQ(Listed(), QStringList({"beta", "puste"}));
    EXPECT_FALSE(session.HasJob());
}

TEST_F(Chooser, OnlyJobsAreDeletedRenamedAndCopied) {
    Select("puste");
    for (const char* command : {"DelBtn", "Usuń", "Zmień nazwę", "CopyToBtn"}) {
        driver.Press(command);
        EXPECT_TRUE(driver.Told().value(0).endsWith("puste to nie jest obiekt Tachyra")) << command;
    }
    EXPECT_EQ(Listed(), QStringList({"alfa", "beta", "puste"}));
}

TEST_F(Chooser, SearchesByNameAndDescription) {
    Select("beta");
    driver.Type("Memo", "Droga gminna\nw Zalesiu");
    driver.Press("Zapisz");
    Select("alfa");
    const struct {
        const char *button, *prompt, *part, *question;
        QString found;
    } cases[] = {{"FindSB", "Podaj nazwę", "BET", "Szukac dalej?", "beta"},
                 {"FindOpisSB", "Podaj fragment", "zalesi", "Szukać dalej?", "beta"},
                 {"FindOpisSB", "Podaj fragment", "Krakó", nullptr, ""}};
    for (const auto& c : cases) {
        Select("alfa");
        driver.ReplyInput(c.prompt, c.part);
        if (c.question) driver.Reply(c.question, Prompts::Answer::No);
        driver.Press(c.button);
        EXPECT_EQ(driver.Told(), c.question ? QStringList() : QStringList("Nie znaleziono"));
        EXPECT_EQ(dialog->CurrSel(), jobs.filePath(c.question ? c.found : "alfa"));
    }
}

TEST_F(Chooser, RecentJobsAndTheListingOfAllPoints) {
    driver.Press("OKBtn");
    dialog->show();
    driver.Wait();
    Select("puste");
    driver.Press(QDir::toNativeSeparators(jobs.filePath("alfa")));  // of the menu
    EXPECT_EQ(dialog->CurrSel(), jobs.filePath("alfa"));

    jobs.mkdir("zepsuty");
    EXPECT_TRUE(platform::WriteFile(jobs.filePath("zepsuty/POINTS.DB"), QByteArray(5000, 'x')));
    {
        Job beta(jobs.filePath("beta"));
        TSetup setup;
        Points(beta, setup).SavePkt({"half", 5788000, 0, 0});
        setup.nr_strefy = kSystem2000;  // where X alone is no position
        EXPECT_TRUE(WriteOptions(setup, beta.File(kOptionsFile)));
    }
    dialog->show();
    driver.Wait();
    driver.ReplyInput("Podaj nazwe pliku", dir.filePath("spis.txt"));
    driver.Press("Raport");
    const QStringList told = driver.Told();
    EXPECT_EQ(told.value(0), QDir::toNativeSeparators(jobs.filePath("puste")) + " to nie jest obiekt Tachyra");
    EXPECT_TRUE(told.value(1).contains("zepsuty pominięto: ")) << "it is one, and its points are missing in the files";
    const std::pair<const char*, QByteArray> files[] = {
        {"spis.txt", "alfa#alfa 1.00 2.00\r\nbeta#beta 1.00 2.00\r\n"},
        {"spis.h1", "alfa#alfa 1.00 2.00 3.0\r\nbeta#beta 1.00 2.00 3.0\r\n"},
        {"spis.h2", "alfa#alfa 1.00 2.00 3.00\r\nbeta#beta 1.00 2.00 3.00\r\n"}};
    for (const auto& [name, text] : files) {
        QFile file(dir.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::ReadOnly)) << name;
        EXPECT_EQ(file.readAll(), text);
    }
}
