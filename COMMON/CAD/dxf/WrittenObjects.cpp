#include "COMMON/CAD/dxf/WrittenObjects.h"

namespace cad {
namespace {

class Lister {
public:
    void Add(const Ref<ICadModelEntity>& entity, WrittenObject::Role role, ICadModelEntity* owner) {
        Objects.push_back({entity, role, owner});
        switch (entity->Get_EntityType()) {
            case kText:
                return AddLeader(dynamic_cast<ICadModelTextEntity&>(*entity));
            case kSymbol:
                return AddTexts(dynamic_cast<ICadModelSymbolEntity&>(*entity));
            case kPolyline:
            case kPolyarc:
                return AddHoles(dynamic_cast<ICadModelPolylineEntity&>(*entity));
            case kComplex:
                return AddMembers(dynamic_cast<ICadModelComplexEntity&>(*entity));
        }
    }

    std::vector<WrittenObject> Objects;

private:
    void AddLeader(ICadModelTextEntity& text) {
        if (const auto leader = text.Get_Leader()) Add(leader, WrittenObject::Leader, &text);
    }

    void AddTexts(ICadModelSymbolEntity& symbol) {
        const auto texts = WrittenTextsOf(symbol);
        for (const auto& text : texts) Objects.push_back({text, WrittenObject::SymbolText, &symbol});
        for (const auto& text : texts) AddLeader(*text);
    }

    void AddHoles(ICadModelPolylineEntity& area) {
        if (const auto holes = std::as_const(area).Interiors())
            for (const Ref<ICadModelEntity>& hole : *holes) Add(hole, WrittenObject::Hole, &area);
    }

    void AddMembers(ICadModelComplexEntity& complex) {
        const auto members = complex.Get_Members();
        auto role = WrittenObject::FirstMember;
        for (const Ref<ICadModelEntity>& member : *members)
            Add(member, std::exchange(role, WrittenObject::Member), &complex);
    }
};

}  // namespace

std::vector<WrittenObject> ListWrittenObjects(const ICadModelEntitiesCollection& entities) {
    Lister lister;
    lister.Objects.reserve(entities.Count());
    for (const Ref<ICadModelEntity>& entity : entities) lister.Add(entity, WrittenObject::TopLevel, nullptr);
    return std::move(lister.Objects);
}

std::vector<Ref<ICadModelTextEntity>> WrittenTextsOf(ICadModelSymbolEntity& symbol) {
    std::vector<Ref<ICadModelTextEntity>> texts;
    if (!symbol.HasAttributes()) return texts;
    const auto attributes = symbol.GetAttributes();
    for (const Ref<ICadModelEntity>& attribute : *attributes)
        if (const auto text = As<ICadModelTextEntity>(attribute); text && !text->Get_TextString().isEmpty())
            texts.push_back(text);
    return texts;
}

}  // namespace cad
