#pragma once
#include <QHash>
#include <QString>
#include <QStringList>
#include <functional>

#include "PLATFORM/system/Prompts.h"

namespace fieldor {

enum class TMsgType { mtNormal, mtWsad, mtBrak };  // boxes, lines in the message window, silence

// "Pominięto punkty (3): 1 2 3". A question takes it by ForBox, with the first ones of a long list.
QString NamePoints(QStringView what, const QStringList& numbers);
QString ForBox(QString text);
QString ListPoints(const QStringList& numbers);  // "1, 2, 3", within the sentence of a question

// The window "Komunikaty" as the message sink sees it.
class MessageLog {
public:
    virtual ~MessageLog() = default;
    // Shows the window when it is hidden. A line outside a batch is a remark to somebody who is typing.
    virtual void Append(const QString& line, bool ofBatch) = 0;
    virtual void Clear() = 0;
    virtual void Close() = 0;
    virtual bool Ask() = 0;  // shown modally with Yes and No
    virtual void UseFixedFont(bool fixed) = 0;
};

// How calculations speak to the user. The same calculation runs interactively, in a batch and silently.
class TMesg {
public:
    struct OnceAnswer {
        bool yes = false, remember = false;
    };

    TMsgType msgType = TMsgType::mtNormal;
    MessageLog* dlg = nullptr;  // the program's window; a program without windows has none
    QStringList Lines;          // what the running batch, or the last one, has said
    int Errors = 0;             // of all batches
    // The box with "Nie pokazuj więcej tego dialogu".
    std::function<OnceAnswer(const QString& question, platform::Prompts::Icon icon)> AskDialog;

    void msg(const QString& text);
    void error(const QString& text);
    void warning(const QString& text);
    void log(const QString& text);  // a line in the message window, also outside a batch
    // The same with the points that it is about (see NamePoints). Without any there is nothing to say.
    void warning(QStringView what, const QStringList& points);
    void log(QStringView what, const QStringList& points);
    bool errorAsk(const QString& text);  // OK and Abort, in every mode; true unless OK was chosen
    bool askMsg();                       // shows the collected lines and asks; Enter refuses what they tell
    // A remembered answer holds until the program ends; where something may be lost, for the running command.
    bool AskOnce(const QString& question, platform::Prompts::Icon icon = platform::Prompts::Icon::Information);
    void msgoff();  // from now on a batch
    void msgon() { msgType = TMsgType::mtNormal; }
    void nomsg() { msgType = TMsgType::mtBrak; }
    void close();
    void FontOn();
    void FontOff();

private:
    void Say(const QString& text, platform::Prompts::Icon icon);
    QHash<QString, bool> fRemembered;
};

// Collects or drops messages while it lives; the former mode returns on every way out. A batch within a batch goes on
// with the lines of the outer one.
class MessageMode {
public:
    MessageMode(TMesg& mesg, TMsgType mode);
    ~MessageMode();
    MessageMode(const MessageMode&) = delete;

private:
    TMesg& fMesg;
    TMsgType fBefore;
};

}  // namespace fieldor
