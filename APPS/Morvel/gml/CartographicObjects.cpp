#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/CartographicLabels.h"
#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/Entity.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using misc::GetXDataValue;

namespace morvel {
namespace {

using namespace gml;

bool IsCodeOfVariant(const QString& code) {
    return code.startsWith(u"EGBP04_") || code.startsWith(u"SUOP") || code.startsWith(u"BUBT02") ||
           (code.startsWith(u"SUP") && code.indexOf(u'_') == 4);
}

// A host moves "$xyz[…]" with the object that has it, but not the label that is drawn there.
QString WithFixedLabels(QStringView content) {
    const auto fixed = [](const Item& item) {
        const auto geometry = ReadGeometryText(item.Value);
        return geometry ? std::optional(item.With(ShapeText(*geometry))) : std::nullopt;
    };
    QString s;
    for (const Item& item : ItemsOf(content))
        Append(s, item.Name() == u"etykieta" ? WithLeaves(item.Text, fixed) : item.Text.toString());
    return s;
}

// Applies the cartographic objects of one file.
class KartoReader {
public:
    KartoReader(const TMapaZasCadModelProcessor& settings, cad::ICadModelEntities& entities, const GmlRuleList& rules,
                int scale)
        : fSettings(settings), fEntities(entities), fRules(rules), fScale(scale) {
        fSpare->Set_LayerName(u"AP_PTO"_s);
    }

    void Read(const EntityRef& karto) {
        const QString attributes = karto->Get_XDataString();
        if (fSettings.GmlType == kGmlAdv) return ReadAdv(karto, attributes);
        const EntityRef object = FindPresented(attributes);
        if (!object) return KeepAsObject(karto);
        Shown& shown = fShown[object.get()];
        const size_t before = shown.Labels.size();
        const auto itsScale = platform::ReadInt(ValueOf(attributes, u"mianownikSkali"));
        if (fScale == 0 || itsScale.value_or(fScale) == fScale) {
            TurnSymbol(*object, attributes);
            if (fHasCodes) CorrectCode(*object, ValueOf(attributes, u"kodKarto").toString());
            CreateLabels({karto, object, RuleOf(*object)}, ValueOf(attributes, u"etykieta"), shown.Labels);
        }
        // Those of history are always written as they were read, so they go where their object goes.
        KeepWithObject(karto, shown, shown.Labels.size() > before && !IsHistory(object->Get_XDataString()));
    }

    void Keep(const EntityRef& karto) {
        if (const EntityRef object = FindPresented(karto->Get_XDataString()))
            KeepWithObject(karto, fShown[object.get()], false);
    }

    void Finish() const {
        for (const auto& [object, shown] : fShown) {
            QString attributes = object->Get_XDataString();
            Append(attributes, ItemText(kPresentationKey, QString(u'(' + shown.AsRead + u')')));
            const auto fingerprint =
                Fingerprint::Of(*object, shown.Labels, fSettings.txtAngleBase, fSettings.smbAngleBase);
            if (!shown.HasSettings) Append(attributes, ItemText(kFingerprintKey, fingerprint.ToText()));
            object->Set_XDataString(attributes);
        }
        for (const EntityRef& orphan : fOrphans) fEntities.AddObject(orphan);
    }

private:
    struct Shown {
        QString AsRead;
        std::vector<Text> Labels;
        bool HasSettings = false;  // which AsRead lacks: such labels are always written from their texts
    };

    void ReadAdv(const EntityRef& karto, const QString& attributes) {
        const EntityRef object = ByHandle(ValueOf(attributes, u"dientZurDarstellungVon"));
        fLabels.CreateKartoLabel({karto, object ? object : fSpare, object ? RuleOf(*object) : nullptr}, attributes);
    }

    EntityRef ByHandle(QStringView handle) const {
        return cad::FindEntityByHandle(fEntities, handle.mid(handle.startsWith(u'#')).toString(), false);
    }

