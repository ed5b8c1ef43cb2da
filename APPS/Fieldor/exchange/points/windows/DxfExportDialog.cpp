#include "APPS/Fieldor/exchange/points/windows/DxfExportDialog.h"

#include <QCheckBox>
#include <QLineEdit>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Look.h"

namespace fieldor {

using platform::ModalResult;

namespace {

constexpr int kLongestLayer = 80;

QLineEdit* MakeEdit(const char* name, const QString& text) {
    auto* edit = new QLineEdit(text);
    edit->setObjectName(QString::fromLatin1(name));
    edit->setMaxLength(kLongestLayer);
    return edit;
}

QCheckBox* MakeCheck(const char* name, const char* caption) {
    auto* box = new QCheckBox(QString::fromUtf8(caption));
    box->setObjectName(QString::fromLatin1(name));
    return box;
}

template <class Number>
Number NumberIn(QLineEdit& edit, std::optional<Number> number) {
    if (number) return *number;
    edit.setFocus();
    edit.selectAll();
    throw platform::DataError(QStringLiteral("\"%1\" nie jest liczbą").arg(edit.text()));
}

}  // namespace

TDlgDXF::TDlgDXF(Session& session)
    : WsPkt(MakeEdit("WsPkt", DxfSettings().points)),
      WsTxt(MakeEdit("WsTxt", DxfSettings().texts)),
      WsRzedne(MakeEdit("WsRzedne", DxfSettings().heights)),
      WsKody(MakeEdit("WsKody", DxfSettings().codes)),
      Skala(MakeEdit("Skala", QStringLiteral("1000"))),
      Wys(MakeEdit("Wys", QStringLiteral("2"))),
      Rzedne(MakeCheck("Rzedne", "Eksport rzędnych H")),
      Kody(MakeCheck("Kody", "Eksport kodów")),
      Kod(MakeCheck("Kod", "Kod jako blok")) {
    setObjectName(QStringLiteral("DlgDXF"));
    setWindowTitle(QStringLiteral("Eksport DXF"));
    auto* all = new QVBoxLayout(this);
    auto* rows = new platform::FieldRows;
    all->addLayout(rows);
    rows->Row({{QStringLiteral("Warstwa dla punktów"), WsPkt}})
        .Row({{QStringLiteral("Warstwa dla tekstów"), WsTxt}})
        .Wide(Rzedne)
        .Row({{QStringLiteral("Warstwa dla rzędnych H"), WsRzedne}})
        .Wide(Kody)
        .Row({{QStringLiteral("Warstwa dla kodów"), WsKody}})
        .Wide(Kod)
        .Row({{QStringLiteral("Skala 1:"), Skala}})
        .Row({{QStringLiteral("Wysokość tekstu (mm)"), Wys}});
    AddButtons(*all, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("Anuluj"), ModalResult::Cancel}});
    all->setSizeConstraint(QLayout::SetFixedSize);
    InitCalcForm(session, *this);
    OnCloseQuery = [this] {
        if (Result() == ModalResult::Ok) Chosen();
        return true;
    };
}

DxfSettings TDlgDXF::Chosen() const {
    const auto layer = [](const QLineEdit* edit) {
        const QString name = edit->text().trimmed();
        return name.isEmpty() ? QStringLiteral("0") : name;
    };
    const int scale = NumberIn(*Skala, platform::ReadInt(Skala->text()));
    const double onPaper = NumberIn(*Wys, platform::ReadNumber(Wys->text(), platform::DecimalMark::Either));
    return {.points = layer(WsPkt),
            .texts = layer(WsTxt),
            .heights = layer(WsRzedne),
            .codes = layer(WsKody),
            .withHeights = Rzedne->isChecked(),
            .withCodes = Kody->isChecked(),
            .codeAsBlock = Kod->isChecked(),
            .textHeight = onPaper / 1000 * scale};
}

std::optional<DxfSettings> TDlgDXF::Ask() {
    if (ShowModal() != ModalResult::Ok) return {};
    return Chosen();
}

namespace {

void ExportDxfPoints(Session& session) {
    const auto settings = session.The<TDlgDXF>().Ask();
    if (!settings) return;
    const auto file = AskFileToSave(session, QStringLiteral("dxf"));
    if (!file) return;
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return;
    const auto codes = LoadDxfCodeMap(ProgramDirFile(QStringLiteral("dxfkod.dat")));
    if (!codes) throw platform::DataError(codes.error().Message());
    QStringList changed;
    OrTell(platform::WriteFile(*file, PointsAsDxf(points, *settings, *codes, session.Format(), &changed)));
    if (!changed.isEmpty())
        session.Mesg().warning(QStringLiteral("W nazwach warstw i bloków zamieniono znaki, których rysunek nie "
                                              "przyjmuje: ") +
                               changed.join(QStringLiteral(", ")));
}

const KnownRoutine kThis("ExportDxfPoints", [](const KnownRoutine::Call& call) { ExportDxfPoints(call.session); });

}  // namespace

}  // namespace fieldor
