#include "APPS/Pointra/serial/CalculatorExportWindow.h"
#include "APPS/Pointra/serial/PacedSenders.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "APPS/Pointra/window/MenuCommands.h"

namespace pointra {
namespace {

template <class Window>
void Transfer(TPnMain& main) {
    std::vector<RowToSend> rows = RowsToSend(main.StringGrid1);
    RowNumbers numbers(rows.size());
    std::ranges::transform(rows, numbers.begin(), &RowToSend::Row);
    main.TellLeftOut(numbers);
    if (!rows.empty()) Window(std::move(rows)).ShowModal();
}

const Commands kCommands{
    {"MenuItemExportCasio", Transfer<TCasExpFrm>},
    {"MenuItemExportPavex", Transfer<TPvxxyoutFrm>},
    {"MenuItemExportGeodimeter", Transfer<TGeodimxyoutFrm>},
};

}  // namespace
}  // namespace pointra
