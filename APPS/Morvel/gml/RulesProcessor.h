#pragma once
#include <functional>

#include "APPS/Morvel/gml/GmlProgress.h"
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/Misc/attributes/Gml.h"

namespace morvel {

using GmlRuleList = std::vector<misc::TGM_rule>;

// Whether they come from a catalogue for another edition than the program's. They then tell only how objects look: some
// classes have kept their names, but not their attributes.
bool AreOfOtherEdition(const GmlRuleList& rules);

// Gives the entities of the GML reader their codes and their look. The first rule that fits an entity by class,
// geometry and attributes is applied: the entity is selected, and its attributes begin "RULE=index;KOD=code" and lose
// the rule's prefix. Other entities stay as they are.
class TCadModelRulesProcessor {
public:
    using TBeforeApplyRuleEvent =
        std::function<void(const cad::Ref<cad::ICadModelEntity>&, const misc::TGM_rule&, bool& apply)>;

    QString LayerPrefix;  // the reader's
    TBeforeApplyRuleEvent OnBeforeApplyRuleEvent;

    // Throws platform::Progress::Stopped.
    void AssignRulesToEntities(const cad::ICadModelEntitiesCollection& entities, const GmlRuleList& rules, int gmlType,
                               const GmlProgressProc& progress = {}) const;

    struct Condition {
        QString Name, Value;  // the value may list alternatives: "a|b"
    };
    static std::vector<Condition> SplitRuleXmlElementsToArrays(const QString& childElements);
    static bool GM_ExamineAttr(const QString& attributes, const misc::TGM_rule& rule);
    static bool GM_ExamineAttr(const QString& attributes, const QString& prefix, const std::vector<Condition>& all);

    // Layer, colour, line style, weight and symbol. Deleted and superseded objects get layers of their own.
    static void ApplyPropsToEntity(const QString& props, cad::ICadModelEntity& entity);
    static void ApplyRuleDataAndPropsToEntity(const misc::TGM_rule& rule, int ruleIndex, cad::ICadModelEntity& entity);
    // To those of the handles "a|b" that are of the rule's class and have no rule yet.
    void ApplyRuleDataAndPropsToEnties(const misc::TGM_rule& rule, int ruleIndex, const QString& handles,
                                       const cad::ICadModelEntitiesCollection& entities) const;
};

// The index of the rule for height points of that network, on its lines or on its devices; -1 for none.
int FindHeightPointRuleForNetwork(const GmlRuleList& rules, const QString& networkLetter, bool isLineLayer);
// Lets the rules of utilities hand that rule to their height points.
void LinkHeightPointRulesToLineRules(GmlRuleList& rules);

}  // namespace morvel
