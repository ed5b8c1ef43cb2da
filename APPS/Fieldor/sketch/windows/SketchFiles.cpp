#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <QFileInfo>
#include <stdexcept>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/model/SketchFile.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace fieldor {
namespace {

const QString kNewMap = u"szkic.tsp"_s;

Prompts::FileQuestion Question(const QString& title, const QString& folder, const QString& name) {
    return {.title = title,
            .folder = folder,
            .name = name,
            .filter = u"Mapy (*.tsp);;Wszystkie pliki (*)"_s,
            .extension = u"tsp"_s};
}

}  // namespace

void TFSzkic::TakeName(const QString& file) {
    MapName = file;
    setWindowTitle(file.isEmpty() ? kNewMap : QFileInfo(file).fileName());
}

void TFSzkic::Write(const QString& file) {
    CMMouseLeave();
    const platform::BusyCursor busy;
    if (const auto written = WriteSketchFile(file, ObjectList, Viewport); !written)
        throw std::runtime_error(written.error().toStdString());
    ObjectList.Modified = false;
    TakeName(file);
}

// False: cancelled, or the map is in no file of its own.
bool TFSzkic::Save() {
    if (MapName.isEmpty()) return SaveAs();
    Write(MapName);
    return true;
}

bool TFSzkic::SaveAs() {
    const QFileInfo now(MapName);
    Prompts::FileQuestion question =
        Question(u"Zapisz jako"_s, MapName.isEmpty() ? fSession.Job().Folder() : now.path(),
                 MapName.isEmpty() ? kNewMap : now.fileName());
    const auto file = Prompts::The().SaveFile(question);
    if (!file) return false;
    if (file->endsWith(u".dxf"_s, Qt::CaseInsensitive)) {  // for other programs: the map itself is yet to be saved
        WriteDrawing(*file);
        return false;
    }
    Write(*file);
    return true;
}

void TFSzkic::WriteDrawing(const QString& file) {
    CMMouseLeave();
    TellMovedPoints();
    if (const auto written = WriteSketchDxf(file, ObjectList, Viewport); !written)
        throw std::runtime_error(written.error().toStdString());
}

bool TFSzkic::FormCloseQuery() {
    CMMouseLeave();
    ShowState();
    if (!ObjectList.Modified) return true;
    using enum Prompts::Answer;
    const QString name = MapName.isEmpty() ? kNewMap : QDir::toNativeSeparators(MapName);
    const auto answer =
        Prompts::The().Ask(name + u" zmienił się. Czy zapisać zmiany ?"_s, Prompts::Buttons::YesNoCancel);
    return answer == No || (answer == Yes && Save());
}

void TFSzkic::NewMap() {
    if (Prompts::The().AskToLose(u"Aktualna mapa zostanie usunięta !"_s, Prompts::Buttons::OkCancel)) InitSketch();
}

// A file that can't be read leaves the open sketch and its name as they are.
void TFSzkic::OpenMap() {
    if (!FormCloseQuery()) return;
    Prompts::FileQuestion question = Question(u"Otwórz"_s, fSession.Job().Folder(), {});
    const auto file = Prompts::The().OpenFile(question);
    if (!file) return;
    const platform::BusyCursor busy;
    if (const auto read = ReadSketchFile(*file, ObjectList, Viewport); !read)
        throw std::runtime_error(read.error().toStdString());
    UseArrow();
    TakeName(*file);
    ShowScale();
    ValidateObjects();
}

void TFSzkic::BmpToClipboard() {
    TellMovedPoints();
    QApplication::clipboard()->setPixmap(Paper->Picture());
}

}  // namespace fieldor
