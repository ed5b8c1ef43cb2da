/*
 * Turns the name of a receive routine, given as text, into the function to call. The names are
 * compared in full, case included, and an unknown one gives nullptr, so a caller must test the
 * result before calling it.
 */
#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"

namespace fieldor {

ReceiveRoutine FindReceiveRoutine(QByteArrayView name) {
    // Name and function are paired by hand, so a new import can be found only once it is entered
    // here. The order of the entries doesn't matter, as no name occurs twice.
    static constexpr struct {
        QByteArrayView name;
        ReceiveRoutine routine;
    } kRoutines[] = {
        {"ImportATS", ImportATS},
        {"ImportDL100", ImportDL100},
        {"ImportGRE", ImportGRE},
        {"ImportGeneric", ImportGeneric},
        {"ImportGeodat124", ImportGeodat124},
        {"ImportGeodat400", ImportGeodat400},
        {"ImportGeodatJob", ImportGeodatJob},
        {"ImportGif10", ImportGif10},
        {"ImportLeica", ImportLeica},
        {"ImportLeica1600", ImportLeica1600},
        {"ImportLeica307", ImportLeica307},
        {"ImportLeica605", ImportLeica605},
        {"ImportLeicaSprinter", ImportLeicaSprinter},
        {"ImportPavexPsion", ImportPavexPsion},
        {"ImportPentax", ImportPentax},
        {"ImportPentaxOld", ImportPentaxOld},
        {"ImportRec500", ImportRec500},
        {"ImportSCR2", ImportSCR2},
        {"ImportSet4C", ImportSet4C},
        {"ImportTopcon", ImportTopcon},
    };
    for (const auto& known : kRoutines)
        if (known.name == name) return known.routine;
    return nullptr;
}

}  // namespace fieldor
