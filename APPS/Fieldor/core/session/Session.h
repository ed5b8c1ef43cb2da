#pragma once
#include <QString>
#include <memory>

#include "APPS/Fieldor/core/services/Setup.h"

namespace platform {
class Database;
}

namespace fieldor {

class TMesg;
class Formats;
class Job;
class Points;
class Report;

// What every window of Fieldor works on. The program builds one at its start, every test its own; windows get it
// in their constructor. Computations never see it: they take plain values.
class Session {
public:
    Session();
    ~Session();

    TSetup& Setup() { return fSetup; }
    TMesg& Mesg() { return *fMesg; }
    const class Formats& Format() const { return *fFormats; }  // numbers as the options want them shown
    class Report& Report() {
        return *fReport;
    }

    // The open job. A window can't live without one.
    class Job& Job();
    class Points& Points();
    platform::Database& Database();
    bool HasJob() const { return fJob != nullptr; }

    // Opens the tables of a job folder in place of the open ones. Fails with a clear word and then leaves the open
    // job as it was.
    void OpenJob(const QString& folder);
    void CloseJob();

private:
    TSetup fSetup;
    std::unique_ptr<TMesg> fMesg;
    std::unique_ptr<class Formats> fFormats;
    std::unique_ptr<class Report> fReport;
    std::unique_ptr<class Job> fJob;
    std::unique_ptr<class Points> fPoints;
};

}  // namespace fieldor
