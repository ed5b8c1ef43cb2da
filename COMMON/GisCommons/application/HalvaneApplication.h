#pragma once
#include <QString>

// What the programs have in common: language, help and updates. A program is known by the name and the version of its
// QCoreApplication; the version is a number such as "24.01".
namespace gis {

// Reads Languages.ini in the program's folder. An empty name leaves the help file as it is.
void InitApplicationLanguage(const QString& helpFileName);
const QString& ApplicationLanguage();
inline bool LanguageIsPolish() { return ApplicationLanguage() == u"Polski"; }
void SetDialogLanguage(const QString& code);  // "PL", "IT", "FR", "DE"; any other is English

void SetHelpPath(const QString& path);
const QString& HelpPath();  // for the THvHtmlHelpHook of the program
void ShowHelpContents();    // says so when there is no help file
void ShowAboutBox();

// They ask at the address of the setting [Updates] Address, and nowhere while it is empty.
void CheckForUpdatesNow();      // tells every outcome
void CheckForUpdatesQuietly();  // once a week; speaks only of a new version

QString GetPublicDocumentsAppFolder(const QString& sub);  // with a separator at its end

}  // namespace gis
