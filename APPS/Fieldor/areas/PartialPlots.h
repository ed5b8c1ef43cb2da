#pragma once
#include <QStringList>
#include <span>

#include "APPS/Fieldor/core/points/Punkt.h"

// A boundary is one ring of straight sides. Of an imported plot with a hole, an arc or several parts it is only the
// outer ring, whose area isn't the plot's. Such a plot has a mark in the plot base (F2 of its task), and whoever
// computes or prints its area, divides it or exports it says so.
namespace fieldor {

class Session;

// Sets the mark or takes it off. Does nothing when the base lacks the plot.
void MarkPartialPlot(Session& session, const QString& nr, bool isPartial);

// The number of the marked plot that has these corners, in whichever order; empty: there is none. For a boundary that
// was taken from the base or typed, and no longer tells whose it is.
QString PartialPlotWith(Session& session, std::span<const Punkt> corners);

// As a message and in the report that is being written; nothing for a plot without the mark.
void WarnOfPartialPlot(Session& session, const QString& nr);
void ReportPartialPlot(Session& session, const QString& nr);

// In the log, after the boundaries of these plots have gone into a file.
void WarnOfExportedPartialPlots(Session& session, const QStringList& numbers);

}  // namespace fieldor
