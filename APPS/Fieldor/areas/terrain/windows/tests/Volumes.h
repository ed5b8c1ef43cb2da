#pragma once
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

inline int checks = 0;  // for tasks that were changed since
inline const KnownRoutine kCountChecks("ComputeDueTasks", [](const KnownRoutine::Call&) { ++checks; });

// A pyramid of 30 by 30 by 6 metres, 1800 m3, on a plane at 101.
struct Volumes : TaskFixture {
    Volumes() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"1", 1000, 1000, 101}, {"2", 1030, 1000, 101}, {"3", 1030, 1030, 101}, {"4", 1000, 1030, 101}});
        AddPoints({{"5", 1015, 1015, 107}, {"F", 1060, 1015, 0}, {"R", 0, 0, 100}});
    }
    void Run(const QByteArray& sql) { platform::Query(session.Database(), sql).Execute(); }
    std::string After(const QString& button) {
        driver.Press(button);
        return session.Mesg().Lines.join(u'\n').toStdString();
    }
    bool Reported(const QString& text) { return !ReportText().filter(text).isEmpty(); }
    void TakePicture(const QString& name) {
        if (qEnvironmentVariableIsSet("PICTURES")) driver.Picture(qEnvironmentVariable("PICTURES") + u'/' + name);
    }
};

}  // namespace fieldor
