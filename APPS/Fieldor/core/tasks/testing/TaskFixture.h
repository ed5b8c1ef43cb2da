#pragma once
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/testing/RecordedSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace fieldor {

// A job in which calculation windows are worked as the user does:
//
//     AddPoints({{"1", 0, 0}, {"2", 10, 10}});
//     Open("TFPrzecpr");
//     driver.Fill("N1", "1");
//     driver.Press("SBCalc");
//     EXPECT_EQ(Stored("100"), "5 5 0");
//
// PICTURES=folder saves a picture of the window with which a test ends, named after the test.
class TaskFixture : public testing::Test {
protected:
    QTemporaryDir fDir;
    void TearDown() override;

public:
    Session session;
    RecordedSketch sketch;
    KnownSketchEditor editor{[this](Session&, QWidget&) -> SketchCalls& { return sketch; }};
    QWidget owner;  // of all windows
    platform::Driver driver;

    TaskFixture();
    void AddPoints(std::initializer_list<Punkt> points);
    TaskWindow& Open(const QString& className);
    TaskWindow& Open(const QString& code, std::int64_t id);  // a stored task
    // Opens a stored task again, as a batch does: presses the button and closes the window.
    bool RunInBatch(const QString& code, std::int64_t id, const QString& button);

    std::string Stored(const QString& nr);  // X, Y and H to the millimetre; empty: no such point
    int Count(const QByteArray& sql);       // "select count(*) from MASTER"
    QStringList ReportText();               // what was reported last
};

// Fills the header by column, "N1=1 F1=2.5".
void FillHeader(platform::Driver& driver, const QString& values);

}  // namespace fieldor
