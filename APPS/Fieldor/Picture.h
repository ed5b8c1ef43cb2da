#pragma once
#include <QString>

// Draws the main window at work on a job into a picture file. Returns what the process returns.
int SavePicture(const QString& picture, const QString& jobFile);
