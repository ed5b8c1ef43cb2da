#include "APPS/Fieldor/measurements/windows/SummingWindow.h"

#include <QLabel>
#include <QVBoxLayout>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

SummingWindow::SummingWindow(Session& session, QWidget* owner, const TaskDescription& what, const QString& caption)
    : TaskWindow(session, owner, what), fBelow(new QHBoxLayout), SumaOdl(new QLineEdit) {
    SumaOdl->setObjectName(QStringLiteral("SumaOdl"));
    SumaOdl->setReadOnly(true);
    SumaOdl->setFocusPolicy(Qt::ClickFocus);
    SumaOdl->setAlignment(Qt::AlignRight);
    SumaOdl->setMaximumWidth(120);
    fBelow->addWidget(new QLabel(caption));
    fBelow->addWidget(SumaOdl);
    fBelow->addStretch();
    static_cast<QVBoxLayout*>(layout())->addLayout(fBelow);

    // Each row was computed in the unit of its day, and they stand in one column.
    const auto inUnitOfToday = [this](const platform::Field& angle) {
        const auto value = angle.Number();
        return value ? Program().Format().FloatToStrAngle(AngleToRad(TaskSetup(), *value)) : QString();
    };
    for (const TaskColumn& column : what.rows)
        if (column.kind == kAngle) Ms[QString::fromLatin1(column.name)].OnGetText = inUnitOfToday;
    Ms.DataChange = [this, before = Ms.DataChange] {  // maybe in another window
        before();
        if (!SumaOdl->text().isEmpty() && SumaOdl->text() != Shown(Sum())) SumaOdl->clear();
    };
}

double SummingWindow::Sum() {
    double sum = 0;
    for (int row = 0; row < Ms.Count(); ++row) Ms.Peek(row, [&] { sum += Summand(Ms[kResult].Number().value_or(0)); });
    return sum;
}

void SummingWindow::SBCalcClick() {
    TaskWindow::SBCalcClick();
    SumaOdl->setText(Shown(Sum()));
}

}  // namespace fieldor
