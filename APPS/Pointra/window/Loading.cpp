// How points get from files into the main window's table.
#include <QDropEvent>
#include <QMimeData>

#include "APPS/Pointra/core/Photo.h"
#include "APPS/Pointra/core/Systems.h"
#include "APPS/Pointra/sketch/SzkicF.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "APPS/Pointra/window/WgsTransformFrm.h"
#include "COMMON/GisCommons/transform/Transformation.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace pointra {
namespace {

std::expected<void, QString> ReadPoints(const QString& path, const misc::AddPointRecord& add) {
    if (!IsPhoto(path)) return misc::ReadPointFile(path, add);
    const auto photo = ReadGPSExif(path);
    if (!photo) return std::unexpected(path + u": zdjęcie nie zawiera położenia GPS"_s);
    add({photo->name.toStdString(), {}, photo->X, photo->Y, photo->H});
    return {};
}

QStringList LocalFiles(const QMimeData& dragged) {
    QStringList paths;
    for (const QUrl& url : dragged.urls())
        if (url.isLocalFile()) paths << url.toLocalFile();
    return paths;
}

}  // namespace

// A place that the chosen system doesn't reach keeps its degrees, and is named in `unconverted`.
std::expected<std::vector<GridRow>, QString> TPnMain::ReadRows(const QString& path, QString& unconverted) {
    const bool geographic = IsPhoto(path) || misc::IsGeographicFile(path);
    if (geographic && !fGeoInputSystem) fGeoInputSystem = Kept<TWgsTransformFrm>().Ask();
    const QString system = geographic ? *fGeoInputSystem : QString();
    if (!system.isEmpty())
        if (const auto chosen = ChooseSystems(system, system); !chosen) return std::unexpected(chosen.error());
    const gis::Decimals inDegrees{kDegreeDecimals, fOptions.Zprec};
    const gis::Decimals inSystem{geographic ? DecimalsIn(system, fOptions.XYprec) : fOptions.XYprec, fOptions.Zprec};

    const platform::BusyCursor busy;
    std::vector<GridRow> rows;
    constexpr int kBytesOfLine = 32;
    rows.reserve(geographic ? 0 : QFileInfo(path).size() / kBytesOfLine);
    RowNumbers failed;
    const auto read = ReadPoints(path, [&](const misc::PointRecord& point) {
        if (system.isEmpty()) return rows.push_back(gis::RowOf(point, geographic ? inDegrees : inSystem));
        const auto place = gis::GeographicToTarget(point.X, point.Y);
        if (!place) failed.push_back(int(rows.size()));
        rows.push_back(
            place ? gis::RowOf({point.number, point.code, double(place->X), double(place->Y), point.H}, inSystem)
                  : gis::RowOf(point, inDegrees));
    });
    if (!read) return std::unexpected(read.error());
    unconverted = NamesOf(rows, failed);
    return rows;
}

int TPnMain::AddRows(std::vector<GridRow> rows, bool merge) {
    const int count = int(rows.size());
    if (!merge) StringGrid1.GoTo(kColNr, 1);
    StringGrid1.SetRowsFrom(merge ? DB.GetCount() + 1 : 1, std::move(rows));
    SetTableModified(merge);
    if (!merge) fSearchRow = fMouseSelectionRow = 0;
    if (!merge && fSketch) fSketch->ZoomAll();
    return count;
}

bool TPnMain::DbLoadGeoPntBase(const QString& path, bool merge) {
    QString unconverted;
    auto rows = ReadRows(path, unconverted);
    if (!rows) {
        Prompts::The().Tell(rows.error(), Prompts::Icon::Error);
        return false;
    }
    const int count = AddRows(std::move(*rows), merge);
    if (!merge) CurrentPointFile = path;
    ShowTitle();
    SetStatus(Msg("msgPointCount", "Ilość punktów") + u": "_s + QString::number(merge ? DB.GetCount() : count));
    if (!unconverted.isEmpty())
        Warn(Msg("msgPointsLeftInDegrees", "Punkty leżące poza zasięgiem układu pozostały w stopniach: %s",
                 {unconverted}));
    return true;
}

int TPnMain::MergeText(const QString& text, const QString& source, const misc::TextImportSetup& setup) {
    std::vector<GridRow> rows;
    Must(misc::ReadPointText(text.toUtf8(), source, setup,
                             [&](const misc::PointRecord& point) { rows.push_back(gis::RowOf(point, DB.decimals)); }));
    return AddRows(std::move(rows), true);
}

void TPnMain::NewTable() {
    AddRows({}, false);
    CurrentPointFile.clear();
    ShowTitle();
    SetStatus({});
}

void TPnMain::OpenChosenFile(const QString& path, bool merge) {
    BeginBatchOfFiles();
    if (!DbLoadGeoPntBase(path, merge)) return;
    fRecentFiles.AddRecentFile(path, true);
    fRecentFiles.SaveRecentFiles();
}

void TPnMain::OpenRecentFile(const QString& path) {
    if (QFileInfo::exists(path))
        OpenChosenFile(path, false);
    else
        SetStatus(Msg("msgFileNotFound", "Plik %s nie został znaleziony", {path}));
}

void TPnMain::DropFiles(const QStringList& paths) {
    if (DB.IsEmpty() && paths.size() == 1) return OpenChosenFile(paths[0], false);
    BeginBatchOfFiles();
    activateWindow();
    if (!Prompts::The().AskYesNo(Msg("msgAddFilesQuery", "Czy chcesz dopisać współrzędne z tych plików do tabeli?")))
        return;
    for (const QString& path : paths) DbLoadGeoPntBase(path, true);
}

void TPnMain::dragEnterEvent(QDragEnterEvent* event) {
    if (LocalFiles(*event->mimeData()).isEmpty()) return;
    event->setDropAction(Qt::CopyAction);
    event->accept();
}

// Later, since the program that the files were dragged from waits until the drop has ended.
void TPnMain::dropEvent(QDropEvent* event) {
    QMetaObject::invokeMethod(
        this, [this, paths = LocalFiles(*event->mimeData())] { RunCommand([&] { DropFiles(paths); }); },
        Qt::QueuedConnection);
    event->setDropAction(Qt::CopyAction);
    event->accept();
}

}  // namespace pointra
