#include "APPS/Morvel/editing/TextHeights.h"

#include <cmath>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Numbers.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

using Follow = std::function<void(const Ref<ICadModelEntity>& object, const ICadModelTextEntity& text)>;

// Texts of symbols, and those that name their object.
void ForTextsOfObjects(const ICadModelEntities& map, const Follow& follow) {
    for (const Ref<ICadModelEntity>& entity : map) {
        for (const gml::Text& text : gml::TextsOfSymbol(*entity)) follow(entity, *text);
        const auto text = As<ICadModelTextEntity>(entity);
        const QString link = text ? misc::GetXDataValue(text->Get_XDataString(), u"LINK") : QString();
        if (const auto object = link.isEmpty() ? nullptr : FindEntityByHandle(map, link, true)) follow(object, *text);
    }
}

std::optional<QString> ShownHeight(const QString& attributes, const QString& text) {
    for (const QString& name : {u"rzednaGory"_s, u"rzedna"_s, u"rzednaDolu"_s})
        if (const QString value = StoredValue(misc::GetXDataValue(attributes, name));
            misc::IsFloatText(value) && ShowsValue(text, value))
            return name;
    return {};
}

}  // namespace

ShownTexts SelectedTexts() {
    ShownTexts texts;
    if (!Bridge().HasObjects()) return texts;
    for (const Ref<ICadModelEntity>& entity : *ReadMapFromHost(true).Entities) {
        for (const gml::Text& text : gml::TextsOfSymbol(*entity)) texts[text->Get_Handle()] = text->Get_TextString();
        if (const auto text = As<ICadModelTextEntity>(entity)) texts[text->Get_Handle()] = text->Get_TextString();
    }
    return texts;
}

void HeightsFollowTexts(const ShownTexts& before, const HeightChange& change) {
    if (before.isEmpty()) return;
    const HostCommand command({}, HostCommand::kPaletteStays);
    const HostBatch batch;
    bool isAnyRefused = false;
    ForTextsOfObjects(*ReadMapFromHost().Entities, [&](const auto& named, const ICadModelTextEntity& text) {
        const QString was = before.value(text.Get_Handle(), text.Get_TextString());
        if (was == text.Get_TextString()) return;
        const auto object = CadReadElementByHandle(named->Get_Handle());
        QString attributes = object ? object->Get_XDataString() : QString();
        const auto name = ShownHeight(attributes, was);
        if (!name) return;
        const QString value = misc::GetXDataValue(attributes, *name);
        const auto changed = change(misc::StrToFloatInv(StoredValue(value)), text.Get_InsertionPoint());
        if (!changed) return;
        const QString height = misc::FloatToStrInv(std::round(*changed * 1000) / 1000);
        misc::SetXDataValue(attributes, *name, WithStoredValue(value, height));
        if (!CadWriteElementXDataByHandle(object->Get_Handle(), attributes)) {
            isAnyRefused = true;
            return;
        }
        const QString exact = gml::LabelOfAttribute(attributes, *name);
        if (!ShowsValue(text.Get_TextString(), exact))
            CadSetTextString(CadGetElementByHandle(text.Get_Handle()), exact);
    });
    if (isAnyRefused) throw std::runtime_error(kAttributesRefused);
}

}  // namespace morvel
