#pragma once
#include "PLATFORM/ui/Form.h"

namespace platform {

// While it lives, what is told or asked is about this form, which comes to the front first.
class InFront {
public:
    explicit InFront(Form& form);
    ~InFront();
    InFront(const InFront&) = delete;
    InFront& operator=(const InFront&) = delete;
    bool HasSpoken() const { return fHasSpoken; }

private:
    const std::ptrdiff_t fPlace;  // among the listeners
    bool fHasSpoken = false;
};

}  // namespace platform
