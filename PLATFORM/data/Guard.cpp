#include "PLATFORM/data/Guard.h"

#include <list>

#include "PLATFORM/data/Database.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"

namespace platform {
namespace {

std::function<void(const std::exception&)>& Teller() {
    static std::function<void(const std::exception&)> tell;
    return tell;
}

void Tell(const std::exception& e) {
    if (Teller())
        Teller()(e);
    else
        Prompts::The().Tell(QString::fromUtf8(e.what()), Prompts::Icon::Error);
}

// Those that run one inside the other, since the last modal window opened.
int guards = 0;
std::vector<std::function<void()>> atEnd;

struct Running {
    Running() { ++guards; }
    ~Running() {
        if (--guards > 0) return;
        for (const auto& work : std::exchange(atEnd, {})) work();
    }
};

}  // namespace

void AtCommandEnd(std::function<void()> work) {
    if (guards > 0)
        atEnd.push_back(std::move(work));
    else
        work();
}

void OnCommandError(std::function<void(const std::exception&)> tell) { Teller() = std::move(tell); }

bool Guard(const std::function<void()>& command) try {
    const Running running;
    std::list<Command> brackets;
    for (Database* db : std::vector(Database::Opened())) brackets.emplace_back(*db);
    command();
    for (Command& c : brackets) c.Commit();
    return true;
} catch (const Abort&) {
    return false;
} catch (const std::exception& e) {
    Tell(e);
    return false;
}

Recess::Recess() {
    Prompts::BeforeShowing();
    fGuards = std::exchange(guards, 0);
    fAtEnd = std::exchange(atEnd, {});
    for (Database* db : Database::Opened())
        if (db->InCommand()) fResting.push_back(db->RestCommands());
}

Recess::~Recess() {
    guards = fGuards;
    atEnd = std::move(fAtEnd);
    for (auto& commands : fResting)
        if (Database* db = commands.front()->fDb) db->ResumeCommands(commands);
}

}  // namespace platform
