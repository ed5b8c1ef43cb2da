#pragma once

namespace platform {

// Thrown to end the user's command without a word: the user broke it off. The command guard catches it.
struct Abort {};

}  // namespace platform
