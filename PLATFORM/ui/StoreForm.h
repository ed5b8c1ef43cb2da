#pragma once
#include "PLATFORM/ui/Form.h"

namespace platform {

// Stores what was typed in the form and not left yet, as the user leaves it. The text of a cell or an edit is a step of
// its own: it stays in a row that is refused. False: something is refused.
bool StoreForm(Form& form);

}  // namespace platform
