#pragma once
#include <QStringList>

namespace fieldor {

extern const char kUsage[];

// False: an argument begins with "-" and is no option, or an option lacks its values.
bool IsUnderstood(const QStringList& arguments);

// The folder of the job that an argument means: a file in it, or the folder itself. Empty: it is no job, and the user
// was told.
QString JobNamedBy(const QString& argument);

}  // namespace fieldor
