// An object of COM, called by the names of its members and in the types that CAD programs want.
#pragma once
#include <map>

#include "PLATFORM/automation/windows/Object.h"
#include "PLATFORM/automation/windows/Records.h"

namespace platform {

class ComObject : public Object {
public:
    explicit ComObject(IDispatch* automation);
    ~ComObject() override { fAutomation->Release(); }
    ComObject(const ComObject&) = delete;

    Variant Invoke(Access access, const std::wstring& member, Arguments& arguments, unsigned outBits) override;
    IDispatch* Automation() override { return fAutomation; }

private:
    DISPID NumberOf(const std::wstring& member);

    IDispatch* const fAutomation;
    const WantedRecords* const fRecords;
    std::map<std::wstring, DISPID> fMembers;  // asked for once, since that takes as long as the call itself
};

// The program of that class: the one that runs, or a new one.
Variant Found(const std::wstring& className, bool create);

}  // namespace platform
