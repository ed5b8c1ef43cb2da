#pragma once
#include "APPS/Fieldor/levelling/stations/Station.h"

namespace fieldor {

// The station, or those that it has placed, where its references would now put them elsewhere.
struct StationDue {
    QStringList moving;
    QString advice;  // empty: there is nothing to do
};
StationDue WhatIsDueOf(const StationTask& station);

}  // namespace fieldor
