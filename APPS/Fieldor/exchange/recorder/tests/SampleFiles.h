#pragma once
#include <span>

namespace fieldor {

// A small file of an instrument, and what it becomes.
struct SampleFile {
    const char* name;
    const char* parser;
    const char* file;
    const char* job;           // as RecorderJob tells it
    const char* remarks = "";  // their beginnings, one a line
    int angles = 1;            // the unit of the job
};
std::span<const SampleFile> SampleFiles();

}  // namespace fieldor
