#pragma once
#include <QList>
#include <QString>
#include <QWidget>

namespace fieldor {

struct TSetup;

// Puts the texts of the language file "Polish.ini", which may lie beside the program, in place of those of a form and
// its components: captions, hints, column titles, lines of memos, items of radio groups and combo boxes. What the file
// lacks stays. The copies of a form, FPunkty_1 to FPunkty_9, share the section FPunkty.
void TranslateForm(QWidget& form);
void TranslateForms(const QList<QWidget*>& forms, const QString& languageFile);

// The size that the options want, and the language. For a window whose controls stand.
void SetUpForm(const TSetup& setup, QWidget& form);

}  // namespace fieldor
