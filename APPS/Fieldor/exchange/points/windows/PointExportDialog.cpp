#include "APPS/Fieldor/exchange/points/windows/PointExportDialog.h"

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "APPS/Fieldor/exchange/points/windows/FormatLettersDialog.h"
#include "APPS/Fieldor/exchange/points/windows/TypedTextBox.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {

using platform::ModalResult;

namespace {

constexpr int kOwnFormat = 2;

QStringList LineFormats() {
    return {QStringLiteral("%12s %12s %12s %12s"),
            QStringLiteral("%12s %12s %12s"),
            QStringLiteral("%12s %12s %12s %12s %12s"),
            QStringLiteral("%s,%s,%s,%s"),
            QStringLiteral("%s,%s,%s"),
            QStringLiteral("|%12s|%12s|%12s|%12s|"),
            QStringLiteral("|%12s|%12s|%12s|"),
            QStringLiteral("1111%s %12s %12s 80 T"),
            QStringLiteral("%-5.5s       %10.10s  %10.10s     %9.9s"),
            QStringLiteral("%12s %12s %12s %12s %12s 80 N"),
            QStringLiteral("%12s %12s %12s %12s %12s 80 T")};
}

}  // namespace

TDlgExport::TDlgExport(Session& session) : fSession(session) {
    setObjectName(QStringLiteral("DlgExport"));
    setWindowTitle(QStringLiteral("Format eksportu/wydruku"));
    Typ = new platform::RadioGroup(
        QStringLiteral("Format eksportu"),
        {QStringLiteral("Nr X Y H"), QStringLiteral("Nr X Y"), QStringLiteral("Według specyfikacji")});
    Typ->setObjectName(QStringLiteral("Typ"));
    Typ->SetItemIndex(0);
    connect(Typ, &platform::RadioGroup::Chosen, this, [this] { TypClick(); });

    Fmt = new TypedTextBox("Fmt", QStringLiteral("ExportComboFmt"), LineFormats());
    Ctrl = new TypedTextBox("Ctrl", QStringLiteral("ExportComboCtrl"),
                            {QStringLiteral("nxyh"), QStringLiteral("nxy"), QStringLiteral("nyxh"),
                             QStringLiteral("nyx"), QStringLiteral("nxyhk"), QStringLiteral("nxyxy")});
    Naglowek = new TypedTextBox("Naglowek", QStringLiteral("ExportComboNag"));
    Stopka = new QLineEdit;
    Stopka->setObjectName(QStringLiteral("Stopka"));

    auto* all = new QVBoxLayout(this);
    all->addWidget(Typ);
    Specyfikacja = new QGroupBox(QStringLiteral("Specyfikacja"));
    Specyfikacja->setObjectName(QStringLiteral("Specyfikacja"));
    all->addWidget(Specyfikacja);
    auto* rows = new platform::FieldRows(Specyfikacja);
    rows->Row({{QStringLiteral("Format"), Fmt}}).Row({{QStringLiteral("Kolejność"), Ctrl}});
    rows->addWidget(new platform::SpeedButton(QStringLiteral("SpeedButton1"), QStringLiteral("..."),
                                              QStringLiteral("Ściągawka symboli"), [this] { SpeedButton1Click(); }),
                    rows->rowCount() - 1, 2);
    platform::AddGroup(*all, QStringLiteral("Dodatkowe teksty - nagłówek i stopka"))
        .Row({{QStringLiteral("Nagłówek"), Naglowek}})
        .Row({{QStringLiteral("Stopka"), Stopka}});
    AddButtons(*all, {{QStringLiteral("&OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    Fmt->setMinimumWidth(340);
    all->setSizeConstraint(QLayout::SetFixedSize);
    TypClick();
    InitCalcForm(session, *this);
    OnShow = [this] {
        for (TypedTextBox* box : {Fmt, Ctrl, Naglowek}) box->Offer();
    };
    OnCloseQuery = [this] {
        if (Result() != ModalResult::Ok) return true;
        if (const auto usable = CheckWritable(Chosen().columns); !usable) {
            Ctrl->setFocus();
            throw platform::DataError(usable.error());
        }
        return true;
    };
}

void TDlgExport::TypClick() { Specyfikacja->setVisible(IsOwnFormat()); }

void TDlgExport::SpeedButton1Click() {
    if (const auto letters = fSession.The<TDlgLiterki>().Ask()) Ctrl->setEditText(*letters);
}

bool TDlgExport::IsOwnFormat() const { return Typ->ItemIndex() == kOwnFormat; }

PointFormat TDlgExport::Chosen() const {
    PointFormat format{.columns = Typ->ItemIndex() == 1 ? QStringLiteral("nxy") : QStringLiteral("nxyh"),
                       .header = Naglowek->currentText(),
                       .trailer = Stopka->text()};
    if (!IsOwnFormat()) return format;
    format.line = Fmt->currentText();
    if (!Ctrl->currentText().isEmpty()) format.columns = Ctrl->currentText();
    return format;
}

std::optional<PointFormat> TDlgExport::Ask() {
    if (ShowModal() != ModalResult::Ok) return {};
    for (TypedTextBox* box : {Fmt, Ctrl, Naglowek}) box->Remember();
    return Chosen();
}

}  // namespace fieldor
