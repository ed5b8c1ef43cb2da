#pragma once

namespace platform {

// While the mouse is pressed, after a refusal was told: the press does nothing else, and opens no menu.
void GiveUpPress();

}  // namespace platform
