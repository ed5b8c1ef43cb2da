#pragma once
#include "APPS/Fieldor/network/observations/Misfit.h"
#include "PLATFORM/text/TextReader.h"

// Observations for the adjustment from files.
namespace fieldor {

struct ObservationFile {
    std::vector<ObservationRow> rows;
    std::vector<Punkt> points;                 // that come with them
    std::vector<platform::ReadError> remarks;  // values that are no numbers, and stay empty
    std::optional<platform::ReadError> error;  // that ended the reading; what came before it holds
};

// Leaves out, with a remark, what names a point as the job can't: cut at its end or at a comma, two points would be
// one.
void RefuseUnfitNumbers(ObservationFile& file);

// Fields between blanks and tabs.
ObservationFile ReadHeightDiffText(platform::TextReader& file);  // start, end, length in metres, dH
ObservationFile ReadAngleText(platform::TextReader& file);       // left, station, right, angle
ObservationFile ReadSideText(platform::TextReader& file);        // start, end, length
ObservationFile ReadVectorText(platform::TextReader& file);      // start, end, dx, dy, perhaps mx and my

// Vectors from the bases of a GPS receiver to the points that it has measured.
ObservationFile ReadRw5Vectors(platform::TextReader& file);  // the bases come in the system 2000
ObservationFile ReadJobXmlVectors(platform::TextReader& file);

}  // namespace fieldor
