#include "APPS/Fieldor/core/tasks/windows/NextTask.h"

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

void AskWhetherNext(TaskWindow& window, platform::Field& start) {
    start.OnSetText = [&window, type = start.OnSetText](platform::Field& nr, const QString& typed) {
        const QString former = PktNrOf(nr.Text()), now = PktNrOf(typed);
        if (!former.isEmpty() && !now.isEmpty() && former != now && WantsNext(window, now, former))
            BeginNext(window, nr);
        type ? type(nr, typed) : nr.Set(typed);
    };
}

bool WantsNext(TaskWindow& window, const QString& start, const QString& former) {
    const std::int64_t task = window.Ms.Id();
    if (task == 0 || PointsOf(window.Program().Database(), task).isEmpty()) return false;
    Points& points = window.Program().Points();
    Punkt before, now;
    const bool isSamePlace = points.FindPkt(former, before) && points.FindPkt(start, now) &&
                             LieTogether({{}, before.X, before.Y, before.H}, {{}, now.X, now.Y, now.H});
    if (isSamePlace) return false;  // only its number was wrong
    return platform::Prompts::The().AskYesNo(
        QStringLiteral("Zacząć od %1 nowe zadanie ? Jeżeli nie, przeniosą się punkty, które wyznaczono od %2")
            .arg(start, former));
}

// With what was typed over the former task before `start`. The next line may begin at the same point.
void BeginNext(TaskWindow& window, const platform::Field& start) {
    platform::Table& task = window.Ms;
    std::vector<std::pair<platform::Field*, platform::Value>> typed;
    for (const TaskGroup& group : window.Description().header)
        for (const TaskColumn& input : group.inputs) {
            platform::Field& field = task[QString::fromLatin1(input.name)];
            if (&field != &start && !input.computed) typed.emplace_back(&field, field.Get());
        }
    task.Cancel();
    std::erase_if(typed, [](const auto& one) { return one.first->Name() != u"N1" && one.first->Get() == one.second; });
    task.Append();
    for (const auto& [field, value] : typed) field->Set(value);
}

}  // namespace fieldor
