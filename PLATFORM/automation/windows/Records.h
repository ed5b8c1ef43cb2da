// Records: MicroStation's points, ranges, matrices, IDs and attributes. To the caller each is an array of what stands
// in it. Which members want them stands in the host's type library.
#pragma once
#include <map>

#include "PLATFORM/automation/windows/Variants.h"

namespace platform {

// Whatever stands in a record, and in the records in it: each as a variant that refers to its place.
std::vector<VARIANT> PlacesIn(IRecordInfo* record, void* data);

// An argument that a member wants as a record, or in an array that is referred to, as those of Visual Basic are.
struct Wanted {
    Variant Make(const VARIANT& values) const;

    bool isArray = false, isReference = false;
    Held<IRecordInfo> record;
};

// By the names of a host's members. In MicroStation no name has two meanings.
using WantedRecords = std::map<std::wstring, std::vector<Wanted>>;
const WantedRecords* WantedBy(IDispatch* host);

}  // namespace platform
