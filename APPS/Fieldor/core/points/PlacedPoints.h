#pragma once
#include <QStringList>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"

namespace fieldor {

class TMesg;

// The points without a position, which files and drawings can't hold, leave the list. One warning names them.
void KeepPlaced(std::vector<Punkt>& points, const TSetup& setup, TMesg& mesg);

// "Pominięto punkty (3): 1 2 3", with no more numbers than a message has room for.
QString NamePoints(QStringView what, const QStringList& numbers);

}  // namespace fieldor
