// An automation server for tests, in the caller's own process: Wine doesn't carry records between processes. It takes
// nothing but what records.idl says. Registered by regsvr32.
#include <windows.h>

#include <ole2.h>

#include <string>
#include <vector>

namespace {

struct Point3d {
    double X, Y, Z;
};
struct Range3d {
    Point3d Low, High;
};
struct Matrix3d {
    Point3d RowX, RowY, RowZ;
};
struct DLong {
    LONG Low, High;
};
struct XDatum {
    LONG Type;
    VARIANT Value;
};

// Their last numbers in records.idl.
template <class T>
constexpr BYTE kNumber = 0;
template <>
constexpr BYTE kNumber<Point3d> = 1;
template <>
constexpr BYTE kNumber<Range3d> = 2;
template <>
constexpr BYTE kNumber<Matrix3d> = 3;
template <>
constexpr BYTE kNumber<DLong> = 4;
template <>
constexpr BYTE kNumber<XDatum> = 5;
constexpr BYTE kInterface = 6, kClass = 7;

constexpr GUID Id(BYTE last) { return {0x5b0f1e52, 0x2222, 0x4c60, {0x9a, 1, 2, 3, 4, 5, 6, last}}; }

HINSTANCE self = nullptr;
ITypeLib* library = nullptr;

std::wstring PathBeside(const wchar_t* extension) {
    wchar_t path[MAX_PATH];
    GetModuleFileNameW(self, path, MAX_PATH);
    std::wstring text = path;
    return text.substr(0, text.rfind(L'.')) + extension;
}

IRecordInfo* InfoOf(BYTE number) {
    ITypeInfo* type = nullptr;
    IRecordInfo* info = nullptr;
    if (SUCCEEDED(library->GetTypeInfoOfGuid(Id(number), &type))) GetRecordInfoFromTypeInfo(type, &info);
    return info;
}

bool IsOf(IRecordInfo* info, BYTE number) {
    GUID id{};
    return info && SUCCEEDED(info->GetGuid(&id)) && id == Id(number);
}

std::wstring Text(double value) {
    wchar_t text[40];
    swprintf(text, 40, L"%g ", value);
    return text;
}
std::wstring Text(const Point3d& p) { return Text(p.X) + Text(p.Y) + Text(p.Z); }

struct Mismatch {
    UINT at;
};

struct Call {
    DISPPARAMS* sent;
    VARIANT* result;

