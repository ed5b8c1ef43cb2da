#include "APPS/Fieldor/sketch/windows/LineLookDialog.h"

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/model/Palette.h"
#include "APPS/Fieldor/sketch/windows/DialogParts.h"
#include "APPS/Fieldor/sketch/windows/StyleLists.h"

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
    ColorCb->setMinimumWidth(180);
    LineCb = list(u"LineCb"_s);
    WidthCb = list(u"WidthCb"_s);
    FillColors(*ColorCb);
    FillLineCodes(*LineCb);
    FillWidths(*WidthCb, session.Format().Style());

    auto* column = new QVBoxLayout(this);
    column->addLayout(LabelledRows({{"ColorLb", u"Kolor :"_s, ColorCb},
                                    {"StyleLb", u"Styl linii :"_s, LineCb},
                                    {"WidthLb", u"Grubość :"_s, WidthCb}}));
    AddOkAndCancel(*this, *column);
    TranslateForm(*this);
}

std::optional<LineLook> TLineEditDlg::Edit(int color, int code, double width) {
    const auto colorAt = std::ranges::find(SketchColors, color, &SketchColor::value);
    const auto widthAt = std::ranges::find(SketchLineWidths, width);
    ColorCb->setCurrentIndex(colorAt == SketchColors.end() ? -1 : int(colorAt - SketchColors.begin()));
    LineCb->setCurrentIndex(code != 0);
    WidthCb->setCurrentIndex(widthAt == SketchLineWidths.end() ? -1 : int(widthAt - SketchLineWidths.begin()));
    if (ShowModal() != ModalResult::Ok) return {};

    LineLook look{.color = {}, .code = LineCb->currentIndex(), .width = {}};
    if (const int chosen = ColorCb->currentIndex(); chosen >= 0) look.color = SketchColors[chosen].value;
    if (const int chosen = WidthCb->currentIndex(); chosen >= 0) look.width = SketchLineWidths[chosen];
    return look;
}

}  // namespace fieldor
