#pragma once
#include <optional>

#include "APPS/Fieldor/exchange/points/PointTextImport.h"
#include "PLATFORM/text/Xml.h"

// Plots from the files of registers and map systems. A reader knows no job.
namespace fieldor {

struct FilePlot {
    QString nr;
    // A corner without coordinates names a point of the job; one without a number needs one.
    std::vector<PointLine> corners = {};
    std::optional<double> area = {};  // of the register, square metres
    bool isPartial = false;           // it has holes, further parts or arcs: the corners are those of its outer ring
    QString lacks = {};               // a corner that the file names but doesn't have
};

struct PlotFile {
    QString name;  // of the complex, where the format has one
    std::vector<FilePlot> plots;
    std::optional<platform::ReadError> error;  // that ended the reading; the plots before it are whole
};

PlotFile ReadSwdePlots(platform::TextReader& file);
PlotFile ReadEwmapaPlots(platform::TextReader& file);
// These are nothing for a file of another format.
std::optional<PlotFile> ReadEwaBoundaries(platform::TextReader& file);    // numbers as they are written, with blanks
std::optional<PlotFile> ReadTangoPlots(platform::TextReader& file);       // lines and areas, numbered from 1
std::optional<PlotFile> ReadGmlPlots(const platform::XmlNode& document);  // corners in the file's order of axes

// Number, X and Y, perhaps both once more, type, stabilisation, two more fields and the document. Nothing: the line has
// no coordinates. Fails when they are no numbers.
std::expected<std::optional<PointLine>, platform::ReadError> ParseEwmapaPointLine(const QString& line, int number);
PointFile ReadEwmapaPoints(platform::TextReader& file);  // up to the first error

}  // namespace fieldor
