#pragma once
#include "PLATFORM/data/Table.h"

// The readings of a row travel through the system's clipboard as ";direction;distance;vertical reading;target height;".
// What they mean goes beside the text.
namespace fieldor {

class Session;

// `kind`: what the distance and the vertical reading are. `reduced`: ";direction;distance;" in face one and level.
void CopyReadings(Session& session, platform::Table& rows, const QString& text, const QString& kind,
                  const QString& reduced);
// Without a kind, the reduced ones. Empty: no such text, or told that the task of `rows` would read it otherwise.
QString CopiedReadings(Session& session, platform::Table& rows, const QString& kind = {});

}  // namespace fieldor
