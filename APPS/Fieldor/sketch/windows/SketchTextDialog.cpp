#include "APPS/Fieldor/sketch/windows/SketchTextDialog.h"

#include <QLabel>
#include <QPushButton>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/windows/FontChoice.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/windows/DialogParts.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Icons.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace fieldor {

TTextDlg::TTextDlg(Session& session) : fSession(session) {
    setObjectName(u"TextDlg"_s);
    setWindowTitle(u"Wprowadź tekst"_s);
    TextEd = new QLineEdit;
    TextEd->setObjectName(u"TextEd"_s);
    TextEd->setMinimumWidth(280);
    auto* font = new QPushButton(u"Czcionka..."_s);
    font->setObjectName(u"TextFontBtn"_s);
    platform::OnClick(font, [this] { ChooseFont(FontDialog); });
    HideTextCb = new QCheckBox(u"Przesłania tło"_s);
    HideTextCb->setObjectName(u"HideTextCb"_s);

    Angle = new QLineEdit;
    Angle->setObjectName(u"Angle"_s);
    Angle->setFixedWidth(70);
    auto* turn = new QPushButton(platform::Icon("turn"), {});
    turn->setObjectName(u"RotateButton"_s);
    platform::SetHint(turn, u"Edycja obrotu na mapie"_s);
    SetResultOf(turn, ModalResult::Yes);
    RotatePanel = new QWidget;
    RotatePanel->setObjectName(u"RotatePanel"_s);
    auto* angle = new QHBoxLayout(RotatePanel);
    angle->setContentsMargins({});
    auto* label = new QLabel(u"Kąt:"_s);
    label->setObjectName(u"AngleLabel"_s);
    label->setBuddy(Angle);
    angle->addWidget(label);
    angle->addWidget(Angle);
    angle->addWidget(new QLabel(u"g"_s));
    angle->addWidget(turn);
    angle->addStretch();

    Typ = new platform::RadioGroup(u"Typ tekstu"_s, {u"Normalny"_s, u"Pod kątem"_s}, 2);
    Typ->setObjectName(u"Typ"_s);
    Typ->SetItemIndex(0);

    auto* column = new QVBoxLayout(this);
    column->addLayout(LabelledRows({{"Tekst", u"Tekst:"_s, TextEd}}));
    auto* look = new QHBoxLayout;
    look->addWidget(font);
    look->addWidget(HideTextCb);
    look->addStretch();
    column->addLayout(look);
    column->addWidget(RotatePanel);
    column->addWidget(Typ);
    column->setSizeConstraint(QLayout::SetFixedSize);  // its rows come and go
    // A text without letters could be neither seen nor selected.
    for (QPushButton* button : {AddOkAndCancel(*this, *column), turn}) {
        button->setEnabled(false);
        connect(TextEd, &QLineEdit::textChanged, button,
                [button](const QString& text) { button->setEnabled(!text.trimmed().isEmpty()); });
    }
    OnShow = [this] {
        TextEd->setFocus();
        TextEd->selectAll();
    };
    TranslateForm(*this);
}

T_Text::Background TTextDlg::Background() const {
    if (HideTextCb->isHidden()) return T_Text::Background::FixedSize;
    return HideTextCb->isChecked() ? T_Text::Background::Opaque : T_Text::Background::Plain;
}

std::optional<TTextDlg::NewText> TTextDlg::AskForNew(const SketchStyle& style) {
    RotatePanel->hide();
    Typ->show();
    HideTextCb->show();
    if (ShowModal() != ModalResult::Ok) return {};
    return NewText{{0, 0, {}, Background(), FontDialog, TextEd->text(), style.ActiveLayer, style.ActiveColor},
                   Typ->ItemIndex() == 1 ? Kind::Oblique : Kind::Straight};
}

ModalResult TTextDlg::Edit(T_Text& text) {
    RotatePanel->show();
    Typ->hide();
    HideTextCb->setVisible(text.HideBackground != T_Text::Background::FixedSize);
    HideTextCb->setChecked(text.HideBackground == T_Text::Background::Opaque);
    TextEd->setText(text.Text);
    FontDialog = text.Font;
    const QString shown = platform::FixedNumber(text.Angle.Gon(), 1, fSession.Format().Style());
    Angle->setText(shown);

    const ModalResult result = ShowModal();
    if (result == ModalResult::Cancel) return result;
    text.Text = TextEd->text();
    text.Font = FontDialog;
    text.HideBackground = Background();
    if (Angle->text() != shown) text.Angle = platform::Angle::FromGon(StrToFloatBlank(Angle->text()));
    return result;
}

}  // namespace fieldor