    EntityRef FindPresented(const QString& attributes) const {
        const QStringView reference = ValuesOf(ValueOf(attributes, fEdition.PresentedKey))[0];
        if (IsGroup(reference)) return GetEntityByIdIIP(reference.toString());
        if (const EntityRef object = ByHandle(reference); object || !reference.startsWith(u"urn:pzgik:id:"))
            return object;
        return fIndex.FindEntityByHandlePart(u'_' + reference.toString().section(u':', 4, 4) + u'_');
    }

    // Of several versions the one that is named, else the first.
    EntityRef GetEntityByIdIIP(const QString& reference) const {
        const QString urn = UrnOf(reference), version = GetXDataValue(reference, u"bt:wersjaId");
        EntityRef found;
        for (const EntityRef& candidate : fIndex.FindByLocalId(GetXDataValue(reference, u"bt:lokalnyId"))) {
            const QString own = ValueOf(candidate->Get_XDataString(), u"idIIP").toString();
            if (UrnOf(own) == urn && (!found || GetXDataValue(own, u"bt:wersjaId") == version)) found = candidate;
        }
        return found;
    }

    static QString AttributesWithGeometries(const EntityRef& karto) {
        size_t first = 0;
        return WithStoredGeometries(karto->Get_XDataString(), GeometriesOf(karto), first);
    }

    void KeepAsObject(const EntityRef& karto) {
        if (!fSettings.AllowUnknownEntities) return;
        const auto orphan = std::make_shared<cad::CmEntity>();
        orphan->CopyPropertiesFromEntity(*karto);
        orphan->Set_LayerName(fEdition.Presentation.toString());
        orphan->Set_Handle(karto->Get_Handle());
        orphan->Set_XDataString(AttributesWithGeometries(karto) + u';' +
                                ItemText(kIdKey, EscapeText(karto->Get_Handle())));
        fOrphans.push_back(orphan);
    }

    void KeepWithObject(const EntityRef& karto, Shown& shown, bool hasFixedLabels) const {
        for (const EntityRef& geometry : GeometriesOf(karto))
            shown.HasSettings |= fEdition.Year < 2021 && SettingsOf(*geometry).contains(u'=');
        const QString all = AttributesWithGeometries(karto), prefix = ValueOf(all, kPrefixKey).toString();
        QString content = WithoutItems(all, [&](const Item& item) {
            return IsGmlWorkingKey(item.Key) || (item.Name() == fEdition.PresentedKey && !item.Value.contains(u'|'));
        });
        if (hasFixedLabels) content = WithFixedLabels(content);
        const QString group = content.isEmpty() ? content : u'(' + WithoutPrefix(content, prefix) + u')';
        Append(shown.AsRead, ItemText(QString(prefix + u':' + fEdition.Presentation.toString()), group,
                                      QString(u"gml:id=\""_s + EscapeText(karto->Get_Handle(), true) + u'"')));
    }

    void TurnSymbol(Entity& object, const QString& attributes) const {
        const auto angle = FindItem(attributes, u"katObrotu");
        auto* symbol = dynamic_cast<cad::ICadModelSymbolEntity*>(&object);
        if (!angle || !symbol) return;
        const double value = misc::StrToFloatInv(angle->Value);
        symbol->Set_Rotation(fEdition.Year == 2021
                                 ? cad::NormalizeAngle(-value)
                                 : cad::NormalizeAngle(fSettings.smbAngleBase - value, 360) * std::numbers::pi / 180);
    }

