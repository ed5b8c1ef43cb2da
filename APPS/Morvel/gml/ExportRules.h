#pragma once
#include <QHash>
#include <optional>

#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/RulesProcessor.h"

// Which export rule an entity of the drawing belongs to.
namespace morvel {

// Its kind suits the rule's geometry, and the rule is not that of a marker of land cover.
bool IsCoverSetObject(const cad::ICadModelEntity& entity, const misc::TGM_rule& rule);
// Code, layer, line style and symbol are the rule's.
bool EntityFitsGmlRule(const cad::ICadModelEntity& entity, const misc::TGM_rule& rule);

// EntityFitsGmlRule() for all rules at once, for asking about every entity of a drawing.
class ExportRuleIndex {
public:
    explicit ExportRuleIndex(const GmlRuleList& rules);  // which outlive it

    // In their order.
    std::vector<const misc::TGM_rule*> RulesFitting(const cad::ICadModelEntity& entity,
                                                    bool onlyWithAttributes = GmlOnlyWithAttributes) const;
    bool HasCode(const QString& code) const;
    bool HasLayer(const QString& layer) const;

    struct Look {
        explicit Look(const misc::TGM_rule& rule);
        bool FitsLayer(const QString& layer) const;
        bool Fits(const cad::ICadModelEntity& entity, const std::optional<QString>& code,
                  bool onlyWithAttributes) const;

        const misc::TGM_rule* Rule;
        std::optional<QString> Code, Layer, Style, Symbol;
    };

private:
    const std::vector<const Look*>& LooksOn(const QString& layer) const;

    std::vector<Look> fLooks;
    mutable QHash<QString, std::vector<const Look*>> fByLayer;
};

}  // namespace morvel
