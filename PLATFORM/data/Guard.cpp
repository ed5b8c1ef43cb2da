#include "PLATFORM/data/Guard.h"

#include <QScopedValueRollback>
#include <list>

#include "PLATFORM/data/AsOneCommand.h"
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

// The first failure within AsOneCommand, outside the modal windows that opened since it began.
struct Held {
    int recesses;
    std::exception_ptr failure = {};
};
Held* held = nullptr;
int recesses = 0;

bool Hold() {
    if (!held || held->recesses != recesses) return false;
    if (!held->failure) held->failure = std::current_exception();
    return true;
}

struct Running {
    Running() { ++guards; }
    ~Running() {
        if (--guards > 0) return;
        for (const auto& work : std::exchange(atEnd, {})) work();
    }
};

}  // namespace

bool IsCommandRunning() { return guards > 0 || recesses > 0; }

void AtCommandEnd(std::function<void()> work) {
    if (guards > 0)
        atEnd.push_back(std::move(work));
    else
        work();
}

void OnCommandError(std::function<void(const std::exception&)> tell) { Teller() = std::move(tell); }

bool Guard(const std::function<void()>& command) { return Guard(command, {}); }

bool Guard(const std::function<void()>& command, const std::function<void(const std::exception&)>& told) try {
    const Running running;
    std::list<Command> brackets;
    for (Database* db : std::vector(Database::Opened())) brackets.emplace_back(*db);
    command();
    for (Command& c : brackets) c.Commit();
    return true;
} catch (const Abort&) {
    Hold();
    return false;
} catch (const std::exception& e) {
    if (Hold()) return false;
    Tell(e);
    if (told) told(e);
    return false;
}

void AsOneCommand(const std::function<void()>& work) {
    Held own{recesses};
    const QScopedValueRollback holding(held, &own);
    work();
    if (own.failure) std::rethrow_exception(own.failure);
}

Recess::Recess() {
    Prompts::BeforeShowing();
    fGuards = std::exchange(guards, 0);
    fAtEnd = std::exchange(atEnd, {});
    for (Database* db : Database::Opened())
        if (db->InCommand()) fResting.push_back(db->RestCommands());
    ++recesses;
}

Recess::~Recess() {
    --recesses;
    guards = fGuards;
    atEnd = std::move(fAtEnd);
    for (auto& commands : fResting)
        if (Database* db = commands.front()->fDb) db->ResumeCommands(commands);
}

}  // namespace platform
