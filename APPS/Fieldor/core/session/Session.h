#pragma once
#include <QString>
#include <expected>
#include <functional>
#include <memory>
#include <typeindex>
#include <unordered_map>

#include "APPS/Fieldor/core/data/JobLock.h"
#include "APPS/Fieldor/core/points/Points.h"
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

    // The options belong to the open job, or to the program while there is none. Writes them into that one's file;
    // `inProgramFolder`: into the program's, where new jobs take theirs from. The error is a word for the user.
    std::expected<void, QString> SaveOptions(bool inProgramFolder = false);

    // The open job. A window can't live without one.
    class Job& Job();
    class Points& Points();
    platform::Database& Database();
    bool HasJob() const { return fJob != nullptr; }
    // Another one for each job that is opened, also when it comes into the folder of a deleted one. What a dialog has
    // kept of a job is true of that one only.
    int JobNumber() const { return fJobNumber; }

    // Opens the tables of a job folder in place of the open ones, and reads its options. Fails with a clear word and
    // then leaves the open job as it was, as it does when a window refuses to close. The auxiliary point bases stay
    // open. Only one program may write into a job: if another one has it, it is opened to read.
    bool OpenJob(const QString& folder);
    // Who has the job, or why nobody can write there; empty when it is open for work.
    QString WhyOnlyRead() const { return fLock ? QString() : fLock.error(); }
    bool CloseJob();
    // Closes the windows that work on the open job; false: one of them refuses.
    std::function<bool()> OnCloseJob;

    // The job is only read here, and the program that writes into it may have changed its options.
    std::function<void()> OnOptionsChanged;

    // Who answers when a point is missing or its number taken, in this job and the next ones.
    void SetQuestions(PointQuestions questions);
    void SetReport(std::unique_ptr<class Report> report);

    // The dialogs of which the program has one each, made at their first use: The<TDlgPickKod>().PickKod().
    template <class T>
    T& The() {
        auto& one = fOnes[typeid(T)];
        if (!one) one = std::make_shared<T>(*this);
        return *std::static_pointer_cast<T>(one);
    }

private:
    std::expected<void, QString> SaveOptionsOfJob();
    void FollowWriter();

    TSetup fSetup;
    TSetup fSaved;  // as the options of the open job stand in its files
    std::unique_ptr<TMesg> fMesg;
    std::unique_ptr<class Formats> fFormats;
    std::unique_ptr<class Report> fReport;
    JobLock fLock;  // of the open job, which ends first
    std::unique_ptr<class Job> fJob;
    int fJobNumber = 0;
    std::unique_ptr<class Points> fPoints;
    PointQuestions fQuestions;
    std::unordered_map<std::type_index, std::shared_ptr<void>> fOnes;
};

}  // namespace fieldor
