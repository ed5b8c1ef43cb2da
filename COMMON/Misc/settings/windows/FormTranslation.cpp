#include "COMMON/Misc/settings/windows/FormTranslation.h"

#include <QApplication>
#include <QWidget>

#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Component.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

const QString kSection = u"Translations"_s;

QObject* OwnedBy(const QObject* root, const QString& name) {
    if (root) return platform::FindComponent(*root, name);
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->objectName().compare(name, Qt::CaseInsensitive) == 0) return window;
    return nullptr;
}

// What follows the last separator counts only when it is not blank.
QStringList Items(const QString& text) {
    QStringList items = text.split(u';');
    for (QString& item : items) item = item.trimmed();
    if (items.last().isEmpty()) items.removeLast();
    return items;
}

void SetText(const TLanguage& language, QObject& component, const QString& property, QString text) {
    const QVariant old = platform::ComponentProperty(component, property);
    if (language.OnTranslate) language.OnTranslate(component, property, old.toString(), text);
    if (old.typeId() == QMetaType::QString) {
        platform::SetComponentProperty(component, property, text);
    } else if (old.typeId() == QMetaType::Int) {
        if (const auto number = platform::ReadInt(text)) platform::SetComponentProperty(component, property, *number);
    } else if (old.typeId() == QMetaType::QStringList) {
        const QStringList items = Items(text);
        if (items.size() > 1) platform::SetComponentProperty(component, property, items);
    }
}

void Apply(const TLanguage& language, QObject* root, const QString& path, const QString& text) {
    QStringList names = path.split(u'.');
    const QString property = names.takeLast().trimmed();
    for (const QString& name : names) {
        root = OwnedBy(root, name.trimmed());
        if (!root) return;
    }
    if (root && !text.isEmpty()) SetText(language, *root, property, text);
}

}  // namespace

void Translate(TLanguage& language, QObject* form, const QString& section) {
    if (language.OnBeforeTranslation) language.OnBeforeTranslation();
    const platform::IniFile texts(language.LanguageFile);
    if (!language.UseProperties) language.Properties = texts.Keys(kSection);
    for (const QString& key : language.Properties) {
        const QString text = WithLineBreaks(texts.ReadString(kSection, key));
        const bool ofForm = form && !section.isEmpty() && key.startsWith(section + u'.');
        const QString path = ofForm ? key.mid(section.size() + 1) : key;
        bool handled = false;
        if (language.OnManualTranslate) language.OnManualTranslate(path, text, handled);
        if (!handled) Apply(language, form, path, text);
    }
    if (language.OnAfterTranslation) language.OnAfterTranslation();
}

void SetControlsEnabled(const QList<QObject*>& controls, bool enabled) {
    for (QObject* control : controls) control->setProperty("enabled", enabled);
}

}  // namespace misc
