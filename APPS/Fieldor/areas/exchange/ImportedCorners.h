#pragma once
#include <QHash>
#include <map>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/exchange/points/PointTextImport.h"

namespace fieldor {

class Points;

// Brings the corners of one file into the job, each once however many plots share it. Those without a number get the
// next free one of @1, @2 ...
class ImportedCorners {
public:
    ImportedCorners(Points& job, const TSetup& setup) : fJob(job), fSetup(setup) {}

    // The point as the job has it afterwards, which by the user's rule for taken numbers may be another one than the
    // file's. Nothing: it has none that lies anywhere.
    std::optional<Punkt> Store(const PointLine& corner);
    // For the user: the number of a corner that was not stored, and what is wrong with it.
    QString Missing(const PointLine& corner) const;

private:
    QString FreeNr();
    QString WhatIsWrongWith(const Punkt& corner) const;
    bool WouldMove(const Punkt& corner) const;

    Points& fJob;
    const TSetup& fSetup;
    std::map<std::tuple<QString, double, double>, QString> fStored;  // by what the file says
    QHash<QString, PointXY> fPlaces;                                 // of the file's numbers
    int fRunningNr = 0;
};

}  // namespace fieldor
