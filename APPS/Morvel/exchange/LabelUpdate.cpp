#include "APPS/Morvel/exchange/LabelUpdate.h"

#include <QRegularExpression>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/Expansion.h"
#include "APPS/Morvel/gml/ExportRules.h"
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/objects/LabelTexts.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;
using misc::GetXDataValue;

namespace morvel {
namespace {

using gml::Text;

// A label that shows something else than its object says.
struct Correction {
    Text Label;
    QString Said;
    bool MayBeOfAnother = false;  // copied and corrected for an object that has none: its text is the user's

    bool operator==(const Correction& other) const {
        return Label->Get_Handle() == other.Label->Get_Handle() && Said == other.Said;
    }
};
using Corrections = std::vector<Correction>;

class LabelCheck {
public:
    explicit LabelCheck(const ICadModelEntitiesCollection& entities)
        : fEntities(entities), fIndex(entities), fBlocks(entities) {}

    // `before`: the attributes that the labels still follow, if they are known.
    Corrections Of(const ICadModelEntity& entity, QString before = {}) const {
        const misc::TGM_rule* rule = IsOnUnrecognizedLayer(entity) ? nullptr : FindLabelsForTemplate(fRules, entity);
        Corrections found;
        if (!rule) return found;
        QString attributes = entity.Get_XDataString();
        for (QString* one : {&attributes, &before}) ResolveTextHandleReferences(fEntities, entity, *one);
        for (const Text& text : gml::TextsOfSymbol(entity))
            Compare(text, attributes, gml::AttributeShownBy(*text), found);
        const auto labels = gml::FindOwnLabels(fEntities, fIndex, entity, GetXDataValue(rule->EntityProps, u"LA_"));
        if (GetXDataValue(rule->EntityProps, u"AL").startsWith(u"rzedna"))
            CompareHeights(attributes, before, *rule, labels, found);
        else
            CompareTexts(entity, attributes, before, *rule, labels, found);
        return found;
    }

private:
    // The labels that show what the oldest does, or what the object said `before`, follow it.
    void CompareTexts(const ICadModelEntity& entity, const QString& attributes, const QString& before,
                      const misc::TGM_rule& rule, std::vector<Text> labels, Corrections& found) const {
        const QString text = TextFor(entity, attributes, rule);
        if (text.isEmpty()) return;
        if (labels.size() > 1)
            std::erase_if(labels, [&, numbers = HouseNumbersOf(entity)](const Text& label) {
                const QString shown = label->Get_TextString();
                const bool isLettered = rule.XML_ElementName.endsWith(u"_Budynek") && text[0].isLetter();
                return numbers.contains(shown) || (isLettered && !shown.isEmpty() && shown[0].isDigit());
            });
        if (labels.empty()) return;
        const auto age = [](const Text& label) { return std::pair(label->Get_Handle().size(), label->Get_Handle()); };
        const QString oldest = std::ranges::min(labels, {}, age)->Get_TextString(),
                      former = before.isEmpty() ? oldest : TextFor(entity, before, rule);
        for (const Text& label : labels) {
            const QString shown = label->Get_TextString();
            if (shown == text) continue;
            const bool follows = shown == oldest || shown == former, isLinked = !label->Get_XDataString().isEmpty(),
                       isOther = !misc::IsFloatText(text) && gml::ShowsAValueOf(attributes, rule, label);
            if (follows || (isLinked && !isOther)) found.push_back({label, text, !follows});
        }
    }

    QString TextFor(const ICadModelEntity& entity, const QString& attributes, const misc::TGM_rule& rule) const {
        const QString escaped =
            BuildObjectLabelText(attributes + u';' + rule.XML_ChildElements, rule.XML_ElementName, fBlocks, entity);
        const bool isUnfilled = escaped.count(u'$') > escaped.count(u"#$"_s);  // the template's placeholder shows
        return isUnfilled ? QString() : gml::UnescapeText(escaped);
    }

    // A building's second label is often the number of its address.
    QStringList HouseNumbersOf(const ICadModelEntity& building) const {
        QStringList numbers;
        for (const QString& handle : GetXDataValue(building.Get_XDataString(), u"adresBudynku").split(u'|'))
            if (const auto address = FindEntityByHandle(fEntities, handle, false))
                numbers += gml::UnescapeText(gml::ValueOf(address->Get_XDataString(), u"numerPorzadkowy"));
        return numbers;
    }

