#include "APPS/Fieldor/exchange/points/windows/GeoInfoExportDialog.h"

#include <QCheckBox>
#include <QLineEdit>

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {

using platform::ModalResult;

TDlgExportGeoInfo::TDlgExportGeoInfo(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgExportGeoInfo"));
    setWindowTitle(QStringLiteral("Eksport punktów w formacie Geo-Info"));
    auto* all = new QVBoxLayout(this);
    auto* rows = new platform::FieldRows;
    all->addLayout(rows);
    const auto edit = [&](const char* name, const char* caption, const char* text) {
        auto* made = new QLineEdit(QString::fromUtf8(text));
        made->setObjectName(QString::fromLatin1(name));
        rows->Row({{QString::fromUtf8(caption), made}});
        return made;
    };
    UseCode = new QCheckBox(QStringLiteral("Użyj kodu punktu lub:"));
    UseCode->setObjectName(QStringLiteral("UseCode"));
    rows->Wide(UseCode);
    Kod = edit("Kod", "* Kod", "EPPGS");
    connect(UseCode, &QCheckBox::toggled, Kod, &QWidget::setHidden);
    Numer_operatu = edit("Numer_operatu", "* Numer operatu (KRG)", "");
    Polozenie = edit("Polozenie", "Położenie", "1");
    Metoda_pozyskania_danych = edit("Metoda_pozyskania_danych", "* Metoda pozysk.danych", "1");
    Info_o_wspolrzednych = edit("Info_o_wspolrzednych", "Info o współrzędnych", "1");
    Numer_arkusza_ew = edit("Numer_arkusza_ew", "Numer arkusza ew", "");
    Numer_obrebu = edit("Numer_obrebu", "Numer obrębu", "");
    edit("Miejscowosc", "* Miejscowość", "");
    edit("Ulica", "* Ulica", "");
    AddButtons(*all, {{QStringLiteral("&OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    all->setSizeConstraint(QLayout::SetFixedSize);
    InitCalcForm(session, *this);
}

std::optional<GeoInfoPoint> TDlgExportGeoInfo::Ask() {
    if (std::exchange(fNumbersOf, fSession.JobNumber()) != fSession.JobNumber()) {
        Numer_operatu->setText(QStringLiteral("Brak danych"));
        for (QLineEdit* number : {Numer_arkusza_ew, Numer_obrebu}) number->setText(QStringLiteral("1"));
    }
    if (ShowModal() != ModalResult::Ok) return {};
    return GeoInfoPoint{.code = UseCode->isChecked() ? std::nullopt : std::optional(Kod->text()),
                        .document = Numer_operatu->text(),
                        .position = Polozenie->text(),
                        .method = Metoda_pozyskania_danych->text(),
                        .coordinates = Info_o_wspolrzednych->text(),
                        .sheet = Numer_arkusza_ew->text(),
                        .precinct = Numer_obrebu->text()};
}

namespace {

const KnownRoutine kKnown[] = {
    {"ExportGeoInfoPoints",
     [](const KnownRoutine::Call& call) {
         if (const auto common = call.session.The<TDlgExportGeoInfo>().Ask())
             SaveFormattedPointFile(call.session, GeoInfoFormat(*common));
     }},
    {"ExportGeoInfoVPoints",
     [](const KnownRoutine::Call& call) { SaveFormattedPointFile(call.session, GeoInfoVFormat()); }},
};

}  // namespace

}  // namespace fieldor
