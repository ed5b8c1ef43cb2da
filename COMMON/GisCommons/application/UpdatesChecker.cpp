#include "COMMON/GisCommons/application/UpdatesChecker.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QThreadPool>
#include <QUrl>

#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "COMMON/Misc/async/Threads.h"
#include "COMMON/Misc/internet/Internet.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/settings/Language.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Http.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Random.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/text/CodePage.h"

using namespace Qt::StringLiterals;
using misc::GetTranslatedMessage;
using platform::Prompts;

namespace gis {
namespace {

const QString kSection = u"Updates"_s;
constexpr int kDaysBetweenChecks = 7;
constexpr qint64 kLongestAnswer = 1 << 20;  // of three lines
constexpr int kPatienceSeconds = 10;        // the quiet check holds up the end of the program

double Today() {
    const QDateTime now = platform::Clock::The().Now();
    return double(QDate(1899, 12, 30).daysTo(now.date())) + now.time().msecsSinceStartOfDay() / 86'400'000.0;
}

double ReadNumber(const QString& key) { return misc::StrToFloatLoose(misc::AppIniReadString(kSection, key)); }
void WriteNumber(const QString& key, double value) {
    misc::AppIniWriteString(kSection, key, misc::FloatToStrInv(value));
}

QString BaseAddress() { return misc::AppIniReadString(kSection, u"Address"_s).trimmed(); }

QStringList Endings(const QString& language) {
    if (language.isEmpty()) return {u".upd"_s, u".Polski.upd"_s};
    QStringList endings{u'.' + language + u".upd"_s, u".English.upd"_s, u".Polski.upd"_s};
    endings.removeDuplicates();
    return endings;
}

}  // namespace

TUpdatesChecker::TUpdatesChecker()
    : RecentCheckAge(ReadNumber(u"RecentCheckAge"_s)), IgnoredVersion(ReadNumber(u"IgnoredVersion"_s)) {}

bool TUpdatesChecker::PrepareAddresses() {
    QString base = BaseAddress();
    if (base.isEmpty()) {
        Prompts::The().Tell(u"Nie ustawiono adresu serwera aktualizacji ([Updates] Address w pliku %1)."_s.arg(
            misc::GetAppIniFileName()));
        return false;
    }
    if (!base.contains("://"_L1)) base.prepend("http://"_L1);
    if (!base.endsWith(u'/')) base += u'/';
    URLs.clear();
    for (const QString& ending : Endings(ApplicationLanguage()))
        URLs << base + QCoreApplication::applicationName() + ending;
    // The random days spread the users' questions over the week.
    RecentCheckAge = Today() + platform::Random().Below(3);
    WriteNumber(u"RecentCheckAge"_s, RecentCheckAge);
    return true;
}

std::optional<TUpdatesChecker::Offer> TUpdatesChecker::Download(const QStringList& addresses,
                                                                const std::function<bool()>& goOn) {
    const QDeadlineTimer deadline(kPatienceSeconds * 1000);
    for (const QString& address : addresses) {
        const int left = int((deadline.remainingTime() + 999) / 1000);
        if (left == 0) return {};
        const auto bytes = platform::HttpGet(
            {.address = address, .wholeSeconds = left, .longestAnswer = kLongestAnswer, .goOn = goOn});
        const QStringList lines = platform::DecodeFile(bytes.value_or("")).remove(u'\r').split(u'\n');
        const QString version = lines[0].trimmed();
        // Anything else is the page of a hotel's network or of a server in trouble.
        if (!version.isEmpty() && version[0].isDigit())
            return Offer{version, lines.value(1).trimmed(), misc::WithLineBreaks(lines.value(2))};
    }
    return {};
}

void TUpdatesChecker::CheckForUpdates() {
    if (!PrepareAddresses()) return;
    const auto offer = [this] {
        platform::Progress progress(u"Sprawdzanie aktualizacji"_s);
        return Download(URLs, [&] { return progress.Step(), true; });
    }();
    Report(offer);
}

void TUpdatesChecker::CheckForUpdatesAsync() {
    if (!PrepareAddresses()) return;
    QThreadPool::globalInstance()->start(
        [checker = *this] { misc::AsyncExec([checker, offer = Download(checker.URLs)] { checker.Report(offer); }); });
}

void TUpdatesChecker::CheckForUpdatesInBackground(bool async) {
    if (BaseAddress().isEmpty() || Today() - RecentCheckAge <= kDaysBetweenChecks || !misc::IsInternetConnected())
        return;
    InBackgroundMode = true;
    async ? CheckForUpdatesAsync() : CheckForUpdates();
}

void TUpdatesChecker::Report(const std::optional<Offer>& offer) const {
    const double own = misc::StrToFloatLoose(QCoreApplication::applicationVersion());
    const double offered = offer ? misc::StrToFloatLoose(offer->version) : 0;
    if (offered > own && !(InBackgroundMode && offered == IgnoredVersion)) return Propose(*offer);
    if (InBackgroundMode) return;
    if (!offer)
        Prompts::The().Tell(GetTranslatedMessage(u"updmsg6"_s, u"Nie mogę połączyć się z serwerem"_s),
                            Prompts::Icon::Error);
    else if (offered == own)
        Prompts::The().Tell(GetTranslatedMessage(u"updmsg1"_s, u"Masz zainstalowaną najnowszą wersję programu."_s));
    else
        Prompts::The().Tell(
            GetTranslatedMessage(u"updmsg2"_s, u"Używasz najnowszej, jeszcze niepublikowanej wersji!"_s));
}

void TUpdatesChecker::Propose(const Offer& offer) const {
    QStringList paragraphs{GetTranslatedMessage(u"updmsg3a"_s, u"Jest dostępna aktualizacja programu do wersji %s"_s)
                               .replace("%s"_L1, offer.version),
                           offer.description,
                           GetTranslatedMessage(u"updmsg5"_s, u"Czy chcesz dowiedzieć się więcej?"_s)};
    paragraphs.removeAll(QString());
    const auto answer = Prompts::The().Ask(paragraphs.join("\n\n"_L1),
                                           InBackgroundMode ? Prompts::Buttons::YesNoIgnore : Prompts::Buttons::YesNo);
    const QString scheme = QUrl(offer.page).scheme();
    if (answer == Prompts::Answer::Yes && (scheme == u"http" || scheme == u"https")) platform::OpenAddress(offer.page);
    if (answer == Prompts::Answer::Ignore) WriteNumber(u"IgnoredVersion"_s, misc::StrToFloatLoose(offer.version));
}

}  // namespace gis
