#pragma once
#include <QString>
#include <initializer_list>
#include <vector>

#include "PLATFORM/data/GridColumn.h"
#include "PLATFORM/data/Table.h"
#include "PLATFORM/text/Format.h"

namespace fieldor {

// How a calculation prints: begin, a title line, lines and grids, end. "$" in a line is a tab; a line with "|" is a
// row of a table.
class Report {
public:
    virtual ~Report() = default;
    // Throws Abort when the user wants to keep what the editor still shows.
    virtual void ReportBegin() = 0;
    virtual void ReportLine(const QString& text, bool lastRow = false) = 0;
    void ReportLineFmt(QStringView format, std::initializer_list<platform::FormatArg> args, bool lastRow = false) {
        ReportLine(platform::Format(format, args, Style()), lastRow);
    }
    virtual void ReportPageBreak() = 0;
    virtual void ReportGrid(platform::Table& table, const std::vector<platform::GridColumn>& columns) = 0;
    // Two lines for each record: one with the columns of `fields`, one with the others.
    virtual void ReportGridRows(platform::Table& table, const std::vector<platform::GridColumn>& columns,
                                const std::vector<platform::Field*>& fields) = 0;
    virtual void ReportEnd() = 0;

protected:
    virtual platform::NumberStyle Style() const { return {}; }
};

QString AreaUnitName(int unit);  // as the options number them

}  // namespace fieldor
