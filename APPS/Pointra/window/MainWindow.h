#pragma once
#include <QFileInfo>
#include <QMainWindow>
#include <map>
#include <typeindex>

#include "APPS/Pointra/core/Messages.h"
#include "APPS/Pointra/core/Rows.h"
#include "APPS/Pointra/core/ViewerSettings.h"
#include "APPS/Pointra/window/MenuCommands.h"
#include "COMMON/GisCommons/application/RecentFiles.h"
#include "COMMON/GisCommons/tables/grid/GeoTableStringGrid.h"

class QComboBox;

namespace pointra {

class TSzkicF;

enum class Scope { All, Selected, SelectedOrAll };

// The table of points, with the menus and tool bars of all commands.
class TPnMain : public QMainWindow {
    Q_OBJECT
public:
    // `arguments`: a point file, then the options of the CAD bridge.
    explicit TPnMain(const QStringList& arguments = {});
    ~TPnMain() override;
    // Shows the window for the first time: language, first coordinate systems, start file.
    void FormShow(bool mayAsk = true);

    misc::TNvGrid& StringGrid1;
    gis::TStringGridGeoTable DB;
    const Settings& Options() const { return fOptions; }
    void SetOptions(const Settings& options);  // they hold at once, and are saved

    QString CurrentPointFile, BlocksFolder, CurrentBlockName;
    enum { kSelect = 1, kDeselect, kInvert };
    int SelectionMode() const;
    int CadHeightDecimals() const;
    bool TableModified() const { return isWindowModified(); }
    void SetTableModified(bool on = true);
    void SetStatus(const QString& text);  // shown at once, also in the middle of a command
    QString Status() const;

    // ----------------------------------------------------------------------------------------- commands on rows
    TableRows Table() const { return StringGrid1.Rows(); }
    RowNumbers Rows(Scope scope = Scope::SelectedOrAll) const;
    gis::TGeoPoint PointAt(int row) const { return gis::PointOf(Table()[row]); }
    gis::TGeoPoint CurrentPoint() const { return PointAt(StringGrid1.Row()); }
    gis::TStringGridGeoTable& Points(Scope scope = Scope::SelectedOrAll);  // DB, filtered accordingly

    // Changes all these rows or, when `change` throws or the user stops the work, none.
    void ChangeRows(const QString& title, const RowNumbers& rows, const std::function<void(GridRow&)>& change);
    void Apply(RowChanges changes);
    void DeleteRows(const RowNumbers& rows);
    int ColumnOfTexts() const;  // the current one, but never a coordinate's: then that of the codes
    // Asks when one of these rows has a text there already. Numbers and coordinates can't be had back.
    bool MayFill(int column, const RowNumbers& rows) const;
    // Formats for other programs have no place for points without a number, without X and Y, or outside of the system:
    // those of Rows() that are not among `written`.
    void TellLeftOut(const RowNumbers& written) const;
    // Applies the selection mode to the rows that meet a criterion, and tells how many did.
    void SelectWhere(const std::function<bool(int row)>& meets);
    void ApplySelectionMode(const RowNumbers& rows);

    // ---------------------------------------------------------------------------------------------------- files
    // False, and the user was told why, when the table stays as it was.
    bool DbLoadGeoPntBase(const QString& path, bool merge);
    void BeginBatchOfFiles() { fGeoInputSystem.reset(); }  // geographic files are asked about once in each
    void OpenChosenFile(const QString& path, bool merge);  // a batch of its own, which enters the recent files
    void DropFiles(const QStringList& paths);
    // `status` words the number of the points that were added.
    void MergeText(const QString& text, const QString& source, const misc::TextImportSetup& setup,
                   QString (*status)(const QString& count));
    void TakeAsSaved(const QString& path);  // the file holds all that the table does
    void NoteFileTime() { fFileTime = QFileInfo(CurrentPointFile).lastModified(); }  // after writing it
    bool WasChangedByOthers(const QString& path) const;  // the table's file, since it was read or written here
    void NewTable();
    bool MayDropChanges() const;  // asks when the table has points and was changed
    // The file was read, and has more decimals than the table took from it.
    bool WasRounded(const QString& path) const;

    // ---------------------------------------------------------------------------------------- menus and windows
    QAction& Item(const QString& name) const;  // throws for a name that no item has
    bool IsChecked(const QString& name) const;
    QList<QMenu*> MainMenus() const;
    void Run(const QString& command);  // a registered one, inside the running command
    bool CadIsAllowed() const;         // a host is chosen, or the options don't wait for one

    // A window that is made at its first use and keeps what it holds until the main window closes.
    template <class Window, class... Arguments>
    Window& Kept(Arguments&&... arguments) {
        std::unique_ptr<QWidget>& window = fKept[typeid(Window)];
        if (!window) window = std::make_unique<Window>(std::forward<Arguments>(arguments)...);
        return static_cast<Window&>(*window);
    }
    TSzkicF* Sketch() const { return fSketch; }  // nullptr before its first use
    void ToggleSketch();
    void ToggleSearch();
    void DoFindText(const QString& number);

    // The window leaves the topmost band by itself while a dialog or a message is shown. Commands that send the user
    // to the CAD program call AppMinimize_() before and AppRestore() after.
    void SetFormStyleNormal();
    void RestoreFormStyle();
    void AppMinimize_() { SetTopmost(false); }
    void AppRestore();

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void SetUpGrid();
    void ShowOptions();
    void ShowTitle();
    void TranslateCaptions();
    void OpenStartFile();
    void FormClose();
    void SetTopmost(bool on);
    void ClickOrdinal(int row);
    void AutoComplete();
    int AddRows(std::vector<GridRow> rows, bool merge);
    struct FileRows;
    std::expected<FileRows, QString> ReadRows(const QString& path);
    using PointSource = std::function<std::expected<void, QString>(const misc::AddPointRecord&)>;
    std::expected<FileRows, QString> RowsOfText(const PointSource& read, qint64 bytes) const;
    void OpenRecentFile(const QString& path);

    struct MenuItem;
    static std::vector<MenuItem> MenuTree();
    void AddItem(QMenu& menu, const MenuItem& item);
    void BuildMenus();
    void BuildToolBars();
    void BuildSearchBar();
    void UpdateItems();
    void UpdateCadItems();
    void ListBlocks();
    void SendBlock(const QString& name);
    void LoadLayout();
    void SaveLayout() const;
    void RunCommand(const std::function<void()>& command);

    Settings fOptions;
    QString fStartFile;
    QDateTime fFileTime;  // of CurrentPointFile
    QSet<QString> fRoundedFiles;
    std::optional<QString> fGeoInputSystem;  // nothing: not asked yet; empty: the degrees stay
    gis::RecentFiles fRecentFiles;
    QHash<QString, QAction*> fItems;
    std::map<std::type_index, std::unique_ptr<QWidget>> fKept;
    TSzkicF* fSketch = nullptr;
    QComboBox* fEditFind = nullptr;
    int fSearchRow = 0, fMouseSelectionRow = 0;
};

}  // namespace pointra
