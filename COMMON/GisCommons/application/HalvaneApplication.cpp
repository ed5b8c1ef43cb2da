#include "COMMON/GisCommons/application/HalvaneApplication.h"

#include <QCoreApplication>
#include <QFileInfo>

#include "COMMON/GisCommons/application/UpdatesChecker.h"
#include "COMMON/Misc/controls/AboutBox.h"
#include "COMMON/Misc/settings/windows/FormTranslation.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Help.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/ui/DialogTexts.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

QString language = u"Polski"_s, helpPath;

const QStringList kCodes{u"EN"_s, u"PL"_s, u"IT"_s, u"FR"_s, u"DE"_s};
constexpr const char* kDialogTexts[][5] = {
    {"Warning", "Ostrzeżenie", "Avviso", "Avertissement", "Warnung"},
    {"Error", "Błąd", "Errore", "Erreur", "Fehler"},
    {"Information", "Informacja", "Informazione", "Information", "Information"},
    {"Confirm", "Pytanie", "Conferma", "Confirmer", "Bestätigen"},
    {"&Yes", "&Tak", "&Si", "&Oui", "&Ja"},
    {"&No", "&Nie", "&No", "&Non", "&Nein"},
    {"OK", "&OK", "&OK", "&OK", "&OK"},
    {"Cancel", "&Anuluj", "&Cancela", "&Annuler", "&Annulieren"},
    {"&Help", "&Pomoc", "&Aiuto", "&Aide", "&Hilfe"},
    {"No help available", "Pomoc niedostępna", "Aiuto non disponibile", "Aide indisponible", "Hilfe nicht verfügbar"},
    {"Help", "Pomoc", "Aiuto", "Aide", "Hilfe"},
    {"&Abort", "Pr&zerwij", "Interrompi", "Abandonner", "Abbrechen"},
    {"&Retry", "Powtó&rz", "Riprova", "Réessayer", "&Wiederholen"},
    {"&Ignore", "&Ignoruj", "&Ignora", "&Ignorer", "&Ignorieren"},
    {"&All", "&Wszystko", "&Tutti", "&Tous", "&Alle"},
    {"N&o to All", "N&ie wszyst.", "No a tutti", "Non pour tous", "Nein für Alle"},
    {"Yes to &All", "&Tak wszyst.", "&Sì a tutti", "&Oui pour tous", "&Ja für Alle"},
};

QString InProgramFolder(const QString& name) { return platform::ExistingPath(platform::ProgramFolder() + u'/' + name); }

}  // namespace

void InitApplicationLanguage(const QString& helpFileName) {
    const platform::IniFile chosen(InProgramFolder(u"Languages.ini"_s));
    language = chosen.ReadString(u"Language"_s, u"Name"_s, u"Polski"_s);
    if (!helpFileName.isEmpty())
        SetHelpPath(InProgramFolder(chosen.ReadString(u"Language"_s, u"HelpFile"_s, helpFileName)));
    if (const QString file = InProgramFolder(language + u".lng"_s); QFileInfo(file).isFile()) {
        misc::TLanguage::The().LanguageFile = file;
        misc::Translate(misc::TLanguage::The(), nullptr, {});
    }
    SetDialogLanguage(LanguageIsPolish() ? u"PL"_s : misc::GetTranslatedMessage(u"ISO_639_1_LanguageCode"_s, u"EN"_s));
}

const QString& ApplicationLanguage() { return language; }

void SetDialogLanguage(const QString& code) {
    const qsizetype column = std::max<qsizetype>(kCodes.indexOf(code.toUpper()), 0);
    QHash<QString, QString> texts;
    for (const auto& row : kDialogTexts) texts.insert(row[0], row[column]);
    platform::SetDialogTexts(texts);
}

void SetHelpPath(const QString& path) { helpPath = path; }

void ShowHelpContents() {
    if (!QFileInfo(helpPath).isFile())
        platform::Prompts::The().Tell(platform::DialogText("No help available"));
    else if (helpPath.endsWith(".chm"_L1, Qt::CaseInsensitive) && platform::Help::Viewer())
        platform::Help::Show(0);
    else
        platform::OpenFile(helpPath);
}

const QString& HelpPath() { return helpPath; }

void ShowAboutBox() { misc::TAboutBox().ShowModal(); }

void CheckForUpdatesNow() { TUpdatesChecker().CheckForUpdates(); }
void CheckForUpdatesQuietly() { TUpdatesChecker().CheckForUpdatesInBackground(false); }

QString GetPublicDocumentsAppFolder(const QString& sub) {
    return QDir::cleanPath(u"%1/Halvane/%2/%3"_s.arg(platform::PathOf(platform::SpecialFolder::CommonDocuments),
                                                     QCoreApplication::applicationName(), sub)) +
           u'/';
}

}  // namespace gis
