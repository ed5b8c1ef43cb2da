#pragma once
#include "APPS/Fieldor/exchange/points/CadastreFormats.h"
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QLineEdit;

namespace fieldor {

class Session;

// "Eksport punktów w formacie Geo-Info": what that system keeps with every point.
class TDlgExportGeoInfo : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgExportGeoInfo(Session& session);
    std::optional<GeoInfoPoint> Ask();  // nothing: cancelled

private:
    Session& fSession;
    int fNumbersOf = 0;  // the job's number
    QCheckBox* UseCode;
    QLineEdit *Kod, *Numer_operatu, *Polozenie, *Metoda_pozyskania_danych, *Info_o_wspolrzednych, *Numer_arkusza_ew,
        *Numer_obrebu;
};

}  // namespace fieldor
