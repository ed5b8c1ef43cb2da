#pragma once
#include <QList>
#include <QObject>
#include <QString>

#include "COMMON/Misc/settings/Language.h"

namespace misc {

// Sets the properties that the language file names: "AboutBox.Label1.Caption=Version" sets the caption of Label1 on
// `form` when `section` is "AboutBox". Without a form, the first name is that of an open window. What has no such
// component or property, or no text, stays.
void Translate(TLanguage& language, QObject* form, const QString& section);

// Menu items and controls alike.
void SetControlsEnabled(const QList<QObject*>& controls, bool enabled);

}  // namespace misc
