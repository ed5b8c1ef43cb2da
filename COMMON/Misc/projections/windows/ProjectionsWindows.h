#pragma once
#include <QString>

namespace misc {

// Both windows are modal. True when the list of systems was saved.
bool ShowProjectionsWindow(bool EnabledOnly);
bool EditProjections();

// The user picks countries, whose systems are enabled in the list, but not saved. False when he cancels.
bool SelectProjectionsByCountry();

// When the main window is first shown: a new user starts with the systems of his language's country. Where it has none
// he is told the message and chooses for himself.
void EnsureProjectionsSelected(const QString& message, int helpContext = 0);

}  // namespace misc
