#include "APPS/Fieldor/areas/routes/windows/SettingOutWindow.h"

#include "APPS/Fieldor/areas/routes/RouteAxis.h"
#include "APPS/Fieldor/areas/routes/windows/RoutePickets.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {
SettingOutWindow::SettingOutWindow(Session& session, QWidget* owner, const TaskDescription& what,
                                   const SettingOut& element)
    : SteppedWindow(session, owner, what, element.chainages), fElement(element) {
    Grid->OnDblClick = [this, choose = Grid->OnDblClick] {
        if (Grid->SelectedField() != u"Nr" || !Dt[u"Nr"].Text().isEmpty()) return choose();
        const QString next = Program().Points().NextPktNr({});
        const auto chainage = Dt[kPicketChainage].Number();
        Dt[u"Nr"].Set(chainage ? NumberAt(WithoutMainPoint(next), *chainage) : next);
    };
}

QString SettingOutWindow::DoubtAbout(double chainage) {
    const double along = FromStart(chainage);
    if (along < 0)
        return QStringLiteral(
            "Bieżąca leży przed początkiem, a punkt wyznaczono za nim. Jeżeli kilometraż maleje, wpisz ujemny krok");
    if (fElement.length && along > fElement.length(HeaderValues()) + kRounded)
        return QString::fromUtf8(fElement.tooLong);
    return {};
}

std::optional<PointXY> SettingOutWindow::PointAt(double chainage, double offset) {
    return fElement.pointAt(HeaderValues(), chainage, offset);
}

TaskOutcome SettingOutWindow::CalcRow(const TaskValues&, const TaskValues& row) {
    const auto chainage = row.Number("F1");
    const auto point = chainage ? PointAt(*chainage, row.OrZero("F2")) : std::nullopt;
    if (!point) return {{"X", {}}, {"Y", {}}};
    return {{"X", point->X}, {"Y", point->Y}};
}

void SettingOutWindow::AddOffsetPoints() {
    Ms.PostIfModified();
    if (!Refused()) AddBesideRows();
}

void SettingOutWindow::AddBesideRows() {
    Dt.PostIfModified();
    bool hasRows = false;
    ForEachTask([&] { hasRows |= Dt.Count() > 0; });
    if (!hasRows) return Program().Mesg().error(QStringLiteral("Najpierw wprowadź dane osi trasy do formularza"));
    const auto wanted = AskForOffset();
    if (wanted && MayMove(*wanted)) StoreAndTell([&] { ForEachTask([&] { StoreOffsetPoints(*wanted); }); });
}

std::optional<SettingOutWindow::OffsetPoints> SettingOutWindow::AskForOffset() {
    const QString title = QStringLiteral("Obliczenie punktów z offsetem");
    const auto offset = AskNumber(title, QStringLiteral("Podaj wartość domiaru"), QStringLiteral("5"));
    if (!offset) return {};
    // Left and right are those of whoever walks as chainages grow.
    const bool isOutsideLeft = fElement.offsetsFromCentre && TurnOf(HeaderValues()) == Turn::Right;
    const bool isLeft = (*offset < 0) != (isOutsideLeft != AreFalling());
    QString proposed = isLeft ? QStringLiteral("L") : QStringLiteral("P");
    QSet<QString> onAxis;
    ForEachTask([&] {
        ForEachRow([&] {
            proposed = StateOf(Dt, kOffsets).toMap().key(*offset, proposed);
            onAxis << PktNrOf(Dt[u"Nr"].Text());
        });
    });
    const auto suffix =
        platform::Prompts::The().Input(title, QStringLiteral("Podaj przyrostek numeru punktu"), proposed);
    if (!suffix) return {};
    for (const QString& nr : onAxis)
        if (const QString beside = PktNrOf(nr + *suffix); !nr.isEmpty() && onAxis.contains(beside))
            throw platform::DataError(
                QStringLiteral("Punkt na domiarze zastąpiłby punkt osi %1: podaj inny przyrostek").arg(beside));
    return OffsetPoints{*offset, *suffix};
}

// Those of this suffix may be another line, such as the edge of a road before its ditch.
bool SettingOutWindow::MayMove(const OffsetPoints& wanted) {
    std::optional<double> from;
    ForEachTask([&] {
        ForEachRow([&] {
            const QVariant last = StateOf(Dt, kOffsets).toMap().value(wanted.suffix);
            if (last.isValid() && last != wanted.offset) from = last.toDouble();
        });
    });
    const Formats& format = Program().Format();
    return !from || platform::Prompts::The().AskToLose(
                        QStringLiteral(
                            "Punkty z przyrostkiem \"%1\" leżą na domiarze %2. Przenieść je na domiar %3? Jeżeli nie, "
                            "podaj inny przyrostek")
                            .arg(wanted.suffix, format.FloatToStrDist(*from), format.FloatToStrDist(wanted.offset)));
}

void SettingOutWindow::StoreOffsetPoints(const OffsetPoints& wanted) {
    ForEachRow([&] {
        const QString nr = PktNrOf(Dt[u"Nr"].Text());
        if (Dt[kPicketChainage].IsNull() || nr.isEmpty()) return;
        // Cut off, the number would be that of the point on the axis.
        if (nr.size() + wanted.suffix.size() > kKeySize)
            throw platform::DataError(QStringLiteral("Za długi numer punktu: %1").arg(nr + wanted.suffix));
        StoreOffsetPoint(wanted);
        QVariantMap offsets = StateOf(Dt, kOffsets).toMap();
        offsets[wanted.suffix] = wanted.offset;
        SetStateOf(Dt, kOffsets, offsets);
        Dt.PostIfModified();
    });
}

void SettingOutWindow::StoreOffsetPoint(const OffsetPoints& wanted) {
    const QString item = Dt[u"Nr"].Text();
    const auto chainage = RowValues().Number("F1");
    const auto point = chainage ? PointAt(*chainage, wanted.offset) : std::nullopt;
    const PointMaker maker = {&Dt, u'+' + wanted.suffix, PointMaker::KeepsNumber};
    if (point)
        Program().Points().SaveResult(maker, {PktNrOf(item) + wanted.suffix, point->X, point->Y, 0, PktKodOf(item)},
                                      {.run = CurrentRun()});
}

// The points beside the axis go with it.
void SettingOutWindow::DtBeforePost() {
    SteppedWindow::DtBeforePost();
    const QVariantMap offsets = StateOf(Dt, kOffsets).toMap();
    for (const auto& [suffix, offset] : offsets.asKeyValueRange()) StoreOffsetPoint({offset.toDouble(), suffix});
}

}  // namespace fieldor
