#include "APPS/Morvel/frames/windows/CrossGridWindow.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QMenu>
#include <QPushButton>

#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/DrawingLists.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/GisCommons/sheets/SheetNames.h"
#include "COMMON/Misc/controls/ValEdit.h"
#include "COMMON/Misc/settings/Language.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/RadioGroup.h"

using namespace Qt::StringLiterals;
using namespace cad;
using namespace platform;
using misc::GetTranslatedMessage, misc::TValEdit;

namespace morvel {
namespace {

TValEdit* MetresEdit(const char* name, double value) {
    auto* edit = new TValEdit;
    edit->setObjectName(name);
    edit->SetPrecision(3);
    edit->SetValue(value);
    return edit;
}

}  // namespace

TGenSiatkiF::TGenSiatkiF(int scale) {
    CadEnsureInitialized();
    setObjectName("GenSiatkiF");
    setWindowTitle("Generator siatki ");
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(MakeExtent());
    layout->addWidget(MakeStep(scale));
    layout->addWidget(MakeKind());

    auto* buttons = new QHBoxLayout;
    auto* draw = Named("BtnDraw", new QPushButton("&Rysuj siatkę"));
    auto* text = Named("BtnTxt", new QPushButton("Eksport TXT"));
    auto* close = Named("BtnClose", new QPushButton("&Zamknij"));
    OnClick(draw, [this] { BtnDrawClick(); });
    OnClick(text, [this] { BtnTxtClick(); });
    SetResultOf(close, ModalResult::Cancel);
    for (QPushButton* button : {draw, text, close}) buttons->addWidget(button);
    layout->addLayout(buttons);
    OnCloseQuery = [this] { return !IsBusy(); };
    exmin->setFocus();
}

QWidget* TGenSiatkiF::MakeExtent() {
    auto* box = new QGroupBox("Zakres");
    auto* columns = new QHBoxLayout;
    auto *lowest = new QFormLayout, *highest = new QFormLayout;
    lowest->addRow("x min", exmin = MetresEdit("exmin", 0));
    highest->addRow("x max", exmax = MetresEdit("exmax", 0));
    lowest->addRow("y min", eymin = MetresEdit("eymin", 0));
    highest->addRow("y max", eymax = MetresEdit("eymax", 0));
    columns->addLayout(lowest);
    columns->addLayout(highest);

    auto* size = Named("BitBtnSize", new QPushButton("Określ rozmiar..."));
    auto* menu = new QMenu(size);
    size->setMenu(menu);
    AddItem(*menu, "SizeOfDrawing", "Wszystkie elementy na rysunku", {},
            [this] { ExtentFromHost(CadGetDrawingExtent); });
    AddItem(*menu, "SizeOfSelection", "Użyj zaznaczonego elementu lub ostatniego prostokąta", {}, [this] {
        ExtentFromHost([](auto&... corners) { return CadGetSelectionExtent(corners...) == 1; });
    })->setEnabled(!Bridge().IsAcadOrIcad());
    AddItem(*menu, "SizeOfSheet", "Na podstawie godła mapy", {}, [this] { ExtentFromEmblem(); });
    AddItem(*menu, "SizeByPick", "Wskaż na rysunku", {}, [this] {
        const QString prompt = GetTranslatedMessage("msg44", "Wskaż dwa punkty prostokąta:");
        ExtentFromHost([&](auto&... corners) { return CadPickRectangle(prompt, corners...) == 1; });
    });

    ChBround = Named("ChBround", new QCheckBox("Zaokrągl współrzędne według wybranej skali"));
    ChBround->setChecked(true);
    auto* layout = new QVBoxLayout(box);
    layout->addLayout(columns);
    layout->addWidget(size, 0, Qt::AlignLeft);
    layout->addWidget(ChBround);
    return box;
}

QWidget* TGenSiatkiF::MakeStep(int scale) {
    RGstep = Named("RGstep", new RadioGroup("Odstępy", {"standardowe dla skali mapy 1 : ", "dokładnie co"}));
    RGstep->SetItemIndex(0);
    CBsc = Named("CBsc", new QComboBox);
    CBsc->setEditable(true);
    CBsc->setCompleter(nullptr);  // a typed 200 would become 2000
    CBsc->addItems({"100", "250", "500", "1000", "2000", "5000", "10000", "20000"});
    CBsc->setCurrentText(QString::number(scale));
    estep = MetresEdit("estep", 100);
    auto* grid = static_cast<QGridLayout*>(RGstep->layout());
    grid->addWidget(CBsc, 0, 1);
    grid->addWidget(estep, 1, 1);
    return RGstep;
}

QWidget* TGenSiatkiF::MakeKind() {
    const bool hasBlocks = Bridge().IsAcadOrIcad();
    fFirstKind = hasBlocks || Bridge().IsUstn() ? 0 : 1;
    const QStringList kinds{hasBlocks ? GetTranslatedMessage("GenSiatkiFmsg2", "Bloki:") : u"Aktywne komórki (celki)"_s,
                            "Krzyże", "Numery", "Podział sekcyjny"};
    RGout = Named("RGout", new RadioGroup("Rodzaj siatki", kinds.mid(fFirstKind)));
    RGout->SetItemIndex(int(frames::GridKind::Crosses) - fFirstKind);

    AcBlk = Named("AcBlk", new QComboBox(RGout));
    AcBlk->setEditable(true);
    AcBlk->setVisible(hasBlocks);
    QString blocks;
    if (hasBlocks) CadGetBlockNames(blocks);
    AcBlk->addItems(blocks.split(u"\r\n"_s, Qt::SkipEmptyParts));

    auto* prefix = new QFormLayout;
    prefix->setHorizontalSpacing(6);
    prefix->addRow("Przedrostek numeru", Edtprzedr = Named("Edtprzedr", new QLineEdit));
    auto* grid = static_cast<QGridLayout*>(RGout->layout());
    grid->addWidget(AcBlk, 0, 1);
    grid->addLayout(prefix, int(frames::GridKind::Numbers) - fFirstKind, 1);
    return RGout;
}

frames::CrossGrid TGenSiatkiF::Grid() const {
    const frames::CrossGrid grid{
        .Xmin = exmin->Value(),
        .Ymin = eymin->Value(),
        .Xmax = exmax->Value(),
        .Ymax = eymax->Value(),
        .Step = RGstep->ItemIndex() == 0 ? misc::StrToFloatLoose(CBsc->currentText()) / 10 : estep->Value(),
        .Scale = ReadInt(CBsc->currentText()).value_or(1000),
        .Prefix = Edtprzedr->text(),
        .Block = AcBlk->currentText().trimmed()};
    if (grid.Xmin == 0 && grid.Ymin == 0 && grid.Xmax == 0 && grid.Ymax == 0)
        throw std::runtime_error("Podaj zakres siatki.");
    return ChBround->isChecked() ? grid.RoundedOutwards() : grid;
}

void TGenSiatkiF::BtnDrawClick() {
    const frames::CrossGrid grid = Grid();
    InHost([&] { DrawCrossGrid(grid, frames::GridKind(RGout->ItemIndex() + fFirstKind)); });
}

void TGenSiatkiF::BtnTxtClick() {
    const frames::CrossGrid grid = Grid();
    Lowered([&] {
        Prompts::FileQuestion question{
            .title = "Eksport TXT", .filter = "Pliki tekstowe (*.txt);;Wszystkie pliki (*)", .extension = "txt"};
        if (const auto path = Prompts::The().SaveFile(question)) ExportCrossGrid(grid, *path);
    });
}

void TGenSiatkiF::ShowExtent(double Xmin, double Ymin, double Xmax, double Ymax) {
    exmin->SetValue(Xmin);
    eymin->SetValue(Ymin);
    exmax->SetValue(Xmax);
    eymax->SetValue(Ymax);
}

void TGenSiatkiF::ExtentFromHost(const std::function<bool(double&, double&, double&, double&)>& ask) {
    InHost([&] {
        double Xmin = 0, Ymin = 0, Xmax = 0, Ymax = 0;
        if (ask(Xmin, Ymin, Xmax, Ymax)) ShowExtent(Xmin, Ymin, Xmax, Ymax);
    });
}

void TGenSiatkiF::ExtentFromEmblem() {
    Lowered([this] {
        const auto typed =
            Prompts::The().Input(GetTranslatedMessage("GenSiatkiFmsg3", "Obliczanie rozmiaru sekcji"),
                                 GetTranslatedMessage("GenSiatkiFmsg4", "Wpisz godło mapy"), domyslnegodlo);
        if (!typed || typed->trimmed().isEmpty()) return;
        domyslnegodlo = typed->trimmed();
        const gis::MapSheet sheet = gis::ParseMapSheetName(domyslnegodlo);
        if (sheet.Scale == 0)
            return Prompts::The().Tell(GetTranslatedMessage("GenSiatkiFmsg5", "Nie rozpoznano numeru sekcji"),
                                       Prompts::Icon::Warning);
        ShowExtent(sheet.X, sheet.Y, sheet.X + sheet.DX, sheet.Y + sheet.DY);
        if (CBsc->currentText() == QString::number(sheet.Scale)) return;
        RGstep->SetItemIndex(0);
        CBsc->setCurrentText(QString::number(sheet.Scale));
    });
}

}  // namespace morvel
