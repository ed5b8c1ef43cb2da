#pragma once
#include <span>
#include <vector>

#include "COMMON/GisCommons/tables/PointRow.h"

// What is worked out from the rows of the table, without any window. Long work shows its progress and throws when the
// user stops it.
namespace pointra {

using gis::kColCode, gis::kColH, gis::kColNr, gis::kColX, gis::kColY, gis::kEmptyCoordinate;
using misc::GridRow;

using TableRows = std::span<const GridRow>;  // as the grid has them: the first is the header
using RowNumbers = std::vector<int>;         // places in such rows

// New contents for some rows. Commands collect them first, so that one that fails or is stopped changes nothing.
using RowChanges = std::vector<std::pair<int, GridRow>>;

// Empty cells first; numbers that begin with a letter before the others. Equal rows keep their order.
RowNumbers SortedRows(TableRows rows, int column);

// `letters`: N number, X, Y, H, K code. Each line ends with "\n", and one without any text is left out.
enum class EmptyStart { Dropped, Kept };  // the separators after empty fields at the start of a line
QString RowsAsText(TableRows rows, const RowNumbers& which, const QString& letters, const QString& separator,
                   EmptyStart start = EmptyStart::Dropped);

// Who opens such a text gets all these rows back: "NYX" of a local system would give X for Y.
bool IsReadAs(const QString& text, TableRows rows);

// Heights from all rows that have X, Y and H, weighted by the inverse square of the distance.
RowChanges InterpolatedHeights(TableRows rows, const RowNumbers& which, int decimals);

// A coordinate of which only the last digits were typed gets the others from the one above it.
QString CompletedCoordinate(const QString& above, const QString& typed);

}  // namespace pointra
