// A DDE conversation. It goes by the messages and not by the DDE library: Wine's loses answers, and a window that hangs
// would hold it up.
#pragma once
#include "PLATFORM/automation/windows/Object.h"

namespace platform {

class DdeLink : public Object {
public:
    DdeLink(const std::wstring& service, const std::wstring& topic);  // throws Refusal when nobody serves it
    ~DdeLink() override;
    DdeLink(const DdeLink&) = delete;

    // Of its members there is only Execute(text, wait).
    Variant Invoke(Access access, const std::wstring& member, Arguments& arguments, unsigned outBits) override;

private:
    static LRESULT CALLBACK OnMessage(HWND own, UINT message, WPARAM from, LPARAM content);
    void OnAnswer(HWND from, LPARAM content);
    void Send(const wchar_t* command);

    HWND fOwn, fOther = nullptr;
    int fUnanswered = 0;
    bool fAccepted = false;
};

}  // namespace platform
