#pragma once
#include <exception>
#include <functional>
#include <vector>

namespace platform {

class Command;

// Runs one command of the user. What it stores is stored whole or not at all, in every open database. An Abort ends
// it without a word, any other failure is shown, and nothing gets past it into the event loop. True when the command
// went through. Whatever a command switches for a while (cursor shape, message mode, options) it switches through an
// object on the stack, which switches back on every way out.
bool Guard(const std::function<void()>& command);
// `told` hears of the failure that the user was shown, once everything is taken back.
bool Guard(const std::function<void()>& command, const std::function<void(const std::exception&)>& told);

// A command of the user runs, perhaps waiting for the answer to a question.
bool IsCommandRunning();

// Runs once the user's command has ended, whichever way; at once when none runs. For what only the windows above can
// switch back: a choice that the user made in the middle of a command and for that command only.
void AtCommandEnd(std::function<void()> work);

// How an application tells a failed command. Without one: the exception's own text as an error.
void OnCommandError(std::function<void(const std::exception&)> tell);

// While it lives, commands store for themselves, though they were started inside another one: those of a modal window.
// What the outer command posted until then is kept.
class Recess {
public:
    Recess();
    ~Recess();
    Recess(const Recess&) = delete;
    Recess& operator=(const Recess&) = delete;

private:
    std::vector<std::vector<Command*>> fResting;  // of one database each
    int fGuards;
    std::vector<std::function<void()>> fAtEnd;
};

}  // namespace platform