    // Linked texts don't tell which height they show. Those that show none take the others, if as many are left. A
    // single one takes `main`, which the template writes.
    static void CompareHeights(const QString& attributes, const QString& before, const misc::TGM_rule& rule,
                               std::vector<Text> labels, Corrections& found) {
        const QString main = GetXDataValue(rule.EntityProps, u"AL");
        std::erase_if(labels, [](const Text& label) { return !misc::IsFloatText(label->Get_TextString()); });
        std::ranges::stable_sort(labels, std::greater(),
                                 [](const Text& label) { return label->Get_InsertionPoint().Y; });
        QStringList unshown;
        const QString names[] = {u"rzednaGory"_s, u"rzedna"_s, u"rzednaDolu"_s};
        const auto followsOne = [&](const Text& label, const QString& name) {
            const QString value = GetXDataValue(attributes, name), former = GetXDataValue(before, name);
            const bool follows = ShowsValue(label->Get_TextString(), former.isEmpty() ? value : former);
            if (follows) Compare(label, attributes, name, found);
            return follows;
        };
        for (const QString& name : names) {
            const auto its = std::ranges::find_if(labels, [&](const Text& label) { return followsOne(label, name); });
            if (its != labels.end())
                labels.erase(its);
            else if (!GetXDataValue(attributes, name).isEmpty())
                unshown += name;
        }
        const auto repeated = std::erase_if(labels, [&](const Text& label) {
            return std::ranges::any_of(names, [&](const QString& name) { return followsOne(label, name); });
        });
        if (labels.size() == 1 && unshown.contains(main)) unshown = {main};
        if (repeated == 0 && std::ssize(labels) == unshown.size())
            for (qsizetype i = 0; i < unshown.size(); ++i) Compare(labels[i], attributes, unshown[i], found);
        else
            for (const Text& label : labels)
                if (!gml::ShowsAValueOf(attributes, rule, label)) Compare(label, attributes, main, found, true);
    }

    // A value that is missing is the label's to give.
    static void Compare(const Text& label, const QString& attributes, const QString& attribute, Corrections& found,
                        bool mayBeOfAnother = false) {
        const QString value = GetXDataValue(attributes, attribute);
        if (!value.isEmpty() && !value.startsWith(u'$') && !label->Get_TextString().isEmpty() &&
            !ShowsValue(label->Get_TextString(), gml::UnescapeText(value)))
            found.push_back({label, gml::LabelOfAttribute(attributes, attribute), mayBeOfAnother});
    }

    const ICadModelEntitiesCollection& fEntities;
    const ExportRuleIndex fRules{Morvel().ExportRules()};
    const EntityIndex fIndex;
    const BuildingBlocks fBlocks;
};

class HostLabels {
public:
    int Correct(const Corrections& corrections) {
        int changed = 0;
        for (const auto& [label, text, mayBeOfAnother] : corrections) {
            if (mayBeOfAnother) continue;
            const bool isSet =
                TryOr(false, [&] { return CadSetTextString(CadGetElementByHandle(label->Get_Handle()), text); });
            if (isSet) label->Set_TextString(text);
            fIsOfCopy = fIsOfCopy || (isSet && IsOfCopy(*label));
            ++(isSet ? changed : fRefused);
        }
        return changed;
    }

    // The label of a copy would go over to the next one, if the user moved it there.
    void Finish() const {
        if (fIsOfCopy) Try(SettleCopiesInHost);
        if (fRefused == 0) return;
        const QString hint = Bridge().HasObjects() ? u"Sprawdź, czy ich warstwy nie są zablokowane."_s
                                                   : u"Potrzebne jest ustawienie „użyj OLE Automation”."_s;
        platform::Prompts::The().Tell(u"Nie udało się zmienić opisów: %1. "_s.arg(fRefused) + hint,
                                      platform::Prompts::Icon::Warning);
    }

private:
    // In the host it still names the original.
    static bool IsOfCopy(const ICadModelEntity& label) {
        return TryOr(false, [&] {
            const auto element = CadGetElementByHandle(label.Get_Handle());
            QString stored;
            return CadReadElementXData(element, kXDataAppName, stored) == 1 &&
                   GetXDataValue(stored, u"LINK") != GetXDataValue(label.Get_XDataString(), u"LINK");
        });
    }

