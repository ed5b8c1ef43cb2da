#pragma once
#include <QHash>
#include <QString>

namespace platform {

// Titles and buttons of message boxes, by their English forms ("Warning", "&Yes"). They are Polish until a program
// with several languages gives its own; what these lack stays English.
QString DialogText(const char* english);
void SetDialogTexts(QHash<QString, QString> texts);
bool HasDialogTexts();

}  // namespace platform
