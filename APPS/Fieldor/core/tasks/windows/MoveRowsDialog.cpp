#include "APPS/Fieldor/core/tasks/windows/MoveRowsDialog.h"

#include <QGroupBox>
#include <QLabel>
#include <QPushButton>

#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/HeaderPoints.h"
#include "APPS/Fieldor/core/tasks/RowContents.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/BoundChoices.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

DlgMoveRows::DlgMoveRows(Session& session, platform::Table& station, platform::Table& rows, Kind kind)
    : fSession(session),
      fKind(std::move(kind)),
      fStation(station),
      fRows(rows),
      Ms(session.Database(), QStringLiteral("MASTER"), this),
      Lista(new platform::ListBox(nullptr, false)) {
    setObjectName(fKind.dialog);
    setWindowTitle(QStringLiteral("Przenoszenie pikiet"));
    Ms.setObjectName(QStringLiteral("Ms"));
    for (const char* column : {"ID", "Type", "N1", "Typ1", "Typ2", "State"}) Ms.Stored(QString::fromLatin1(column));
    Ms[u"N1"].Tag = kNoLookUp;
    Ms.SetRange(QStringLiteral("Type"), fKind.code);
    const auto button = [](const char* name, const char* caption, std::function<void()> run) {
        auto* b = new QPushButton(QString::fromUtf8(caption));
        b->setObjectName(QString::fromLatin1(name));
        platform::OnClick(b, std::move(run));
        return b;
    };
    Lista->setObjectName(QStringLiteral("Lista"));
    platform::SetHint(Lista, QStringLiteral("Wybierz pomiary do przeniesienia"));
    auto* choice = new QVBoxLayout;
    choice->addWidget(new QLabel(QStringLiteral("Pomiary:")));
    choice->addWidget(Lista);
    choice->addWidget(
        new QLabel(QStringLiteral("Wybór pomiarów:   naciśnij klawisz myszy\ni ciągnij kursor w dół po "
                                  "liście pomiarów")));

    auto* other = new QGroupBox(QStringLiteral("Do innego stanowiska"));
    auto* target = new QGridLayout(other);
    auto* navigator = new platform::Navigator(Ms);
    platform::SetHint(navigator, QStringLiteral("Wybór docelowego stanowiska"));
    target->addWidget(navigator, 0, 0, 1, 2);
    target->addWidget(new QLabel(QStringLiteral("ID:")), 1, 0);
    target->addWidget(new platform::BoundLabel(Ms, QStringLiteral("ID")), 1, 1);
    target->addWidget(new QLabel(QStringLiteral("Nr:")), 2, 0);
    target->addWidget(new platform::BoundLabel(Ms, QStringLiteral("N1")), 2, 1);
    target->addWidget(button("PrzeniesBtn", "Przenieś do stanowiska:",
                             [this] {
                                 if (HasChoice() && TakesReadings()) Move(Ms.Id());
                             }),
                      3, 0, 1, 2);

    auto* commands = new QVBoxLayout;
    commands->addWidget(button("NowyBtn", "Utwórz nowe stanowisko >", [this] { MoveToNew(); }));
    commands->addWidget(other);
    commands->addWidget(button("SkasujBtn", "Skasuj", [this] {
        if (HasChoice()) Move(0);
    }));
    commands->addStretch();
    auto* sides = new QHBoxLayout;
    sides->addLayout(choice);
    sides->addLayout(commands);
    auto* all = new QVBoxLayout(this);
    all->addLayout(sides);
    AddButtons(*all, {{QStringLiteral("Zamknij"), platform::ModalResult::Cancel}});
    InitCalcForm(session, *this);
    OnShow = [this] {
        Ms.Open();
        Ms.GoTo(fStation);
        Fill();
    };
}

void DlgMoveRows::Fill() {
    Lista->clear();
    for (int row = 0; row < fRows.Count(); ++row)
        fRows.Peek(row, [&] {
            auto* item = new QListWidgetItem(fRows[fKind.number].Text(), Lista);
            item->setData(Qt::UserRole, qint64(fRows[u"ID"].Integer()));
        });
}

bool DlgMoveRows::HasChoice() {
    if (!Lista->selectedItems().isEmpty()) return true;
    platform::Prompts::The().Tell(QStringLiteral("Najpierw wybierz pomiary z listy"));
    return false;
}

// A height difference read as an angle, a slope as a level distance, or gons as degrees would give false points.
bool DlgMoveRows::TakesReadings() {
    if (fKind.hasAngles && !OtherReadings(Ms, SetupOf(fStation, fSession.Setup())).isEmpty()) {
        fSession.Mesg().error(
            QStringLiteral("Stanowisko %1 ma inną jednostkę kąta lub miejsce zera").arg(Ms[u"N1"].Text()));
        return false;
    }
    for (const QString& kind : fKind.meanings)
        if (Ms[kind].Integer() != fStation[kind].Integer()) {
            fSession.Mesg().error(QStringLiteral("Stanowisko %1 ma inny typ danych pomiarowych").arg(Ms[u"N1"].Text()));
            return false;
        }
    return true;
}

void DlgMoveRows::MoveToNew() {
    if (!HasChoice()) return;
    const auto nr =
        platform::Prompts::The().Input(QStringLiteral("Nowe stanowisko"), QStringLiteral("Nr nowego stanowiska"));
    if (!nr) return;
    Ms.Append();
    Ms[u"Type"].Set(fKind.code);
    Ms[u"N1"].Set(*nr);
    for (const QString& kind : fKind.meanings) Ms[kind].Set(fStation[kind].Get());
    KeepSetup(Ms, SetupOf(fStation, fSession.Setup()));
    Ms.Post();
    Move(Ms.Id());
}

void DlgMoveRows::Move(std::int64_t to) {
    platform::Table rows(fSession.Database(), QStringLiteral("DETAIL"));
    rows.Open();
    std::vector<std::int64_t> deleted;
    for (int i = 0; i < Lista->count(); ++i) {
        const QListWidgetItem* item = Lista->item(i);
        if (!item->isSelected() || !rows.GoTo(item->data(Qt::UserRole).toLongLong())) continue;
        if (to == 0) {
            deleted.push_back(rows.Id());
            continue;
        }
        if (fKind.toEnd) {
            RowContents row = ReadRows(rows.Data(), rows.Name(), "ID", rows.Id()).front();
            row[QStringLiteral("Master")] = to;
            rows.Delete();
            AddRow(rows.Data(), rows.Name(), row);
            continue;
        }
        rows[u"Master"].Set(platform::Value(to));
        rows.Post();
    }
    DeleteRows(fSession, rows, deleted);
    Fill();
}

}  // namespace fieldor
