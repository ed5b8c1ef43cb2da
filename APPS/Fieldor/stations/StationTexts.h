#pragma once
#include "APPS/Fieldor/stations/Station.h"

namespace fieldor {

class Report;

// A recorded station as a table of the open report.
void PrintTacheoJournal(const StationTask& task);

// How a free station and a station's height were found, as reports of their own.
void PrintFreeStationReport(const StationTask& task);
void PrintStationHeightReport(const StationTask& task);

// Whoever reads the points learns why they may be wrong. `doubt`: see TachStation.
void ReportDoubt(Report& report, const QString& doubt);

// From which a-priori errors those of points were computed, into the open report.
void ReportAssumedErrors(Session& session, bool withHeights);

// The lines of a station in text files, with decimal points. -1 stands for what was not measured.
QString ExportTacheoStaText(const StationTask& task);
QString ExportTacheoGeonet(const StationTask& task);

}  // namespace fieldor
