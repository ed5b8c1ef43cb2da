#pragma once
#include <tuple>

#include "APPS/Fieldor/core/services/Setup.h"

namespace platform {
class Database;
}

// Several programs may work on one job. Its table JOB has what they must know of each other.
namespace fieldor {

struct JobChanges {
    std::int64_t options = 0;  // how often the shared ones were changed
    std::int64_t moves = 0;    // how often tasks went on to other keys
    std::int64_t mover = 0;    // the program that did it last
};
JobChanges ChangesOf(platform::Database& job);
std::int64_t ThisProgram();

// Tasks stand in the order of their keys. When one is put between others, the later ones move on, and whoever holds a
// key holds another task.
void NoteMovedTasks(platform::Database& job);

// The options that decide what a job's numbers mean and how others come from them. They are the same in all programs.
// The user's own ways, as with taken numbers, stay his.
inline auto SharedOptions(TSetup& s) {
    return std::tie(s.jk, s.m0v, s.dm0v, s.nr_strefy, s.ObliczHt0, s.RedukcjaNPM, s.Hsrednie, s.Refrakcja, s.KRefrakcji,
                    s.WyrTypBledow, s.md, s.mk, s.mdh, s.WyrMCentr, s.WyrMKier, s.WyrMAz, s.WyrMD1, s.WyrMD2);
}

// The options in the file at `path`, with the angle unit and the zero of the vertical circle in which the job's angles
// stand. The database tells them, since a program that ends in the middle of their change leaves others in the file.
void ReadOptionsOfJob(TSetup& setup, platform::Database& job, const QString& path);

// Before a job is opened for work. The file is right then: it may come from another job, or be edited by the user. So
// the angles follow it.
void ConvertAnglesToOptions(platform::Database& job, const QString& path);

// When options change here. Tasks keep the unit and the zero of before, the adjustment's observations and results
// follow.
void ChangeOptionsOfJob(platform::Database& job, const TSetup& before, const TSetup& now);

}  // namespace fieldor
