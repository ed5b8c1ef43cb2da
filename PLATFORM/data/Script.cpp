#include "PLATFORM/data/Script.h"

#include "PLATFORM/data/Database.h"

namespace platform {

void RunScript(Database& db, const QByteArray& text) {
    QByteArray statement;
    const auto run = [&] {
        if (!statement.trimmed().isEmpty()) db.Execute(statement);
        statement.clear();
    };
    for (const QByteArray& line : text.split('\n')) {
        if (line.startsWith(';'))
            run();
        else
            statement += line + '\n';
    }
    run();
    db.ForgetColumns();
}

}  // namespace platform
