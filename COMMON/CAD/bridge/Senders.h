#pragma once
#include "COMMON/CAD/bridge/State.h"

// Command text on its way to the host. It goes as it is, so make it with Code. Each of these connects by itself and
// gives 1 sent (and, where asked, finished), 0 failed or broken off, kNoSuchOperation on a host without the channel.
namespace cad {

int CadSendCommand(const QString& command);
int CadSendCommandEx(const QString& command, bool wait);

// The prefix, and a line in which every blank ends an answer. It may be long: some hosts drop one of over 2 KB without
// a word, so that it goes as AutoLISP.
int CadSendAnswers(const CommandLine& line);
Lisp AnswersIn(const CommandLine& line);  // as texts, with blanks between them

int CadRunLisp(const QString& expression);
// Leaves the selection, and over DDE the user's command: only a text that he is writing ends, as it takes in all that
// is typed.
int CadRunLispBesideCommand(const Lisp& program);

// On MicroStation "@" leaves that field as it is. What the host can't show, the program's main window does.
int CadShowCommandPrompt(const QString& commandName, const QString& prompt);

int CadGetCommandActive();  // CMDACTIVE; -1 when it can't be read

bool CadDdeExecute(const QString& command, bool wait);  // on the open conversation

CommandLine Prefix();      // the state's CommandPrefix, as code
CommandLine CancelKeys();  // Escape

}  // namespace cad
