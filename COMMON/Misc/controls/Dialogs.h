#pragma once
#include <QString>

#include "PLATFORM/ui/Form.h"

class QLabel;
class QLineEdit;

namespace misc {

// A question or a message with its own title. It stays above the programs' palettes, which stay above other windows.
class TNvInputQueryFrm : public platform::Form {
    Q_OBJECT
public:
    enum class Kind { Question, Message };
    TNvInputQueryFrm(Kind kind, const QString& caption, const QString& text);
    QLineEdit& Edit() { return *fEdit; }

private:
    QLineEdit* fEdit;
};

void ShowInfoBox(const QString& caption, const QString& text);
bool InputQueryDlg(const QString& caption, const QString& prompt, QString& value);              // false: `value` stays
QString InputQueryStr(const QString& caption, const QString& prompt, const QString& proposed);  // empty: cancelled

QString BrowseForFolder(const QString& title, const QString& start, bool allowNewFolder = true);  // empty: cancelled

void ShowPlainMessage(const QString& text);

// The caption of a plain label, check box or button, or the text of a memo. Controls of classes derived from them keep
// theirs.
void SetControlCaption(QObject& control, const QString& text);

// Stands in the middle of the screen as long as it lives: "Proszę czekać..."
//
//     const TSmallMessageFrm wait(u"Analiza..."_s);
class TSmallMessageFrm : public QWidget {
    Q_OBJECT
public:
    explicit TSmallMessageFrm(const QString& text);
};

// The same for work that begins in one place and ends in another. There is one message at most.
void ShowWaitMessage(const QString& text);
void CloseWaitMessage();

}  // namespace misc
