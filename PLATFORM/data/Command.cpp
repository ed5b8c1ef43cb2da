#include "PLATFORM/data/Command.h"

#include "PLATFORM/data/Table.h"

namespace platform {

// The outermost command reads in one transaction from its beginning, which spares each look-up its own locks. The first
// write turns it into a writing one.
Command::Command(Database& db, Kind kind) : fDb(&db), fKind(kind), fNumber(++db.fCommandNumber) {
    if (!db.InCommand()) {
        db.TryLookOutside();
        db.Sql("begin").Run();
    }
    db.fCommands.push_back(this);
}

Command::~Command() {
    if (!fDb) return;
    if (!fDone) TakeBack();
    fDb->fCommands.pop_back();
    if (!fDone) RestoreTables();
}

bool Command::IsOutermost() const { return fDb->fCommands.front() == this; }

void Command::Begin() {
    if (fBegun) return;
    if (IsOutermost())
        fDb->BeginWriting();
    else
        fDb->Sql("savepoint inner").Run();  // they may share a name: the engine takes the innermost
    fBegun = true;
}

void Command::Commit() {
    if (!fDb) return;
    fDb->CheckTransaction();
    if (IsOutermost())
        fDb->Sql("commit").Run();
    else if (fBegun)
        fDb->Sql("release inner").Run();
    fDone = true;
    if (!IsOutermost()) fDb->fCommands[fDb->fCommands.size() - 2]->fBefore.merge(fBefore);
}

void Command::StoredSoFar() {
    fBegun = false;
    for (auto& [table, before] : fBefore)
        if (before.posts != table->fPosts) before = table->StoredRow();
}

// After a disk error the engine may have taken back everything by itself: then there is nothing left to do here.
void Command::TakeBack() {
    if (IsOutermost())
        sqlite3_exec(fDb->fDb, "rollback", nullptr, nullptr, nullptr);
    else if (fBegun)
        sqlite3_exec(fDb->fDb, "rollback to inner; release inner", nullptr, nullptr, nullptr);
}

void Command::Remember(Table& table) { fBefore.try_emplace(&table, table.Now()); }

void Command::RestoreTables() {
    fDb->AllChanged();
    for (auto& [table, before] : fBefore) table->Restore(std::move(before));
}

}  // namespace platform
