#include "APPS/Fieldor/sketch/windows/LineEditDlg.h"

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/model/Palette.h"
#include "APPS/Fieldor/sketch/windows/StyleLists.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace fieldor {

TLineEditDlg::TLineEditDlg(Session& session) {
    setObjectName(u"LineEditDlg"_s);
    setWindowTitle(u"Edycja linii"_s);
    const auto list = [](const QString& name) {
        auto* made = new QComboBox;
        made->setObjectName(name);
        return made;
    };
    ColorCb = list(u"ColorCb"_s);
    LineCb = list(u"LineCb"_s);
    WidthCb = list(u"WidthCb"_s);
    FillColors(*ColorCb);
    FillLineCodes(*LineCb);
    FillWidths(*WidthCb, session.Format().Style());

    auto* column = new QVBoxLayout(this);
    auto* rows = new platform::FieldRows;
    rows->Row({{u"Kolor :"_s, ColorCb}}).Row({{u"Styl linii :"_s, LineCb}}).Row({{u"Grubość :"_s, WidthCb}});
    column->addLayout(rows);
    AddButtons(*column, {{u"OK"_s, ModalResult::Ok}, {u"Anuluj"_s, ModalResult::Cancel}});
    TranslateForm(*this);
}

std::optional<TLineEditDlg::Look> TLineEditDlg::Edit(int color, int code, double width) {
    const auto colorAt = std::ranges::find(SketchColors, color, &SketchColor::value);
    const auto widthAt = std::ranges::find(SketchLineWidths, width);
    ColorCb->setCurrentIndex(colorAt == SketchColors.end() ? -1 : int(colorAt - SketchColors.begin()));
    LineCb->setCurrentIndex(code != 0);
    WidthCb->setCurrentIndex(widthAt == SketchLineWidths.end() ? -1 : int(widthAt - SketchLineWidths.begin()));
    if (ShowModal() != ModalResult::Ok) return {};

    Look look{.color = {}, .code = LineCb->currentIndex(), .width = {}};
    if (const int chosen = ColorCb->currentIndex(); chosen >= 0) look.color = SketchColors[chosen].value;
    if (const int chosen = WidthCb->currentIndex(); chosen >= 0) look.width = SketchLineWidths[chosen];
    return look;
}

}  // namespace fieldor
