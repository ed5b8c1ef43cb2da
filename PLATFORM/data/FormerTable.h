#pragma once
#include <QByteArray>
#include <QString>
#include <QStringList>
#include <expected>
#include <vector>

#include "PLATFORM/data/Value.h"
#include "PLATFORM/text/CodePage.h"

namespace platform {

// Whether a file is a table of the engine that earlier versions of the program used (Paradox).
bool IsFormerTable(const QString& file);

// Such a table, read whole. Whatever is wrong with the file is found when it opens, so that reading a value can't fail.
//
//     auto table = FormerTable::Open(file, {"Nr", "X"});
//     for (int row = 0; row < table->Count(); ++row) use(table->At(row, 0), table->At(row, 1));
class FormerTable {
public:
    // Columns are named in any letter case. The error is a sentence for the user that names the file.
    static std::expected<FormerTable, QString> Open(const QString& file, const QStringList& columns);

    int Count() const { return int(fRows.size()); }  // in the order of the table's key
    bool Has(int column) const { return fColumns[column].read; }
    Value At(int row, int column) const;  // `column` counts those asked for; one that the table lacks is empty
    std::int64_t LastSerial() const { return fLastSerial; }  // the number that the last new row got, deleted or not

private:
    using Read = Value (*)(const char* bytes, int size, CodePage page);
    struct Column {
        int offset = 0, size = 0;
        Read read = nullptr;
    };
    FormerTable() = default;
    bool FindColumns(const QStringList& wanted);
    bool FindRows();
    bool IsSound() const;

    QByteArray fBytes;
    CodePage fPage = CodePage::Dos852;
    std::vector<Column> fColumns;
    std::vector<qsizetype> fRows;  // where they begin
    std::int64_t fLastSerial = 0;
};

}  // namespace platform
