/*
 * Checks the labels, links, identifiers, leaders and splits of CAD objects on small drawings built
 * in memory. A typical test makes entities with a handle, a shape and an attribute string, calls
 * the function in question and reads attributes or handles back. Many turn on LINK, which names
 * the handle of the object that an entity belongs to, and on GHn, the handle under which it was
 * written: where GHn differs from the present handle, the entity was copied or pasted. Geometry
 * and handles often point to different owners there, and the expected text tells which of them
 * wins.
 */
#include <gmock/gmock.h>

#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/objects/LabelTexts.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/objects/Pasted.h"
#include "COMMON/CAD/objects/Relations.h"
#include "COMMON/CAD/tools/tests/Drawing.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/testing/Print.h"

namespace cad::test {
namespace {

using misc::SetGesutSchemaVersion;
using testing::ElementsAre;
using P = TCadPoint3D;

// The schema version is global and some tests leave it at 3. The fixture is constructed anew for
// each test, so setting it here makes the tests independent of their order.
struct Objects : testing::Test {
    Objects() { SetGesutSchemaVersion(2); }
};

// No dictionary is loaded, so the values are short codes already.
TEST_F(Objects, AreLabelledByClassAndSchema) {
    // In the third case the course gives Rn, the network e, the type n in capitals, the source D
    // and the use -n: RneND-n. In the fourth the source O is left out, and height and width make
    // 9/6. A value that begins with $ is a placeholder still to be filled and adds no text, as in
    // the gas pipe and the last address.
    const struct {
        int Schema;
        const char *Class, *Attributes, *Label;
    } cases[] = {
        {2, "ges:GES_PrzewodWodociagowy", "liczbaPrzewodow=2;srednica=110", "2w110"},
        {2, "ges:GES_PrzewodWodociagowy", "liczbaPrzewodow=2;istnienie=p", "proj.w"},
        {2, "ges:GES_PrzewodElektroenergetyczny", "przebieg=n;typElektr=n;zrodlo=D;eksploatacja=n", "RneND-n"},
        {3, "ges:GES_PrzewodKanalizacyjny", "typPrzewodu=s;zrodlo=O;wymiarPionowy=9;wymiarPoziomy=6;eksploatacja=n",
         "ks9/6-niecz."},
        {1, "ges:GES_PrzewodGazowy", "liczbaPrzewodow=2;typGaz=$typ;wymiarPoziomy=50", "g50"},
        {3, "ges:GES_PrzewodNiezidentyfikowany", "", "x"},
        {2, "ges:GES_ObudowaPrzewodu", "obudowa=kanalTechnologiczny;liczbaRur=3", "KT"},
        {2, "ges:GES_ObudowaPrzewodu", "rodzajSieci=telekomunikacyjna;obudowa=k;liczbaRur=3;srednica=9", "3kt"},
        {3, "ges:GES_UrzadzeniaSiecWodociagowa", "KOD=SUWR", "H"},
        {3, "ges:GES_UrzadzeniaSiecWodociagowa", "KOD=SUWR;status=p", "proj.w"},
        {2, "BDZ_CiagRuchuPieszegoIRowerowego", "materialNaw=zw;rodzajCiagu=alejka", "al.żw."},
        {3, "OT_Komunikacja", "rodzajObiektu=j;rodzajNawierzchni=mb", "j.mb."},
        {3, "OT_Wody", "rodzajObiektu=i;informacjaDodatkowa=Utworzono za pomocą oprogramowania Morvel", "i.h."},
        {3, "EGB_Budynek", "rodzajWgKST=m;liczbaKondygnacjiNadziemnych=0;liczbaKondygnacjiPodziemnych=2", "m-2"},
        {3, "EGB_BlokBudynku", "rodzajBloku=p;numerNajnizszejKondygnacji=2", "-2"},
        {2, "EGB_BlokBudynku", "rodzajBloku=nawis;numerNajnizszejKondygnacji=2;numerNajwyzszejKondygnacji=4", "2/4"},
        {2, "EGB_DzialkaEwidencyjna", "idDzialki=146501_1.0001.12/3", "12/3"},
        {2, "EGB_Adres", "numerPorzadkowy=$nr", ""}};
    for (const auto& [schema, className, attributes, label] : cases) {
        // Cases of three schemas are mixed, so the version is set before each call; the same
        // attributes can read differently under another one.
        SetGesutSchemaVersion(schema);
        // QString decodes the narrow literals as UTF-8, so the label with ż compares equal only
        // while this source is stored in that encoding.
        EXPECT_EQ(GetObjectLabelText(attributes, className), QString(label)) << attributes;
    }
}

// The first four cases have attributes that go before the layer: the hydrant lies on SUPG and is
// still W. The rest have neither attributes nor class, so the layer name alone decides. SUEP_W is
// E, although a W follows the underscore.
TEST_F(Objects, TellTheirNetwork) {
    const char* device = "ges:GES_UrzadzenieTechniczneZwiazaneZSiecia";
    const struct {
        const char *Attributes, *Class, *Layer, *Letter;
    } cases[] = {{"rodzajSieci=niezidentyfikowana", "", "", "Z"},
                 {"rodzajUrzadz=hydrant", device, "SUPG", "W"},
                 {"rodzajUrzadz=t", device, "", "E"},
                 {"a=1", device, "", ""},
                 {"", "", "SUPG", "G"},
                 {"", "", "SUUK_01", "K"},
                 {"", "", "SUEP_W", "E"},
                 {"", "", "BUIB_W", ""}};
    for (const auto& [attributes, className, layer, letter] : cases)
        EXPECT_EQ(GetUtilityNetworkLetter(attributes, className, layer), QString(letter)) << attributes << layer;
    // An unidentified network is X from here on, where the first case above had Z. The N in the
    // layer name stands for it.
    SetGesutSchemaVersion(3);
    EXPECT_EQ(GetUtilityNetworkLetter({}, {}, u"SUNP"_qs), u"X"_qs);
}

TEST_F(Objects, TheHeightOfACopyIsThatOfItsOwnTextAfterAChange) {
    // The height of the line is a reference to a text: its handle, then the reading it had. Both
    // copies of the line still say handle 2 and 112.4, so neither the number nor the handle leads
    // to their own text.
    const QString height = u"idIIP=(lokalnyId=a;przestrzenNazw=b;wersjaId=c);rzedna=$texthandle[2,\"112.4\"]"_qs,
                  label = u"LINK=1"_qs;
    // The second text keeps the offset of the first, one to the right and one up. The third lies
    // two below the start of its line, so an equal offset can't be what finds it.
    const auto entities =
        Entities({Named(u"1"_qs, Line({{0, 0}, {1, 0}}), height), Named(u"2"_qs, Text(u"112.4"_qs, {1, 1}), label),
                  Named(u"11"_qs, Line({{20, 0}, {21, 0}}), height), Named(u"12"_qs, Text(u"113.7"_qs, {21, 1}), label),
                  Named(u"21"_qs, Line({{40, 0}, {41, 0}}), height),
                  Named(u"22"_qs, Text(u"115.2"_qs, {40, -2}), label)});  // it was moved, too
    SeparateCopies(*entities);
    // The lines stand at the even places of the list. Only the handle after the bracket is
    // compared, not the reading behind it.
    for (const auto& [i, own] : {std::pair(0, "[2,"), std::pair(2, "[12,"), std::pair(4, "[22,")})
        EXPECT_TRUE(entities->Item(i)->Get_XDataString().contains(QLatin1String(own))) << i;
}

TEST_F(Objects, CopiesNameEachOther) {
    const QString building = u"idIIP=(lokalnyId=a;przestrzenNazw=b;wersjaId=c)"_qs, part = u"LINK=1"_qs;
    const QString pond = u"idIIP=(lokalnyId=d;przestrzenNazw=b;wersjaId=c)"_qs, ofPond = u"LINK=21"_qs;
    // Turning the square at the origin by a quarter and moving it by 50 gives outline 11, and the
    // part at (2, 1) lands at (49, 2), where 12 begins. The label would land at (45, 5) but stands
    // at (46, 8), so it has to find its object without a matching place. The copy of the pond is
    // its original moved by 7, and 41 covers the island 23, which must stay with 21.
    const auto entities =
        Entities({Named(u"1"_qs, Square(0, 0, 10), building), Named(u"2"_qs, Square(2, 1, 3), part),
                  Named(u"3"_qs, Text(u"m2"_qs, {5, 5}), part),
                  // a quarter turn, and the label was moved since
                  Named(u"11"_qs, Line({{50, 0}, {50, 10}, {40, 10}, {40, 0}}, true), building),
                  Named(u"12"_qs, Line({{49, 2}, {49, 5}, {46, 5}, {46, 2}}, true), part),
                  Named(u"13"_qs, Text(u"m2"_qs, {46, 8}), part),
                  // the copy overlaps its original, whose second part has an island
                  Named(u"21"_qs, Square(100, 0, 10), pond), Named(u"22"_qs, Square(120, 0, 10), ofPond),
                  Named(u"23"_qs, Square(122, 2, 2), ofPond), Named(u"31"_qs, Square(107, 0, 10), pond),
                  Named(u"32"_qs, Square(127, 0, 10), ofPond), Named(u"33"_qs, Square(129, 2, 2), ofPond),
                  // a copy without its parts lies over the island
                  Named(u"41"_qs, Square(115, 0, 10), pond)});
    SeparateCopies(*entities);
    QStringList links;
    for (const auto& entity : *entities) links << misc::GetXDataValue(entity->Get_XDataString(), u"LINK");
    // An object has no LINK and leaves an empty place between the commas, so the text also shows
    // that no object was given an owner. The last comma stands before 41, which got no parts.
    EXPECT_EQ(links.join(u','), u",1,1,,11,11,,21,21,,31,31,"_qs);
}

// Each notes the handle under which it was written, and a copy that of its original.
TEST_F(Objects, TheLabelsOfNewObjectsAndOfTheirCopiesStayWithThemWhereverTheyAreMoved) {
    const QString house = u"KOD=EGBU;startObiekt=2026-05-06T10:00:07"_qs, number = u"LINK=1;GHn=2"_qs,
                  floors = u"LINK=1;GHn=3"_qs;
    // The second round gives the copied outlines higher handles than their labels, 16 over 15 and
    // 19 over 18. The owner must be the same in both, so the order of handles can't be relied on.
    for (const bool isLabelFirst : {false, true}) {  // hosts differ in what they copy first
        // It is 4 wide and 10 high and has a fifth vertex, so it no longer matches the shape of
        // the house it was copied from.
        const auto stretched = Line({{24, 20}, {24, 30}, {20, 30}, {20, 24}, {20, 20}}, true);
        // Labels 2 and 3 note their own handles and keep LINK=1, though one lies far above the
        // house and the other in the neighbour. Labels 15 and 18 note 2 and are copies: 15 lies in
        // its new outline, 18 in none at all.
        const auto entities = Entities({
            Named(u"1"_qs, Square(0, 0, 10), house),
            Named(u"2"_qs, Text(u"12"_qs, {5, 30}), number),
            Named(u"3"_qs, Text(u"m2"_qs, {35, 5}), floors),  // into the neighbour
            Named(u"4"_qs, Square(30, 0, 9), u"KOD=EGBU;startObiekt=2026-05-06T10:00:31"_qs),
            Named(isLabelFirst ? u"16"_qs : u"14"_qs, Square(12, 0, 10), house),
            Named(u"15"_qs, Text(u"12"_qs, {17, 5}), number),
            Named(isLabelFirst ? u"19"_qs : u"17"_qs, stretched, house),
            Named(u"18"_qs, Text(u"12"_qs, {12, 12}), number),
        });
        SeparateCopies(*entities);
        QStringList links;
        for (const auto& entity : *entities) links << misc::GetXDataValue(entity->Get_XDataString(), u"LINK");
        EXPECT_EQ(links.join(u','), isLabelFirst ? u",1,1,,,16,,19"_qs : u",1,1,,,14,,17"_qs);
    }
}

// Whatever gets its attributes in one command is as old.
TEST_F(Objects, PartsAndOlderLabelsStayWithTheirObjectBesideOthersOfTheSameSecond) {
    // The links carry no GHn, so nothing says whether a label is a copy, and the two fences can't
    // be told apart by their time either.
    const QString fence = u"KOD=OTOO;startObiekt=2026-05-06T10:00:07"_qs, of1 = u"LINK=1"_qs;
    // Part 5 starts where fence 2 does and label 7 stands beside it, yet both stay with 1. The
    // outline A fills the gap between the buildings 8 and 9 and touches both; it keeps the 8 it
    // names.
    const auto entities = Entities({
        Named(u"1"_qs, Line({{0, 0}, {10, 0}}), fence),
        Named(u"2"_qs, Line({{30, 0}, {40, 0}}), fence),
        Named(u"3"_qs, Text(u"a"_qs, {35, 1}), u"LINK=2"_qs),
        Named(u"4"_qs, Line({{12, 0}, {20, 0}}), of1),
        Named(u"5"_qs, Line({{30, 0}, {30, 9}}), of1),
        Named(u"6"_qs, Text(u"a"_qs, {5, 1}), of1),
        Named(u"7"_qs, Text(u"b"_qs, {29, 1}), of1),
        Named(u"8"_qs, Square(50, 0, 10), u"KOD=EGBU;startObiekt=2026-05-06T10:00:07"_qs),
        Named(u"9"_qs, Square(70, 0, 10), u"KOD=EGBU;startObiekt=2026-05-06T10:00:07"_qs),
        Named(u"A"_qs, Line({{70, 0}, {70, 10}, {60, 10}, {60, 0}}, true), u"LINK=8"_qs),
    });
    SeparateCopies(*entities);
    QStringList links;
    for (const auto& entity : *entities) links << misc::GetXDataValue(entity->Get_XDataString(), u"LINK");
    EXPECT_EQ(links.join(u','), u",,2,1,1,1,1,,,8"_qs);
}

// Pasted from another drawing, or copied without its object, it names a stranger or the original.
TEST_F(Objects, ACopiedLabelBelongsToTheUnlabelledObjectInWhichItLiesUnlessItsOwnMayBeAnother) {
    // The comma expression sets the layer and then yields the entity, so that a call can stand in
    // the middle of a list.
    const auto on = [](const char* layer, const auto& entity) { return entity->Set_LayerName(layer), entity; };
    // By default a label names 1 and notes F, a handle that it has in hardly any case here, so it
    // counts as copied. Cases that want a label which was only moved pass a GHn equal to its
    // handle.
    const auto label = [&](const QString& handle, const TCadPoint3D& place, const QString& link = u"LINK=1;GHn=F"_qs) {
        return on("EGDE_opis", Named(handle, Text(u"12/3"_qs, place), link));
    };
    const QString parcel = u"KOD=EGDE"_qs;
    // These outlines are shared by the cases, while label() makes a new label for each, so a LINK
    // that one case changes doesn't reach the next. The first two have the same handle 1 and so
    // don't meet in one drawing.
    const auto building = on("EGBU", Named(u"1"_qs, Square(50, 0, 6), u"KOD=EGBU"_qs)),
               original = on("EGDE", Named(u"1"_qs, Square(30, 0, 20), parcel)),
               around = on("EGDE", Named(u"2"_qs, Square(0, 0, 20), parcel)),
               later = on("EGDE", Named(u"3"_qs, Square(30, 0, 20), parcel));
    const auto small = [&](const char* handle, double x) {
        return on("EGDE", Named(handle, Square(x, 0, 6), parcel + u";startObiekt=2026-05-06T10:00:07"_qs));
    };
    // The handle serves as the layer name as well, so each of these buildings lies on a layer of
    // its own.
    const auto ofSameCommand = [&](const char* handle) {
        return on(handle, Named(handle, Square(60, 0, 6), u"KOD=EGBU;startObiekt=2026-05-06T10:00:07"_qs));
    };
    // The label stands at height 9, above a parcel that ends at 6, so it lies in nothing. GOb
    // repeats the startObiekt of the small parcels and is what can lead it back to one.
    const auto beside = [&](const char* handle, double x) {
        return label(handle, {x + 3, 9}, u"LINK=1;GOb=2026-05-06T10:00:07;GHn=F"_qs);
    };
    const auto known = on("EGDE", Named(u"2"_qs, Square(0, 0, 20), parcel + u";idIIP=(lokalnyId=a)"_qs));
    // It runs just below the text from 5 to 8 and then on to (35, 5), inside the original. A label
    // in another parcel is thereby tied to the original again.
    const auto leader = Line({{5, 4.8}, {8, 4.8}, {35, 5}});
    // The entity under test has to be the last in its drawing, as its LINK alone is compared with
    // owner. With GHn=4 on handle 4 the label was moved and stays with 1, though it lies in 2.
    // With GHn=F on the same handle, and a label already in the original, it goes to 2.
    const struct {
        const char* name;
        std::vector<Ref<CmEntity>> drawing;
        const char* owner;  // of the last label
    } cases[] = {
        {"a building has the handle", {building, around, label(u"3"_qs, {5, 5})}, "2"},
        {"a building has the handle, and the label is older than its note",
         {building, around, label(u"3"_qs, {5, 5}, u"LINK=1"_qs)},
         "2"},
        {"one far away has the handle, and the label is older than its note",
         {on("EGDE", Named(u"1"_qs, Square(200, 0, 20), parcel)), known, label(u"3"_qs, {5, 5}, u"LINK=1"_qs)},
         "2"},
        {"a later one has the handle", {around, later, label(u"4"_qs, {5, 5}, u"LINK=3;GHn=F"_qs)}, "2"},
        {"that of the other stands",
         {original, label(u"0"_qs, {35, 5}, u"LINK=1;GHn=0"_qs), around, label(u"4"_qs, {5, 5})},
         "2"},
        {"that of the other stands, and both are older than their notes",
         {original, label(u"0"_qs, {35, 5}, u"LINK=1"_qs), around, label(u"4"_qs, {6, 4}, u"LINK=1"_qs)},
         "2"},
        {"the register knows it", {original, label(u"F"_qs, {35, 5}), known, label(u"10"_qs, {5, 5})}, "2"},
        {"a pasted label names the other",
         {original, around, label(u"3"_qs, {35, 5}, u"LINK=2;GHn=F"_qs), label(u"4"_qs, {5, 5})},
         "2"},
        {"beside a line",
         {building, on("EGDE", Named(u"2"_qs, Line({{0, 4}, {20, 4}}), parcel)), label(u"3"_qs, {5, 5})},
         "2"},
        {"beside its object, which came with it", {original, small("2", 0), beside("3", 0)}, "2"},
        {"beside its object, as old as others",
         {original, small("2", 0), ofSameCommand("4"), ofSameCommand("5"), ofSameCommand("6"), beside("7", 0)},
         "2"},
        {"beside its object, whose handle it has here",
         {original, small("2", 0), label(u"3"_qs, {3, 9}, u"LINK=3;GOb=2026-05-06T10:00:07;GHn=F"_qs)},
         "2"},
        {"copied alone", {small("1", 30), label(u"2"_qs, {33, 3}, {}), around, beside("4", 3)}, "2"},
        {"copied alone, and the other with its label, too",
         {small("1", 30), around, small("3", 60), beside("4", 60), beside("5", 3)},
         "2"},
        {"copied alone before both were pasted",
         {original, small("3", 60), beside("4", 60), around, beside("5", 3)},
         "2"},
        {"copied after it was pasted before its object",
         {original, beside("2", 0), small("3", 0), small("4", 60), beside("5", 60)},
         "4"},
        {"that was pasted twice", {original, small("2", 0), beside("3", 0), small("4", 9), beside("5", 9)}, "4"},
        {"left behind when its object was deleted, which had been copied",
         {small("2", 0), on("EGDE", Named(u"3"_qs, Square(30, 0, 9), parcel)),
          label(u"F"_qs, {3, 9}, u"LINK=1;GOb=2026-05-06T10:00:07;GHn=F"_qs)},
         "1"},
        {"moved, not copied", {original, around, label(u"4"_qs, {5, 5}, u"LINK=1;GHn=4"_qs)}, "1"},
        {"moved beside another label of its object",
         {original, label(u"3"_qs, {35, 5}, u"LINK=1;GHn=3"_qs), around, label(u"4"_qs, {6, 4}, u"LINK=1;GHn=4"_qs)},
         "1"},
        {"moved into an unlabelled copy",
         {small("1", 30), label(u"2"_qs, {33, 3}, u"LINK=1;GHn=2"_qs), small("3", 0),
          label(u"4"_qs, {3, 3}, u"LINK=1;GHn=4"_qs)},
         "1"},
        {"in its own object", {original, around, label(u"3"_qs, {35, 5})}, "1"},
        {"led back by a leader", {original, around, on("EGDE", leader), label(u"4"_qs, {5, 5})}, "1"},
        {"in one that has a label", {original, around, label(u"3"_qs, {9, 9}, {}), label(u"4"_qs, {5, 5})}, "1"},
        {"pasted before its object", {original, label(u"15"_qs, {5, 5})}, "16"},
    };
    for (const auto& c : cases) {
        const auto entities = Entities(c.drawing);
        // The one case of two entities gets its parcel only now, behind the label. The list in the
        // case is left as it is, so its last element is still the label.
        if (c.drawing.size() == 2) entities->AddObject(on("EGDE", Named(u"16"_qs, Square(0, 0, 20), parcel)));
        // The second run meets the links that the first one wrote and must leave them alone; a
        // rule that looks only at the old LINK could change its mind there.
        for (int i = 0; i < 2; ++i) {  // as an export does
            SeparateCopies(*entities);
            EXPECT_EQ(misc::GetXDataValue(c.drawing.back()->Get_XDataString(), u"LINK"), c.owner) << c.name;
        }
    }
}

TEST_F(Objects, CopiesAreMarkedWhenTheirOriginalIsDrawnAnew) {
    const QString building = u"KOD=EGBU;idIIP=(lokalnyId=b);GIm=a;GHn="_qs;
    const auto original = Named(u"5"_qs, Square(0, 0, 9), building + u'5');
    // The entities 4 and 6 carry the same identifier and each its own handle, but 4 is lower than
    // the 5 of the original and 6 higher: only the later one counts as a copy. 7 has no identifier
    // and is known by GHn=5. 8 notes 5 as well, but its handle is passed as the second argument
    // and it stays unmarked.
    const auto drawing = Entities({Named(u"4"_qs, Square(20, 0, 9), building + u'4'),
                                   // the host let this one note its own handle
                                   Named(u"6"_qs, Square(40, 0, 9), building + u'6'),
                                   Named(u"7"_qs, Square(60, 0, 9), u"KOD=EGBU;GIm=a;GHn=5"_qs),
                                   Named(u"8"_qs, Square(0, 0, 5), building + u'5')});
    QStringList marked;
    // Asking IsCopy of what was returned checks the mark itself and not only that the entity is in
    // the result.
    for (const auto& copy : MarkCopiesOf({original}, {u"8"_qs}, *drawing))
        if (IsCopy(*copy)) marked << copy->Get_Handle();
    EXPECT_EQ(marked.join(u','), u"6,7"_qs);
}

TEST_F(Objects, ACopyKeepsItsPartsWhenItsOriginalIsDeleted) {
    const QString building = u"KOD=EGBU"_qs, ofDeleted = u"LINK=5"_qs;
    // Nothing has the handle 5 any more. Square 11 has a higher handle and takes part 12, which
    // lies in it, and also 13, which lies outside. Square 1 has a lower one and can't be a copy of
    // 5, so part 6 keeps its dead link although it lies inside.
    const auto entities =
        Entities({Named(u"1"_qs, Square(0, 0, 10), building),
                  Named(u"6"_qs, Square(2, 2, 3), ofDeleted),  // left over in an older object
                  Named(u"11"_qs, Square(50, 0, 10), building), Named(u"12"_qs, Square(52, 2, 3), ofDeleted),
                  Named(u"13"_qs, Square(70, 0, 5), ofDeleted)});
    GiveLonePartsToCopies(*entities);
    QStringList links;
    for (const auto& entity : *entities) links << misc::GetXDataValue(entity->Get_XDataString(), u"LINK");
    EXPECT_EQ(links.join(u','), u",5,,11,11"_qs);
}

TEST_F(Objects, APartThatWasCopiedAloneBelongsToWhatItLiesIn) {
    const QString building = u"KOD=EGBU"_qs, hole = u"LINK=5;GIm=a;GHn=6"_qs;
    // All four holes name 5 and note 6, so 6 is the original and the others are copies. 7 lies in
    // 5 and keeps it, and 8 lies in 1 and changes over. 9 lies in nothing: its link becomes a
    // question mark, so it no longer claims to belong to 5.
    const auto entities =
        Entities({Named(u"1"_qs, Square(0, 0, 10), building), Named(u"5"_qs, Square(50, 0, 10), building),
                  Named(u"6"_qs, Square(51, 1, 2), hole), Named(u"7"_qs, Square(55, 5, 2), hole),
                  Named(u"8"_qs, Square(3, 3, 2), hole), Named(u"9"_qs, Square(70, 0, 2), hole)});
    GiveLonePartsToCopies(*entities);
    QStringList links;
    for (const auto& entity : *entities) links << misc::GetXDataValue(entity->Get_XDataString(), u"LINK");
    EXPECT_EQ(links.join(u','), u",,5,5,1,?"_qs);
}

TEST_F(Objects, APartFromAnotherDrawingFollowsItsOwnObject) {
    const QString fence = u"KOD=OTOO"_qs, ofFirst = u"LINK=1"_qs;
    // Neither part lies in an outline, so containment decides nothing. Part 2 is 500 away from 1
    // and still keeps it, while 12 leaves 1, which is 920 away, for 11 close by.
    const auto entities =
        Entities({Named(u"1"_qs, Square(0, 0, 10), fence), Named(u"2"_qs, Square(500, 0, 10), ofFirst),
                  Named(u"11"_qs, Square(900, 0, 10), fence), Named(u"12"_qs, Square(920, 0, 10), ofFirst)});
    GiveLonePartsToCopies(*entities);
    EXPECT_EQ(misc::GetXDataValue(entities->Item(1)->Get_XDataString(), u"LINK"), u"1"_qs);
    EXPECT_EQ(misc::GetXDataValue(entities->Item(3)->Get_XDataString(), u"LINK"), u"11"_qs);
}

TEST_F(Objects, WhatIsPastedNamesWhatCameWithIt) {
    // Named is the whole attribute string expected afterwards. GIm tells which entities came
    // together, and a reference is looked up among their GHn: building 7 names parcel 3 of batch
    // b, which is now 6, so 3 becomes 6. Its address 5 has no partner in b and becomes 0. Where
    // two points note 10, parcel E takes D, which lies on its corner, and not F in its middle.
    const struct {
        const char *Handle, *Attributes;
        Ref<ICadModelEntity> Shape;
        const char* Named;
    } cases[] = {
        {"3", "KOD=EGDE;GIm=a;GHn=3", Square(0, 0, 60), "KOD=EGDE;GIm=a;GHn=3"},
        {"4", "KOD=EGBU;dzialkaZabudowana=3;GIm=a;GHn=4", Square(30, 5, 5), "KOD=EGBU;dzialkaZabudowana=3;GIm=a;GHn=4"},
        {"5", "LINK=4;GIm=a;GHn=5", Text(u"g"_qs, {32, 8}), "LINK=4;GIm=a;GHn=5"},
        {"6", "KOD=EGDE;GIm=b;GHn=3", Square(0, 0, 50), "KOD=EGDE;GIm=b;GHn=6"},
        {"7", "KOD=EGBU;dzialkaZabudowana=3;adresBudynku=5;GIm=b;GHn=4",
         Square(5, 5, 10),  // the address was left behind
         "KOD=EGBU;dzialkaZabudowana=6;adresBudynku=0;GIm=b;GHn=7"},
        {"8", "LINK=4;GIm=b;GHn=6", Text(u"m2"_qs, {8, 8}), "LINK=7;GIm=b;GHn=8"},
        {"9", "LINK=6", Line({{8, 8}, {9, 12}}), "LINK=8"},  // a leader that was drawn later
        {"A", "LINK=4", Text(u"g"_qs, {33, 8}), "LINK=4"},
        {"B", "KOD=EGDE;GIm=c;GHn=D", Square(100, 0, 60), "KOD=EGDE;GIm=c;GHn=B"},
        {"C", "KOD=EGBU;dzialkaZabudowana=D;GIm=c;GHn=C",  // it has its old handle by chance
         Square(110, 5, 5), "KOD=EGBU;dzialkaZabudowana=B;GIm=c;GHn=C"},
        {"D", "KOD=EGPG;GIm=c;GHn=10", Line({{260, 60}, {260, 61}}), "KOD=EGPG;GIm=c;GHn=D"},
        {"E", "KOD=EGDE;punktGranicyDzialki=10;GIm=c;GHn=11", Square(200, 0, 60),
         "KOD=EGDE;punktGranicyDzialki=D;GIm=c;GHn=E"},
        {"F", "KOD=EGPG;GIm=c;GHn=10",  // copied there once more, to the middle of the parcel
         Line({{220, 20}, {220, 21}}), "KOD=EGPG;GIm=c;GHn=F"},
        {"12", "LINK=3", Text(u"1"_qs, {505, 5}), "LINK=13"},  // some hosts paste the newest first
        {"13", "KOD=EGDE;GIm=e;GHn=3", Square(500, 0, 60), "KOD=EGDE;GIm=e;GHn=13"},
        {"14", "LINK=5A;GHn=5B", Text(u"2"_qs, {600, 80}), "LINK=16;GHn=5B"},  // nobody has that handle here
        {"15", "LINK=5A;GHn=15", Text(u"2"_qs, {600, 80}), "LINK=5A;GHn=15"},  // its object was deleted
        {"16", "KOD=EGDE;GIm=e;GHn=5A", Square(600, 0, 60), "KOD=EGDE;GIm=e;GHn=16"},
        // most of an import was cut out and inserted again; its parcel 20 was drawn by hand
        {"20", "KOD=EGDE", Square(300, 0, 60), "KOD=EGDE"},
        {"21", "KOD=EGBU;dzialkaZabudowana=22;GIm=d;GHn=21", Square(405, 5, 5),
         "KOD=EGBU;dzialkaZabudowana=31;GIm=d;GHn=21"},
        {"31", "KOD=EGDE;GIm=d;GHn=22", Square(400, 0, 60), "KOD=EGDE;GIm=d;GHn=22"},
        {"32", "KOD=EGBU;dzialkaZabudowana=20;GIm=d;GHn=23", Square(310, 5, 5),
         "KOD=EGBU;dzialkaZabudowana=20;GIm=d;GHn=23"}};
    // The whole table goes into one drawing before the call, because references cross the batches
    // and some point to entities further down.
    const auto drawing = Entities({});
    for (const auto& [handle, attributes, shape, named] : cases) drawing->AddObject(Named(handle, shape, attributes));
    NameWhatWasPasted(*drawing);
    // Full strings are compared, so a changed order of keys or a rewritten note fails as well,
    // also on entities that were to stay untouched.
    for (int i = 0; const auto& one : cases) EXPECT_EQ(drawing->Item(i++)->Get_XDataString(), QString(one.Named));
}

TEST_F(Objects, WhatWasDrawnByHandNamesWhatWasImportedAlsoWherePasted) {
    const auto imported = Named(u"1"_qs, Square(0, 0, 60), u"KOD=EGDE;GIm=a;GHn=1"_qs);
    const auto drawn = Named(u"2"_qs, Square(60, 0, 60), u"KOD=EGDE"_qs);
    // It reaches from 57 to 66 and so lies across the border at 60 between both parcels; its place
    // doesn't favour either.
    const auto building = Named(u"3"_qs, Square(57, 5, 9), u"KOD=EGBU"_qs);
    const auto drawing = Entities({imported, drawn, building});
    // The drawn parcel and the building have no GIm or GHn of their own to be found by. This has
    // to run while the handles are still the old ones, before the loop below renames them.
    for (const auto& parcel : {drawn, imported}) NoteTogether(*building, *parcel, *drawing);
    building->Set_XDataString(building->Get_XDataString() + u";dzialkaZabudowana=2|1"_qs);
    // Acts as the paste: the handles 1, 2 and 3 become 11, 12 and 13, while the attributes still
    // name the old ones. The reference 2|1 must then read 12|11, in the same order.
    for (const auto& entity : *drawing) entity->Set_Handle(u"1"_qs + entity->Get_Handle());
    NameWhatWasPasted(*drawing);
    EXPECT_EQ(misc::GetXDataValue(building->Get_XDataString(), u"dzialkaZabudowana"), u"12|11"_qs);
}

TEST_F(Objects, ABuildingWithBlocksShowsNoFloors) {
    const QString attributes = u"klasaWgPKOB=m;liczbaKondygnacjiNadziemnych=3"_qs;
    // The handle 1A is the beginning of 1AB, so a block that names 1AB would also be counted for
    // the other building if handles were compared by their start.
    const auto with = Named(u"1AB"_qs, Square(0, 0, 10)), without = Named(u"1A"_qs, Square(0, 0, 10));
    // The block sticks out of the outline by 0.05. The two expectations also go through both
    // overloads, one that is given the drawing and one that is given the blocks gathered
    // beforehand.
    const auto entities = Entities({with, without, Named({}, Square(-0.05, 0, 5), u"egb:budynekZBlokiemBud=1AB"_qs)});
    EXPECT_EQ(BuildObjectLabelText(attributes, u"EGB_Budynek"_qs, entities.get(), with.get()), u"m"_qs);
    EXPECT_EQ(BuildObjectLabelText(attributes, u"EGB_Budynek"_qs, BuildingBlocks(*entities), *without), u"m3"_qs);
}

TEST_F(Objects, IdentifiersTakeTheirForms) {
    const QString guid = u"0a1b2c3d-0000-1111-2222-333344445555"_qs;
    // The three parts stand here as id, namespace and version, and the result must have the
    // namespace first. The version holds a blank and a colon, which a GML identifier takes as an
    // underscore and a hyphen: 2020 10:30 becomes 2020_10-30.
    const QString attributes = u"idIIP=(bt:lokalnyId=%1;bt:przestrzenNazw=PL.1;bt:wersjaId=2020 10:30)"_qs.arg(guid);
    EXPECT_EQ(MakeIdentifierFromAttributes(attributes), u"PL.1:%1:2020 10:30"_qs.arg(guid));
    // Goes before the next call, whose attributes have the prefix ges: in place of bt:. They are
    // replaced in a copy, since replace() changes the string it is called on.
    SetGesutSchemaVersion(3);
    const QString gmlId = MakeGmlIdFromAttributes(QString(attributes).replace(u"bt:"_qs, u"ges:"_qs));
    EXPECT_EQ(gmlId, u"PL.1_%1_2020_10-30"_qs.arg(guid));
    // The URN keeps namespace and identifier and drops the version.
    EXPECT_EQ(GmlIdToPzgikUrn(gmlId), u"urn:pzgik:id:PL.1:%1"_qs.arg(guid));
    EXPECT_EQ(ExtractGuidFromGmlId(gmlId), guid);
    // There is no GUID in the middle of this one, so it comes back unchanged. In the line after it
    // the identifier is missing, and no GML id is made from a namespace alone.
    EXPECT_EQ(GmlIdToPzgikUrn(u"abcde_123_v"_qs), u"abcde_123_v"_qs);
    EXPECT_EQ(MakeGmlIdFromAttributes(u"bt:przestrzenNazw=PL.1"_qs), QString());
}

TEST_F(Objects, SymbolsOfOneProducerAreTurnedThereAndBack) {
    const auto upright = Symbol(u"A"_qs, {1, 2}),
               light = Named({}, Symbol(u"B"_qs, {1, 2}), u"a=1;rodzajUrzadz=sygnalizatorSwietlny"_qs);
    light->Set_Rotation(1);
    const auto entities = Entities({upright, light});
    // The call with 3 must do nothing. If it turned the symbols as the one with 4 does, the angles
    // below would be half a turn and not a quarter.
    AdjustSymbolOrientation(3, *entities, kBeforeWriting);
    AdjustSymbolOrientation(4, *entities, kBeforeWriting);
    EXPECT_DOUBLE_EQ(upright->Get_Rotation(), std::numbers::pi / 2);
    EXPECT_DOUBLE_EQ(light->Get_Rotation(), 1 + std::numbers::pi / 2);
    // The way back takes off the same quarter. The first angle returns to exactly 0, while the
    // second passes through a sum that can be rounded and is compared with a tolerance.
    AdjustSymbolOrientation(4, *entities, kAfterReading);
    EXPECT_EQ(upright->Get_Rotation(), 0);
    EXPECT_DOUBLE_EQ(light->Get_Rotation(), 1);
}

TEST_F(Objects, ASplitSharesOutWhatBelongedToTheWhole) {
    // Both halves start with this string. S9 isn't in the drawing, so no place can be found for it
    // and it has to stay in the shorter half's list.
    const QString whole = u"KOD=W;idIIP=(id=7);rodzajPunkt=S1|S2|S9;$geom"_qs;
    const auto shorter = Named(u"A"_qs, Line({{0, 0}, {10, 0}}), whole),
               longer = Named(u"B"_qs, Line({{10, 0}, {40, 0}}), whole);
    // It lies 0.25 off the longer line and goes over to it, while S1 at 0.35 is too far away and
    // stays listed with A.
    const auto onLonger = Named(u"S2"_qs, Symbol(u"H"_qs, {20, 0.25}));
    const auto stays = Named(u"T1"_qs, Text(u"w"_qs, {5, 1}), u"LINK=A"_qs),
               moves = Named(u"T2"_qs, Text(u"w"_qs, {30, 1}), u"LINK=A"_qs);
    // It stands on the shorter half, yet its reference goes to B: it follows the longer half,
    // which keeps the identifier, and not its place. Both mentions of A have to change.
    const auto device = Named(u"D"_qs, Point({1, 0}), u"ges:obiekt=A|A"_qs);
    const auto entities =
        Entities({shorter, longer, Named(u"S1"_qs, Symbol(u"H"_qs, {20, 0.35})), onLonger, stays, moves, device});

    // The result holds just the entities whose attributes changed. The label that stays and the
    // two symbols aren't among them, as only the lists that name the symbols were altered.
    EXPECT_EQ(UpdateLinksAfterSplit(*entities, u"A"_qs, shorter, longer), (EntityList{shorter, longer, moves, device}));
    EXPECT_EQ(shorter->Get_XDataString(), u"KOD=W;rodzajPunkt=S1|S9"_qs);
    EXPECT_EQ(longer->Get_XDataString(), u"KOD=W;idIIP=(id=7);rodzajPunkt=S2;$geom"_qs);
    EXPECT_EQ(stays->Get_XDataString(), u"LINK=A"_qs);
    EXPECT_EQ(device->Get_XDataString(), u"ges:obiekt=B|B"_qs);

    EntityList related;
    // The symbol is found through rodzajPunkt and the text through its LINK. The device names B,
    // too, but under ges:obiekt, which makes it neither a part of the line nor something with an
    // owner.
    EXPECT_EQ(CollectRelatedEntities(*entities, longer, related), 2);
    EXPECT_EQ(related, (EntityList{onLonger, moves}));
    EXPECT_EQ(FindOwnerEntity(*onLonger, *entities), longer);
    EXPECT_FALSE(FindOwnerEntity(*device, *entities));
}

TEST_F(Objects, AnEscarpmentFallsIntoBottomAndTop) {
    // The markers are the corners (0, 0) and (20, 0). In the outline they are its last and first
    // vertex, so the edge between them is the one that closes it.
    const QString markers = u"koniecGorySkarpy=0 0;poczatekGorySkarpy=20 0"_qs;
    TCadPoint3DArray first, second;
    // The sign mirrors the outline and with it the direction in which it turns. The first line
    // must be the marked edge both times, the second the two vertices that remain, in the order of
    // the outline.
    for (const double side : {1, -1}) {
        const auto outline = Line({{20, 0}, {20, 3 * side}, {0, 3 * side}, {0, 0}}, true);
        EXPECT_EQ(SplitEscarpmentOutline(*Named({}, outline, markers), first, second), kEscarpmentSplit);
        EXPECT_THAT(first, ElementsAre(P{0, 0}, P{20, 0}));
        EXPECT_THAT(second, ElementsAre(P{20, 3 * side}, P{0, 3 * side}));
    }
    // This square has a vertex at (0, 0) but none at (20, 0): one marker that fits isn't enough.
    EXPECT_EQ(SplitEscarpmentOutline(*Named({}, Square(0, 0, 5), markers), first, second), kMarkersNotOnOutline);
    EXPECT_EQ(SplitEscarpmentOutline(*Named({}, Point({}), markers), first, second), kNoOutline);
    EXPECT_EQ(SplitEscarpmentOutline(*Square(0, 0, 5), first, second), kNoMarkers);
}

// Four letters of height 1 are 3 long.
TEST_F(Objects, TextsTakeTheirLeadersOutOfTheDrawing) {
    // Each text tests another tie: the first has a line that runs along it, the second is named by
    // the LINK of one, and the third names one itself through LOD.
    const auto along = Named(u"1"_qs, Text(u"abcd"_qs, {0, 0})), linked = Named(u"2"_qs, Text(u"abcd"_qs, {100, 0}));
    const auto naming = Named(u"3"_qs, Text(u"abcd"_qs, {200, 0}), u"LOD=C"_qs);
    const auto symbol = Named(u"4"_qs, Symbol(u"S"_qs, {200, 0}));
    // The text is now an attribute of the symbol and not an entity of the drawing, so it is found
    // only if the symbols are searched as well.
    symbol->GetAttributes()->AddObject(naming);
    // Line A runs below the first text from 0 to 3 and then has an arm, so it is a leader. X is
    // too long with its 6 units, and Y has the right length but no arm; both stay lines.
    const auto entities = Entities(
        {Named(u"X"_qs, Line({{-1.5, -0.2}, {4.5, -0.2}})), along,
         Named(u"A"_qs, Line({{-5, -5}, {0, -0.2}, {3, -0.2}})), Named(u"Y"_qs, Line({{0, -0.1}, {3, -0.1}})), linked,
         symbol, Named(u"B"_qs, Line({{7, 7}, {8, 9}}), u"LINK=2"_qs), Named(u"C"_qs, Line({{1, 50}, {2, 60}}))});
    ResolveTextLinks(*entities);
    // A, B and C are gone from the drawing, each now held by its text. The text 3 isn't listed,
    // since it lies within symbol 4.
    EXPECT_EQ(Handles(*entities), "X 1 Y 2 4");
    EXPECT_EQ(along->GetDestinationPoint(), (P{-5, -5}));
    EXPECT_EQ(linked->Get_Leader()->Get_Handle(), u"B"_qs);
    // The line was drawn from (1, 50) to (2, 60), and its second end is the one farther from the
    // text at (200, 0). It comes first now, as the far end of A does above.
    EXPECT_EQ(naming->Get_Leader()->Get_Vertex(0), (P{2, 60}));
}

TEST_F(Objects, ATextTakesTheLeaderThatRunsAlongItThoughItNamesAnother) {
    // An empty leader means that the text must end up without one. Text 1 has moved 90 up and
    // keeps its leader through the link alone; 3 and 9 take the line under them, although it names
    // another text.
    const struct {
        const char *text, *leader;
        double x, y = 0;
    } texts[] = {{"1", "2", 0, 90},  // moved since
                 {"3", "4", 50},     // its copy
                 {"7", "6", 80},     // written anew, where one was erased
                 {"9", "8", 20},     // pasted, and its leader names one that stands here
                 {"A", "", 0, 50},   // that one
                 {"B", "D", 100}};   // the first try was broken off
    // The broken-off try names B and runs below it, too, and comes first in the drawing. It has no
    // arm, so D must still win over it.
    const auto entities = Entities({Named(u"C"_qs, Line({{100, -0.2}, {103, -0.2}}), u"LINK=B"_qs)});
    // Each leader has a handle, a start and the text it names. The start is an int, and adding 0.
    // or 3. makes it a double, as a brace list doesn't allow the narrowing.
    for (const auto& [handle, x, link] :
         {std::tuple("2", 0, "1"), {"4", 50, "1"}, {"6", 80, "5"}, {"8", 20, "A"}, {"D", 100, "B"}})
        entities->AddObject(Named(handle, Line({{x + 0., -0.2}, {x + 3., -0.2}, {x + 9., 9}}), u"LINK="_qs + link));
    for (const auto& t : texts) entities->AddObject(Named(t.text, Text(u"abcd"_qs, {t.x, t.y})));
    ResolveTextLinks(*entities);
    for (const auto& t : texts) {
        const auto text = As<ICadModelTextEntity>(FindEntityByHandle(*entities, t.text, true));
        // A text without a leader is read as an empty string, so the absence in the row of A is
        // compared like any handle.
        EXPECT_EQ(text->Get_Leader() ? text->Get_Leader()->Get_Handle() : QString(), t.leader) << t.text;
    }
}

}  // namespace
}  // namespace cad::test
