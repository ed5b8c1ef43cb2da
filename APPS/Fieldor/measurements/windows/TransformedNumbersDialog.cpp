#include "APPS/Fieldor/measurements/windows/TransformedNumbersDialog.h"

#include <QGridLayout>
#include <QLineEdit>
#include <QPushButton>

#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {
enum Numbering { kSame, kNone, kAutomatic, kPrefix, kSuffix };
}

TDlgOpcjeTrafo::TDlgOpcjeTrafo(Session& session)
    : fSession(session),
      OpcjeNr(new platform::RadioGroup(
          QStringLiteral("Numery punktów transformowanych:"),
          {QStringLiteral("Bez zmiany"), QStringLiteral("Pusty"), QStringLiteral("Autonumeracja od:"),
           QStringLiteral("Dodaj przedrostek:"), QStringLiteral("Dodaj przyrostek:")})) {
    setObjectName(QStringLiteral("DlgOpcjeTrafo"));
    setWindowTitle(QStringLiteral("Opcje zmiany numerów punktów"));
    OpcjeNr->setObjectName(QStringLiteral("OpcjeNr"));
    OpcjeNr->SetItemIndex(kNone);
    OpcjeNr->setMinimumWidth(fontMetrics().horizontalAdvance(windowTitle()) * 7 / 4);  // for the title
    AutoNr = AddEdit("AutoNr", kAutomatic);
    AutoNr->setText(QStringLiteral("1"));
    Przedrostek = AddEdit("Przedrostek", kPrefix);
    Przyrostek = AddEdit("Przyrostek", kSuffix);

    auto* all = new QVBoxLayout(this);
    all->setSizeConstraint(QLayout::SetFixedSize);
    all->addWidget(OpcjeNr);
    AddButtons(*all, {{QStringLiteral("OK"), platform::ModalResult::Ok},
                      {QStringLiteral("&Anuluj"), platform::ModalResult::Cancel}});
    const auto buttons = findChildren<QPushButton*>();
    buttons[0]->setObjectName(QStringLiteral("OKBtn"));
    buttons[1]->setObjectName(QStringLiteral("CancelBtn"));
    TranslateForm(*this);
}

// Beside its item, which is chosen as soon as something is typed.
QLineEdit* TDlgOpcjeTrafo::AddEdit(const char* name, int item) {
    auto* edit = new QLineEdit;
    edit->setObjectName(QLatin1String(name));
    connect(edit, &QLineEdit::textEdited, this, [this, item] { OpcjeNr->SetItemIndex(item); });
    static_cast<QGridLayout*>(OpcjeNr->layout())->addWidget(edit, item, 1);
    return edit;
}

bool TDlgOpcjeTrafo::Ask() {
    const int chosen = OpcjeNr->ItemIndex();
    const std::array edits = {AutoNr, Przedrostek, Przyrostek};
    const std::array texts = {AutoNr->text(), Przedrostek->text(), Przyrostek->text()};
    if (ShowModal() == platform::ModalResult::Ok) return true;
    OpcjeNr->SetItemIndex(chosen);
    for (size_t i = 0; i < edits.size(); ++i) edits[i]->setText(texts[i]);
    return false;
}

QString TDlgOpcjeTrafo::MakeNr(const QString& nr) {
    const QString clean = StripSpaces(nr);
    QString made;
    switch (OpcjeNr->ItemIndex()) {
        case kSame:
            made = clean;
            break;
        case kAutomatic:
            made = AutoNr->text();
            AutoNr->setText(fSession.Points().NextInSeries(made));
            break;
        case kPrefix:
            made = Przedrostek->text() + clean;
            break;
        case kSuffix:
            made = clean + Przyrostek->text();
            break;
        default:
            break;
    }
    return made;
}

QString TDlgOpcjeTrafo::MadeOfOther(const QString& made, const QString& from, const QString& to) {
    if (made.isEmpty() || from.isEmpty()) return made;
    if (OpcjeNr->ItemIndex() != kAutomatic && made == MakeNr(from)) return MakeNr(to);
    // It was typed, or the numbering was chosen on another day: "11n" and "N11" hold 11, "111" doesn't.
    const qsizetype rest = made.size() - from.size();
    const auto isDigit = [&](qsizetype at) { return at >= 0 && at < made.size() && made[at].isDigit(); };
    if (made.startsWith(from) && !isDigit(from.size())) return to + made.last(rest);
    if (made.endsWith(from) && !isDigit(rest - 1)) return made.first(rest) + to;
    return made;
}

bool TDlgOpcjeTrafo::KeepsNumbers() { return OpcjeNr->ItemIndex() == kSame; }

}  // namespace fieldor
