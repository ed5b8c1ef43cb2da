#pragma once
#include <QObject>
#include <QString>
#include <QStringList>
#include <functional>

namespace misc {

// Texts of another language in place of the Polish ones, read from a file anew each time, so that a translator sees his
// changes at once. Without a file everything stays Polish. Forms are translated by Translate() in FormTranslation.h.
class TLanguage {
public:
    static TLanguage& The();

    QString LanguageFile;

    // The text of the key in "Messages"; the key itself when there is none.
    QString TranslateUserMessage(const QString& key) const;
    // The default when there is none. "#13" and "#10" become line breaks in both.
    QString TranslateUserMessage2(const QString& key, const QString& ifMissing, const QString& section = {}) const;

    // Which properties Translate() sets: those of the file, unless UseProperties says that the list is given.
    QStringList Properties;
    bool UseProperties = false;

    std::function<void()> OnBeforeTranslation, OnAfterTranslation;
    std::function<void(QObject& component, const QString& property, const QString& old, QString& text)> OnTranslate;
    std::function<void(const QString& path, const QString& text, bool& handled)> OnManualTranslate;
};

QString WithLineBreaks(QString text);  // for "#13", "#10" and both together, as language files write them

// Every message that the user sees comes from here: its key and the Polish text.
QString GetTranslatedMessage(const QString& key, const QString& polish, const QString& section = {});

}  // namespace misc
