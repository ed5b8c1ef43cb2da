#include <stdexcept>

#include "COMMON/CAD/dxf/DxfFile.h"

namespace cad {
namespace {

// The name of each variable and its groups. A name alone is that of a value which depends on the drawing.
// clang-format off
constexpr std::string_view kHeaderVariables[] = {
    "$ACADVER|  1|AC1015", "$ACADMAINTVER| 70|     6", "$DWGCODEPAGE|  3|ansi_1250",
    "$INSBASE|10|0.000|20|0.000|30|0.000", "$EXTMIN|10|0.000|20|0.000|30|0.000",
    "$EXTMAX|10|100.000|20|100.000|30|100.000", "$LIMMIN|10|0.000|20|0.000", "$LIMMAX|10|100.000|20|100.000",
    "$ORTHOMODE|70|0", "$REGENMODE|70|1", "$FILLMODE|70|1", "$QTEXTMODE|70|0", "$MIRRTEXT|70|0", "$REGENMODE|70|1",
    "$LTSCALE|40|1.000", "$ATTMODE|70|1", "$TEXTSIZE", "$TRACEWID|40|1.000", "$TEXTSTYLE", "$CLAYER", "$CELTYPE",
    "$CECOLOR", "$CELTSCALE", "$DISPSILH|70|0", "$DIMSCALE|40|1.000", "$DIMASZ|40|2.500", "$DIMEXO|40|0.625",
    "$DIMDLI|40|3.750", "$DIMRND|40|0.000", "$DIMDLE|40|0.000", "$DIMEXE|40|1.250", "$DIMTP|40|0.000",
    "$DIMTM|40|0.000", "$DIMTXT|40|2.500", "$DIMCEN|40|2.500", "$DIMTSZ|40|0.000", "$DIMTOL|70|0", "$DIMLIM|70|0",
    "$DIMTIH|70|0", "$DIMTOH|70|0", "$DIMSE1|70|0", "$DIMSE2|70|0", "$DIMTAD|70|1", "$DIMZIN|70|8", "$DIMBLK|1|",
    "$DIMASO|70|1", "$DIMSHO|70|1", "$DIMPOST|1|", "$DIMAPOST|1|", "$DIMALT|70|0", "$DIMALTD|70|3", "$DIMALTF|40|0.039",
    "$DIMLFAC|40|1.000", "$DIMTOFL|70|1", "$DIMTVP|40|0.000", "$DIMTIX|70|0", "$DIMSOXD|70|0", "$DIMSAH|70|0",
    "$DIMBLK1|1|", "$DIMBLK2|1|", "$DIMSTYLE|2|ISO-25", "$DIMCLRD|70|0", "$DIMCLRE|70|0", "$DIMCLRT|70|0",
    "$DIMTFAC|40|1.000", "$DIMGAP|40|0.625", "$DIMJUST|70|0", "$DIMSD1|70|0", "$DIMSD2|70|0", "$DIMTOLJ|70|0",
    "$DIMTZIN|70|8", "$DIMALTZ|70|0", "$DIMALTTZ|70|0", "$DIMUPT|70|0", "$DIMDEC|70|2", "$DIMTDEC|70|2",
    "$DIMALTU|70|2", "$DIMALTTD|70|3", "$DIMTXSTY", "$DIMAUNIT|70|0", "$DIMADEC|70|0", "$DIMALTRND|40|0.000",
    "$DIMAZIN|70|0", "$DIMDSEP|70|44", "$DIMATFIT|70|3", "$DIMFRAC|70|0", "$DIMLDRBLK|1|", "$DIMLUNIT|70|2",
    "$DIMLWD|70|-2", "$DIMLWE|70|-2", "$DIMTMOVE|70|0", "$LUNITS|70|2", "$LUPREC|70|4", "$SKETCHINC|40|1.000",
    "$FILLETRAD|40|0.000", "$AUNITS|70|0", "$AUPREC|70|0", "$MENU|1|.", "$ELEVATION|40|0.000", "$PELEVATION|40|0.000",
    "$THICKNESS|40|0.000", "$LIMCHECK|70|0", "$CHAMFERA|40|0.000", "$CHAMFERB|40|0.000", "$CHAMFERC|40|0.000",
    "$CHAMFERD|40|0.000", "$SKPOLY|70|0", "$TDCREATE|40|2454189.435", "$TDUCREATE|40|2454189.144",
    "$TDUPDATE|40|2454189.578", "$TDUUPDATE|40|2454189.286", "$TDINDWG|40|0.002", "$TDUSRTIMER|40|0.002",
    "$USRTIMER|70|1", "$ANGBASE|50|0.000", "$ANGDIR|70|0", "$PDMODE|70|0", "$PDSIZE|40|0.000", "$PLINEWID|40|0.000",
    "$SPLFRAME|70|0", "$SPLINETYPE|70|6", "$SPLINESEGS|70|8", "$HANDSEED", "$SURFTAB1|70|6", "$SURFTAB2|70|6",
    "$SURFTYPE|70|6", "$SURFU|70|6", "$SURFV|70|6", "$USERI1|70|0", "$USERI2|70|0", "$USERI3|70|0", "$USERI4|70|0",
    "$USERI5|70|0", "$USERR1|40|0.000", "$USERR2|40|0.000", "$USERR3|40|0.000", "$USERR4|40|0.000", "$USERR5|40|0.000",
    "$WORLDVIEW|70|1", "$SHADEDGE|70|3", "$SHADEDIF|70|70", "$TILEMODE|70|1", "$MAXACTVP|70|64",
    "$PINSBASE|10|0.000|20|0.000|30|0.000", "$PLIMCHECK|70|0", "$PEXTMIN|10|1E+20|20|1E+20|30|1E+20",
    "$PEXTMAX|10|-1E+20|20|-1E+20|30|-1E+20", "$PLIMMIN|10|0.000|20|0.000", "$PLIMMAX|10|420.000|20|297.000",
    "$UNITMODE|70|0", "$VISRETAIN|70|1", "$PLINEGEN|70|0", "$PSLTSCALE|70|1", "$TREEDEPTH|70|3020",
    "$CMLSTYLE|2|Standard", "$CMLJUST|70|0", "$CMLSCALE|40|20.000", "$PROXYGRAPHICS|70|1", "$MEASUREMENT|70|1",
    "$CELWEIGHT", "$ENDCAPS|280|0", "$JOINSTYLE|280|0", "$LWDISPLAY|290|1", "$INSUNITS|70|0", "$HYPERLINKBASE|1|",
    "$XEDIT|290|1", "$CEPSNTYPE|380|0", "$PSTYLEMODE|290|1",
    "$FINGERPRINTGUID|2|{524C8FE7-B6E9-4386-8FA1-AF0A208456CC}",
    "$VERSIONGUID|2|{CA070152-80C5-4718-8D81-8BEF97485764}", "$EXTNAMES|290|1", "$PSVPSCALE|40|0.000",
};
// clang-format on

// The first free handle is known only at the end. It takes the place of these characters.
constexpr std::string_view kSeedPlaceholder = "5\r\n1111111111";

}  // namespace

void DxfFile::WriteHeader() {
    fOut.Lines("  0|SECTION|  2|HEADER");
    for (const std::string_view variable : kHeaderVariables) {
        fOut.Lines("9");
        fOut.Lines(variable);
        if (!variable.contains('|')) WriteComputedValue(variable);
    }
    fOut.Lines("  0|ENDSEC");
}

void DxfFile::WriteComputedValue(std::string_view name) {
    if (name == "$TEXTSIZE")
        fOut.Fixed("40", fDocument.GetVariable(u"TEXTSIZE"_qs).toDouble(), 6);
    else if (name == "$TEXTSTYLE")
        fOut.Name("7", fWriter.DxfWriterFontName);
    else if (name == "$CLAYER")
        fOut.Name("8", fDocument.GetVariable(u"CLAYER"_qs).toString());
    else if (name == "$CELTYPE")
        fOut.Name("6", fDocument.GetVariable(u"CELTYPE"_qs).toString());
    else if (name == "$CECOLOR")
        fOut.Integer("62", fDocument.Get_ActiveColor() < 0 ? kByLayer : fDocument.Get_ActiveColor());
    else if (name == "$CELTSCALE")
        fOut.Fixed("40", fDocument.GetVariable(u"CELTSCALE"_qs).toDouble(), 6);
    else if (name == "$DIMTXSTY")
        fOut.Name("7", fWriter.DxfWriterFontName);
    else if (name == "$CELWEIGHT")
        fOut.Integer("370", fWriter.IsDummyDocument ? -1 : fDocument.Get_ActiveLineweight());
    else if (name == "$HANDSEED")
        ReserveHandleSeed();
}

void DxfFile::ReserveHandleSeed() {
    aHandSeedPosition = fOut.Position();
    fOut.Lines(kSeedPlaceholder);
}

void DxfFile::PatchHandleSeed() {
    const QByteArray seed = QByteArray("5\r\n" + NextHandle().toLatin1()).rightJustified(kSeedPlaceholder.size());
    if (seed.size() != std::ssize(kSeedPlaceholder) || !fFile.seek(aHandSeedPosition) ||
        fFile.write(seed) != seed.size())
        throw std::runtime_error("The handle seed could not be written");
}

}  // namespace cad
