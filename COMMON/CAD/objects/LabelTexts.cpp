/*
 * Composes the short label of an object from its attribute string and its class name. The public
 * functions pack both into an Object, together with a question about building blocks that is
 * answered only when a label needs it. LabelOf then chooses a builder by the class and the schema,
 * and the result passes through Filled. For a single building the blocks are found by walking the
 * drawing, for many through a BuildingBlocks index that is made once.
 */
#include "COMMON/CAD/objects/LabelTexts.h"

#include "COMMON/CAD/objects/Schema.h"

namespace cad {
namespace {

using namespace objects;

// Refers to the caller's strings, so it must not outlive the call it is made for. HasBlocks is a
// function because the answer may cost a walk through the whole drawing.
struct Object {
    const QString& Attributes;
    const QString& Class;
    std::function<bool()> HasBlocks;

    // A part is enough, so a namespace such as "ges:" in front of the class does not matter.
    bool Is(QStringView classPart) const { return Class.contains(classPart); }
    QString operator[](QStringView key) const { return misc::GetXDataValue(Attributes, key); }
    int Integer(QStringView key) const { return IntegerOf((*this)[key]); }
};

struct Word {
    QStringView When, Label;
};

// The short code of a value that is stated.
QString CodeOf(const QString& dictionary, const QString& value) {
    return Filled(value).isEmpty() || misc::IsGmlNilReason(value) ? QString()
                                                                  : misc::DictionaryShortValue(dictionary, value);
}

// An empty code stays empty, so that no lone dot appears.
QString Dotted(const QString& code) { return code.isEmpty() ? code : code + u'.'; }
QString UnlessZero(int number) { return number == 0 ? QString() : QString::number(number); }

// The first word in the list that occurs wins, so order counts. It is sought as a piece of text:
// "rodzajObiektu=s" fits every value that begins with "s". No match gives nullopt, which lets the
// caller fall back on something else.
std::optional<QString> FirstContained(const QString& attributes, std::initializer_list<Word> words) {
    for (const Word& word : words)
        if (attributes.contains(word.When)) return word.Label.toString();
    return std::nullopt;
}

// Unlike FirstContained it wants the whole value to be equal, and gives an empty label when none
// is.
QString LabelFor(const QString& value, std::initializer_list<Word> words) {
    const auto word = std::ranges::find(words, QStringView(value), &Word::When);
    return word == words.end() ? QString() : word->Label.toString();
}

// Without a network letter there is no label at all. A status beginning with "p" goes before the
// codes, so letter "W" gives "proj.w" even with "KOD=SUWR", which otherwise gives "H"; a code that
// is not in the list leaves the letter, "w".
QString DeviceLabel(const Object& object) {
    const QString letter = GetUtilityNetworkLetter(object.Attributes, object.Class, {}).toLower();
    if (letter.isEmpty()) return {};
    if (object.Attributes.contains(u"status=p")) return u"proj."_qs + letter;
    return FirstContained(object.Attributes, {{u"KOD=SUWR", u"H"},
                                              {u"KOD=SUKN", u"P"},
                                              {u"KOD=SUKM", u"kl"},
                                              {u"KOD=SUKD", u"sc"},
                                              {u"KOD=SUGV", u"zg"},
                                              {u"KOD=SUEA", u"T"},
                                              {u"KOD=SUET", u"Tr"},
                                              {u"KOD=SUTW", u"WT"},
                                              {u"KOD=SUTK", u"ts"}})
        .value_or(letter);
}

// With the surface code "mb" a roadway gives "j.mb.", a square "mb." and a pavement "ch.mb."; a
// kind of path that is not listed leaves the surface alone.
QString OlderRoadLabel(const Object& object) {
    const QString code = CodeOf(u"materialNaw"_qs, object[u"materialNaw"]);
    const QString surface = Dotted(code == u"zw" ? u"żw"_qs : code);
    if (object.Is(u"BDZ_Jezdnia")) return u"j."_qs + surface;
    if (object.Is(u"BDZ_Plac")) return surface;
    return LabelFor(object[u"rodzajCiagu"],
                    {{u"alejka", u"al."}, {u"chodnik", u"ch."}, {u"pasaz", u"pas."}, {u"sciezka", u"sc."}}) +
           surface;
}

// Long names and one-letter codes are both accepted. Codes must not be mixed up with labels: the
// code "g" gives the label "r", while the code "r" gives "w.". The first list stands without a
// surface; only roadways and pavements, or an unlisted kind, go on to add it.
QString RoadLabel(const Object& object) {
    const QString kind = object[u"rodzajObiektu"], surface = Filled(object[u"rodzajNawierzchni"]);
    const QString whole = LabelFor(kind, {{u"drogaRowerow", u"r"},
                                          {u"g", u"r"},
                                          {u"rowPrzydrozny", u"w."},
                                          {u"r", u"w."},
                                          {u"rampa", u"rmp"},
                                          {u"a", u"rmp"}});
    if (!whole.isEmpty()) return whole;
    return LabelFor(kind, {{u"jezdnia", u"j."}, {u"j", u"j."}, {u"chodnik", u"ch."}, {u"c", u"ch."}}) +
           Dotted(surface.isEmpty() ? surface : misc::DictionaryShortValue(u"rodzajNawierzchni"_qs, surface));
}

// A name of its own goes before any kind. Only for a kind beginning with "i" is the additional
// information used, and if that is empty or equals the shared setting, the label is "i.h.".
QString WaterLabel(const Object& object) {
    if (const QString name = Filled(object[u"nazwaWlasna"]); !name.isEmpty()) return name;
    const auto byKind = FirstContained(object.Attributes, {{u"rodzajObiektu=s", u"w."},
                                                           {u"rodzajObiektu=m", u"w."},
                                                           {u"rodzajObiektu=p", u"rzeka"},
                                                           {u"rodzajObiektu=o", u"molo"},
                                                           {u"rodzajObiektu=l", u"śl"}});
    if (byKind || !object.Attributes.contains(u"rodzajObiektu=i")) return byKind.value_or(QString());
    const QString information = Filled(object[u"informacjaDodatkowa"]);
    return information.isEmpty() || information == misc::SharedAttributeSettings().GmlAdditionalInfo ? u"i.h."_qs
                                                                                                     : information;
}

QString BuildingLabel(const Object& object) {
    const QString kind =
        Schema() == k2021
            ? CodeOf(u"rodzajWgKST"_qs, object.Is(u"EGB_Budynek") ? object[u"rodzajWgKST"] : object[u"rodzajKST"])
            : CodeOf(u"klasaWgPKOB"_qs, object[u"klasaWgPKOB"]);
    const int above = object.Integer(u"liczbaKondygnacjiNadziemnych"),
              below = object.Integer(u"liczbaKondygnacjiPodziemnych");
    // Storeys above ground take precedence and those below count as negative: kind "m" with 3
    // above and 1 below gives "m3", with 0 above and 1 below "m-1". The blocks are asked for last,
    // since that may walk the drawing and is needless without storeys.
    if ((above <= 0 && below <= 0) || (object.HasBlocks && object.HasBlocks())) return kind;
    return kind + QString::number(above > 0 ? above : -below);
}

// Blocks above ground show their highest storey and those below their lowest, which k2021 may
// state as a positive number: 2 becomes "-2" there. A span from 2 to 4 gives "2/4". A storey of 0
// counts as not stated, except as one end of a span.
QString BlockLabel(const Object& object) {
    const int lowest = object.Integer(u"numerNajnizszejKondygnacji"),
              highest = object.Integer(u"numerNajwyzszejKondygnacji");
    const QString kind = object[u"rodzajBloku"];
    if (IsOneOf(kind, {u"1", u"kondygnacjeNadziemne", u"n"})) return UnlessZero(highest);
    if (IsOneOf(kind, {u"2", u"kondygnacjePodziemne", u"p"}))
        return UnlessZero(Schema() == k2021 && lowest > 0 ? -lowest : lowest);
    if (IsOneOf(kind, {u"inny", u"y"})) return UnlessZero(lowest != 0 ? lowest : highest);
    const bool isSpan = IsOneOf(kind, {u"3", u"4", u"l", u"a", u"lacznik", u"nawis"}) && (lowest != 0 || highest != 0);
    return isSpan ? u"%1/%2"_qs.arg(lowest).arg(highest) : QString();
}

// Under k2021 the land use goes through the dictionary, before that the value is shown as it
// stands. The class of the soil is appended directly: use "R" and class "IIIa" give "RIIIa".
QString LandRegisterLabel(const Object& object) {
    const auto named = [&](QStringView id) -> QString {
        return misc::LastDottedSegment(object[id]) + u' ' + object[u"nazwaWlasna"];
    };
    const auto use = [&](const QString& key) {
        return Schema() == k2021 ? misc::DictionaryShortValue(key, object[key]) : object[key];
    };
    if (object.Is(u"EGB_DzialkaEwidencyjna")) return misc::LastDottedSegment(object[u"idDzialki"]);
    if (object.Is(u"EGB_ObrebEwidencyjny")) return named(u"idObrebu");
    if (object.Is(u"EGB_JednostkaEwidencyjna")) return named(u"idJednostkiEwid");
    if (object.Is(u"EGB_KonturKlasyfikacyjny")) return use(u"OZU"_qs) + object[u"OZK"];
    if (object.Is(u"EGB_KonturUzytkuGruntowego")) return use(u"OFU"_qs);
    return object.Is(u"EGB_Adres") ? object[u"numerPorzadkowy"] : QString();
}

QString LabelOf(const Object& object) {
    // Lines and casings must be tested first, for under k2021 the wider "GES_" below would take
    // them for devices. Under older schemas those devices fall through to the end and get no
    // label.
    if (object.Is(u"GES_Przewod") || object.Is(u"GES_Obudowa") || object.Is(u"GES_UrzadzeniaTowarzyszczaceLiniowe"))
        return BuildUtilityLineLabel(object.Attributes, object.Class, {});
    if (Schema() == k2021) {
        if (object.Is(u"GES_")) return DeviceLabel(object);
        if (object.Is(u"OT_Komunikacja")) return RoadLabel(object);
        if (object.Is(u"OT_Wody")) return WaterLabel(object);
    } else if (object.Is(u"BDZ_Jezdnia") || object.Is(u"BDZ_CiagRuchuPieszegoIRowerowego") || object.Is(u"BDZ_Plac")) {
        return OlderRoadLabel(object);
    }
    if (object.Is(u"_Budynek")) return BuildingLabel(object);
    if (object.Is(u"_BlokBudynku")) return BlockLabel(object);
    return LandRegisterLabel(object);
}

}  // namespace

// Above the limit, or without a collection or an entity, a building counts as one without blocks
// and so keeps its storeys in the label.
QString BuildObjectLabelText(const QString& attributes, const QString& className,
                             const ICadModelEntitiesCollection* entities, const ICadModelEntity* entity) {
    constexpr int kMostToWalk = 100'000;
    return Filled(LabelOf({attributes, className, [&] {
                               return entities && entity && entities->Count() <= kMostToWalk &&
                                      HasBuildingBlockInside(*entities, *entity);
                           }}));
}

QString BuildObjectLabelText(const QString& attributes, const QString& className, const BuildingBlocks& blocks,
                             const ICadModelEntity& entity) {
    return Filled(LabelOf({attributes, className, [&] { return blocks.HasAnyInside(entity); }}));
}

QString GetObjectLabelText(const QString& attributes, const QString& className) {
    return BuildObjectLabelText(attributes, className, nullptr, nullptr);
}

// Indexes the whole collection for one answer; in a loop over buildings, make one BuildingBlocks
// and ask that.
bool HasBuildingBlockInside(const ICadModelEntitiesCollection& entities, const ICadModelEntity& building) {
    return BuildingBlocks(entities).HasAnyInside(building);
}

// A block that names several buildings, as in "1A|2B", is entered under each handle. The index
// shows the attributes at this moment; after blocks are added or linked otherwise it has to be
// built anew.
BuildingBlocks::BuildingBlocks(const ICadModelEntitiesCollection& entities) {
    const QString key = u"budynekZBlokiemBud"_qs;
    for (const Ref<ICadModelEntity>& entity : entities)
        if (const QString attributes = entity->Get_XDataString(); attributes.contains(key))
            for (const QString& handle : misc::GetXDataValueAnyPrefix(attributes, key).split(u'|', Qt::SkipEmptyParts))
                fBlocks.insert(handle, entity);
}

// Naming the building is not enough: the block must also lie in its bounding box, so one that
// names it from elsewhere in the drawing does not count. The margin lets a block reach 0.1 beyond
// the box in plan.
bool BuildingBlocks::HasAnyInside(const ICadModelEntity& building) const {
    constexpr double kMargin = 0.1;
    auto box = building.GetBoundingBox();
    if (!box) return false;
    box->Min.AddXYZ(-kMargin, -kMargin, 0);
    box->Max.AddXYZ(kMargin, kMargin, 0);
    return std::ranges::any_of(fBlocks.values(building.Get_Handle()),
                               [&](const auto& block) { return block->IsInsideRect(box->Min, box->Max); });
}

}  // namespace cad
