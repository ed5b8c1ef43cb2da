#include "PLATFORM/ui/Component.h"

#include <QComboBox>
#include <QListWidget>
#include <QMetaProperty>
#include <QPlainTextEdit>
#include <QTextEdit>

namespace platform {
namespace {

bool Is(QStringView a, const char* b) { return a.compare(QLatin1String(b), Qt::CaseInsensitive) == 0; }

QMetaProperty Own(const QObject& component, QStringView name) {
    const QMetaObject* meta = component.metaObject();
    for (int i = 0; i < meta->propertyCount(); ++i)
        if (Is(name, meta->property(i).name())) return meta->property(i);
    return {};
}

// The first of these that the component has.
QMetaProperty Find(const QObject& component, QStringView name) {
    if (Is(name, "Hint")) return Own(component, u"toolTip");
    if (!Is(name, "Caption")) return Own(component, name);
    for (QStringView own : {u"text", u"title", u"windowTitle"})
        if (const QMetaProperty property = Own(component, own); property.isValid()) return property;
    return {};
}

QStringList TextsOf(const QAbstractItemModel& model) {
    QStringList texts;
    for (int i = 0; i < model.rowCount(); ++i) texts << model.index(i, 0).data().toString();
    return texts;
}

}  // namespace

QObject* FindComponent(const QObject& form, QStringView name) {
    for (QObject* component : form.findChildren<QObject*>())
        if (name.compare(component->objectName(), Qt::CaseInsensitive) == 0) return component;
    return nullptr;
}

QVariant ComponentProperty(const QObject& component, QStringView name) {
    if (Is(name, "Items") || Is(name, "Lines")) {
        if (const auto* combo = qobject_cast<const QComboBox*>(&component)) return TextsOf(*combo->model());
        if (const auto* list = qobject_cast<const QListWidget*>(&component)) return TextsOf(*list->model());
        if (const auto* memo = qobject_cast<const QPlainTextEdit*>(&component)) return memo->toPlainText().split(u'\n');
        if (const auto* memo = qobject_cast<const QTextEdit*>(&component)) return memo->toPlainText().split(u'\n');
        return {};
    }
    const QMetaProperty property = Find(component, name);
    return property.isValid() ? property.read(&component) : QVariant();
}

bool SetComponentProperty(QObject& component, QStringView name, const QVariant& value) {
    if (Is(name, "Items") || Is(name, "Lines")) {
        const QStringList lines = value.toStringList();
        if (auto* combo = qobject_cast<QComboBox*>(&component)) {
            const int chosen = combo->currentIndex();
            combo->clear();
            combo->addItems(lines);
            combo->setCurrentIndex(chosen);
        } else if (auto* list = qobject_cast<QListWidget*>(&component)) {
            list->clear();
            list->addItems(lines);
        } else if (auto* plain = qobject_cast<QPlainTextEdit*>(&component))
            plain->setPlainText(lines.join(u'\n'));
        else if (auto* memo = qobject_cast<QTextEdit*>(&component))
            memo->setPlainText(lines.join(u'\n'));
        else
            return false;
        return true;
    }
    if (Is(name, "Hint")) component.setProperty("statusTip", value);
    const QMetaProperty property = Find(component, name);
    return property.isValid() && property.write(&component, value);
}

}  // namespace platform
