#pragma once

namespace misc {

// Lasts as long as a program, or a library that works within one: keeps the debug log, and deletes the registered
// temporary files, at the start those that earlier runs left. No failure of this keeps a program from working.
class ProgramRun {
public:
    ProgramRun();
    ProgramRun(const ProgramRun&) = delete;
    ~ProgramRun();
};

}  // namespace misc
