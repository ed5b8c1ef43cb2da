#pragma once
#include <expected>

#include "COMMON/CAD/templates/TemplateBase.h"

namespace morvel {

// A table of object templates, one a row. README.md beside this file tells its columns.
class TMorvelCsvGrid {
public:
    // The error names the file and the row.
    static std::expected<TMorvelCsvGrid, QString> Read(const QString& path);

    bool HasColumn(const QString& title) const { return fColumns.contains(title, Qt::CaseInsensitive); }
    const cad::TCadObjTemplateBase& Templates() const { return fTemplates; }

private:
    QStringList fColumns;
    cad::TCadObjTemplateBase fTemplates;
};

}  // namespace morvel
