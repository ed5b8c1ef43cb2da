// The main window's commands that open the generators of frames and of grids.
#include <QFileInfo>
#include <QLabel>
#include <QScopeGuard>
#include <QVBoxLayout>

#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/frames/windows/CrossGridWindow.h"
#include "APPS/Morvel/frames/windows/FrameGeneratorWindow.h"
#include "COMMON/CAD/bridge/DrawingLists.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/State.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Controls.h"

using namespace Qt::StringLiterals;
using namespace cad;
using namespace platform;

namespace morvel {
namespace {

void WithMainWindowMinimised(const std::function<void()>& work) {
    QWidget* main = Morvel().Window().Widget();
    if (!main) return work();
    const Qt::WindowStates state = main->windowState();
    main->setWindowState(state | Qt::WindowMinimized);
    const auto restore = qScopeGuard([&] { main->setWindowState(state); });
    work();
}

std::optional<int> ChooseLine(const QStringList& lines) {
    Form form;
    form.setWindowTitle("Tworzenie projektu ramki");
    auto* list = new ListBox(&form, false);
    list->setObjectName("Templates");
    list->setSelectionMode(QAbstractItemView::SingleSelection);
    list->SetLines(lines);
    list->setCurrentRow(0);
    QObject::connect(list, &ListBox::itemDoubleClicked, &form, [&] { form.SetResult(ModalResult::Ok); });
    auto* layout = new QVBoxLayout(&form);
    layout->addWidget(new QLabel("Wybierz szablon:"));
    layout->addWidget(list);
    form.AddButtons(*layout, {{"OK", ModalResult::Ok}, {"Anuluj", ModalResult::Cancel}});
    return form.ShowModal() == ModalResult::Ok ? std::optional(list->currentRow()) : std::nullopt;
}

std::optional<QString> ChooseFrameTemplate(const QString& folder) {
    const QStringList files = FilesIn(folder, u"*.pgr"_s);
    QStringList names;
    for (const QString& file : files) names << QFileInfo(file).completeBaseName();
    const auto chosen = ChooseLine(names << u"Przeglądaj..."_s);
    if (!chosen) return {};
    if (*chosen < files.size()) return files.value(*chosen);
    Prompts::FileQuestion question{.title = "Wybierz szablon", .folder = folder, .filter = kFrameProjectFilter};
    return Prompts::The().OpenFile(question);
}

QStringList DrawingsOfTheMap(const QString& openDrawing) {
    QString references;
    if (Morvel().Config.MultipleFiles) CadGetReferenceFiles(references);
    return (Morvel().Config.MultipleFiles ? references : QFileInfo(openDrawing).fileName())
        .split(u"\r\n"_s, Qt::SkipEmptyParts);
}

void Generatorramek1Click() {
    const Configuration& config = Morvel().Config;
    TGeRaMainFrm form;
    if (const auto file = ChooseFrameTemplate(config.FramesFolder())) form.ReadTemplate(*file);
    const QString drawing = CadGetActiveFileName();
    form.SetSources(QFileInfo(drawing).isAbsolute() ? QFileInfo(drawing).path() : QString(), config.SeedFile,
                    config.ResourceFolder + (Bridge().IsUstn() ? "/Dgn" : "/Dwg"), qRound(config.MapScale));
    if (form.MakesNewFiles())
        for (const QString& file : DrawingsOfTheMap(drawing)) form.AddReference(file);
    form.ShowModal();
}

void Generatorsiatki1Click() { TGenSiatkiF(qRound(Morvel().Config.MapScale)).ShowModal(); }

const Commands kGenerators(
    Menu::Tools, 10,
    {
        {"Generatorramek1", "Generator ramek", [] { WithMainWindowMinimised(Generatorramek1Click); }},
        {"Generatorsiatki1", "Generator siatki krzyży", [] { WithMainWindowMinimised(Generatorsiatki1Click); }},
    });

}  // namespace
}  // namespace morvel
