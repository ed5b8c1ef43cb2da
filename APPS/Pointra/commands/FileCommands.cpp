// Points come from and go to files, the clipboard and the cloud.
#include <QClipboard>
#include <QLineEdit>
#include <QMimeData>
#include <QPushButton>

#include "APPS/Pointra/core/Photo.h"
#include "APPS/Pointra/core/Systems.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "COMMON/GisCommons/cloud/CloudClip.h"
#include "COMMON/GisCommons/transform/Transformation.h"
#include "COMMON/GisCommons/writers/GeoTableWriters.h"
#include "COMMON/Misc/controls/ButtonEditDialogs.h"
#include "COMMON/Misc/internet/Internet.h"
#include "COMMON/Misc/settings/DebugLog.h"
#include "COMMON/Misc/settings/TempFiles.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;
using namespace gis;
using platform::Prompts;

namespace pointra {
namespace {

// What a Yes drops or falsifies can't be had back.
bool Confirm(const QString& question) { return Prompts::The().AskToLose(question, Prompts::Buttons::YesCancel); }

void Prepare(misc::TButtonEditDialog& dialog, TPnMain& main, const QString& setupCommand) {
    if (!main.CurrentPointFile.isEmpty()) dialog.setDirectory(QFileInfo(main.CurrentPointFile).path());
    dialog.BottomEdit().hide();
    dialog.BottomButton().setText(Msg("msgOptions", "Opcje") + u"..."_s);
    dialog.BottomButton().setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    dialog.OnButtonClick = [&main, setupCommand] { main.Run(setupCommand); };
}

void Open(TPnMain& main, bool merge) {
    misc::TButtonEditOpenDialog dialog(&main);
    Prepare(dialog, main, u"MenuItemImportSetup"_s);
    QStringList filters = misc::GetPointBaseFilter().split(u";;"_s);
    filters.insert(filters.size() - 1, u"JPEG (*.jpg *.jpeg)"_s);
    dialog.setNameFilters(filters);
    if (const QString path = dialog.Execute(); !path.isEmpty()) main.OpenChosenFile(path, merge);
}

void Reload(TPnMain& main) {
    const QString path = main.CurrentPointFile;
    main.BeginBatchOfFiles();
    if (QFileInfo::exists(path) &&
        Confirm(Msg("msgReloadFileConfirm", "Czy na pewno chcesz ponownie wczytać plik %s ?", {path})))
        main.DbLoadGeoPntBase(path, false);
}

// --------------------------------------------------------------------------------------------------------- exports

QString PointsAsText(TPnMain& main) {
    return RowsAsText(main.Table(), main.Rows(), main.Options().TxtOutFrmt, main.Options().TxtOutSep);
}

void MustWrite(const QString& path, std::expected<void, QString> written) {
    if (!written && !written.error().contains(path)) written = std::unexpected(path + u": "_s + written.error());
    Must(std::move(written));
}

// Written over the table's own file, an export may have left only the table with all that stood there.
void TellWritten(TPnMain& main, const QString& path, qsizetype count) {
    if (QFileInfo(path) == QFileInfo(main.CurrentPointFile)) main.SetTableModified(), main.NoteFileTime();
    main.SetStatus(Msg("msgPointsWritten", "Zapisano %s punktów w pliku %s.",
                       {QString::number(count), QFileInfo(path).fileName()}));
}

// It may hold what the table doesn't.
bool MayReplace(TPnMain& main, const QString& path) {
    if (main.WasRounded(path) && !Confirm(Msg("msgOverwriteFinerFile",
                                              "Plik %s zawiera dokładniejsze współrzędne niż tabela, w której zostały "
                                              "zaokrąglone. Czy mimo to go zastąpić?",
                                              {path})))
        return false;
    return !main.WasChangedByOthers(path) ||
           Confirm(Msg("msgOverwriteChangedFile",
                       "Plik %s zmienił w międzyczasie inny program. Czy mimo to go zastąpić?", {path}));
}

void ExportTxt(TPnMain& main) {
    if (main.DB.IsEmpty()) return;
    const QString kind = Msg("msgTextFiles", "pliki tekstowe");
    const QStringList filters{kind + u" (*.txt)"_s, kind + u" - UNICODE (*.txt)"_s, kind + u" (*.*)"_s};
    misc::TButtonEditSaveDialog dialog(&main);
    Prepare(dialog, main, u"MenuItemExportSetup"_s);
    dialog.setNameFilters(filters);
    dialog.setDefaultSuffix(u"txt"_s);
    QObject::connect(&dialog, &QFileDialog::filterSelected, [&](const QString& filter) {
        dialog.setDefaultSuffix(filter == filters[2] ? QString() : u"txt"_s);
    });
    // Selected rows alone would take the others out of the file.
    const QFileInfo current(main.CurrentPointFile);
    if (!main.CurrentPointFile.isEmpty() && main.Rows(Scope::Selected).empty())
        dialog.selectFile(IsPhoto(current.filePath()) || misc::IsGeographicFile(current.filePath())
                              ? current.completeBaseName() + u".txt"_s
                              : current.fileName());
    const QString path = dialog.Execute();
    if (path.isEmpty()) return;
    if (!MayReplace(main, path)) return;
    const QString text = PointsAsText(main);
    MustWrite(path, dialog.selectedNameFilter() == filters[1]
                        ? platform::WriteFile(path, "\xEF\xBB\xBF" + text.toUtf8().replace('\n', "\r\n"))
                        : platform::WriteTextFile(path, text));
    TellWritten(main, path, text.count(u'\n'));
    if (IsReadAs(text, main.Table())) main.TakeAsSaved(path);
}

void WarnOfLongNumbers(TPnMain& main, RowNumbers rows) {
    constexpr qsizetype kLongestInPcx = 6;
    std::erase_if(rows, [&](int row) { return main.PointAt(row).name.size() <= kLongestInPcx; });
    if (!rows.empty())
        Warn(Msg("msgTooLongForPcx",
                 "Numery tych punktów są dłuższe niż 6 znaków formatu PCX5 i mogą nie dać się odczytać: %s",
                 {NamesOf(main.Table(), rows)}));
}

// The degrees of WGS 84 for each point, which has them itself without a way there; NaN where there are none.
std::vector<GeoPoint> PlacesOf(const std::vector<MapPoint>& points, const std::optional<Transformation>& way) {
    std::vector<GeoPoint> places(points.size());
    if (way)
        way->SourceToGeographic(points, places);
    else
        std::ranges::transform(points, places.begin(), [](const MapPoint& p) { return GeoPoint{p.X, p.Y}; });
    return places;
}

// Gives the rows that are in the file; without any there is none.
RowNumbers ExportGPS(TPnMain& main, TGeoTableGisExportFormat format, const QString& path) {
    const QString system =
        RecognisedSystem(GetGeoTableStatistics(main.Points()).value_or(GeoTableStatistics()), AcrossSystems::None);
    misc::WriteDebugLog(u"WGS84 export, type %1 cs: %2"_s.arg(int(format)).arg(system));
    const auto way = system.isEmpty() || system == kWgs84 ? std::nullopt : Transformation::Between(system, system);
    if (!way && system != kWgs84 &&
        !Confirm(Msg("msgProjectionNotRecognized",
                     "Nie rozpoznano układu współrzędnych. Czy potraktować współrzędne jako stopnie "
                     "dziesiętne w WGS84?")))
        return {};

    const PlacedRows placed(main.Table(), main.Rows());
    const std::vector<GeoPoint> places = PlacesOf(placed.points, way);
    const auto table = CreateMemoryGeoTable();
    RowNumbers written;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const TGeoPoint point = main.PointAt(placed.rows[i]);
        const QString name = point.name.isEmpty() ? QString::number(placed.rows[i]) : point.name;
        const bool isOnGlobe = std::abs(places[i].latitude) <= 90 && std::abs(places[i].longitude) <= 180;
        if (!isOnGlobe) continue;
        table->AddPoint({name, point.code, places[i].latitude, places[i].longitude, point.H});
        written.push_back(placed.rows[i]);
    }
    if (!written.empty()) MustWrite(path, ExportGisFile(*table, format, path));
    if (format == gtefPCX) WarnOfLongNumbers(main, written);
    main.TellLeftOut(written);
    return written;
}

// Instruments know points by their numbers.
RowNumbers ExportToInstrument(TPnMain& main, const QString& path, bool onlyPlaced,
                              const std::function<std::expected<void, QString>()>& write) {
    RowNumbers rows = main.Rows();
    std::erase_if(rows, [&](int row) {
        const TGeoPoint point = main.PointAt(row);
        return point.name.simplified().isEmpty() || (onlyPlaced && !point.IsPlaced());
    });
    if (!rows.empty()) MustWrite(path, write());
    main.TellLeftOut(rows);
    return rows;
}

Commands::Command Export(const char* kind, const char* extension,
                         std::function<RowNumbers(TPnMain&, const QString&)> write) {
    return [=](TPnMain& main) {
        if (main.DB.IsEmpty()) return;
        Prompts::FileQuestion question{.title = u"Zapisz jako"_s,
                                       .folder = QFileInfo(main.CurrentPointFile).path(),
                                       .filter = u"%1 (*.%2)"_s.arg(kind, extension),
                                       .extension = extension};
        const auto path = Prompts::The().SaveFile(question);
        const RowNumbers written = path && MayReplace(main, *path) ? write(main, *path) : RowNumbers();
        if (!written.empty()) TellWritten(main, *path, std::ssize(written));
    };
}

Commands::Command ExportGis(const char* kind, const char* extension, TGeoTableGisExportFormat format) {
    return Export(kind, extension,
                  [format](TPnMain& main, const QString& path) { return ExportGPS(main, format, path); });
}

// National coordinates overflow the words of GSI 8, and who reads them by their width takes them for damaged.
bool ChoosesLongWords(TPnMain& main) {
    if (FitsGsi8(main.Points())) return false;
    const Prompts::Answer answer =
        Prompts::The().Ask(Msg("msgTooLongForGsi8",
                               "Numery lub współrzędne nie mieszczą się w 8 znakach formatu GSI 8 i plik może nie dać "
                               "się odczytać. Czy zapisać go w formacie GSI 16?"),
                           Prompts::Buttons::YesNoCancel, Prompts::Icon::Warning);
    if (answer == Prompts::Answer::Cancel) throw platform::Abort();
    return answer == Prompts::Answer::Yes;
}

Commands::Command ExportGsi(bool gsi16) {
    return Export("Leica GSI", "gsi", [gsi16](TPnMain& main, const QString& path) {
        const bool longWords = gsi16 || ChoosesLongWords(main);
        return ExportToInstrument(main, path, false, [&] { return WriteGsiFile(main.Points(), longWords, path); });
    });
}

void ShowInGoogleEarth(TPnMain& main) {
    if (main.DB.IsEmpty()) return;
    const QString path = platform::NewTemporaryFile(u"Pointra_"_s, u".kml"_s);
    misc::RegisterTempFile(path);
    if (!ExportGPS(main, gtefKML, path).empty() && !platform::OpenFile(path))
        Warn(Msg("msgCannotOpenFile", "Nie można otworzyć pliku %s", {path}));
}

// --------------------------------------------------------------------------------------------- clipboard and cloud

// Between our own tables nothing is guessed: X and Y that the user has exchanged stay exchanged.
const QString kOwnPoints = u"application/x-pointra-points"_s;
const misc::TextImportSetup kOwnSetup{.automatic = false, .separator = u"\t"_s, .joinSeparators = false};

QString OwnText(const TPnMain& main) {
    return RowsAsText(main.Table(), main.Rows(), u"NXYHK"_s, u"\t"_s, EmptyStart::Kept);
}

void CopyPoints(TPnMain& main) {
    const int count = main.StringGrid1.SelectedRowCount();
    if (count == 0) return;
    auto* points = new QMimeData;
    points->setText(PointsAsText(main));
    points->setData(kOwnPoints, OwnText(main).toUtf8());
    QGuiApplication::clipboard()->setMimeData(points);
    main.SetStatus(Msg("msgPointsCopiedToClipboard", "Skopiowano %s punktów do schowka", {QString::number(count)}));
}

void PastePoints(TPnMain& main) {
    const QMimeData* copied = QGuiApplication::clipboard()->mimeData();
    const QByteArray own = copied ? copied->data(kOwnPoints) : QByteArray();
    const QString text = own.isEmpty() ? QGuiApplication::clipboard()->text() : QString::fromUtf8(own);
    if (text.trimmed().isEmpty()) return;
    main.MergeText(text, u"Schowek"_s, own.isEmpty() ? misc::ImportTxtSetup() : kOwnSetup, [](const QString& count) {
        return Msg("msgPointsFromClipboardInserted", "Wstawiono %s punktów ze schowka", {count});
    });
}

const QString kSharedPoints = u"!!!_shared_points_txt"_s;

// What the service knows of the user. Without an account the command ends, and he is told why.
QString CloudAccount() {
    const auto refuse = [](const QString& why) { Inform(why), throw platform::Abort(); };
    if (const auto address = CloudAddress(); !address) refuse(address.error());
    const auto info = CloudGetInfo(QCoreApplication::applicationName(), CloudUserKey());
    if (!info && !misc::IsInternetConnected()) refuse(Msg("msgNoInternet", "Brak połączenia z internetem"));
    if (CloudTokenOf(Must(info)).isEmpty())
        refuse(Msg("msgCloudAccountNotExist", "Konto usługi Halvane Cloud nie istnieje."));
    return *info;
}

void CopyToCloud(TPnMain& main) {
    if (main.DB.IsEmpty()) return;
    const QString token = CloudTokenOf(CloudAccount());
    const QTemporaryDir folder;
    const QString path = folder.filePath(kSharedPoints);
    Must(platform::WriteNotes(path, OwnText(main)));
    if (Must(CloudUploadFile(token, path)) != u"ok") return Warn(Msg("msgNotSent", "Nie wysłano!"));
    main.SetStatus(
        Msg("msgPointsSentToCloud", "Wysłano %s punktów do Halvane Cloud.", {QString::number(main.Rows().size())}));
}

void PasteFromCloud(TPnMain& main) {
    const QString info = CloudAccount();
    if (!info.contains(kSharedPoints))
        return Inform(Msg("msgNoMatchingContentInCloud", "Brak odpowiedniej zawartości w Halvane Cloud."));
    main.MergeText(Must(CloudDownloadText(CloudTokenOf(info), kSharedPoints)), u"Halvane Cloud"_s, kOwnSetup,
                   [](const QString& count) {
                       return Msg("msgPointsFromCloudInserted", "Wstawiono %s punktów z Halvane Cloud.", {count});
                   });
}

const Commands kCommands{
    {"MenuItemNew", &TPnMain::NewTable},
    {"MenuItemOpen", [](TPnMain& main) { Open(main, false); }},
    {"MenuItemMerge", [](TPnMain& main) { Open(main, true); }},
    {"MenuItemReload", Reload},
    {"MenuItemExportTxt", ExportTxt},
    {"MenuItemExportGsi8", ExportGsi(false)},
    {"MenuItemExportGsi16", ExportGsi(true)},
    {"MenuItemExportSdr", Export("Sokkia SDR", "sdr",
                                 [](TPnMain& main, const QString& path) {
                                     return ExportToInstrument(main, path, true,
                                                               [&] { return WriteSokkiaSdrFile(main.Points(), path); });
                                 })},
    {"MenuItemExportKml", ExportGis("Google Earth KML", "kml", gtefKML)},
    {"MenuItemExportGpx", ExportGis("GPX", "gpx", gtefGPX)},
    {"MenuItemExportPcx", ExportGis("Garmin PCX5", "pcx", gtefPCX)},
    {"MenuItemExportWpt", ExportGis("Ozi Explorer WPT", "wpt", gtefWPT)},
    {"MenuItemExportFugawi", ExportGis("Fugawi", "txt", gtefFugawi)},
    {"MenuItemExportGeoJson", ExportGis("GeoJSON", "geojson", gtefGeoJSON)},
    {"MenuItemGoogleEarth", ShowInGoogleEarth},
    {"MenuItemCopyPoints", CopyPoints},
    {"MenuItemPastePoints", PastePoints},
    {"MenuItemCopyToCloud", CopyToCloud},
    {"MenuItemPasteFromCloud", PasteFromCloud},
};

}  // namespace
}  // namespace pointra
