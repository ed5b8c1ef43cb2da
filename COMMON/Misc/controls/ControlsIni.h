#pragma once
#include <QList>
#include <QObject>

#include "PLATFORM/text/IniFile.h"

namespace misc {

// Keeps what the controls of a window hold in an ini file: edits, check boxes, radio buttons, combo boxes, spin boxes,
// menu items, memos and TNvGrid, each under its name. Others are passed over. The file is written by its Save().
void SaveControlToIni(platform::IniFile& file, const QObject& control);
void SaveControlsToIni(platform::IniFile& file, const QList<QObject*>& controls);

// What the file lacks, or holds damaged, leaves its control as it is.
void LoadControlFromIni(const platform::IniFile& file, QObject& control);
void LoadControlsFromIni(const platform::IniFile& file, const QList<QObject*>& controls);

bool ReadControlFromIni(const platform::IniFile& file, const QObject& control);  // whether the file holds it

// Whether saving would change nothing. The header of a grid doesn't count.
bool ControlsMatchIni(const platform::IniFile& file, const QList<QObject*>& controls);

}  // namespace misc
