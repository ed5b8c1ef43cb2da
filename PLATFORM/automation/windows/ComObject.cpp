#include "PLATFORM/automation/windows/ComObject.h"

namespace platform {
namespace {

const WantedRecords* calledRecords = nullptr;  // of the host that was called last

// Arguments as COM takes them: the last comes first. `arguments` must stay while they are used.
std::vector<VARIANT> Reversed(Arguments& arguments, const std::vector<Wanted>& wanted, Access access,
                              unsigned outBits) {
    const size_t count = arguments.size();
    std::vector<VARIANT> reversed(count);
    for (size_t i = 0; i < count; ++i) {
        static const Wanted nothing;
        const Wanted& wish = i < wanted.size() ? wanted[i] : nothing;
        const bool isFilled = outBits >> i & 1;
        const bool isMade = (arguments[i].vt & VT_TYPEMASK) == VT_RECORD;  // for a call that a busy host refused
        if (wish.record && !isMade && (arguments[i].vt & VT_ARRAY || isFilled)) arguments[i] = wish.Make(arguments[i]);
        VARIANT& sent = reversed[count - 1 - i] = arguments[i];
        if (sent.vt == VT_RECORD) {
            if (isFilled) sent.vt |= VT_BYREF;
        } else if (sent.vt & VT_ARRAY && wish.isArray && wish.isReference) {
            sent.vt |= VT_BYREF;
            sent.pparray = &arguments[i].parray;
        } else if (isFilled) {
            sent.vt = VT_BYREF | VT_VARIANT;
            sent.pvarVal = &arguments[i];
        } else if (sent.vt == VT_EMPTY && access != kPut) {  // left out
            sent.vt = VT_ERROR;
            sent.scode = DISP_E_PARAMNOTFOUND;
        }
    }
    return reversed;
}

// Many members fill only a variable of the right type, and say so before they do anything. False after the last type.
bool TakeNextType(VARIANT& sent, VARIANT& filled) {
    static constexpr VARTYPE kTypes[] = {VT_VARIANT, VT_R8, VT_DISPATCH, VT_BSTR, VT_I4, VT_I2, VT_BOOL};
    if (!(sent.vt & VT_BYREF)) return false;
    const auto tried = std::ranges::find(kTypes, sent.vt & ~VT_BYREF);
    if (std::end(kTypes) - tried < 2) return false;
    VariantClear(&filled);
    filled.vt = tried[1];
    filled.llVal = 0;
    sent.vt = VT_BYREF | filled.vt;
    sent.byref = &filled.llVal;
    return true;
}

[[noreturn]] void Refuse(EXCEPINFO& said) {
    if (said.pfnDeferredFillIn) said.pfnDeferredFillIn(&said);
    const std::wstring text = said.bstrDescription ? said.bstrDescription : L"";
    for (const BSTR part : {said.bstrSource, said.bstrDescription, said.bstrHelpFile}) SysFreeString(part);
    if (text.empty()) Check(FAILED(said.scode) ? said.scode : DISP_E_EXCEPTION);
    throw Refusal{kRefused, text};
}

}  // namespace

ComObject::ComObject(IDispatch* automation) : fAutomation(automation), fRecords(calledRecords) {
    fAutomation->AddRef();
}

DISPID ComObject::NumberOf(const std::wstring& member) {
    if (const auto known = fMembers.find(member); known != fMembers.end()) return known->second;
    DISPID number;
    LPOLESTR name = const_cast<LPOLESTR>(member.c_str());
    const HRESULT known = fAutomation->GetIDsOfNames(IID_NULL, &name, 1, kEnglish, &number);
    if (known == DISP_E_UNKNOWNNAME) throw Refusal{kRefused, L"no member " + member};
    Check(known);
    return fMembers[member] = number;
}

Variant ComObject::Invoke(Access access, const std::wstring& member, Arguments& arguments, unsigned outBits) {
    const DISPID number = NumberOf(member);
    calledRecords = fRecords;
    const auto wanted = fRecords->find(member);
    const UINT count = arguments.size();
    static const std::vector<Wanted> nothing;
    std::vector<VARIANT> reversed =
        Reversed(arguments, wanted == fRecords->end() ? nothing : wanted->second, access, outBits);
    DISPID value = DISPID_PROPERTYPUT;
    const bool isPut = access == kPut;
    DISPPARAMS sent{reversed.data(), isPut ? &value : nullptr, count, isPut ? 1u : 0u};
    EXCEPINFO said{};
    Variant result;
    const auto invoke = [&](WORD flags) {
        for (;;) {
            UINT wrong = count;
            const HRESULT outcome =
                fAutomation->Invoke(number, IID_NULL, kEnglish, flags, &sent, isPut ? nullptr : &result, &said, &wrong);
            if (outcome != DISP_E_TYPEMISMATCH || wrong >= count) return outcome;
            if (!TakeNextType(reversed[wrong], arguments[count - 1 - wrong])) return outcome;
        }
    };
    HRESULT outcome = invoke(isPut ? DISPATCH_PROPERTYPUT : DISPATCH_METHOD | DISPATCH_PROPERTYGET);
    if (outcome == DISP_E_MEMBERNOTFOUND && isPut) outcome = invoke(DISPATCH_PROPERTYPUTREF);
    if (outcome == DISP_E_EXCEPTION) Refuse(said);
    Check(outcome);
    return result;
}

Variant Found(const std::wstring& className, bool create) {
    CLSID id;
    Check(CLSIDFromProgID(className.c_str(), &id));
    Held<IUnknown> host;
    if (create)
        Check(CoCreateInstance(id, nullptr, CLSCTX_SERVER, IID_IUnknown, reinterpret_cast<void**>(&host)));
    else
        Check(GetActiveObject(id, nullptr, &host));
    Variant found;
    Check(host->QueryInterface(IID_IDispatch, reinterpret_cast<void**>(&found.pdispVal)));
    found.vt = VT_DISPATCH;
    calledRecords = WantedBy(found.pdispVal);
    return found;
}

}  // namespace platform
