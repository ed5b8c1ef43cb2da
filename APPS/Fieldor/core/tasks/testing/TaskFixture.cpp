#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/windows/PointDialogs.h"
#include "APPS/Fieldor/core/reports/testing/ReportLines.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/system/Folders.h"

namespace fieldor {

TaskFixture::TaskFixture() {
    platform::SetProgramFolder(fDir.path());
    session.Setup().DecimalSeparator = u'.';
    const QString job = fDir.filePath(QStringLiteral("obiekt"));
    QDir().mkpath(job);
    CreateJobTables(job);
    session.OpenJob(job);
    UsePointDialogs(session);
    session.Setup().naglowek = 2;  // none
    session.SetReport(std::make_unique<ReportWriter>(session.Setup(), session.Format()));
}

void TaskFixture::TearDown() {
    const QString folder = qEnvironmentVariable("PICTURES");
    const auto* test = testing::UnitTest::GetInstance()->current_test_info();
    if (!folder.isEmpty() && driver.IsOpen()) driver.Picture(folder + u'/' + QString::fromUtf8(test->name()) + ".png");
}

void TaskFixture::AddPoints(std::initializer_list<Punkt> points) {
    for (const Punkt& point : points) session.Points().SavePkt(point);
}

TaskWindow& TaskFixture::Open(const QString& className) {
    const KnownWindow::Maker make = KnownWindow::Find(className);
    if (!make) throw std::runtime_error("no window " + className.toStdString());
    return dynamic_cast<TaskWindow&>(driver.Open(make(session, &owner)));
}

TaskWindow& TaskFixture::Open(const QString& code, std::int64_t id) {
    return dynamic_cast<TaskWindow&>(driver.Open(OpenFormByType(session, &owner, code, id)));
}

bool TaskFixture::RunInBatch(const QString& code, std::int64_t id, const QString& button) {
    return RunStoredTask(session, code, id, button, {.asks = false});
}

std::string TaskFixture::Stored(const QString& nr) {
    Punkt p;
    if (!session.Points().FindPkt(nr, p)) return {};
    QStringList parts;
    for (double v : {p.X, p.Y, p.H}) parts << QString::number(std::round(v * 1000) / 1000 + 0.0, 'g', 12);
    return parts.join(u' ').toStdString();
}

int TaskFixture::Count(const QByteArray& sql) {
    platform::Statement& s = session.Database().Sql(sql);
    s.Step();
    const int count = int(s.Integer(0));
    s.Reset();
    return count;
}

QStringList TaskFixture::ReportText() { return ReportLines(session.Report()); }

void FillHeader(platform::Driver& driver, const QString& values) {
    for (const QString& value : values.split(u' ', Qt::SkipEmptyParts))
        driver.Fill(value.section(u'=', 0, 0), value.section(u'=', 1));
}

}  // namespace fieldor
