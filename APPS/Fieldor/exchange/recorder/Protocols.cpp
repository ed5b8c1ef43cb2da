#include "APPS/Fieldor/exchange/recorder/Protocols.h"

namespace fieldor {

ReceiveRoutine FindReceiveRoutine(QByteArrayView name) {
    static constexpr struct {
        QByteArrayView name;
        ReceiveRoutine routine;
    } kRoutines[] = {
        {"ImportATS", ImportATS},
        {"ImportGeneric", ImportGeneric},
        {"ImportGif10", ImportGif10},
        {"ImportLeica", ImportLeica},
        {"ImportLeica1600", ImportLeica1600},
        {"ImportLeica307", ImportLeica307},
        {"ImportLeica605", ImportLeica605},
        {"ImportLeicaSprinter", ImportLeicaSprinter},
        {"ImportPentax", ImportPentax},
        {"ImportPentaxOld", ImportPentaxOld},
        {"ImportRec500", ImportRec500},
        {"ImportTopcon", ImportTopcon},
    };
    for (const auto& known : kRoutines)
        if (known.name == name) return known.routine;
    return nullptr;
}

}  // namespace fieldor
