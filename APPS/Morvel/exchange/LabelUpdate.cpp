#include "APPS/Morvel/exchange/LabelUpdate.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/gml/ExportRules.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/objects/LabelTexts.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityTests.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

class LabelUpdater {
public:
    explicit LabelUpdater(const ICadModelEntitiesCollection& entities) : fIndex(entities), fBlocks(entities) {}

    int Update(const ICadModelEntity& entity) const {
        const misc::TGM_rule* rule = IsOnUnrecognizedLayer(entity) ? nullptr : FindLabelsForTemplate(fRules, entity);
        if (!rule) return 0;
        const QString attributes = entity.Get_XDataString() + u';' + rule->XML_ChildElements;
        const QString escaped = BuildObjectLabelText(attributes, rule->XML_ElementName, fBlocks, entity);
        const bool isUnfilled = escaped.count(u'$') > escaped.count(u"#$"_s);  // the template's placeholder shows
        if (escaped.isEmpty() || isUnfilled) return 0;
        const QString text = gml::UnescapeText(escaped);
        int changed = 0;
        for (const auto& label : fIndex.FindEntityLabels(entity, misc::GetXDataValue(rule->EntityProps, u"LA_")))
            changed += label->Get_TextString() != text && Rewrite(*label, text);
        return changed;
    }

private:
    static bool Rewrite(ICadModelTextEntity& label, const QString& text) {
        if (!TryOr(false, [&] { return CadSetTextString(CadGetElementByHandle(label.Get_Handle()), text); }))
            return false;
        label.Set_TextString(text);
        return true;
    }

    const Connection fConnection;
    const ExportRuleIndex fRules{Morvel().ExportRules()};
    const EntityIndex fIndex;
    const BuildingBlocks fBlocks;
};

}  // namespace

const misc::TGM_rule* FindLabelsForTemplate(const ExportRuleIndex& rules, const ICadModelEntity& entity) {
    for (const misc::TGM_rule* rule : rules.RulesFitting(entity)) {
        const bool needsArea = rule->DestType == u"GM_Surface" || rule->DestType == u"GM_MultiSurface";
        if (IsCoverSetObject(entity, *rule) && (!needsArea || IsClosedShapeEx(entity, true))) return rule;
    }
    return nullptr;
}

int UpdateEntityLabels(const ICadModelEntitiesCollection& entities, const ICadModelEntity& entity) {
    return LabelUpdater(entities).Update(entity);
}

void UpdateAllLabels() {
    const QString title = u"Aktualizacja opisów"_s;
    const HostCommand command(title, HostCommand::kPaletteStays);
    command.Prompt(u"Analizuję obiekty na mapie..."_s);
    const Ref<ICadModelEntities> entities = CadReadAllElements();
    if (!entities || entities->IsEmpty()) return command.Prompt(u"Brak obiektów do zaktualizowania."_s);
    ResolveTextLinks(*entities);
    const LabelUpdater updater(*entities);
    platform::Progress progress(title, entities->Count());
    int changed = 0;
    for (const Ref<ICadModelEntity>& entity : *entities) {
        if (!progress.GoOn()) break;
        if (entity->Get_EntityType() != kText) changed += updater.Update(*entity);
    }
    command.Prompt(u"Zakończono. Zaktualizowano %1 opisów."_s.arg(changed));
}

}  // namespace morvel
