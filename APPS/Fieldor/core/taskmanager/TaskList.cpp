#include "APPS/Fieldor/core/taskmanager/TaskList.h"

#include <QHeaderView>

#include "APPS/Fieldor/core/tasks/TaskCatalogue.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"

namespace fieldor {

using platform::DataGrid;

TaskList::TaskList(Session& session, QWidget* owner, const QString& folder)
    : Form(owner),
      fSession(session),
      fOther(folder.isEmpty() ? nullptr : std::make_unique<OtherJob>(folder)),
      Ms(fOther ? fOther->Database() : session.Database(), QStringLiteral("MASTER"), this) {
    setAttribute(Qt::WA_DeleteOnClose);
    std::vector<DataGrid::Column> columns;
    const struct {
        const char *field, *title;
        int width;
    } shown[] = {{"ID", "ID", 5},
                 {"Name", "Typ zadania", 22},
                 {"N1", "Nr 1", 8},
                 {"N2", "Nr 2", 8},
                 {"N3", "Nr 3", 8},
                 {"N4", "Nr 4", 8},
                 {"Nr1", "Nr 5", 8},
                 {"DATA", "Data wpisu", 10},
                 {"DATA_M", "Data modyf.", 10},
                 {"OPERAT", "Nr operatu", 12},
                 {"COMMENT", "Komentarz", 16}};
    for (const auto& [field, title, width] : shown) {
        const QString name = QString::fromLatin1(field);
        if (name == u"Name")
            Ms.Calculated(name, platform::Field::Type::Text);
        else
            Ms.Stored(name);
        columns.push_back({.field = name, .title = QString::fromUtf8(title), .width = width});
    }
    Ms.Stored(QStringLiteral("Type"));
    Ms.CalcFields = [this] { Ms[u"Name"].Set(TaskTypeName(Ms[u"Type"].Text())); };

    Grid = new DataGrid(Ms, std::move(columns));
    Grid->setObjectName(QStringLiteral("Grid"));
    Grid->ReadOnly = true;
    Grid->SetMultiSelect(true);
    Grid->horizontalHeader()->setStretchLastSection(true);
}

void TaskList::MakeLayout(std::initializer_list<Group> buttons, std::initializer_list<Group> menuItems) {
    const auto running = [this](Action run) { return [this, run] { (this->*run)(); }; };
    auto* panel = new QHBoxLayout;
    panel->setSpacing(0);
    for (const Group& group : buttons) {
        if (&group != buttons.begin()) panel->addSpacing(8);
        for (const Item& b : group)
            panel->addWidget(new platform::SpeedButton(QString::fromLatin1(b.name), QString::fromUtf8(b.caption),
                                                       QString::fromUtf8(b.hint), running(b.run)));
    }
    panel->addStretch();
    panel->addWidget(platform::ClosingButton(*this));
    auto* all = new QVBoxLayout(this);
    all->addLayout(panel);
    all->addWidget(Grid);

    auto* menu = new QMenu(this);
    const auto add = [&](const Item& item) {
        platform::AddItem(*menu, QString::fromLatin1(item.name), QString::fromUtf8(item.caption), {},
                          running(item.run));
    };
    add({"Zannaczzadaniategotypu1", "Zaznacz zadania tego typu", "", &TaskList::SelectType});
    add({"Filtrujpotymtypie1", "&Filtruj po tym typie zadania", "", &TaskList::FilterType});
    add({"Filtrujpozaznaczonych1", "Filtruj po zaznaczonych", "", &TaskList::FilterMarked});
    add({"Usufiltr1", "&Usuń filtr", "", &TaskList::ClearFilter});
    for (const Group& group : menuItems) {
        menu->addSeparator();
        for (const Item& item : group) add(item);
    }
    Grid->SetMenu(menu);
}

void TaskList::SelectType() {
    const QString code = Ms[u"Type"].Text();
    std::vector<std::int64_t> tasks = Grid->MarkedRows();
    for (int row = 0; row < Ms.Count(); ++row) {
        const std::int64_t id = Ms.IdAt(row);
        Ms.Peek(row, [&] {
            if (Ms[u"Type"].Text() == code) tasks.push_back(id);
        });
    }
    Grid->MarkRows(std::move(tasks));
}

void TaskList::FilterType() { Filter({Ms[u"Type"].Text()}); }

void TaskList::FilterMarked() {
    QSet<QString> codes;
    for (const std::int64_t id : MarkedTasks(*Grid)) Ms.Peek(Ms.RowOf(id), [&] { codes << Ms[u"Type"].Text(); });
    Filter(std::move(codes));
}

void TaskList::Filter(QSet<QString> codes) {
    if (Ms.Count() == 0) return;
    const platform::KeptRow row(Ms);
    Ms.SetFilter([this, codes = std::move(codes)] { return codes.contains(Ms[u"Type"].Text()); });
    Grid->MarkRows(Grid->MarkedRows());  // what can't be seen isn't marked
}

void TaskList::ClearFilter() {
    const platform::KeptRow row(Ms);
    Ms.SetFilter({});
}

}  // namespace fieldor
