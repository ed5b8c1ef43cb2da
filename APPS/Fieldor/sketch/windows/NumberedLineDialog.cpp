#include "APPS/Fieldor/sketch/windows/NumberedLineDialog.h"

#include <QPushButton>

#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/sketch/windows/DialogParts.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace fieldor {

TNumLineDlg::TNumLineDlg(TFSzkic& szkic) : Form(&szkic), fSzkic(szkic) {
    setObjectName(u"NumLineDlg"_s);
    setWindowTitle(u"Łączenie punktów linią"_s);
    setWindowFlags(Qt::Tool);
    NumPntEd = new QLineEdit;
    NumPntEd->setObjectName(u"NumPntEd"_s);

    const auto button = [this](const char* name, const QString& caption, std::function<void()> run) {
        auto* made = new QPushButton(caption);
        made->setObjectName(QString::fromLatin1(name));
        platform::OnClick(made, [this, run = std::move(run)] {
            run();
            fSzkic.ShowState();
            activateWindow();  // a message gives the keys back to the main window
            NumPntEd->setFocus();
        });
        return made;
    };
    const auto line = [this](void (LineTool::*what)()) { return [this, what] { (fSzkic.Line().*what)(); }; };
    const auto row = [](QBoxLayout& to, std::initializer_list<QWidget*> widgets) {
        auto* made = new QHBoxLayout;
        for (QWidget* widget : widgets) made->addWidget(widget);
        to.addLayout(made);
    };

    auto* column = new QVBoxLayout(this);
    column->setSizeConstraint(QLayout::SetFixedSize);
    column->addLayout(LabelledRows({{"NumPntLb", u"Numer punktu:"_s, NumPntEd}}));
    QPushButton* next = button("NextBtn", u"Następny"_s, [this] { NextBtnClick(); });
    row(*column, {next, button("BackBtn", u"Cofnij"_s, [this] {
                      fSzkic.Line().DelLastVertex();
                      NumPntEd->clear();
                  })});
    row(*column, {button("EndLineBtn", u"Zakończ"_s, line(&LineTool::EndLine)),
                  button("ResignBtn", u"Rezygnuj"_s, line(&LineTool::ResignLine))});

    auto* closing = new QGroupBox(u"Domknięcie"_s);
    row(*new QVBoxLayout(closing), {button("CloseBtn", u"Domknij"_s, line(&LineTool::CloseLine)),
                                    button("Button2", u"Wcięciem"_s, line(&LineTool::CloseCalcLine)),
                                    button("Button3", u"Prostopadle"_s, line(&LineTool::ClosePerLine))});
    column->addWidget(closing);
    column->addWidget(button("Button6", u"Skasuj pierwszy punkt"_s, line(&LineTool::DelFirstVertex)));
    SnapRB = new platform::RadioGroup(u"Przyciąganie"_s, {u"brak"_s, u"do punktów"_s, u"do linii i pkt."_s}, 3);
    SnapRB->setObjectName(u"SnapRB"_s);
    connect(SnapRB, &platform::RadioGroup::Chosen, this, [this](int level) { fSzkic.SetSnapLevel(SnapLevel(level)); });
    column->addWidget(SnapRB);
    auto* close = new QPushButton(u"Zamknij"_s);
    close->setObjectName(u"OKBtn"_s);
    connect(close, &QAbstractButton::clicked, this, &Form::Close);
    column->addWidget(close);

    connect(NumPntEd, &QLineEdit::returnPressed, next, &QPushButton::click);
    ShowSnapLevel();
    TranslateForm(*this);
    // At the side of the drawing, so that its points can be read.
    move(szkic.Paper->mapToGlobal(QPoint(szkic.Paper->width() - sizeHint().width(), 0)));
}

void TNumLineDlg::changeEvent(QEvent* event) {
    if (event->type() == QEvent::ActivationChange && isActiveWindow()) NumPntEd->setFocus();
    Form::changeEvent(event);
}

void TNumLineDlg::ShowSnapLevel() { SnapRB->SetItemIndex(int(fSzkic.Paper->Snap)); }

void TNumLineDlg::NextBtnClick() {
    const T_Free_Point* point = fSzkic.ObjectList.FindPoint(NumPntEd->text().trimmed());
    NumPntEd->clear();
    if (point)
        fSzkic.Line().AddLinePoint(point->X, point->Y);
    else
        platform::Prompts::The().Tell(u"Nie znalazłem punktu o takim numerze"_s, platform::Prompts::Icon::Error);
}

}  // namespace fieldor
