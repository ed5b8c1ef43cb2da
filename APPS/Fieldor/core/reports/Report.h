#pragma once
#include <vector>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/reports/ReportMarks.h"
#include "PLATFORM/data/GridColumn.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// How a calculation prints: begin, a title line, lines and grids, end. "$" in a line is a tab; a line with "|" is a
// row of a table, and one with "-----" its frame. What the user has written comes as a value of ReportLineFmt or
// through AsData.
class Report {
public:
    virtual ~Report() = default;
    // Throws Abort when the user wants to keep what the editor still shows.
    // `angles`: what it shows them in, if not in the unit of the options.
    virtual void ReportBegin(std::optional<AngleUnit> angles = {}) = 0;
    virtual void ReportLine(const QString& text, bool lastRow = false) = 0;
    void ReportLineFmt(QStringView format, std::vector<platform::FormatArg> values, bool lastRow = false) {
        ReportLine(ReportFormat(format, std::move(values), Style()), lastRow);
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