    const Connection fConnection;
    int fRefused = 0;
    bool fIsOfCopy = false;
};

// A label that was broken into lines says the same.
bool DifferOnlyInSpaces(QString a, QString b) { return a.remove(u' ') == b.remove(u' '); }

// An import may have made a text of each line.
bool StandsInRegister(const QString& label, const QString& presentations) {
    static const QRegularExpression text(u"tekst=([^;)]*)"_s), lineBreak(uR"(\\n|\n)"_s);
    for (const QRegularExpressionMatch& match : text.globalMatch(presentations)) {
        const QString whole = gml::UnescapeText(match.captured(1)).replace(lineBreak, u" "_s);
        if (QString(u' ' + whole + u' ').contains(u' ' + label + u' ')) return true;
    }
    return false;
}

// Whoever erases a height and writes another beside it has not changed the object.
void ReportErasedTexts(const ICadModelEntitiesCollection& entities, const ICadModelEntity& entity) {
    static const QRegularExpression reference(uR"-(\$texthandle\[[^,\]]*,"([^"]+)"\])-"_s);
    const QString attributes = entity.Get_XDataString();
    if (!attributes.contains(u"$texthandle[")) return;
    for (const QRegularExpressionMatch& text : reference.globalMatch(attributes))
        if (gml::TextOfReference(text.captured(), entity, entities).isEmpty())
            ExchangeReport::The().AddEntry(
                u"Usunięto opis z wartością obiektu. W pliku jest poprzednia: \"%1\""_s.arg(text.captured(1)),
                TEntityError::kWarning, entity.Get_Handle(), {});
}

}  // namespace

const misc::TGM_rule* FindLabelsForTemplate(const ExportRuleIndex& rules, const ICadModelEntity& entity) {
    for (const misc::TGM_rule* rule : rules.RulesFitting(entity)) {
        const bool needsArea = rule->DestType == u"GM_Surface" || rule->DestType == u"GM_MultiSurface";
        if (IsCoverSetObject(entity, *rule) && (!needsArea || IsClosedShapeEx(entity, true))) return rule;
    }
    return nullptr;
}

void UpdateEntityLabels(const ICadModelEntitiesCollection& entities, ICadModelEntity& entity, const QString& before) {
    const LabelCheck check(entities);
    const QString attributes = entity.Get_XDataString();
    entity.Set_XDataString(before);
    const Corrections stood = check.Of(entity);
    entity.Set_XDataString(attributes);
    Corrections corrections = check.Of(entity, before);
    std::erase_if(corrections, [&](const Correction& one) { return std::ranges::find(stood, one) != stood.end(); });
    HostLabels host;
    host.Correct(corrections);
    host.Finish();
}

void ReportOtherLabels(const ICadModelEntitiesCollection& entities) {
    const LabelCheck check(entities);
    for (const Ref<ICadModelEntity>& entity : entities) {
        if (entity->Get_EntityType() == kText) continue;
        ReportErasedTexts(entities, *entity);
        const QString asRead = GetXDataValue(entity->Get_XDataString(), gml::kPresentationKey);
        for (const auto& [label, text, mayBeOfAnother] : check.Of(*entity)) {
            const QString shown = label->Get_TextString();
            if (StandsInRegister(shown, asRead) || DifferOnlyInSpaces(shown, text)) continue;
            // No host selects a text that is part of a symbol.
            const QString handle = entity->Get_EntityType() == kSymbol ? entity->Get_Handle() : label->Get_Handle();
            ExchangeReport::The().AddEntry(u"Opis \"%1\" różni się od atrybutów obiektu: \"%2\""_s.arg(shown, text),
                                           TEntityError::kWarning, handle, {});
        }
    }
}

void UpdateAllLabels() {
    const QString title = u"Aktualizacja opisów"_s;
    const HostCommand command(title, HostCommand::kPaletteStays);
    command.Prompt(u"Analizuję obiekty na mapie..."_s);
    const auto [entities, lost] = ReadMapFromHost();
    if (!lost.empty()) platform::Prompts::The().Tell(SkippedMessage(lost), platform::Prompts::Icon::Warning);
    if (entities->IsEmpty()) return command.Prompt(u"Brak obiektów do zaktualizowania."_s);
    ResolveTextLinks(*entities);
    command.Prompt(u"Tworzę listę obsługiwanych obiektów..."_s);
    gml::GiveLoneLabelsToCopies(*entities, ExportRuleIndex(Morvel().ExportRules()));
    const LabelCheck check(*entities);
    HostLabels host;
    command.Prompt(u"Analizuję obiekty na mapie..."_s);
    int changed = 0;
    {
        const HostBatch batch;
        platform::Progress progress(title, entities->Count());
        for (const Ref<ICadModelEntity>& entity : *entities) {
            if (!progress.GoOn()) break;
            if (entity->Get_EntityType() != kText) changed += host.Correct(check.Of(*entity));
        }
    }
    command.Prompt(u"Zakończono. Zaktualizowano %1 opisów."_s.arg(changed));
    host.Finish();
}

}  // namespace morvel
