#pragma once
#include <QString>
#include <vector>

namespace misc {
class TNvGrid;
}

namespace pointra {

struct RowToSend {
    int Row;
    QString Nr, X, Y, H, Code;  // trimmed; control characters, which a device would take for commands, are blanks
};

// The selected rows, or all when none is; only those that have a number.
std::vector<RowToSend> RowsToSend(const misc::TNvGrid& grid);

QString WithoutControls(QString text);

}  // namespace pointra
