#pragma once
#include <QStringList>
#include <functional>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "PLATFORM/text/TextReader.h"

namespace fieldor {

class Points;

// The points without a position, which files and drawings can't hold, leave the list. One warning names them.
void KeepPlaced(std::vector<Punkt>& points, const TSetup& setup, TMesg& mesg);

QStringList NumbersOf(const std::vector<Punkt>& points);

// For files whose format has no place for an unknown height.
inline constexpr QStringView kZeroHeights = u"Tych punktów wysokość nie jest znana, a w pliku stoi 0";

// A list proposes what was chosen for another command. Who takes that as it is hears what it leaves out, once the
// running command has said its own.
void TellLeftOut(TMesg& mesg, QStringView what, const QStringList& numbers);

// Stores what a file or another job brings. Who stops it takes everything back. After a question that can't be done any
// more: then the points before stay, and this is what to tell him.
QString RunImport(Points& points, const std::function<void()>& import);

// Before a file is read by columns against which its titles or values speak. Throws Abort, unless the user wants it so.
void AskAboutColumns(const platform::ReadError& doubt);

// "Skasować punkty (2): 1 2 ?", before a command changes or deletes what was chosen in a list. The list still holds
// what was chosen for another command before, and marking an entry there leaves out no other.
bool AskToLoseChosen(QStringView what, const QStringList& numbers);
// Asks before a new code takes the place of different ones, as a filter may have been forgotten, and before Enter alone
// clears them. `ofJob`: these are all points, so that one code is enough where some have none, or the new one.
bool AgreesToCode(const QString& code, std::vector<Punkt> points, bool ofJob = false);

}  // namespace fieldor
