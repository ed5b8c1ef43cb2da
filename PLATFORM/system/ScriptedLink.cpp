#include <QCoreApplication>
#include <QTimer>

#include "PLATFORM/system/SerialLink.h"

using namespace Qt::StringLiterals;

namespace platform {

std::expected<void, QString> ScriptedLink::OnOpen(const SerialSettings& asked) {
    if (breaksAfter == 0) return std::unexpected(u"no device"_s);
    settings = asked;
    isOpen = true;
    Answer();
    return {};
}

bool ScriptedLink::OnWrite(const QByteArray& bytes) {
    if (!isOpen) return false;
    const qsizetype taken = breaksAfter < 0 ? bytes.size() : std::min(bytes.size(), breaksAfter - sent.size());
    sent += bytes.left(taken);
    Answer();
    return taken == bytes.size();
}

// Answers arrive while the program processes events, as from a real port.
void ScriptedLink::Answer() {
    for (; fNext < fSteps.size(); ++fNext) {
        const Step& step = fSteps[fNext];
        const qsizetype at = sent.indexOf(step.expected, fHeard);
        if (at < 0) return;
        fHeard = at + step.expected.size();
        QTimer::singleShot(0, qApp, [this, alive = std::weak_ptr(fAlive), answer = step.answer] {
            if (!alive.expired() && isOpen) Arrived(answer);
        });
    }
}

}  // namespace platform
