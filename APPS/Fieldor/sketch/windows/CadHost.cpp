#include "APPS/Fieldor/sketch/windows/CadHost.h"

#include <QFile>
#include <QLibrary>
#include <stdexcept>

#include "APPS/Fieldor/sketch/windows/SketchWindow.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/TemporaryFiles.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

using F17 = bool (*)(cad::Ref<cad::ICadModelApplication>& App);

// Only beside the program: the current folder may be somebody else's job.
F17 Library() {
    static const auto f17 = reinterpret_cast<F17>(QLibrary::resolve(platform::ProgramFolder() + u"/Quillon"_s, "f17"));
    return f17;
}

struct Deleted {
    const QString file;
    ~Deleted() { QFile::remove(file); }
};

}  // namespace

bool HasCadHost() { return Library() != nullptr; }

bool GetCadModelApplication(cad::Ref<cad::ICadModelApplication>& App) {
    App = nullptr;
    return HasCadHost() && Library()(App) && App;
}

// The whole sketch goes to the host's drawing, and the host shows what this window shows. The file stays when there is
// no host: it can be imported by hand.
void TFSzkic::ExportHalvane() {
    const QString file = platform::NewTemporaryFile(u"szkic"_s, u".dxf"_s);
    WriteDrawing(file);
    cad::Ref<cad::ICadModelApplication> App;
    if (!GetCadModelApplication(App)) return;
    const Deleted deleted{file};
    const cad::Ref<cad::ICadModelDocument> drawing = App->Get_ActiveDocument();
    if (!drawing) throw std::runtime_error("W programie CAD nie jest otwarty żaden rysunek");
    drawing->Import(file, {0, 0, 0}, 1);
    const TerrainRect shown = Viewport.Window();
    App->ZoomWindow({shown.miny, shown.minx, 0}, {shown.maxy, shown.maxx, 0});
}

}  // namespace fieldor
