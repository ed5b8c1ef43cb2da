#include "APPS/Morvel/frames/windows/FrameGeneratorWindow.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QLabel>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QVBoxLayout>
#include <numbers>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/frames/FrameRun.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/exchange/ElementPicks.h"
#include "COMMON/GisCommons/sheets/SheetNames.h"
#include "COMMON/Misc/controls/ControlsIni.h"
#include "COMMON/Misc/controls/NvGrid.h"
#include "COMMON/Misc/controls/ValEdit.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "COMMON/Misc/text/WindowsFiles.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using namespace cad;
using namespace platform;
using namespace morvel::frames;
using misc::FloatToStrFixedInv, misc::TNvGrid;

namespace morvel {
namespace {

QString DefaultProject() { return ProgramFile(u"_new.pg_"_s); }

void Check(const std::expected<void, QString>& done) {
    if (!done) throw std::runtime_error(done.error().toStdString());
}

Rows RowsOf(const TNvGrid& grid) {
    Rows rows(grid.RowCount() - 1);
    for (int row = 1; row < grid.RowCount(); ++row)
        for (int column = 0; column < grid.ColCount(); ++column) rows[row - 1] << grid.Cell(column, row);
    return rows;
}

// Fills the cells of the current row from that column on.
void Fill(TNvGrid& grid, int firstColumn, const QStringList& cells) {
    for (int i = 0; i < cells.size(); ++i) grid.SetCell(firstColumn + i, std::max(1, grid.Row()), cells[i]);
}

void Append(TNvGrid& grid, int firstColumn, const QStringList& cells) {
    grid.GoTo1stEmptyRow(true);
    Fill(grid, firstColumn, cells);
}

QString OnSheet(double metres, int scale) { return FloatToStrFixedInv(metres * 1000 / scale, 4); }

struct Area {
    double Xmin = 0, Ymin = 0, Xmax = 0, Ymax = 0;
};

std::optional<Area> PickRectangle() {
    Area a;
    return CadPickRectangle(u"Wskaż obszar"_s, a.Xmin, a.Ymin, a.Xmax, a.Ymax) == 1 ? std::optional(a) : std::nullopt;
}

// A question whose answers the usual boxes lack.
class TFileQuestionFrm : public Form {
public:
    TFileQuestionFrm(const QString& question, std::initializer_list<std::pair<QString, ModalResult>> buttons) {
        setWindowTitle(u"Generator ramek"_s);
        auto* layout = new QVBoxLayout(this);
        auto* label = new QLabel(question);
        label->setTextFormat(Qt::PlainText);
        layout->addWidget(label);
        AddButtons(*layout, buttons);
    }
};

FileQuestions::Replace AskReplace(const QString& question) {
    constexpr auto kAll = ModalResult::Abort;
    const ModalResult answer = TFileQuestionFrm(question, {{"&Tak", ModalResult::Yes},
                                                           {"&Nie", ModalResult::No},
                                                           {"&Przerwij", ModalResult::Cancel},
                                                           {"&Wszystkie", kAll}})
                                   .ShowModal();
    if (answer == ModalResult::Cancel) return FileQuestions::Abort;
    return answer == kAll ? FileQuestions::All : answer == ModalResult::Yes ? FileQuestions::Yes : FileQuestions::No;
}

bool AskRetry(const QString& question) {
    return TFileQuestionFrm(question, {{"&Przerwij", ModalResult::Cancel}, {"P&onów", ModalResult::Ok}}).ShowModal() ==
           ModalResult::Ok;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------ files

QList<QObject*> TGeRaMainFrm::TemplateControls() const {
    QList<QObject*> controls{RadioButtonMultiFiles, RadioButtonActiveFile};
    for (const PenControls* pen : {&fMapRect, &fSheetRect, &fGrid, &fSketch}) {
        controls << pen->draw;
        for (QLineEdit* edit : pen->edits) controls << edit;
    }
    return controls + QList<QObject*>{ValEditXSzUS, ValEditYSzUS, NvGridFixTxt, NvGridLines,  NvGridDwgIns, ValEditWAH,
                                      ValEditWAW,   ValEditYLOfs, ValEditXTOfs, ValEditYROfs, ValEditXBOfs};
}

QList<QObject*> TGeRaMainFrm::ProjectControls() const {
    return QList<QObject*>{MLG} + TemplateControls() + QList<QObject*>{MemoTxtConst};
}

// Also where the file that they were read from has fewer columns.
void TGeRaMainFrm::GiveGridsTheirHeaders() {
    for (const auto& [grid, header] : fHeaders) {
        grid->SetColCount(int(header.size()));
        for (int column = 0; column < header.size(); ++column) grid->SetCell(column, 0, header[column]);
    }
}

void TGeRaMainFrm::Load(const QString& path, const QList<QObject*>& controls) {
    misc::LoadControlsFromIni(IniFile(path), controls);
    GiveGridsTheirHeaders();
}

void TGeRaMainFrm::ReadFile(const QString& path) {
    if (!QFileInfo::exists(path)) return;
    MemoTxtConst->clear();
    Load(path, ProjectControls());
    if (MemoTxtConst->toPlainText().isEmpty()) LoadDefaultConstants();
}

void TGeRaMainFrm::ReadTemplate(const QString& path) { Load(path, TemplateControls()); }

void TGeRaMainFrm::SaveFile(const QString& path) {
    IniFile file;
    misc::SaveControlsToIni(file, ProjectControls());
    Check(file.SaveAs(path));
}

bool TGeRaMainFrm::SaveProject() {
    const QString saved = activefilepath.isEmpty() ? DefaultProject() : activefilepath;
    const bool isThere = QFileInfo::exists(saved);
    if (isThere ? misc::ControlsMatchIni(IniFile(saved), ProjectControls()) : activefilepath.isEmpty()) return true;
    auto answer = Prompts::Answer::Cancel;
    Lowered([&] {
        answer = Prompts::The().Ask("Nie zapisano zmian w projekcie. Czy chcesz zapisać zmiany?",
                                    Prompts::Buttons::YesNoCancel, Prompts::Icon::Warning);
    });
    return answer == Prompts::Answer::No || (answer == Prompts::Answer::Yes && Save());
}

void TGeRaMainFrm::Setactivefilepath(const QString& path) {
    activefilepath = path;
    setWindowTitle(path.isEmpty() ? u"Generator ramek v1.4"_s
                                  : "Generator ramek v1.4 [" + QFileInfo(path).fileName() + ']');
}

void TGeRaMainFrm::NewProject() {
    if (!SaveProject()) return;
    ReadFile(DefaultProject());
    Setactivefilepath({});
}

void TGeRaMainFrm::OpenProject() {
    if (!SaveProject()) return;
    Lowered([this] {
        Prompts::FileQuestion question{.title = "Otwórz projekt", .filter = kFrameProjectFilter};
        const auto path = Prompts::The().OpenFile(question);
        if (!path) return;
        ReadFile(*path);
        Setactivefilepath(*path);
    });
}

bool TGeRaMainFrm::Save() {
    if (activefilepath.isEmpty()) return SaveAs();
    SaveFile(activefilepath);
    return true;
}

bool TGeRaMainFrm::SaveAs() {
    Prompts::FileQuestion question{.title = "Zapisz projekt", .filter = kFrameProjectFilter, .extension = "pgr"};
    std::optional<QString> path;
    Lowered([&] { path = Prompts::The().SaveFile(question); });
    if (!path) return false;
    SaveFile(*path);
    Setactivefilepath(*path);
    return true;
}

void TGeRaMainFrm::Wczytajszablon1Click() {
    Prompts::FileQuestion question{.title = "Wczytaj szablon",
                                   .folder = GeRaTemplatesFolder,
                                   .filter = kFrameProjectFilter + ";;Formularz C-GEO (*.frm)"};
    std::optional<QString> path;
    Lowered([&] { path = Prompts::The().OpenFile(question); });
    if (!path) return;
    const QFileInfo file(*path);
    misc::AppIniWriteString("Setup", "LastTemplatePath", QDir::toNativeSeparators(file.absolutePath() + '/'));
    if (file.suffix().toUpper() == u"PGR") ReadTemplate(*path);
    if (file.suffix().toUpper() == u"FRM") ImportForm(*path);
}

void TGeRaMainFrm::ImportForm(const QString& path) {
    const auto text = misc::LoadTextFileToStr(path);
    if (!text) throw std::runtime_error(text.error().toStdString());
    const QStringList form = text->split(u"\r\n"_s);
    ReadTemplate(DefaultProject());
    fSheetRect.draw->setChecked(false);
    fSketch.draw->setChecked(false);
    if (const auto area = LargestFormArea(form)) {
        for (auto* margin : {ValEditXBOfs, ValEditXTOfs}) margin->SetValue(area->Bottom);
        for (auto* margin : {ValEditYLOfs, ValEditYROfs}) margin->SetValue(area->Left);
        ValEditWAH->SetValue(area->Height);
        ValEditWAW->SetValue(area->Width);
    }
    const FormRows rows = ReadFormRows(form, ValEditXBOfs->Value(), ValEditYLOfs->Value());
    for (const QStringList& row : rows.Lines) Append(*NvGridLines, 0, row);
    for (const QStringList& row : rows.Texts) Append(*NvGridFixTxt, 0, row);
}

void TGeRaMainFrm::LoadDefaultConstants() {
    MemoTxtConst->clear();
    misc::LoadControlFromIni(IniFile(misc::GetAppIniFileName()), *MemoTxtConst);
    if (MemoTxtConst->toPlainText().isEmpty())
        MemoTxtConst->setPlainText("firma1=XXXX\nfirma2=XXXX\nkierownikpr=XXXXX\nkierownikrob=XXXXX\ngeodetaupr=XXXXX");
}

void TGeRaMainFrm::SaveDefaultConstants() {
    IniFile settings(misc::GetAppIniFileName());
    misc::SaveControlToIni(settings, *MemoTxtConst);
    Check(settings.Save());
}

void TGeRaMainFrm::BrowseSeed() {
    const QString drawings = Bridge().IsUstn() ? u"DGN (*.dgn);;RDL (*.rdl)"_s : u"DWG (*.dwg)"_s;
    Prompts::FileQuestion question{.title = "Wybierz plik prototypowy...",
                                   .folder = QFileInfo(EditSeedFile->text()).path(),
                                   .filter = drawings + ";;Wszystkie pliki (*)"};
    if (const auto path = Prompts::The().OpenFile(question)) EditSeedFile->setText(*path);
}

void TGeRaMainFrm::BrowseWorkFolder() {
    if (const auto folder = Prompts::The().Folder("Folder roboczy", EditWorkFolder->text()))
        EditWorkFolder->setText(*folder);
}

void TGeRaMainFrm::SetSources(const QString& workFolder, const QString& seedFile, const QString& drawingsFolder,
                              int scale) {
    EditWorkFolder->setText(workFolder);
    EditSeedFile->setText(seedFile);
    GeRaDrawingsFolder = drawingsFolder;
    ComboBoxScale->setCurrentText(QString::number(scale));
}

bool TGeRaMainFrm::MakesNewFiles() const { return RadioButtonMultiFiles->isChecked(); }

// ----------------------------------------------------------------------------------------------- rows from the host

int TGeRaMainFrm::Scale() const {
    const int scale = ReadInt(ComboBoxScale->currentText()).value_or(0);
    if (scale <= 0) throw std::runtime_error("Skala mapy musi być dodatnią liczbą całkowitą.");
    return scale;
}

void TGeRaMainFrm::AddSheetAtPoint() {
    InHost([this, scale = Scale()] {
        const auto point = PickPoint(u"Wskaż punkt"_s);
        if (!point) return;
        const QString emblem = gis::MapSheetNameAtPoint(scale, point->Y, point->X);
        if (emblem.isEmpty()) return Prompts::The().Tell("Nie rozpoznano numeru sekcji", Prompts::Icon::Warning);
        Append(*MLG, SheetColumn::Name, {emblem});
    });
}

void TGeRaMainFrm::AddSheetsInArea() {
    InHost([this, scale = Scale()] {
        const auto a = PickRectangle();
        if (!a) return;
        const QString emblems = gis::MapSheetNamesInRectangle(scale, a->Xmin, a->Ymin, a->Xmax, a->Ymax);
        if (emblems.isEmpty()) return Prompts::The().Tell("Nie rozpoznano numeru sekcji", Prompts::Icon::Warning);
        for (const QString& emblem : emblems.split(u',')) Append(*MLG, SheetColumn::Name, {emblem});
    });
}

void TGeRaMainFrm::PickCorner(bool onNewRow) {
    InHost([&] {
        if (const auto point = PickPoint(u"Wskaż punkt"_s))
            (onNewRow ? Append : Fill)(*MLG, SheetColumn::X,
                                       {FloatToStrFixedInv(point->Y, 2), FloatToStrFixedInv(point->X, 2)});
    });
}

void TGeRaMainFrm::PickArea(bool onNewRow, bool withHeight) {
    InHost([&, scale = Scale()] {
        const auto a = PickRectangle();
        if (!a) return;
        const auto millimetres = [&](double metres) { return GeneralNumber(RoundAsShown(metres * 1000 / scale, 6)); };
        (onNewRow ? Append : Fill)(
            *MLG, SheetColumn::X,
            {GeneralNumber(a->Xmin), GeneralNumber(a->Ymin),
             withHeight ? millimetres(a->Xmax - a->Xmin) : ValEditWAH->text(), millimetres(a->Ymax - a->Ymin)});
    });
}

void TGeRaMainFrm::AddPickedText() {
    InHost([this, scale = Scale()] {
        PickedText text;
        if (!WasPicked(CadPickTextElement(u"Wskaż tekst"_s, text))) return;
        const auto base = PickPoint(u"Wskaż punkt bazowy"_s);
        if (!base) return;
        Append(*NvGridFixTxt, 0,
               {text.Text, OnSheet(text.Origin.Y - base->Y, scale), OnSheet(text.Origin.X - base->X, scale), "LD",
                OnSheet(text.Height, scale), OnSheet(text.Width, scale), "LD",
                FloatToStrFixedInv(text.Rotation * 180 / std::numbers::pi, 4)});
    });
}

void TGeRaMainFrm::PickTextOffset() {
    InHost([this, scale = Scale()] {
        const auto place = PickPoint(u"Wskaż punkt wstawienia tekstu"_s);
        if (const auto base = place ? PickPoint(u"Wskaż punkt bazowy"_s) : std::nullopt)
            Fill(*NvGridFixTxt, TextColumn::X,
                 {OnSheet(place->Y - base->Y, scale), OnSheet(place->X - base->X, scale)});
    });
}

void TGeRaMainFrm::AddReference(const QString& file) { Append(*NvGridDwgIns, 0, {file, {}, {}, {}, "T"}); }

void TGeRaMainFrm::AddReferenceFiles() {
    const QString drawings =
        Bridge().IsUstn()         ? u"Pliki MicroStation (DGN, RDL) (*.dgn *.rdl);;DGN (*.dgn);;RDL (*.rdl)"_s
        : Bridge().IsAcadFamily() ? u"Pliki AutoCAD (DWG, DXF) (*.dwg *.dxf);;DWG (*.dwg);;DXF (*.dxf)"_s
                                  : u"Pliki projektowe (DGN, RDL, DWG, DXF) (*.dgn *.rdl *.dwg *.dxf)"_s;
    Prompts::FileQuestion question{
        .title = "Dodaj pliki", .folder = EditWorkFolder->text(), .filter = drawings + ";;Wszystkie pliki (*)"};
    Lowered([&] {
        for (const QString& file : Prompts::The().OpenFiles(question).value_or(QStringList())) AddReference(file);
    });
}

void TGeRaMainFrm::AddCurrentDrawing() {
    InHost([this] {
        if (const QString file = CadGetActiveFileName(); QFileInfo::exists(file)) AddReference(file);
    });
}

// Without a folder they become bare names.
void TGeRaMainFrm::MoveReferencesTo(const QString& folder) {
    for (int row = 1; row < NvGridDwgIns->RowCount(); ++row) {
        const QString name = NvGridDwgIns->Cell(ReferenceColumn::File, row).replace(u'\\', u'/').section(u'/', -1);
        if (name.isEmpty()) continue;
        NvGridDwgIns->SetCell(ReferenceColumn::File, row, folder.isEmpty() ? name : QDir(folder).filePath(name));
    }
}

// ---------------------------------------------------------------------------------------------------------- the run

std::optional<Pen> TGeRaMainFrm::PenControls::Pen() const {
    if (!draw->isChecked()) return {};
    return frames::Pen{edits[0]->text(), edits[1]->text(), edits[2]->text(), edits[3]->text()};
}

FrameProject TGeRaMainFrm::Project() const {
    const QString folder = ExistingPath(EditWorkFolder->text()), seed = ExistingPath(EditSeedFile->text());
    const QString workDir = QFileInfo(folder).isDir() ? folder : QFileInfo(seed).absolutePath();
    return {.Sheets = RowsOf(*MLG),
            .Texts = RowsOf(*NvGridFixTxt),
            .Lines = RowsOf(*NvGridLines),
            .References = RowsOf(*NvGridDwgIns),
            .Constants = MemoTxtConst->toPlainText().split(u'\n'),
            .MapRect = fMapRect.Pen(),
            .SheetRect = fSheetRect.Pen(),
            .Grid = fGrid.Pen(),
            .Sketch = fSketch.Pen(),
            .SketchX = ValEditXSzUS->Value(),
            .SketchY = ValEditYSzUS->Value(),
            .Height = ValEditWAH->Value(),
            .Width = ValEditWAW->Value(),
            .Bottom = ValEditXBOfs->Value(),
            .Top = ValEditXTOfs->Value(),
            .Left = ValEditYLOfs->Value(),
            .Right = ValEditYROfs->Value(),
            .Scale = Scale(),
            .MultiFiles = MakesNewFiles(),
            .CreateNewFiles = CheckBoxCeateNewFiles->isChecked(),
            .Draw = CheckBoxDraw->isChecked(),
            .AttachReferences = CheckBoxAttachRef->isChecked(),
            .SeedFile = seed.isEmpty() ? seed : ExistingPath(QDir(workDir).absoluteFilePath(seed)),
            .GeRaWorkDir = workDir,
            .GeRaTemplatesFolder = GeRaTemplatesFolder,
            .GeRaDrawingsFolder = GeRaDrawingsFolder};
}

void TGeRaMainFrm::BitBtn1Click() {
    EditSeedFile->setText(EditSeedFile->text().remove(u'"'));
    const FrameProject project = Project();
    if (project.MultiFiles && project.CreateNewFiles && !QFileInfo(project.SeedFile).isFile())
        return Lowered([] {
            Prompts::The().Tell("Nie określono pliku prototypowego lub nie znaleziono ścieżki", Prompts::Icon::Warning);
        });
    fDone->clear();
    InHost([&] { fDone->setText(u"Wykonane arkusze: %1"_s.arg(KreslRamki(project, {AskReplace, AskRetry}))); });
}

}  // namespace morvel
