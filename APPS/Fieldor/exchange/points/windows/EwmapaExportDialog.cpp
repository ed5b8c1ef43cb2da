#include "APPS/Fieldor/exchange/points/windows/EwmapaExportDialog.h"

#include <QLineEdit>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {

using platform::ModalResult;

TDlgExportEwmapa::TDlgExportEwmapa(Session& session)
    : fSession(session),
      PrzedrostekDz(MakePrefix("PrzedrostekDz")),
      Przedrostek(MakePrefix("Przedrostek")),
      Rodzaj(new QLineEdit(EwmapaFormat().feature)),
      Stabilizacja(new QLineEdit(EwmapaFormat().mark)) {
    setObjectName(QStringLiteral("DlgExportEwmapa"));
    setWindowTitle(QStringLiteral("Eksport w formacie EWMAPA"));
    auto* all = new QVBoxLayout(this);
    auto* prefixes = new platform::FieldRows;
    all->addLayout(prefixes);
    prefixes->Row({{QStringLiteral("Przedrostek numerów działek"), PrzedrostekDz}})
        .Row({{QStringLiteral("Przedrostek numerów punktów"), Przedrostek}});

    const auto source = [&](const char* name, const QString& title, const QStringList& items, QLineEdit& fixed,
                            const char* fixedName) {
        auto* group = new platform::RadioGroup(title, items);
        group->setObjectName(QString::fromLatin1(name));
        group->SetItemIndex(0);
        fixed.setObjectName(QString::fromLatin1(fixedName));
        connect(group, &platform::RadioGroup::Chosen, &fixed, [&fixed](int item) { fixed.setEnabled(item == 0); });
        fixed.setMaximumWidth(60);
        static_cast<QGridLayout*>(group->layout())->addWidget(&fixed, 0, 1);  // beside the item that uses it
        all->addWidget(group);
        return group;
    };
    CechaRB = source(
        "CechaRB", QStringLiteral("Cecha punktu"),
        {QStringLiteral("Dla wszystkich punktów użyj cechy:"), QStringLiteral("Cecha jest zapisana w polu Typ punktu"),
         QStringLiteral("Cecha jest zapisana w polu Kod punktu")},
        *Rodzaj, "Rodzaj");
    StabilizacjaRB = source("StabilizacjaRB", QStringLiteral("Stabilizacja"),
                            {QStringLiteral("Dla wszystkich punktów użyj stabilizacji:"),
                             QStringLiteral("Stabilizacja jest zapisana w polu Typ (0 - N, inne - T)"),
                             QStringLiteral("Stabilizacja jest zapisana w polu Kod punktu")},
                            *Stabilizacja, "Stabilizacja");
    AddButtons(*all, {{QStringLiteral("&OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    all->setSizeConstraint(QLayout::SetFixedSize);
    InitCalcForm(session, *this);
}

QLineEdit* TDlgExportEwmapa::MakePrefix(const char* name) {
    auto* edit = new QLineEdit;
    edit->setObjectName(QString::fromLatin1(name));
    connect(edit, &QLineEdit::editingFinished, this, [this, edit] { PrzedrostekDzExit(*edit); });
    return edit;
}

// Once for each text: the message itself takes the focus away.
void TDlgExportEwmapa::PrzedrostekDzExit(QLineEdit& edit) {
    const QString text = edit.text();
    if (!edit.isModified()) return;
    edit.setModified(false);
    if (text.isEmpty() || text.indexOf(u'-') == text.size() - 1) return;
    platform::Guard([this] {
        fSession.Mesg().warning(QStringLiteral("Przedrostek zwykle powinien kończyć się myślnikiem np. 12-"));
    });
}

// The prefixes name a district, and the next job may lie in another one.
std::optional<EwmapaFormat> TDlgExportEwmapa::Ask() {
    if (std::exchange(fPrefixesOf, fSession.JobNumber()) != fSession.JobNumber())
        for (QLineEdit* prefix : {PrzedrostekDz, Przedrostek}) prefix->clear();
    if (ShowModal() != ModalResult::Ok) return {};
    return EwmapaFormat{.prefix = Przedrostek->text(),
                        .featureFrom = EwmapaFormat::From(CechaRB->ItemIndex()),
                        .feature = Rodzaj->text(),
                        .markFrom = EwmapaFormat::From(StabilizacjaRB->ItemIndex()),
                        .mark = Stabilizacja->text()};
}

QString TDlgExportEwmapa::PlotPrefix() const { return PrzedrostekDz->text(); }

namespace {

void ExportLines(Session& session, const std::function<QString(const Punkt&)>& lines) {
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return;
    const auto file = AskFileToSave(session);
    if (!file) return;
    QString text;
    for (const Punkt& point : platform::Stepping(QStringLiteral("Eksport punktów"), points)) text += lines(point);
    OrTell(platform::WriteTextFile(*file, text));
}

void ExportEwmapaPoints(Session& session) {
    const auto format = session.The<TDlgExportEwmapa>().Ask();
    if (!format) return;
    ExportLines(session, [&](const Punkt& p) { return format->FormatPoint(p, session.Setup().ndig) + u'\n'; });
}

const KnownRoutine kKnown[] = {
    {"ExportEwmapaPoints", [](const KnownRoutine::Call& call) { ExportEwmapaPoints(call.session); }},
    {"ExportGivPoints", [](const KnownRoutine::Call& call) { ExportLines(call.session, GivPoint); }},
};

}  // namespace

}  // namespace fieldor
