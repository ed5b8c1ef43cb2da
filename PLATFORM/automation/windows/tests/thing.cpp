// A Windows program for tests: thing.exe TITLE CLASS SERVICE. It is the running "Thing" of COM, serves DDE, and has a
// window. It ends with its input.
#include <windows.h>

#include <ddeml.h>
#include <ole2.h>

#include <cstdio>
#include <string>
#include <thread>
#include <utility>

namespace {

void Log(const char* what, const std::wstring& text) {
    char utf8[2000];
    WideCharToMultiByte(CP_UTF8, 0, text.c_str(), -1, utf8, sizeof utf8, nullptr, nullptr);
    std::printf("%s %s\n", what, utf8);
    std::fflush(stdout);
}

int refusalsLeft = 0, living = 0;

class Thing final : public IDispatch {
public:
    Thing() { ++living; }
    HRESULT STDMETHODCALLTYPE QueryInterface(REFIID id, void** to) override {
        const bool known = id == IID_IUnknown || id == IID_IDispatch;
        *to = known ? this : nullptr;
        if (known) AddRef();
        return known ? S_OK : E_NOINTERFACE;
    }
    ULONG STDMETHODCALLTYPE AddRef() override { return ++fCount; }
    ULONG STDMETHODCALLTYPE Release() override {
        const ULONG left = --fCount;
        if (left == 0) --living, delete this;
        return left;
    }
    HRESULT STDMETHODCALLTYPE GetTypeInfoCount(UINT* count) override { return *count = 0, S_OK; }
    HRESULT STDMETHODCALLTYPE GetTypeInfo(UINT, LCID, ITypeInfo**) override { return E_NOTIMPL; }
    HRESULT STDMETHODCALLTYPE GetIDsOfNames(REFIID, LPOLESTR* names, UINT, LCID, DISPID* ids) override {
        for (ids[0] = 0; ids[0] < DISPID(std::size(kMembers)); ++ids[0])
            if (_wcsicmp(names[0], kMembers[ids[0]]) == 0) return S_OK;
        return DISP_E_UNKNOWNNAME;
    }
    HRESULT STDMETHODCALLTYPE Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* sent, VARIANT* result, EXCEPINFO* said,
                                     UINT* wrong) override {
        const std::wstring member = kMembers[id];
        const auto argument = [&](UINT i) -> VARIANT& { return sent->rgvarg[sent->cArgs - 1 - i]; };
        VARIANT unwanted, &answer = result ? *result : unwanted;
        VariantInit(&answer);
        if (member == L"Echo") return VariantCopy(&answer, &argument(0));
        if (member == L"Double") {
            argument(1).pvarVal->vt = VT_R8;
            argument(1).pvarVal->dblVal = 2 * argument(0).lVal;
        } else if (member == L"Pick") {
            for (*wrong = 0; *wrong < 2; ++*wrong)
                if (sent->rgvarg[*wrong].vt != (VT_BYREF | (*wrong ? VT_DISPATCH : VT_R8))) return DISP_E_TYPEMISMATCH;
            *argument(0).ppdispVal = this;
            AddRef();
            *argument(1).pdblVal = 7.5;
        } else if (member == L"New") {
            answer.vt = VT_DISPATCH;
            answer.pdispVal = new Thing;
            answer.pdispVal->AddRef();
        } else if (member == L"Living") {
            answer.vt = VT_I4;
            answer.lVal = living;
        } else if (member == L"Slow") {
            Sleep(argument(0).lVal);
        } else if (member == L"Refusals") {
            refusalsLeft = argument(0).lVal;
        } else if (member == L"Reluctant") {
            return refusalsLeft-- > 0 ? RPC_E_CALL_REJECTED : S_OK;
        } else if (member == L"Refuse") {
            said->bstrDescription = SysAllocString(L"Nie można: żółw");
            return DISP_E_EXCEPTION;
        } else if (member == L"Die") {
            TerminateProcess(GetCurrentProcess(), 1);
        }
        return S_OK;
    }

private:
    static constexpr const wchar_t* kMembers[] = {L"Echo",     L"Double",    L"New",    L"Living", L"Slow",
                                                  L"Refusals", L"Reluctant", L"Refuse", L"Die",    L"Pick"};
    ULONG fCount = 0;
};

DWORD dde = 0;
HSZ service;

HDDEDATA CALLBACK OnDde(UINT type, UINT, HCONV, HSZ, HSZ name, HDDEDATA data, ULONG_PTR, ULONG_PTR) {
    if (type == XTYP_CONNECT) return HDDEDATA(ULONG_PTR(DdeCmpStringHandles(name, service) == 0));
    if (type != XTYP_EXECUTE) return nullptr;
    const std::wstring text = reinterpret_cast<wchar_t*>(DdeAccessData(data, nullptr));
    Log("execute", text);
    if (text == L"slow") Sleep(1500);
    if (text == L"die") TerminateProcess(GetCurrentProcess(), 1);
    return HDDEDATA(ULONG_PTR(text == L"refuse" ? DDE_FNOTPROCESSED : DDE_FACK));
}

LRESULT CALLBACK OnMessage(HWND window, UINT message, WPARAM content, LPARAM more) {
    static std::wstring typed;
    if (message == WM_CHAR) {
        if (content != '\r') typed += content == 27 ? L'~' : wchar_t(content);
        if (content == '\r') Log("typed", std::exchange(typed, {}));
    }
    return DefWindowProcW(window, message, content, more);
}

}  // namespace

int wmain(int, wchar_t** words) {
    std::thread([] {
        while (std::getchar() != EOF) {
        }
        ExitProcess(0);
    }).detach();
    OleInitialize(nullptr);
    const CLSID id{0x5b0f1e52, 0x1111, 0x4c60, {0x9a, 1, 2, 3, 4, 5, 6, 7}};
    const wchar_t text[] = L"{5B0F1E52-1111-4C60-9A01-020304050607}";
    RegSetKeyValueW(HKEY_CLASSES_ROOT, L"Thing\\CLSID", nullptr, REG_SZ, text, sizeof text);
    DWORD registered = 0;
    IDispatch* const thing = new Thing;
    RegisterActiveObject(thing, id, ACTIVEOBJECT_STRONG, &registered);

    WNDCLASSW look{};
    look.lpfnWndProc = OnMessage;
    look.lpszClassName = words[2];
    RegisterClassW(&look);
    CreateWindowExW(0, words[2], words[1], WS_OVERLAPPEDWINDOW | WS_VISIBLE, 50, 50, 500, 300, nullptr, nullptr,
                    nullptr, nullptr);
    DdeInitializeW(&dde, OnDde, APPCLASS_STANDARD, 0);
    service = DdeCreateStringHandleW(dde, words[3], CP_WINUNICODE);
    DdeNameService(dde, service, nullptr, DNS_REGISTER);
    std::puts("ready");
    std::fflush(stdout);
    for (MSG message; GetMessageW(&message, nullptr, 0, 0) > 0;) TranslateMessage(&message), DispatchMessageW(&message);
    return 0;
}
