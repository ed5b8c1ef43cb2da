#pragma once
#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "APPS/Fieldor/core/tasks/windows/ImportDirectionsDialog.h"
#include "PLATFORM/data/Value.h"

// What the editors of observations take from recorded stations.
namespace fieldor {

struct StationSights {
    struct Sight {
        QString target;                  // its number, with the code behind a comma
        platform::Value type;            // as the row has it
        std::optional<Angle> direction;  // in face one
        std::optional<double> distance;  // horizontal
        std::optional<double> rise;      // from the instrument's axis to the ground at the target
    };
    QString nr;
    std::optional<double> Hi;
    std::vector<Sight> sights;
};

struct ChosenSights {
    ObservationImport how;
    TaskIds tasks;
    std::vector<StationSights> stations;
};

// The user chooses the stations, and what is taken from them. Nothing: cancelled, or none was chosen.
std::optional<ChosenSights> ChooseSights(Session& session, TDlgImpKier::Kind kind);

}  // namespace fieldor
