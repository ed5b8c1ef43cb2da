#include "COMMON/CAD/bridge/Waiting.h"

#include <QFile>
#include <QFileInfo>

#include "COMMON/CAD/bridge/BridgeWindows.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/bridge/WatchedWork.h"
#include "COMMON/Misc/settings/Language.h"
#include "COMMON/Misc/text/WindowsFiles.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/text/CodePage.h"

namespace cad {
namespace {

// Quick answers are seen at once; a user who takes his time is not asked after a hundred times a second.
int PollPause(qint64 waitedMs) { return waitedMs < 200 ? 10 : 50; }

int WaitSilently(const std::function<int()>& arrived, int milliseconds) {
    platform::Clock& clock = platform::Clock::The();
    for (const qint64 start = clock.Milliseconds();;) {
        const qint64 waited = clock.Milliseconds() - start;
        if (const int result = arrived(); result || waited >= milliseconds) return result;
        ShowWatchedWait();
        clock.Wait(PollPause(waited));
    }
}

}  // namespace

TempFile::TempFile(const QString& suffix) : fPath(misc::UniqueTempFileName() + suffix) {}
TempFile::TempFile(const TempFile& base, const QString& suffix) : fPath(base.fPath + suffix) {}
TempFile::TempFile(Whole, QString path) : fPath(std::move(path)) { QFile::remove(fPath); }
TempFile TempFile::Named(const QString& fixedName) { return {Whole(), platform::TemporaryFolder() + u'/' + fixedName}; }
TempFile::~TempFile() { QFile::remove(fPath); }

bool TempFile::Exists() const { return QFile::exists(fPath); }
bool TempFile::Write(const QString& text) const { return WriteHostFile(fPath, text); }
std::optional<QStringList> TempFile::Lines() const { return ReadHostFile(fPath); }

bool WriteHostFile(const QString& path, const QString& text) {
    const QByteArray bytes = platform::EncodeReplacing(text);
    QFile file(path);
    if (file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.flush()) return true;
    file.remove();  // half a program must not run
    return false;
}

std::optional<QStringList> ReadHostFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return std::nullopt;
    QStringList lines = platform::Decode(file.readAll()).replace("\r\n", "\n").replace(u'\r', u'\n').split(u'\n');
    if (lines.back().isEmpty()) lines.removeLast();
    return lines;
}

int WaitForFile(const QString& path, int state, const QString& info, const QString& timeoutText, int limitSeconds,
                int options) {
    const auto arrived = [&]() -> int {
        const QFileInfo file(path);
        if (state == kFileExists) return file.exists() ? kFileExists : 0;
        return file.size() > 0 ? kFileHoldsData : 0;
    };
    return WaitForHost(arrived, info, timeoutText, limitSeconds, options);
}

int WaitForHost(const std::function<int()>& arrived, const QString& info, const QString& timeoutText, int limitSeconds,
                int options) {
    const int result = WaitSilently(arrived, options == kWindowAtOnce ? 0 : (limitSeconds - 1) * 1000);
    if (result || options == kNoWindow) return result;
    return BridgeWindows::The().ShowWait({info, timeoutText, limitSeconds, options == kWindowWhenLate, arrived});
}

QString TalkingToHostMessage() {
    return BridgeMessage("TandemconMsg", "Komunikacja z %s", {Bridge().CadProductName}) + "...";
}

QString HostNotRespondingMessage() {
    return BridgeMessage("TandemNotResponding", "Program %s nie odpowiedział.",
                         {PlatformCodeToShortName(Bridge().CadType)});
}

QString BridgeMessage(const char* key, const char* polish, const QStringList& values) {
    // A translation may have more places or fewer, which is no reason to lose the message.
    const QStringList pieces = misc::GetTranslatedMessage(key, polish).split("%s");
    QString message = pieces.front();
    for (qsizetype i = 1; i < pieces.size(); ++i) message += values.value(i - 1) + pieces[i];
    return message;
}

void PauseForHost(int milliseconds) { platform::Clock::The().Wait(milliseconds); }

}  // namespace cad
