#include "APPS/Morvel/gml/Edition.h"

#include <algorithm>

#include "COMMON/Misc/attributes/Gml.h"

namespace morvel {
namespace {

constexpr QStringView kDirected2015[] = {u"KTOK06", u"EGBS10", u"EGBP15"},
                      kDirected2021[] = {u"EGBS", u"OTBS", u"OTKS"};
constexpr QStringView kWalls2015[] = {u"BUIB02_02", u"BUUD02_02", u"BUUT04", u"BUUT05_02"}, kWalls2021[] = {u"OTDN"};

// clang-format off
constexpr GmlEdition kEditions[] = {
    {1, 2013, u"KR_ObiektKarto", u"KR_Etykieta", u"obiektPrzedstawiany1",
     u"EGBB01", u"budynekZElementamiTrwaleZwiazanymi", u"budynekZWyodrebnionymBlokiemBudynku", {}, {}},
    {2, 2015, u"KR_ObiektKarto", u"KR_Etykieta", u"obiektPrzedstawiany",
     u"EGBB01", u"budynekZElementamiTrwaleZwiazanymi", u"budynekZWyodrebnionymBlokiemBudynku", kDirected2015, kWalls2015},
    {3, 2021, u"PrezentacjaGraficzna", u"Etykieta", u"obiektPrzedstawiany",
     u"EGBU", u"budynekZElementamiZwiazanymi", u"budynekZBlokiemBud", kDirected2021, kWalls2021}};

// In the order of their declarations in a file.
constexpr GmlFamily kFamilies[] = {
    {{u"PKP"}, 2013, 2021, u"pkp", u"urn:pkp:specyfikacje:gmlas:bazaObiektowKolejowych:1.0", {}},
    {{u"USR"}, 2013, 2021, u"usr", u"urn:norvik:specyfikacje:gmlas:bazaObiektowUzytkownika:1.0", {}},
    {{u"BDOT500"}, 2013, 2015, u"bdz", u"urn:gugik:specyfikacje:gmlas:bazaDanychObiektowTopograficznych500:1.0",
     {u"BDZ_BDOT500.xsd", u"BDOT500.xsd"}},
    {{u"BDOT500"}, 2021, 2021, u"ot", u"bazaDanychObiektowTopograficznych500:1.0",
     {u"BDOT500.XSD", u"BDOT500-1.3.XSD"}},
    {{u"GESUT"}, 2013, 2015, u"ges", u"urn:gugik:specyfikacje:gmlas:geodezyjnaEwidencjaSieciUzbrojeniaTerenu:1.0",
     {u"GES_GESUT.xsd", u"GESUT.xsd"}},
    {{u"GESUT"}, 2021, 2021, u"ges", u"geodezyjnaEwidencjaSieciUzbrojeniaTerenu:1.0", {u"GESUT.XSD", u"GESUT_1.3.XSD"}},
    {{u"EGiB"}, 2013, 2015, u"egb", u"urn:gugik:specyfikacje:gmlas:ewidencjaGruntowBudynkow:1.0",
     {u"EGB_EGiB.xsd", u"EGB_OgolnyObiekt.xsd"}},
    {{u"EGiB"}, 2021, 2021, u"egb", u"ewidencjaGruntowIBudynkow:1.0", {u"EGIB.XSD", u"EGIB_1.7.XSD"}},
    {{u"PRG"}, 2013, 2021, u"prg", u"urn:gugik:specyfikacje:gmlas:panstwowyRejestrGranic:1.0", {u"PRG.xsd", u"PRG.xsd"}},
    {{u"BDSOG", u"PRPOG"}, 2013, 2021, u"os", u"urn:gugik:specyfikacje:gmlas:osnowaGeodezyjna:1.0",
     {u"OS_Osnowa.xsd", u"OS_Osnowa.xsd"}}};
// clang-format on

constexpr struct {
    QStringView Prefix, Name;
} kCommonNamespaces[] = {
    {u"gml", u"http://www.opengis.net/gml/3.2"},   {u"gml", u"http://www.opengis.net/gml"},
    {u"xlink", u"http://www.w3.org/1999/xlink"},   {u"xsi", u"http://www.w3.org/2001/XMLSchema-instance"},
    {u"gco", u"http://www.isotc211.org/2005/gco"}, {u"gmd", u"http://www.isotc211.org/2005/gmd"},
    {u"gsr", u"http://www.isotc211.org/2005/gsr"}, {u"gss", u"http://www.isotc211.org/2005/gss"},
    {u"gts", u"http://www.isotc211.org/2005/gts"}, {u"bt", u"urn:gugik:specyfikacje:gmlas:modelPodstawowy:1.0"}};

}  // namespace

const GmlEdition& GmlEdition::The() {
    return kEditions[std::clamp(std::abs(misc::SharedAttributeSettings().GesutSchemaVersion), 1, 3) - 1];
}

bool GmlFamily::IsIn(const QString& families) const {
    return std::ranges::any_of(Tokens, [&](QStringView token) { return !token.isEmpty() && families.contains(token); });
}

std::span<const GmlFamily> GmlFamilies() { return kFamilies; }

const GmlFamily* FindGmlFamily(QStringView prefix) {
    for (const GmlFamily& family : kFamilies)
        if (family.Prefix == prefix && family.IsOf(GmlEdition::The())) return &family;
    return nullptr;
}

QStringView PrefixOfNamespace(QStringView name) {
    for (const auto& common : kCommonNamespaces)
        if (common.Name == name) return common.Prefix;
    for (const GmlFamily& family : kFamilies)
        if (family.Namespace == name) return family.Prefix;
    return {};
}

QStringView NamespaceOfPrefix(QStringView prefix) {
    for (const auto& common : kCommonNamespaces)
        if (common.Prefix == prefix) return common.Name;
    return {};
}

}  // namespace morvel
