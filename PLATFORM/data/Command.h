#pragma once
#include <cstdint>
#include <unordered_map>

#include "PLATFORM/data/RowState.h"

namespace platform {

class Database;
class Table;

// What the user started with one click or key: all of it is stored, or nothing. Without Commit() its end takes
// everything back and returns every open table to its state before the command, what was typed included.
//
//     Command command(db);
//     ... posts, SavePkt, queries ...
//     command.Commit();
//
// Commands nest. An inner one that fails takes back its own work only, so a batch may go on with the next task;
// nothing is safe on disk before the outermost commits.
//
// A question (anything that Prompts shows) may stand there over lunch. Before it appears, the open command stores what
// it has so far and goes on in a new transaction: other programs are not locked out, and a user who then breaks off
// keeps what was stored until the question. Work that is wrong when done by half (points renumbered, their tasks not)
// is a command of the kind Whole: a question inside it is a programming error and throws std::logic_error. Ask first.
class Command {
public:
    enum Kind { Divisible, Whole };

    explicit Command(Database& db, Kind kind = Divisible);
    ~Command();
    Command(const Command&) = delete;
    Command& operator=(const Command&) = delete;
    void Commit();

private:
    friend class Database;
    friend class Recess;
    friend class Table;
    void Begin();  // before its first write
    void Remember(Table& table);
    void StoredSoFar();
    void TakeBack();
    void RestoreTables();
    bool IsOutermost() const;

    Database* fDb;  // nullptr: closed meanwhile, as by a change of the job
    const Kind fKind;
    const std::uint64_t fNumber;
    bool fBegun = false, fDone = false;
    std::unordered_map<Table*, RowState> fBefore;
};

}  // namespace platform
