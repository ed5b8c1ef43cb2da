#include "COMMON/CAD/standin/core/Products.h"

namespace cad::standin {

const std::vector<Product>& Products() {
    using enum Family;
    static const std::vector<Product> all = {
        {Acad, "AutoCad.Application", "AutoCAD.DDE", "AutoCAD", "18.2", 0, {}, "acad", "AfxMDIFrame"},
        {Acad,
         "AutoCad.Application",
         "AutoCAD.R14.DDE",
         "AutoCAD",
         "14.0",
         0,
         {"SendCommand"},
         "acad14",
         "AfxMDIFrame"},
        {Acad, "ICAD.Application", "", "IntelliCAD", "6.4", 1, {}, "icad", "IntelliCADApplicationWindow"},
        {Ustn, "MicroStationDGN.Application", "Ustn", "MicroStation", "08.11.09.459", 1, {}, "ustn8", "MstnTop"},
        {Ustn, "MicroStationDGN.Application", "Ustn", "MicroStation", "10.16.00.80", 1, {}, "ustn10", "MstnTop"},
        {Ustn, "MicroStation.Application", "Ustn", "MicroStation", "07.01.04.16", 1, {}, "ustn7", "MstnTop"},
        {Tcad, "TurboCAD.Application", "", "TurboCAD", "16.0", 0, {}, "tcad", "TurboCADMainWindow"},
        {Dcad, "DesignCAD.Application", "", "DesignCAD", "20.0", 1, {}, "dcad", "DesignCADMainWindow"},
        {Corel, "CorelDRAW.Application", "", "CorelDRAW", "15.0", 1, {}, "corel", "CorelDRAW"},
    };
    return all;
}

const Product* FindProduct(const QString& key) {
    const auto found = std::ranges::find(Products(), key.toLower(), &Product::key);
    return found == Products().end() ? nullptr : &*found;
}

}  // namespace cad::standin
