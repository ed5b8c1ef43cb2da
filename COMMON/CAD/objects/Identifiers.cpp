/*
 * Builds the identifiers of objects from their attribute strings, takes them apart again, and
 * translates the handles by which entities name each other. The identifiers follow Schema(), which
 * is shared state, so the same attributes may give another name under another schema. The
 * remapping functions all go through one Remapper, which changes the entities in place and gathers
 * them in a list. AdjustSymbolOrientation has to run once after reading and once before writing,
 * as a further run would turn or reverse things again.
 */
#include "COMMON/CAD/objects/Identifiers.h"

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/objects/Schema.h"

namespace cad {
namespace {

using namespace objects;

constexpr double kQuarter = std::numbers::pi / 2;

// A key that is not found counts as empty, so a missing version leaves the separator at the end.
// Colons in the version become dashes where "_" separates, and spaces become "_" except under
// k2015: "PL.A", "x7" and "2021-05-01T10:20" give "PL.A_x7_2021-05-01T10-20".
QString JoinIdentity(const QString& attributes, const QString& prefix, QChar separator) {
    const auto part = [&](const QString& key) {
        return FindByKeyOrShortKey(attributes, key, prefix).value_or(QString());
    };
    const QString local = part(u"lokalnyId"_qs);
    if (local.isEmpty()) return {};
    QString version = part(u"wersjaId"_qs);
    if (separator == u'_') version.replace(u':', u'-');
    if (Schema() != k2015) version.replace(u' ', u'_');
    return part(u"przestrzenNazw"_qs) + separator + local + separator + version;
}

// Where the first two "_" stand; -1 for one that is missing.
std::pair<qsizetype, qsizetype> SeparatorsOf(const QString& gmlId) {
    const qsizetype first = gmlId.indexOf(u'_');
    return {first, first < 0 ? -1 : gmlId.indexOf(u'_', first + 1)};
}

// The ";" in front keeps out longer keys with the same ending, but also an entry that opens the
// attributes.
bool IsDrawnAcross(const QString& attributes) {
    return attributes.contains(u";rodzajUrzadz=sygnalizatorSwietlny") ||
           attributes.contains(u";ksztaltUrzadz=prostokatny") || attributes.contains(u";rodzajUrzadz=zbiornik");
}

// On writing, 0 becomes a quarter turn, and on reading a quarter turn becomes 0, with a tolerance
// because an angle from a file may not equal pi/2 exactly. Other angles change only before k2021
// and for symbols drawn across: pi/4 is written as 3pi/4 and read back as pi/4.
void AdjustSymbol(ICadModelSymbolEntity& symbol, bool isRead) {
    const double rotation = symbol.Get_Rotation();
    if (isRead ? std::abs(rotation - kQuarter) <= 0.5e-8 : rotation == 0)
        symbol.Set_Rotation(isRead ? 0 : kQuarter);
    else if (Schema() < k2021 && IsDrawnAcross(symbol.Get_XDataString()))
        symbol.Set_Rotation(isRead ? rotation - kQuarter : rotation + kQuarter);
}

class Remapper {
public:
    explicit Remapper(const IHandleDictionary& map) : fMap(map) {}

    void Rewrite(const Ref<ICadModelEntity>& entity, bool isAlwaysListed = false) {
        QString attributes = entity->Get_XDataString();
        const bool isChanged = RemapXDataHandlesByDictionary(attributes, fMap);
        if (isChanged) entity->Set_XDataString(attributes);
        if (isChanged || isAlwaysListed) Listed.push_back(entity);
    }

    // Goes one step down and leaves the entity itself to the caller. Dependents are listed only if
    // they changed, whatever the caller wants for the entity.
    void RewriteDependents(const Ref<ICadModelEntity>& entity) {
        switch (entity->Get_EntityType()) {
            case kText:
                if (const auto leader = As<ICadModelTextEntity>(entity)->Get_Leader()) Rewrite(leader);
                break;
            case kSymbol:
                if (const auto symbol = As<ICadModelSymbolEntity>(entity); symbol->HasAttributes())
                    RewriteTexts(*symbol->GetAttributes());
                break;
            case kComplex:
                const auto members = As<ICadModelComplexEntity>(entity)->Get_Members();
                // Member 0 is left out, so the count starts at 1.
                for (int i = 1; i < members->Count(); ++i) Rewrite(members->Item(i));
        }
    }

    EntityList Listed;

private:
    void RewriteTexts(const ICadModelEntitiesCollection& texts) {
        for (const Ref<ICadModelEntity>& text : texts)
            if (!As<ICadModelTextEntity>(text)->Get_TextString().isEmpty()) Rewrite(text);
        // A second pass, so that the leaders are listed after the texts. It takes in the leader of
        // an empty text, though that text is not rewritten.
        for (const Ref<ICadModelEntity>& text : texts) RewriteDependents(text);
    }