    VARIANT& At(UINT i) const {
        if (i >= sent->cArgs) throw Mismatch{0};
        return sent->rgvarg[sent->cArgs - 1 - i];
    }
    [[noreturn]] void Refuse(UINT i) const { throw Mismatch{sent->cArgs - 1 - i}; }
    template <class T>
    T& Record(UINT i) const {
        const VARIANT& value = At(i);
        if ((value.vt & ~VT_BYREF) != VT_RECORD || !IsOf(value.pRecInfo, kNumber<T>)) Refuse(i);
        return *static_cast<T*>(value.pvRecord);
    }
    template <class T>
    std::vector<T*> Records(UINT i) const {  // by reference, as in Visual Basic
        const VARIANT& value = At(i);
        IRecordInfo* info = nullptr;
        if (value.vt != (VT_BYREF | VT_ARRAY | VT_RECORD)) Refuse(i);
        SafeArrayGetRecordInfo(*value.pparray, &info);
        if (!IsOf(info, kNumber<T>)) Refuse(i);
        std::vector<T*> all((*value.pparray)->rgsabound[0].cElements);
        for (size_t n = 0; n < all.size(); ++n) all[n] = static_cast<T*>((*value.pparray)->pvData) + n;
        return all;
    }
    void Give(const std::wstring& text) const {
        result->vt = VT_BSTR;
        result->bstrVal = SysAllocString(text.c_str());
    }
    template <class T>
    void Give(const T& record) const {
        result->vt = VT_RECORD;
        result->pRecInfo = InfoOf(kNumber<T>);
        result->pvRecord = result->pRecInfo->RecordCreate();
        *static_cast<T*>(result->pvRecord) = record;
    }
    template <class T>
    void Give(const std::vector<T>& records) const {
        result->vt = VT_ARRAY | VT_RECORD;
        result->parray = SafeArrayCreateVectorEx(VT_RECORD, 0, records.size(), InfoOf(kNumber<T>));
        for (size_t i = 0; i < records.size(); ++i) static_cast<T*>(result->parray->pvData)[i] = records[i];
    }
};

class Server final : public IDispatch {
public:
    Server() { library->GetTypeInfoOfGuid(Id(kInterface), &fType); }
    HRESULT STDMETHODCALLTYPE QueryInterface(REFIID id, void** to) override {
        const bool known = id == IID_IUnknown || id == IID_IDispatch;
        *to = known ? this : nullptr;
        return known ? S_OK : E_NOINTERFACE;
    }
    ULONG STDMETHODCALLTYPE AddRef() override { return 2; }
    ULONG STDMETHODCALLTYPE Release() override { return 1; }
    HRESULT STDMETHODCALLTYPE GetTypeInfoCount(UINT* count) override { return *count = 1, S_OK; }
    HRESULT STDMETHODCALLTYPE GetTypeInfo(UINT, LCID, ITypeInfo** to) override {
        fType->AddRef();
        return *to = fType, S_OK;
    }
    HRESULT STDMETHODCALLTYPE GetIDsOfNames(REFIID, LPOLESTR* names, UINT count, LCID, DISPID* ids) override {
        return fType->GetIDsOfNames(names, count, ids);
    }
    HRESULT STDMETHODCALLTYPE Invoke(DISPID id, REFIID, LCID, WORD access, DISPPARAMS* sent, VARIANT* result,
                                     EXCEPINFO*, UINT* wrong) override {
        BSTR name = nullptr;
        if (fRefusals > 0 && fRefusals--) return RPC_E_CALL_REJECTED;
        fType->GetDocumentation(id, &name, nullptr, nullptr, nullptr);
        try {
            Answer(name, access, {sent, result});
            return S_OK;
        } catch (const Mismatch& mismatch) {
            *wrong = mismatch.at;
            return DISP_E_TYPEMISMATCH;
        }
    }

private:
    void Answer(const std::wstring& member, WORD access, const Call& call) {
        if (member == L"CreateLineElement2") {
            if (call.At(0).vt != VT_DISPATCH) call.Refuse(0);
            call.Give((call.At(0).pdispVal ? L"like another: " : L"new: ") + Text(call.Record<Point3d>(1)) + L"to " +
                      Text(call.Record<Point3d>(2)));
        } else if (member == L"Turned") {
            const auto& p = call.Record<Point3d>(0);
            const auto& m = call.Record<Matrix3d>(1);
            const auto along = [&](const Point3d& row) { return row.X * p.X + row.Y * p.Y + row.Z * p.Z; };
            call.Give(Point3d{along(m.RowX), along(m.RowY), along(m.RowZ)});
        } else if (member == L"Rotation") {
            call.Give(Matrix3d{{0, -1, 0}, {1, 0, 0}, {0, 0, 1}});
        } else if (member == L"Vertices" && access & DISPATCH_PROPERTYPUT) {
            fVertices.clear();
            for (const Point3d* each : call.Records<Point3d>(0)) fVertices.push_back(*each);
        } else if (member == L"Vertices") {
            call.Give(fVertices);
        } else if (member == L"Origin" && access & DISPATCH_PROPERTYPUT) {
            fOrigin = call.Record<Point3d>(0);
        } else if (member == L"Origin") {
            call.Give(fOrigin);
        } else if (member == L"Range") {
            call.Give(Range3d{{1, 2, 3}, {4, 5, 6}});
        } else if (member == L"Grow") {
            call.Record<Range3d>(0).High.Z += 1;
        } else if (member == L"ID") {
            call.Give(DLong{7, 1});
        } else if (member == L"DLongToString") {
            const auto& id = call.Record<DLong>(0);
            call.Give(std::to_wstring(LONGLONG(id.High) << 32 | ULONG(id.Low)));
        } else if (member == L"SetXData") {
            fData.clear();
            for (XDatum* each : call.Records<XDatum>(1)) {
                const bool isPoint = each->Value.vt == VT_RECORD && IsOf(each->Value.pRecInfo, kNumber<Point3d>);
                if (isPoint != (each->Type == 1011) || (!isPoint && each->Value.vt != VT_BSTR)) call.Refuse(1);
                fData.push_back({each->Type, {}});
                VariantCopy(&fData.back().Value, &each->Value);
            }
        } else if (member == L"GetXData") {
            std::vector<XDatum> copy(fData);
            for (size_t i = 0; i < copy.size(); ++i)
                copy[i].Value.vt = VT_EMPTY, VariantCopy(&copy[i].Value, &fData[i].Value);
            call.Give(copy);
        } else if (member == L"Refusals") {
            fRefusals = call.At(0).lVal;
        } else if (member == L"Join") {
            if (call.At(0).vt != (VT_BYREF | VT_ARRAY | VT_DISPATCH)) call.Refuse(0);
            call.Give(std::to_wstring((*call.At(0).pparray)->rgsabound[0].cElements));
        } else if (member == L"Numbers") {
            if (call.At(0).vt != (VT_ARRAY | VT_R8)) call.Refuse(0);
            call.Give(std::to_wstring(call.At(0).parray->rgsabound[0].cElements));
        }
    }

    ITypeInfo* fType = nullptr;
    int fRefusals = 0;
    Point3d fOrigin{};
    std::vector<Point3d> fVertices;
    std::vector<XDatum> fData;
};

class Factory final : public IClassFactory {
    HRESULT STDMETHODCALLTYPE QueryInterface(REFIID, void** to) override { return *to = this, S_OK; }
    ULONG STDMETHODCALLTYPE AddRef() override { return 2; }
    ULONG STDMETHODCALLTYPE Release() override { return 1; }
    HRESULT STDMETHODCALLTYPE CreateInstance(IUnknown*, REFIID id, void** to) override {
        if (!library) LoadTypeLibEx(PathBeside(L".tlb").c_str(), REGKIND_NONE, &library);
        static Server server;
        return server.QueryInterface(id, to);
    }
    HRESULT STDMETHODCALLTYPE LockServer(BOOL) override { return S_OK; }
};

void Register(const std::wstring& key, const std::wstring& value) {
    RegSetKeyValueW(HKEY_CLASSES_ROOT, key.c_str(), nullptr, REG_SZ, value.c_str(), (value.size() + 1) * 2);
}

}  // namespace

extern "C" {

BOOL WINAPI DllMain(HINSTANCE instance, DWORD, void*) { return self = instance, TRUE; }

HRESULT WINAPI DllGetClassObject(REFCLSID, REFIID, void** to) {
    static Factory factory;
    return *to = &factory, S_OK;
}
HRESULT WINAPI DllCanUnloadNow() { return S_FALSE; }

HRESULT WINAPI DllRegisterServer() {
    const std::wstring id = L"{5B0F1E52-2222-4C60-9A01-020304050607}";
    Register(L"Records\\CLSID", id);
    Register(L"CLSID\\" + id + L"\\InprocServer32", PathBeside(L".dll"));
    return LoadTypeLibEx(PathBeside(L".tlb").c_str(), REGKIND_REGISTER, &library);
}
}
