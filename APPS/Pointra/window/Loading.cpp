// How points get from files into the main window's table.
#include <QDropEvent>
#include <QMimeData>

#include "APPS/Pointra/core/Photo.h"
#include "APPS/Pointra/core/Precision.h"
#include "APPS/Pointra/core/Systems.h"
#include "APPS/Pointra/sketch/SketchWindow.h"
#include "APPS/Pointra/window/DegreesWindow.h"
#include "APPS/Pointra/window/MainWindow.h"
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

QString WithRoundingNote(QString status, bool rounded) {
    if (!rounded) return status;
    if (!status.endsWith(u'.')) status += u'.';
    return status + u' ' +
           Msg("msgCoordinatesRounded", "Uwaga: współrzędne zaokrąglono, zobacz Narzędzia > Opcje > Dokładność.");
}

QStringList LocalFiles(const QMimeData& dragged) {
    QStringList paths;
    for (const QUrl& url : dragged.urls())
        if (url.isLocalFile()) paths << url.toLocalFile();
    return paths;
}

}  // namespace

struct TPnMain::FileRows {
    std::vector<GridRow> rows;
    QString unconverted;  // the places that the chosen system doesn't reach; they keep their degrees
    bool rounded = false;
};

// Only at its end a text tells that all its points are degrees. Then it is read once more, with their decimals.
std::expected<TPnMain::FileRows, QString> TPnMain::RowsOfText(const PointSource& read, qint64 bytes) const {
    const platform::BusyCursor busy;
    constexpr int kBytesOfLine = 32;
    FileRows text;
    text.rows.reserve(bytes / kBytesOfLine);
    TextPrecision precision(DB.decimals);
    for (int pass = 0; pass == 0 || (pass == 1 && precision.IsInDegrees()); ++pass) {
        text.rows.clear();
        const auto done = read([&](const misc::PointRecord& point) {
            precision.See(point);
            text.rows.push_back(gis::RowOf(point, precision.Needed(point)));
        });
        if (!done) return std::unexpected(done.error());
    }
    text.rounded = precision.IsRounded();
    return text;
}

std::expected<TPnMain::FileRows, QString> TPnMain::ReadRows(const QString& path) {
    if (!IsPhoto(path) && !misc::IsGeographicFile(path))
        return RowsOfText([&](const auto& add) { return misc::ReadPointFile(path, add); }, QFileInfo(path).size());

    if (!fGeoInputSystem) fGeoInputSystem = Kept<TWgsTransformFrm>().Ask();
    const QString system = *fGeoInputSystem;
    std::optional<gis::Transformation> way;
    if (!system.isEmpty()) {
        auto found = TransformationBetween(system, system);
        if (!found) return std::unexpected(found.error());
        way = std::move(*found);
    }
    const gis::Decimals inDegrees{kDegreeDecimals, DB.decimals.H},
        inSystem{DecimalsIn(system, DB.decimals.XY), DB.decimals.H};
    const platform::BusyCursor busy;
    FileRows file;
    RowNumbers failed;
    const auto done = ReadPoints(path, [&](const misc::PointRecord& point) {
        if (!way) return file.rows.push_back(gis::RowOf(point, inDegrees));
        const auto place = way->GeographicToTarget(point.X, point.Y);
        if (!place) failed.push_back(int(file.rows.size()));
        file.rows.push_back(
            place ? gis::RowOf({point.number, point.code, double(place->X), double(place->Y), point.H}, inSystem)
                  : gis::RowOf(point, inDegrees));
    });
    if (!done) return std::unexpected(done.error());
    file.unconverted = NamesOf(file.rows, failed);
    return file;
}

int TPnMain::AddRows(std::vector<GridRow> rows, bool merge) {
    const int count = int(rows.size());
    if (!merge) StringGrid1.GoTo(kColNr, 1);
    StringGrid1.SetRowsFrom(merge ? DB.GetCount() + 1 : 1, std::move(rows));
    SetTableModified(merge);
    if (!merge) fRoundedFiles.clear();
    if (!merge) fSearchRow = fMouseSelectionRow = 0;
    if (!merge && fSketch) fSketch->ZoomAll();
    return count;
}

bool TPnMain::DbLoadGeoPntBase(const QString& path, bool merge) {
    const QDateTime time = QFileInfo(path).lastModified();
    auto file = ReadRows(path);
    if (!file) {
        Prompts::The().Tell(file.error(), Prompts::Icon::Error);
        return false;
    }
    AddRows(std::move(file->rows), merge);
    if (!merge) CurrentPointFile = path, fFileTime = time;
    ShowTitle();
    if (file->rounded) fRoundedFiles << QFileInfo(path).canonicalFilePath();
    SetStatus(WithRoundingNote(Msg("msgPointCount", "Ilość punktów") + u": "_s + QString::number(DB.GetCount()),
                               file->rounded));
    if (!file->unconverted.isEmpty())
        Warn(Msg("msgPointsLeftInDegrees", "Punkty leżące poza zasięgiem układu pozostały w stopniach: %s",
                 {file->unconverted}));
    return true;
}

void TPnMain::MergeText(const QString& text, const QString& source, const misc::TextImportSetup& setup,
                        QString (*status)(const QString& count)) {
    const QByteArray bytes = text.toUtf8();
    FileRows read =
        Must(RowsOfText([&](const auto& add) { return misc::ReadPointText(bytes, source, setup, add); }, bytes.size()));
    const int count = AddRows(std::move(read.rows), true);
    SetStatus(WithRoundingNote(status(QString::number(count)), read.rounded));
}

bool TPnMain::WasRounded(const QString& path) const {
    return fRoundedFiles.contains(QFileInfo(path).canonicalFilePath());
}

bool TPnMain::WasChangedByOthers(const QString& path) const {
    const QFileInfo file(path);
    return file.exists() && file == QFileInfo(CurrentPointFile) && file.lastModified() != fFileTime;
}

bool TPnMain::MayDropChanges() const {
    return !TableModified() || DB.IsEmpty() ||
           Prompts::The().AskToLose(
               Msg("msgDropChangesQuery", "Tabela została zmieniona. Czy porzucić jej zawartość?"));
}

void TPnMain::NewTable() {
    if (!MayDropChanges()) return;
    AddRows({}, false);
    CurrentPointFile.clear();
    ShowTitle();
    SetStatus({});
}

void TPnMain::OpenChosenFile(const QString& path, bool merge) {
    if (!merge && !MayDropChanges()) return;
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
