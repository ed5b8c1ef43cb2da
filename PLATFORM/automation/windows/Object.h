// What the caller holds by a number: an object of COM, or a DDE conversation.
#pragma once
#include "PLATFORM/automation/windows/VariantWire.h"

namespace platform {

struct Object {
    virtual ~Object() = default;
    // Bit N of `outBits`: argument N is to be filled. Throws Refusal.
    virtual Variant Invoke(Access access, const std::wstring& member, Arguments& arguments, unsigned outBits) = 0;
    virtual IDispatch* Automation() { return nullptr; }
};

}  // namespace platform
