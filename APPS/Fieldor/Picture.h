#pragma once
#include <QString>

namespace fieldor {
class Session;
class TMainForm;
}  // namespace fieldor

// The first stored tasks of two kinds, for who sees the job for the first time.
void OpenFirstTasks(fieldor::Session& session, fieldor::TMainForm& main);

// Draws the main window at work on a job into a picture file. Returns what the process returns.
int SavePicture(const QString& picture, const QString& jobFile);
