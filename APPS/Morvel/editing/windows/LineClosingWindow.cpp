#include "APPS/Morvel/editing/windows/LineClosingWindow.h"

#include <QGroupBox>
#include <QLabel>

#include "APPS/Morvel/editing/HostEdit.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/exchange/ElementVertices.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "PLATFORM/ui/Commands.h"

using namespace cad;
using platform::ModalResult;

namespace morvel {
namespace {

constexpr struct {
    const char *name, *caption;
    Closing way;
} kWays[] = {
    {"BitBtn1", "Zwykłe domknięcie", Closing::Plain},
    {"BitBtn2", "Przecięcie", Closing::Intersection},
    {"BitBtn3", "Prostopadle do pierwszego odcinka", Closing::SquareToFirst},
    {"BitBtn4", "Prostopadle do ostatniego odcinka", Closing::SquareToLast},
    {"BitBtn5", "Przecięcie prostopadłych", Closing::SquareToBoth},
};

}  // namespace

TCloseLineFrm::TCloseLineFrm() : ToolDialog("CloseLineFrm", "Zamknięcie polilinii") {
    AddRow({New<QLabel>("Label1", "Wybierz opcję zamknięcia polilinii:")});
    for (const auto& row : kWays) {
        QPushButton* button = fButtons[row.way] = New<QPushButton>(row.name, row.caption);
        platform::OnClick(button, [this, way = row.way] { Finish(CloseLine(CadObj, fVertices, way)); });
        AddRow({button});
    }
    AddStripControls();
    auto* leave = New<QPushButton>("BitBtnClose", "Nie zamykaj polilinii");
    SetResultOf(leave, ModalResult::Cancel);
    AddRow({leave});
}

void TCloseLineFrm::AddStripControls() {
    auto* group = New<QGroupBox>("GroupBox1");
    auto* rows = new QVBoxLayout(group);
    AddRow({BitBtn6}, rows);
    AddRow({New<QLabel>("Label2", "Szerokość:"), EditOffset}, rows);
    AddRow({RadioButtonL, RadioButtonC, RadioButtonR}, rows);
    AddRow({group});
    EditOffset->SetValue(1);
    RadioButtonC->setChecked(true);
    platform::OnClick(BitBtn6, [this] {
        if (!(EditOffset->Value() > 0)) {
            editing::ShowError("Szerokość musi być większa od zera.");
            return EditOffset->setFocus();
        }
        const StripSide side = RadioButtonL->isChecked()   ? StripSide::Left
                               : RadioButtonR->isChecked() ? StripSide::Right
                                                           : StripSide::Centre;
        Finish(TurnIntoStrip(CadObj, fVertices, EditOffset->Value(), side));
    });
}

void TCloseLineFrm::Calculate() {
    fVertices.clear();
    const auto line = As<ICadModelPolylineEntity>(CadReadElementByHandle(CadGetElementHandle(CadObj)));
    if (line && !line->Get_Closed() && CadIsElementClosed(CadObj) <= 0)
        fVertices.assign(line->Coordinates().begin(), line->Coordinates().end());
    for (const auto& [way, button] : fButtons) button->setEnabled(ClosingPoint(fVertices, way).has_value());
    BitBtn6->setEnabled(Bridge().CadType != kCadUstn8 || !Bridge().RedlineProduct);
}

void TCloseLineFrm::Finish(bool isDone) {
    constexpr int kAllViewports = 1;
    if (!isDone)
        editing::Prompt("Nie udało się zamknąć polilinii.");
    else if (Bridge().HasAcadObjects() && !Bridge().IsProduct(u"GstarCAD"))
        Try([] { Bridge().CadDocument("Regen", int(kAllViewports)); });
    SetResult(isDone ? ModalResult::Ok : ModalResult::Cancel);
}

}  // namespace morvel
