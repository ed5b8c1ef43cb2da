#pragma once
#include <QString>
#include <QStringList>
#include <functional>

namespace fieldor {

enum class TMsgType { mtNormal, mtWsad, mtBrak };  // boxes, lines in the message window, silence

// The window "Komunikaty" as the message sink sees it.
class MessageLog {
public:
    virtual ~MessageLog() = default;
    virtual void Append(const QString& line) = 0;  // shows the window when it is hidden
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
    MessageLog* dlg = nullptr;  // the program's window; none: lines are kept in `Lines`
    std::function<OnceAnswer(const QString& question)> AskDialog;  // the box with "Nie pokazuj więcej tego dialogu"

    void msg(const QString& text);
    void error(const QString& text);
    void warning(const QString& text);
    bool errorAsk(const QString& text);  // OK and Abort, in every mode; true unless OK was chosen
    bool askMsg();                       // shows the collected lines and asks
    bool AskOnce(const QString& question);
    void msgoff();
    void msgon() { msgType = TMsgType::mtNormal; }
    void nomsg() { msgType = TMsgType::mtBrak; }
    void close();
    void FontOn();
    void FontOff();
};

// Collects or drops messages while it lives; the former mode returns on every way out.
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
