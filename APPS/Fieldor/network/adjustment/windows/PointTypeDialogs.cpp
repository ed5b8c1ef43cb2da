#include "APPS/Fieldor/network/adjustment/windows/PointTypeDialogs.h"

#include <QLabel>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {
namespace {

using platform::ModalResult;

constexpr int kToBeAdjusted = -1;

void Lay(platform::Form& form, std::initializer_list<QWidget*> parts) {
    auto* all = new QVBoxLayout(&form);
    for (QWidget* part : parts) all->addWidget(part);
    form.AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    TranslateForm(form);
}

}  // namespace

TDlgTypWyrPkt::TDlgTypWyrPkt(Session&)
    : Typ(new platform::RadioGroup(QStringLiteral("Zapisz punkty jako:"),
                                   {QStringLiteral("Stały (jeżeli jesteś zadowolony z wyników)"),
                                    QStringLiteral("Przybliżony (jeżeli chcesz powtórzyć wyrównanie)")})) {
    setObjectName(QStringLiteral("DlgTypWyrPkt"));
    setWindowTitle(QStringLiteral("Typ punktów"));
    Typ->setObjectName(QStringLiteral("Typ"));
    Typ->SetItemIndex(0);
    Lay(*this, {Typ});
}

std::optional<int> TDlgTypWyrPkt::Ask() {
    if (ShowModal() != ModalResult::Ok) return {};
    return Typ->ItemIndex() == 0 ? 0 : kToBeAdjusted;
}

TDlgWyrPkt::TDlgWyrPkt(Session&)
    : RBTyp(
          new platform::RadioGroup(QStringLiteral("Ustaw typ punktów na:"),
                                   {QStringLiteral("Bez typu"), QStringLiteral("Osnowa XY"), QStringLiteral("Osnowa H"),
                                    QStringLiteral("Osnowa XYH"), QStringLiteral("Do Wyrównania")})) {
    setObjectName(QStringLiteral("DlgWyrPkt"));
    setWindowTitle(QStringLiteral("Zmiana typu punktów"));
    RBTyp->setObjectName(QStringLiteral("RBTyp"));
    RBTyp->SetItemIndex(0);
    Lay(*this, {RBTyp, new QLabel(QStringLiteral("Pierwsze cztery typy = punkty osnowy (stałe)"))});
}

std::optional<int> TDlgWyrPkt::Ask() {
    constexpr int kLastItem = 4;
    if (ShowModal() != ModalResult::Ok) return {};
    return RBTyp->ItemIndex() == kLastItem ? kToBeAdjusted : RBTyp->ItemIndex();
}

bool ChangeAdjustmentPointType(Session& session, bool ask) {
    const auto type = ask ? session.The<TDlgWyrPkt>().Ask() : kToBeAdjusted;
    if (!type) return false;
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChooseToLose(u"Zmienić typ punktów");
    for (const Punkt& point : platform::Stepping(QStringLiteral("Zmiana typu punktów"), points))
        session.Points().SetPktType(point.Nr, *type);
    return !points.empty();
}

}  // namespace fieldor
