#pragma once
#include "APPS/Fieldor/core/tasks/windows/DlgImpKier.h"
#include "APPS/Fieldor/levelling/stations/TargetReading.h"

// What the editors of observations take from recorded stations.
namespace fieldor {

struct StationSights {
    struct Sight {
        QString target;        // its number, with the code behind a comma
        platform::Value type;  // as the row has it
        TargetReading reading;
    };
    QString nr;
    std::optional<double> Hi;
    std::vector<Sight> sights;
};

struct ChosenSights {
    ObservationImport how;
    std::vector<StationSights> stations;
};

// The user chooses the stations, and what is taken from them. Nothing: cancelled, or none was chosen.
std::optional<ChosenSights> ChooseSights(Session& session, TDlgImpKier::Kind kind);

}  // namespace fieldor
