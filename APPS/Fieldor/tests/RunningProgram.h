#pragma once
#include <QDir>

#include "APPS/Fieldor/core/reports/windows/ReportEditorWindow.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace fieldor {

// The program as it starts and ends, with nothing stood in but the user.
struct RunningProgram : testing::Test {
    QTemporaryDir dir;
    platform::Driver driver;
    std::unique_ptr<Session> session;
    std::unique_ptr<TMainForm> main;

    RunningProgram() {
        platform::SetProgramFolder(dir.path());
        qputenv("HOME", dir.path().toUtf8());
        QDir::setCurrent(dir.path());  // where the chooser of jobs begins
    }
    ~RunningProgram() override { QDir::setCurrent("/"); }

    // Without a job, the program asks for one.
    void Start(const QString& job = {}) {
        session = std::make_unique<Session>();
        main = std::make_unique<TMainForm>(*session);
        if (!main->Start(job)) throw std::runtime_error("no job");
        session->Setup().DecimalSeparator = u'.';
        driver.Open(main.get());
    }
    void Quit() {
        driver.Reply("Koniec pracy ?", platform::Prompts::Answer::Yes);
        Run("&System>&Wyjście");
        EXPECT_FALSE(main->isVisible());
        main.reset();
        session.reset();
    }

    // Goes on in the window that the command opens.
    void Run(const char* path) {
        driver.Use(*main);
        QApplication::setActiveWindow(main.get());
        main->Command(path)->trigger();
        driver.Wait();
        if (platform::Form* child = main->ActiveChild()) driver.Use(*child);
    }
    void RecalculateAll() {
        Run("&System>&Menedżer zadań");
        driver.Press("SBSelectAll");
        driver.Press("SBCalc");
        driver.Close();
    }

    // What the editor shows, with one blank wherever there is any space or a cell ends.
    QString ReportText() { return main->FEdytor().Text().Body().toPlainText().simplified(); }

    // Every point, task and row, a line each; without the dates of their changes.
    QStringList JobContents() {
        QStringList lines;
        for (const char* table : {"POINTS", "MASTER", "DETAIL"}) {
            platform::Query row(session->Database(), QByteArray("select * from ") + table + " order by rowid");
            const auto columns = session->Database().Columns(table);
            for (row.Open(); !row.Eof(); row.Next()) {
                QString line = table;
                for (const platform::Column& column : columns)
                    if (!column.name.startsWith("DATA") && !platform::IsNull(row[column.name]))
                        line += u' ' + column.name + u'=' + platform::ToText(row[column.name]);
                lines << line;
            }
        }
        return lines;
    }
    void ExpectJobContents(const QStringList& expected) {
        const QStringList found = JobContents();
        ASSERT_EQ(found.size(), expected.size());
        for (int i = 0; i < found.size(); ++i) EXPECT_EQ(found[i], expected[i]);
    }
    Punkt Point(const QString& nr) {
        Punkt point;
        EXPECT_TRUE(session->Points().FindPkt(nr, point)) << nr.toStdString();
        return point;
    }
};

}  // namespace fieldor