    // The attributes of some objects don't tell which of their codes they have.
    void CorrectCode(Entity& object, const QString& code) {
        fHasCodes = !code.isEmpty();
        if (!IsCodeOfVariant(code) || !RuleOf(object)) return;
        QString attributes = object.Get_XDataString();
        const auto rule = std::ranges::find_if(fRules, [&](const misc::TGM_rule& r) {
            const auto agrees = [&](QStringView key) {
                return GetXDataValue(r.XML_ChildElements, key) == GetXDataValue(attributes, key);
            };
            return r.EntityProps.contains(u"KOD="_s + code + u';') && agrees(u"rodzajSieci") && agrees(u"istnienie");
        });
        if (rule == fRules.end()) return;
        misc::SetXDataValue(attributes, u"KOD"_s, code);
        misc::SetXDataValue(attributes, u"RULE"_s, QString::number(rule - fRules.begin()));
        object.Set_XDataString(attributes);
        TCadModelRulesProcessor::ApplyPropsToEntity(rule->EntityProps, object);
    }

    const misc::TGM_rule* RuleOf(const Entity& object) const {
        const QString attributes = object.Get_XDataString();
        return attributes.startsWith(u"RULE=") ? &fRules.at(ValueOf(attributes, u"RULE").toInt()) : nullptr;
    }

    void CreateLabels(KartoLabels::Subject subject, QStringView labels, std::vector<Text>& made) {
        const auto height = subject.Rule ? misc::FindXDataValue(subject.Rule->EntityProps, u"TH_") : std::nullopt;
        if (labels.isEmpty() || (fEdition.Year == 2021 && height && misc::StrToFloatInv(*height) == 0)) return;
        const std::vector<QStringView> pieces = ValuesOf(labels);
        const size_t before = made.size();
        subject.Count = int(pieces.size());
        for (const QStringView piece : pieces) {
            const auto inner = FindItem(Inside(piece), fEdition.Label);
            std::ranges::copy(fLabels.CreateKartoLabel(subject, Inside(inner ? inner->Value : piece)),
                              std::back_inserter(made));
            ++subject.Number;
        }
        const bool hasOwnText = FindItemInside(Inside(pieces.back()), u"tekst").has_value();
        if (fEdition.Year == 2021 && made.size() >= before + 2 && !hasOwnText)
            ShowHouseNumber(subject.Object->Get_XDataString(), made.back());
    }

    void ShowHouseNumber(const QString& attributes, const Text& label) const {
        const QString number =
            fSettings.EGBAdresList.value(GetXDataValue(attributes, u"adresBudynku").section(u'|', 0, 0));
        if (attributes.contains(u"KOD=EGBU") && !number.isEmpty()) label->Set_TextString(UnescapeText(number));
    }

    const TMapaZasCadModelProcessor& fSettings;
    const GmlEdition& fEdition = GmlEdition::The();
    cad::ICadModelEntities& fEntities;
    const GmlRuleList& fRules;
    const int fScale;
    const cad::EntityIndex fIndex{fEntities};
    KartoLabels fLabels{fSettings, fEntities};
    bool fHasCodes = fEdition.Year < 2021;
    const EntityRef fSpare = std::make_shared<cad::CmEntity>();  // for labels whose object is missing
    std::unordered_map<Entity*, Shown> fShown;
    std::vector<EntityRef> fOrphans;
};

}  // namespace

void TMapaZasCadModelProcessor::KeepKARTO() {
    UpdateAngles();
    const GmlRuleList none;
    KartoReader reader(*this, *fEntities, none, 0);
    for (EntityRef& karto : kartoEntities) reader.Keep(std::exchange(karto, nullptr));
    kartoEntities.clear();
    reader.Finish();
}

void TMapaZasCadModelProcessor::ReadKARTO(const GmlRuleList& rules, int mianownikSkali,
                                          const GmlProgressProc& progress) {
    UpdateAngles();
    KartoReader reader(*this, *fEntities, rules, mianownikSkali);
    GmlStage stage(u"Odczyt elementów redakcyjnych..."_s, std::ssize(kartoEntities), progress);
    for (EntityRef& karto : kartoEntities) {
        stage.Step();
        reader.Read(std::exchange(karto, nullptr));
    }
    kartoEntities.clear();
    cad::AdjustSymbolOrientation(GmlType, *fEntities, cad::kAfterReading);
    reader.Finish();
    stage.Finish();
}

}  // namespace morvel
