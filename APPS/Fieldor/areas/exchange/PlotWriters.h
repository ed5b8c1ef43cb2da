#pragma once
#include <span>

#include "APPS/Fieldor/exchange/points/CadastreFormats.h"

// Plots as the texts of files, with decimal points. A number that a format can't hold throws DataError.
namespace fieldor {

class Points;

struct OutlinedPlot {
    QString nr;
    std::vector<Punkt> boundary;  // not empty
};
using OutlinedPlots = std::vector<OutlinedPlot>;

QString SwdePlotsText(const OutlinedPlots& plots);
// `prefix`: of the plots' numbers.
QString EwmapaPlotsText(const OutlinedPlots& plots, const QString& prefix, const EwmapaFormat& format, int decimals);
QString CsvPlotsText(const OutlinedPlots& plots, Points& job);  // with the attributes that the job has for the corners
QString DxfPlotsText(const OutlinedPlots& plots);

}  // namespace fieldor
