// Which items of the main window the chosen CAD program serves, and the list of predefined blocks.
#include <QMenu>

#include "APPS/Pointra/window/MainWindow.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/DrawingLists.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Shell.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace pointra {
namespace {

using Hosts = QList<TCadPlatformCode>;
const Hosts kWithBlocks{kCadAcad, kCadIcad};
const Hosts kUstnAndAcad{kCadUstn7, kCadUstn8, kCadAcadR14, kCadAcad, kCadIcad};
const Hosts kAllHosts = kUstnAndAcad + Hosts{kCadTcad, kCadDcad, kCadCorel};

const struct {
    Hosts hosts;
    std::vector<const char*> items;
    bool evenOnOthers = false;  // unless the options disable the CAD tools; the command then says that it can't
} kServed[] = {
    {kAllHosts,
     {"MenuItemCADGetSinglePoint", "MenuItemCADGetPointGroup", "MenuItemCADReadTexts", "MenuItemCADReadLines",
      "MenuItemCADReadOrigins", "MenuItemCADReadVertices", "MenuItemCADSendNumbers", "MenuItemCADSendHeights",
      "MenuItemCADSendCodes", "MenuItemCADSendDiameters", "MenuItemCADSendRadii", "MenuItemClickAndDrawClosestHeight",
      "MenuItemZoomToPoint", "MenuItemSelectRectOnCadDrawing", "MenuItemFindClosestPointInTable"}},
    {kUstnAndAcad + Hosts{kCadTcad, kCadDcad},
     {"MenuItemCADReadSymbols", "MenuItemCADReadPoints", "MenuItemCADSendPoints"}},
    {kUstnAndAcad + Hosts{kCadTcad}, {"MenuItemCADSendSymbolsByCode"}},
    {kUstnAndAcad, {"MenuItemCADSendActiveSymbol", "MenuItemCADSendClicks"}},
    {kWithBlocks, {"MenuItemCADSendBlocks"}},
    {{kCadUstn7, kCadUstn8}, {"MenuItemSendClick"}},
    {kUstnAndAcad + Hosts{kCadTcad}, {"MenuItemSelectShapeOnCadDrawing"}, true},
    {{kCadUstn8, kCadAcad, kCadIcad}, {"MenuItemSelectBySelectedCadElements"}, true},
};

const std::pair<const char*, Hosts> kHostItems[] = {
    {"MenuItemHostUstn8", {kCadUstn8}},
    {"MenuItemHostUstn7", {kCadUstn7}},
    {"MenuItemHostAcad", {kCadAcadR14, kCadAcad}},
    {"MenuItemHostIcad", {kCadIcad}},
    {"MenuItemHostTcad", {kCadTcad}},
    {"MenuItemHostDcad", {kCadDcad}},
    {"MenuItemHostCorel", {kCadCorel}},
};

}  // namespace

bool TPnMain::CadIsAllowed() const { return Bridge().CadType != kCadNone || !fOptions.DisableCADoptions; }

int TPnMain::CadHeightDecimals() const { return IsChecked(u"frz1"_s) ? 1 : IsChecked(u"frz3"_s) ? 3 : 2; }

void TPnMain::UpdateCadItems() {
    const TCadPlatformCode host = Bridge().CadType;
    for (const auto& [hosts, items, evenOnOthers] : kServed) {
        const bool served = hosts.contains(host) || (!fOptions.DisableCADoptions && (host == kCadNone || evenOnOthers));
        for (const char* name : items) Item(name).setEnabled(served && (Item(name).menu() || Commands::Find(name)));
    }
    for (const auto& [name, hosts] : kHostItems) Item(name).setChecked(hosts.contains(host));
    Item(u"MenuItemCAD3D"_s).setChecked(fOptions.CAD3D);
}

void TPnMain::ListBlocks() {
    QMenu& menu = *Item(u"MenuItemCADSendBlocks"_s).menu();
    menu.clear();
    for (const QString& file : platform::FilesIn(BlocksFolder, u"*.dwg"_s)) {
        const QString name = QFileInfo(file).completeBaseName();
        menu.addAction(QString(name).replace(u'&', "&&"_L1), this,
                       [this, name] { RunCommand([&] { SendBlock(name); }); });
    }
    menu.addSeparator();
    menu.addAction(Msg("msgManage", "Zarządzaj") + u"..."_s, this, [this] {
        QDir().mkpath(BlocksFolder);
        if (!platform::OpenFile(BlocksFolder))
            Warn(Msg("msgCannotOpenFile", "Nie można otworzyć pliku %s", {BlocksFolder}));
    });
}

void TPnMain::SendBlock(const QString& name) {
    CurrentBlockName = name;
    CadEnsureInitialized();
    if (Bridge().CadType == kCadNone) return;
    if (!kWithBlocks.contains(Bridge().CadType))
        return Warn(
            Msg("msgTheToolNotSupportedByCurrentCAD", "Narzędzie nie jest obsługiwane przez bieżącą platformę CAD"));
    const Connection connection;
    if (!connection) return;
    if (CadLoadBlockDefinition(platform::ExistingPath(BlocksFolder + name + u".dwg"_s), false) > 0)
        Run(u"SendPredefinedBlock"_s);
    else
        Warn(
            Msg("msgErrorLoadingBlock",
                "Błąd podczas wczytywania bloku. Być może Twoja platforma CAD nie obsługuje plików DWG w tej wersji."));
}

}  // namespace pointra
