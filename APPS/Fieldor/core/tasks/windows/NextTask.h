#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

// Whoever types another start over the former one may have forgotten "Nowy".
namespace fieldor {

void AskWhetherNext(TaskWindow& window, platform::Field& start);  // whenever it is typed from now on

bool WantsNext(TaskWindow& window, const QString& start, const QString& former);
void BeginNext(TaskWindow& window, const platform::Field& start);

}  // namespace fieldor
