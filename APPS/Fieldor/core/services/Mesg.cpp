#include "APPS/Fieldor/core/services/Mesg.h"

#include <QRegularExpression>

#include "PLATFORM/data/Guard.h"

namespace fieldor {

using platform::Prompts;

namespace {
constexpr int kRememberedQuestions = 100;
}

QString NamePoints(QStringView what, const QStringList& numbers) {
    return QStringLiteral("%1 (%2): %3").arg(what, QString::number(numbers.size()), numbers.join(u' '));
}

QString ListPoints(const QStringList& numbers) {
    constexpr int kMostNamed = 50;
    const QString named = numbers.mid(0, kMostNamed).join(QStringLiteral(", "));
    return numbers.size() > kMostNamed ? named + QStringLiteral("... (razem %1)").arg(numbers.size()) : named;
}

QString ForBox(QString text) {
    static const QRegularExpression longList(QStringLiteral(R"((\(\d+\): (?:\S+ ){20})\S.*)"));
    return text.replace(longList, QStringLiteral("\\1..."));
}

void TMesg::Say(const QString& text, Prompts::Icon icon) {
    if (msgType == TMsgType::mtNormal) {
        const QString shown = ForBox(text);
        if (shown != text) log(text);
        Prompts::The().Tell(shown, icon);
    }
    Errors += icon == Prompts::Icon::Error;
    if (msgType == TMsgType::mtWsad) log(text);
}

void TMesg::log(const QString& text) {
    if (msgType == TMsgType::mtBrak) return;
    Lines.append(text);
    if (dlg) dlg->Append(text, msgType == TMsgType::mtWsad);
}

void TMesg::msg(const QString& text) { Say(text, Prompts::Icon::Information); }
void TMesg::error(const QString& text) { Say(text, Prompts::Icon::Error); }
void TMesg::warning(const QString& text) { Say(text, Prompts::Icon::Warning); }

void TMesg::warning(QStringView what, const QStringList& points) {
    if (!points.isEmpty()) warning(NamePoints(what, points));
}

void TMesg::log(QStringView what, const QStringList& points) {
    if (!points.isEmpty()) log(NamePoints(what, points));
}

bool TMesg::errorAsk(const QString& text) {
    return Prompts::The().Ask(text, Prompts::Buttons::OkAbort, Prompts::Icon::Error) != Prompts::Answer::Ok;
}

bool TMesg::askMsg() { return dlg ? dlg->Ask() : Prompts::The().AskToLose(Lines.join(u'\n')); }

bool TMesg::AskOnce(const QString& question, Prompts::Icon icon) {
    if (const auto known = fRemembered.constFind(question); known != fRemembered.constEnd()) return *known;
    if (!AskDialog) return Prompts::The().AskYesNo(question, icon);
    const OnceAnswer answer = AskDialog(question, icon);
    if (!answer.remember || fRemembered.size() >= kRememberedQuestions) return answer.yes;
    fRemembered.insert(question, answer.yes);
    // The next command may lose something else.
    if (icon == Prompts::Icon::Loss) platform::AtCommandEnd([this, question] { fRemembered.remove(question); });
    return answer.yes;
}

void TMesg::msgoff() {
    msgType = TMsgType::mtWsad;
    Lines.clear();
    if (dlg) dlg->Clear();
}

void TMesg::close() {
    msgon();
    if (dlg) dlg->Close();
}

void TMesg::FontOn() {
    if (dlg) dlg->UseFixedFont(true);
}

void TMesg::FontOff() {
    if (dlg) dlg->UseFixedFont(false);
}

MessageMode::MessageMode(TMesg& mesg, TMsgType mode) : fMesg(mesg), fBefore(mesg.msgType) {
    if (mode == TMsgType::mtWsad && fBefore != TMsgType::mtWsad)
        mesg.msgoff();
    else
        mesg.msgType = mode;
}

MessageMode::~MessageMode() { fMesg.msgType = fBefore; }

}  // namespace fieldor
