#pragma once
#include "APPS/Fieldor/core/services/Setup.h"

namespace platform {
class Database;
}

namespace fieldor {

// The options in the file at `path`, with the angle unit and the zero of the vertical circle in which the job's angles
// stand. The database tells them, since a program that ends in the middle of their change leaves others in the file.
void ReadOptionsOfJob(TSetup& setup, platform::Database& job, const QString& path);

// Before a job is opened for work. The file is right then: it may come from another job, or be edited by the user. So
// the angles follow it.
void ConvertAnglesToOptions(platform::Database& job, const QString& path);

// When the unit or the zero changes here. Tasks keep theirs, the adjustment's observations and results follow.
void ChangeAnglesOfJob(platform::Database& job, const TSetup& before, const TSetup& now);

bool HaveSameUnit(const TSetup& a, const TSetup& b);  // and zero

}  // namespace fieldor
