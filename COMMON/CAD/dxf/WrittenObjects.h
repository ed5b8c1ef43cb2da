#pragma once
#include <vector>

#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// Something that has a record and a handle of its own in a DXF file.
struct WrittenObject {
    enum Role {
        TopLevel,
        SymbolText,  // one that is not empty
        Leader,
        Hole,
        FirstMember,  // shares the record and the handle of its complex entity
        Member
    };

    Ref<ICadModelEntity> Entity;
    Role Is = TopLevel;
    ICadModelEntity* Owner = nullptr;  // stands earlier in the same list
};

// The entities and all that depends on them, however deep, in the order of the file.
std::vector<WrittenObject> ListWrittenObjects(const ICadModelEntitiesCollection& entities);

// The texts of a symbol that say something.
std::vector<Ref<ICadModelTextEntity>> WrittenTextsOf(ICadModelSymbolEntity& symbol);

}  // namespace cad
