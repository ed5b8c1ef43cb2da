#pragma once
#include <QObject>
#include <QStringList>
#include <QVariant>

namespace platform {

// The component of a form with this name, whatever the letter case; nullptr: none. The first one in order of creation.
QObject* FindComponent(const QObject& form, QStringView name);

// Properties as language files and stored layouts name them, whatever the letter case: Caption, Hint, Text, Lines,
// Items, and all of Qt's own. A list is a QStringList. An invalid value: there is no such property.
QVariant ComponentProperty(const QObject& component, QStringView name);
bool SetComponentProperty(QObject& component, QStringView name, const QVariant& value);

}  // namespace platform