    // Held by reference: the dictionary must outlive the Remapper.
    const IHandleDictionary& fMap;
};

}  // namespace

QString MakeGmlIdFromAttributes(const QString& attributes) {
    // From k2021 on the prefix is read from the attributes themselves; where there is none, the
    // keys are sought bare.
    const QString prefix = Schema() < k2021 ? u"bt"_qs : misc::GetXDataKeyPrefix(attributes, u"lokalnyId");
    return JoinIdentity(attributes, prefix.isEmpty() ? prefix : prefix + u':', u'_');
}

QString MakeIdentifierFromAttributes(const QString& attributes) { return JoinIdentity(attributes, u"bt:"_qs, u':'); }

QString WithoutIdentity(QString attributes) {
    if (misc::FindXDataValue(attributes, u"GOn")) return attributes;
    constexpr QStringView kGeometry = u";$geom";
    if (const qsizetype at = attributes.indexOf(kGeometry); at >= 0) attributes.remove(at, kGeometry.size());
    for (const QString& key : {u"idIIP"_qs, u"startObiekt"_qs, u"startWersjaObiekt"_qs, u"cyklZyciaObiektu"_qs,
                               u"GId"_qs, u"GKa"_qs, u"GKs"_qs})
        misc::DeleteXDataValue(attributes, key);
    return attributes;
}

QString GmlIdToPzgikUrn(const QString& gmlId) {
    constexpr qsizetype kShortestName = 10;
    const auto [first, second] = SeparatorsOf(gmlId);
    // The comparison also catches -1 for a missing "_". "PL.ABC.12_x7_v1" has its separators at 9
    // and 12 and gives "urn:pzgik:id:PL.ABC.12:x7".
    return second < kShortestName ? gmlId : u"urn:pzgik:id:"_qs + gmlId.left(second).replace(first, 1, u':');
}

QString ExtractGuidFromGmlId(const QString& gmlId) {
    constexpr qsizetype kGuidLength = 36;
    const auto [first, second] = SeparatorsOf(gmlId);
    // Only the length is tested, not the characters. A missing "_" makes the difference negative,
    // so it cannot match.
    return second - first - 1 == kGuidLength ? gmlId.mid(first + 1, kGuidLength) : QString();
}

void AdjustSymbolOrientation(int producerCode, const ICadModelEntitiesCollection& entities, int direction) {
    constexpr int kProducerOfTurnedSymbols = 4;
    if (producerCode != kProducerOfTurnedSymbols) return;
    for (const Ref<ICadModelEntity>& entity : entities) {
        if (entity->Get_EntityType() == kSymbol)
            AdjustSymbol(*As<ICadModelSymbolEntity>(entity), direction == kAfterReading);
        if (entity->Get_EntityType() != kPolyline || Schema() == k2021) continue;
        const auto line = As<ICadModelPolylineEntity>(entity);
        // Reversing twice restores the order, so the same step serves both directions.
        if (!line->Get_Closed() && line->Get_XDataString().contains(u"KOD=KTOK02;")) line->Coordinates().Reverse();
    }
}

bool IsOnUnrecognizedLayer(const ICadModelEntity& entity) {
    return entity.Get_LayerName().startsWith(u"_nierozpoznane");
}

EntityList RemapModelHandleReferences(const ICadModelEntitiesCollection& entities, const IHandleDictionary& map,
                                      bool includeAll) {
    Remapper remapper(map);
    for (const Ref<ICadModelEntity>& entity : entities) {
        remapper.Rewrite(entity, includeAll);
        remapper.RewriteDependents(entity);
    }
    // A member of a local object is not moved on return by itself; without std::move the list
    // would be copied.
    return std::move(remapper.Listed);
}

EntityList RemapModelHandleReferencesByLists(const ICadModelEntitiesCollection& entities, const QStringList& oldHandles,
                                             const QStringList& newHandles, bool includeAll) {
    // The temporary dictionary lives until the call has returned, which is as long as the Remapper
    // refers to it.
    return RemapModelHandleReferences(entities, THandleDictionary(oldHandles, newHandles), includeAll);
}

// Entry i of both lists belongs to the same entity. The model itself is changed as well, and what
// the lists held before is lost.
bool RemapModelHandleReferencesToLists(const ICadModelEntitiesCollection& entities, const IHandleDictionary& map,
                                       bool includeAll, QStringList& handles, QStringList& attributes) {
    handles.clear();
    attributes.clear();
    for (const Ref<ICadModelEntity>& entity : RemapModelHandleReferences(entities, map, includeAll)) {
        handles.append(entity->Get_Handle());
        attributes.append(entity->Get_XDataString());
    }
    return !handles.isEmpty();
}

}  // namespace cad
