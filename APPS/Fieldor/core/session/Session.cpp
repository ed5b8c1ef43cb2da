#include "APPS/Fieldor/core/session/Session.h"

#include <QScopeGuard>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Files.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/data/Command.h"

namespace fieldor {

Session::Session() : fMesg(std::make_unique<TMesg>()), fFormats(std::make_unique<Formats>(fSetup)) {
    ReadOptions(fSetup, ProgramDirFile(kOptionsFile), OptionsFile::Program);
}

Session::~Session() = default;

std::expected<void, QString> Session::SaveOptions(bool inProgramFolder) {
    const QString program = ProgramDirFileToWrite(kOptionsFile);
    const bool ofJob = fJob && !inProgramFolder;
    const auto saved = ofJob ? SaveOptionsOfJob() : WriteOptions(fSetup, program);
    const auto machine =
        WriteMachineOptions(fSetup, program, ofJob ? &fSaved : nullptr);  // also while a job on a CD is open
    const auto& result = saved ? machine : saved;
    if (!result) return std::unexpected(QStringLiteral("Nie mogę zapisać opcji: ") + result.error());
    if (ofJob) fSaved = fSetup;
    return {};
}

// The angles of the job are stored in the unit of its options: both change, or neither does.
std::expected<void, QString> Session::SaveOptionsOfJob() {
    platform::Command whole(fJob->Database());
    const auto asStored = qScopeGuard([this] {
        fSetup.jk = fSaved.jk;
        fSetup.m0v = fSaved.m0v;
    });
    KeepSetupOfAll(fJob->Database(), fSaved, fSetup);
    const auto saved = WriteOptions(fSetup, fJob->File(kOptionsFile), &fSaved);
    if (!saved) return saved;
    whole.Commit();
    fSaved.jk = fSetup.jk;
    fSaved.m0v = fSetup.m0v;
    return saved;
}

Job& Session::Job() { return *fJob; }
Points& Session::Points() { return *fPoints; }
platform::Database& Session::Database() { return fJob->Database(); }

bool Session::OpenJob(const QString& folder) {
    auto job = std::make_unique<class Job>(folder);
    auto points = std::make_unique<class Points>(*job, fSetup);
    if (fJob && OnCloseJob && !OnCloseJob()) return false;
    if (fJob) job->KeepBases(*fJob);
    points->Questions = fQuestions;
    fPoints = std::move(points);
    fJob = std::move(job);
    ReadOptions(fSetup, fJob->File(kOptionsFile));
    fSaved = fSetup;
    return true;
}

bool Session::CloseJob() {
    if (fJob && OnCloseJob && !OnCloseJob()) return false;
    fPoints.reset();
    fJob.reset();
    return true;
}

void Session::SetQuestions(PointQuestions questions) {
    fQuestions = std::move(questions);
    if (fPoints) fPoints->Questions = fQuestions;
}

void Session::SetReport(std::unique_ptr<class Report> report) { fReport = std::move(report); }

}  // namespace fieldor
