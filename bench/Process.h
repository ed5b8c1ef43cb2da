#pragma once
#include <benchmark/benchmark.h>

#include "PLATFORM/testing/OwnFolders.h"

// The process of a benchmark: no screen, and folders of its own, so that the user's settings and reports and a CAD
// program that he has open stay out of it. `Application` is one of Qt's three.
template <class Application>
class BenchProcess {
public:
    BenchProcess(int& argc, char** argv) : fApplication(argc, argv) { benchmark::Initialize(&argc, argv); }
    void Run() const { benchmark::RunSpecifiedBenchmarks(); }

private:
    const platform::OwnFolders fFolders;
    const bool fHasNoScreen = qputenv("QT_QPA_PLATFORM", "offscreen");
    const Application fApplication;
};
