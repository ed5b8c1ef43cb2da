#include "COMMON/CAD/maptools/ToolDialog.h"

#include <QApplication>

#include "COMMON/Misc/settings/windows/FormTranslation.h"

namespace cad {

ToolDialog::ToolDialog(const QString& name, const QString& caption) {
    setObjectName(name);
    setWindowTitle(caption);
    setWindowFlags(Qt::Dialog | Qt::WindowStaysOnTopHint);
    fColumn->setSizeConstraint(QLayout::SetFixedSize);
    OnShow = [this] { misc::Translate(misc::TLanguage::The(), this, objectName()); };
}

void ToolDialog::SetStayOnTop(bool on) {
    if (windowFlags().testFlag(Qt::WindowStaysOnTopHint) == on) return;
    const bool wasVisible = isVisible();
    setWindowFlag(Qt::WindowStaysOnTopHint, on);
    if (wasVisible) show();
}

void ToolDialog::AddRow(std::initializer_list<QWidget*> controls, QBoxLayout* to) {
    auto* row = new QHBoxLayout;
    (to ? to : fColumn)->addLayout(row);
    for (QWidget* control : controls) control ? row->addWidget(control) : row->addStretch();
}

void ToolDialog::AddStartAndCancel(const char* name, const QString& caption) {
    auto *start = New<QPushButton>(name, caption), *cancel = New<QPushButton>("ButtonCancel", "Anuluj");
    start->setDefault(true);
    SetResultOf(start, platform::ModalResult::Ok);
    SetResultOf(cancel, platform::ModalResult::Cancel);
    AddRow({nullptr, start, cancel});
}

void ToolDialog::DeleteWithApplication() { connect(qApp, &QCoreApplication::aboutToQuit, this, &QObject::deleteLater); }

}  // namespace cad
