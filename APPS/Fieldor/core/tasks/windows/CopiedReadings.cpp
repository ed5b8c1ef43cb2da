#include "APPS/Fieldor/core/tasks/windows/CopiedReadings.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>

#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

const QString kAngles = QStringLiteral("application/x-fieldor-angles");
const QString kKind = QStringLiteral("application/x-fieldor-readings");
const QString kReduced = QStringLiteral("application/x-fieldor-reduced");

QByteArray AnglesIn(Session& session, platform::Table& rows) {
    return MeaningOfAngles(*rows.Master(), session.Setup()).join(u' ').toLatin1();
}

}  // namespace

void CopyReadings(Session& session, platform::Table& rows, const QString& text, const QString& kind,
                  const QString& reduced) {
    auto* copied = new QMimeData;
    copied->setText(text);
    copied->setData(kAngles, AnglesIn(session, rows));
    copied->setData(kKind, kind.toLatin1());
    copied->setData(kReduced, reduced.toLatin1());
    QApplication::clipboard()->setMimeData(copied);
}

QString CopiedReadings(Session& session, platform::Table& rows, const QString& kind) {
    const QMimeData* copied = QApplication::clipboard()->mimeData();
    if (!copied || !copied->text().startsWith(u';')) return {};
    const auto differs = [&](const QString& format, const QByteArray& here) {
        return copied->hasFormat(format) && copied->data(format) != here;
    };
    if (!differs(kAngles, AnglesIn(session, rows)) && (kind.isEmpty() || !differs(kKind, kind.toLatin1())))
        return kind.isEmpty() && copied->hasFormat(kReduced) ? QString::fromLatin1(copied->data(kReduced))
                                                             : copied->text();
    session.Mesg().error(
        QStringLiteral("Skopiowane pomiary mają inną jednostkę kąta, miejsce zera lub typ danych niż to zadanie"));
    return {};
}

}  // namespace fieldor
