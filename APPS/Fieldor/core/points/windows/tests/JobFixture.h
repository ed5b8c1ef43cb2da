#pragma once
#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/windows/PointDialogs.h"
#include "APPS/Fieldor/core/reports/ReportWriter.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace fieldor {

// An open job whose questions are answered by the real dialogs.
struct JobFixture : testing::Test {
    QTemporaryDir dir;
    Session session;
    platform::Driver driver;

    JobFixture() {
        platform::SetProgramFolder(dir.path());
        session.OpenJob(NewJob("obiekt"));
        session.Setup().ndig = session.Setup().ndigh = 2;
        session.Setup().DecimalSeparator = u'.';
        session.SetReport(std::make_unique<ReportWriter>(session.Setup(), session.Format()));
        UsePointDialogs(session);
    }
    QString NewJob(const QString& name) {
        const QString folder = dir.filePath(name);
        QDir().mkpath(folder);
        CreateJobTables(folder);
        return folder;
    }
    std::string Stored(const QString& nr) {
        Punkt p;
        if (!session.Points().FindPkt(nr, p)) return "";
        return QStringLiteral("%1 %2 %3").arg(p.X).arg(p.Y).arg(p.H).toStdString();
    }
};

}  // namespace fieldor
