#include "PLATFORM/data/Command.h"

#include <utility>

#include "PLATFORM/data/Table.h"

namespace platform {

Command::Command(Database& db, Kind kind) : fDb(&db), fKind(kind), fNumber(++db.fCommandNumber) {
    if (!db.InCommand()) db.LookOutside();
    db.fCommands.push_back(this);
}

Command::~Command() {
    if (!fDb) return;
    if (!fDone) TakeBack();
    fDb->fCommands.pop_back();
    if (!fDone) RestoreTables();
}

bool Command::IsOutermost() const { return fDb->fCommands.front() == this; }

// Savepoints may share a name: the engine takes the innermost.
void Command::Begin() {
    if (fLost) throw DataError(QStringLiteral("Polecenie przerwał błąd dysku. Niczego z niego nie zapisano."));
    if (fBegun) return;
    fDb->Sql(IsOutermost() ? "begin immediate" : "savepoint inner").Run();
    fBegun = true;
    if (IsOutermost()) fDb->LookOutside();
}

void Command::Commit() {
    if (!fDb) return;
    if (fLost || fBegun) fDb->CheckTransaction();
    if (fBegun) fDb->Sql(IsOutermost() ? "commit" : "release inner").Run();
    fBegun = false;
    fDone = true;
    if (!IsOutermost()) fDb->fCommands[fDb->fCommands.size() - 2]->fBefore.merge(fBefore);
}

void Command::StoredSoFar() {
    fBegun = false;
    for (auto& [table, before] : fBefore)
        if (before.posts != table->fPosts) before = table->StoredRow();
}

void Command::TakeBack() {
    if (!std::exchange(fBegun, false)) return;
    // After a disk error the engine has taken back the whole transaction by itself: the outer commands fail too.
    if (sqlite3_get_autocommit(fDb->fDb)) {
        for (Command* c : fDb->fCommands) c->fLost = true;
        return;
    }
    sqlite3_exec(fDb->fDb, IsOutermost() ? "rollback" : "rollback to inner; release inner", nullptr, nullptr, nullptr);
}

void Command::Remember(Table& table) { fBefore.try_emplace(&table, table.Now()); }

void Command::RestoreTables() {
    fDb->AllChanged();
    for (auto& [table, before] : fBefore) table->Restore(std::move(before));
}

}  // namespace platform
