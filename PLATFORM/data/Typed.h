#pragma once

namespace platform {

// A control that holds what the user is typing. Before a command runs, and before a window closes, all such controls
// in it are asked to store their text where it belongs; an exception refuses, and the text stays. So who shows an edit
// of his own whose text counts derives from this and needs no further care.
class Typed {
public:
    virtual void Flush() {}
    virtual ~Typed() = default;
};

}  // namespace platform
