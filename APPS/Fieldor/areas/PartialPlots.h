#pragma once
#include <QString>

// A boundary is one ring of straight sides. Of an imported plot with a hole, an arc or several parts it is only the
// outer ring, whose area isn't the plot's. Such a plot has a mark in the plot base (F2 of its task), and whoever
// computes or prints its area says so.
namespace fieldor {

class Session;

// Sets the mark or takes it off. Does nothing when the base lacks the plot.
void MarkPartialPlot(Session& session, const QString& nr, bool isPartial);

// As a message and in the report that is being written; nothing for a plot without the mark.
void WarnOfPartialPlot(Session& session, const QString& nr);
void ReportPartialPlot(Session& session, const QString& nr);

}  // namespace fieldor
