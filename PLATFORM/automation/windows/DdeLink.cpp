#include "PLATFORM/automation/windows/DdeLink.h"

#include <dde.h>

#include "PLATFORM/automation/windows/Desktop.h"

namespace platform {
namespace {

constexpr UINT kConnectMs = 1000;

const Refusal kNotThere{kGone, L"the program is not there"};

}  // namespace

// No window of Unicode, so the commands are not either: Wine's servers only guess which they are.
DdeLink::DdeLink(const std::wstring& service, const std::wstring& topic)
    : fOwn(CreateWindowExA(0, "STATIC", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr)) {
    SetWindowLongPtrA(fOwn, GWLP_WNDPROC, LONG_PTR(OnMessage));
    SetWindowLongPtrW(fOwn, GWLP_USERDATA, LONG_PTR(this));
    const ATOM names[] = {GlobalAddAtomW(service.c_str()), GlobalAddAtomW(topic.c_str())};
    SendMessageTimeoutW(HWND_BROADCAST, WM_DDE_INITIATE, WPARAM(fOwn), MAKELPARAM(names[0], names[1]), SMTO_ABORTIFHUNG,
                        kConnectMs, nullptr);
    for (const ATOM name : names) GlobalDeleteAtom(name);
    if (fOther) return;
    DestroyWindow(fOwn);
    throw Refusal{kRefused, L"no service " + service};
}

DdeLink::~DdeLink() {
    if (IsWindow(fOther)) PostMessageW(fOther, WM_DDE_TERMINATE, WPARAM(fOwn), 0);
    DestroyWindow(fOwn);
}

Variant DdeLink::Invoke(Access, const std::wstring& member, Arguments& arguments, unsigned) {
    if (member != L"Execute" || arguments.size() != 2 || arguments[0].vt != VT_BSTR)
        throw Refusal{kRefused, L"no member " + member};
    Send(arguments[0].bstrVal);
    if (!arguments[1].boolVal) return {};
    for (; fUnanswered > 0; Pump()) {
        if (!IsWindow(fOther)) throw kNotThere;
        MsgWaitForMultipleObjectsEx(0, nullptr, 100, QS_ALLINPUT, MWMO_INPUTAVAILABLE);
    }
    if (!fAccepted) throw Refusal{kRefused, L"the program refused the command"};
    return {};
}

void DdeLink::Send(const wchar_t* command) {
    const int size = WideCharToMultiByte(CP_ACP, 0, command, -1, nullptr, 0, nullptr, nullptr);
    const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE | GMEM_DDESHARE, size);
    WideCharToMultiByte(CP_ACP, 0, command, -1, static_cast<char*>(GlobalLock(memory)), size, nullptr, nullptr);
    GlobalUnlock(memory);
    if (!PostMessageW(fOther, WM_DDE_EXECUTE, WPARAM(fOwn), LPARAM(memory))) throw kNotThere;
    ++fUnanswered;
}

LRESULT CALLBACK DdeLink::OnMessage(HWND own, UINT message, WPARAM from, LPARAM content) {
    const auto self = reinterpret_cast<DdeLink*>(GetWindowLongPtrW(own, GWLP_USERDATA));
    if (message == WM_DDE_ACK) {
        self->OnAnswer(HWND(from), content);
    } else if (message == WM_DDE_TERMINATE && HWND(from) == self->fOther) {
        PostMessageW(std::exchange(self->fOther, nullptr), WM_DDE_TERMINATE, WPARAM(own), 0);
    } else {
        return DefWindowProcA(own, message, from, content);
    }
    return 0;
}

void DdeLink::OnAnswer(HWND from, LPARAM content) {
    if (!fOther) {
        fOther = from;
    } else if (from != fOther) {  // a second one with that service
        PostMessageW(from, WM_DDE_TERMINATE, WPARAM(fOwn), 0);
    } else {
        UINT_PTR status = 0, memory = 0;
        UnpackDDElParam(WM_DDE_ACK, content, &status, &memory);
        FreeDDElParam(WM_DDE_ACK, content);
        GlobalFree(HGLOBAL(memory));
        fAccepted = status & 0x8000;
        --fUnanswered;
    }
}

}  // namespace platform
