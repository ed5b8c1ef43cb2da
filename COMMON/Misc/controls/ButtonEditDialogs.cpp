#include "COMMON/Misc/controls/ButtonEditDialogs.h"

#include <QGridLayout>

#include "PLATFORM/ui/ModalGuard.h"

using namespace Qt::StringLiterals;

namespace misc {

TButtonEditDialog::TButtonEditDialog(QWidget* parent, AcceptMode mode)
    : QFileDialog(parent), fButton(new QPushButton), fEdit(new QLineEdit) {
    setOption(DontUseNativeDialog);  // those of the system have no room for more
    setAcceptMode(mode);
    setFileMode(mode == AcceptSave ? AnyFile : ExistingFile);
    setLabelText(Accept, mode == AcceptSave ? u"&Zapisz"_s : u"&Otwórz"_s);
    fButton->setObjectName(u"BottomButton"_s);
    fButton->setAutoDefault(false);
    fEdit->setObjectName(u"BottomEdit"_s);
    platform::OnClick(fButton, [this] {
        if (OnButtonClick) OnButtonClick();
    });

    auto* row = new QHBoxLayout;
    row->addWidget(fButton);
    row->addWidget(fEdit, 1);
    auto* all = static_cast<QGridLayout*>(layout());
    all->addLayout(row, all->rowCount(), 0, 1, -1);
}

QString TButtonEditDialog::Execute() {
    const platform::Waiting waiting;
    return exec() == Accepted ? selectedFiles().value(0) : QString();
}

}  // namespace misc
