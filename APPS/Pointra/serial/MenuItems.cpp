#include "APPS/Pointra/serial/CasExpFrm.h"
#include "APPS/Pointra/serial/PacedSenders.h"
#include "APPS/Pointra/window/Commands.h"
#include "APPS/Pointra/window/MainWindow.h"

namespace pointra {
namespace {

template <class Window>
void Transfer(TPnMain& main) {
    if (!main.StringGrid1.IsEmpty()) Window(RowsToSend(main.StringGrid1)).ShowModal();
}

const Commands kCommands{
    {"MenuItemExportCasio", Transfer<TCasExpFrm>},
    {"MenuItemExportPavex", Transfer<TPvxxyoutFrm>},
    {"MenuItemExportGeodimeter", Transfer<TGeodimxyoutFrm>},
};

}  // namespace
}  // namespace pointra
